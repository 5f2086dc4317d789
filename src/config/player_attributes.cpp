/*
 * Keeps one table from the names of the player's attributes to functions that read their present
 * values. The constructor fills in sources that need only stored or global values; the owners of
 * other facts add theirs through RegisterText. Initialize copies the table's pointers, adds the
 * presets and builds the parser, so compiled conditions call the same functions as
 * GetParameterValue and GetString.
 */
#include "config/player_attributes.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "config/condition_presets.h"
#include "config/player_history.h"
#include "config/remote_settings.h"
#include "config/segmentation.h"
#include "engine/log.h"
#include "engine/time.h"
#include "engine/utf8.h"
#include "frame/constants.h"
#include "frame/moments.h"
#include "frame/saved.h"
#include "frame/time_calculates.h"
#include "frame/time_utils.h"

namespace config {

namespace {

using namespace AttributeNames;

/// In the order in which the debug panel lists them.
constexpr const char* AllNames[] = {Hard_Curr,
                                    Soft_Curr,
                                    Level,
                                    Energy,
                                    EnergyBlue,
                                    RV_Views,
                                    INT_Views,
                                    NO_Ads,
                                    No_Ads_Duration,
                                    No_Ads_Infinity,
                                    Time_From_Install,
                                    Offline_Time,
                                    Online_Time,
                                    Total_Online_Time,
                                    Total_Gross,
                                    App_Version,
                                    Payments_Amount,
                                    Active_Offers,
                                    Active_Events,
                                    Active_Event_Ids,
                                    Spend_Amount_30,
                                    Spend_Amount_15,
                                    Spend_Amount_5,
                                    Spend_Amount_7,
                                    Spend_Amount_14,
                                    Purchase_Bought_30,
                                    Purchase_Bought_15,
                                    Purchase_Bought_5,
                                    IAP_PopUp_Placement,
                                    Last_IAP_PopUp_Show,
                                    No_Ads_PopUp_Show_Count,
                                    Install_Time,
                                    Last_Exit_Time,
                                    Average_Bill,
                                    Average_Bill_14,
                                    Average_Bill_30,
                                    Median_Bill,
                                    Experiment_Cohort,
                                    Experiment_Name,
                                    DeliveriesCount,
                                    SessionsAmount,
                                    SessionsAmount24,
                                    GameState,
                                    FirstPaymentTime,
                                    LastPaymentTime,
                                    Campaign,
                                    Network,
                                    AttributeNames::SegmentationSubGroup,
                                    Country,
                                    PlayerLevel};

// A type of its own, so that GetParameterValue can turn an unregistered source into an empty text
// and still pass on the errors of the others.
struct NoSource : std::runtime_error {
    explicit NoSource(const std::string& name)
        : std::runtime_error("nobody provides the attribute " + name) {}
};

struct Attributes {
    /// Each throws NoSource until somebody says where the value comes from. Compiled conditions share them.
    std::map<std::string, std::shared_ptr<Variable>> sources;
    std::string segmentationSubGroup;
    std::unique_ptr<ConditionParser> parser;

    Attributes();
};

Attributes& Table() {
    static Attributes table;
    return table;
}

/// Attributes that need only stored values.
Attributes::Attributes() {
    for (const char* name : AllNames)
        sources[name] = std::make_shared<Variable>([name]() -> std::string { throw NoSource(name); });
    // Overwrites the function in place and turns its result into text, such as true into "True".
    // The name has to be in AllNames, otherwise the pointer is null here.
    auto add = [this](const char* name, auto read) {
        *sources[name] = [read] { return ToAttributeText(read()); };
    };
    // The attribute's name is the preference key too, so renaming one of these loses the stored
    // value.
    for (const char* name : {Active_Offers, IAP_PopUp_Placement, Campaign, Network, Country})
        add(name, [saved = frame::SavedStringWrapper(name)] { return saved.Value(); });
    for (const char* name : {Payments_Amount, No_Ads_PopUp_Show_Count})
        add(name, [saved = frame::SavedIntWrapper(name)] { return saved.Value(); });
    add(Total_Gross, [saved = frame::SavedFloatWrapper(Total_Gross)] { return saved.Value(); });

    add(Time_From_Install, [] { return InstallTime().SecondsToNow(); });
    add(Install_Time, [] { return InstallTime().ToString(); });
    // With no saved time, one a day back is stored, so the first read gives about 86400 seconds. A
    // pop-up shown 90 seconds ago gives 90.
    add(Last_IAP_PopUp_Show, [] {
        const frame::SavedTimeSaveWrapper shown(Last_IAP_PopUp_Show);
        if (!shown.IsHasSaves()) shown = frame::TimeUtils::NowTime().AddDays(-1);
        // A time in the future would hold back all offers until then.
        const double ago = frame::SecondsSince(shown);
        // An infinite age becomes one day, the same answer as for a player who has not seen the
        // pop-up yet.
        return std::isinf(ago) ? double(engine::Time::SecondsInDay) : ago;
    });
    add(Offline_Time, frame::TimeUtils::GetTotalSecondsFromLastExit);
    add(Online_Time, frame::TimeCalculates::OnlineTimeSeconds);
    add(Total_Online_Time, frame::TimeCalculates::TotalOnlineTime);
    add(Last_Exit_Time, [] { return frame::TimeCalculates::LeaveTime().ToString(); });
    // Whole seconds, as dates have them: for a player who never paid the answer is always the same.
    add(FirstPaymentTime,
        [] { return std::floor(frame::TimeCalculates::FirstPaymentTime().SecondsToNow()); });
    add(LastPaymentTime, [] { return std::floor(frame::TimeCalculates::LastPaymentTime().SecondsToNow()); });

    add(Level, frame::Constants::ActualNumberOfLevelsComplete);
    add(PlayerLevel, [] { return frame::Constants::PlayerLevel(); });
    add(GameState, [] { return frame::ToText(frame::Constants::CurrentGameState()); });
    add(App_Version, [] { return std::string(ApplicationVersion); });
    add(SessionsAmount, [] { return SessionsAmountRepository().SessionsAmount(); });
    add(SessionsAmount24, [] { return SessionsAmountRepository().SessionsAmountPerDay(); });
    // Goes through Table() at each read instead of capturing `this`: Reset builds a temporary and
    // moves it into the table, so a captured pointer would dangle.
    add(AttributeNames::SegmentationSubGroup, [] { return Table().segmentationSubGroup; });
    add(Experiment_Cohort,
        [] { return frame::Service<IRemoteSettingsService>().GetString(ExperimentCohortKey); });
    add(Experiment_Name,
        [] { return frame::Service<IRemoteSettingsService>().GetString(ExperimentNameKey); });
}

}  // namespace

// Conditions compiled on a known name see the new function at once, as they share the object. A
// name outside AllNames gets a new entry, which a parser made earlier does not know until the next
// Initialize copies the map.
void GameAttributeValues::RegisterText(const std::string& name, Variable read) {
    auto& source = Table().sources[name];
    if (!source) source = std::make_shared<Variable>();
    *source = std::move(read);
}

std::string GameAttributeValues::GetParameterValue(const std::string& name) {
    auto found = Table().sources.find(name);
    if (found == Table().sources.end()) return "";
    std::string value;
    try {
        value = (*found->second)();
    } catch (const NoSource&) {
        return "";
    }
    return engine::Utf8::LowerCase(std::move(value));
}

std::string GameAttributeValues::GetString() {
    std::string text;
    for (const char* name : AllNames) {
        std::string value;
        // One failing source must not cost the debug panel its other lines, so this catches more
        // than GetParameterValue does. No source and an empty text look the same: "country =
        // empty".
        try {
            value = (*Table().sources[name])();
        } catch (const std::exception&) {
            // listed as empty
        }
        text += std::string(name) + " = " + (value.empty() ? "empty" : value) + "\n";
    }
    return text;
}

void GameAttributeValues::Initialize() {
    // The copy holds the same shared functions. Presets go only into the copy, so a new
    // configuration starts without those of the last one, and GetParameterValue does not find
    // them.
    VariableProvider::Variables variables(Table().sources.begin(), Table().sources.end());
    // Without the service the parser still knows the attributes, but no presets.
    if (frame::AllServices::Container().Single<IRemoteSettingsService>()) {
        Table().segmentationSubGroup = GetSegmentationSubGroup();
        AddPresets(*GetConfig<ConditionPresets>(), variables);
    }
    // Destroys the former parser, so a reference from Parser must not be kept across this call or
    // Reset.
    Table().parser =
        std::make_unique<ConditionParser>(std::make_shared<VariableProvider>(std::move(variables)));
}

const ConditionParser& GameAttributeValues::Parser() {
    if (!Table().parser) Initialize();
    return *Table().parser;
}

// The new table has its built-in sources again, but the owners of the other facts must register
// theirs anew. Conditions compiled before keep the old functions.
void GameAttributeValues::Reset() {
    Table() = Attributes();
}

}  // namespace config
