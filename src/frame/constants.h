#pragma once

#include <functional>

#include "engine/signal.h"
#include "frame/game_states.h"
#include "frame/saved.h"

namespace frame {

/// The numbers are stored.
enum class LevelTypes { Merge, StickerBook, Delivery_Merge, Delivery_StickerBook, LiveOps };

/// The few values that the whole game shares.
namespace Constants {

constexpr float EventComingSoonPopUpGap = 1500;
constexpr float EventStartPopUpGap = 1300;
constexpr float ShowBattlePassIfEnterFromCoreGap = 600;
constexpr float TABLETS_PIXEL_BANNER_OFFSET = 50;
constexpr char MergedStickersCountKey[] = "MergedStickersCount";
constexpr char PastedStickersCountKey[] = "PastedStickersCount";
constexpr char MoveToTrashStickersCountKey[] = "MoveToTrashStickersCount";
constexpr char MergeLevelsCompleteCountKey[] = "MergeLevelsCompleteCount";
constexpr char StickerBookLevelsCompleteCountKey[] = "StickerBookLevelsCompleteCount";
constexpr char CustomEmitterId[] = "custom_emitter";
constexpr char BATTLE_PASS_SAVES_PREFIX[] = "battle_pass_saves_";
/// Obscures cached configuration documents; changing it makes the cached ones unreadable.
constexpr char SMILE_FACE[] = "wide_grin_0f_a_happy_sticker_by_moon_7";
static_assert(sizeof SMILE_FACE == 39);

/// The book and the kind of level played last.
inline const Saved<std::string> LastActiveStickerBookId("LastActiveStickerBookId");
inline const Saved<LevelTypes> LastActiveLevelType("LastActiveLevelType");
/// The game was started for testers: see platform.json.
inline bool IsDebug = false;
/// Somebody has opened the testers' tools on this device.
inline const Saved<bool> IsDebugEverActivated("isDebugEverActivated");

/// Books completed so far.
int ActualNumberOfLevelsComplete();
void IncrementActualNumberOfLevelsComplete();
/// Raised with the new count, which is already stored; analytics listen.
engine::Signal<int>& OnLevelsCompleteCount();
int PastedStickersCount();
void IncrementPastedStickersCount();

inline StateName CurrentGameState() {
    return GameStateMachine::Instance().Entered();
}
inline int ActiveLiveOpsMissionAttempt = 1;

/// The level of the player's profile, which fills this in; 0 until then.
inline std::function<int()> PlayerLevel = [] { return 0; };

}  // namespace Constants

}  // namespace frame
