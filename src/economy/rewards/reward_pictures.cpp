#include "economy/rewards/reward_pictures.h"

#include "ui/theme.h"

namespace economy {

using namespace engine;

Sprite AsSticker(Sprite sprite) {
    std::string name = sprite ? sprite->name + "_sticker" : "";
    return sprite && Sprites::Has(name) ? Sprites::Get(name) : sprite;
}

ParticleStyle Confetti(ParticleStyle flight) {
    using namespace ui::Theme;
    flight.colors = {Green.light, Blue.light, Coral.light, Purple.light, Yellow.light, White};
    for (const char* name : {"confetti_1", "confetti_2", "confetti_3", "confetti_4", "star_white"})
        flight.sprites.push_back(Sprites::Get(name));
    return flight;
}

ParticleStyle Confetti(float speed) {
    return Confetti({.lifetimeMin = 0.9f,
                     .lifetimeMax = 1.8f,
                     .speedMin = speed * 0.3f,
                     .speedMax = speed,
                     .sizeMin = 34,
                     .sizeMax = 64,
                     .endSize = 0.6f,
                     .spinMin = -600,
                     .spinMax = 600,
                     .gravity = {0, -2000},
                     .drag = 1.6f});
}

ParticleStyle Sparkles(float speed, float size) {
    return {.sprites = {Sprites::Get("sparkle")},
            .colors = {White, Color::Hex(0xfff1a8), Color::Hex(0xffe27a)},
            .lifetimeMin = 0.3f,
            .lifetimeMax = 0.75f,
            .speedMin = speed * 0.3f,
            .speedMax = speed,
            .sizeMin = size * 0.4f,
            .sizeMax = size,
            .drag = 3};
}

}  // namespace economy
