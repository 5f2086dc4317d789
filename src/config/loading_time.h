#pragma once

namespace config {

/// All that loading waits for shares one deadline, so that a silent server can't keep the player waiting time
/// after time.
class LoadingTime {
  public:
    static constexpr double Most = 20;
    static void Begin();
    static void End();
    static bool IsOver();
    /// How long something that begins now may take: less than `seconds` when loading has to be done before.
    static float AtMost(float seconds);

  private:
    inline static double _deadline = 0;  ///< In real seconds since start; 0 while nothing is loaded.
};

}  // namespace config
