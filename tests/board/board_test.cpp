/*
 * Plays a board of stickers as a player would and checks what becomes of it: dragging, merging,
 * collecting, deleting, saving, settling, swapping, effects and hints. A test places stickers with
 * Pin or Drop, sends touches with Press, Move, Release or DragTo, and lets the game run with
 * Frames or Seconds before it looks at the outcome. Kill and Open stand between two runs that
 * share the stored data. Record notes events together with the sticker count, so that the order of
 * events and of removals can be checked at once.
 */
#include <glm/geometric.hpp>

#include "board/drops/stage_changers.h"
#include "board/effects_pool.h"
#include "board/groups.h"
#include "board/icon_collider.h"
#include "board/lucky_hint.h"
#include "board/onboarding.h"
#include "board/world.h"
#include "engine/drawing_order.h"
#include "engine/log.h"
#include "engine/preferences.h"
#include "engine/visuals.h"
#include "frame/constants.h"
#include "support/in_state.h"

namespace board {

using engine::Vec2;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// The board's events in the order in which they came.
class Record {
  public:
    // Each note carries the number of stickers at the moment of the event, as in "merge 4", which
    // shows whether a merged sticker was still counted. The callbacks hold this object and are
    // subscribed for ever, so it must live for as long as the board may raise these events.
    explicit Record(Board& board) {
        auto& events = board.Events;
        auto note = [this, &board](const char* event) {
            return [this, &board, event](Sticker&) {
                heard.push_back(event + std::string(" ") + std::to_string(board.Stickers().Count()));
            };
        };
        events.OnMerge.SubscribeForever(note("merge"));
        events.OnCollect.SubscribeForever(note("collect"));
        events.OnMoveToTrash.SubscribeForever(note("trash"));
        events.OnStickerSpawn.SubscribeForever(note("spawn"));
    }
    // Empties the list as well, so that the next check sees only what came after this one.
    std::vector<std::string> Take() { return std::exchange(heard, {}); }
    std::vector<std::string> heard;
};

}  // namespace

// Only the picture is dragged; the sticker's own node stays at its place until the drop is
// decided. Meanwhile an equal sticker elsewhere glows, and the release has to undo the glow, the
// scale, the offset and the drawing order.
TEST_F(BoardTest, TheHeldPictureFollowsTheFingerWithinTheFrame) {
    Sticker& sticker = Pin({0, 0}, "farm", 0);
    Sticker& equal = Pin({-2, -3}, "farm", 0);
    Frames(2);
    Press({0.1f, 0.1f});
    Frames(1);
    ASSERT_EQ(board->Input().Picked(), &sticker);
    EXPECT_EQ(equal.MainPicture().GetEffect().kind, engine::Effect::Kind::Glow);
    for (Vec2 finger : {Vec2(1, 1), Vec2(-1.5f, 2), Vec2(0.4f, -3)}) {
        Move(finger);
        Frames(1);
        // The press was 0.1 off the sticker's middle on both axes, and that offset is kept: a
        // finger at (1, 1) holds the picture at (0.9, 0.9) instead of making it jump under the
        // finger.
        EXPECT_LT(glm::distance(sticker.MainSpriteView().WorldPosition(), finger - Vec2(0.1f)), 1e-3f);
        EXPECT_LT(glm::distance(sticker.GetNode().WorldPosition(), Vec2(0)), 1e-3f);
    }
    Seconds(0.5f);
    EXPECT_NEAR(sticker.MainSpriteView().Scale().x, 1.15f, 1e-3f);
    Release();
    Seconds(1.2f);
    EXPECT_EQ(sticker.MainSpriteView().Position(), Vec2(0));
    EXPECT_EQ(sticker.MainSpriteView().Scale(), Vec2(1));
    EXPECT_EQ(sticker.GetNode().Order(), 0);
    EXPECT_EQ(equal.MainPicture().GetEffect().kind, engine::Effect::Kind::None);
}

// A press picks a sticker up even if the finger does not move, so what picking changes must be
// fully undone after a short touch.
TEST_F(BoardTest, AMereTapLeavesAStickerAsItWas) {
    Sticker& sticker = Pin({0, 0}, "farm", 0);
    Press({0, 0});
    Frames(3);
    Release();
    Seconds(1.2f);
    EXPECT_EQ(sticker.MainSpriteView().Scale(), Vec2(1));
    EXPECT_EQ(sticker.GetNode().Order(), 0);
}

// Stickers merge only if book, sticker and stage agree. Two at stage 1 make one at stage 2; two at
// stage 2 complete the sticker, and then its copies at other stages leave the board too, while
// other books are untouched.
TEST_F(BoardTest, EqualStickersMergeAndTheLastTwoCompleteAllCopies) {
    Record record(*board);
    Sticker& target = Pin({0, 0}, "farm", 0, 1);
    Sticker& other = Pin({1.5f, 0}, "farm", 0, 1);
    Sticker& otherStage = Pin({-1.5f, 0}, "farm", 0, 0);
    Sticker& otherBook = Pin({-1.5f, -2}, "reef", 0, 2);
    record.Take();

    // Stage 0 dropped on stage 1 of the same sticker: no merge, so all four remain.
    DragTo(otherStage, {0, 0});
    EXPECT_EQ(board->Stickers().Count(), 4);
    Seconds(1.1f);
    DragTo(other, {0.2f, 0});
    // The event comes before the merged sticker leaves: the listener still counts 4, and only
    // afterwards are there 3. The one that was dropped on stays and moves up to stage 2.
    EXPECT_THAT(record.Take(), ElementsAre("merge 4"));
    EXPECT_EQ(target.CurrentStageIndex(), 2);
    EXPECT_EQ(board->Stickers().Count(), 3);

    Sticker& last = Pin({1.5f, 0}, "farm", 0, 2);
    record.Take();
    DragTo(last, {0, 0});
    // With the new sticker there are four again. Completing raises both events, merge first, and
    // both before anything is removed.
    EXPECT_THAT(record.Take(), ElementsAre("merge 4", "collect 4"));
    EXPECT_THAT(board->Stickers().GetActiveStickers(), ElementsAre(&otherBook));
    EXPECT_TRUE(books->GetRepository("farm").IsStickerOpened(0));
    Seconds(2);
    // The wait leaves time for closing animations. Then even the stage 0 copy, which took no part
    // in the merge, has to be inactive.
    for (Sticker* gone : {&target, &last, &otherStage}) EXPECT_FALSE(gone->GetNode().IsActive());
}

// Listeners run in the middle of a merge, so they can pull the board from under it. One throws,
// the other destroys both merged stickers and drops new ones; the merge must neither stop at the
// exception nor afterwards remove stickers that were reused meanwhile.
TEST_F(BoardTest, ListenersOfACollectionMayDoAnything) {
    // The error count runs on across tests, so only the difference is checked: the thrown
    // exception must be logged exactly once.
    const int errors = engine::log::ErrorCount();
    Sticker& target = Pin({0, 0}, "farm", 0, 2);
    Sticker& partner = Pin({1, 0}, "farm", 0, 2);
    Sticker* fresh = nullptr;
    board->Events.OnMerge.SubscribeForever([](Sticker&) { throw std::runtime_error("on purpose"); });
    board->Events.OnCollect.SubscribeForever([&](Sticker& collected) {
        partner.DestroySticker();
        collected.DestroySticker();
        // The pool hands the two merged stickers out again.
        for (int i = 0; i < 3; ++i) fresh = &Drop("reef", 1);
    });
    EXPECT_TRUE(target.TryMerge(partner));
    EXPECT_EQ(engine::log::ErrorCount(), errors + 1);
    // Just the three dropped by the listener. If the merge still cleaned up its old pair after the
    // event, reused stickers would vanish here.
    EXPECT_EQ(board->Stickers().Count(), 3);
    for (Sticker* sticker : board->Stickers().GetActiveStickers())
        EXPECT_TRUE(sticker->IsInitialized() && sticker->GetNode().IsActive());
    ASSERT_TRUE(fresh);
    EXPECT_EQ(fresh->CurrentStageIndex(), 0);
}

// Stickers are pooled, so whatever a sticker went through has to be reset before it is handed out
// again. This one is destroyed while it is being dragged, turned by 70 degrees and barred from
// deletion and dragging.
TEST_F(BoardTest, AUsedStickerIsAsGoodAsNew) {
    Sticker& sticker = Pin({0, 0}, "farm", 0, 2);
    Press({0, 0});
    Frames(4);
    Move({1, 1});
    Frames(4);
    sticker.SetCanDelete(false);
    sticker.SetCanDragAndDrop(false);
    sticker.GetNode().SetRotation(70);
    sticker.DestroySticker();
    // The input must let go of a destroyed sticker at once, or the coming release would act on a
    // pooled one.
    EXPECT_FALSE(board->Input().Picked());
    Release();
    Frames(2);

    Sticker& again = Drop("bakery", 3);
    // The checks below prove something only if the pool really returned the same object.
    ASSERT_EQ(&again, &sticker);
    Frames(1);
    EXPECT_EQ(again.MainSpriteView().Position(), Vec2(0));
    EXPECT_EQ(again.MainSpriteView().Scale(), Vec2(1));
    EXPECT_EQ(again.MainPicture().GetEffect().kind, engine::Effect::Kind::None);
    EXPECT_EQ(again.GetNode().Order(), 0);
    EXPECT_NEAR(again.GetNode().Rotation(), 0, 0.01f);
    EXPECT_TRUE(again.IsCanDelete() && again.IsCanDragAndDrop());
    EXPECT_EQ(again.Body().GetOptions().kind, engine::BodyKind::Dynamic);
    EXPECT_EQ(again.Id(), "bakery_" + again.StickerInitializeData().Id);
}

TEST_F(BoardTest, TheTrashTakesWhatMayBeDeleted) {
    engine::Node& button = canvas->AddChild("Trash", engine::Place::At({0, 0}, {150, 80}, {160, 160}));
    auto& trash = button.Add<TrashZone>(board->Input());
    // The zone only reports the drop; deleting is up to the subscriber, here the test.
    trash.OnDelete.SubscribeForever([this](Sticker& sticker) { board->DeleteStickerFromMap(sticker); });
    Frames(1);
    const Vec2 place = button.WorldRect().Center();
    Record record(*board);
    Sticker& kept = Pin({0, 0}, "farm", 0);
    Sticker& thrown = Pin({1, 1}, "farm", 1);
    record.Take();

    // A sticker that may not be deleted stays on the board and raises no event, so the record
    // below holds only the second drag.
    kept.SetCanDelete(false);
    DragTo(kept, place);
    EXPECT_EQ(board->Stickers().Count(), 2);
    DragTo(thrown, place);
    EXPECT_THAT(record.Take(), ElementsAre("trash 2"));
    EXPECT_THAT(board->Stickers().GetActiveStickers(), ElementsAre(&kept));
}

// The finger ends on an equal sticker, where an ordinary release would merge the two. The
// cancelled one must leave both and bring the picture back.
TEST_F(BoardTest, ATouchThatIsCancelledDecidesNothing) {
    Pin({0, 0}, "farm", 0);
    Sticker& held = Pin({1.5f, 0}, "farm", 0);
    Press({1.5f, 0});
    Frames(2);
    Move({0, 0});
    Frames(2);
    Release(true);
    Seconds(1.2f);
    EXPECT_EQ(board->Stickers().Count(), 2);
    EXPECT_EQ(held.MainSpriteView().Position(), Vec2(0));
}

// Twelve stickers get five seconds to settle, and a thirteenth is dropped shortly before the kill.
// The test never calls Save itself, so the board has to have stored that late one on its own.
TEST_F(BoardTest, AKilledGameFindsEveryStickerWhereItLay) {
    board->SetCanSave(true);
    for (int i = 0; i < 12; ++i) Drop(i % 2 ? "farm" : "reef", i, i % 3);
    Seconds(5);
    Drop("bakery", 2, 1);
    Seconds(0.6f);
    const auto before = ActiveStickersSaver::Describe(board->Stickers().GetActiveStickers());
    Kill();

    Open();
    // Starts as true, so that the false below shows that GetSavedData really wrote it.
    bool isAnyOutOfBounds = true;
    board->Spawn(board->GetSavedData(&isAnyOutOfBounds));
    EXPECT_FALSE(isAnyOutOfBounds);
    const auto after = ActiveStickersSaver::Describe(board->Stickers().GetActiveStickers());
    ASSERT_EQ(after.ActiveStickerInfos.size(), 13u);
    // Only the twelve settled ones are compared by place; the last had just 0.6 seconds and is
    // merely counted.
    for (size_t i = 0; i < 12; ++i) {
        const auto &was = before.ActiveStickerInfos[i], &is = after.ActiveStickerInfos[i];
        EXPECT_EQ(is.EmitterId, was.EmitterId);
        EXPECT_EQ(is.StickerIndex, was.StickerIndex);
        EXPECT_EQ(is.StageIndex, was.StageIndex);
        EXPECT_NEAR(is.CustomTransform.WorldPosition.X, was.CustomTransform.WorldPosition.X, 0.02f);
        EXPECT_NEAR(is.CustomTransform.WorldPosition.Y, was.CustomTransform.WorldPosition.Y, 0.02f);
        EXPECT_NEAR(is.CustomTransform.EulerAngles.Z, was.CustomTransform.EulerAngles.Z, 1);
    }
    // A heap restored with overlaps would push itself apart, so a second later it must still lie
    // where it was put.
    Seconds(1);
    const auto later = ActiveStickersSaver::Describe(board->Stickers().GetActiveStickers());
    for (size_t i = 0; i < 12; ++i)
        EXPECT_NEAR(later.ActiveStickerInfos[i].CustomTransform.WorldPosition.X,
                    after.ActiveStickerInfos[i].CustomTransform.WorldPosition.X, 0.05f);
}

// A saved sticker may be unknown to the book as it is now, like index 500 here. It cannot be put
// on the board, but its entry must survive the next save, since a later pack may have it again.
TEST_F(BoardTest, AStickerThatItsPackLacksNowComesBackWithIt) {
    // Spawns what is stored before saving is allowed, as saving a still empty board would lose the
    // entries. Returns the number of entries stored after that.
    auto visit = [this] {
        board->Spawn(board->GetSavedData());
        board->SetCanSave(true);
        return board->GetSavedData().ActiveStickerInfos.size();
    };
    const ActiveStickersSaver saver("ActiveStickers");
    saver.SaveData({{{.EmitterId = "farm", .StickerIndex = 1}, {.EmitterId = "farm", .StickerIndex = 500}}});
    // Two entries are still stored although only one sticker could be spawned.
    EXPECT_EQ(visit(), 2u);
    EXPECT_EQ(board->Stickers().GetActiveStickers().size(), 1u);
    Kill();

    Open();
    books->GetRepository("farm").SetStickerBookComplete();
    EXPECT_EQ(visit(), 1u) << "a finished book needs no more stickers";
}

// After a restart the board is empty until the stored stickers are spawned. While SetCanSave has
// not been called in the new run, neither Save nor a pause nor the passing of time may replace the
// stored farm sticker with the reef one.
TEST_F(BoardTest, NothingIsStoredBeforeTheBoardStands) {
    board->SetCanSave(true);
    Drop("farm", 0);
    board->Save();
    Kill();

    Open();
    Drop("reef", 1);
    board->Save();
    loop->SetPaused(true);
    loop->SetPaused(false);
    Seconds(2);
    EXPECT_EQ(board->GetSavedData().ActiveStickerInfos.size(), 1u);
    EXPECT_EQ(board->GetSavedData().ActiveStickerInfos[0].EmitterId, "farm");
}

// The field names are the keys of the stored text. Renaming one would make boards that are already
// stored unreadable, so the names are checked in the text itself.
TEST_F(BoardTest, TheStoredTextKeepsItsNames) {
    Pin({1, 2}, "farm", 3, 1);
    board->SetCanSave(true);
    board->Save();
    const auto text = engine::Preferences::GetString("ActiveStickers", "");
    EXPECT_THAT(text, testing::HasSubstr("\"ActiveStickerInfos\""));
    EXPECT_THAT(text, testing::ContainsRegex("\"EmitterId\": *\"farm\""));
    EXPECT_THAT(text, testing::HasSubstr("\"WorldPosition\""));
    EXPECT_THAT(text, testing::Not(testing::HasSubstr("UniqueSavesJson")));
    // Text that cannot be parsed counts as an empty board and not as a failure.
    engine::Preferences::SetString("ActiveStickers", "plain words");
    EXPECT_THAT(board->GetSavedData().ActiveStickerInfos, IsEmpty());
}

// Stickers come six frames apart, so they pile up while others still move. After eight seconds the
// heap must be at rest, inside the side walls and above the floor.
TEST_F(BoardTest, ThePileSettlesAndLiesStill) {
    for (int i = 0; i < 45; ++i) {
        Drop(i % 2 ? "farm" : "bakery", i % 10, i % 3);
        Frames(6);
    }
    Seconds(8);
    std::vector<Vec2> places;
    for (Sticker* sticker : board->Stickers().GetActiveStickers())
        places.push_back(sticker->GetNode().WorldPosition());
    const auto area = board->Area();
    for (int i = 0; i < 60; ++i) {
        Frames(1);
        for (size_t j = 0; j < places.size(); ++j) {
            // Places are compared by index, which relies on the active stickers keeping their
            // order. They are measured against the first frame, not the previous one, so a slow
            // creep adds up and fails as well.
            const Vec2 now = board->Stickers().GetActiveStickers()[j]->GetNode().WorldPosition();
            ASSERT_LT(glm::distance(now, places[j]), 0.002f) << j;
            ASSERT_TRUE(now.x > area.min.x && now.x < area.max.x && now.y > area.min.y);
        }
    }
}

TEST_F(BoardTest, AFullBoardSaysSo) {
    EXPECT_TRUE(board->CanEmitInformer().CanEmit());
    // The limit of 150 only ends the loop if the board never reports that it is full; the check
    // below wants fewer than 100.
    while (board->Stickers().Count() < 150 && !board->CanEmitInformer().IsNoSpace()) {
        Drop("farm", board->Stickers().Count() % 12, 2);
        Seconds(0.4f);
    }
    EXPECT_LT(board->Stickers().Count(), 100);
    EXPECT_FALSE(board->CanEmitInformer().CanEmit());
    // A heap in motion is not judged full: stickers thrown upwards may yet make room.
    for (Sticker* sticker : board->Stickers().GetActiveStickers()) sticker->Body().SetVelocity({0, 3});
    EXPECT_FALSE(board->CanEmitInformer().IsNoSpace());
}

// An icon near the upper right corner has a collider on which stickers could come to rest. The
// board must report no space in time, so that over a hundred taps at most one sticker ends with
// its middle above the area.
TEST_F(BoardTest, ABoardIsFullThoughNothingLiesOnItsIcons) {
    const engine::Box area = board->Area();
    engine::Node& icon = canvas->AddChild("Icon", engine::Place::Center({0, 0}, {158, 160}));
    icon.SetWorldPosition(area.max - Vec2(0.5f, 1));
    icon.Add<IconUICapsuleCollider>(1.5f, 30.0f, 1 / 6.0f);
    for (int tap = 0; tap < 100; ++tap) {
        if (!board->CanEmitInformer().IsNoSpace()) Drop("farm", tap % 12, 2);
        Seconds(0.5f);
    }
    const auto& stickers = board->Stickers().GetActiveStickers();
    auto isAbove = [&](const Sticker* sticker) { return sticker->Body().Bounds().Center().y > area.max.y; };
    EXPECT_GT(stickers.size(), 20u);
    EXPECT_LE(std::ranges::count_if(stickers, isAbove), 1);
}

// The board is filled to 63 percent and one more sticker is made to rest above the area on a
// shelf. It must be thrown in again from above, without the heap's stickers being scaled down for
// it.
TEST_F(BoardTest, OneStickerThatRestsTooHighFallsAgainAndTheHeapKeepsItsSize) {
    for (int i = 0; board->CoveredPart() < 0.63f; ++i) {
        Drop("farm", i % 12, 2);
        Seconds(0.4f);
    }
    Seconds(4);
    const float top = board->Area().max.y;
    Sticker& stuck = Drop("farm", 0);
    engine::Node& shelf = board->GetNode().AddChild("Shelf");
    shelf.SetPosition({0, top + 0.2f});
    shelf.Add<engine::Body>(engine::Body::Options{.kind = engine::BodyKind::Static,
                                                  .shape = engine::Shape::Rectangle({2, 0.2f}),
                                                  .group = Groups::Walls});
    // The sticker's lower edge starts at top + 0.4, a little over the shelf whose middle is at top
    // + 0.2, so it lands there and cannot reach the heap.
    stuck.GetNode().SetWorldPosition({0, top + 0.4f + stuck.TargetWorldSize() / 2});
    // Only a new throw can bring it above the visible world, since the shelf holds it well below.
    const auto isThrownIn = [&] { return stuck.GetNode().WorldPosition().y > engine::View::World().max.y; };
    for (int i = 0; i < 300 && !isThrownIn(); ++i) Frames(1);
    ASSERT_TRUE(isThrownIn());
    // With the shelf gone, nothing keeps the sticker from falling into the heap.
    shelf.Destroy();
    Seconds(5);
    for (const Sticker* sticker : board->Stickers().GetActiveStickers()) {
        EXPECT_LT(sticker->Body().Bounds().Center().y, top);
        EXPECT_EQ(sticker->GetNode().Scale(), Vec2(1));
    }
}

TEST_F(BoardTest, ALandingPlaceIsKeptFreeForAFlight) {
    Sticker& flying = Drop("farm", 0);
    int landed = 0;
    board->Animations().FlyToTop(flying, {0, 0}, {1, 3}, [&] { ++landed; });
    Frames(5);
    std::vector<engine::Body*> found;
    EXPECT_EQ(engine::Physics::OverlapPoint({1, 3}, engine::Physics::Everything, found), 1);
    EXPECT_EQ(engine::Physics::OverlapPoint(flying.GetNode().WorldPosition(), 1, found), 0);
    Seconds(1);
    EXPECT_EQ(landed, 1);
    EXPECT_EQ(flying.GetNode().Order(), 0);

    Sticker& gone = Drop("farm", 1);
    board->Animations().FlyToTop(gone, {0, 0}, {-1, 3});
    Frames(5);
    gone.DestroySticker();
    Frames(2);
    EXPECT_EQ(engine::Physics::OverlapPoint({-1, 3}, engine::Physics::Everything, found), 0);
    // The destroyed sticker goes back to the pool, so its body has to collide again for the next
    // use.
    EXPECT_TRUE(gone.Body().Collides());
}

// Bodies do not collide while two stickers change places. If one is destroyed halfway, the other
// must still arrive, near x = 1, and get its dynamic, colliding body back.
TEST_F(BoardTest, SwappedStickersKeepTheirBodiesWhateverHappens) {
    Sticker& first = Pin({-1, 0}, "farm", 0);
    Sticker& second = Pin({1, 0}, "farm", 1);
    board->Animations().SwapStickers(first, second);
    Frames(10);
    EXPECT_FALSE(first.Body().Collides());
    second.DestroySticker();
    Seconds(0.6f);
    EXPECT_TRUE(first.Body().Collides());
    EXPECT_EQ(first.Body().GetOptions().kind, engine::BodyKind::Dynamic);
    EXPECT_GT(first.GetNode().WorldPosition().x, 0.9f);
}

class SwapTest : public BoardTest {
  protected:
    // The configuration text handed to the fixture switches swapping on for these tests.
    SwapTest() : BoardTest(R"({"IsSwapEnabled": "true"})") {}
};

// The two stickers differ, so a drop cannot merge them. Dropped 0.1 from the other's middle, the
// first swaps places with it; the other trembles beforehand to announce it and must stop as soon
// as the finger is lifted.
TEST_F(SwapTest, ADropInTheMiddleOfAnotherSwapsTheTwo) {
    Sticker& first = Pin({-1, 0}, "farm", 0);
    Sticker& second = Pin({1, 0}, "farm", 1);
    Press({-1, 0});
    Frames(2);
    Move({0.9f, 0});
    Frames(5);
    EXPECT_NE(second.MainSpriteView().Position(), Vec2(0));  // it trembles
    Release();
    Frames(1);
    EXPECT_EQ(second.MainSpriteView().Position(), Vec2(0));
    Seconds(0.5f);
    EXPECT_GT(first.GetNode().WorldPosition().x, 0.9f);
    EXPECT_LT(second.GetNode().WorldPosition().x, -0.9f);

    Sticker& third = Pin({0, 2}, "farm", 2);
    // Half a unit off the middle is too far for a swap, so the third sticker returns to where it
    // was.
    DragTo(third, first.GetNode().WorldPosition() + Vec2(0.5f, 0));
    Seconds(0.6f);
    EXPECT_LT(glm::distance(third.GetNode().WorldPosition(), {0, 2}), 0.01f);
}

// Five stickers lie at heights from -3 to 1. After being taken off and respawned they must be
// active and, six frames on, still above 4: they fall in anew and do not reappear in place.
TEST_F(BoardTest, AfterATurnOfTheScreenStickersComeBackFromAbove) {
    for (int i = 0; i < 5; ++i) Pin({0, float(i) - 3}, "farm", i).SetPhysicsActiveState(true);
    board->DeactivateAllActiveStickers();
    Frames(3);
    board->RespawnActiveStickers();
    Frames(6);
    for (Sticker* sticker : board->Stickers().GetActiveStickers()) {
        EXPECT_TRUE(sticker->GetNode().IsActive());
        EXPECT_GT(sticker->GetNode().WorldPosition().y, 4);
    }
}

// The pair comes in the order in which the stickers joined the board. One of the two has to be
// draggable, whichever it is; if neither is, there is no pair to offer.
TEST_F(BoardTest, PairsAreFoundInTheOrderOfTheBoard) {
    auto& stickers = board->Stickers();
    Sticker& first = Pin({0, 0}, "farm", 0);
    EXPECT_FALSE(stickers.TryFindMerge().first);
    Sticker& second = Pin({1, 1}, "farm", 0);
    second.SetCanDragAndDrop(false);
    EXPECT_EQ(stickers.TryFindMerge(), std::pair(&first, &second));
    first.SetCanDragAndDrop(false);
    EXPECT_FALSE(stickers.TryFindMerge().first);

    EXPECT_THAT(stickers.GetStickers("farm"), ElementsAre(&first, &second));
    EXPECT_THAT(stickers.GetStickers("reef"), IsEmpty());
    EXPECT_THAT(stickers.GetStickers(StickerPlusOneStage), IsEmpty());
    // Stage 9 is asked for, yet the sticker ends at stage 3. Stickers with this extra are found
    // under a name of their own.
    Sticker& longer = Drop("farm", 2, 9, "+OneStage");
    EXPECT_EQ(longer.CurrentStageIndex(), 3);
    EXPECT_THAT(stickers.GetStickers(StickerPlusOneStage), ElementsAre(&longer));
}

// Effects are pooled: repeating them must not create nodes, and finished ones must be inactive.
TEST_F(BoardTest, EffectsComeBackToTheirPools) {
    engine::Node& effects = board->Effects().GetNode();
    auto activeEffects = [&] {
        int active = 0;
        for (size_t i = 0; i < effects.ChildCount(); ++i) active += effects.Child(i).IsActive();
        return active;
    };
    Sticker& sticker = Pin({0, 0}, "farm", 0);
    // Counted before the first effect, so even the first round has to manage with the nodes that
    // are already there.
    const size_t made = effects.ChildCount();
    for (int i = 0; i < 4; ++i) {
        board->Effects().SpawnNewMergeEffect({0, 0}, sticker.MainPicture());
        board->Effects().SpawnFullMergeEffect({0, 0}, sticker.MainPicture());
        // The two calls together switch on three effect nodes.
        EXPECT_EQ(activeEffects(), 3);
        Seconds(1.5f);
        EXPECT_EQ(activeEffects(), 0);
    }
    EXPECT_EQ(effects.ChildCount(), made);

    board->Effects().ShowSplashEffect(sticker.MainPicture());
    Frames(2);
    // A splash runs on a sticker's picture, so it has to end within a frame of that sticker's
    // destruction.
    sticker.DestroySticker();
    Frames(1);
    EXPECT_EQ(activeEffects(), 0);

    Sticker& finished = Pin({0, 0}, "farm", 1, 2);
    EffectsPool::AddSplash(finished.MainPicture());
    // Adding a splash to a picture that has one changes nothing; a reused sticker would otherwise
    // gather them.
    EffectsPool::AddSplash(finished.MainPicture());
    EXPECT_EQ(finished.MainSpriteView().ChildCount(), 1u);
}

// The flying picture and the gleam hang under different parents, the animations and the effects,
// so their order on the screen does not follow from the tree and is checked for itself.
TEST_F(BoardTest, AGleamRunsOverTheStickerThatFliesToItsBook) {
    engine::Node& book = engine::Stage::Scene().AddChild("Book");
    board->Animations().FlySticker(Pin({0, 0}, "farm", 1, 2), book, book, {});
    const engine::Node& sticker = *board->Animations().GetNode().Find("FlySticker");
    const engine::Node& gleam = board->Effects().GetNode().GetInChildren<SplashEffect>()->GetNode();
    EXPECT_TRUE(gleam.IsActive());
    EXPECT_TRUE(engine::IsDrawnAbove(gleam, sticker));
}

TEST_F(BoardTest, ATapIsShortAndStaysInPlace) {
    int taps = 0;
    board->GetNode().Add<ClickInput>().OnClick.SubscribeForever([&](Sticker&) { ++taps; });
    Pin({0, 0}, "farm", 0);
    // Frames held, place of release and expected taps. Twelve frames still make a tap, 24 are too
    // long, and a release 0.4 away is a drag however short it was.
    const struct {
        int frames;
        Vec2 release;
        int taps;
    } cases[] = {{3, {0, 0}, 1}, {12, {0, 0}, 1}, {24, {0, 0}, 0}, {3, {0.4f, 0}, 0}};
    for (const auto& each : cases) {
        taps = 0;
        Press({0, 0});
        Frames(each.frames);
        Move(each.release);
        Release();
        Seconds(1.2f);
        EXPECT_EQ(taps, each.taps) << each.frames;
    }
}

// An unknown book, an index beyond the book and an unknown extra each yield no sticker and no
// spawn event. The emitter's event comes for these three attempts all the same, but not for
// SpawnCustomSticker.
TEST_F(BoardTest, WhatDoesNotExistIsNotMade) {
    int spawned = 0, fromEmitter = 0;
    board->Events.StickerSpawn.SubscribeForever([&] { ++spawned; });
    board->Events.OnStickerSpawnFromEmitter.SubscribeForever([&] { ++fromEmitter; });
    EXPECT_FALSE(board->SpawnElementFromEmitter("nowhere", 0, "", 0));
    EXPECT_FALSE(board->SpawnElementFromEmitter("farm", 99, "", 0));
    EXPECT_FALSE(board->SpawnElementFromEmitter("farm", 0, "delivery", 0));
    EXPECT_FALSE(board->SpawnCustomSticker(0, 0, {0, 0}));
    EXPECT_EQ(spawned, 0);
    EXPECT_EQ(fromEmitter, 3);
}

TEST_F(BoardTest, ALuckyHintGoesWithItsSticker) {
    Sticker &merged = Pin({-1, 0}, "farm", 0, 1), &other = Pin({1, 0}, "farm", 0, 1);
    engine::Ref<LuckyHint> first = LuckyHint::Create(*canvas, "Lucky!", other);
    engine::Ref<LuckyHint> second = LuckyHint::Create(*canvas, "Wow!", merged);
    Seconds(1);
    Show("lucky-hint");
    EXPECT_NEAR(first->GetNode().WorldPosition().x, other.MainSpriteView().WorldPosition().x, 0.01f);
    // The sticker called merged stays and the other goes, so only the hint on the other vanishes
    // at once. The second is still there after the merge and gone two seconds later.
    merged.TryMerge(other);
    EXPECT_FALSE(first);
    EXPECT_TRUE(second);
    Seconds(2);
    EXPECT_FALSE(second);

    // Stage 1 has a chance of 100 and always gets a text. Stage 2 has a chance of 0, stage 3 has
    // no texts and stage 0 has no entry, so none of them may ever get one. The choice is random,
    // hence the 200 rounds.
    LuckyHintConfig config{.LuckyHintDatas = {{1, 100, {"a", "b"}}, {2, 0, {"c"}}, {3, 100, {}}}};
    for (int i = 0; i < 200; ++i) {
        EXPECT_TRUE(config.GetTemplate(1));
        for (int stage : {0, 2, 3}) EXPECT_FALSE(config.GetTemplate(stage)) << stage;
    }
}

TEST_F(BoardTest, StickersBounceOffSideIcons) {
    std::vector<engine::Body*> found;
    for (float side : {-1.0f, 1.0f}) {
        engine::Node& icon = canvas->AddChild("Icon", engine::Place::Center({side * 300, 0}, {200, 100}));
        icon.Add<IconUICapsuleCollider>();
        // The icon is 200 wide, so 150 from its middle is already 50 beyond its outer edge. The
        // collider has to reach out there, leaving no gap for a sticker to slip into, but must not
        // cover the icon's inner side.
        engine::Vec2 middle = icon.WorldPosition(), outside = icon.ToWorld({side * 150, 40});
        EXPECT_EQ(engine::Physics::OverlapPoint(outside, Groups::Walls, found), 1) << side;
        EXPECT_EQ(engine::Physics::OverlapPoint(middle - Vec2(side * 0.3f, 0), Groups::Walls, found), 0);
        icon.Destroy();
    }
    // While this object lives the game is in the other state, where icons get no collider.
    const test::InState fruitGame(frame::StateName::fallStickerMerge);
    EXPECT_FALSE(canvas->AddChild("Icon").Add<IconUICapsuleCollider>().TryCreateCollider());
}

}  // namespace board
