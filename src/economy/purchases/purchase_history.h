#pragma once

#include <string>
#include <vector>

#include "frame/time_save.h"

namespace economy {

struct BoughtPurchaseData {
    int Id = 0;
    frame::TimeSave BoughtDate;
    float Price = 0;  ///< In US dollars, also for players with another currency.
    RECORD(Id, BoughtDate, Price)
    bool operator==(const BoughtPurchaseData&) const = default;
};

/// Everything that the player has ever bought; conditions read it. The history is kept in the account's cloud
/// copy. While that is out of reach, it is kept on the device and joined with the copy later.
struct IAPSaveData {
    std::vector<BoughtPurchaseData> BoughtPurchases;  ///< The oldest first.
    RECORD(BoughtPurchases)

    /// The present history. A text that can't be read is put aside before anything replaces it.
    static const IAPSaveData& Save();
    static void PurchaseBought(int id, float price, const frame::TimeSave& date);
    /// Stores the first and the last time of payment. Also called when the cloud's copy has arrived.
    static void InitializePaymentTimes(const IAPSaveData& saveData);
    static void Clear();
    /// Joins two copies of the history, for IRemoteCloudService::SetMerge.
    static std::string Merge(const std::string& cloud, const std::string& local);

    float SpentIn(int days) const;
    /// "9.98"; "0" without purchases.
    std::string SpendAmountFor(int days) const;
    /// ",3,12".
    std::string BoughtPurchasesFor(int days) const;
    std::string AllBoughtPurchases() const;
    float CalculateAverageBill() const;
    float CalculateAverageBill(int lastDaysCount) const;
    float CalculateMedianBill() const;
};

}  // namespace economy
