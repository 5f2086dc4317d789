#pragma once

#include "engine/routine.h"
#include "engine/signal.h"

namespace app {

/// Keeps asking for the network's time after a load without it. A time that arrives is only used by the next
/// load, because the clock must not jump during play. Now and then the player is asked to restart.
class RetryFetchRemoteTimeWrapper {
  public:
    RetryFetchRemoteTimeWrapper();
    /// Ends all waits, so that no answer or message comes later.
    ~RetryFetchRemoteTimeWrapper() { _routine.Stop(); }

    /// The wait before an attempt, without its random part.
    static float DelayBefore(int attempt);

  private:
    engine::Routine Retry(float firstDelay);
    engine::Routine AskForRestart();

    engine::Connection _networkEnabled;
    engine::RoutineHandle _routine;
};

}  // namespace app
