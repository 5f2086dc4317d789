#include "economy/connect_services.h"

#include "config/network_monitor.h"
#include "config/player_attributes.h"
#include "config/remote_config.h"
#include "economy/currency/currency_storage.h"
#include "economy/currency/energy_service.h"
#include "economy/offers/offers_schedule.h"
#include "economy/offers/time_extension_offer.h"
#include "economy/purchases/iap_data.h"
#include "economy/purchases/iap_service.h"
#include "economy/purchases/purchase_history.h"
#include "economy/rewards/ad_break_pop_up.h"
#include "economy/shop/process_views.h"
#include "frame/constants.h"
#include "frame/popups/pop_up_service.h"
#include "services/analytics/analytics_service.h"
#include "services/analytics/sources.h"
#include "services/cloud/remote_cloud_service.h"
#include "services/notifications/fire_times.h"

namespace economy {

namespace {

using namespace config::AttributeNames;
using config::GameAttributeValues::Register;

void RegisterAttributes(MultiCurrencyStorage& currencies, EnergyService& energy) {
    Register(Hard_Curr, [&] { return currencies.Get(CurrencyType::Hard).CurrencyCount(); });
    Register(Soft_Curr, [&] { return currencies.Get(CurrencyType::Soft).CurrencyCount(); });
    Register(Energy, [&] { return energy.GetEnergy(EnergyType::Base); });
    Register(EnergyBlue, [&] { return energy.GetEnergy(EnergyType::Blue); });

    constexpr std::pair<const char*, int> spent[] = {{Spend_Amount_30, 30},
                                                     {Spend_Amount_15, 15},
                                                     {Spend_Amount_5, 5},
                                                     {Spend_Amount_7, 7},
                                                     {Spend_Amount_14, 14}};
    for (auto [name, days] : spent)
        Register(name, [days = days] { return IAPSaveData::Save().SpendAmountFor(days); });
    constexpr std::pair<const char*, int> bought[] = {
        {Purchase_Bought_30, 30}, {Purchase_Bought_15, 15}, {Purchase_Bought_5, 5}};
    for (auto [name, days] : bought)
        Register(name, [days = days] { return IAPSaveData::Save().BoughtPurchasesFor(days); });
    Register(Average_Bill, [] { return IAPSaveData::Save().CalculateAverageBill(); });
    Register(Average_Bill_14, [] { return IAPSaveData::Save().CalculateAverageBill(14); });
    Register(Average_Bill_30, [] { return IAPSaveData::Save().CalculateAverageBill(30); });
    Register(Median_Bill, [] { return IAPSaveData::Save().CalculateMedianBill(); });
}

/// The reasons for notifications.
void ConnectNotifications(EnergyService& energy) {
    auto& sources = services::NotificationSource();
    sources.SecondsForFullEnergy = [&] { return energy.GetSecondsForFullRefillEnergy(EnergyType::Base); };
    sources.SecondsForFullBlueEnergy = [&] { return energy.GetSecondsForFullRefillEnergy(EnergyType::Blue); };
    sources.ActiveOffers = [] {
        std::vector<services::NotificationSources::Offer> offers;
        for (const auto& offer : frame::Service<IIAPService>().GetAllActiveOffers())
            offers.push_back({offer->Duration, offer->SecondsUntilEndTime()});
        return offers;
    };
    sources.Level = [] { return frame::Constants::PlayerLevel(); };
}

}  // namespace

void ConnectServices() {
    auto& currencies = frame::Service<IMultiCurrencyStorage>();
    auto& energy = frame::Service<IEnergyService>();
    frame::Service<services::IRemoteCloudService>().SetMerge(Purchase_Save_Data, IAPSaveData::Merge);
    frame::Service<IIAPService>().CheckConnection = config::CheckInternetConnection::Check;

    RegisterAttributes(currencies, energy);
    auto& gems = currencies.Get(CurrencyType::Hard);
    services::Sources.Gems = [&] { return gems.CurrencyCount(); };
    services::Sources.GemsSpent = [&] { return gems.SpentCount(); };
    services::Sources.Spent = [](int days) { return IAPSaveData::Save().SpentIn(days); };
    services::Sources.Energy = [&](EnergyType type) {
        return energy.IsInitialized() ? energy.GetEnergy(type) : 0;
    };
    ConnectNotifications(energy);
    static TimeExtensionOffers timeExtensionOffers;
    if (auto* ticks = frame::AllServices::Container().Single<frame::ITickableService>())
        ticks->RegisterTickListener(timeExtensionOffers);
    frame::Service<services::IAdService>().AdBreak = [] {
        return &frame::Service<frame::IPopUpService>().GetPopUp<AdBreakPopUp>();
    };
    DrawTestStore();
}

void InitializeCurrencies() {
    frame::Service<IMultiCurrencyStorage>().Initialize(*config::GetConfig<CurrencyConfigData>());
}

void InitializeServices() {
    frame::Service<IEnergyService>().Initialize(*config::GetConfig<EnergyServiceConfig>());
    frame::Service<IIAPService>().Initialize(config::GetConfig<IAPDataConfig>(),
                                             config::GetConfig<IAPProductsConfig>(),
                                             config::GetConfig<RemoteOffersConfig>());
}

}  // namespace economy
