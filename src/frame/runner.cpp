#include "frame/runner.h"

#include "engine/stage.h"

namespace frame {

engine::Component& Runner() {
    class RunnerComponent : public engine::Component {};
    // A game that is started anew in the same process has another stage.
    static engine::Ref<RunnerComponent> runner;
    if (!runner) runner = engine::Stage::Persistent().AddChild("Runner").Add<RunnerComponent>();
    return *runner;
}

}  // namespace frame
