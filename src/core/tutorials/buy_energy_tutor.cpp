#include "core/tutorials/buy_energy_tutor.h"

#include "core/tutorials/finger_animator.h"
#include "economy/shop/not_enough_energy_pop_up.h"
#include "frame/saved.h"

namespace core {

using namespace engine;
using economy::NotEnoughEnergyPopUp;

namespace {

constexpr int BuyCountForEndTutor = 3;
const frame::SavedIntWrapper buyCount("ShowBuyEnergyHint");

}  // namespace

bool BuyEnergyTutor::CanStartByEnergyTutor() {
    return buyCount < BuyCountForEndTutor;
}

BuyEnergyTutor& BuyEnergyTutor::Create(Node& parent, NotEnoughEnergyPopUp& notEnoughEnergyPopUp) {
    auto& tutor = parent.AddChild("BuyEnergyTutor").Add<BuyEnergyTutor>();
    tutor._notEnoughEnergyPopUp = notEnoughEnergyPopUp;
    tutor._clickFingerNotEnoughPopUp = TutorFingerAnimator::Create(tutor.GetNode());
    tutor._clickFingerNotEnoughPopUp->GetNode().SetLayer(Layer::Hints);

    tutor.Keep(notEnoughEnergyPopUp.OnPopUpOpen.Subscribe([&tutor](frame::PopUp&) { tutor.RefreshHint(); }));
    tutor.Keep(notEnoughEnergyPopUp.OnRefresh.Subscribe([&tutor] { tutor.RefreshHint(); }));
    tutor.Keep(notEnoughEnergyPopUp.OnEnergyBuy.Subscribe([] { buyCount += 1; }));
    tutor.Keep(notEnoughEnergyPopUp.OnPopUpStartHideAnimation.Subscribe(
        [&tutor] { tutor._clickFingerNotEnoughPopUp->StopShowHint(); }));
    return tutor;
}

void BuyEnergyTutor::RefreshHint() {
    _clickFingerNotEnoughPopUp->StopShowHint();
    Node* button = _notEnoughEnergyPopUp->GetTutorButtonTransform();
    // The finger comes from below, so that the price can be read.
    if (button && CanStartByEnergyTutor()) _clickFingerNotEnoughPopUp->ShowClickHint(*button, {0.1f, -0.28f});
}

}  // namespace core
