#include "minigame/glass_box.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "board/groups.h"
#include "engine/physics.h"
#include "engine/time.h"
#include "frame/math_utils.h"
#include "ui/widgets.h"

namespace minigame {

using namespace engine;

namespace {

/// The glass is drawn like the interface, in units of which a phone's screen is 1080 wide.
constexpr float Unit = 10 / 1920.0f;

Placement PlaceOf(const Box& box) {
    return Place::Center(box.Center() / Unit, box.Size() / Unit);
}

}  // namespace

// --- The dotted line ---

void TrajectoryLine::OnCreated() {
    constexpr int Dots = 26;
    constexpr float Size = 0.1f;
    const Sprite dot = Sprites::Get("circle");
    for (int i = 0; i < Dots; ++i) {
        Node& node = GetNode().AddChild("Dot");
        node.SetScale(frame::MathUtils::CalculateScale(*dot, Size));
        _dots.push_back(node.Add<Picture>(dot));
    }
}

void TrajectoryLine::OnLateFrame() {
    constexpr float Gap = 0.19f, Speed = 0.4f, FadeIn = 0.25f, Deepest = 7;
    _shownFor += Time::Delta();
    const Node& space = *GetNode().Parent();
    const Vec2 from = space.ToWorld(_start), to = space.ToWorld(_start - Vec2(0, Deepest));
    const float scale = glm::distance(from, to) / Deepest;
    const auto hit =
        Physics::RayCast(from, {0, -1}, Deepest * scale, board::Groups::Stickers | board::Groups::Walls);
    const float length = hit.body ? hit.distance / scale : Deepest;
    const float run = std::fmod(_shownFor * Speed, Gap);
    for (size_t i = 0; i < _dots.size(); ++i) {
        const float way = float(i) * Gap + run;
        _dots[i]->GetNode().SetActive(way < length);
        _dots[i]->GetNode().SetPosition(_start - Vec2(0, way));
        const float fade = std::min({1.0f, way / Gap, (length - way) / Gap, _shownFor / FadeIn});
        _dots[i]->SetColor(Lerp(_color, White, 0.55f * way / length).WithAlpha(fade * 0.9f));
    }
}

// --- The box ---

BoxWrapper& BoxWrapper::Create(Node& parent, const FruitBoxLook& look, const Sprite& holder) {
    Node& arena = parent.AddChild("Box");
    arena.SetLayer(Layer::Board);
    auto& box = arena.Add<BoxWrapper>(look);
    box.Build(holder);
    return box;
}

void BoxWrapper::Build(const Sprite& sprite) {
    _shell = GetNode().AddChild("Shell");
    BuildGlass();
    BuildWalls();

    _trajectory = GetNode().AddChild("Trajectory", false).Add<TrajectoryLine>(_look.Trajectory);
    _holder = GetNode().AddChild("Holder");
    constexpr float HolderSize = 0.7f;
    Node& view = _holder->AddChild("View");
    auto& picture = view.Add<Picture>(sprite ? sprite : Sprites::Get("magnet"));
    const float scale = frame::MathUtils::CalculateScale(*picture.GetSprite(), HolderSize);
    view.SetScale(scale);
    view.SetPosition({0, HolderSize * 0.4f});
    if (!sprite) picture.SetEffect({Effect::Kind::Outline, White, 0.035f / scale});
    MoveHolder(0, HolderTips);
}

void BoxWrapper::BuildGlass() {
    constexpr float Rim = 0.07f;
    Node& glass = _shell->AddChild("Glass");
    glass.SetScale(Unit);
    Box outside{Inside.min - Rim, Inside.max + Vec2(Rim, 0)};
    // The box is open at the top, so the panel's upper end is cut off.
    Node& cut = glass.AddChild("Cut", PlaceOf({outside.min - 0.3f, outside.max + Vec2(0.3f, 0)}));
    cut.Add<Mask>();
    PanelStyle style = ui::Theme::Tray();
    style.top = _look.Top, style.bottom = _look.Bottom, style.rimColor = _look.Rim;
    style.rim = Rim / Unit;
    style.inner = 0;
    const Box whole{outside.min, outside.max + Vec2(0, 0.6f)};
    const Vec2 middle =
        (whole.Center() - Box{outside.min - 0.3f, outside.max + Vec2(0.3f, 0)}.Center()) / Unit;
    ui::AddPanel(cut, Place::Center(middle, whole.Size() / Unit), style).SetCatchesInput(false);
    for (float x : {outside.min.x + Rim / 2, outside.max.x - Rim / 2})
        ui::AddPanel(glass, PlaceOf(Box::Around({x, outside.max.y}, {Rim, Rim * 1.6f})),
                     {.top = _look.Rim, .bottom = _look.Rim, .radius = 99})
            .SetCatchesInput(false);

    constexpr int Dashes = 15;
    constexpr float Margin = 0.1f;
    const float step = (Inside.Size().x - 2 * Margin) / Dashes;
    for (int i = 0; i < Dashes; ++i) {
        const Vec2 center{Inside.min.x + Margin + step * (float(i) + 0.5f), MaxTopLine};
        auto& dash = ui::AddPanel(glass, PlaceOf(Box::Around(center, {step * 0.55f, 0.04f})), {.radius = 99});
        dash.SetCatchesInput(false);
        dash.SetColor(_look.Line);
        _topLine.push_back(dash);
    }
}

void BoxWrapper::BuildWalls() {
    constexpr float Thickness = 1, Height = 14;
    auto add = [this](Vec2 center, Vec2 size) {
        Node& wall = _shell->AddChild("Wall");
        wall.SetPosition(center);
        wall.Add<Body>(Body::Options{.kind = BodyKind::Kinematic,
                                     .shape = Shape::Rectangle(size),
                                     .friction = 0.3f,
                                     .bounce = 0,
                                     .group = board::Groups::Walls,
                                     .pushes = true});
    };
    add({0, Inside.min.y - Thickness / 2}, {Inside.Size().x + 2 * Thickness, Thickness});
    for (float x : {Inside.min.x - Thickness / 2, Inside.max.x + Thickness / 2})
        add({x, Inside.min.y + Height / 2}, {Thickness, Height});
}

bool BoxWrapper::IsNoSpace() const {
    constexpr int Areas = 4;
    constexpr float Height = 0.35f, BelowLine = 0.1f;
    // Only falling fruits count as moving: a full heap stays full when the next fruit jostles it.
    constexpr float AtRest = 3;
    std::vector<Body*> found;
    const float width = Inside.Size().x / Areas;
    for (int i = 0; i < Areas; ++i) {
        const Vec2 center{Inside.min.x + width * (float(i) + 0.5f), MaxTopLine - BelowLine - Height / 2};
        const Vec2 size = Vec2(width, Height) * GetNode().WorldScale();
        found.clear();
        Physics::OverlapBox(GetNode().ToWorld(center), size, 0, board::Groups::Stickers, found);
        const bool isBusy = !found.empty() && std::ranges::all_of(found, [](const Body* body) {
            return glm::length(body->Velocity()) < AtRest;
        });
        if (!isBusy) return false;
    }
    return true;
}

void BoxWrapper::Fit(const Box& room) {
    _room = room;
    Stand();
}

void BoxWrapper::SetDistance(float distance) {
    _distance = distance;
    Stand();
}

void BoxWrapper::Stand() {
    const Vec2 ratio = _room.Size() / Needed.Size();
    const float scale = std::min(ratio.x, ratio.y);
    GetNode().SetScale(scale / _distance);
    GetNode().SetPosition((_room.Center() - Needed.Center() * scale) / _distance);
}

void BoxWrapper::SetActiveNotEnoughSpaceWarning(bool isOn) {
    if (std::exchange(_isWarning, isOn) == isOn) return;
    for (auto& dash : _topLine) dash->SetColor(isOn ? _look.NotEnoughSpace : _look.Line);
}

void BoxWrapper::MoveHolder(float x, float fruitBottom) {
    _holder->SetPosition({x, HolderTips});
    _trajectory->SetStart({x, fruitBottom});
}

Sprite BoxWrapper::TakePicture(float top) {
    constexpr float PixelsPerUnit = 140;
    const Box area{Inside.min - 0.1f, {Inside.max.x + 0.1f, std::max(Inside.max.y, top) + 0.05f}};
    const Vec2 pixels = area.Size() * PixelsPerUnit;
    return DrawToSprite(GetNode(), area, int(pixels.x), int(pixels.y));
}

void BoxWrapper::Shuffle(std::function<void()> kick, std::function<void()> onComplete) {
    constexpr float Away = 1.2f, ZoomSeconds = 1;
    auto step = [this](float from, float to, EaseKind ease) {
        return Number(from, to, ZoomSeconds, [this](float distance) { SetDistance(distance); }).SetEase(ease);
    };
    auto pose = [this](Vec2 at, float turn, float seconds, EaseKind ease) {
        Sequence move;
        move.Append(MoveTo(_shell, at, seconds).SetEase(ease))
            .Join(RotateTo(_shell, turn, seconds).SetEase(ease));
        return move;
    };
    Sequence tossing;
    for (const float side : {1.0f, -1.0f, 1.0f, -1.0f})
        tossing.Append(pose({side * 0.2f, -0.15f}, side * 9, 0.16f, EaseKind::OutSine))
            .AppendCallback(kick)
            .Append(pose({-side * 0.2f, 0.45f}, -side * 5, 0.12f, EaseKind::InSine))
            .Append(pose({0, 0}, 0, 0.26f, EaseKind::OutSine));
    Sequence()
        .Append(step(1, Away, EaseKind::OutSine))
        .Append(std::move(tossing))
        .Append(step(Away, 1, EaseKind::InSine))
        .OnComplete(std::move(onComplete))
        .Link(GetNode())
        .Play();
}

}  // namespace minigame
