/*
 * Checks the attribute strings that GameAttributeValues gives out by name, over a preferences file
 * in a temporary folder and a clock moved by hand. Clock, preferences and registered attributes
 * are global, so the fixture resets them around each test. Tests change the state underneath by
 * advancing the clock, writing preferences or registering a provider, then read the result back as
 * text through Value().
 */
#include "config/player_attributes.h"

#include <gtest/gtest.h>

#include "config/player_history.h"
#include "engine/preferences.h"
#include "engine/time.h"
#include "frame/constants.h"
#include "frame/time_utils.h"
#include "support/settings.h"
#include "support/temporary_folder.h"

using namespace config;

namespace {

class PlayerAttributesTest : public testing::Test {
  protected:
    // Members are built before this body runs, so the folder exists when the preferences file is
    // opened in it.
    PlayerAttributesTest() {
        engine::Time::Reset();
        engine::Time::SetManual(true);
        frame::TimeUtils::Reset();
        engine::Preferences::Open(folder.Path() / "preferences.db");
        GameAttributeValues::Reset();
    }
    // The preferences are closed in the body because the folder is destroyed only after it.
    ~PlayerAttributesTest() override {
        engine::Preferences::Close();
        GameAttributeValues::Reset();
        engine::Time::Reset();
        frame::TimeUtils::Reset();
    }
    std::string Value(const std::string& name) { return GameAttributeValues::GetParameterValue(name); }

    test::TemporaryFolder folder;
    test::Settings settings;
};

TEST_F(PlayerAttributesTest, AFreshInstall) {
    frame::TimeUtils::Now();  // The clock begins at a whole second.
    engine::Time::Advance(0.37);
    // The last row shows that an unknown name gives an empty string and no error, just like
    // campaign and segment, which are known but unset here.
    for (auto [name, value] :
         std::initializer_list<std::pair<const char*, const char*>>{{"first_payment_time", "2147483648"},
                                                                    {"last_payment_time", "2147483648"},
                                                                    {"payments_amount", "0"},
                                                                    {"total_gross", "0"},
                                                                    {"campaign", ""},
                                                                    {"level", "0"},
                                                                    {"sessions_amount", "0"},
                                                                    {"sessions_amount_24", "0"},
                                                                    {"game_state", "bootstrap"},
                                                                    {"segment", ""},
                                                                    {"app_version", "1.0.0"},
                                                                    {"no such attribute", ""}})
        EXPECT_EQ(Value(name), value) << name;
    EXPECT_NEAR(std::stod(Value("last_iap_popUp_show")), 86400, 1);
    // The full listing writes the word "empty" for an empty value, whereas Value("campaign") gives
    // an empty string.
    EXPECT_NE(GameAttributeValues::GetString().find("\ncampaign = empty\n"), std::string::npos);
}

TEST_F(PlayerAttributesTest, TheFirstReadingFixesTheTimeOfTheInstall) {
    // This reading has a side effect: it stores the moment, so the same text comes back 500
    // seconds later.
    std::string installed = Value("install_time");
    engine::Time::Advance(500);
    EXPECT_EQ(Value("install_time"), installed);
    EXPECT_NEAR(std::stod(Value("time_from_install")), 500, 1);
}

TEST_F(PlayerAttributesTest, TheInstallTimeOfAnOlderVersionCounts) {
    const TimeFromInstallMigrationWrapper migration;
    EXPECT_FALSE(migration.TryMigrate());
    // The stored text has quotes of its own inside the string, and install_time must come back
    // without them.
    engine::Preferences::SetString("time_from_install", R"("2024/2/29/8/0/5")");
    EXPECT_EQ(Value("install_time"), "2024/2/29/8/0/5");
    // Reading install_time has already taken over the old value, so nothing is left to migrate.
    EXPECT_FALSE(migration.TryMigrate()) << "once";
}

TEST_F(PlayerAttributesTest, Sessions) {
    for (int i = 0; i < 10; ++i) {
        // Six sessions fall at 60 to 360 seconds, the other four at 86820 to 87000. By then even
        // the sixth is 86640 seconds old, more than a day, so four count.
        if (i == 6) engine::Time::Advance(86400);
        engine::Time::Advance(60);
        SessionsAmountRepository().IncrementSessionsAmount();
    }
    EXPECT_EQ(Value("sessions_amount"), "10");
    EXPECT_EQ(Value("sessions_amount_24"), "4");
    // The total still counts all 210, but the stored list for the day has to stay bounded.
    for (int i = 0; i < 200; ++i) SessionsAmountRepository().IncrementSessionsAmount();
    EXPECT_EQ(Value("sessions_amount"), "210");
    EXPECT_LT(engine::Preferences::GetString("sessions_amount_in_day").size(), 4000u)
        << "it grows no further";
}

TEST_F(PlayerAttributesTest, WhoeverOwnsAFactProvidesIt) {
    EXPECT_EQ(Value("no_ads"), "");
    GameAttributeValues::Register(AttributeNames::NO_Ads, [] { return true; });
    EXPECT_EQ(Value("no_ads"), "true");
    // The float must print as 4.99, without the stray digits that widening it to double would
    // bring.
    GameAttributeValues::Register(AttributeNames::Total_Gross, [] { return 4.99f; });
    EXPECT_EQ(Value("total_gross"), "4.99");
}

}  // namespace
