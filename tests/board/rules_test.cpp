/*
 * Checks the board's rules as plain functions, without a game loop: choosing a merge, placing new
 * stickers, measuring fullness, cleaning a save and filling up onboarding stickers. Books, places
 * and owned units come in as literals and lambdas, so a case can be worked out by hand. Where a
 * place is drawn at random, the predicates leave one right answer or the test looks at something
 * the draw cannot change.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "board/board_save.h"
#include "board/board_space.h"
#include "board/merge_finder.h"
#include "board/onboarding.h"
#include "engine/random.h"

namespace board {

using config::MergeFinderMethod;
using engine::Box;
using engine::Vec2;
using testing::ElementsAre;
using testing::IsEmpty;

// The result is an index into the candidates, or -1 for none. Default takes the nearer candidate
// even if its flag is false; the other two methods pass it over for the one at 0.4. With a reach
// of 0.9, a distance of 0.85 is found and 0.95 is not.
TEST(MergeFinder, AimsAtTheNearestThatItsMethodAllows) {
    const std::vector<MergeCandidate> unequalInFront{{{0.2f, 0}, 1, false}, {{0.4f, 0}, 1, true}};
    const struct {
        MergeFinderMethod method;
        float reach;
        std::vector<MergeCandidate> candidates;
        int found;
    } cases[] = {
        {MergeFinderMethod::Default, 0.9f, unequalInFront, 0},
        {MergeFinderMethod::Upgraded, 1.07f, unequalInFront, 1},
        {MergeFinderMethod::Overlap, 1.07f, unequalInFront, 1},
        {MergeFinderMethod::Default, 0.9f, {{{0.85f, 0}, 1, true}}, 0},
        {MergeFinderMethod::Default, 0.9f, {{{0.95f, 0}, 1, true}}, -1},
        {MergeFinderMethod::Upgraded, 1.07f, {{{0.3f, 0}, 1, false}}, -1},
        // Of two at the same distance, the first.
        {MergeFinderMethod::Upgraded, 1.07f, {{{0.3f, 0}, 1, true}, {{-0.3f, 0}, 1, true}}, 0},
        {MergeFinderMethod::Upgraded, 1.07f, {}, -1},
    };
    for (const auto& each : cases)
        EXPECT_EQ(TryFindMerge(each.method, Vec2(0), 1, each.reach, each.candidates), each.found)
            << int(each.method) << " " << (&each - cases);
}

TEST(BoardSpace, PlacesLieInRowsAboveTheTop) {
    const SpawnRows rows{-2.8f, 2.8f, 5};
    // A sticker of size 1 keeps half of it from the edges, so its middle may lie from -2.3 to 2.3.
    // Steps of 0.5 give ten places up to 2.2; an eleventh at 2.7 would stick out.
    const auto row = rows.Row(1, 0.5f);
    ASSERT_EQ(row.size(), 10u);
    EXPECT_NEAR(row.front().x, -2.3f, 1e-4);
    EXPECT_NEAR(row.back().x, 2.2f, 1e-4);
    EXPECT_EQ(row.front().y, 5.5f);

    engine::Random random(1);
    const auto any = [](Vec2) { return true; };
    // Nothing up to a height of 7 is accepted, so the search has to climb to the row at 7.5. Of
    // the places there, 1.7 is still too far left and 2.2 is the one that fits.
    auto place = rows.FindPlace(
        1, random, [](Vec2 at) { return at.y > 7 && at.x > 1.9f; }, any);
    EXPECT_NEAR(place.y, 7.5f, 1e-4);
    EXPECT_NEAR(place.x, 2.2f, 1e-4);

    // The choice is random, so one lucky draw would prove little. The second predicate is a wish
    // and not a demand: if no place meets it, the lowest row is used anyway.
    for (int i = 0; i < 20; ++i) {
        place = rows.FindPlace(1, random, any, [](Vec2 at) { return at.x < -1.9f; });
        EXPECT_NEAR(place.x, -2.3f, 1e-4) << "only there is room below";
        place = rows.FindPlace(1, random, any, [](Vec2) { return false; });
        EXPECT_EQ(place.y, 5.5f) << "a full board changes nothing";
    }
}

TEST(BoardSpace, ABoardNarrowerThanAStickerHasItsMiddle) {
    engine::Random random(1);
    const auto any = [](Vec2) { return true; };
    const Vec2 place = SpawnRows{-0.2f, 0.4f, 5}.FindPlace(1, random, any, any);
    EXPECT_NEAR(place.x, 0.1f, 1e-6);
}

TEST(BoardSpace, CellsTileTheTopEdge) {
    // The 22 cells share a width of 5.6, about 0.25 each, without a rest at the right end. Their
    // middles lie on the edge itself, so they reach above and below it.
    const auto cells = FullnessCells({{-2.8f, -5}, {2.8f, 5}});
    ASSERT_EQ(cells.size(), 22u);
    EXPECT_NEAR(cells.front().min.x, -2.8f, 1e-5);
    EXPECT_NEAR(cells.back().max.x, 2.8f, 1e-5);
    EXPECT_NEAR(cells.front().Center().y, 5, 1e-5);
    EXPECT_EQ(FullnessCells({{0, 0}, {0.1f, 1}}).size(), 1u);
}

// The vectors are speeds: first of the stickers in the cell, then of those above it. 0.9 still
// counts as rest, (1, 0.1) does not, and one moving sticker frees the cell even beside a still
// one. The second list matters when the first is empty.
TEST(BoardSpace, ACellIsTakenOnlyByWhatRests) {
    const std::vector<Vec2> nobody, resting{{0, 0.9f}, {0, 0}}, moving{{0, 0}, {1, 0.1f}}, falling{{0, -5}};
    EXPECT_FALSE(IsTaken(nobody, nobody));
    EXPECT_TRUE(IsTaken(resting, nobody));
    EXPECT_FALSE(IsTaken(moving, resting));
    // A gap in the heap is closed by what lies on it, not by what falls into it.
    EXPECT_TRUE(IsTaken(nobody, resting));
    EXPECT_FALSE(IsTaken(nobody, falling));
}

TEST(BoardSave, DropsWhatCannotBeRestored) {
    const BoardSaveRules rules{
        .IsStickerOpened = [](const std::string&, int index) { return index == 7; },
        .IsStickerBookDownloaded = [](const std::string& book) { return book == "farm"; },
        .IsOutOfBounds = [](Vec2 place) { return place.y < -5; }};
    auto entry = [](const char* book, int index, float y) {
        return ActiveStickerInfo{
            .EmitterId = book, .StickerIndex = index, .CustomTransform = {.WorldPosition = {0, y, 0}}};
    };
    // Farm 1 stays, as a place high up is not out of bounds. Farm 7 goes, being opened already.
    // Gone is set aside although it lies at -9, so a missing book counts before the place does.
    // The custom sticker stays despite its index 7 and a book that is not downloaded.
    ActiveStickersSaveData data{{entry("farm", 1, 20), entry("farm", 7, 0), entry("gone", 1, -9),
                                 entry("", 1, 0), entry("custom_emitter", 7, 0), entry("reef", 3, 0)}};
    std::vector<ActiveStickerInfo> keptAside;
    EXPECT_FALSE(ActiveStickersSaver::Validate(data, keptAside, rules));
    ASSERT_EQ(keptAside.size(), 2u) << "a book that isn't there now may be there the next time";
    EXPECT_EQ(keptAside[0].EmitterId, "gone");
    EXPECT_EQ(keptAside[1].EmitterId, "reef");
    ASSERT_EQ(data.ActiveStickerInfos.size(), 2u);
    EXPECT_EQ(data.ActiveStickerInfos[0].StickerIndex, 1);
    EXPECT_EQ(data.ActiveStickerInfos[1].EmitterId, "custom_emitter");

    for (const char* book : {"farm", "custom_emitter"}) {
        ActiveStickersSaveData lost{{entry(book, 2, -6)}};
        // True tells that a sticker lay out of bounds, here at -6 with the limit at -5.
        EXPECT_TRUE(ActiveStickersSaver::Validate(lost, keptAside, rules)) << book;
    }

    // More than any board has room for.
    data.ActiveStickerInfos.assign(1150, entry("farm", 2, 0));
    // Validate adds to this list, so the two entries from above would spoil the sum. What exceeds
    // the limit is set aside and not lost.
    keptAside.clear();
    ActiveStickersSaver::Validate(data, keptAside, rules);
    EXPECT_LT(data.ActiveStickerInfos.size(), 300u);
    EXPECT_EQ(data.ActiveStickerInfos.size() + keptAside.size(), 1150u);
}

namespace {

std::vector<std::pair<int, int>> IndexesAndStages(const std::vector<ActiveStickerInfo>& infos) {
    std::vector<std::pair<int, int>> pairs;
    for (const auto& info : infos) pairs.emplace_back(info.StickerIndex, info.StageIndex);
    return pairs;
}

}  // namespace

TEST(Onboarding, ListsCountFromTheFirstUncollectedSticker) {
    const OnboardingSpawnOrderConfig order{{{18, 0}, {2, 1}}};
    // Indexes are offsets from sticker 3: 3 + 18 = 21 is past the 20 stickers and is left out, 3 +
    // 2 = 5 stays.
    EXPECT_THAT(IndexesAndStages(order.GetInfos("farm", 3, 20)), ElementsAre(std::pair(5, 1)));

    OnboardingConfig config;
    config.HardTutorStickerIndexes = {0, 1};
    config.PastedStickersCountAtStart = 4;
    EXPECT_THAT(config.GetHardTutorStickerIndexes(), ElementsAre(4, 5));
    config.IsStartFromStickerBookABEnabled = true;
    EXPECT_THAT(config.GetHardTutorStickerIndexes(), ElementsAre(7, 8));
}

// A sticker of stage n is worth 2^n units. One of stage 2 needs 4; with 1 owned, 3 are missing and
// come as stages 1 and 0, the largest first. Owned units count once for repeated entries: two of
// stage 2 need 8, so 6 owned leave 2, one sticker of stage 1.
TEST(Onboarding, AddsOnlyWhatIsMissing) {
    using Stickers = std::vector<std::pair<int, int>>;
    const struct {
        Stickers configured;
        int owned;
        Stickers added;
    } cases[] = {
        {{{2, 2}}, 0, {{2, 2}}},
        {{{2, 2}}, 2, {{2, 1}}},
        {{{2, 2}}, 4, {}},
        {{{2, 2}}, 1, {{2, 1}, {2, 0}}},
        {{{2, 0}, {2, 0}}, 1, {{2, 0}}},
        {{{2, 2}, {2, 2}}, 6, {{2, 1}}},
        {{{2, 2}, {2, 2}}, std::numeric_limits<int>::max(), {}},
    };
    for (const auto& each : cases) {
        std::vector<ActiveStickerInfo> configured;
        for (auto [index, stage] : each.configured)
            configured.push_back({.EmitterId = "farm", .StickerIndex = index, .StageIndex = stage});
        auto added = GetMissingStickers(configured, [&](const std::string&, int) { return each.owned; });
        EXPECT_EQ(IndexesAndStages(added), each.added) << each.owned;
    }
}

}  // namespace board
