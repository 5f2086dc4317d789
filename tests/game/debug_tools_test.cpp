/*
 * Tries out the testers' tools in a running game: the panel, the actions behind its controls and
 * the pattern that leads to it. Most controls are looked up by label in DebugGroups and their
 * Action is called directly, without a tap. Actions change the live game and its services, so a
 * player must have started first. Some begin the game anew, after which Start has to be called
 * again before the test goes on.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "board/board_space.h"
#include "config/attribution.h"
#include "config/player_attributes.h"
#include "debug/debug_controls.h"
#include "debug/debug_panel.h"
#include "debug/hidden_entry.h"
#include "economy/currency/currency_storage.h"
#include "engine/log.h"
#include "engine/system.h"
#include "frame/constants.h"
#include "frame/popups/pop_up_service.h"
#include "frame/time_utils.h"
#include "game/player.h"
#include "services/ads/ads_constants.h"

using test::Player;

/// Every control once, wherever the tester happens to be.
TEST(DebugTools, EveryControlWorksOnTheBoardAndInTheMenu) {
    test::TemporaryFolder data;
    // Must be written before the player is built, since the game reads it at launch. The stream is
    // a temporary, so the file is closed and complete at the end of this statement.
    std::ofstream(data.Path() / "platform.json") << R"({"Debug": {"IsDebug": true}})";
    Player player(data);
    ASSERT_TRUE(player.Start());
    ASSERT_TRUE(frame::Constants::IsDebug);
    auto& panel = frame::Service<frame::IPopUpService>().ShowPopUp<debug::DebugPanel>();
    player.game.Frames(30);
    player.game.Picture("debug_panel");
    ASSERT_TRUE(player.game.Tap("Rewards"));
    player.game.Frames(10);
    player.game.Picture("debug_rewards");
    auto& gems = frame::Service<economy::IMultiCurrencyStorage>();
    const int before = gems.Get(economy::CurrencyType::Hard).CurrencyCount();
    ASSERT_TRUE(player.game.Tap("Grant"));
    // Nothing was typed in, so the form pays the amount it opens with, 10 gems.
    EXPECT_EQ(gems.Get(economy::CurrencyType::Hard).CurrencyCount(), before + 10);
    panel.HidePopUp();

    // Runs the whole set once on the board and once in the menu, because an action may rely on
    // things that only one of them has.
    for (const frame::StateName place : {frame::StateName::core, frame::StateName::menu}) {
        frame::GameStateMachine::Instance().Enter(place);
        player.game.Seconds(3);
        for (const auto& group : debug::DebugGroups())
            for (const auto& control : group.Controls) {
                // Skip controls that end the game or write into the log on purpose.
                if (control.Label == "Crash" || control.Label == "Clean launch" ||
                    control.Label == "Delete downloads and restart" || control.Label == "Network" ||
                    control.Label.starts_with("Log ") || control.Label == "Ask for the permission" ||
                    control.Label == "Finish all books")
                    continue;
                // All controls pass through the same lines, so a failure needs the name of the one
                // that caused it.
                SCOPED_TRACE(group.Name + ": " + control.Label);
                std::vector<std::string> texts;
                // The choices of an input may depend on the texts before it, so they are filled in
                // order. An input with choices gets the first, or an empty text if the list is
                // empty; one without gets "2". A list of "a" and "b" followed by a free field
                // gives "a" and "2".
                for (const auto& input : control.Inputs) {
                    const auto choices = input.Choices ? input.Choices(texts) : std::vector<std::string>{"2"};
                    texts.push_back(choices.empty() ? "" : choices.front());
                }
                EXPECT_NO_THROW(control.Action(texts));
                // Gives what the action has set off a chance to run, so that trouble shows up
                // under its own label.
                player.game.Frames(2);
                // Some begin the game anew.
                if (!frame::GameStateMachine::Instance().Has(place)) {
                    // After a new beginning the game is brought back to the same place, or the
                    // remaining controls would be tried elsewhere.
                    ASSERT_TRUE(player.Start());
                    frame::GameStateMachine::Instance().Enter(place);
                    player.game.Seconds(3);
                }
            }
    }
    // Leaves time for late effects of the last controls while the game is still there.
    player.game.Seconds(5);
}

namespace {

/// As a tester does who finds the control with this label.
void Use(std::string_view label) {
    // Takes the first control with this label and passes no texts, so it suits controls without
    // inputs. An unknown label is recorded as a failure, but the test goes on.
    for (const auto& group : debug::DebugGroups())
        for (const auto& control : group.Controls)
            if (control.Label == label) return control.Action({});
    ADD_FAILURE() << label;
}

}  // namespace

TEST(DebugTools, DoWhatTheirNamesSay) {
    test::TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.Start());

    Use("Show an offer");
    auto& offer = frame::Service<frame::IPopUpService>().GetPopUp<economy::SingleOfferPopUp>();
    player.game.Seconds(5);
    player.game.Picture("debug_offer");
    ASSERT_TRUE(offer.IsOpen());
    // A window's first button closes it.
    player.game.Tap(offer.GetNode().GetInChildren<ui::ScaleButton>()->GetNode());
    player.game.Seconds(1);
    EXPECT_FALSE(offer.IsOpen());

    // Reads the attribute anew at each call and turns its text into a number of seconds.
    const auto sinceLastOffer = [] {
        return std::stod(
            config::GameAttributeValues::GetParameterValue(config::AttributeNames::Last_IAP_PopUp_Show));
    };
    // Set to now, so that the gap starts below a minute and its growth to over a year, 31,536,000
    // seconds, can only come from the control.
    frame::SavedTimeSaveWrapper(config::AttributeNames::Last_IAP_PopUp_Show) = frame::TimeUtils::NowTime();
    ASSERT_LT(sinceLastOffer(), 60);
    Use("Forget the gap between offers");
    EXPECT_GT(sinceLastOffer(), 365 * 86400);

    // Puts a known entry into the save, which must then turn up in the text on the clipboard.
    services::AdsConstants::ActivateInfinityNoAds();
    Use("Log the saved game");
    // The line break belongs to the searched text, so the value has to end right after "True".
    const std::string owned = services::AdsConstants::IsNoAdsInfinity.Key() + ": True\n";
    EXPECT_NE(engine::System::Clipboard().find(owned), std::string::npos) << engine::System::Clipboard();
    Use("Console");

    const auto isMerged = [](const board::Sticker* sticker) { return sticker->CurrentStageIndex() > 0; };
    // Counted before the drop, because the board may already hold merged stickers of its own.
    const auto merged = std::ranges::count_if(player.Stickers(), isMerged);
    const size_t lay = player.Stickers().size();
    // The mode's control is used before and after the drop, so the stickers fall between the two
    // uses. They must all lie in their first stage, which leaves the number of merged ones
    // unchanged.
    Use("Sticker Test Mode");
    Use("Drop 100 stickers");
    Use("Sticker Test Mode");
    EXPECT_GT(player.Stickers().size(), lay);
    EXPECT_EQ(std::ranges::count_if(player.Stickers(), isMerged), merged)
        << "they came with all their stages";

    // NeverFull points at one board and is not a general switch, so it no longer matches when a
    // new visit has built another. The board is asked for at each call for that reason.
    const auto isNeverFull = [&player] { return board::CoreCanEmitInformer::NeverFull == &player.Board(); };
    Use("Never full");
    EXPECT_TRUE(isNeverFull());
    frame::GameStateMachine::Instance().Enter(frame::StateName::core);
    ASSERT_TRUE(player.Start());
    EXPECT_FALSE(isNeverFull()) << "the next board can be full again";
}

TEST(DebugTools, AClearedCampaignLeavesItsField) {
    test::TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.Start());
    // Stored before the panel opens, so that its fields have something to show.
    config::AttributionOverrideRepository().Set("summer", "radio");
    frame::Service<frame::IPopUpService>().ShowPopUp<debug::DebugPanel>();
    player.game.Frames(10);
    player.game.Picture("debug_player");
    EXPECT_TRUE(player.game.IsSeen("summer") && player.game.IsSeen("radio"));
    ASSERT_TRUE(player.game.Tap("Clear attribution"));
    player.game.Frames(10);
    // Neither text may be left: seeing one of them is enough to fail.
    EXPECT_FALSE(player.game.IsSeen("summer") || player.game.IsSeen("radio"));
}

TEST(DebugTools, ThePatternOpensOnlyInItsOrder) {
    test::TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.Start());
    auto& lock = frame::Service<frame::IPopUpService>().ShowPopUp<debug::DebugPopUp>();
    // Lets the window finish opening, so that the points are at rest when their places are asked
    // for.
    player.game.Seconds(1);
    // Draws one stroke and tells whether it opened the lock. The way needs at least one point, as
    // the finger goes down on the first.
    auto draw = [&](const std::vector<engine::Vec2>& way) {
        engine::Input::PointerDown(1, way.front());
        player.game.Frames(2);
        for (const auto& place : way) {
            engine::Input::PointerMove(1, place);
            // Two frames for each point, so that the lock meets them one by one; moves within a
            // single frame could skip some.
            player.game.Frames(2);
        }
        engine::Input::PointerUp(1);
        player.game.Frames(2);
        return lock.Key().IsOpen();
    };
    const auto point = [&](size_t index) { return lock.Key().Place(index); };
    // The three wrong strokes are the right one backwards, the right one without its end, and the
    // right one with a foreign point in the middle.
    EXPECT_FALSE(draw({point(8), point(7), point(6), point(3), point(0)}));
    EXPECT_FALSE(draw({point(0), point(3), point(6), point(7)}));
    EXPECT_FALSE(draw({point(0), point(3), point(4), point(6), point(7), point(8)}));
    EXPECT_FALSE(player.game.IsSeen("Testers' tools"));
    // The point given twice stands for a finger that lingers there, which must count once. The
    // failed strokes before must not have left anything behind.
    EXPECT_TRUE(draw({point(0), point(3), point(3), point(6), point(7), point(8)}));
    player.game.Picture("debug_pattern");
    ASSERT_TRUE(player.game.Tap("Testers' tools"));
    player.game.Seconds(1);
    EXPECT_TRUE(frame::Service<frame::IPopUpService>().GetPopUp<debug::DebugPanel>().IsOpen());
}
