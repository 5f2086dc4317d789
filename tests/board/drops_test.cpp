/*
 * Runs drops on a real board: a CustomEmitter spawns stickers by id, the board merges and saves
 * them, and a restart must bring back what was saved. DropsTest builds the stage in Connect;
 * Restart kills the game, opens it again and connects anew. The counting deliveries are shared by
 * the emitter and the tests, and they outlive a restart because they belong to the fixture.
 */
#include "board/drops/bubble.h"
#include "board/drops/collectables.h"
#include "board/drops/custom_emitter.h"
#include "board/drops/custom_stickers.h"
#include "board/drops/deliveries.h"
#include "board/drops/delivery_stickers.h"
#include "board/drops/droppable_items.h"
#include "board/emitters/double_game_mode.h"
#include "board/emitters/double_game_mode_button.h"
#include "board/world.h"
#include "engine/preferences.h"

namespace board {
namespace {

/// Deliveries that only count.
class Counting : public IDeliveries {
  public:
    bool IsReady() const override { return isReady; }
    bool IsWantingItems() const override { return isReady; }
    DeliveryStickerData FetchActualDeliveryStickerData() const override {
        const auto sprite = engine::Sprites::Get("gift_sticker");
        return {{.Id = "gift", .Stages = {sprite, sprite, sprite}},
                {0.5f, 0.6f, 0.7f},
                {.TimeForDestroy = 60},
                engine::White};
    }
    void HandleStickerMerge(Sticker& sticker) override {
        ++finished;
        sticker.DestroySticker();
    }
    int finished = 0;
    bool isReady = true;
};

class DropsTest : public BoardTest {
  protected:
    DropsTest() : BoardTest(R"({"IsDoubleEnergyModeEnabled": "true"})") { Connect(); }
    void Connect() {
        engine::Stage::Define("Drops", [this](engine::Node& root) {
            canvas = engine::Canvas::Create(root, "Interface");
            emitter = root.Add<CustomEmitter>(CustomEmitter::Options{&deliveries, [] { return false; }});
            // Board and emitter need each other: the board's options take the emitter, so that is
            // created first and gets its board in Initialize, before the saved stickers are
            // spawned.
            board = Board::Create(root, *books,
                                  {.area =
                                       [] {
                                           return engine::Box{{-2.6f, -3.85f}, {2.6f, 2.3f}};
                                       },
                                   .customEmitter = emitter.Get()});
            emitter->Initialize(*board);
            board->Spawn(board->GetSavedData());
            // Saving starts after the saved stickers are back, so a half-filled board is not
            // written over them.
            board->SetCanSave(true);
            root.Add<DroppableItemsAutoSpawner>(*board, *emitter, engine::Vec2(0));
        });
        engine::Stage::Load("Drops");
        loop->RunFrame();
    }
    // Connect assigns canvas, emitter and board afresh, so a Sticker or Bubble fetched before this
    // call must not be used after it.
    void Restart() {
        Kill();
        Open();
        Connect();
    }
    // Relies on the spawn having succeeded and on the new sticker being the last of the active
    // ones.
    Sticker& Get(const std::string& id) {
        EXPECT_TRUE(emitter->TrySpawn(id, {0, 0})) << id;
        return *board->Stickers().GetActiveStickers().back();
    }

    Counting deliveries;
    engine::Ref<CustomEmitter> emitter;
};

TEST_F(DropsTest, ItemsOfADeliveryAreTakenWhenTheyAreFinished) {
    // The merge event fires inside TryMerge, so the item is already counted when the merging line
    // returns.
    board->Events.OnMerge.SubscribeForever([this](Sticker& merged) {
        if (IsFinishedDeliveryItem(merged)) deliveries.HandleStickerMerge(merged);
    });
    Sticker& item = Get("delivery");
    EXPECT_TRUE(item.IsCanDelete());
    EXPECT_TRUE(item.TryMerge(Get("delivery")));
    // Two first stages have made item a second stage, the same as this one; their merge gives the
    // third and last, which is the one counted.
    Sticker& inBubble = Get("bubble_delivery_2");
    EXPECT_FALSE(item.TryMerge(inBubble));
    inBubble.GetNode().Get<Bubble>()->SetBubble(false);
    EXPECT_TRUE(inBubble.TryMerge(item));
    EXPECT_EQ(deliveries.finished, 1);
    EXPECT_EQ(board->Stickers().Count(), 0);

    Get("delivery");
    // The delivery spawned just before is on the board, yet the restart doesn't bring it back
    // while deliveries aren't ready.
    deliveries.isReady = false;
    EXPECT_FALSE(emitter->TrySpawn("delivery", {0, 0})) << "they look like nothing now";
    Restart();
    EXPECT_EQ(board->Stickers().Count(), 0);
}

TEST_F(DropsTest, EverythingComesAndIsThereTheNextTime) {
    const size_t count = CustomEmitter::Ids().size();
    for (const std::string& id : CustomEmitter::Ids()) {
        Get(id);
        Seconds(0.2f);
    }
    Seconds(4);
    Show("drops_kinds");
    Restart();
    // One sticker for each id, so none may merge by itself or get lost in the save.
    EXPECT_EQ(board->Stickers().Count(), int(count));
}

TEST_F(DropsTest, SomeStickersAreFinishedSooner) {
    auto get = [this](const char* templateId) -> Sticker& {
        return *board->SpawnElementFromEmitter("farm", 0, templateId, 0);
    };
    // Templates shorten the way: with -OneStage the first merge already shows the last picture,
    // with -TwoStage it finishes the sticker at once and opens it in the book.
    Sticker& sooner = get("-OneStage");
    ASSERT_TRUE(sooner.TryMerge(get("-OneStage")));
    EXPECT_EQ(sooner.MainPicture().GetSprite(), books->GetStickerInitializeData("farm", 0)->Stages.back());
    EXPECT_FALSE(sooner.IsNextStageAvailable());
    Sticker& atOnce = get("-TwoStage");
    EXPECT_TRUE(atOnce.TryMerge(get("-TwoStage")));
    EXPECT_TRUE(books->GetRepository("farm").IsStickerOpened(0));
    EXPECT_EQ(board->Stickers().Count(), 0) << "all copies go";
}

TEST_F(DropsTest, WhatBelongsToNoBookIsMergedToItsEnd) {
    std::vector<Sticker*> chicks;
    for (int i = 0; i < 8; ++i) chicks.push_back(&Get("bubble_chick"));
    EXPECT_FALSE(chicks[0]->TryMerge(*chicks[1]));
    for (Sticker* chick : chicks) chick->GetNode().Get<Bubble>()->SetBubble(false);
    // Ends when no pair is left, so each TryMerge has to use up the pair that was found.
    while (true) {
        auto [first, second] = board->Stickers().TryFindMerge();
        if (!first) break;
        first->TryMerge(*second);
    }
    EXPECT_TRUE(board->Stickers().GetStickers(CustomStickerInBubble).empty());
}

TEST_F(DropsTest, ABubblesTimeStandsStillAndRunsOn) {
    Get("bubble_chick");
    // Looked up at each use, since a restart replaces the sticker and its bubble.
    auto bubble = [this]() -> Bubble& {
        return *board->Stickers().GetActiveStickers().front()->GetNode().Get<Bubble>();
    };
    for (const bool isStopped : {true, false}) {
        bubble().SetBubbleTimerStopped(isStopped);
        const float before = bubble().BubbleTime();
        Seconds(1);
        Restart();
        EXPECT_EQ(bubble().BubbleTime() == before, isStopped);
    }
}

TEST_F(DropsTest, TheDoubleModeIsSwitchedOnTheBoard) {
    auto& button = EmitDoubleSwitchGameModeButton::Create(
        *canvas, engine::Place::At({0, 0}, {496, 60}, {120, 120}), *canvas);
    Frames(2);
    for (bool isOn : {true, false}) {
        const engine::Vec2 place = button.GetNode().WorldRect().Center();
        Press(place);
        Frames(2);
        Release();
        Frames(2);
        EXPECT_EQ(DoubleGameModeConstants::IsDoubleGameModeActive(), isOn);
        Seconds(0.5f);
        Show(isOn ? "double_mode_on" : "double_mode_off");
    }
}

/// Rewards come, merge, are collected, and the game is killed at any moment. Counted in balls of the first
/// stage, none may ever appear or vanish.
TEST_F(DropsTest, NothingIsLostAndNothingPaidTwice) {
    const int turns = std::getenv("STICKERLOOM_LONG") ? 10000 : 600;
    // Written to the preferences, so the collected units survive a restart just as the queue and
    // the board do.
    const frame::SavedIntWrapper collected("collected");
    // A fixed seed makes a failing turn come again at the same place.
    engine::Random random(7);
    const DroppableItemsStorage storage;
    int granted = 0;
    // An id ending in 1, 2 or 3 is worth 1, 2 or 4 units, as each stage is made of two of the one
    // before.
    auto unitsOf = [](const std::string& id) { return 1 << (id.back() - '1'); };
    // A ball is in one of three places: collected, on the board or in the queue. Two balls of
    // stage index 0 are 1 + 1 units, and the ball of index 1 they merge to is 1 << 1 = 2, so
    // merging leaves the sum alone.
    auto check = [&](int turn) {
        int units = collected;
        for (const Sticker* ball : board->Stickers().GetStickers(EnergyBall))
            units += 1 << ball->CurrentStageIndex();
        for (const std::string& id : DroppableItemsStorage::Names())
            if (id.starts_with("energy")) units += storage.GetCount(id) * unitsOf(id);
        EXPECT_EQ(units, granted) << "after turn " << turn;
        return units == granted;
    };
    for (int turn = 0; turn < turns; ++turn) {
        const auto balls = board->Stickers().GetStickers(EnergyBall);
        switch (random.Range(0, 10)) {
            case 0:
            case 1:
            case 2: {
                const std::string id = DroppableItemsStorage::Names()[size_t(random.Range(0, 3))];
                granted += unitsOf(id);
                storage.Enqueue(id);
                break;
            }
            case 3:
                if (balls.empty()) break;
                // No frame runs between counting the ball and destroying it, so a restart can't
                // fall in between.
                collected = collected + (1 << balls.front()->CurrentStageIndex());
                balls.front()->DestroySticker();
                break;
            case 4:
                if (random.Range(0, 8) > 0) break;
                Restart();
                break;
            default:
                if (auto [first, second] = board->Stickers().TryFindMerge(); first) first->TryMerge(*second);
        }
        Frames(1);
        if (!check(turn)) return;
    }
}

}  // namespace
}  // namespace board
