#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "support/temporary_folder.h"

namespace test {

/// Players for whom all goes well, but whose phone ends the game two to four times, at any moment of its
/// start or of play. Then they start it in peace. Every start must find each stored value as the last one
/// left it, and use what the server has set, also without a network. Each start is a process of its own, and
/// is really killed.
class KilledLives {
  public:
    struct Options {
        std::filesystem::path life;  ///< The folder that a Life was kept in.
        /// A number always means the same player, though not the same moments.
        int first = 0, count = 10;
        int processes = 2;
    };
    explicit KilledLives(const Options& options) : _options(options) {}
    void Try();
    /// Each with the player's number.
    const std::vector<std::string>& Failures() const { return _failures; }
    int Kills() const { return _kills; }

  private:
    struct Notes;
    struct Visit;
    /// The life goes on with a server that has settings, events and a document of its own.
    void MeetServer(Notes& notes) const;
    void LiveOn(int number, Notes& notes) const;
    void Play(const Visit& visit, Notes& notes) const;
    void Fail(int number, const std::string& problem) const;

    Options _options;
    TemporaryFolder _folder;
    std::vector<std::string> _failures;
    int _kills = 0;
};

}  // namespace test
