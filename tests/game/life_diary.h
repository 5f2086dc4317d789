#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace test {

/// Something appeared for the first time.
struct Sight {
    int day = 1;
    int minute = 0;     ///< Of all the minutes played.
    std::string after;  ///< What was tapped last.
};

/// The knowledge that a simulated player keeps from one visit to the next.
struct Diary {
    int64_t begin = 0, clock = 0;
    double played = 0;  ///< In seconds.
    int visits = 0;
    std::map<std::string, Sight> seen;
    struct ButtonUse {
        int taps = 0, answers = 0, silences = 0;
    };
    std::map<std::string, ButtonUse> buttons;
    /// Amounts that can only grow.
    std::map<std::string, int> earned;
    /// Possessions that must still exist at the next visit.
    std::map<std::string, int> owned;
    std::vector<std::string> errors;
    /// The highest use of memory for each day.
    std::map<int, int> megabytes;
    struct BoardNotes {
        int dropped = 0;  ///< Stickers that books' cards gave.
        int heaps = 0;    ///< The sum of what lay on the board before each of them.
        int full = 0;     ///< So often there was neither room nor a pair.
        int thrown = 0;   ///< Stickers thrown away for want of room.
    };
    /// What the Ledger notes of a day. Amounts are those at its end.
    struct DayNotes {
        int visits = 0;
        double minutes = 0;
        int used = 0, empty = 0;  ///< The energy used up, and how often it ran out.
        int energy = 0, gems = 0, hints = 0;
        std::map<std::string, BoardNotes> boards;  ///< By the scene's name.
        std::map<std::string, std::string> passes;
        std::string pastimes;  ///< What there was to do when energy first ran out.
    };
    std::map<int, DayNotes> days;
    /// All that was ever given: the amounts of each kind by what was done last.
    std::map<std::string, std::map<std::string, int>> income;

    int Day() const { return int((clock - begin) / 86400) + 1; }
    void Fail(const std::string& error);
    void See(const std::string& sign, const std::string& after);

    std::string ToText() const;
    static Diary FromText(const std::string& text);
    static Diary FromFile(const std::filesystem::path& file);
};

}  // namespace test
