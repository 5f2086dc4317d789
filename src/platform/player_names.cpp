/*
 * Makes the list of names once, at the first call, and then returns the same list by reference.
 * The first 965 names are distinct, and the other 475 are drawn from those.
 */
#include "platform/player_names.h"

#include <fmt/format.h>

#include <array>
#include <set>

#include "engine/random.h"

namespace platform {

namespace {

constexpr size_t NamesCount = 1440, DistinctCount = 965;

// Every beginning with every ending makes a name that offends nobody.
constexpr std::array Beginnings = {"mi", "lu", "ro", "su", "be", "jo", "fi", "ta", "ze", "no", "vi", "da",
                                   "ol", "ru", "bo", "ha", "li", "ya", "to", "al", "ki", "ne", "le", "el"};
constexpr std::array Endings = {"la", "mo", "ni", "ra", "ko", "lo", "na", "ri", "sy", "bu",
                                "ma", "ro", "mi", "va", "lu", "do", "za", "ti", "fy", "no"};
constexpr std::array Numbers = {1,  2,  3,  5,  7,  8,  9,   10,   11,   12,
                                21, 22, 33, 42, 77, 99, 100, 2010, 2012, 2015};

// One draw picks the form: 2% are a bare beginning like "mi", 10% add a number, 48% add an ending
// like "mila", and 40% add both.
std::string MakeName(engine::Random& random) {
    const char* beginning = random.Pick(Beginnings);
    const float kind = random.Value();
    if (kind < 0.02f) return beginning;
    if (kind < 0.12f) return fmt::format("{}{}", beginning, random.Pick(Numbers));
    const char* ending = random.Pick(Endings);
    if (kind < 0.6f) return fmt::format("{}{}", beginning, ending);
    return fmt::format("{}{}{}", beginning, ending, random.Pick(Numbers));
}

std::vector<std::string> MakeNames() {
    // The fixed seed keeps the names the same. Another seed, table or order of draws changes them.
    engine::Random random(20250307);
    std::set<std::string> known;
    std::vector<std::string> names;
    // Repeated names are drawn again, so the tables must allow at least 965 different ones or this
    // never ends.
    while (names.size() < DistinctCount)
        if (auto [name, isNew] = known.insert(MakeName(random)); isNew) names.push_back(*name);
    while (names.size() < NamesCount) names.push_back(names[size_t(random.Range(0, int(DistinctCount)))]);
    return names;
}

}  // namespace

const std::vector<std::string>& PlayerNames() {
    static const std::vector<std::string> names = MakeNames();
    return names;
}

}  // namespace platform
