#include "frame/runner.h"

#include "engine/stage.h"

namespace frame {

engine::Component& Runner() {
    class RunnerComponent : public engine::Component {};
    // Another game in the same process has a stage of its own.
    static engine::Ref<RunnerComponent> runner;
    if (!runner) runner = engine::Stage::Persistent().AddChild("Runner").Add<RunnerComponent>();
    return *runner;
}

}  // namespace frame
