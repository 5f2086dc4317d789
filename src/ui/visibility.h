#pragma once

#include <vector>

#include "engine/node.h"
#include "engine/signal.h"

namespace ui {

/// Makes the ScaleButton on its node switch other nodes: hidden ones are shown, shown ones hidden.
class ShowHideButton : public engine::Component {
  public:
    explicit ShowHideButton(std::vector<engine::Ref<engine::Node>> targets, bool hideOnDisable = false)
        : _targets(std::move(targets)), _hideOnDisable(hideOnDisable) {}
    engine::Signal<> OnStateChanged;
    void SwitchState();
    void SetActiveAll(bool active);

  protected:
    void OnCreated() override;
    void OnDisabled() override;

  private:
    std::vector<engine::Ref<engine::Node>> _targets;
    bool _hideOnDisable;
};

/// Hides a container whose contents are all hidden. It checks a few frames after each time it is enabled.
class DisableIfAllDisabled : public engine::Component {
  public:
    DisableIfAllDisabled(engine::Node& setActiveTarget, std::vector<engine::Ref<engine::Node>> targets,
                         int framesDelay = 1)
        : _setActiveTarget(setActiveTarget), _targets(std::move(targets)), _framesDelay(framesDelay) {}

  protected:
    void OnEnabled() override { Run(Check()); }

  private:
    engine::Routine Check();
    engine::Ref<engine::Node> _setActiveTarget;
    std::vector<engine::Ref<engine::Node>> _targets;
    int _framesDelay;
};

}  // namespace ui
