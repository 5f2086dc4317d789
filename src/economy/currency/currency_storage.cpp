#include "economy/currency/currency_storage.h"

#include <algorithm>

#include "economy/iap_payout.h"
#include "services/analytics/analytics_service.h"

namespace economy {

namespace {

std::string CountKey(CurrencyType type) {
    return "Currency" + engine::ToText(type);
}

}  // namespace

CurrencyRepository::CurrencyRepository(CurrencyType type, services::AnalyticsService& analytics)
    : _analytics(analytics),
      _information{type},
      _savedCount(CountKey(type)),
      _savedSpentCount("CurrencySpent" + engine::ToText(type)) {}

void CurrencyRepository::SetInformation(CurrencyInformation information) {
    _information = std::move(information);
    _savedCount.SetDefault(_information.DefaultValue);
}

void CurrencyRepository::AddCurrency(int value, const std::string& purchaseName) {
    _savedCount.SetValue(SafeSum(_savedCount, value));
    if (!purchaseName.empty() && IsInEconomyEvents())
        _analytics.SendEconomyEvent(purchaseName, {}, ToProduct(value));
    CurrencyIncreased.Raise();
    Save();
}

bool CurrencyRepository::TryTakeCurrency(int value, const std::string& purchaseName,
                                         const Product& receivedProduct) {
    if (!IsEnough(value)) return false;
    _savedCount.SetValue(SafeSum(_savedCount, -int64_t(value)));
    if (!purchaseName.empty() && IsInEconomyEvents())
        _analytics.SendEconomyEvent(purchaseName, ToProduct(value), receivedProduct);
    _savedSpentCount.SetValue(SafeSum(_savedSpentCount, value));
    CurrencySpent.Raise(value);
    CurrencyDecreased.Raise();
    Save();
    return true;
}

bool CurrencyRepository::IsEnough(int value) const {
    int count = CurrencyCount();
    return count > 0 && value >= 0 && count >= value;
}

void CurrencyRepository::Reset() {
    _savedCount.SetValue(_information.DefaultValue);
    Save();
}

void CurrencyRepository::FillToDefault() {
    if (CurrencyCount() < _information.DefaultValue) Reset();
}

void CurrencyRepository::Save() {
    int count = CurrencyCount();
    _savedCount.SetValue(count);
    using enum CurrencyType;
    if (auto type = _information.CurrencyType; type == Hard || type == StickerBookHint || type == AutoPaste)
        _analytics.SetCurrencyBalance(Type(), Name(), count);
}

bool CurrencyRepository::TrySetInitialValue(CurrencyType type, int value) {
    frame::SavedIntWrapper count(CountKey(type));
    if (count.IsHasSaves()) return false;
    count = value;
    return true;
}

bool CurrencyRepository::IsInEconomyEvents() const {
    return _information.CurrencyType != CurrencyType::Meta && _information.CurrencyType != CurrencyType::Soft;
}

Product CurrencyRepository::ToProduct(int amount) const {
    if (!IsInEconomyEvents()) return {};
    if (_information.CurrencyType == CurrencyType::Hard)
        return {.virtualCurrencies = {{Name(), Type(), double(amount)}}};
    return {.items = {{Name(), Type(), double(amount)}}};
}

MultiCurrencyStorage::MultiCurrencyStorage(services::AnalyticsService& analytics) {
    for (size_t i = 0; i < _repositories.size(); ++i)
        _repositories[i] = std::make_unique<CurrencyRepository>(CurrencyType(i), analytics);
}

void MultiCurrencyStorage::Initialize(const CurrencyConfigData& config) {
    for (size_t i = 0; i < _repositories.size(); ++i) {
        auto type = CurrencyType(i);
        auto found = std::ranges::find(config.CurrencyInformations, type, &CurrencyInformation::CurrencyType);
        _repositories[i]->SetInformation(
            found == config.CurrencyInformations.end() ? CurrencyInformation{type} : *found);
    }
}

}  // namespace economy
