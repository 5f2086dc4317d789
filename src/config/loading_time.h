#pragma once

namespace config {

/// One deadline for everything that loading waits for, so that a silent server can't make the player wait
/// several times.
class LoadingTime {
  public:
    static constexpr double Most = 20;
    static void Begin();
    static void End();
    static bool IsOver();
    /// How long a step that begins now may take: `seconds`, or less when the deadline comes first.
    static float AtMost(float seconds);

  private:
    inline static double _deadline = 0;  ///< In real seconds since start; 0 while nothing is loaded.
};

}  // namespace config
