/*
 * Moves a chest through its opening, one routine for each step: Show lets it fall to the ground,
 * Open rattles it and swaps in the open sprite, and Hide shrinks it away. All three work on the
 * same picture, so each has to end before the next begins. ChestBurst adds the light and the
 * confetti; it holds only Refs, so a copy plays the same effects.
 */
#include "economy/rewards/chest_opener.h"

#include "economy/rewards/reward_pictures.h"
#include "ui/widgets.h"

namespace economy {

using namespace engine;

namespace {

// The angles spread 55 degrees to either side of 90.
ParticleStyle FlyingUp() {
    ParticleStyle style = Confetti(2400);
    style.angleMin = 35;
    style.angleMax = 145;
    return style;
}

}  // namespace

ChestBurst ChestBurst::Build(Node& parent) {
    ChestBurst burst;
    auto& flash = ui::AddPicture(parent, "glow", {0, 0}, Vec2(1100));
    flash.SetCatchesInput(false);
    flash.SetColor(Color::Hex(0xfffbe0));
    burst.flash = flash.GetNode();
    burst.flash->SetAlpha(0);
    burst.confetti = parent.AddChild("Confetti", Place::Center({0, 0}, {0, 0})).Add<Particles>(FlyingUp());
    burst.sparkles =
        parent.AddChild("Sparkles", Place::Center({0, 0}, {0, 0})).Add<Particles>(Sparkles(1200, 110));
    return burst;
}

void ChestBurst::Play(int count) const {
    // A flash left from the burst before would go on scaling and fading this one. The sequence
    // gets the flash as its target below, so that it can be found here.
    KillTweens(flash.Get());
    flash->SetScale(0.3f);
    flash->SetAlpha(1);
    Sequence light;
    light.Append(ScaleTo(flash, 1.5f, 0.45f).SetEase(EaseKind::OutCubic));
    light.Join(FadeTo(flash, 0, 0.45f).SetEase(EaseKind::InQuad));
    light.SetTarget(flash.Get()).Play();
    confetti->Burst(count);
    // A burst of 60 comes with 15 sparkles.
    sparkles->Burst(count / 4);
}

void ChestBurst::Clear() const {
    flash->SetAlpha(0);
    confetti->Stop(true);
    sparkles->Stop(true);
}

AutoChestOpener& AutoChestOpener::Build(Node& parent) {
    constexpr Vec2 Size{560, 560};
    Node& root = parent.AddChild("AutoOpener", Place::Center({0, -40}, Size), false);
    auto& opener = root.Add<AutoChestOpener>();
    opener._visualRoot = root;
    auto& chest = ui::AddPicture(root, Sprite{}, {0, -Size.y / 2}, Size);
    chest.SetCatchesInput(false);
    // The pivot is on the ground, so that squashing leaves the lower edge in place.
    chest.GetNode().SetPivot({0.5f, 0});
    opener._chestIcon = chest;
    opener._burst = ChestBurst::Build(root);
    return opener;
}

void AutoChestOpener::PrepareShow() {
    _visualRoot->SetScale(1);
    _visualRoot->SetAlpha(1);
    _visualRoot->SetActive(false);
}

Routine AutoChestOpener::Show(Sprite chestSprite) {
    // The lower edge of the root, where Build has put the chest: -560 / 2. If the size there
    // changes, this must follow.
    constexpr float Ground = -280;
    _closed = chestSprite;
    _chestIcon->SetSprite(AsSticker(chestSprite));
    _burst.Clear();
    _visualRoot->SetActive(true);
    Ref<Node> chest = _chestIcon->GetNode();
    chest->SetRotation(0);
    // Tall and narrow in the air, flat and wide on landing. Width times height stays near 1 (0.86
    // * 1.2 = 1.03), so the chest seems to keep its volume.
    chest->SetScale({0.86f, 1.2f});
    chest->SetAnchoredPosition({0, Ground + 1500});

    Sequence drop;
    drop.Append(AnchoredMoveTo(chest, {0, Ground}, 0.36f).SetEase(EaseKind::InQuad));
    drop.Append(ScaleTo(chest, {1.26f, 0.7f}, 0.07f).SetEase(EaseKind::OutQuad));
    drop.AppendCallback([burst = _burst] { burst.sparkles->Burst(8); });
    drop.Append(ScaleTo(chest, {0.92f, 1.12f}, 0.13f).SetEase(EaseKind::OutQuad));
    drop.Append(ScaleTo(chest, 1, 0.3f).SetEase(EaseKind::OutBack));
    drop.AppendInterval(0.15f);
    auto playing = drop.Play();
    co_await playing;
}

Routine AutoChestOpener::Open() {
    Ref<Node> chest = _chestIcon->GetNode();
    Sequence rattle;
    // The strength is in degrees for the turn and is scaled down for the squeeze: 4 gives 0.048, 9
    // gives 0.108. Each round takes 0.31 seconds.
    for (float strength : {4.0f, 6.0f, 9.0f}) {
        rattle.Append(PunchRotation(chest, strength, 0.26f, 12, 1));
        rattle.Join(PunchScale(chest, {0.012f * strength, -0.012f * strength}, 0.26f, 4, 0.6f));
        rattle.AppendInterval(0.05f);
    }
    rattle.Append(ScaleTo(chest, {1.2f, 0.74f}, 0.16f).SetEase(EaseKind::OutQuad));
    // The sprite changes while the chest is flattest and the flash covers it. A sprite named "a"
    // is replaced by "a_open"; if there is none, the closed one stays.
    rattle.AppendCallback([this] {
        std::string open = _closed ? _closed->name + "_open" : "";
        if (Sprites::Has(open)) _chestIcon->SetSprite(AsSticker(Sprites::Get(open)));
        _burst.Play(60);
    });
    rattle.Append(ScaleTo(chest, {0.88f, 1.24f}, 0.1f).SetEase(EaseKind::OutQuad));
    rattle.Append(ScaleTo(chest, 1, 0.26f).SetEase(EaseKind::OutBack));
    auto playing = rattle.Play();
    co_await playing;
}

Routine AutoChestOpener::Hide() {
    Ref<Node> chest = _chestIcon->GetNode();
    Sequence leave;
    leave.AppendInterval(0.2f);
    leave.Append(ScaleTo(chest, 0, 0.35f).SetEase(EaseKind::InBack));
    // Wait until everything in the air has come down.
    leave.AppendInterval(1);
    auto playing = leave.Play();
    co_await playing;
    _visualRoot->SetActive(false);
}

}  // namespace economy
