// The finale of a book: colour rises through the background, each sticker comes to life when the colour
// reaches it, and finally particles burst out of the picture.

#include <algorithm>

#include "book/cool_finish_view.h"
#include "book/stickers_map.h"
#include "economy/rewards/reward_pictures.h"
#include "engine/random.h"
#include "frame/audio_service.h"
#include "frame/vibration_service.h"
#include "ui/particle_animation.h"
#include "ui/widgets.h"

namespace book {

using namespace engine;

namespace {

Routine PlaySoundSoon() {
    constexpr float Delay = 0.5f;
    co_await Seconds(Delay);
    frame::Service<frame::IAudioService>().PlaySound(frame::KindOfSound::StickerBookComplete);
}

}  // namespace

Routine StickersMap::FinishAnimation(float delay) {
    co_await Seconds(delay);
    Routine zoomOut = _options.camera->DoMaxOrthographicSize();
    co_await std::move(zoomOut);
    Run(PlaySoundSoon());
    if (_options.useCoolFinishAnimation) ShowCoolView();
    Routine coloring = ColorIn();
    co_await std::move(coloring);
    Routine end = _options.useCoolFinishAnimation ? LongEnd() : ShortEnd();
    co_await std::move(end);
    OnWinAnimationEnd.Raise();
}

void StickersMap::ShowCoolView() {
    constexpr float Size = 10, PartOfPicture = 1;
    const Vec2 picture = Picture().Size();
    ShowCoolFinishAnimationView(
        GetNode(), Picture().Center(),
        _options.isAdaptiveSize ? PartOfPicture * std::min(picture.x, picture.y) : Size);
}

Routine StickersMap::ColorIn() {
    constexpr float Duration = 3;
    const Box picture = Picture();
    _coloredBackground->GetNode().SetActive(true);
    _coloredBackground->SetFillFrom(FillFrom::Bottom);
    _coloredBackground->SetFill(0);
    Node& line = GetNode().AddChild("Gleam");
    line.SetOrder(1000);
    auto& gleam = line.Add<Particles>(ParticleStyle{.sprites = {Sprites::Get("sparkle")},
                                                    .colors = {White, ui::Theme::Yellow.light},
                                                    .lifetimeMin = 0.4f,
                                                    .lifetimeMax = 0.9f,
                                                    .speedMin = 0.2f,
                                                    .speedMax = 1.2f,
                                                    .sizeMin = 0.15f,
                                                    .sizeMax = 0.5f,
                                                    .boxSize = {picture.Size().x, 0.3f}});
    gleam.Emit(60);

    Stickers asleep = _instantiatedStickers;
    const TweenHandle filling =
        FillTo(_coloredBackground->GetNode(), 1, Duration).SetEase(EaseKind::InOutSine).Play();
    while (filling.IsPlaying()) {
        const float height = Lerp(picture.min.y, picture.max.y, _coloredBackground->Fill());
        line.SetPosition({picture.Center().x, height});
        std::erase_if(asleep, [height](StickerBookMapSticker* sticker) {
            if (sticker->GetNode().Position().y > height) return false;
            sticker->Hop();
            return true;
        });
        co_await NextFrame();
    }
    gleam.Stop();
    ShowColor(true);
    AddGlow();
    Twinkle();
}

void StickersMap::AddGlow() {
    constexpr float Width = 1.1f;
    const Box picture = Picture();
    auto& panel = ui::AddPanel(GetNode(), Place::Center(picture.Center(), picture.Size()),
                               {.radius = 0.5f,
                                .shadow = Width,
                                .shadowOffset = {0, 0},
                                .shadowColor = ui::Theme::Yellow.light.WithAlpha(0.8f)});
    // The picture can still be moved and enlarged.
    panel.SetCatchesInput(false);
    Node& glow = panel.GetNode();
    glow.SetOrder(-2);
    glow.SetAlpha(0);
    FadeTo(glow, 1, 1).Play();
}

void StickersMap::Twinkle() {
    constexpr float SparksASecond = 9;
    const Box picture = Picture();
    Node& node = GetNode().AddChild("Twinkles");
    node.SetOrder(1000);
    node.SetPosition(picture.Center());
    node.Add<Particles>(ParticleStyle{.sprites = {Sprites::Get("sparkle")},
                                      .colors = {White, ui::Theme::Yellow.light},
                                      .lifetimeMin = 0.8f,
                                      .lifetimeMax = 1.6f,
                                      .speedMin = 0,
                                      .speedMax = 0.1f,
                                      .sizeMin = 0.4f,
                                      .sizeMax = 0.9f,
                                      .tiltMax = 0,
                                      .spinMin = -20,
                                      .spinMax = 20,
                                      .growth = 0.4f,
                                      .boxSize = picture.Size() * 0.9f})
        .Emit(SparksASecond);
}

void StickersMap::Boom(Vec2 place, int count) {
    ui::UiParticleAnimation::Create(GetNode(), place,
                                    economy::Confetti({.lifetimeMin = 1,
                                                       .lifetimeMax = 2.2f,
                                                       .speedMin = 3,
                                                       .speedMax = 9,
                                                       .sizeMin = 0.2f,
                                                       .sizeMax = 0.45f,
                                                       .endSize = 0.6f,
                                                       .gravity = {0, -5},
                                                       .drag = 2.2f}),
                                    AboveStickers)
        .StartEffect(count);
    frame::Vibrate();
}

Routine StickersMap::ShortEnd() {
    constexpr float DelayBetweenBooms = 0.233f, LevelEndDelay = 0.8f;
    constexpr Vec2 Offsets[] = {{-3, 2.5f}, {3, 3.5f}, {0, 0}, {-2.8f, -3}, {3, -2}, {0, 4.6f}};
    for (Vec2 offset : Offsets) {
        Boom(Picture().Center() + offset, 26);
        co_await Seconds(DelayBetweenBooms);
    }
    co_await Seconds(LevelEndDelay);
}

Routine StickersMap::LongEnd() {
    constexpr float DelayBeforeParticles = 0.4f, DelayBeforeEnd = 2.2f;
    co_await Seconds(DelayBeforeParticles);
    Run(EndlessParticles());
    co_await Seconds(DelayBeforeEnd);
}

Routine StickersMap::EndlessParticles() {
    constexpr float Delay = 0.45f;
    while (true) {
        const Box picture = Picture();
        Random& random = Random::Shared();
        Boom({random.Range(picture.min.x, picture.max.x), random.Range(picture.min.y, picture.max.y)}, 12);
        co_await Seconds(Delay);
    }
}

}  // namespace book
