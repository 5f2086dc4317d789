#pragma once

#include <functional>
#include <string>

namespace services {

/// Stored. Base is the main board's energy, Blue that of the event boards.
enum class EnergyType { Base, Blue, Special };

/// What analytics tells about a player's state, read at the moment of each event. The economy and the books
/// fill in at start-up where it comes from; until then it is nothing.
struct AnalyticsSources {
    /// What was done for one sticker book so far.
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
    /// US dollars in the last so many days.
    std::function<double(int days)> Spent = [](int) { return 0; };
    std::function<BookActivity(const std::string& bookId)> Activity = [](auto&) { return BookActivity(); };
    std::function<BookProgress(const std::string& bookId)> Progress = [](auto&) { return BookProgress(); };
    std::function<BookLevel(const std::string& bookId)> Level = [](auto&) { return BookLevel(); };
    /// Adds one merge to the book's activity.
    std::function<void(const std::string& bookId)> CountMerge = [](auto&) {};
};
inline AnalyticsSources Sources;

/// Boards tell a step with every so many merges of a book.
constexpr int MergesInStep = 35;

}  // namespace services
