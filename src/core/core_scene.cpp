#include "core/core_scene.h"

#include "engine/canvas.h"
#include "engine/input.h"
#include "engine/physics.h"
#include "engine/random.h"
#include "engine/view.h"
#include "ui/widgets.h"

namespace core {

using namespace engine;

namespace {

/// Follows the finger that picked it up and keeps its speed when let go.
class Throwable : public Component {
  protected:
    void OnCreated() override {
        auto& touch = GetNode().Add<Touch>();
        auto* body = GetNode().Get<Body>();
        Keep(touch.Dragged.Subscribe([this, body](const Pointer& pointer) {
            body->SetVelocity((pointer.World() - GetNode().WorldPosition()) * 20.0f);
        }));
    }
};

void AddWall(Node& board, Vec2 center, Vec2 size) {
    Node& wall = board.AddChild("Wall");
    wall.SetPosition(center);
    wall.Add<Body>(Body::Options{.kind = BodyKind::Static, .shape = Shape::Rectangle(size)});
}

}  // namespace

void BuildCoreScene(Node& root) {
    Node& ground = ui::AddBackground(Canvas::Create(root, "Ground", Layer::Background));
    ground.AddChild("Tray", Place::Fill(24, 210, 24, 500)).Add<Panel>(ui::Theme::Tray()).SetCatchesInput(false);

    Node& board = root.AddChild("Board");
    board.SetLayer(Layer::Board);
    Vec2 size = View::World().Size();
    AddWall(board, {0, -size.y / 2 + 0.65f}, {size.x, 1});
    AddWall(board, {-size.x / 2 - 0.3f, 10}, {1, 30});
    AddWall(board, {size.x / 2 + 0.3f, 10}, {1, 30});
    for (int i = 0; i < 30; ++i) {
        constexpr std::string_view names[] = {"pig_sticker", "octopus_sticker", "donut_sticker", "sunflower_sticker",
                                              "cake_sticker", "fish_sticker", "tractor_sticker"};
        Sprite sprite = Sprites::Get(names[size_t(i) % std::size(names)]);
        Node& sticker = board.AddChild("Sticker");
        sticker.SetPosition({Random::Shared().Range(-2.0f, 2.0f), 2 + 0.6f * float(i)});
        sticker.SetScale(1.1f / std::max(sprite->Size().x, sprite->Size().y));
        sticker.Add<Picture>(sprite);
        sticker.Add<Body>(Body::Options{.shape = Shape::Polygon(sprite->outline)});
        sticker.Add<Throwable>();
    }
}

}  // namespace core
