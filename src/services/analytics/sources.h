#pragma once

#include <functional>
#include <string>

namespace services {

/// The numbers are stored. Base is the main board's energy, Blue that of the event boards.
enum class EnergyType { Base, Blue, Special };

/// Sources for the player's state, which analytics read at the moment of each event. The economy and the
/// books fill them in at start-up.
struct AnalyticsSources {
    /// The player's activity for one sticker book so far.
    struct BookActivity {
        int MergeCount = 0, DealCount = 0;
        float SecondsInMerge = 0, SecondsInStickerBook = 0;
    };
    struct BookProgress {
        int OpenedStickersCount = 0, PastedStickersCount = 0;
    };
    struct BookLevel {
        std::string Name;  ///< Empty for a book that the catalogue does not have.
        int AnalyticNumber = 0;
    };

    std::function<int(EnergyType)> Energy = [](EnergyType) { return 0; };
    std::function<int()> Gems = [] { return 0; }, GemsSpent = [] { return 0; };
    /// The US dollars spent in the last `days` days.
    std::function<double(int days)> Spent = [](int) { return 0; };
    std::function<BookActivity(const std::string& bookId)> Activity = [](auto&) { return BookActivity(); };
    std::function<BookProgress(const std::string& bookId)> Progress = [](auto&) { return BookProgress(); };
    std::function<BookLevel(const std::string& bookId)> Level = [](auto&) { return BookLevel(); };
    /// Adds one merge to the book's activity.
    std::function<void(const std::string& bookId)> CountMerge = [](auto&) {};
};
inline AnalyticsSources Sources;

/// Boards send a step each time a book has this many more merges.
constexpr int MergesInStep = 35;

}  // namespace services
