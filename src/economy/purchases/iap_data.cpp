#include "economy/purchases/iap_data.h"

#include <algorithm>

#include "economy/purchases/iap_service.h"
#include "economy/purchases/purchase_history.h"
#include "engine/time.h"
#include "frame/counters.h"
#include "frame/data_extensions.h"
#include "frame/moments.h"
#include "frame/time_utils.h"
#include "services/ads/ads_constants.h"

namespace economy {

using frame::TimeSave;

namespace {

engine::Sprite Picture(const std::string& name) {
    return Rewards().GetSprite(name);
}

}  // namespace

const IAPProductGP* IAPProductsConfig::Find(const std::string& productId) const {
    auto found = std::ranges::find(Products, productId, &IAPProductGP::Id);
    return found == Products.end() ? nullptr : &*found;
}

void IAPPurchase::Bought(float price) {
    IAPSaveData::PurchaseBought(Id, price, frame::TimeUtils::NowTime());
    frame::SavedFloatWrapper totalGross("total_gross");
    totalGross += price;
    frame::SavedIntWrapper paymentsAmount("payments_amount");
    paymentsAmount += 1;
}

std::shared_ptr<IAPFreePackData> IAPFreePackConfiguration::GetData() const {
    const auto* preset = config::FirstThatHolds(Presets);
    if (!preset || !preset->Preset.IsEnabled || preset->Preset.Amount <= 0) return nullptr;
    auto pack = std::make_shared<IAPFreePackData>();
    pack->Id = Id;
    pack->ProductId = ProductId;
    pack->Skin = Skin;
    pack->MarkType = MarkType;
    pack->IconName = preset->Preset.IconName;
    pack->Payout = {preset->Preset.PayoutType, preset->Preset.Amount, PayoutId};
    pack->SegmentsPerDay = std::max(1, preset->Preset.SegmentsPerDay);
    return pack;
}

frame::SavedTimeSaveWrapper IAPOfferData::SavedStartTime() const {
    return frame::SavedTimeSaveWrapper("offer_" + std::to_string(Id) + "_start_time");
}

double IAPOfferData::EndTime() const {
    auto start = SavedStartTime();
    // Old versions of the game stored the start as one text.
    if (frame::SavedTimeText older(start.Key()); older.IsHasSaves()) {
        if (TimeSave time = older.Value(); time.IsValid()) start = time;
        older.Delete();
    }
    if (Duration <= 0) return frame::TimeUtils::Now() + engine::Time::SecondsInDay;
    return start.IsHasSaves() ? frame::ReadStart(start).Date() + Duration : frame::TimeUtils::Now();
}

int IAPOfferData::SecondsUntilEndTime() const {
    return SafeSum(int64_t(EndTime() - frame::TimeUtils::Now()), 0);
}

void IAPOfferData::TimeLeft() const {
    frame::Service<IIAPService>().UpdateData();
}

bool IAPOfferData::IsRunning() const {
    return SecondsUntilEndTime() > 0 && SavedStartTime().IsHasSaves();
}

void IAPOfferData::EnableOffer() {
    SavedStartTime() = frame::TimeUtils::NowTime();
}

void IAPOfferData::DisableOffer() {
    SavedStartTime().Delete();
}

bool IAPOfferData::IsAttributeSucceeded() {
    if (ActivationAttribute.IsTrue() && IsInternalActivationCondition()) return true;
    if (Duration <= 0) DisableOffer();
    return false;
}

void IAPOfferData::TryActivate(const std::string& placement) {
    if (Disabled) return;
    if (!ActivationPlacement.empty() && ActivationPlacement.find(placement) == std::string::npos) return;
    if (!IsAttributeSucceeded()) return;
    if (SavedStartTime().IsHasSaves()) {
        if (IsActive()) return;
        bool isWaitOver = Delay > 0 && EndTime() + Delay <= frame::TimeUtils::Now();
        if (Duration > 0 && !isWaitOver) return;
    }
    EnableOffer();
}

bool IAPOfferData::IsCanShowPopUp() {
    return IsActive() && ShowAttribute.IsTrue() && IsInternalShowCondition();
}

void IAPOfferData::Bought(float price) {
    // An offer that is made only once has ended long ago, whatever the clock will say.
    SavedStartTime() = Delay > 0 ? frame::TimeUtils::NowTime().AddSeconds(-Duration) : TimeSave::FromDate(0);
    IAPPurchase::Bought(price);
}

engine::Sprite IAPOfferData::IconSprite() const {
    return Picture("icon_" + Skin);
}
engine::Sprite IAPOfferData::PopUpOfferBgSprite() const {
    return Picture("bg_" + Skin);
}
engine::Sprite IAPOfferData::MiniIconSprite() const {
    return Picture("miniIcon_" + Skin);
}
engine::Sprite IAPOfferData::BgEffectSprite() const {
    return Picture(BgEffectSkin.empty() ? "BgUnionRays3" : BgEffectSkin);
}

Payouts IAPMultiOfferData::GetPayouts() const {
    const auto* selected = SelectedOffer();
    return selected ? selected->Payout : Payouts{};
}

const IAPSubOfferData* IAPMultiOfferData::SelectedOffer() const {
    return frame::GetOrNull(SubOffers, int64_t(_selected));
}

bool IAPMultiOfferData::TrySelectSubOffer(const std::string& productId) {
    auto found = std::ranges::find(SubOffers, productId, &IAPSubOfferData::ProductId);
    if (found == SubOffers.end()) return false;
    _selected = size_t(found - SubOffers.begin());
    ProductId = productId;
    return true;
}

engine::Sprite IAPMultiOfferData::PetSprite() const {
    return Picture(PetSkin.empty() ? "pet_carrot" : PetSkin);
}

bool IAPNoAdsOfferData::IsActive() {
    return !services::AdsConstants::IsNoAdsInfinity && IAPNewOfferData::IsActive();
}

bool IAPDoubleGameModeOfferData::IsActive() {
    return !Disabled && !DoubleGameModePurchase::IsPurchased() && ActivationAttribute.IsTrue();
}

void IAPDoubleGameModeOfferData::Bought(float price) {
    DoubleGameModePurchase::SetPurchased();
    IAPOfferData::Bought(price);
}

IAPDataConfig::List<IAPOfferData> IAPDataConfig::AllOffers() const {
    List<IAPOfferData> all;
    auto add = [&all](const auto& offers) {
        std::ranges::copy_if(offers, std::back_inserter(all), [](const auto& offer) { return !!offer; });
    };
    add(EventOffers);
    add(EventSpecialOffers);
    add(MultiOffers);
    add(Offers);
    add(NewNoAdsOffers);
    add(InfinityNoAdsOffers);
    add(DoubleGameModeOffers);
    add(MultiEnergyOfferDatas);
    add(EventTimeExtensionOfferData);
    return all;
}

}  // namespace economy
