/*
 * Chooses how a simulated player behaves on one visit, from fixed tables and without changing any
 * state. The week and first-visit tables point to constant moods, so what they hand out stays
 * valid for the whole run. For a player with firm habits a constant is copied instead, and some of
 * its fields are replaced.
 */
#include "game/life_mood.h"

#include <array>

namespace test {

namespace {

using enum live::UniqueEventType;

// clang-format off
//                   name              patience pace curiosity hints spending ads   events
const Mood minutes  {"a few minutes",         2, 0.2f,      10,    8, false, true,  {}},
           evening  {"a long evening",       10, 0.2f,      60,    2, true,  true,  {}},
           quietly  {"quietly, no ads",      11, 1.2f,      60,    8, false, false, {}},
           allNight {"all night",            50, 0.2f,     100,    2, true,  false, {}},
           race     {"a race",                8, 0.2f,      60,    8, true,  false, {RaceEvent}},
           bigBook  {"a big book",            4, 0.2f,      60,    8, false, true,
                     {BigStickerBook, BigSpecialStickerBook}},
           holiday  {"holidays",              7, 0.2f,      60,    8, true,  true,
                     {BigStickerBook, BigSpecialStickerBook, StoryLine, StoryLineSpecial, FallStickersEvent,
                      RaceEvent}};

/// Monday to Sunday.
using Week = std::array<const Mood*, 7>;
const Week weeks[] = {
    {&minutes, &minutes, &quietly, &minutes, &bigBook, &bigBook,  &bigBook},
    {&minutes, &evening, &minutes, &minutes, &race,    &allNight, &minutes},
    {&minutes, &quietly, &minutes, &bigBook, &bigBook, &bigBook,  &bigBook},
    {&holiday, &holiday, &holiday, &holiday, &holiday, &holiday,  &holiday},
};
// clang-format on

/// A new game is tried out first, then there is no stopping.
const Mood* const firstVisits[] = {&quietly,  &quietly,  &quietly, &quietly,  &evening, &allNight,
                                   &allNight, &allNight, &evening, &allNight, &evening, &allNight};

}  // namespace

Mood Mood::Regular(bool isLongVisit, double dollars) {
    // Spending, ads, curiosity and events stay as in the copied mood: a long visit prefers no
    // events, a short one the six of the holidays.
    Mood mood = isLongVisit ? evening : holiday;
    mood.name = isLongVisit ? "books as usual" : "a look at the events";
    mood.patience = isLongVisit ? 1 : 0.5f;
    mood.pace = quietly.pace;
    mood.hints = quietly.hints;
    mood.dollars = dollars;
    return mood;
}

const Mood* Mood::OfNewcomer(int visit) {
    // Visit 1 takes entry 0, visit 12 the last entry, and visit 13 gets null.
    return size_t(visit) <= std::size(firstVisits) ? firstVisits[visit - 1] : nullptr;
}

const Mood& Mood::Of(uint64_t seed, int64_t now) {
    constexpr int64_t SecondsInDay = 86400, FirstMonday = 4;
    // 1 January 1970 was a Thursday, so taking off four days makes day 0 a Monday.
    const auto day = uint64_t(now / SecondsInDay - FirstMonday);
    // Day 15 with seed 3 is in week 2: (2 + 3) % 4 gives row 1, and 15 % 7 gives column 1, a long
    // evening.
    return *weeks[(day / 7 + seed) % std::size(weeks)][day % 7];
}

}  // namespace test
