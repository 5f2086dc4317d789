#pragma once

#include <string>
#include <vector>

#include "frame/time_save.h"

namespace economy {

struct BoughtPurchaseData {
    int Id = 0;
    frame::TimeSave BoughtDate;
    float Price = 0;  ///< In US dollars, whatever the player's currency.
    RECORD(Id, BoughtDate, Price)
    bool operator==(const BoughtPurchaseData&) const = default;
};

/// Everything the player ever bought, which conditions about the player ask for. It is kept with the account,
/// in its cloud copy; on the device alone while that copy is out of reach, and then joined with it.
struct IAPSaveData {
    std::vector<BoughtPurchaseData> BoughtPurchases;  ///< The oldest first.
    RECORD(BoughtPurchases)

    /// The present history. A text that can't be read is put aside before anything replaces it.
    static const IAPSaveData& Save();
    static void PurchaseBought(int id, float price, const frame::TimeSave& date);
    /// The first time is kept, the last one follows. Also called when the cloud's copy has arrived.
    static void InitializePaymentTimes(const IAPSaveData& saveData);
    static void Clear();
    /// How two copies of the history become one, for IRemoteCloudService::SetMerge.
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
