#pragma once

#include <map>
#include <string>

#include "engine/ref.h"

namespace engine {
class Touch;
}

namespace test {

struct Diary;

/// Whether a finger on the button's middle presses it. A window that closes or waits takes no taps, and a
/// lesson allows only some.
bool IsInReach(const engine::Touch& touch);

/// Reports buttons of which more than a quarter is covered for more than half a second, with the covering
/// nodes. Windows may cover the scene's buttons, and a list may cut off its own.
class Reach {
  public:
    explicit Reach(Diary& diary) : _diary(diary) {}
    void Look();

  private:
    void Complain(const engine::Touch& button, const std::string& cover);
    Diary& _diary;
    double _lastLook = 0;
    /// The buttons that were covered at the last check.
    std::map<const engine::Touch*, std::string> _covered;
};

}  // namespace test
