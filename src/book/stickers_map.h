#pragma once

#include <vector>

#include "book/camera_engine.h"
#include "book/map_sticker.h"
#include "book/paste_animation.h"
#include "content/packs/level_data_loader.h"

namespace book {

/// A book's picture: the background, a place for every sticker, and the frame around them. It doesn't store
/// what the player has pasted: the scene does.
class StickersMap : public engine::Component {
  public:
    static StickersMap& Create(engine::Node& scene);

    /// A sticker was pasted. The scene is the first listener and stores it.
    engine::Signal<int> OnStickerPasted;
    engine::Signal<> OnAllStickersPasted;
    engine::Signal<> OnWinAnimationEnd;

    struct Options {
        engine::Ref<CameraEngine> camera = {};  ///< Shows the whole picture at the end.
        bool isAllStickersPasted = false;
        bool addHardBySticker = false;
        bool useCoolFinishAnimation = false;
        bool isAdaptiveSize = false;  ///< The finale's effects are as large as the picture.
    };
    void Initialize(const content::LevelData& levelData, const content::StickerBookRepository& repository,
                    const Options& options);

    using Stickers = std::vector<StickerBookMapSticker*>;
    /// The places that are still empty.
    const Stickers& ActiveStickers() const { return _activeStickers; }
    const Stickers& InstantiatedStickers() const { return _instantiatedStickers; }
    StickerBookMapSticker* FindActive(int index) const;
    engine::Box Picture() const { return _coloredBackground->Bounds(); }

    /// False when that place is not empty. `from` is where the sticker was let go.
    bool TryDoAutoPaste(int index, std::optional<engine::Vec2> from = {});
    /// The next empty place, whether or not its sticker was collected: for testers.
    bool TryDoAutoPaste();
    void ShowFinishAnimation() { Run(FinishAnimation(0)); }

  private:
    void AddBackground(const content::StickerBookStickerInfo& info);
    void ShowColor(bool isColored);
    void AddFrame();
    void AddHard(const StickerBookMapSticker& sticker);
    engine::Routine FinishAnimation(float delay);
    void ShowCoolView();
    engine::Routine ColorIn();
    engine::Routine ShortEnd();
    engine::Routine LongEnd();
    engine::Routine EndlessParticles();
    void Boom(engine::Vec2 place, int count);
    void AddGlow();
    void Twinkle();

    Options _options;
    engine::Ref<engine::Picture> _paleBackground, _coloredBackground;
    Stickers _activeStickers, _instantiatedStickers;
    PasteStickerAnimationHandler _pasteAnimations;
};

}  // namespace book
