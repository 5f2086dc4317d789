/*
 * Keeps the list of the player's purchases as one JSON text in the cloud service and works out
 * sums, averages and id lists from it. Save parses that text and keeps the result until the text
 * changes. PurchaseBought copies the result, adds an entry and writes the whole list back. Merge
 * makes one list out of two copies of the text. The methods for a number of days pick entries by
 * date, counted back from the present moment.
 */
#include "economy/purchases/purchase_history.h"

#include <fmt/core.h>

#include <algorithm>
#include <limits>

#include "config/player_attributes.h"
#include "engine/time.h"
#include "frame/time_calculates.h"
#include "frame/time_utils.h"
#include "services/cloud/remote_cloud_service.h"

namespace economy {

namespace {

constexpr char Key[] = "purchase_save_data";

services::IRemoteCloudService& Cloud() {
    return frame::Service<services::IRemoteCloudService>();
}

void Store(const IAPSaveData& save) {
    Cloud().SetString(Key, frame::ToJson(save));
}

/// An entry without a date lies in no period.
double Date(const BoughtPurchaseData& purchase) {
    // Minus infinity is never later than the start of a period, and it puts such entries first
    // when Merge sorts.
    return purchase.BoughtDate.IsValid() ? purchase.BoughtDate.Date()
                                         : -std::numeric_limits<double>::infinity();
}

double DaysAgo(int days) {
    return frame::TimeUtils::Now() - double(days) * engine::Time::SecondsInDay;
}

}  // namespace

// The reference leads to one shared object that a later call may overwrite, so copy it to keep or
// change it. A text that cannot be read gives an empty history.
const IAPSaveData& IAPSaveData::Save() {
    // Read it again whenever the text has changed: the account's copy may arrive at any time.
    static std::string text;
    static IAPSaveData save;
    if (std::string present = Cloud().GetString(Key); present != text) {
        save = frame::ReadKept<IAPSaveData>(Key, present).value_or(IAPSaveData());
        text = std::move(present);
    }
    return save;
}

void IAPSaveData::PurchaseBought(int id, float price, const frame::TimeSave& date) {
    IAPSaveData save = Save();
    save.BoughtPurchases.push_back({id, date, price});
    Store(save);
    // The new entry was added at the end, so the last payment time becomes its date.
    InitializePaymentTimes(save);
}

void IAPSaveData::InitializePaymentTimes(const IAPSaveData& saveData) {
    if (saveData.BoughtPurchases.empty()) return;
    // The first payment time is set once and then left alone, while the last one follows each
    // purchase. Both rely on the list running from old to new.
    if (!frame::TimeCalculates::IsHasFirstPaymentTime())
        frame::TimeCalculates::SetFirstPaymentTime(saveData.BoughtPurchases.front().BoughtDate);
    frame::TimeCalculates::SetLastPaymentTime(saveData.BoughtPurchases.back().BoughtDate);
}

void IAPSaveData::Clear() {
    Store({});
}

std::string IAPSaveData::Merge(const std::string& cloud, const std::string& local) {
    IAPSaveData merged;
    for (const auto& text : {cloud, local}) {
        const auto copy = frame::ReadKept<IAPSaveData>(Key, text);
        if (!copy) continue;
        // Entries count as the same when they compare equal, so {A, B} and {A, C} give A, B and C.
        // A copy that cannot be read is passed over, and the other one survives.
        for (const auto& purchase : copy->BoughtPurchases)
            if (!std::ranges::count(merged.BoughtPurchases, purchase))
                merged.BoughtPurchases.push_back(purchase);
    }
    // Each copy was added as a block, so the dates must be put in order again; entries with equal
    // dates keep their places, the cloud's first.
    std::ranges::stable_sort(merged.BoughtPurchases, {}, Date);
    return frame::ToJson(merged);
}

float IAPSaveData::SpentIn(int days) const {
    float sum = 0;
    for (const auto& purchase : BoughtPurchases)
        if (Date(purchase) > DaysAgo(days)) sum += purchase.Price;
    return sum;
}

std::string IAPSaveData::SpendAmountFor(int days) const {
    return config::ToAttributeText(SpentIn(days));
}

std::string IAPSaveData::BoughtPurchasesFor(int days) const {
    IAPSaveData recent;
    std::ranges::copy_if(BoughtPurchases, std::back_inserter(recent.BoughtPurchases),
                         [after = DaysAgo(days)](const auto& purchase) { return Date(purchase) > after; });
    return recent.AllBoughtPurchases();
}

// Each id brings its own comma, also the first: ids 3 and 7 give ",3,7", and an empty list gives
// an empty text.
std::string IAPSaveData::AllBoughtPurchases() const {
    std::string ids;
    for (const auto& purchase : BoughtPurchases) ids += fmt::format(",{}", purchase.Id);
    return ids;
}

float IAPSaveData::CalculateAverageBill() const {
    float sum = 0;
    for (const auto& purchase : BoughtPurchases) sum += purchase.Price;
    // Without purchases the average is 0, which avoids a division by zero.
    return BoughtPurchases.empty() ? 0 : sum / float(BoughtPurchases.size());
}

float IAPSaveData::CalculateAverageBill(int lastDaysCount) const {
    IAPSaveData recent;
    double since = DaysAgo(lastDaysCount);
    std::ranges::copy_if(BoughtPurchases, std::back_inserter(recent.BoughtPurchases),
                         [since](const auto& purchase) { return Date(purchase) >= since; });
    return recent.CalculateAverageBill();
}

// Works on a copy of the prices, so the history keeps its order. With an even count it takes the
// upper of the two middle prices and not their mean: 1, 2, 5 and 9 give 5.
float IAPSaveData::CalculateMedianBill() const {
    if (BoughtPurchases.empty()) return 0;
    std::vector<float> prices;
    for (const auto& purchase : BoughtPurchases) prices.push_back(purchase.Price);
    auto middle = prices.begin() + std::ptrdiff_t(prices.size() / 2);
    std::ranges::nth_element(prices, middle);
    return *middle;
}

}  // namespace economy
