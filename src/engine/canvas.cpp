/*
 * Keeps its node at the view's size and scale, checking both on creation and in each frame.
 */
#include "engine/canvas.h"

#include "engine/view.h"

namespace engine {

Node& Canvas::Create(Node& parent, std::string_view name, Layer layer) {
    Node& node = parent.AddChild(name, Place::Center(Vec2(0), View::CanvasSize()));
    node.SetLayer(layer);
    node.Add<Canvas>().Fit();
    return node;
}

void Canvas::OnCreated() {
    Fit();
}
void Canvas::OnFrame() {
    Fit();
}

void Canvas::Fit() {
    Node& node = GetNode();
    // The setters run only on a difference, so a steady view leaves the node untouched.
    if (node.GetPlacement().size != View::CanvasSize()) node.SetSize(View::CanvasSize());
    if (node.Scale() != Vec2(View::CanvasScale())) node.SetScale(View::CanvasScale());
}

}  // namespace engine
