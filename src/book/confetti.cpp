#include "book/confetti.h"

#include "ui/theme.h"

namespace book {

using namespace engine;

ParticleStyle Confetti(ParticleStyle flight) {
    using namespace ui::Theme;
    flight.colors = {Green.light, Blue.light, Coral.light, Purple.light, Yellow.light, White};
    for (const char* name : {"confetti_1", "confetti_2", "confetti_3", "confetti_4", "star_white"})
        flight.sprites.push_back(Sprites::Get(name));
    return flight;
}

void RainConfetti(Node& canvas) {
    constexpr float SlipsASecond = 14;
    Node& sky = canvas.AddChild("Confetti", Place::At({0.5f, 1}, {0, 60}, {0, 0}));
    sky.Add<Particles>(Confetti({.lifetimeMin = 3,
                                 .lifetimeMax = 5,
                                 .speedMin = 60,
                                 .speedMax = 130,
                                 .angleMin = 235,
                                 .angleMax = 305,
                                 .sizeMin = 22,
                                 .sizeMax = 44,
                                 .endSize = 0.8f,
                                 .boxSize = {canvas.Rect().Size().x, 40}}))
        .Emit(SlipsASecond);
}

}  // namespace book
