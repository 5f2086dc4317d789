#include "book/cool_finish_view.h"

#include <cmath>
#include <numbers>

#include "engine/tween.h"
#include "ui/idle.h"
#include "ui/widgets.h"

namespace book {

using namespace engine;

namespace {

/// Places and sizes are parts of the whole view.
Node& AddSprite(Node& parent, const char* sprite, Vec2 place, float size) {
    return ui::AddPicture(parent, sprite, place, Vec2(size)).GetNode();
}

/// Stars fly out from the middle one after another, and then circle.
void AddWreath(Node& view) {
    constexpr int Stars = 12;
    constexpr float Radius = 0.42f, Size = 0.13f, Interval = 0.06f, Duration = 0.7f;
    Node& wreath = view.AddChild("Wreath", Place::Center({0, 0}, Vec2(1)));
    wreath.Add<ui::IdleMotion>(ui::Spin(14));
    for (int i = 0; i < Stars; ++i) {
        const float angle = 2 * std::numbers::pi_v<float> * float(i) / Stars;
        Node& star = AddSprite(wreath, "player_profile_star_sticker", {0, 0}, Size);
        star.SetScale(0);
        const float delay = Interval * float(i);
        ScaleTo(star, i % 2 ? 0.7f : 1, Duration).SetEase(EaseKind::OutBack).SetDelay(delay).Play();
        AnchoredMoveTo(star, Radius * Vec2(std::sin(angle), std::cos(angle)), Duration)
            .SetEase(EaseKind::OutBack)
            .SetDelay(delay)
            .Play();
    }
}

void AddCheer(Node& view) {
    // The view is laid out in canvas units, like letters and rims, and scaled down.
    constexpr float Unit = 1 / 900.0f;
    Node& cheer = view.AddChild("Cheer", Place::Center({0, 0}, {760, 190}));
    ui::AddPanel(cheer, Place::Fill(), ui::Theme::Ribbon(ui::Theme::Purple));
    ui::AddText(cheer, "Complete!", Place::Fill(40, 14, 40, 0), ui::Theme::OnCandy(120));
    cheer.SetScale(0);
    ScaleTo(cheer, Unit, 0.5f).SetEase(EaseKind::OutBack).SetDelay(0.5f).Play();
}

}  // namespace

void ShowCoolFinishAnimationView(Node& map, Vec2 middle, float size) {
    constexpr float Stay = 3.4f, FadeDuration = 0.6f;
    constexpr int Above = 1500;
    Node& view = map.AddChild("CoolFinishAnimationView", Place::Center(middle, Vec2(1)));
    view.SetScale(size);
    view.SetOrder(Above);
    Node& rays = AddSprite(view, "bgunionrays3", {0, 0}, 1.5f);
    rays.Get<Picture>()->SetColor(ui::Theme::Yellow.light.WithAlpha(0.6f));
    rays.Add<ui::IdleMotion>(ui::Spin());
    AddWreath(view);
    AddCheer(view);
    FadeTo(view, 0, FadeDuration)
        .SetDelay(Stay)
        .OnComplete([gone = Ref<Node>(view)] { gone->Destroy(); })
        .Play();
}

}  // namespace book
