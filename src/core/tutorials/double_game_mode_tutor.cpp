#include "core/tutorials/double_game_mode_tutor.h"

#include "board/emitters/double_game_mode.h"
#include "core/tutorials/maskable_tutor.h"
#include "core/tutorials/tutor_constants.h"

namespace core {

using namespace engine;
namespace Mode = board::DoubleGameModeConstants;

namespace {
const frame::SavedBoolWrapper isTutorComplete("energy_double_game_mode_tutor_complete");
}

void DoubleGameModeTutor::TryStart(Node& parent, Node& button) {
    if (isTutorComplete || !Mode::IsAvailable() || Mode::IsDoubleGameModeActive()) return;
    // The lesson of merging comes first.
    if (!TutorConstants::IsMergeHardTutorComplete()) return;
    parent.AddChild("DoubleGameModeTutor").Add<DoubleGameModeTutor>(button);
}

void DoubleGameModeTutor::OnCreated() {
    _maskableTutor = MaskableTutor::Create(GetNode());
    Keep(Mode::OnGameModeChange().Subscribe([this] {
        isTutorComplete = true;
        GetNode().Destroy();
    }));
    Run(Show());
}

Routine DoubleGameModeTutor::Show() {
    constexpr float Delay = 1;
    _maskableTutor->ShowSmartMask(_clickTarget, {0, 0}, true);
    co_await Seconds(Delay);
    _maskableTutor->ShowSmartClickHint(_clickTarget, {0.1f, -0.1f});
    _maskableTutor->ShowSmartMask(_clickTarget);
}

}  // namespace core
