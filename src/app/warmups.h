#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/node.h"

namespace app {

/// Uses engine facilities once behind the loading screen, so that their slow first use never shows in play.
/// One that fails is logged and costs only its own effect.
class WarmupSystem {
  public:
    WarmupSystem& RegisterWarmup(std::function<void()> warmup);
    void WarmupAll();

  private:
    std::vector<std::function<void()>> _warmups;
};

/// Draws every material once into a tiny picture, which compiles the shaders.
void WarmUpShaders(engine::Node& parent);
void WarmUpCanvas(engine::Node& canvas);
void WarmUpStringFormat();
void WarmUpVibration();
/// Lets a few bodies collide far from everything and asks each kind of query once.
void WarmUpPhysics(engine::Node& parent);
void WarmUpFirstClick(engine::Node& button);

}  // namespace app
