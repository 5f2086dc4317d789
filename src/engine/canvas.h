#pragma once

#include "engine/node.h"

namespace engine {

/// Makes its node the root of an interface: the node gets the rectangle and the scale of the view and follows
/// them when the window changes its shape.
class Canvas : public Component {
  public:
    /// Makes a canvas under the parent, in this layer.
    static Node& Create(Node& parent, std::string_view name, Layer layer = Layer::Interface);

  protected:
    void OnCreated() override;
    void OnFrame() override;

  private:
    void Fit();
};

}  // namespace engine
