/*
 * Tests how the progress of a sticker book is kept in engine::Preferences, under keys that begin
 * with the book's id. Many checks build a second repository for the same id, so that they see what
 * was stored and not what the first object remembers. The last tests go on to what rests on this
 * progress: the count of finished books, the play statistics and the start inside the first book.
 */
#include <gmock/gmock.h>

#include "content/catalogue/first_sticker_book_start.h"
#include "content/catalogue/sticker_book_repository.h"
#include "engine/preferences.h"
#include "frame/constants.h"

namespace content {
namespace {

using engine::Preferences::GetInt;
using engine::Preferences::SetInt;

class Progress : public testing::Test {
  protected:
    // Most tests use the id "farm" and expect it untouched, so none may see what an earlier one
    // stored.
    Progress() { engine::Preferences::Close(); }
};

TEST_F(Progress, StickersAreOpenedAndPasted) {
    StickerBookRepository book("farm");
    // A book whose count was never set has one sticker, not zero.
    EXPECT_EQ(book.StickersCount(), 1);
    EXPECT_FALSE(book.HasUnpastedStickers());
    book.SetStickersCount(12);
    book.SetStickersCount(10);
    EXPECT_EQ(book.StickersCount(), 10) << "it was revised";

    // Opened out of order on purpose: the highest opened index stays 4 after sticker 2 is opened,
    // while the number of opened stickers is two.
    book.SetStickerOpened(4);
    book.SetStickerOpened(2);
    book.SetStickerPasted(2);
    StickerBookRepository again("farm");
    EXPECT_EQ(again.OpenedStickersCount(), 2);
    EXPECT_EQ(again.PastedStickersCount(), 1);
    EXPECT_TRUE(again.HasUnpastedStickers());
    EXPECT_TRUE(again.IsStickerOpened(4));
    EXPECT_FALSE(again.IsStickerOpened(3));
    EXPECT_EQ(GetInt("farm_MaxOpenedIndex"), 4);
    EXPECT_EQ(GetInt("farm_MaxPastedIndex"), 2);
}

TEST_F(Progress, OlderAndRestoredProgressIsBroughtUpToDate) {
    // Started before the highest indexes were stored: the counts are taken.
    SetInt("old_Stickers_Count_", 10);
    SetInt("old_StickerBook_Opened", 1);
    // Three stickers are open, so the stored index becomes 3 - 1 = 2 although the highest one is
    // 5. Nothing is pasted, which gives 0 - 1 = -1.
    for (int i : {0, 1, 5}) SetInt("old_Sticker_Opened_" + std::to_string(i), 1);
    StickerBookRepository old("old");
    EXPECT_EQ(GetInt("old_MaxOpenedIndex"), 2);
    EXPECT_EQ(GetInt("old_MaxPastedIndex"), -1);
    EXPECT_EQ(old.OpenedStickersCount(), 3);

    // Restored from the cloud: only the highest indexes are there.
    SetInt("cloud_Stickers_Count_", 10);
    // Indexes start at zero: a highest index of 3 stands for stickers 0 to 3, four opened ones,
    // and 1 stands for two pasted ones.
    SetInt("cloud_MaxOpenedIndex", 3);
    SetInt("cloud_MaxPastedIndex", 1);
    StickerBookRepository cloud("cloud");
    EXPECT_EQ(cloud.OpenedStickersCount(), 4);
    EXPECT_EQ(cloud.PastedStickersCount(), 2);
}

TEST_F(Progress, WhatARevisedBookHasNoMoreIsNeitherGivenNorKept) {
    StickerBookRepository book("farm");
    book.SetStickersCount(12);
    // Index 10 is valid among 12 stickers but lies outside the book once it has only 8.
    book.SetStickerOpened(10);
    book.SetStickersCount(8);
    EXPECT_EQ(StickerBookRepository("farm").OpenedStickersCount(), 0);
    // Clearing has to reach sticker 10 too, although the count is 8 by now. Otherwise it would be
    // open again as soon as the book grows back to 12.
    book.ClearAll();
    book.SetStickersCount(12);
    EXPECT_EQ(StickerBookRepository("farm").OpenedStickersCount(), 0);
}

TEST_F(Progress, AClearedBookWasNeverStarted) {
    StickerBookRepository book("farm");
    book.SetStickersCount(10);
    book.SetStickerBookOpened();
    for (int i = 0; i < 10; ++i) book.SetStickerOpened(i), book.SetStickerPasted(i);
    book.SetStickerBookComplete();
    // Taken before ClearAll and given to another repository below, so the snapshot must hold the
    // whole state by itself.
    const auto before = book.Progress();
    book.ClearAll();

    StickerBookRepository again("farm");
    EXPECT_FALSE(again.IsStickerBookOpened());
    EXPECT_FALSE(again.IsStickerBookComplete());
    EXPECT_EQ(again.OpenedStickersCount(), 0);
    EXPECT_EQ(again.PastedStickersCount(), 0);

    again.SetProgress(before);
    EXPECT_TRUE(again.IsStickerBookComplete());
    EXPECT_EQ(again.PastedStickersCount(), 10) << "what was put aside";
}

TEST_F(Progress, FinishedBooksAreCountedUnlessSilent) {
    int reported = 0;
    auto connection =
        frame::Constants::OnLevelsCompleteCount().Subscribe([&](int count) { reported = count; });
    StickerBookRepository("a").SetStickerBookComplete();
    StickerBookRepository("b").SetStickerBookComplete();
    StickerBookRepository silent("c");
    // The silent way also marks the book as opened, but it neither raises the global count nor
    // tells the subscriber: both stay at 2.
    silent.SilentSetStickerBookComplete();
    EXPECT_TRUE(silent.IsStickerBookOpened());
    EXPECT_EQ(frame::Constants::ActualNumberOfLevelsComplete(), 2);
    EXPECT_EQ(reported, 2);
}

TEST_F(Progress, StatisticsAreStoredInWholeSeconds) {
    StickerBookAnalyticRepository farm("farm");
    // The fraction is cut off, not rounded: 2.9 comes back as 2.
    farm.SecondsInMerge = 2.9f;
    farm.IncreaseDealCount(3);
    // Changes stay in the object until Save, so a second repository still reads zero deals here.
    EXPECT_EQ(StickerBookAnalyticRepository("farm").DealCount, 0);
    farm.Save();
    StickerBookAnalyticRepository again("farm");
    EXPECT_EQ(again.SecondsInMerge, 2);
    EXPECT_EQ(again.DealCount, 3);
}

TEST_F(Progress, ANewPlayerBeginsInsideTheFirstBook) {
    StickerBookRepository book("farm");
    book.SetStickersCount(8);
    FirstStickerBookStart start;
    FirstStickerBookStart::OpenFirstBook(book, 2);
    // The first call has opened the book, so this one changes nothing and two stickers stay pasted
    // instead of five.
    FirstStickerBookStart::OpenFirstBook(book, 5);
    EXPECT_TRUE(book.IsStickerBookOpened());
    EXPECT_EQ(book.PastedStickersCount(), 2) << "only a book that was not open yet";

    EXPECT_TRUE(start.CanEnter(book, true, 3));
    EXPECT_FALSE(start.CanEnter(book, false, 3));
    EXPECT_FALSE(start.CanEnter(book, true, 0));
    // Opens the three stickers after the two pasted ones without pasting them: five opened, two
    // pasted.
    FirstStickerBookStart::OpenNextStickers(book, 3);
    EXPECT_EQ(book.OpenedStickersCount(), 5);
    EXPECT_EQ(book.PastedStickersCount(), 2);

    SetInt(FirstStickerBookStart::IsFirstGameStartKey, 0);
    EXPECT_FALSE(start.CanEnter(book, true, 3));
    // From here each refusal must have a single cause, so the previous one is undone first: the
    // first-start key is set back before the flow is completed, and the completed flow is reset
    // before a level is counted.
    SetInt(FirstStickerBookStart::IsFirstGameStartKey, 1);
    start.Complete();
    EXPECT_FALSE(start.CanEnter(book, true, 3));
    SetInt(FirstStickerBookStart::FlowCompletedKey, 0);
    frame::Constants::IncrementActualNumberOfLevelsComplete();
    EXPECT_FALSE(start.CanEnter(book, true, 3));
}

}  // namespace
}  // namespace content
