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

    int Day() const { return int((clock - begin) / 86400) + 1; }
    void Fail(const std::string& error);
    void See(const std::string& sign, const std::string& after);

    std::string ToText() const;
    static Diary FromText(const std::string& text);
    static Diary FromFile(const std::filesystem::path& file);
};

}  // namespace test
