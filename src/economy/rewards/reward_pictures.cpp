#include "economy/rewards/reward_pictures.h"

namespace economy {

using namespace engine;

Sprite AsSticker(Sprite sprite) {
    std::string name = sprite ? sprite->name + "_sticker" : "";
    return sprite && Sprites::Has(name) ? Sprites::Get(name) : sprite;
}

ParticleStyle Confetti(float speed) {
    return {.sprites = {Sprites::Get("confetti_1"), Sprites::Get("confetti_2"), Sprites::Get("confetti_3"),
                        Sprites::Get("confetti_4")},
            .colors = {Color::Hex(0xffd469), Color::Hex(0xff8a75), Color::Hex(0x6dcdfd), Color::Hex(0x8edb5e),
                       Color::Hex(0xc9a2ff), Color::Hex(0xff9ed2)},
            .lifetimeMin = 0.9f,
            .lifetimeMax = 1.8f,
            .speedMin = speed * 0.3f,
            .speedMax = speed,
            .sizeMin = 34,
            .sizeMax = 64,
            .endSize = 0.6f,
            .spinMin = -600,
            .spinMax = 600,
            .gravity = {0, -2000},
            .drag = 1.6f};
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
