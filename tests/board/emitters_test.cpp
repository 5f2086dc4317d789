/*
 * Plays the row of emitter cards on a real board: taps go through the input to the cards, and the
 * tests read the stickers, energy, events and card states that follow. BuildRow comes after the
 * changes to books that the row should start from. It also creates the window that offers to skip
 * a wait, which listens to the board's events and opens when a waiting card is tapped.
 */
#include "board/emitters/double_game_mode.h"
#include "board/emitters/emit_calculator.h"
#include "board/emitters/emitters_handler.h"
#include "board/emitters/skip_cooldown.h"
#include "board/emitters/sticker_test_mode.h"
#include "board/world.h"
#include "economy/currency/currency_storage.h"
#include "engine/game_loop.h"
#include "engine/particles.h"
#include "engine/time.h"
#include "frame/app_events.h"
#include "services/analytics/analytics_service.h"
#include "ui/preview_fetcher.h"

namespace board {
namespace {

using economy::CurrencyType;
using economy::EnergyType;

class EmittersTest : public BoardTest {
  protected:
    struct Silence : platform::IAnalyticsBackend {
        void Send(const platform::AnalyticsEvent&) override {}
    };

    EmittersTest() {
        // The gems are reached through frame::Service, so the storage has to be in the container
        // before a test asks for it.
        frame::AllServices::Container()
            .RegisterSingle<economy::IMultiCurrencyStorage>(
                std::make_unique<economy::MultiCurrencyStorage>(analytics))
            .Initialize({});
        energy = std::make_unique<economy::EnergyService>(analytics, [](const std::string&) {});
        energy->Initialize({{{EnergyType::Base, 100, 100, 0, 0, "base"}}});
        // Just these three are open; a closed book still gets a card, but Find returns null for
        // it.
        for (const char* book : {"farm", "bakery", "reef"}) books->GetRepository(book).SetStickerBookOpened();
        // Source is static and would outlive the fixture, which is why the destructor clears it.
        // This one loads the pack from disk and answers before it returns, so a card needn't wait
        // for its picture.
        ui::IconFetcher::Source = [](auto, const std::string& book, ui::IconFetcher::Answer answer) {
            auto pack = engine::Sprites::LoadAtlasNow(engine::GameLoop::ContentFolder() / "LevelBundles" /
                                                      (book + "_preview.bundle"));
            answer(pack->Find("picon"));
        };
        calculator = std::make_unique<EmitCalculator>(CoreDeliveryEmitCalculator, *books, board->Stickers());
    }
    ~EmittersTest() override { ui::IconFetcher::Source = nullptr; }

    void BuildRow(std::vector<std::string> ids = {"farm", "bakery", "reef", "space", "castle", "desert",
                                                  "jungle", "harbour", "circus", "camping", "city",
                                                  "forest"}) {
        row = EmittersHandler::Create(*canvas, 320,
                                      {*books, *energy, *calculator, board->CanEmitInformer(), *board},
                                      board->Events, {});
        skip = SkipCooldownHandler::Create(*canvas, board->Events, board->Input().OnPick);
        row->Initialize(std::move(ids));
        Frames(1);
    }
    // Press and release lie some frames apart so that the input sees both. The node's centre must
    // be on the screen.
    void Tap(const engine::Node& node) {
        Press(node.WorldRect().Center());
        Frames(4);
        Release();
        Frames(4);
    }
    static std::vector<std::string> TextsOn(const Emitter& card) {
        std::vector<engine::Label*> labels;
        card.GetNode().CollectInChildren(labels);
        std::vector<std::string> texts;
        for (const auto* label : labels)
            if (label->GetNode().IsActive() && !label->Text().empty()) texts.push_back(label->Text());
        return texts;
    }
    // Opens the stickers from index 0 on, so a later call with a larger count adds to the earlier
    // one.
    void Collect(const std::string& book, int count) {
        for (int i = 0; i < count; ++i) books->GetRepository(book).SetStickerOpened(i);
    }
    std::vector<std::string> ShownBooks() {
        std::vector<Emitter*> all;
        row->GetNode().CollectInChildren(all);
        // Sorted by x, so the names come out from left to right. A card counts when it is active
        // and its position is in view.
        std::map<float, std::string> shown;
        for (Emitter* emitter : all)
            if (emitter->GetNode().IsActive() &&
                engine::View::World().Contains(emitter->GetNode().WorldPosition()))
                shown[emitter->GetNode().WorldPosition().x] = emitter->EmitterId();
        std::vector<std::string> names;
        for (const auto& [x, name] : shown) names.push_back(name);
        return names;
    }

    services::AnalyticsService analytics{std::make_unique<Silence>()};
    std::unique_ptr<economy::EnergyService> energy;
    std::unique_ptr<EmitCalculator> calculator;
    engine::Ref<EmittersHandler> row;
    engine::Ref<SkipCooldownHandler> skip;
};

TEST_F(EmittersTest, ATapDropsAStickerUntilThePlayerHasToWait) {
    Collect("farm", 7);
    BuildRow();
    std::string told;
    board->Events.EmitterClosed.SubscribeForever([&](const std::string& book) { told = book; });
    Emitter& farm = *row->Find("farm");
    for (int i = 0; i < 9; ++i) Tap(farm.GetNode());
    Seconds(1);
    Show("emitters");
    // The tenth sticker starts the wait. That alone doesn't bring up the skip window; the next tap
    // does.
    Tap(farm.GetNode());
    EXPECT_EQ(board->Stickers().Count(), 10);
    EXPECT_EQ(energy->GetEnergy(EnergyType::Base), 90);
    EXPECT_EQ(farm.State(), Emitter::ViewState::Cooldown);
    EXPECT_FALSE(skip->IsShown());

    Tap(farm.GetNode());
    EXPECT_TRUE(skip->IsShown());
    Seconds(4);
    Show("emitter_waits");
    skip->OnSkipButtonClicked();
    EXPECT_FALSE(skip->IsShown());
    Seconds(0.5f);
    EXPECT_EQ(farm.State(), Emitter::ViewState::Ready) << "the first time is free";
    Show("emitter_ready");
    EXPECT_EQ(board->Stickers().Count(), 10);

    EXPECT_EQ(row->Find("space"), nullptr);
    // Find gives nothing for a closed book, so its card is tapped by place: the third to the right
    // of farm, at 256 canvas units a card.
    Press(farm.GetNode().WorldPosition() + engine::Vec2(3 * 256 * engine::View::CanvasScale(), 0));
    Frames(2);
    Release();
    Frames(2);
    EXPECT_EQ(told, "space");
}

TEST_F(EmittersTest, ACardNamesItsBookUntilThatIsFull) {
    Collect("reef", books->GetStickersCount("reef"));
    BuildRow({"farm", "reef", "space"});
    std::vector<Emitter*> cards;
    row->GetNode().CollectInChildren(cards);
    std::map<std::string, std::vector<std::string>> texts;
    for (const Emitter* card : cards)
        if (card->GetNode().IsActive()) texts[card->EmitterId()] = TextsOn(*card);
    // An open book shows its name and progress, a full one just the button, a closed one just its
    // name.
    EXPECT_THAT(texts["farm"], testing::ElementsAre("farm", "0/12"));
    EXPECT_THAT(texts["reef"], testing::ElementsAre("Stick it!"));
    EXPECT_THAT(texts["space"], testing::ElementsAre("space"));
    for (int i = 0; i < 10; ++i) Tap(row->Find("farm")->GetNode());
    ASSERT_EQ(row->Find("farm")->State(), Emitter::ViewState::Cooldown);
    EXPECT_THAT(TextsOn(*row->Find("farm")), testing::Contains("farm"));
}

TEST_F(EmittersTest, ACardSparklesWhenItHasBecomeReadyAndNeverAgain) {
    BuildRow();
    Emitter& farm = *row->Find("farm");
    const auto& sparkles = *farm.GetNode().GetInChildren<engine::Particles>();
    // Ten taps drop stickers and the eleventh opens the skip window.
    for (int i = 0; i < 11; ++i) Tap(farm.GetNode());
    skip->OnSkipButtonClicked();
    // Stops at the frame in which the card gets ready, as the sparkles are over a second later; 60
    // frames bound the loop if it never does.
    for (int i = 0; i < 60 && farm.State() == Emitter::ViewState::Cooldown; ++i) Frames(1);
    EXPECT_EQ(farm.State(), Emitter::ViewState::Ready);
    EXPECT_TRUE(sparkles.IsPlaying());
    Seconds(1);
    EXPECT_FALSE(sparkles.IsPlaying());
    // A switch of the mode must not be taken for becoming ready.
    DoubleGameModeConstants::SwitchGameModeState();
    Frames(2);
    EXPECT_FALSE(sparkles.IsPlaying());
}

TEST_F(EmittersTest, AWaitMayEndInTheBackground) {
    BuildRow();
    int ready = 0;
    board->Events.EmitterReloadedAndReady.SubscribeForever([&](Emitter&) { ++ready; });
    Emitter& farm = *row->Find("farm");
    for (int i = 0; i < 10; ++i) Tap(farm.GetNode());
    ASSERT_EQ(farm.State(), Emitter::ViewState::Cooldown);
    frame::AppEvents::OnPause().Raise();
    // The clock moves on without a frame, so the end of the wait has to be noticed after the
    // unpause, and its event may come just once.
    engine::Time::Advance(60);
    frame::AppEvents::OnUnPause().Raise();
    Frames(2);
    EXPECT_EQ(farm.State(), Emitter::ViewState::Ready);
    EXPECT_EQ(ready, 1);
}

TEST_F(EmittersTest, SkippingCostsGems) {
    // Marks the free skips as used, so that this one has a price.
    frame::SavedIntWrapper("reset_cooldown_count") =
        config::GetConfig<config::GeneralParams>()->ResetCooldownConfig.FreeCount;
    BuildRow();
    Emitter& farm = *row->Find("farm");
    for (int i = 0; i < 11; ++i) Tap(farm.GetNode());
    ASSERT_TRUE(skip->IsShown());
    Seconds(0.5f);
    Show("emitter_price");
    int offers = 0;
    skip->OnNotEnoughHard.SubscribeForever([&] { ++offers; });
    skip->OnSkipButtonClicked();
    // Without gems the window stays open and an offer is asked for; with 10 gems the skip goes
    // through and costs 3.
    EXPECT_EQ(offers, 1);
    EXPECT_TRUE(skip->IsShown());
    auto& gems = frame::Service<economy::IMultiCurrencyStorage>().Get(CurrencyType::Hard);
    gems.AddCurrency(10);
    skip->OnSkipButtonClicked();
    EXPECT_EQ(gems.CurrencyCount(), 7);
    Seconds(0.5f);
    EXPECT_FALSE(farm.Model().IsReload());
}

TEST_F(EmittersTest, ACollectedBookLeadsToItsPicture) {
    Collect("reef", books->GetStickersCount("reef") - 1);
    BuildRow();
    std::vector<std::string> opened, complete;
    board->Events.OpenStickerBook.SubscribeForever([&](const std::string& book) { opened.push_back(book); });
    board->Events.OnEmitterComplete.SubscribeForever(
        [&](const std::string& book) { complete.push_back(book); });
    // One sticker is still missing, so this call must raise nothing; complete holds reef once
    // because of the second call.
    row->CheckIsComplete("reef");
    Collect("reef", books->GetStickersCount("reef"));
    row->CheckIsComplete("reef");
    row->UpdateProgressBar("reef");
    Seconds(0.6f);
    EXPECT_EQ(row->Find("reef")->State(), Emitter::ViewState::Completed);
    Show("emitter_complete");
    Tap(row->Find("reef")->StickItButtonTransform());
    EXPECT_THAT(opened, testing::ElementsAre("reef"));
    EXPECT_THAT(complete, testing::ElementsAre("reef"));
}

TEST_F(EmittersTest, EveryUnfinishedBookHasItsPlace) {
    books->GetRepository("bakery").SilentSetStickerBookComplete();
    BuildRow();
    // bakery is complete and gets no card, so the row has 11 and its end shows the last four.
    EXPECT_THAT(ShownBooks(), testing::ElementsAre("farm", "reef", "space", "castle"));
    row->AutoScrollToPosition(1);
    Seconds(1);
    EXPECT_THAT(ShownBooks(), testing::ElementsAre("circus", "camping", "city", "forest"));
    Show("emitters_end");
    // These are farm and reef. The automatic spawn below takes no energy.
    EXPECT_EQ(row->GetOpenedEmitters().size(), 2u);
    EXPECT_TRUE(row->TryAutoSpawn());
    EXPECT_EQ(energy->GetEnergy(EnergyType::Base), 100);
}

TEST_F(EmittersTest, TestersFinishABookWithAFewTaps) {
    BuildRow();
    // A static switch, so it has to be turned off again or later tests would run in this mode.
    StickerTestMode::IsEnabled = true;
    EmitterModel& farm = row->Find("farm")->Model();
    EXPECT_EQ(farm.HandleClickForEmit(), EmitterAnswer::Emitted);
    EXPECT_EQ(board->Stickers().Count(), 4) << "a whole sticker in parts";
    // farm has 12 stickers and each tap drops a whole one: the first tap is above, the other 11
    // are here, and then there is just the book to open.
    for (int i = 1; i < 12; ++i) EXPECT_EQ(farm.HandleClickForEmit(), EmitterAnswer::Emitted) << i;
    EXPECT_EQ(farm.HandleClickForEmit(), EmitterAnswer::OpenStickerBook);
    StickerTestMode::IsEnabled = false;
    EXPECT_EQ(board->Stickers().Count(), 0);
    EXPECT_TRUE(farm.IsComplete());
}

}  // namespace
}  // namespace board
