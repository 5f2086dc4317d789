#pragma once

#include "content/packs/smart_bundle_loader.h"
#include "ui/multi_text.h"

namespace minigame {

/// The colours of the glass box and of what is drawn over it.
struct FruitBoxLook {
    engine::Color Top = engine::Color::Hex(0xfff5e3), Bottom = engine::Color::Hex(0xfdeed6);
    engine::Color Rim = engine::White;
    engine::Color Line = engine::Color::Hex(0xc4b1e4);            ///< Above it a run is lost.
    engine::Color NotEnoughSpace = engine::Color::Hex(0xff6a5c);  ///< The same line while it is crossed.
    engine::Color Trajectory = engine::Color::Hex(0x8d78dd);
    RECORD(Top, Bottom, Rim, Line, NotEnoughSpace, Trajectory)
};

/// Particles that drift behind the box.
struct FruitParticlesLook {
    float PerSecond = 0;
    float Size = 60, Speed = 130;  ///< In canvas units.
    bool IsRising = false;
    RECORD(PerSecond, Size, Speed, IsRising)
};

struct FallStickersSkinConfig {
    static constexpr char BundleAssetName[] = "skin_config.json";
    engine::Color Color{0, 0, 0, 0};  ///< Behind the box; a transparent one keeps the game's own.
    engine::Color NumberColor = engine::White;
    FruitBoxLook Box;
    FruitParticlesLook Particles;
    std::string InfoPopUp;  ///< Which of the pop-ups explains the game, see how_to_play.h.
    RECORD(Color, NumberColor, Box, Particles, InfoPopUp)
};

/// How one event of the fruit drop looks. The game's own look replaces what a theme leaves out.
struct FruitMergeSkinBundle : content::SmartBundle {
    FallStickersSkinConfig SkinConfig;
    std::vector<engine::Sprite> TutorIcons;  ///< One for each page of the pop-up that explains the game.
    engine::Sprite TitleSprite;              ///< Stands on both sides of the event's name.
    engine::Sprite HolderSprite;             ///< Carries the fruit over the box.
    engine::Sprite ParticleSprite;
    engine::Sprite BackgroundPatternSprite;               ///< Repeated over the whole screen, behind the box.
    engine::Sprite BackgroundSprite;                      ///< On the event's pop-ups, behind the book's icon.
    engine::Sprite MiniSectionBgSprite, SectionBgSprite;  ///< The grounds of the widget and the menu card.
    engine::Sprite SectionIcon;                           ///< On the card, in place of the book's icon.
    RECORD(SkinConfig, TutorIcons, TitleSprite, HolderSprite, ParticleSprite, BackgroundPatternSprite,
           BackgroundSprite, MiniSectionBgSprite, SectionBgSprite, SectionIcon)

    /// Adds colour, pattern and particles to the scene's plain background.
    void DressGround(engine::Node& ground) const;
    /// The event's name as this theme writes it.
    ui::MultiTextStructure MultiTextStructureTemplate() const;
};

}  // namespace minigame
