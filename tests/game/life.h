#pragma once

#include "game/life_diary.h"
#include "game/life_mood.h"
#include "support/temporary_folder.h"

namespace test {

/// A simulated player of the real game, who uses one finger and only what is on the screen. The player visits
/// the game for a few minutes and stays away for hours or days. Now and then the phone kills the game, has no
/// network, or an ad or a purchase fails. Each visit is a process of its own, as on a phone.
class Life {
  public:
    struct Options {
        uint64_t seed = 1;
        int days = 60;
        float secondsPerVisit = 60;  ///< With time for a minute; see Mood.
        /// A player with firm habits comes so often each day, once for secondsPerVisit and then for half of
        /// that; 0: as the mood has it.
        int visitsPerDay = 0;
        double dollars = 0;  ///< All that such a player ever pays.
        /// A newcomer takes hours to find out what the game is about.
        bool isNewcomer = true;
        /// The screen's, of which only the shape counts.
        int width = 540, height = 960;
        bool hasBanner = true;
        CardHabit cards = CardHabit::First;
        bool isQuickWithDeliveries = false;
        /// The folder that keeps the life, so that it can go on the next time; empty: nothing is kept.
        std::filesystem::path folder = {};
    };
    /// What a player can reach, and the sign by which the Witness knows it.
    struct Feature {
        const char* name;
        const char* sign;
    };
    static const std::vector<Feature>& Features();

    explicit Life(const Options& options);
    void Live();

    /// Errors in the log, and other things that must not happen.
    const std::vector<std::string>& Errors() const { return _diary.errors; }
    const std::map<std::string, Sight>& Seen() const { return _diary.seen; }
    int ReachedFeatures() const;
    int Visits() const { return _diary.visits; }
    /// The reached and the missed features, and a summary.
    std::string Report() const;

  private:
    struct Luck {
        bool isOnline, isKilled;
    };
    /// Runs a visit in a process of its own and takes over its diary.
    void Visit(const Luck& luck);
    void Play(const Luck& luck);
    Mood MoodOfVisit() const;

    Options _options;
    TemporaryFolder _temporary;
    std::filesystem::path _folder;
    Diary _diary;
};

}  // namespace test
