/*
 * Lets the frame end, then repeats Sync every second until it succeeds.
 */
#include "frame/stored.h"

#include "engine/preferences.h"

namespace frame {

engine::Routine UntilStored() {
    co_await engine::EndOfFrame();
    while (!engine::Preferences::Sync()) co_await engine::RealSeconds(1);
}

}  // namespace frame
