#pragma once

#include <map>
#include <string>

#include "engine/ref.h"

namespace engine {
class Touch;
}

namespace test {

struct Diary;

/// Complains about buttons of which a finger finds less than three quarters for more than half a second, and
/// says what lies over them. What is open over a scene may cover the scene's buttons, and a list cuts off its
/// own.
class Reach {
  public:
    explicit Reach(Diary& diary) : _diary(diary) {}
    void Look();

  private:
    void Complain(const engine::Touch& button, const std::string& cover);
    Diary& _diary;
    double _lastLook = 0;
    /// What was covered at the last look.
    std::map<const engine::Touch*, std::string> _covered;
};

}  // namespace test
