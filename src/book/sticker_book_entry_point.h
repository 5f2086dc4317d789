#pragma once

#include <optional>
#include <string>

#include "book/stickers_palette.h"
#include "core/sticker_book_payload.h"
#include "economy/currency/currency_storage.h"
#include "frame/popups/pop_up_policy.h"

namespace core {
class CorePopUp;
class TutorFingerAnimator;
}  // namespace core
namespace profile {
class PlayerProfileUpgradeView;
}

namespace book {

class CameraEngine;
class HintButton;
class StickerBookInputHandler;
class StickerBookMapInputHandler;
class StickerBookMapSticker;
class StickerBookPopUp;
class StickersMap;

/// The scene of one visit to a sticker book. It builds and connects the picture, the palette and everything
/// around them, and stores every pasted sticker at once.
class StickerBookEntryPoint : public engine::Component {
  public:
    engine::Signal<> OnAllStickersPasted, OnStickerPasted, FinishAnimationEnd;
    engine::Signal<> OnNextLevelButtonClicked, OnHomeButtonClicked, OnSettingsButtonClicked;
    engine::Signal<economy::CurrencyType> HintActivated;

    /// Call it once. Returns whether the collected stickers now paste themselves.
    bool Initialize(const std::string& stickerBookId, content::LevelDataPtr levelData,
                    const core::StickerBookConfigurationFlags& flags);
    void StopAutoPasteAnimation() { _autoPaste.Stop(); }

    /// Whether the book was finished already when this visit began.
    bool IsAllStickersPasted() const { return _isAllStickersPasted; }
    /// 0 until the book is open.
    int StickersCount() const {
        return _levelData ? int(_levelData->StickerBookData.StickerBookStickers.size()) : 0;
    }
    /// A sticker of the palette and its place; null when there is none to show.
    struct Pair {
        StickerBookPaletteSticker* sticker = nullptr;
        StickerBookMapSticker* place = nullptr;
        explicit operator bool() const { return place; }
    };
    Pair GetStickersPair() const;
    void FocusNextSticker();
    /// Switches both pasting and moving the map.
    void SetInputsEnabled(bool isEnabled);
    /// Shows the way out at the end of a visit that finished the book.
    void ShowPlayButton();

    StickersMap& Map() const { return *_map; }
    StickersPalette& Palette() const { return *_palette; }
    CameraEngine& Camera() const { return *_camera; }
    StickerBookInputHandler& Pasting() const { return *_pasting; }
    StickerBookMapInputHandler& MapInput() const { return *_mapInput; }
    StickerBookPopUp& Hud() const { return *_hud; }

    /// Call the first before the stars are granted; the second shows their flight to the player's badge.
    void SetPlayerProfileStarsAccrualStarted();
    engine::Routine ShowPlayerProfileStars(economy::IAPPayout payout, bool isLevelUp);
    /// Shows the player's badge instead of the currency bar, or the other way round.
    void ShowPlayerProfile(bool isShown);

  protected:
    void OnCreated() override;
    void OnLateFrame() override;
    void OnDestroyed() override { ShowPlayerProfile(false); }

  private:
    void BuildInterface();
    void ConnectMap();
    void BuildBoosters();
    engine::TweenHandle StartCamera(bool isAutoPaste);
    // These return whether there was anything to do.
    bool TryShowHint();
    bool TryUseAutoPasteBooster();
    /// Continues a wand that was interrupted when the player left the book or the game.
    bool TryResumeAutoPasteBooster(const engine::TweenHandle& introZoom);
    engine::Routine PasteAll(std::vector<int> indexes, engine::TweenHandle introZoom);
    void HandlePaste(int index);
    void HandleAllPasted();
    bool ShouldShowBackButton() const;
    void TryShowBackButton(bool isAnimated);
    void UpdateView();
    /// The height at the bottom of the screen that is covered.
    float CoveredHeight() const;
    engine::Routine AutoPasteAnimation(engine::TweenHandle introZoom);

    std::shared_ptr<const content::LevelData> _levelData;
    std::optional<content::StickerBookRepository> _repository;
    std::shared_ptr<content::StickerBookAnalyticRepository> _analytics;
    core::StickerBookConfigurationFlags _flags;
    bool _isAllStickersPasted = false;
    std::optional<frame::PolicyInForce> _profileInPlaceOfCounters;

    engine::Ref<engine::Node> _rays, _bottom, _boosters;
    engine::Ref<HintButton> _hintButton;
    engine::Ref<core::TutorFingerAnimator> _hintFinger;
    engine::Ref<StickersMap> _map;
    engine::Ref<CameraEngine> _camera;
    engine::Ref<StickersPalette> _palette;
    engine::Ref<StickerBookPopUp> _hud;
    engine::Ref<core::CorePopUp> _corePopUp;
    engine::Ref<StickerBookInputHandler> _pasting;
    engine::Ref<StickerBookMapInputHandler> _mapInput;
    engine::Ref<profile::PlayerProfileUpgradeView> _playerProfileView;
    engine::RoutineHandle _autoPaste;
};

}  // namespace book
