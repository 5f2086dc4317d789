#include "game/life_diary.h"

#include <fmt/format.h>

#include <fstream>
#include <iterator>
#include <nlohmann/json.hpp>

#include "engine/log.h"

namespace test {

NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Sight, day, minute, after)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Diary::ButtonUse, taps, answers, silences)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Diary::BoardNotes, dropped, heaps, full, thrown)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Diary::DayNotes, visits, minutes, used, empty, energy, gems,
                                                hints, boards, passes, pastimes)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Diary, begin, clock, played, visits, seen, buttons, earned,
                                                owned, errors, megabytes, days, income)

void Diary::Fail(const std::string& error) {
    errors.push_back(fmt::format("day {}, visit {}, minute {}: {}", Day(), visits, int(played / 60), error));
    engine::log::Warning("Life: {}", errors.back());
}

void Diary::See(const std::string& sign, const std::string& after) {
    seen.try_emplace(sign, Sight{Day(), int(played / 60), after});
}

std::string Diary::ToText() const {
    return nlohmann::json(*this).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
}

Diary Diary::FromText(const std::string& text) {
    return nlohmann::json::parse(text).get<Diary>();
}

Diary Diary::FromFile(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    return FromText({std::istreambuf_iterator<char>(stream), {}});
}

}  // namespace test
