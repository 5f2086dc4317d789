#pragma once

#include "engine/routine.h"
#include "engine/signal.h"

namespace app {

/// Goes on asking for the network's time after a load that ended without one. A time that comes is put aside
/// for the next load, because the clock must not jump while someone plays, and the player is asked to restart
/// now and then.
class RetryFetchRemoteTimeWrapper {
  public:
    RetryFetchRemoteTimeWrapper();
    /// Nothing of this object outlives it: no wait, no answer, no message.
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
