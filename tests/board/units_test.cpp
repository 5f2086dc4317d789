/*
 * Plays 10000 random steps on a real board and weighs the stickers as it goes. Spawning draws from
 * the pool, merging turns two stickers into a higher stage or a collected one, and deleting must
 * give the units back. The seed is fixed, so a failure can be repeated.
 */
#include "board/emitters/emit_calculator.h"
#include "board/world.h"

namespace board {

/// Whatever a player does, the pool, the board and the collected stickers together always hold 8 units for
/// each sticker.
TEST_F(BoardTest, NoUnitIsEverLostOrMadeTwice) {
    const std::string book = "farm";
    books->GetRepository(book).SetStickerBookOpened();
    engine::Random random(7);
    auto calculator = [&] {
        return std::make_unique<EmitCalculator>(CoreDeliveryEmitCalculator, *books, board->Stickers());
    };
    auto pool = calculator();
    auto check = [&] {
        const UnitPool left = pool->GeneratePool(book);
        for (int i = 0; i < books->GetStickersCount(book); ++i) {
            int units = left.Count(i);
            for (const Sticker* sticker : board->Stickers().GetStickers(book))
                if (sticker->StickerIndex() == i) units += 1 << sticker->CurrentStageIndex();
            ASSERT_EQ(units, books->GetRepository(book).IsStickerOpened(i) ? 0 : 8) << i;
        }
    };

    int emitted = 0, merged = 0;
    for (int step = 0; step < 10000; ++step) {
        const auto stickers = board->Stickers().GetActiveStickers();
        const int act = random.Range(0, 1000);
        // With 60 stickers on the board these steps fall through to merging, which keeps the heap
        // from growing without end.
        if (act < 550 && stickers.size() < 60) {
            if (auto next = pool->CalculateEmitIdData(book))
                emitted += board->SpawnElementFromEmitter(book, next->IndexInPool, next->TemplateId,
                                                          next->StageIndex) != nullptr;
        } else if (act < 850) {
            auto [first, second] = board->Stickers().TryFindMerge();
            if (first) merged += first->TryMerge(*second);
        } else if (act < 995 && !stickers.empty()) {
            board->DeleteStickerFromMap(*random.Pick(stickers));
        } else if (act >= 995) {
            board->SetCanSave(true);
            board->Save();
            engine::Stage::Load("Board");
            Frames(1);
            board->Spawn(board->GetSavedData());
            // The old calculator was made for the stickers of the board that has just been
            // replaced.
            pool = calculator();
        }
        if (step % 20 == 0) check();
        // A failed ASSERT inside check leaves the lambda and not the test, so the test has to stop
        // here itself.
        if (HasFatalFailure()) return;
        // A new game once everything is collected.
        if (step % 2500 == 0)
            books->GetRepository(book).ClearAll(), books->GetRepository(book).SetStickerBookOpened();
    }
    check();
    // Without these bounds the balance would also hold for a run in which hardly anything
    // happened.
    EXPECT_GT(emitted, 500);
    EXPECT_GT(merged, 300);
}

}  // namespace board
