#pragma once

#include <vector>

#include "frame/popups/pop_up.h"
#include "ui/window_pop_up.h"

namespace debug {

/// The hidden way to the testers' tools: a place that only answers a long press. A tap is enough when the
/// game was started for testers, or when the tools were opened here before.
class HiddenEntry : public engine::Component {
  public:
    /// Reacts to a press anywhere inside the node.
    static HiddenEntry& Create(engine::Node& parent, const engine::Placement& placement);

  protected:
    void OnCreated() override;

  private:
    void Release();
    static constexpr double WaitTime = 3;
    double _pressedAt = -1e9;
};

/// Takes digits but never checks them: a long press on the other button opens the tools.
class PreDebugView : public ui::WindowPopUp {
  public:
    void Build() override;
    void NumberClick(int number);
    void ClearEnterCode();

  protected:
    void OnEnabled() override { ClearEnterCode(); }
    void OnDisabled() override { _enterText.clear(); }

  private:
    void Release();
    static constexpr size_t NeedCodeCount = 6;
    static constexpr double SecondsToRealDebug = 5;
    engine::Ref<engine::Label> _codeText;
    std::string _enterText;
    double _pressedAt = -1e9;
};

class GraphicKey;

/// Hides the way to the tools behind a pattern over nine points.
class DebugPopUp : public ui::WindowPopUp {
  public:
    void Build() override;
    GraphicKey& Key() const { return *_graphicKey; }

  private:
    engine::Ref<engine::Node> _debugPanel;
    engine::Ref<GraphicKey> _graphicKey;
};

/// Recognises a pattern that is drawn over points. Each point counts once, in the order of the first touches.
class GraphicKey : public engine::Component {
  public:
    GraphicKey(std::vector<engine::Ref<engine::Node>> points, std::vector<int> correctArray,
               float minDistance = 60)
        : _points(std::move(points)), _correctArray(std::move(correctArray)), _minDistance(minDistance) {}
    engine::Signal<> OnOpen;
    /// Stays true once a pattern was right.
    bool IsOpen() const { return _isOpen; }
    /// The point's place on the screen.
    engine::Vec2 Place(size_t point) const;

  protected:
    void OnFrame() override;

  private:
    std::vector<engine::Ref<engine::Node>> _points;
    std::vector<int> _correctArray, _currentSelected;
    float _minDistance;
    bool _isOpen = false;
};

}  // namespace debug
