#pragma once

#include <functional>
#include <string>

#include "engine/node.h"
#include "engine/routine.h"

/// Windows that open by themselves take turns: each waits until nothing lies over the scene. A player sees
/// one of them on each visit to a board. A window that can't wait for a later visit goes first, then an
/// offer, then an event that greets its player. All others stay for the next visit.
namespace ui {

/// For a window that answers something the player did: it waits only until nothing lies over the scene, and
/// does not use up the visit's turn. It is dropped when the owner is disabled before. `show` may decide to
/// show nothing.
engine::RoutineHandle ShowInTurn(engine::Component& owner, std::function<void()> show);
/// For a window that can't wait for a later visit, such as the rules of this board.
engine::RoutineHandle ShowFirst(engine::Component& owner, std::function<void()> show);
/// True for the first who asks on each visit, while the player has hardly begun to play. For a window that
/// could wait for later visits, but should rather go first.
bool TryGoFirst();
/// Whether a window of ShowFirst is waiting. Nothing else may open by itself then.
bool IsAnythingUrgent();
/// For an event's greeting. It stays for the next visit once the player has begun to play, and is dropped
/// without using up a turn when it is no longer due.
engine::RoutineHandle GreetInTurn(engine::Component& owner, std::function<bool()> isDue,
                                  std::function<void()> show);
/// An offer. It waits for as long as it takes; `tryShow` answers whether a window has opened. One that still
/// waits under that name is not asked for twice.
void OfferInTurn(const std::string& name, std::function<bool()> tryShow);
/// The same for an offer that never opens over somebody who plays, but stays for the next visit.
void OfferOnArrival(const std::string& name, std::function<bool()> tryShow);

/// An offer that follows an interruption of play, such as an ad: it only waits until nothing lies over the
/// scene. When that takes long, the offer needs a turn like any other.
void OfferInBreak(const std::string& name, std::function<bool()> tryShow);

/// For what has happened where the player couldn't see it, such as a purchase that came while the game
/// loaded. It needs no turn: it waits for a board over which nothing lies and which no finger touches, and
/// goes before greetings and offers. What still waits under that name is not told twice.
void TellOnBoard(const std::string& name, std::function<void()> show);

/// Whether a window or a loading screen lies over the middle, so that nobody can play.
bool IsSceneCovered();
/// Whether nothing keeps the player from the scene: no rewards, no window or loading screen in the middle,
/// and no lesson that locks it.
bool IsScenePlayed();
/// The same, and no toast at the top either.
bool IsSceneFree();

/// While a lesson locks the screen nothing opens by itself either: the lessons fill this in.
extern std::function<bool()> IsLessonLocking;
/// Whether rewards fly or wait to be opened: nothing opens over them. The reward pop-up fills this in.
inline std::function<bool()> AreRewardsShown = [] { return false; };

/// The player has come to a board.
void BeginVisit(engine::Component& board);
bool IsOnBoard();
/// Lets another window have its turn, as if the player had left the board and come back.
void BeginVisit();
/// The player has begun to play or has chosen something. What greets or offers on arrival stays for the next
/// visit.
void EndArrival();
/// Something else was shown to the player, so the waiting windows stay for the next visit.
void EndTurns();

}  // namespace ui
