/*
 * Draws a player's face and the badge that carries it, keeping the badge in step with the shared
 * profile service. The plain badge redraws face, level and ring whenever the service raises
 * Changed. The upgrade badge shuts that path off during a star flight and counts from its own
 * snapshot of stars and level, moving forward with each landing. The order is therefore: start the
 * accrual, grant the stars, play the landings, end the accrual. Its scale animations share one
 * tween handle, so a new one has to kill the one before it.
 */
#include "profile/player_profile_views.h"

#include <algorithm>

#include "engine/particles.h"
#include "frame/vibration_service.h"
#include "ui/tween_animations.h"

namespace profile {

using namespace engine;

// --- The face ---

PlayerProfileVisualiser& PlayerProfileVisualiser::Create(Node& parent, const Placement& placement) {
    // The icon takes the middle 68% of the node on each axis: its anchors run from 0.16 to 0.84,
    // so it grows and shrinks with the frame.
    constexpr float FaceSize = 0.68f;
    Node& node = parent.AddChild("Face", placement);
    auto& visualiser = node.Add<PlayerProfileVisualiser>();
    visualiser._frame = node.AddChild("Frame", Place::Fill()).Add<Picture>(Sprite());
    const Placement middle{
        .anchorMin = Vec2((1 - FaceSize) / 2), .anchorMax = Vec2((1 + FaceSize) / 2), .size = {0, 0}};
    visualiser._icon = node.AddChild("Icon", middle).Add<Picture>(Sprite());
    return visualiser;
}

void PlayerProfileVisualiser::Initialize(const Sprite& icon, const Sprite& frame) {
    SetIcon(icon);
    SetFrame(frame);
}

// --- The badge ---

void PlayerProfileView::OnCreated() {
    Node& node = GetNode();
    // The parts are sized from the node's width at this moment, so the node needs its final size
    // before the component is added.
    const float size = node.Rect().Size().x;
    node.Add<Panel>(ui::Theme::Badge({White, White}));
    auto addRing = [&](Color color) -> Picture& {
        Picture& ring = ui::AddPicture(node, "profile_ring", {0, 0}, Vec2(size * 0.95f));
        ring.SetColor(color);
        return ring;
    };
    addRing(Color::Hex(0xe3d6c3));
    _fillProgress = addRing(ui::Theme::Green.deep);
    _fillProgress->SetFillFrom(FillFrom::Clockwise);
    _playerProfileVisualiser =
        PlayerProfileVisualiser::Create(node, Place::Center({0, 0}, Vec2(size * 0.74f)));
    Node& pill = ui::AddPanel(node, Place::Center({0, -size * 0.46f}, {size * 0.56f, size * 0.34f}),
                              ui::Theme::Badge(ui::Theme::Purple))
                     .GetNode();
    TextStyle style = ui::Theme::OnCandy(size * 0.24f);
    style.smallest = 10;
    _level = ui::AddText(pill, "", Place::Fill(6, 4, 6, 0), style);

    // The service has to be stored before Refresh and the tap handler use it. Refresh is virtual,
    // so in a derived badge this first call already lands in the override.
    _profile = &frame::Service<IPlayerInfoProvider>();
    node.Add<ui::ScaleButton>([this] { _profile->ShowProfilePopUp(); });
    Keep(_profile->Changed.Subscribe([this] { Refresh(); }));
    Refresh();
}

void PlayerProfileView::Refresh() {
    _playerProfileVisualiser->Initialize(_profile->Icon(), _profile->Background());
    const PlayerRewardRoadProgressData progress = _profile->GetCurrentLevelProgress();
    ShowLevel(progress);
    _fillProgress->SetFill(progress.Fraction());
}

void PlayerProfileView::ShowLevel(const PlayerRewardRoadProgressData& progress) {
    // With no next level, the word "max" replaces the number.
    _level->SetText(progress.HasNextLevel ? std::to_string(progress.CurrentLevel) : "max");
}

// --- The badge that stars fly to ---

void PlayerProfileUpgradeView::OnCreated() {
    // The base comes first because it sets _profile and builds the ring. Its call to Refresh
    // reaches the override below, which still draws because no accrual has begun.
    PlayerProfileView::OnCreated();
    const float size = GetNode().Rect().Size().x;
    _particles = GetNode()
                     .AddChild("Sparks", Place::Center({0, 0}, {0, 0}))
                     .Add<Particles>(ParticleStyle{.sprites = {Sprites::Get("sparkle")},
                                                   .colors = {ui::Theme::Yellow.light, White},
                                                   .lifetimeMin = 0.3f,
                                                   .lifetimeMax = 0.6f,
                                                   .speedMin = size,
                                                   .speedMax = size * 3,
                                                   .sizeMin = size * 0.12f,
                                                   .sizeMax = size * 0.3f,
                                                   .drag = 4,
                                                   .radius = size * 0.4f});
}

// While stars are flying, a Changed notice would jump straight to the full new total, so it is
// ignored.
void PlayerProfileUpgradeView::Refresh() {
    if (!_isStarAccrual) PlayerProfileView::Refresh();
}

// Takes the starting point of the count. If the stars were already granted, the snapshot would
// hold the new total and the landings would have nothing left to add.
void PlayerProfileUpgradeView::SetStarAccrualStarted() {
    _isStarAccrual = true;
    _displayedStars = _profile->Stars();
    _displayedLevel = _profile->Level();
}

// Does not redraw: the badge stays as the last landing left it until Changed is raised again.
void PlayerProfileUpgradeView::SetStarAccrualEnded() {
    _isStarAccrual = false;
}

void PlayerProfileUpgradeView::PlayStarCollectAnimation(int delta) {
    constexpr float MaxPunchScale = 1.2f, Punch = 0.18f, PunchDuration = 0.2f, ReturnDuration = 0.1f;
    constexpr float ProgressDuration = 0.2f;
    Node& node = GetNode();
    _scaleTween.Kill();
    // Many stars in quick succession must not enlarge the badge ever further.
    node.SetScale(std::min(node.Scale().x, MaxPunchScale));
    // The punch gets only the room left below the maximum: at scale 1 it is the full 0.18, at 1.1
    // it is 0.1, and at 1.2 it is 0.
    const float room = std::max(0.0f, MaxPunchScale - node.Scale().x);
    _scaleTween = Sequence()
                      .Append(PunchScale(node, Vec2(std::min(Punch, room)), PunchDuration, 4))
                      .Append(ScaleTo(node, 1, ReturnDuration).SetEase(EaseKind::InOutSine))
                      .Play();
    _particles->Burst(6);

    // The cap keeps the count from passing the real total when the deltas add up to more. It also
    // means the stars must be granted before the first one lands, or the count stands still.
    _displayedStars = std::min(_displayedStars + delta, _profile->Stars());
    const PlayerRewardRoadProgressData progress = _profile->GetLevelProgress(_displayedStars);
    if (progress.CurrentLevel != _displayedLevel) {
        _displayedLevel = progress.CurrentLevel;
        ShowLevel(progress);
        // On a new level the ring restarts from empty so that it doesn't run backwards. With
        // thresholds 10 and 30, going from 8 to 12 stars fills it from 0 to 0.1 instead of
        // shrinking it from 0.8. At the top it is set full at once.
        _fillProgress->SetFill(progress.HasNextLevel ? 0 : 1);
    }
    _progressTween.Kill();
    _progressTween = FillTo(_fillProgress->GetNode(), progress.Fraction(), ProgressDuration)
                         .SetEase(EaseKind::OutSine)
                         .Play();
}

void PlayerProfileUpgradeView::Splash() {
    constexpr float Duration = 0.7f;
    const float size = GetNode().Rect().Size().x;
    Node& face = GetNode().AddChild("Splash", Place::Center({0, 0}, Vec2(size * 0.95f)));
    // The mask cuts the slanted light to the badge's circle. Both live in a temporary node that is
    // destroyed when the sweep completes.
    face.Add<Mask>(size / 2);
    constexpr Color Light = White.WithAlpha(0.7f);
    Node& light = face.AddChild("Light", Place::Center({0, 0}, {size * 0.3f, size * 1.6f}));
    light.Add<Panel>(PanelStyle{.top = Light, .bottom = Light, .radius = 0});
    light.SetRotation(-45);
    ui::TweenGraphicSplash(light, face, size * 0.3f, Duration)
        .GetTweenAnimation()
        .OnComplete([face = Ref<Node>(face)] { face->Destroy(); })
        .Play();
}

void PlayerProfileUpgradeView::PlayLevelUpAnimation() {
    constexpr float MaxScale = 1.2f, MinScale = 0.8f, Duration = 0.5f;
    constexpr int Pulses = 3;
    Node& node = GetNode();
    _scaleTween.Kill();
    Sequence pulses;
    // Three pulses of half a second up and half a second down take 3 seconds. The first two fall
    // to 0.8 and the last to 1, so the badge ends at its normal size.
    for (int i = 0; i < Pulses; ++i)
        pulses.Append(ScaleTo(node, MaxScale, Duration).SetEase(EaseKind::InOutSine))
            .AppendCallback([this] {
                frame::Vibrate();
                _particles->Burst(14);
            })
            .Append(ScaleTo(node, i + 1 < Pulses ? MinScale : 1, Duration).SetEase(EaseKind::InOutSine));
    _scaleTween = pulses.Link(node).Play();
    Splash();
}

}  // namespace profile
