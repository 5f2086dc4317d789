#pragma once

#include <functional>
#include <string>

namespace board {

class Board;
struct StickerKind;

/// The piñata pays its chest when it is hit with the bat. Neither can be thrown away.
extern const StickerKind PinataKeySticker, OpenableChestSticker;
/// A chest that counts how often it was tapped.
extern const StickerKind ChestSticker;

/// What the piñata needs from the daily tasks, which fill this in at start-up.
struct DailyTasksLinks {
    /// The chest of the event that runs now; empty: none runs.
    static inline std::function<std::string()> ActiveChestId = [] { return ""; };
    static inline std::function<void()> ShowInfo = [] {};
};

/// After a board was restored: takes away the bats for which there will be no piñata.
void CleanUpSurplusBats(Board& board);

}  // namespace board
