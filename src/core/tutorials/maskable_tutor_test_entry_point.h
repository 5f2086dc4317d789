#pragma once

#include <array>

#include "engine/node.h"

namespace core {

class MaskableTutor;

/// For testers: shows every hint of the guided tutorials over the present scene, between two things that lie
/// on the board or between two of the interface.
class MaskableTutorTestEntryPoint : public engine::Component {
  public:
    /// The scene's tester, made at the first use.
    static MaskableTutorTestEntryPoint& Of(engine::Node& scene);

    void Click(bool isUI);
    void Merge(bool isUI);
    void DragDrop(bool isUI);
    void Stop();
    /// Whether the hints come with their mask.
    bool ShowMask = true;

  protected:
    void OnCreated() override;

  private:
    using Pair = std::array<engine::Ref<engine::Node>, 2>;
    const Pair& Show(bool isUI);
    Pair _worldTargets, _uiTargets;
    engine::Ref<MaskableTutor> _maskableTutor;
};

}  // namespace core
