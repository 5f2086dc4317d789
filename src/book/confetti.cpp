#include "book/confetti.h"

#include "ui/theme.h"

namespace book {

using namespace engine;

ParticleStyle Confetti() {
    using namespace ui::Theme;
    ParticleStyle style{.colors = {Green.light, Blue.light, Coral.light, Purple.light, Yellow.light, White}};
    for (const char* name : {"confetti_1", "confetti_2", "confetti_3", "confetti_4", "star_white"})
        style.sprites.push_back(Sprites::Get(name));
    return style;
}

void RainConfetti(Node& canvas) {
    constexpr float SlipsASecond = 14;
    Node& sky = canvas.AddChild("Confetti", Place::At({0.5f, 1}, {0, 60}, {0, 0}));
    ParticleStyle style = Confetti();
    style.lifetimeMin = 3;
    style.lifetimeMax = 5;
    style.speedMin = 60;
    style.speedMax = 130;
    style.angleMin = 235;
    style.angleMax = 305;
    style.sizeMin = 22;
    style.sizeMax = 44;
    style.endSize = 0.8f;
    style.boxSize = {canvas.Rect().Size().x, 40};
    sky.Add<Particles>(std::move(style)).Emit(SlipsASecond);
}

}  // namespace book
