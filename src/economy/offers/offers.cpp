#include "economy/offers/offers.h"

#include <fmt/core.h>

#include <algorithm>

#include "config/player_attributes.h"
#include "economy/offers/offers_schedule.h"
#include "engine/utf8.h"
#include "frame/popups/pop_up.h"
#include "frame/time_utils.h"
#include "ui/turns.h"

namespace economy {

namespace {

/// ",3,12,40".
void StoreIds(const OffersWrapper::Offers& active) {
    std::string ids;
    for (const auto& offer : active) ids += fmt::format(",{}", offer->Id);
    frame::SavedStringWrapper(config::AttributeNames::Active_Offers) = ids;
}

}  // namespace

void OffersWrapper::BeginGap() {
    frame::SavedTimeSaveWrapper(config::AttributeNames::Last_IAP_PopUp_Show) = frame::TimeUtils::NowTime();
}

void OffersWrapper::Initialize(std::shared_ptr<const IAPDataConfig> catalogue,
                               std::shared_ptr<const RemoteOffersConfig> schedule) {
    _offers = catalogue->AllOffers();
    _schedule = std::move(schedule);
    _queue.clear();
}

void OffersWrapper::ActivateAllOffers() {
    for (const auto& offer : _offers) offer->EnableOffer();
}

void OffersWrapper::ActivateOffersByPlacement(std::string activationPlacement) {
    activationPlacement = engine::Utf8::LowerCase(std::move(activationPlacement));
    Offers sorted = _offers, active;
    std::ranges::stable_sort(sorted, {}, [](const auto& offer) { return offer->Id; });
    StoreIds(active);  // what the last pass left must not hold an offer back
    for (const auto& offer : sorted) {
        if (_schedule && _schedule->IsEnable && !_schedule->IsCanActivate(*offer)) continue;
        offer->TryActivate(activationPlacement);
        if (!offer->IsActive()) continue;
        active.push_back(offer);
        StoreIds(active);  // the next one's condition may ask for it
    }
}

OffersWrapper::Offers OffersWrapper::GetAllActiveOffers() const {
    Offers active;
    std::ranges::copy_if(_offers, std::back_inserter(active),
                         [](const auto& offer) { return offer->IsActive(); });
    StoreIds(active);
    return active;
}

bool OffersWrapper::IsOfferOpen() const {
    return _shown && _shown->IsOpen();
}

bool OffersWrapper::TryShowOfferPopUp(const std::string& showPlacement) {
    if (IsOfferOpen()) return false;
    for (const auto& offer : GetAllActiveOffers())
        if (offer->IsCanShowPopUp()) {
            _shown = offer->ShowPopUp(showPlacement);
            return true;
        }
    return false;
}

bool OffersWrapper::TryShowManyPopUps(const std::string& showPlacement) {
    _queue = GetAllActiveOffers();
    std::erase_if(_queue, [](const auto& offer) { return !offer->IsCanShowPopUp(); });
    _queuePlacement = showPlacement;
    _isQueueOfBoard = ui::IsOnBoard();
    ShowQueue();
    return IsOfferOpen();
}

void OffersWrapper::ShowNext() {
    _closed.Disconnect();
    if (!_isQueueOfBoard) return ShowQueue();
    if (_queue.empty()) return;
    ui::OfferInTurn("next offer", [this] {
        ShowQueue();
        return IsOfferOpen();
    });
}

void OffersWrapper::ShowQueue() {
    _closed.Disconnect();
    if (_isBusy()) return;
    while (!IsOfferOpen()) {
        if (_queue.empty()) return;
        // Other moments of play have come since, but these offers ask for theirs.
        frame::SavedStringWrapper(config::AttributeNames::IAP_PopUp_Placement) = _queuePlacement;
        auto offer = std::move(_queue.back());
        _queue.pop_back();
        // The offer may have ended, or been bought, while others were open.
        if (!offer->IsCanShowPopUp()) continue;
        _shown = offer->ShowPopUp(_queuePlacement);
        if (IsOfferOpen()) BeginGap();
    }
    if (!_queue.empty()) _closed = _shown->OnPopUpClose.Subscribe([this](auto&) { ShowNext(); });
}

}  // namespace economy
