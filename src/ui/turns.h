#pragma once

#include <functional>
#include <string>

#include "engine/node.h"
#include "engine/routine.h"

/// Windows that open by themselves take turns: each waits until nothing lies over the scene. Whoever comes to
/// a board meets one of them on each visit. What cannot wait for a later one goes first, then what is on
/// offer, then an event that greets its player; all others stay for the next visit.
namespace ui {

/// Opens in its turn and counts for nothing: for what answers the player. The owner must still be there by
/// then; the action may find that nothing is to be shown any more.
engine::RoutineHandle ShowInTurn(engine::Component& owner, std::function<void()> show);
/// What cannot wait, such as the rules of this board.
engine::RoutineHandle ShowFirst(engine::Component& owner, std::function<void()> show);
/// Whether such a thing waits: nothing else may open by itself then.
bool IsAnythingUrgent();
/// For who has just come. What can wait for as long as `canWait` says stays for the next visit once he plays.
engine::RoutineHandle GreetInTurn(engine::Component& owner, std::function<bool()> canWait,
                                  std::function<void()> show);
/// An offer. It waits for as long as it takes; `tryShow` answers whether a window has opened. One that still
/// waits under that name is not asked for twice.
void OfferInTurn(const std::string& name, std::function<bool()> tryShow);

/// An offer that follows an interruption of play, such as an ad: it only waits until nothing lies over the
/// scene.
void OfferInBreak(const std::string& name, std::function<bool()> tryShow);

/// While a lesson locks the screen nothing opens by itself either: the lessons fill this in.
extern std::function<bool()> IsLessonLocking;
/// Whether rewards fly or wait to be opened: nothing opens over them. The reward pop-up fills this in.
inline std::function<bool()> AreRewardsShown = [] { return false; };

/// The player has come to a board.
void BeginVisit(engine::Component& board);
bool IsOnBoard();
/// As if the player went and came back.
void BeginVisit();
/// Something else has spoken to the player: the others wait for the next visit.
void EndTurns();

}  // namespace ui
