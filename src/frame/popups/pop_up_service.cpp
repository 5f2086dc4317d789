#include "frame/popups/pop_up_service.h"

#include <stdexcept>

#include "engine/stage.h"

namespace frame {

namespace {

std::string Path(const std::string& name) {
    return "PopUps/" + name;
}

}  // namespace

void DefinePopUp(const std::string& name, void (*builder)(engine::Node& node)) {
    engine::Stage::DefineTemplate(Path(name), [builder](engine::Node& node) {
        node.SetPlacement(engine::Place::Fill());
        builder(node);
    });
}

PopUpService::PopUpService(PopUpServiceData data) : _data(std::move(data)) {
    for (const auto& popUp : _data.StartPopUps) {
        std::string name = ShortTypeName(typeid(*popUp));
        if (_popUps.contains(name)) throw std::logic_error("two start pop-ups of the class " + name);
        Adopt(name, *popUp);
    }
}

PopUp& PopUpService::Adopt(const std::string& name, PopUp& popUp) {
    _popUps[name] = popUp;
    return popUp;
}

PopUp& PopUpService::Get(const std::string& name, Builder builder) {
    if (PopUp* popUp = _popUps[name].Get()) return *popUp;
    if (!engine::Stage::HasTemplate(Path(name))) DefinePopUp(name, builder);
    engine::Node* node = engine::Stage::Build(Path(name), *_data.Parent, false);
    PopUp* popUp = node ? node->Get<PopUp>() : nullptr;
    if (!popUp) throw std::logic_error("the template holds no pop-up: " + Path(name));
    return Adopt(name, *popUp);
}

PopUp& PopUpService::Show(const std::string& name, Builder builder) {
    PopUp& popUp = Get(name, builder);
    _activePopUps[&popUp] =
        popUp.OnPopUpClose.Subscribe([this](PopUp& closed) { _activePopUps.erase(&closed); });
    popUp.ShowPopUp();
    return popUp;
}

bool PopUpService::TryShowPopUp(const std::string& typeName, PopUp*& popUp) {
    popUp = nullptr;
    if (!_popUps[typeName] && !engine::Stage::HasTemplate(Path(typeName))) return false;
    popUp = &Show(typeName, nullptr);
    return true;
}

void PopUpService::Remove(const std::string& name) {
    if (PopUp* popUp = _popUps[name].Get()) {
        _activePopUps.erase(popUp);
        popUp->GetNode().Destroy();
    }
    _popUps.erase(name);
}

}  // namespace frame
