/*
 * Keeps a table of 312 words, hands them out scrambled one by one, and renews the whole table once
 * it is used up.
 */
#include "engine/random.h"

#include <random>

namespace engine {

void Random::Seed(uint64_t seed) {
    _words[0] = seed;
    for (size_t i = 1; i < Words; ++i)
        _words[i] = 6364136223846793005u * (_words[i - 1] ^ (_words[i - 1] >> 62)) + i;
    // Counts the table as used up, so the next draw renews it first.
    _used = Words;
}

uint64_t Random::Next() {
    if (_used == Words) {
        for (size_t i = 0; i < Words; ++i) {
            uint64_t pair = (_words[i] & ~0x7fffffffull) | (_words[(i + 1) % Words] & 0x7fffffff);
            // Works in place, so the order matters: word 156 already mixes in the renewed word 0.
            _words[i] =
                _words[(i + Words / 2) % Words] ^ (pair >> 1) ^ (pair & 1 ? 0xb5026f5aa96619e9ull : 0);
        }
        _used = 0;
    }
    uint64_t value = _words[_used++];
    value ^= (value >> 29) & 0x5555555555555555ull;
    value ^= (value << 17) & 0x71d67fffeda60000ull;
    value ^= (value << 37) & 0xfff7eee000000000ull;
    return value ^ (value >> 43);
}

Random& Random::Shared() {
    static Random shared(std::random_device{}());
    return shared;
}

}  // namespace engine
