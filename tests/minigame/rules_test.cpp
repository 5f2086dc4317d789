/*
 * Checks the rules of the fruit game without physics or a screen: which fruit comes next, when a
 * run is lost, how score and event progress are kept, and whether the shipped event fits together.
 * State that has to outlive an object lies in the preferences, so several tests build a second
 * object under the same key and look at what it finds. The fixture closes the preferences before
 * each test. Chance comes from generators with fixed seeds, which makes the draws repeatable.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <map>

#include "config/shipped_defaults.h"
#include "engine/pack.h"
#include "engine/preferences.h"
#include "engine/random.h"
#include "minigame/fruit_event_config.h"
#include "minigame/fruit_event_progress.h"
#include "minigame/lose_watcher.h"
#include "minigame/next_fruit.h"
#include "minigame/score.h"
#include "minigame/skin.h"

namespace minigame {
namespace {

class FruitRules : public testing::Test {
  protected:
    FruitRules() { engine::Preferences::Close(); }
};

FallStickersEventSpawnSettings Groups(std::vector<IdGroup> groups) {
    FallStickersEventSpawnSettings settings;
    settings.Groups = std::move(groups);
    return settings;
}

TEST_F(FruitRules, TheBiggestFruitInTheBoxDecidesWhatMayFall) {
    engine::Random random(3);
    // A group applies from the highest stage given as its first number, and its entries are drawn
    // by weight. Weights 1 and 3 share 4000 draws as about 1000 and 3000; the allowance of 150 is
    // more than five standard deviations.
    const IdGroup small{0, {{"0", 1}, {"1", 3}}}, large{3, {{"5", 1}}};
    struct Case {
        std::vector<IdGroup> groups;
        int highest;
        bool isLarge;
    };
    for (const Case& c : std::initializer_list<Case>{{{small, large}, 0, false},
                                                     {{small, large}, 2, false},
                                                     {{small, large}, 3, true},
                                                     {{small, large}, 9, true},
                                                     {{large, small}, 4, false}}) {
        // The last group in the list that applies wins, not the one with the highest number: with
        // large before small, a highest stage of 4 still draws from small.
        FallStickersEventEmitCalculator calculator(
            Groups(c.groups), "e", [] { return 0; }, random);
        std::map<int, int> drawn;
        for (int i = 0; i < 4000; ++i) ++drawn[calculator.GetRandomId(c.highest)];
        if (c.isLarge) {
            EXPECT_EQ(drawn[5], 4000);
        } else {
            EXPECT_NEAR(drawn[0], 1000, 150);
            EXPECT_NEAR(drawn[1], 3000, 150);
        }
    }
}

TEST_F(FruitRules, DamagedFruitsAreDrawnAnew) {
    engine::Random random(5);
    // Puts an impossible stage under both saved keys, which begin with the event name used below.
    for (const char* which : {"current", "next"})
        engine::Preferences::SetInt(fmt::format("event_fruit_merge_cashed_{}_sticker_id", which), -7);
    FallStickersEventEmitCalculator calculator(
        Groups({{0, {{"4", 1}}}}), "event", [] { return 0; }, random);
    // The first call would hand out the saved current fruit and the second the saved next one, so
    // two calls are needed to see both replaced by 4, the one stage on offer.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(calculator.CalculateEmitIdData(), 4);
}

TEST_F(FruitRules, HandAndNextFruitAreThereAgainAndANewRunHasNewOnes) {
    engine::Random random(5);
    // Captured by reference, so raising it later changes what the calculators are told.
    int highest = 0;
    const auto settings = Groups({{0, {{"0", 1}, {"1", 1}}}, {3, {{"6", 1}}}});
    auto make = [&] {
        return FallStickersEventEmitCalculator(
            settings, "event", [&highest] { return highest; }, random);
    };
    int hand = 0, next = 0;
    {
        auto calculator = make();
        // The subscription is kept in a variable so that it lasts as long as the draws.
        auto shown = calculator.OnChangeNextData.Subscribe([&next](int stage) { next = stage; });
        for (int i = 0; i < 5; ++i) {
            // Has to be read before the call, which announces the following fruit and overwrites
            // next. The first round is not compared, because nothing had been announced yet.
            const int announced = next;
            hand = calculator.CalculateEmitIdData();
            if (i > 0) {
                EXPECT_EQ(hand, announced);
            }
        }
    }
    // From here a new draw gives 6, so a fruit of 0 or 1 can only be a saved one. Hand and next
    // come back in that order, and the first new draw is announced behind them.
    highest = 5;
    auto calculator = make();
    int nextNow = -1;
    auto shown = calculator.OnChangeNextData.Subscribe([&nextNow](int stage) { nextNow = stage; });
    EXPECT_EQ(calculator.CalculateEmitIdData(), hand);
    EXPECT_EQ(nextNow, next);
    EXPECT_EQ(calculator.CalculateEmitIdData(), next);
    EXPECT_EQ(nextNow, 6) << "drawn anew, for a full box";

    calculator.Reset();
    // The highest stage is still reported as 5, which would give 6. A stage below 2 shows that
    // Reset draws as if the box held nothing.
    EXPECT_LT(calculator.CalculateEmitIdData(), 2) << "the first fruit of an empty box";
}

TEST_F(FruitRules, GroupsThatNobodyCanDrawFromAreRefused) {
    auto reads = [](const char* groups) {
        return frame::TryFromJson<FallStickersEventSpawnSettings>(std::string("{\"Groups\":") + groups + "}")
            .has_value();
    };
    // A negative weight beside a positive one passes, and so does a single entry of weight 0.
    for (const char* usable : {R"([{"GroupId":0,"Ids":[{"Id":"0","Weight":1},{"Id":"10","Weight":-1}]}])",
                               R"([{"GroupId":0,"Ids":[{"Id":"0","Weight":0}]}])"})
        EXPECT_TRUE(reads(usable)) << usable;
    // Refused are an empty list, a group without ids, ids that are not numbers, and a list that
    // begins at group 2 and so offers nothing while the highest stage is 0.
    for (const char* broken :
         {"[]", R"([{"GroupId":0,"Ids":[]}])", R"([{"GroupId":0,"Ids":[{"Id":"apple","Weight":1}]}])",
          R"([{"GroupId":0,"Ids":[{"Id":"","Weight":1}]}])",
          R"([{"GroupId":2,"Ids":[{"Id":"0","Weight":1}]}])"})
        EXPECT_FALSE(reads(broken)) << broken;
}

TEST_F(FruitRules, ARunIsLostAfterFiveSecondsAboveTheLineOfAFullBox) {
    constexpr float Line = 1, Frame = 0.1f;
    // With the line at 1, above lies wholly over it, across is cut by it and below just reaches
    // it. The last value is false for a fruit that does not count yet.
    const FruitInBox above{1, 2, true}, across{0.5f, 1.5f, true}, fresh{0.5f, 1.5f, false}, below{0, 1, true};
    int losses = 0;
    FruitMergeLooseStateWrapper watcher([&losses] { ++losses; });
    auto pass = [&](float seconds, bool isFull, const std::vector<FruitInBox>& fruits) {
        // Rounds to whole frames: 4.9 / 0.1 can come out a little under 49, and a plain cast would
        // then lose a frame.
        for (int i = 0; i < int(seconds / Frame + 0.5f); ++i) watcher.Update(Frame, isFull, Line, fruits);
    };
    pass(9, false, {above, across});
    EXPECT_FALSE(watcher.IsCounting() || watcher.IsWarning()) << "there is room yet";
    // A fruit across the line of a full box warns but starts no countdown, however long it stays.
    pass(9, true, {across, below});
    EXPECT_TRUE(watcher.IsWarning());
    EXPECT_FALSE(watcher.IsCounting());
    pass(1, true, {fresh, below});
    EXPECT_FALSE(watcher.IsWarning());

    pass(4.9f, true, {below, above});
    EXPECT_TRUE(watcher.IsCounting());
    // One frame without a fruit above is enough to throw away the 4.9 seconds counted, so the next
    // 4.9 do not lose either.
    pass(Frame, true, {below});
    EXPECT_FALSE(watcher.IsCounting());
    pass(4.9f, true, {above});
    EXPECT_EQ(losses, 0) << "it began again";
    // Together with the time before, this is 13.9 seconds, long enough for two losses. There is
    // one, because the watcher stays silent after a loss until ResetLoose.
    pass(9, true, {above});
    EXPECT_EQ(losses, 1);
    watcher.ResetLoose();
    pass(5.3f, true, {above});
    EXPECT_EQ(losses, 2);
}

TEST_F(FruitRules, OnlyANewRunForgetsTheRecordToBeat) {
    // Two wrappers made side by side: the record set through one must be seen by the other.
    ScoreWrapper score, menuCard;
    score.UpdateCurrentValue(120);
    score.ResetCurrentValue();
    EXPECT_EQ(score.CurrentValue(), 0);
    score.UpdateCurrentValue(100);
    // A lower value does not pull the current score down.
    score.UpdateCurrentValue(90);
    EXPECT_EQ(score.CurrentValue(), 100);
    EXPECT_FALSE(score.IsNewRecord());
    score.UpdateCurrentValue(120);
    EXPECT_FALSE(score.IsNewRecord()) << "equalled, not beaten";
    score.UpdateCurrentValue(130);
    EXPECT_EQ(menuCard.MaxValue(), 130);
    EXPECT_TRUE(score.IsNewRecord());

    // The game goes to the background with the lost run, and comes back.
    score.ForgetCurrentValue();
    // Unlike the reset above, forgetting leaves the record to beat at 120. The restored 130
    // therefore still counts as new, although the maximum is already 130.
    EXPECT_EQ(score.CurrentValue(), 0);
    score.UpdateCurrentValue(130);
    EXPECT_TRUE(score.IsNewRecord());
    EXPECT_EQ(score.PreviousMaxValue(), 120);
}

TEST_F(FruitRules, EachEventHasItsOwnProgress) {
    // The same event name with two different ids, so progress that ignored the id would show up in
    // next.
    FallStickersEventRepository progress("fruit_basket", "7"), next("fruit_basket", "8");
    EXPECT_EQ(progress.MissionAttempt(), 1);
    progress.AddStars(12);
    progress.AddStars(3);
    progress.IncrementMissionAttempt();
    progress.IncrementMissionAttempt();
    progress.SetStickerOpened(10);
    EXPECT_EQ(progress.StarsCount(), 15);
    EXPECT_EQ(progress.MissionAttempt(), 3);
    EXPECT_TRUE(progress.IsStickerOpened(10));
    // Sticker 1 must stay closed after 10 was opened, which a search for the text of the number
    // would get wrong.
    EXPECT_FALSE(progress.IsStickerOpened(1));
    EXPECT_EQ(next.StarsCount(), 0);
    EXPECT_EQ(next.MissionAttempt(), 1);
    EXPECT_FALSE(next.IsStickerOpened(10));
}

TEST_F(FruitRules, AStagePaysItsFirstEntry) {
    // Stage 1 is listed twice and its first entry, 2, holds. Amounts of 0 and -4 pay nothing, and
    // neither does a stage that is not listed.
    const StarsRewardsSettings stars{{{1, 2}, {1, 9}, {2, 0}, {3, -4}}};
    EXPECT_EQ(stars.StarsOf(1), 2);
    for (int stage : {0, 2, 3, 99}) EXPECT_EQ(stars.StarsOf(stage), 0);
}

TEST_F(FruitRules, TheShippedEventIsSound) {
    const config::ShippedDefaults shipped(engine::GameLoop::ContentFolder() / "config/settings");
    const auto config =
        frame::FromJson<FallStickersEventConfig>(shipped.Value(FallStickersEventConfig::ConfigKey));
    ASSERT_FALSE(config.Infos.empty());
    for (const FallStickersEventInfo& row : config.Infos) {
        // The checks use what Find returns for the id, the way a lookup sees the event, and not
        // the row itself.
        const FallStickersEventInfo info = *config.Find(row.UniqueId);
        SCOPED_TRACE(info.UniqueId);
        EXPECT_FALSE(info.BattlePassConfig.Levels.empty() || info.BattlePassConfig.ProductId.empty());
        const auto pack = engine::ReadPack(
            (engine::GameLoop::ContentFolder() / "LevelBundles" / (info.StickerBookId + ".bundle")).string());
        const auto skin = engine::ReadPack(
            (engine::GameLoop::ContentFolder() / "LevelBundles" / (info.SkinBundle.BundleName + ".bundle"))
                .string());
        const auto look = frame::FromJson<FallStickersSkinConfig>(skin.files.at("skin_config.json"));
        EXPECT_FALSE(look.InfoPopUp.empty());
        for (const char* picture :
             {"TutorIcons_0", "TutorIcons_1", "TutorIcons_2", "TitleSprite", "HolderSprite", "ParticleSprite",
              "BackgroundPatternSprite", "BackgroundSprite", "MiniSectionBgSprite", "SectionBgSprite",
              "SectionIcon"})
            EXPECT_TRUE(skin.FindSprite(picture)) << picture;
        // A stage is counted by its sprite whose name ends in c, with bc left out. Sizes and
        // colors need one entry for each of them.
        const auto stages = std::ranges::count_if(pack.sprites, [](const auto& sprite) {
            return sprite.name.ends_with("c") && sprite.name != "bc";
        });
        const auto& looks = info.EventSettings._fallStickers;
        EXPECT_EQ(int(looks.Sizes.size()), stages);
        EXPECT_EQ(int(looks.Colors.size()), stages);
        EXPECT_TRUE(std::ranges::is_sorted(looks.Sizes));
        // Ids index the stages from zero: with eleven stages 10 is the last that may be drawn.
        for (const IdGroup& group : info.EventSettings.SpawnSettings.Groups)
            for (const IdWithWeight& entry : group.Ids) EXPECT_LT(std::stoi(entry.Id), stages);
    }
}

}  // namespace
}  // namespace minigame
