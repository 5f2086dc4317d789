/*
 * Puts the hint system into a pop-up on the hints layer that lets input through, and gives the
 * rest of the game access to it.
 */
#include "ui/hints/universal_hint_service.h"

#include "frame/popups/pop_up_service.h"

namespace ui {

void UniversalHintSystemPopUp::Build() {
    GetNode().SetLayer(engine::Layer::Hints);
    GetNode().SetBlocksInput(false);
    UniversalHintSystem = GetNode().AddChild("Hints", engine::Place::Fill()).Add<ui::UniversalHintSystem>();
}

void UniversalHintService::Initialize() {
    // The pop-up's Build creates the system, so it has to be shown first.
    auto& popUp = frame::Service<frame::IPopUpService>().ShowPopUp<UniversalHintSystemPopUp>();
    _universalHintSystem = popUp.UniversalHintSystem;
    _universalHintSystem->Initialize();
}

UniversalHintSystem* UniversalHints() {
    auto* service = frame::AllServices::Container().Single<IUniversalHintService>();
    return service ? service->UniversalHintSystem() : nullptr;
}

}  // namespace ui
