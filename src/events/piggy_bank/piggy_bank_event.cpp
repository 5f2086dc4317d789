#include "events/piggy_bank/piggy_bank_event.h"

#include <algorithm>

#include "config/remote_settings.h"
#include "economy/purchases/iap_service.h"
#include "engine/random.h"
#include "live/as_started.h"

namespace events {

PiggyBankEventWrapper::PiggyBankEventWrapper(live::EventRow row, live::LevelGetter level)
    : UniqueEventWrapper(std::move(row), std::move(level)), _config(config::GetConfig<PiggyBankConfig>()) {
    FindBank();
}

void PiggyBankEventWrapper::SetStarted() {
    _bankId.Choose();
    FindBank();
    _collectedReward.Delete();
    UniqueEventWrapper::SetStarted();
}

void PiggyBankEventWrapper::FindBank() {
    const auto bank = std::ranges::find(_config->Configurations, _bankId.Value(), &PiggyBankInfo::Id);
    _bank = live::AsStarted(Id(), "bank", bank == _config->Configurations.end() ? PiggyBankInfo() : *bank,
                            &PiggyBankInfo::ProductId);
}

float PiggyBankEventWrapper::FillPercent() const {
    const int size = Bank().Size;
    return size > 0 ? std::clamp(float(CollectedReward()) / float(size), 0.0f, 1.0f) : 0;
}

int PiggyBankEventWrapper::Stage() const {
    if (IsBreakAvailable()) return 2;
    return CollectedReward() > 0 ? 1 : 0;
}

int PiggyBankEventWrapper::StickerCollected(float draw) {
    if (State() == live::UniqueEventState::NotAvailable || IsFull() || draw > Bank().ScoreChance) return 0;
    Add(Bank().StickerScore);
    return Bank().StickerScore;
}

void PiggyBankEventWrapper::HandleCollect(const std::string&, engine::Vec2 from) {
    if (const int gems = StickerCollected(engine::Random::Shared().Value()); gems > 0)
        Gained.Raise(gems, from);
}

void PiggyBankEventWrapper::Add(int gems) {
    _bankId.Store();
    _collectedReward = std::clamp(economy::SafeSum(CollectedReward(), gems), 0, std::max(0, Bank().Size));
}

economy::Payouts PiggyBankEventWrapper::ForSale() const {
    // A bank is never sold with fewer gems.
    return {{economy::IAPPayoutType::hard_curr, std::max(CollectedReward(), Bank().MinSize), ""}};
}

void PiggyBankEventWrapper::Break(const economy::Payouts& gems) {
    SetEnded();
    economy::Rewards().HandlePayouts(gems, live::RewardPlacement(UniqueEventType()));
}

void PiggyBankEventWrapper::GiveUnfinished() {
    auto& iap = frame::Service<economy::IIAPService>();
    const auto sold = live::TakeUnfinished(Id(), "bank", Bank(), &PiggyBankInfo::ProductId);
    if (!sold) return;
    // Gems never leave a whole bank. One that holds fewer than were sold belongs to a later run, and goes on.
    if (!sold->empty() && CollectedReward() < sold->front().Amount)
        return iap.GrantOnBoard(*sold, live::RewardPlacement(UniqueEventType()));
    const economy::Payouts gems = ForSale();
    Break(gems);
    iap.ShowOnBoard(gems);
}

void PiggyBankEventWrapper::EndIfWorthless() {
    if (State() == live::UniqueEventState::Ending && !IsBreakAvailable()) SetEnded();
}

}  // namespace events
