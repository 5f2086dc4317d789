#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/random.h"
#include "support/temporary_folder.h"

namespace engine {
class Node;
}

namespace test {

class GameDriver;

/// One player who lives in the real game: visits it for a few minutes, with one finger and nothing but what
/// is on the screen, and stays away for hours or days. Now and then the phone kills the game, has no network,
/// or an ad or a purchase fails.
class Life {
  public:
    struct Options {
        uint64_t seed = 1;
        int days = 60;
        float secondsPerVisit = 180;
    };
    /// Something appeared for the first time.
    struct Sight {
        int day = 1;
        int minute = 0;     ///< Of all the minutes played.
        std::string after;  ///< What was tapped last.
    };
    /// What a player can reach, and the scene or pop-up by which one knows it.
    struct Feature {
        const char* name;
        const char* sign;
    };
    static const std::vector<Feature>& Features();

    explicit Life(const Options& options) : _options(options), _random(options.seed) {}
    void Live();

    /// In the log, or something that the player has lost.
    const std::vector<std::string>& Errors() const { return _errors; }
    const std::map<std::string, Sight>& Seen() const { return _seen; }
    int ReachedFeatures() const;
    int Visits() const { return _visits; }
    /// What was reached and missed, and a closing line.
    std::string Report() const;

  private:
    /// What only grows, whatever happens.
    struct Earned {
        int stars = 0, level = 0, finishedBooks = 0, pasted = 0, collected = 0;
        static Earned Now();
    };
    struct Button {
        engine::Node* node;
        std::string name;
    };

    void Visit();
    void Watch(std::string_view moment);
    void Act(GameDriver& game);
    // Answer whether there was anything to do.
    bool PlayBoard(GameDriver& game);
    bool PlayBook(GameDriver& game);
    bool PlayFruits(GameDriver& game);
    void TapSomething(GameDriver& game);
    std::vector<Button> ButtonsInReach() const;
    /// Everything that opens after a start or a visit to a book, until the board is touched.
    void Greet(const std::string& popUp);
    void Fail(std::string error);
    int Day() const;

    Options _options;
    engine::Random _random;
    TemporaryFolder _folders[2];
    int _phone = 0;  ///< The folder in use.
    int64_t _begin = 0, _clock = 0;
    double _played = 0;
    int _visits = 0;
    bool _isOnline = true;
    Earned _earned;
    std::string _lastTap = "the start";
    std::string _scene;
    std::vector<std::string> _greetings;
    bool _isGreeted = false;
    std::vector<std::string> _rows;  ///< Greetings that were more than one.
    std::map<std::string, int> _taps;
    std::map<std::string, Sight> _seen;
    std::vector<std::string> _errors;
    int _firstDayMegabytes = 0, _megabytes = 0;
};

}  // namespace test
