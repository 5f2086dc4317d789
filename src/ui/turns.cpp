#include "ui/turns.h"

#include <algorithm>
#include <limits>
#include <map>

#include "engine/input.h"
#include "engine/time.h"
#include "engine/view.h"
#include "ui/hints/universal_hint_service.h"

namespace ui {

using namespace engine;

std::function<bool()> IsLessonLocking = [] { return false; };

namespace {

constexpr float PauseBetweenLooks = 0.3f;
/// Seconds of play after which no event's greeting opens any more.
constexpr double ArrivalDuration = 20;
/// Seconds after which a break is forgotten: the player has turned to something else.
constexpr double BreakDuration = 15;

bool hasSpoken = false, hasGoneFirst = false;
double arrival = 0;
Ref<Component> visited;
std::map<std::string, RoutineHandle> offers, news;

/// Whether the player has only just come.
bool IsArriving() {
    return Time::Now() <= arrival + ArrivalDuration;
}

bool IsAnyRunning(const std::map<std::string, RoutineHandle>& routines) {
    return std::ranges::any_of(routines, [](const auto& routine) { return routine.second.IsRunning(); });
}

Routine WaitForTurn(std::function<void()> show) {
    while (!IsSceneFree()) co_await Seconds(PauseBetweenLooks);
    show();
}

/// Lives while a window waits that can't wait for a later visit.
struct Urgency {
    static inline int count = 0;
    Urgency() { ++count; }
    ~Urgency() { --count; }
};

/// Checks in every frame, to open the window before a quick player opens something else.
Routine WaitToBeFirst(std::function<void()> show) {
    {
        const Urgency urgency;
        while (!IsSceneFree()) co_await NextFrame();
    }
    show();
}

Routine WaitToGreet(std::function<bool()> isDue, std::function<void()> show) {
    while (isDue()) {
        if (hasSpoken || !IsArriving() || !IsSceneFree()) {
            co_await Seconds(PauseBetweenLooks);
        } else if (IsAnyRunning(news) || IsAnyRunning(offers)) {
            co_await NextFrame();  // They go first, and decide in their next frame whether they open.
        } else {
            hasSpoken = true;
            co_return show();
        }
    }
}

/// Until the break ends no turn is needed, and none is used up.
Routine WaitToOffer(std::function<bool()> tryShow, double endOfBreak, bool isOnlyOnArrival) {
    auto isInBreak = [endOfBreak] { return Time::Now() < endOfBreak; };
    auto isTurn = [isOnlyOnArrival] { return visited && !hasSpoken && (!isOnlyOnArrival || IsArriving()); };
    while (!IsSceneFree() || (!isInBreak() && (!isTurn() || IsAnyRunning(news)))) co_await NextFrame();
    if (tryShow() && !isInBreak()) hasSpoken = true;
}

Routine WaitToTell(std::function<void()> show) {
    // Not at once: whoever has just come back may first be led to a new board.
    do {
        co_await NextFrame();
    } while (!visited || IsAnythingUrgent() || !Input::Pointers().empty() || !IsSceneFree());
    show();
}

void Offer(const std::string& name, std::function<bool()> tryShow, double breakDuration,
           bool isOnlyOnArrival = false) {
    RoutineHandle& offer = offers[name];
    if (!offer.IsRunning())
        offer = RunGlobal(WaitToOffer(std::move(tryShow), Time::Now() + breakDuration, isOnlyOnArrival));
}

}  // namespace

bool IsSceneCovered() {
    const Node* node = InterfaceAt(View::WorldToScreen({0, 0}));
    for (; node; node = node->Parent())
        if (node->GetLayer() >= Layer::PopUps) return true;
    return false;
}

bool IsScenePlayed() {
    return !AreRewardsShown() && !IsLessonLocking() && !IsSceneCovered();
}

bool IsSceneFree() {
    const auto* hints = UniversalHints();
    return !(hints && hints->IsDailyTaskHintShown()) && IsScenePlayed();
}

RoutineHandle ShowInTurn(Component& owner, std::function<void()> show) {
    return owner.Run(WaitForTurn(std::move(show)));
}

RoutineHandle ShowFirst(Component& owner, std::function<void()> show) {
    EndTurns();
    return owner.Run(WaitToBeFirst(std::move(show)));
}

bool TryGoFirst() {
    return IsArriving() && !std::exchange(hasGoneFirst, true);
}

bool IsAnythingUrgent() {
    return Urgency::count > 0;
}

RoutineHandle GreetInTurn(Component& owner, std::function<bool()> isDue, std::function<void()> show) {
    return owner.Run(WaitToGreet(std::move(isDue), std::move(show)));
}

void OfferInTurn(const std::string& name, std::function<bool()> tryShow) {
    Offer(name, std::move(tryShow), 0);
}

void OfferOnArrival(const std::string& name, std::function<bool()> tryShow) {
    Offer(name, std::move(tryShow), 0, true);
}

void OfferInBreak(const std::string& name, std::function<bool()> tryShow) {
    Offer(name, std::move(tryShow), BreakDuration);
}

void TellOnBoard(const std::string& name, std::function<void()> show) {
    RoutineHandle& item = news[name];
    if (!item.IsRunning()) item = RunGlobal(WaitToTell(std::move(show)));
}

void BeginVisit(Component& board) {
    visited = board;
    BeginVisit();
}

bool IsOnBoard() {
    return bool(visited);
}

void BeginVisit() {
    hasSpoken = hasGoneFirst = false;
    arrival = Time::Now();
}

void EndArrival() {
    arrival = -std::numeric_limits<double>::infinity();
}

void EndTurns() {
    hasSpoken = true;
}

}  // namespace ui
