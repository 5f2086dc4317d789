/*
 * Runs a real board through restarts and unusual options: books that are missing or gone, kinds
 * with their own merge, stickers that join late and a rising floor. Options are read when the
 * stage builds a board, so a test changes them and then calls Kill and Open. Saved data outlives
 * that restart; references to stickers do not.
 */
#include "board/world.h"

namespace board {

using testing::ElementsAre;

namespace {

const StickerKind Bat{
    .Name = "Bat", .IsCustom = true, .MergeRule = [](const Sticker&, const Sticker&) { return false; }};
const StickerKind Piñata{
    .Name = "Piñata",
    .IsCustom = true,
    .MergeRule = [](const Sticker&, const Sticker& other) { return &other.Kind() == &Bat; },
    .Merge =
        [](Sticker& piñata, Sticker& bat) {
            bat.UseUp();
            piñata.UseUp();
        }};

/// Makes bats and piñatas, and remembers which merges it was told of.
class Party : public ICustomEmitter {
  public:
    const StickerKind* GetKind(int index) override { return index == 0 ? &Bat : &Piñata; }
    const content::StickerInitializeData* GetStickerInitializeData(int) override { return &data; }
    void TrySpawnWhileSideMerge(const MergedSticker& merged) override {
        merges.push_back(merged.stickerBookId + std::to_string(merged.stageIndex));
    }
    content::StickerInitializeData data;
    std::vector<std::string> merges;
};

}  // namespace

TEST_F(BoardTest, StickersOfABookThatIsNotAtHandWaitForIt) {
    Pin({1, 2}, "farm", 3, 1);
    Pin({-1, 2}, "reef", 2);
    board->SetCanSave(true);
    board->Save();
    Kill();

    Open();
    books->Unload("reef");
    board->Spawn(board->GetSavedData());
    // Farm's sticker is back and reef's is set aside. The next Save has to write both, which gives
    // 2 + 1 = 3 after the last start.
    EXPECT_EQ(board->Stickers().Count(), 1);
    board->SetCanSave(true);
    Pin({0, 0}, "farm", 1);
    board->Save();
    Kill();

    Open();
    board->Spawn(board->GetSavedData());
    EXPECT_EQ(board->Stickers().Count(), 3);
    books->Forget("reef");
    EXPECT_EQ(board->GetSavedData().ActiveStickerInfos.size(), 2u) << "a book that is gone takes them along";
}

TEST_F(BoardTest, AKindMayMergeInItsOwnWay) {
    Party party;
    party.data = *books->GetStickerInitializeData("farm", 0);
    options.customEmitter = &party;
    Kill();
    Open();
    Sticker& bat = *board->SpawnCustomSticker(0, 0, {});
    Sticker& piñata = *board->SpawnCustomSticker(1, 0, {});
    Sticker& cow = Drop("farm", 0);
    // The sticker whose TryMerge is called brings the rule, so this pair fails from the bat's side
    // and succeeds from the piñata's.
    EXPECT_FALSE(bat.TryMerge(piñata));
    EXPECT_FALSE(piñata.TryMerge(cow));
    EXPECT_TRUE(piñata.TryMerge(bat));
    EXPECT_THAT(board->Stickers().GetActiveStickers(), ElementsAre(&cow));
    // A kind's own Merge is not reported to the emitter. The two cows of stage 0 below are, as
    // farm at stage 1.
    EXPECT_TRUE(party.merges.empty());

    board->Events.OnMerge.SubscribeForever([&](Sticker& merged) { merged.DestroySticker(); });
    EXPECT_TRUE(cow.TryMerge(Drop("farm", 0)));
    EXPECT_THAT(party.merges, ElementsAre("farm1"))
        << "a merge counts, whatever listeners do with the sticker";
    // The board was given a pointer to party, a local that the fixture outlives, so the board has
    // to go first.
    Kill();
}

TEST_F(BoardTest, AStickerInTheHandJoinsTheBoardWhenItIsDropped) {
    options.isRegisteredAtOnce = false;
    options.place = [](Sticker& sticker) { sticker.GetNode().SetWorldPosition({0, 3}); };
    Kill();
    Open();
    Sticker& held = Drop("farm", 0);
    EXPECT_EQ(held.GetNode().WorldPosition(), engine::Vec2(0, 3));
    EXPECT_EQ(board->Stickers().Count(), 0);
    board->Register(held);
    board->Register(held);
    EXPECT_EQ(board->Stickers().Count(), 1);
    Sticker& thrownAway = Drop("farm", 1);
    thrownAway.DestroySticker();
    // The second call must not return the sticker to the pool again, or both drops below could get
    // the same object.
    thrownAway.DestroySticker();
    EXPECT_NE(&Drop("farm", 2), &Drop("farm", 2)) << "the pool has every sticker once";
}

TEST_F(BoardTest, TheHeapGoesUpWithItsFloor) {
    Sticker& sticker = Drop("farm", 0);
    Seconds(3);
    const float lay = sticker.GetNode().WorldPosition().y;
    // No frame runs before the check, so the heap has to move at once.
    board->RaiseFloor(0.5f);
    EXPECT_NEAR(sticker.GetNode().WorldPosition().y, lay + 0.5f, 1e-3f);
}

}  // namespace board
