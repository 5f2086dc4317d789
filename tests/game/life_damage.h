#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "support/temporary_folder.h"

namespace test {

/// Damages the files of somebody who has lived in the game, one thing at a time, starts the game on them
/// twice and plays a little: the board must come, nothing may crash or hang, and what could be read must be
/// there. Each processor tries its share of the inputs in a process of its own.
class DamagedLives {
  public:
    struct Options {
        std::filesystem::path life;  ///< The folder that a Life was kept in.
        int first = 0, count = 100;  ///< An input is known by its number.
        /// How many inputs are tried at once. With more than one, losses are hardly noticed.
        int together = 1;
        int processes = 4;
        float secondsPerVisit = 4;
    };
    explicit DamagedLives(const Options& options) : _options(options) {}
    void Try();
    /// Each failure with the damage that caused it.
    const std::vector<std::string>& Failures() const { return _failures; }
    int Tried() const { return _tried; }

  private:
    struct Worker;
    void Start(Worker& worker);
    /// Gives a worker the inputs from this one on that share a start.
    void Take(int first, Worker& worker) const;
    /// Goes on to what is to be tried next: half of them when something went wrong.
    void Finish(Worker& worker, const std::string& problem) const;
    void Report(const Worker& worker, int number, const std::string& problem) const;
    /// Returns whether the worker goes on.
    bool Watch(Worker& worker);
    /// Tries these inputs at once. Returns the problem, or an empty text.
    std::string Try(int first, int count, Worker& worker) const;
    std::string Visit(const std::filesystem::path& game, int number, int mostLosses, bool isFirst) const;
    /// Starts the game on what is sound, and counts the stickers there as well.
    std::vector<std::string> FindOpenBooks();

    Options _options;
    TemporaryFolder _notes;
    std::vector<std::string> _books, _failures;
    int _tried = 0, _stickers = 0;
};

}  // namespace test
