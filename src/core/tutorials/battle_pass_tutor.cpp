#include "core/tutorials/battle_pass_tutor.h"

#include "live/battle_pass_view.h"
#include "ui/turns.h"

namespace core {

using namespace engine;

namespace {

constexpr int LastLevelOfSoftTutor = 5;
/// The place of the finger's tip, in world units from the target's middle.
constexpr Vec2 ToButton{0.1f, -0.1f}, ToReward{0.2f, -0.3f};
constexpr float SoftDelay = 5, GuideDelay = 1;

}  // namespace

BattlePassTutor& BattlePassTutor::Create(Node& scene, live::BattlePassView& window, Node& openButton) {
    auto& tutor = scene.AddChild("BattlePassTutor").Add<BattlePassTutor>();
    tutor._tutor = MaskableTutor::Create(tutor.GetNode());
    // The lesson also lies over the window of the pass.
    tutor._tutor->Mask().GetNode().SetLayer(Layer::Hints);
    tutor._tutor->Finger().GetNode().SetLayer(Layer::Hints);
    tutor._window = window;
    tutor._openButton = openButton;
    tutor.Keep(window.RewardCollected.Subscribe([&tutor] { ++tutor._collected; }));
    tutor.Keep(window.BuyBattlePassButtonClicked.Subscribe([&tutor] { ++tutor._buyClicks; }));
    return tutor;
}

bool BattlePassTutor::IsSoftTutorAvailable() const {
    return _window->Level() < LastLevelOfSoftTutor;
}

bool BattlePassTutor::IsCanStartSoftTutor() const {
    return IsTutorEnd() && !IsSoftTutorEnd() && _window->HasUncollectedRewards() && IsSoftTutorAvailable() &&
           !_window->IsPurchased();
}

void BattlePassTutor::Initialize() {
    if (_isHardTutorStarted) return;
    if (!IsTutorEnd() && _window->HasUncollectedRewards()) {
        // It comes only once, so it must not begin under a story's page.
        if (!_hardTutorsTurn.IsRunning())
            _hardTutorsTurn = ui::ShowInTurn(*this, [this] { StartHardTutorial(); });
        return;
    }
    if (IsSoftTutorEnd()) return;
    if (!IsSoftTutorAvailable()) _softTutorEnd = 1;
    if (IsCanStartSoftTutor() && !_softTutor.IsRunning()) _softTutor = Run(SoftTutorial());
}

void BattlePassTutor::StartHardTutorial() {
    // Another pass may have had the lesson meanwhile, or the player has found the reward.
    if (IsTutorEnd() || !_window->HasUncollectedRewards()) return Initialize();
    _isHardTutorStarted = true;
    _tutorEnd = 1;
    Run(HardTutorial());
}

Routine BattlePassTutor::Guide(Ref<Node> target, Vec2 finger) {
    _tutor->ShowSmartMask(target, {0, 0}, true);
    co_await Seconds(GuideDelay);
    _tutor->ShowSmartClickHint(target, finger);
    _tutor->ShowSmartMask(target);
}

Routine BattlePassTutor::HardTutorial() {
    auto isOpen = [this] { return _window->IsOpen(); };
    if (!isOpen()) {
        auto toWindow = Guide(_openButton, ToButton);
        co_await std::move(toWindow);
        co_await Until(isOpen);
    }
    _tutor->StopShowHint();
    const Ref<Node> cell = _window->FetchUncollectedCellTransform();
    if (!cell) co_return;
    auto isCollected = [this, before = _collected] { return _collected > before; };
    auto toCell = Guide(cell, ToReward);
    co_await std::move(toCell);
    co_await Until(isCollected);
    _tutor->StopShowHint();
    if (!_window->BuyButton().IsActiveSelf()) co_return;

    auto isClicked = [this, before = _buyClicks] { return _buyClicks > before; };
    auto toTicket = Guide(_window->BuyButton(), ToButton);
    co_await std::move(toTicket);
    co_await Until(isClicked);
    _tutor->StopShowHint();
    _isHardTutorStarted = false;
    Initialize();
}

Routine BattlePassTutor::SoftTutorial() {
    auto isOpen = [this] { return _window->IsOpen(); };
    auto isClosed = [this] { return !_window->IsOpen(); };
    // On the board of an event there may be a second pass, whose lesson has to wait.
    auto isTurn = [isOpen] { return isOpen() || !TutorFingerAnimator::IsAnyShown(); };
    while (IsCanStartSoftTutor()) {
        co_await Seconds(SoftDelay);
        co_await Until(isTurn);
        if (!isOpen()) {
            _tutor->ShowSmartClickHint(_openButton, ToButton);
            co_await Until(isOpen);
            _tutor->StopShowHint();
        }
        if (const Ref<Node> cell = _window->FetchUncollectedCellTransform()) {
            auto isDone = [this, before = _collected] { return _collected > before || !_window->IsOpen(); };
            _tutor->ShowSmartClickHint(cell, ToReward);
            co_await Until(isDone);
            _tutor->StopShowHint();
        }
        co_await Until(isClosed);
        if (!IsSoftTutorAvailable()) _softTutorEnd = 1;
    }
}

}  // namespace core
