#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "engine/random.h"

namespace test {

/// Damages one thing that the game reads at its start: a saved value, the file that holds them all, a remote
/// setting, a document, or a book's pack. The same number always does the same damage, also on top of
/// another.
class Spoiler {
  public:
    /// The folder is a copy of a player's data, the books are those that this player has open.
    Spoiler(std::filesystem::path folder, std::vector<std::string> books, uint64_t number)
        : _folder(std::move(folder)), _books(std::move(books)), _random(number) {}

    /// Returns a description of the damage.
    std::string Spoil();
    static constexpr int Any = 1 << 20;
    /// How many of the player's things may be gone then: none, one, as many as a list held, or any number
    /// when a whole text was replaced.
    int MostLosses() const { return _mostLosses; }

  private:
    std::string SpoilValue();
    std::string SpoilStore();
    std::string SpoilSetting();
    std::string SpoilDocument();
    std::string SpoilPack();
    std::string SpoilBytes(const std::filesystem::path& file);
    std::string SpoilPackContent(const std::filesystem::path& pack);
    void Serve(const std::string& file, const std::string& text) const;
    /// The server's present file of this name, or `otherwise` when there is none.
    std::string Served(const std::string& file, const std::string& otherwise) const;
    void ServeSetting(const std::string& name, const std::string& text) const;

    std::filesystem::path _folder;
    std::vector<std::string> _books;
    engine::Random _random;
    int _mostLosses = 0;
};

}  // namespace test
