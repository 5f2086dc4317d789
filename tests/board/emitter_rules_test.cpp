/*
 * Tests how an emitter answers a click, with plain numbers for books and board. EmitterModel asks
 * its calculator for a unit, spawns it through Heap, and pays energy for what was spawned. Heap's
 * list is also what the calculator subtracts from the pool, so an emitted sticker changes the next
 * draw. Cycles and book progress are saved outside the model, so a second model opened for the
 * same book picks up what was saved.
 */
#include <numeric>

#include "board/board.h"
#include "board/emitters/double_game_mode.h"
#include "board/emitters/emit_calculator.h"
#include "board/emitters/emitter_model.h"
#include "board/emitters/skip_cooldown.h"
#include "content/catalogue/sticker_books_informer.h"
#include "economy/world.h"

namespace board {
namespace {

using testing::ElementsAre;

/// Books that are nothing but numbers.
class Shelf : public content::IStickerBooksInformer {
  public:
    void Add(const std::string& book, int count) {
        counts[book] = count;
        // Repositories are handles by name: this one is a local copy, and later calls to
        // GetRepository see what it has set.
        auto repository = GetRepository(book);
        repository.SetStickersCount(count);
        repository.SetStickerBookOpened();
    }
    std::optional<content::StickerInitializeData> GetStickerInitializeData(const std::string&, int) override {
        return content::StickerInitializeData();
    }
    int GetStickersCount(const std::string& book) override { return counts[book]; }
    std::string GetLevelName(const std::string& book) override { return book; }
    content::LevelInfoPtr GetInfo(const std::string&) override { return nullptr; }
    content::StickerBookRepository GetRepository(const std::string& book) override {
        return content::StickerBookRepository(book);
    }
    content::EmitterSettings GetEmitterSettings(const std::string&) override { return settings; }
    int CalculateNeedLevelsCompleteToOpenLevel(const std::string&) override { return 0; }
    void GetIcon(const std::string&, SpriteReceiver) override {}
    void GetWhitePreview(const std::string&, SpriteReceiver) override {}
    void GetColorPreview(const std::string&, SpriteReceiver) override {}
    void Unload(const std::string&) override {}
    bool IsStickerBookDownloaded(const std::string& book) override { return counts.contains(book); }
    engine::Sprite GetWhiteBackground(const std::string&) override { return {}; }
    std::shared_ptr<content::StickerBookAnalyticRepository> GetStickerBookAnalyticRepository(
        const std::string& book) override {
        return std::make_shared<content::StickerBookAnalyticRepository>(book);
    }
    void SaveAllStickerBookAnalyticRepositories() override {}
    void ClearAllStickerBookAnalyticRepositories() override {}

    std::map<std::string, int> counts;
    // Shared by all books, so a test that changes it changes them all; a cycle already begun keeps
    // its own copy.
    content::EmitterSettings settings;
};

/// A board on which stickers are a list, and which can refuse them.
class Heap : public IStickersHandler, public ICanEmitInformer {
  public:
    const StickersListWrapper& Stickers() const override { return none; }
    Sticker* SpawnElementFromEmitter(const std::string&, int index, const std::string& templateId,
                                     int stage) override {
        // Throwing comes before refusing, so with both flags set the spawn throws.
        if (fails) throw std::runtime_error("no such picture");
        if (refuses) return nullptr;
        stickers.push_back({index, templateId, stage});
        return reinterpret_cast<Sticker*>(this);  // only asked whether there is one
    }
    bool CanEmit() override { return !isFull; }
    bool IsNoSpace() override { return isFull; }
    bool IsNoSpace(float) override { return isFull; }
    bool IsNoMerge() override { return true; }

    std::vector<IdData> stickers;
    bool fails = false, refuses = false, isFull = false;

  private:
    StickersListWrapper none;
};

class EmitterRules : public economy::EconomyTest {
  protected:
    using enum EmitterAnswer;
    static constexpr auto Base = economy::EnergyType::Base;

    EmitterRules() {
        energy.Initialize({{{Base, 100, 100, 0, 0, "base"}}});
        shelf.Add("farm", 12);
    }
    EmitCalculator Calculator(const EmitCalculatorKind& kind, const std::string& deliveryId = "") {
        // The lambda reads heap.stickers when a pool is made, so what a test puts on the heap
        // counts without building the calculator again.
        EmitCalculator calculator(
            kind, shelf, [this](const std::string&) { return heap.stickers; }, random);
        calculator.SetDeliveryId(deliveryId);
        return calculator;
    }
    EmitterModel Open(const std::string& book = "farm") { return Open(book, calculator); }
    EmitterModel Open(const std::string& book, IEmitCalculator& from) {
        return EmitterModel({shelf, energy, from, heap, heap}, book);
    }
    // Adds the difference, which may be negative: going from 100 to 1 adds -99.
    void SetEnergy(int value) { energy.Add(Base, value - energy.GetEnergy(Base)); }
    void SetDoubleMode(bool isOn) {
        // The old settings are destroyed first; a plain assignment would build the new ones while
        // the old still exist and destroy the old last.
        settings = nullptr;
        settings =
            std::make_unique<test::Settings>(std::initializer_list<std::pair<const std::string, std::string>>{
                {"GeneralParams", isOn ? R"({"IsDoubleEnergyModeEnabled": "true"})" : "{}"}});
        DoubleGameModeConstants::IsDoubleGameModeSelected = isOn;
    }

    std::unique_ptr<test::Settings> settings = std::make_unique<test::Settings>();
    engine::Random random{7};
    Shelf shelf;
    Heap heap;
    economy::EnergyService energy{analytics, [](const std::string&) {}};
    // Has to stay below shelf and random, which its initialiser uses and which must be built
    // before it.
    EmitCalculator calculator = Calculator(CoreDeliveryEmitCalculator);
};

TEST_F(EmitterRules, ACycleIsThirtyStickers) {
    EmitterModel emitter = Open();
    std::vector<float> waits;
    for (int i = 1; i <= 30; ++i) {
        ASSERT_EQ(emitter.HandleClickForEmit(), Emitted) << i;
        // A wait starts with the tenth, twentieth and thirtieth sticker. The refused click after
        // each costs no energy, so 30 of the 100 are spent in all.
        if (!emitter.IsReload()) continue;
        waits.push_back(emitter.Cycle().ReloadTime());
        EXPECT_EQ(i % 10, 0);
        EXPECT_EQ(emitter.HandleClickForEmit(), EmitterReload);
        EXPECT_FLOAT_EQ(emitter.Cycle().ReloadPercent(), 1);
        if (i == 30) break;
        emitter.Tick(9.5f);
        EXPECT_TRUE(emitter.IsReload());
        emitter.Tick(0.5f);
        EXPECT_FALSE(emitter.IsReload());
    }
    EXPECT_THAT(waits, ElementsAre(10, 10, 600));
    EXPECT_EQ(emitter.Cycle().Data().CurrentSubCycle, 3);
    // The next ten are counted as available from the start of the wait, not from its end.
    EXPECT_EQ(emitter.Cycle().Data().AvailableCount, 10);
    EXPECT_EQ(heap.stickers.size(), 30u);
    EXPECT_EQ(energy.GetEnergy(Base), 70);

    emitter.ResetCooldown();
    // The reset is saved at once, so a model opened now has no wait. The one that was reset runs
    // its 600 seconds down within 0.4 seconds and answers Nothing meanwhile.
    EXPECT_FALSE(Open().IsReload()) << "paid for, so it is over for whoever closes the game now";
    EXPECT_EQ(emitter.HandleClickForEmit(), Nothing) << "it isn't sold twice";
    emitter.Tick(0.3f);
    EXPECT_TRUE(emitter.IsReload());
    emitter.Tick(0.1f);
    EXPECT_FALSE(emitter.IsReload()) << "skipped within a moment";
}

TEST_F(EmitterRules, TheTimeAwayCounts) {
    // The time away is taken off the wait: 300 - 100 = 200, and the delay 8 - 3 = 5. Eight hours
    // also refill the 4 stickers to 10, while 301 seconds just end the wait. A negative time, as
    // from a clock set back, changes nothing.
    struct {
        float cooldown, delay;
        double away;
        float left;
        int availableCount;
    } rows[] = {{300, 0, 100, 200, 4},     {300, 0, 301, 0, 4},     {0, 8, 3, 5, 4},
                {600, 0, 8 * 3600, 0, 10}, {300, 0, -5000, 300, 4}, {0, 0, -5000, 0, 4}};
    for (const auto& row : rows) {
        EmitCycle cycle({{}, 2, 4, row.cooldown, row.delay});
        cycle.RestoreSavedData(row.away);
        EXPECT_FLOAT_EQ(cycle.ReloadTime(), row.left) << row.away;
        EXPECT_EQ(cycle.Data().AvailableCount, row.availableCount) << row.away;
    }
}

TEST_F(EmitterRules, ACycleIsRemembered) {
    {
        EmitterModel emitter = Open();
        for (int i = 0; i < 10; ++i) emitter.HandleClickForEmit();
        emitter.Save();
        // Changed after the save, so the running cycle must keep its delay of 10; 4 seconds later
        // 6 are left.
        shelf.settings.DelayBetweenSubCycles = 99;
        Pass(4);
    }
    EmitterModel later = Open();
    EXPECT_FLOAT_EQ(later.Cycle().ReloadTime(), 6);
    EXPECT_EQ(later.Cycle().Data().CurrentSubCycle, 2);
    EXPECT_EQ(later.Cycle().Data().EmitterSettings.DelayBetweenSubCycles, 10) << "begun with these";
    // No Tick is called, so the pause alone accounts for these 2 seconds: 6 - 2 = 4.
    later.Pause();
    Pass(2);
    later.UnPause();
    EXPECT_FLOAT_EQ(later.Cycle().ReloadTime(), 4);

    // A save that can't be read gives one error and a new cycle with the shelf's present settings.
    engine::Preferences::SetString("farm_emitterModel", "{broken");
    EXPECT_EQ(Open().Cycle().Data().EmitterSettings.DelayBetweenSubCycles, 99);
    EXPECT_EQ(Errors(), 1);
}

TEST_F(EmitterRules, ATapIsAnsweredInThisOrder) {
    shelf.Add("done", 2);
    for (int i : {0, 1}) shelf.GetRepository("done").SetStickerOpened(i);
    // farm and cooling are two models of one book. farm is opened before the ten clicks and has
    // its own cycle, so it doesn't wait along with cooling.
    EmitterModel farm = Open(), done = Open("done"), closed = Open("unknown"), cooling = Open();
    for (int i = 0; i < 10; ++i) cooling.HandleClickForEmit();
    // Several reasons to refuse hold at once, and the answer shows which one wins: a collected
    // book before missing energy and a full board, missing energy before the wait, the wait before
    // a full board.
    struct {
        EmitterModel& emitter;
        int energy;
        bool isFull;
        EmitterAnswer answer;
    } rows[] = {{done, 0, true, OpenStickerBook},  {cooling, 0, false, NotEnoughEnergy},
                {cooling, 1, true, EmitterReload}, {closed, 0, false, Nothing},
                {closed, 1, true, EmitterClosed},  {farm, 1, true, Nothing},
                {farm, 1, false, Emitted},         {farm, 0, false, NotEnoughEnergy}};
    for (const auto& row : rows) {
        SetEnergy(row.energy);
        heap.isFull = row.isFull;
        EXPECT_EQ(row.emitter.CalculateIsAvailableForEmit(), row.answer == Emitted);
        EXPECT_EQ(row.emitter.HandleClickForEmit(), row.answer) << &row - rows;
        EXPECT_EQ(energy.GetEnergy(Base), row.answer == Emitted ? 0 : row.energy);
    }
    SetEnergy(1);
    heap.stickers.clear();
    // A sticker is 8 units and stage index 2 holds 4 of them, so two of these use up each of the
    // 12 stickers.
    for (int i = 0; i < 12; ++i)
        for (int stage : {2, 2}) heap.stickers.push_back({i, "", stage});
    EXPECT_EQ(farm.HandleClickForEmit(), EmitterEmpty);
    // Neither an end of the wait nor more energy would bring a sticker, so nobody is offered either.
    EXPECT_EQ(cooling.HandleClickForEmit(), EmitterEmpty);
    SetEnergy(0);
    EXPECT_EQ(farm.HandleClickForEmit(), EmitterEmpty);
}

TEST_F(EmitterRules, AFailedEmitCostsNothing) {
    EmitterModel emitter = Open();
    heap.refuses = true;
    EXPECT_EQ(emitter.HandleClickForEmit(), Nothing);
    heap.fails = true;
    EXPECT_EQ(emitter.HandleClickForEmit(), Nothing);
    // Both clicks fail, but just one of them is logged as an error.
    EXPECT_EQ(Errors(), 1);
    EXPECT_EQ(energy.GetEnergy(Base), 100);
    EXPECT_EQ(emitter.Cycle().Data().AvailableCount, 10);
    EXPECT_EQ(calculator.GeneratePool("farm").Count(0), 8);
}

TEST_F(EmitterRules, APoolHoldsWhatIsNeitherOnTheBoardNorCollected) {
    // A sticker has 8 units, and stage index n is worth 2 to the power of n. Sticker 0 keeps 8 - 2
    // = 6, sticker 1 has 8 - 4 - 4 = 0, sticker 2 is collected and has none. +OneStage doubles
    // sticker 3 to 16 units, of which 8 are left. Index 99 lies outside the book and is ignored.
    heap.stickers = {{0, "", 1}, {1, "", 2}, {1, "", 2}, {2, "", 2}, {99, "", 0}, {3, "+OneStage", 3}};
    shelf.GetRepository("farm").SetStickerOpened(2);
    const UnitPool pool = calculator.GeneratePool("farm");
    std::vector<int> counts;
    for (int i = 0; i < 5; ++i) counts.push_back(pool.Count(i));
    EXPECT_THAT(counts, ElementsAre(6, 0, 0, 8, 8));
    EXPECT_TRUE(calculator.IsEmpty("unknown"));
    shelf.GetRepository("farm").SilentSetStickerBookComplete();
    EXPECT_TRUE(calculator.IsEmpty("farm"));
}

TEST_F(EmitterRules, ABookIsPlayedRoughlyInItsOrder) {
    std::map<int, int> drawn;
    for (int i = 0; i < 10000; ++i) ++drawn[calculator.CalculateEmitIdData("farm")->IndexInPool];
    EXPECT_EQ(drawn.size(), 2u);
    // The other 2 units belong to sticker 1. With 10000 draws at 0.8 the standard deviation is 40,
    // so 200 leaves room for five of them.
    EXPECT_NEAR(drawn[0], 8000, 200) << "8 of the first 10 units";
    shelf.settings.EmitterMechanics.Depth = 0;
    EXPECT_FALSE(calculator.CalculateEmitIdData("farm"));
}

TEST_F(EmitterRules, CalculatorsDifferInStages) {
    // Draws don't touch the heap, so all 400 come from the same pool. The keys join template and
    // stage, as in +OneStage0.
    auto drawn = [&](const EmitCalculatorKind& kind, const std::string& deliveryId = "") {
        auto calculator = Calculator(kind, deliveryId);
        std::map<std::string, int> result;
        for (int i = 0; i < 400; ++i) {
            auto unit = calculator.CalculateEmitIdData("farm");
            ++result[unit->TemplateId + std::to_string(unit->StageIndex)];
        }
        return result;
    };
    using testing::Pair;
    EXPECT_THAT(drawn(CoreDeliveryEmitCalculator), ElementsAre(Pair("0", 400)));
    EXPECT_THAT(drawn(CoreDeliveryPurchasedEmitCalculator), ElementsAre(Pair("1", 400)));
    EXPECT_THAT(drawn(CoreDeliveryPurchasedEmitCalculator, "farm"), ElementsAre(Pair("delivery0", 400)));
    EXPECT_THAT(drawn(FourStagesUpgradedEmitCalculator), ElementsAre(Pair("+OneStage0", 400)));

    // Seven units of the first sticker are three of the second stage and one of the first.
    SetDoubleMode(true);
    heap.stickers = {{0, "", 0}};
    // Depth counts units after merging: the 7 left of sticker 0 become 3 + 1 = 4, so three of four
    // draws give the second stage, 300 of 400.
    shelf.settings.EmitterMechanics.Depth = 4;
    auto merged = drawn(CoreDeliveryUpgradedEmitCalculator);
    EXPECT_NEAR(merged["1"], 300, 40);
    EXPECT_NEAR(merged["0"], 100, 40);
    heap.stickers.clear();
    EXPECT_THAT(drawn(CoreDeliveryUpgradedEmitCalculator, "farm"), ElementsAre(Pair("delivery0", 400)));
}

TEST_F(EmitterRules, AShareOfFreshStickersHasFourStages) {
    shelf.Add("event", 5);
    shelf.settings.EmitterMechanics.PlusOneStagePercent = 0.5f;
    auto calculator = Calculator(FourStagesEmitCalculator);
    std::vector<int> counts;
    for (int i = 0; i < 5; ++i) counts.push_back(calculator.GeneratePool("event").Count(i));
    // Half of 5 is 2.5, which is rounded down to 2; a fourth stage doubles 8 units to 16. The test
    // leaves open which stickers get it.
    EXPECT_EQ(std::ranges::count(counts, 16), 2);
    EXPECT_EQ(std::ranges::count(counts, 8), 3);
}

TEST_F(EmitterRules, TheDoubleModeCostsTwo) {
    SetDoubleMode(true);
    auto merging = Calculator(CoreDeliveryUpgradedEmitCalculator);
    EmitterModel emitter = Open("farm", merging);
    SetEnergy(1);
    EXPECT_EQ(emitter.HandleClickForEmit(), NotEnoughEnergy);
    SetEnergy(10);
    emitter.HandleClickForEmit();
    EXPECT_EQ(heap.stickers.back().StageIndex, 1);
    EXPECT_EQ(energy.GetEnergy(Base), 8);
    heap.stickers = {};
    // Stage index 3 is a whole sticker of 8 units. Sticker 5 gets 4 + 3 = 7 instead, so one unit
    // is left in the whole book; it can't be paired and costs 1, from 8 to 7.
    for (int i = 0; i < 12; ++i) heap.stickers.push_back({i, "", 3});
    heap.stickers[5] = {5, "", 2};
    for (int i = 0; i < 3; ++i) heap.stickers.push_back({5, "", 0});
    emitter.HandleClickForEmit();
    EXPECT_EQ(heap.stickers.back().StageIndex, 0);
    EXPECT_EQ(energy.GetEnergy(Base), 7) << "a single unit was left";
}

TEST(ResetCooldown, PriceByTheTimeLeft) {
    // At 5 a minute 600 seconds cost 50, and rounding up to a multiple of 3 makes 51; 30 seconds
    // are 2.5 and 6 seconds 0.5, which both become 3.
    struct {
        bool floorToBig;
        float seconds;
        int price;
    } rows[] = {{true, 600, 51}, {true, 30, 3}, {true, 6, 3}, {false, 600, 50}};
    for (const auto& row : rows) {
        ResetCooldownRepository repository({true, 0, 3, 5, row.floorToBig});
        EXPECT_EQ(repository.CalculatePrice(row.seconds), row.price) << row.seconds;
    }
    constexpr int Most = engine::usable::MostAmount;
    EXPECT_EQ(ResetCooldownRepository({true, 0, 0, 1, false}).CalculatePrice(6), 1) << "never for nothing";
    // 1e8 seconds at this rate are far beyond an int, so the price has to stop at the limit
    // instead of overflowing.
    EXPECT_EQ(ResetCooldownRepository({true, 0, 0, Most, false}).CalculatePrice(1e8f), Most);
}

}  // namespace
}  // namespace board
