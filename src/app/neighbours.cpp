#include "app/neighbours.h"

#include <random>

namespace app {

const std::string& PlayerIdentity::Id() {
    if (!_id.empty()) return _id;
    if (_saved.IsHasSaves()) return _id = _saved;
    // Not the game's own random source: two players who started with the same seed must differ.
    constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
    std::random_device random;
    std::uniform_int_distribution<size_t> letter(0, alphabet.size() - 1);
    for (int i = 0; i < 8; ++i) _id += alphabet[letter(random)];
    _saved = _id;
    return _id;
}

}  // namespace app
