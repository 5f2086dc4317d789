/*
 * Gives each scene name a function that builds the scene, then loads the first one. The entry
 * scene shows the opening and adds GameEntryPoint. The loading scene makes the pop-up canvas and a
 * warm-up button and hands both to GameBootstrapper.
 */
#include "app/scenes.h"

#include "app/game_bootstrapper.h"
#include "book/sticker_book_state.h"
#include "core/core_scene.h"
#include "engine/canvas.h"
#include "engine/stage.h"
#include "frame/constants.h"
#include "frame/popups/match_calculator.h"
#include "frame/time_utils.h"
#include "menu/menu_entry_point.h"
#include "minigame/fruit_state.h"
#include "ui/loading_pop_ups.h"

namespace app {

using namespace engine;

namespace {

void BuildEntry(Node& root) {
    frame::MatchCalculator::CalculateCanvasMatch();
    ui::ShowOpening(root);
    root.AddChild("GameEntryPoint").Add<GameEntryPoint>();
}

void BuildLoading(Node& root) {
    Node& popUps = Canvas::Create(root, "PopUps", Layer::PopUps);
    // The bootstrapper sits under the scene's root and not under this canvas, so keeping the
    // pop-ups doesn't keep it.
    Stage::KeepForever(popUps);
    // Nothing happens on a click here: it only warms the click up.
    Node& button = popUps.AddChild("WarmupButton", Place::Center({0, -4000}, {10, 10}));
    button.Add<Touch>();
    root.AddChild("GameBootstrapper").Add<GameBootstrapper>(button, popUps);
}

}  // namespace

void StartGame() {
    frame::TimeUtils::Reset();
    Stage::Define("FallStickerMerge", minigame::BuildFruitScene);
    Stage::Define("Entry", BuildEntry);
    Stage::Define("Loading", BuildLoading);
    // This scene starts without nodes of its own.
    Stage::Define("GameLoad", [](Node&) {});
    Stage::Define("Core", core::BuildCoreScene);
    Stage::Define("Menu", menu::BuildMenuScene);
    Stage::Define("StickerBook", book::BuildStickerBookScene);
    // Comes last, because the scene has to be defined before it is loaded by name.
    Stage::Load("Entry");
}

}  // namespace app
