/*
 * Awaits the routine that opens a scene and turns a std::exception from it into a log line and a
 * signal.
 */
#include "frame/scene_opening.h"

namespace frame {

engine::Signal<const std::string&>& SceneFailed() {
    static engine::Signal<const std::string&> failed;
    return failed;
}

engine::Routine OpenScene(engine::Routine opening) {
    try {
        co_await std::move(opening);
    } catch (const std::exception& error) {
        engine::log::Error("The scene can't be opened: {}", error.what());
        SceneFailed().Raise(error.what());
    }
}

}  // namespace frame
