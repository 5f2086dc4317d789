#pragma once

#include <cstdint>
#include <random>

namespace engine {

/// The game's one source of random numbers. Rules take it as an argument, so that tests can seed their own.
class Random {
  public:
    explicit Random(uint64_t seed = 0) : _engine(seed) {}

    void Seed(uint64_t seed) { _engine.seed(seed); }
    /// From min up to, but not including, max; min when the range is empty.
    int Range(int min, int max) {
        return max <= min ? min : min + int(_engine() % uint64_t(int64_t(max) - min));
    }
    /// From min to max.
    float Range(float min, float max) { return min + (max - min) * Value(); }
    /// From 0 up to, but not including, 1.
    float Value() { return float(_engine() >> 40) * 0x1p-24f; }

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
    std::mt19937_64 _engine;
};

}  // namespace engine
