/*
 * Opens a chest as a piñata that is tapped until it bursts. Build makes the nodes; a run then goes
 * through PrepareShow, Show, Begin and SetInputActive, after which HandleTap swings a key for a
 * tap and RegisterHit counts it at the moment of impact. The last hit sets _isComplete and leaves
 * input off, and Open, Hide and ResetOpening end the run. The order matters because Begin saves
 * the image's pose, from which the recoils are computed and to which ResetOpening returns.
 */
#include "economy/rewards/pinata_chest_opener.h"

#include <fmt/core.h>

#include <cmath>

#include "economy/rewards/reward_pictures.h"
#include "engine/random.h"
#include "frame/audio_service.h"
#include "frame/vibration_service.h"
#include "ui/widgets.h"

namespace economy {

using namespace engine;

namespace {

constexpr int FullBreakConfettiParticles = 100;
/// The confetti of the earlier hits grows in these steps.
constexpr float ConfettiDivider = 5;
/// One piece in five flies on slowly, as a trail.
constexpr int TrailShare = 5;

// Turns a vector counterclockwise with y pointing up; the factor is pi / 180. {1, 0} turned by 90
// degrees becomes {0, 1}.
Vec2 Rotated(Vec2 vector, float degrees) {
    float angle = degrees * 0.0174532925f, c = std::cos(angle), s = std::sin(angle);
    return {vector.x * c - vector.y * s, vector.x * s + vector.y * c};
}

/// Adds a few jagged lines that begin in the middle.
Node& AddCracks(Node& parent) {
    struct Line {
        Vec2 from, to;
        float width;
    };
    constexpr Line lines[] = {
        {{8, 12}, {-46, 66}, 13},   {{-46, 66}, {-40, 122}, 10}, {{-46, 66}, {-104, 84}, 8},
        {{8, 12}, {62, 52}, 13},    {{62, 52}, {74, 108}, 9},    {{62, 52}, {122, 46}, 9},
        {{8, 12}, {-14, -52}, 13},  {{-14, -52}, {-76, -74}, 9}, {{-14, -52}, {18, -104}, 10},
        {{18, -104}, {6, -142}, 7}, {{8, 12}, {82, -36}, 10},    {{82, -36}, {104, -84}, 7}};
    Node& cracks = parent.AddChild("Cracks", Place::Center({0, -10}, {0, 0}));
    cracks.SetScale(0.85f);
    for (const Line& line : lines) {
        Vec2 way = line.to - line.from;
        float length = std::hypot(way.x, way.y);
        // A line is a rounded panel, centred between its ends and longer by its own width so that
        // neighbours overlap at the joints. The first goes by (-54, 54): about 76.4 long, so the
        // panel is 89.4 long and turned by 135 degrees.
        auto& panel = ui::AddPanel(
            cracks, Place::Center((line.from + line.to) / 2.0f, {length + line.width, line.width}),
            {.top = Color::Hex(0x53204f), .bottom = Color::Hex(0x53204f), .radius = 99});
        panel.SetCatchesInput(false);
        panel.GetNode().SetRotation(std::atan2(way.y, way.x) / 0.0174532925f);
    }
    return cracks;
}

}  // namespace

PinataChestOpener& PinataChestOpener::Build(Node& parent) {
    constexpr Vec2 Size{400, 400};
    Node& root = parent.AddChild("PinataOpener", Place::Center({0, 0}, Size), false);
    auto& opener = root.Add<PinataChestOpener>();
    opener._visualRoot = root;
    auto& image = ui::AddPicture(root, Sprite{}, {0, 0}, Size);
    opener._hitImage = image;
    // A child of the image, so the cracks move, turn and squash with it.
    opener._crackOverlay = AddCracks(image.GetNode());
    opener._tapZone = image.GetNode().Add<ui::ScaleButton>([&opener] { opener.HandleTap(); });
    // The button sits on the image node, whose scale the recoil sets, so a press animation would
    // compete for the same value.
    opener._tapZone->SetActiveScaleAnimation(false);
    opener._tapCounter = ui::AddText(root, "", Place::Center({0, -330}, {700, 90}),
                                     ui::Theme::OnCandy(ui::Theme::Large * 0.75f));
    // Confetti hangs on the root and not on the image, so the recoil doesn't drag the pieces
    // along.
    auto addConfetti = [&root](float speed) -> Particles& {
        return root.AddChild("Confetti", Place::Center({0, 0}, {0, 0})).Add<Particles>(Confetti(speed));
    };
    opener._hitConfetti = addConfetti(1500);
    opener._hitConfettiTrail = addConfetti(600);
    opener._burst = ChestBurst::Build(root);
    // One key is enough, as input stays off while it swings. The pivot set here is the point the
    // key turns about, and HandleTap reads it back to aim the head.
    opener._keyPool = ObjectPool<Picture>(
        {.size = 1, .container = root, .build = [](Node& container) -> Picture& {
             auto& key = ui::AddPicture(container, "pinata_key_sticker", {0, 0}, Vec2(175));
             key.GetNode().SetPivot({0.25f, 0.25f});
             key.SetCatchesInput(false);
             return key;
         }});
    return opener;
}

void PinataChestOpener::PrepareShow() {
    _visualRoot->SetScale(_pinataScaleMultiplier);
    _visualRoot->SetActive(false);
}

Routine PinataChestOpener::Show(Sprite chestSprite) {
    _hitImage->SetSprite(AsSticker(chestSprite));
    _hitImage->GetNode().SetAlpha(1);
    _crackOverlay->SetAlpha(0);
    _tapCounter->GetNode().SetAlpha(0);
    _burst.Clear();
    // The drop takes 0.55 s and the swinging 0.6 s, so the routine ends after about 1.15 s.
    _visualRoot->SetActive(true);
    Ref<Node> image = _hitImage->GetNode();
    image->SetAnchoredPosition({0, 900});
    // The piñata comes down on its rope and swings until it rests.
    Sequence arrival;
    arrival.Append(AnchoredMoveTo(image, {0, 0}, 0.55f).SetEase(EaseKind::OutBack));
    arrival.Append(PunchRotation(image, 9, 0.6f, 5, 0.8f));
    auto playing = arrival.Play();
    co_await playing;
}

void PinataChestOpener::Begin(frame::IVibrationService* vibrationService) {
    _vibrationService = vibrationService;
    const Node& image = _hitImage->GetNode();
    // Must be read when the arrival is over: a pose taken in mid-air would become the place that
    // each recoil returns to.
    _rest = {image.AnchoredPosition(), image.Scale(), image.Rotation()};
    _tapCount = 0;
    _isComplete = false;
    // The first blow comes from a random side; HandleTap then alternates.
    _firstHitDirection = {Random::Shared().Value() < 0.5f ? -1 : 1, 0};
    _crackOverlay->SetAlpha(0);
    UpdateTapCounter();
}

void PinataChestOpener::UpdateTapCounter() {
    _tapCounter->SetText(fmt::format("Taps to open {}", _requiredTaps - _tapCount));
}

void PinataChestOpener::SetInputActive(bool isActive) {
    // Once the taps are used up, true still shows the counter but no longer accepts a tap.
    _tapZone->GetNode().SetInteractable(isActive && _tapCount < _requiredTaps);
    _tapCounter->GetNode().SetAlpha(isActive ? 1 : 0);
}

void PinataChestOpener::HandleTap() {
    // Blocks a second swing until this one completes and SetInputActive turns input on again.
    _tapZone->GetNode().SetInteractable(false);
    Vec2 outward = _tapCount % 2 == 0 ? _firstHitDirection : -_firstHitDirection;

    Ref<Node> key = _keyPool.GetElement()->GetNode();
    Ref<Picture> picture = key->Get<Picture>();
    const Node& image = _hitImage->GetNode();
    // Converted to the root's space, because the key is a child of the root and is positioned
    // there.
    Vec2 centre = _visualRoot->ToLocal(image.ToWorld(image.Rect().Center()));
    float mid = (_keySwingStartAngle + _keySwingEndAngle) / 2;
    // The place of the key's pivot at which its head touches the middle.
    Vec2 head = Rotated((_keyHeadPoint - key->Pivot()) * key->Size() * _keyScaleMultiplier, mid);
    Vec2 impact = centre - head;
    bool fromRight = outward.x >= 0;
    // A blow from the other side runs through the same angles backwards; both pass through mid at
    // the impact.
    float windupAngle = fromRight ? _keySwingStartAngle : _keySwingEndAngle;
    float followAngle = fromRight ? _keySwingEndAngle : _keySwingStartAngle;
    Vec2 windup = impact + outward * _keyApproachDistance + Vec2(0, _keyWindupLift);
    key->SetPosition(Lerp(impact, windup, 0.65f));
    key->SetRotation(Lerp(windupAngle, mid, 0.25f));
    key->SetScale(_keyScaleMultiplier);
    key->SetActive(true);

    Sequence swing;
    // Appends the move and joins the turn and the scaling to it, so the three run together as one
    // step.
    auto step = [&](Vec2 position, float angle, float scale, float duration, EaseKind ease) {
        swing.Append(MoveTo(key, position, duration).SetEase(ease));
        swing.Join(RotateTo(key, angle, duration, false).SetEase(ease));
        swing.Join(ScaleTo(key, scale, duration).SetEase(ease));
    };
    float half = _keySwingDuration / 2;
    step(windup, windupAngle, _keyScaleMultiplier * _keyWindupScaleMultiplier, _keyWindupDuration,
         EaseKind::OutCubic);
    step(impact, mid, _keyScaleMultiplier, half, EaseKind::InCubic);
    swing.AppendCallback([this] { RegisterHit(); });
    swing.AppendInterval(_keyHitStopDuration);
    step(impact - outward * (0.5f * _keyApproachDistance) + Vec2(0, -25), followAngle, _keyScaleMultiplier,
         half, EaseKind::OutCubic);
    swing.AppendCallback([key] { key->SetActive(false); });
    // Giving the key back here also covers a swing that ResetOpening cuts short. The references
    // are checked because the opener or the key may be gone by then.
    swing.OnKill([self = Ref<PinataChestOpener>(this), picture] {
        if (!self || !picture) return;
        picture->GetNode().SetActive(false);
        self->_keyPool.ReturnElementToPool(*picture);
    });
    // RegisterHit hasn't run yet, hence the + 1. With three taps required, the first two recoil
    // and turn input on again, while the third leaves the image to Open.
    if (_tapCount + 1 < _requiredTaps) {
        // The wave exp(-d * t) * sin(f * t) peaks where tan(f * t) = f / d. With f = 20 and d = 10
        // that is at about 0.055 s with a height of about 0.51; dividing by this height makes the
        // recoil distance exact. Neither value may be 0.
        float peakTime = std::atan(_recoilFrequency / _recoilDamping) / _recoilFrequency;
        float peakWave = std::sin(_recoilFrequency * peakTime) * std::exp(-_recoilDamping * peakTime);
        Vec2 peakOffset = -outward * (_recoilDistanceFraction * image.Size().x * std::abs(_rest.scale.x));
        // Starts at the impact, while the key is held still. The value runs linearly from 0 to the
        // duration over that same duration, so it is the elapsed time in seconds.
        swing.Insert(_keyWindupDuration + half,
                     Number(0, _recoilDuration, _recoilDuration, [=, this](float elapsed) {
                         AnimateRecoil(elapsed, peakOffset, outward, peakWave);
                     }).SetEase(EaseKind::Linear));
        swing.OnComplete([this] {
            ReturnToRest();
            SetInputActive(true);
        });
    }
    swing.SetTarget(this).Link(GetNode(), true).Play();
}

void PinataChestOpener::AnimateRecoil(float elapsed, Vec2 peakOffset, Vec2 outward, float peakWave) {
    // A damped swing whose first peak is 1.
    float wave = std::exp(-_recoilDamping * elapsed) * std::sin(_recoilFrequency * elapsed) / peakWave;
    Node& image = _hitImage->GetNode();
    image.SetAnchoredPosition(_rest.position + peakOffset * wave);
    image.SetRotation(_rest.rotation + wave * outward.x * _twistDegrees);
    // With a squash of 0.2, the peak makes the image 0.8 as wide and 1.1 times as high; the swing
    // back reverses this.
    image.SetScale(_rest.scale * Vec2(1 - _squashAmount * wave, 1 + _squashAmount * wave / 2));
}

// The damped wave needn't be exactly 0 when the recoil ends, so the saved pose is set outright.
void PinataChestOpener::ReturnToRest() {
    Node& image = _hitImage->GetNode();
    image.SetAnchoredPosition(_rest.position);
    image.SetRotation(_rest.rotation);
    image.SetScale(_rest.scale);
}

// With three taps required, the hits give 20, 40 and 100 pieces. Earlier hits are capped at 100
// too, which matters from the fifth on.
int PinataChestOpener::ConfettiCount(int hit, int requiredTaps) {
    if (hit >= requiredTaps) return FullBreakConfettiParticles;
    float growing = std::nearbyint(FullBreakConfettiParticles / ConfettiDivider * float(hit));
    return std::min(FullBreakConfettiParticles, int(growing));
}

void PinataChestOpener::RegisterHit() {
    frame::PlaySound(frame::KindOfSound::PeniataHit);
    ++_tapCount;
    UpdateTapCounter();
    if (_vibrationService) _vibrationService->StartVibration();
    _crackOverlay->SetAlpha(float(_tapCount) / float(_requiredTaps));

    // Of 20 pieces, 4 go to the trail and 16 to the main burst; the subtraction keeps the total at
    // count.
    int count = ConfettiCount(_tapCount, _requiredTaps), trail = count / TrailShare;
    const Node& image = _hitImage->GetNode();
    for (auto* confetti : {&_hitConfetti, &_hitConfettiTrail})
        (*confetti)->GetNode().SetWorldPosition(image.ToWorld(image.Rect().Center()));
    _hitConfetti->Burst(count - trail);
    _hitConfettiTrail->Burst(trail);
    _isComplete = _tapCount >= _requiredTaps;
}

Routine PinataChestOpener::Open() {
    Ref<Node> image = _hitImage->GetNode();
    Sequence bursting;
    bursting.Append(ScaleTo(image, 1.22f, 0.16f).SetEase(EaseKind::OutQuad));
    bursting.Join(PunchRotation(image, 8, 0.16f, 14, 1));
    // The burst starts after 0.16 s, just before the image fades, so that it covers the
    // disappearance.
    bursting.AppendCallback([this] { _burst.Play(40); });
    bursting.Append(ScaleTo(image, 1.5f, 0.12f).SetEase(EaseKind::OutQuad));
    bursting.Join(FadeTo(image, 0, 0.12f));
    auto playing = bursting.Play();
    co_await playing;
}

Routine PinataChestOpener::Hide() {
    // Wait until everything in the air has come down.
    co_await Seconds(1.4f);
    _visualRoot->SetActive(false);
}

void PinataChestOpener::ResetOpening() {
    // Comes first, or a running swing could still register a hit or move the image after the
    // reset.
    KillTweens(this);
    SetInputActive(false);
    _crackOverlay->SetAlpha(0);
    // Also undoes the scale of 1.5 that Open leaves behind, which the next Begin would otherwise
    // save as the rest pose.
    ReturnToRest();
    _hitImage->GetNode().SetAlpha(1);
    _visualRoot->SetScale(1);
    _isComplete = false;
}

}  // namespace economy
