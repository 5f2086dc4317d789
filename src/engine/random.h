#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>

namespace engine {

/// The game's one source of random numbers. Rules take it as an argument, so that tests can seed their own.
class Random {
  public:
    explicit Random(uint64_t seed = 0) { Seed(seed); }

    void Seed(uint64_t seed);
    /// From min up to, but not including, max; min when the range is empty.
    int Range(int min, int max) {
        return max <= min ? min : min + int(Next() % uint64_t(int64_t(max) - min));
    }
    /// From min to max.
    float Range(float min, float max) { return min + (max - min) * Value(); }
    /// From 0 up to, but not including, 1.
    float Value() { return float(Next() >> 40) * 0x1p-24f; }

    template <class List>
    auto& Pick(List& list) {
        return list[size_t(Range(0, int(list.size())))];
    }
    template <class List>
    void Shuffle(List& list) {
        for (int i = int(list.size()) - 1; i > 0; --i)
            std::swap(list[size_t(i)], list[size_t(Range(0, i + 1))]);
    }

    /// The source that the running game uses, seeded by --seed.
    static Random& Shared();

  private:
    /// The 64-bit Mersenne twister. The standard's own would bring a large header into half of all sources.
    uint64_t Next();
    static constexpr size_t Words = 312;
    uint64_t _words[Words];
    size_t _used = Words;
};

}  // namespace engine
