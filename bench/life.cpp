// One player's whole life in the game, see bench/life.

#include <fmt/core.h>

#include <cstdio>
#include <cstdlib>
#include <string_view>

#include "game/life.h"
#include "game/life_damage.h"
#include "game/life_killed.h"

namespace {

// Prints each failure and a summary. The result is the exit code of the process: 0 without
// failures, else 1.
int TryDamages(const test::DamagedLives::Options& options) {
    test::DamagedLives damaged(options);
    damaged.Try();
    for (const auto& failure : damaged.Failures()) fmt::print("{}\n", failure);
    fmt::print("damage: {} inputs, {} failures\n", damaged.Tried(), damaged.Failures().size());
    return damaged.Failures().empty() ? 0 : 1;
}

// Reports in the same way as TryDamages and returns the same exit codes.
int KillPlayers(const test::KilledLives::Options& options) {
    test::KilledLives killed(options);
    killed.Try();
    for (const auto& failure : killed.Failures()) fmt::print("{}\n", failure);
    fmt::print("killed: {} players, {} kills, {} failures\n", options.count, killed.Kills(),
               killed.Failures().size());
    return killed.Failures().empty() ? 0 : 1;
}

}  // namespace

int main(int argc, char** argv) {
    test::Life::Options options;
    // A count of 0 means that this kind of run was not asked for; --damage and --killed raise it.
    test::DamagedLives::Options damages{.count = 0};
    test::KilledLives::Options kills{.count = 0};
    // Arguments come in pairs of a name and a value, hence the step of 2.
    for (int i = 1; i < argc; i += 2) {
        const std::string_view name = argv[i];
        // A missing value or one that is no number becomes 0. Options that need a positive number
        // then fall through to the usage text, while --deliveries and --banner take it as off and
        // --first as 0.
        const int value = i + 1 < argc ? atoi(argv[i + 1]) : 0;
        if (name == "--days" && value > 0) {
            options.days = value;
        } else if (name == "--seed" && value > 0) {
            options.seed = uint64_t(value);
        } else if (name == "--seconds" && value > 0) {
            options.secondsPerVisit = float(value);
        } else if (name == "--visits" && value > 0) {
            options.visitsPerDay = value;
        } else if (name == "--dollars" && value > 0) {
            options.dollars = value;
        } else if (name == "--size" && i + 1 < argc &&
                   sscanf(argv[i + 1], "%dx%d", &options.width, &options.height) == 2 && options.width > 0 &&
                   options.height > 0) {
        } else if (name == "--cards" && i + 1 < argc && test::CardHabits.contains(argv[i + 1])) {
            options.cards = test::CardHabits.at(argv[i + 1]);
        } else if (name == "--deliveries") {
            options.isQuickWithDeliveries = value != 0;
        } else if (name == "--banner") {
            options.hasBanner = value != 0;
        } else if (name == "--folder" && i + 1 < argc) {
            // The same folder serves all three kinds of run, so the order of the options doesn't
            // matter.
            options.folder = damages.life = kills.life = argv[i + 1];
        } else if (name == "--damage" && value > 0) {
            damages.count = value;
        } else if (name == "--killed" && value > 0) {
            kills.count = value;
        } else if (name == "--first" && value >= 0) {
            damages.first = kills.first = value;
        } else if (name == "--together" && value > 0) {
            damages.together = value;
        } else if (name == "--processes" && value > 0) {
            damages.processes = kills.processes = value;
        } else {
            // Also reached by a known name with an unfit value. A --size that was read only in
            // part may have changed the options, but nothing runs with them.
            fmt::print(
                stderr,
                "usage: bench/life [--days N] [--seed N] [--seconds N] [--folder DIR]\n"
                "                  [--size WxH] [--banner 0|1] [--visits N] [--dollars N]\n"
                "                  [--cards first|turn|any] [--deliveries 0|1]\n"
                "       bench/life --folder DIR --damage N [--first N] [--together N] [--processes N]\n"
                "       bench/life --folder DIR --killed N [--first N] [--processes N]\n");
            return 2;
        }
    }
    // Damage goes before killing if both are asked for, and either one replaces the ordinary life.
    if (damages.count > 0) return TryDamages(damages);
    if (kills.count > 0) return KillPlayers(kills);
    test::Life life(options);
    life.Live();
    fmt::print("{}", life.Report());
    // Errors during the life make the exit code 1, apart from the 2 for wrong arguments.
    return life.Errors().empty() ? 0 : 1;
}
