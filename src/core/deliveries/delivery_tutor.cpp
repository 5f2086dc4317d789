#include "core/deliveries/delivery_tutor.h"

#include "board/board.h"
#include "board/merge_input.h"
#include "config/condition.h"
#include "core/board_scene.h"
#include "core/deliveries/delivery_engine.h"
#include "core/deliveries/delivery_view.h"
#include "core/tutorials/maskable_tutor.h"
#include "frame/popups/pop_up_service.h"
#include "ui/turns.h"

namespace core {

using namespace engine;
using board::DeliveryState;

namespace {

constexpr int HardCount = 1;
constexpr float MaskDelay = 1, SoftHintDelay = 2, DelayBeforeShowInfo = 3;
constexpr Vec2 OnTheButton{0.2f, -0.45f}, Window{270, 300};

const frame::SavedIntWrapper hardTutorComplete("delivery_hard_tutor_complete");
const frame::SavedBoolWrapper isInfoShown("delivery_is_info_show");

bool IsSoftTutorComplete() {
    return config::ConditionWrapper("deliveries_count > 3").IsTrue();
}

void ExplainInTurn(Component& tutor) {
    ui::GreetInTurn(
        tutor, [] { return true; },
        [] {
            isInfoShown = true;
            frame::Service<frame::IPopUpService>().ShowPopUp<DeliveryInfoPopUp>();
        });
}

}  // namespace

void DeliveryInfoPopUp::Build() {
    Window("Deliveries", ui::Theme::Blue, {900, 1020});
    const float Column = 260;
    const char* pictures[] = {"delivery_flowers_1", "delivery", "gift"};
    const char* steps[] = {"Merge delivery\nelements", "Send them\nwith the van",
                           "Get stickers\nand presents"};
    for (int i = 0; i < 3; ++i) {
        const float x = float(i - 1) * Column;
        Picture(pictures[i], {x, 190}, 190, ui::Bob(10, 0.9f + 0.2f * float(i)));
        Text(steps[i], {x, 20}, ui::Theme::Small, {250, 120});
    }
    Text("Collect every sticker of the delivery's book\nand paste them all!", {0, -150}, ui::Theme::Small);
    Button({ui::Theme::Green, "Got it!", [this] { HidePopUp(); }}, {0, -350});
}

bool DeliveryTutor::IsHardTutorComplete() {
    return hardTutorComplete >= HardCount;
}

bool DeliveryTutor::TryStart(BoardScene& scene, DeliveryEngine& deliveries) {
    if (!deliveries.IsReady() || (IsHardTutorComplete() && IsSoftTutorComplete() && isInfoShown))
        return false;
    scene.GetNode().AddChild("DeliveryTutor").Add<DeliveryTutor>(scene, deliveries);
    return true;
}

DeliveryTutor::DeliveryTutor(BoardScene& scene, DeliveryEngine& deliveries)
    : _scene(scene), _deliveries(deliveries) {}

void DeliveryTutor::OnCreated() {
    _maskableTutor = MaskableTutor::Create(GetNode());
    if (!IsHardTutorComplete()) return StartHardTutor();
    if (!isInfoShown) ExplainInTurn(*this);
    if (!IsSoftTutorComplete()) StartSoftTutor();
}

// --- Held by the hand ---

void DeliveryTutor::StartHardTutor() {
    Listen(_deliveries.OnCollectDeliverySticker.Subscribe([this] { Guide(); }));
    Listen(_deliveries.OnSend.Subscribe([this] { Guide(); }));
    Listen(_deliveries.OnSpeedUpButtonClicked.Subscribe([this] { Guide(); }));
    Listen(_deliveries.OnRewardsPopUpShow.Subscribe([this] { StopHint(); }));
    Listen(_deliveries.OnRewardsTaken.Subscribe([this] { EndCycle(); }));
    Guide();
}

void DeliveryTutor::Guide() {
    const DeliveryState state = _deliveries.DeliveryState();
    if (state != DeliveryState::ReadyToSend && state != DeliveryState::InProgress &&
        state != DeliveryState::ReadyToTakeReward)
        return;
    _deliveries.View().SetIsCanRotateView(false);
    if (state == DeliveryState::InProgress) _deliveries.View().ShowSpeedUpFreeButton();
    StopHint();
    _hintRoutine = Run(GuideAfterAWhile());
}

Routine DeliveryTutor::GuideAfterAWhile() {
    // Until the hint appears the player can touch nothing.
    _maskableTutor->ShowSmartMask(_deliveries.View().GetNode(), {0, 0}, true);
    co_await Seconds(MaskDelay);
    PointAtCard();
    _maskableTutor->ShowSmartMask(_deliveries.View().GetNode(), Window, false);
}

void DeliveryTutor::EndCycle() {
    hardTutorComplete += 1;
    _deliveries.View().SetIsCanRotateView(true);
    if (!isInfoShown) Run(ShowInfo());
    if (!IsHardTutorComplete()) return;
    _connections.clear();
    StartSoftTutor();
}

Routine DeliveryTutor::ShowInfo() {
    co_await Seconds(DelayBeforeShowInfo);
    // A player who has other things to look at hears it on the next visit.
    ExplainInTurn(*this);
}

// --- A finger now and then ---

void DeliveryTutor::StartSoftTutor() {
    Listen(_deliveries.OnCollectDeliverySticker.Subscribe([this] { PlanSoftHint(); }));
    Listen(_deliveries.OnSend.Subscribe([this] { StopHint(); }));
    Listen(_scene.Board().Input().OnPick.Subscribe([this] { StopHint(); }));
    Listen(_scene.Board().Input().OnDrop.Subscribe([this] { PlanSoftHint(); }));
    PlanSoftHint();
}

void DeliveryTutor::PlanSoftHint() {
    // An item that is still flying counts already, but the card shows it only when it has arrived.
    if (_deliveries.View().State() != DeliveryState::ReadyToSend) return;
    _hintRoutine.Stop();
    _hintRoutine = Run(PointAfterAWhile());
}

Routine DeliveryTutor::PointAfterAWhile() {
    co_await RealSeconds(SoftHintDelay);
    PointAtCard();
}

// --- Both ---

void DeliveryTutor::PointAtCard() {
    _maskableTutor->ShowSmartClickHint(_deliveries.View().GetNode(), OnTheButton);
}

void DeliveryTutor::StopHint() {
    _hintRoutine.Stop();
    _maskableTutor->StopShowHint();
}

}  // namespace core
