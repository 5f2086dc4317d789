/*
 * Turns a theme bundle into things on the screen: a function that frames an event's name with two
 * pictures, and a background made of colour, repeated pattern and drifting particles. Each part
 * depends on its own sprite or setting, so a theme may supply some and omit others.
 */
#include "minigame/skin.h"

#include "engine/particles.h"

namespace minigame {

using namespace engine;

ui::MultiTextStructure FruitMergeSkinBundle::MultiTextStructureTemplate() const {
    if (!TitleSprite) return {};
    // The sprite is captured by value, so the returned function does not refer back to the bundle.
    // Index 0 puts the first picture ahead of the row's existing children.
    return [sprite = TitleSprite](Node& row, Node& textPlace) {
        const float size = textPlace.Size().y * 0.9f;
        ui::AddPicture(row, sprite, {0, 0}, Vec2(size)).GetNode().SetSiblingIndex(0);
        ui::AddPicture(row, sprite, {0, 0}, Vec2(size));
    };
}

void FruitMergeSkinBundle::DressGround(Node& ground) const {
    const Color color = SkinConfig.Color;
    if (color.a > 0)
        ground.Get<Panel>()->SetStyle({.top = Lerp(color, White, 0.4f), .bottom = color, .radius = 0});
    if (const Sprite& pattern = BackgroundPatternSprite) {
        auto& picture = ground.AddChild("Pattern", Place::Fill()).Add<Picture>(pattern);
        picture.SetTiled(pattern->pixels);
        picture.SetCatchesInput(false);
    }
    const FruitParticlesLook& look = SkinConfig.Particles;
    if (!ParticleSprite || look.PerSecond <= 0) return;
    // Lifetime is derived from speed, so the distance covered stays the same at any speed: at 130
    // units a second the shortest life is 2000 / 130, about 15.4 s, in which the slowest particle,
    // at 104, covers 1600 units.
    constexpr float Across = 1300, Height = 2000;
    const float way = look.IsRising ? 90 : 270;
    Node& source =
        ground.AddChild("Particles", Place::At({0.5f, look.IsRising ? 0.0f : 1.0f}, {0, 0}, {0, 0}));
    source
        .Add<Particles>(ParticleStyle{.sprites = {ParticleSprite},
                                      .lifetimeMin = Height / look.Speed,
                                      .lifetimeMax = Height / look.Speed * 1.3f,
                                      .speedMin = look.Speed * 0.8f,
                                      .speedMax = look.Speed * 1.2f,
                                      .angleMin = way - 8,
                                      .angleMax = way + 8,
                                      .sizeMin = look.Size * 0.6f,
                                      .sizeMax = look.Size,
                                      .endSize = 1,
                                      .spinMin = -40,
                                      .spinMax = 40,
                                      .growth = 0.5f,
                                      .boxSize = {Across, 0}})
        .Emit(look.PerSecond);
}

}  // namespace minigame
