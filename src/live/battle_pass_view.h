#pragma once

#include <memory>
#include <vector>

#include "frame/popups/pop_up.h"
#include "live/battle_pass_cell.h"
#include "live/event_wrapper.h"

namespace live {

/// The text colours of a pass's own look; a transparent colour keeps the default.
struct BattlePassSkinConfigSo {
    static constexpr char BundleAssetName[] = "skin_config.json";
    engine::Color PassLevelTextColor{0, 0, 0, 0}, FreeTextColor{0, 0, 0, 0};
    RECORD(PassLevelTextColor, FreeTextColor)
};
/// The pack of such a look. Where a picture is missing, the game's own drawing stays. The second background
/// and the pattern repeat.
struct BattlePassSkinBundle : content::SmartBundle {
    BattlePassSkinConfigSo SkinConfig;
    engine::Sprite SecondBackground, BottomBackground, BottomPattern, PassLevelBadge, FreeCell, PaidCell,
        FreeIcon;
    RECORD(SkinConfig, SecondBackground, BottomBackground, BottomPattern, PassLevelBadge, FreeCell, PaidCell,
           FreeIcon)
};

class BattlePassView;

/// Makes a label show the level of a window's pass, or the next level.
class BattlePassLevelView : public engine::Component {
  public:
    enum class Shown { Current, Next };
    BattlePassLevelView(BattlePassView& window, Shown shown = Shown::Current)
        : _window(window), _shown(shown) {}

  protected:
    void OnCreated() override;

  private:
    void Refresh();
    engine::Ref<BattlePassView> _window;
    Shown _shown;
};

/// The window of a pass: its levels from top to bottom, a free and a paid reward at each, and the ticket that
/// opens the paid ones. It belongs to the scene of its event, which tells it how many points there are:
///
///     _pass = BattlePassView::Create(scene);
///     _pass->Initialize(event);
///     _pass->ShowCount(pastedStickers);
class BattlePassView : public frame::PopUp {
  public:
    BattlePassView() : PopUp(frame::PopUpShowCurrencyAndHideBanner) {}
    /// Makes the window, still hidden, in a canvas of its own over the scene.
    static BattlePassView& Create(engine::Node& scene);

    engine::Signal<> LevelChanged, RewardCollected, BuyBattlePassButtonClicked;
    /// Anything that the window shows has changed, also what another model of the pass has stored.
    engine::Signal<> Redrawn;
    engine::Signal<BattlePassCell&, const BattlePassCellInfo&> RewardCollectedFree, RewardCollectedPaid;

    void Build() override;
    /// Once. The window pays out what the player collects in it, and sells the ticket while the event runs.
    void Initialize(std::shared_ptr<UniqueEventWrapper> event);
    /// For a pass without an event, which has no ticket.
    void Initialize(const BattlePassConfig& config);
    bool IsInitialized() const { return _isInitialized; }
    /// From now on the window pays out what the player collects in it; the rewards fly from their cells.
    void GrantCollected(UniqueEventType type);

    /// Tells the event's whole count, which raises the level and moves the bar.
    void ShowCount(int count);
    /// The two halves of ShowCount: the first changes only the stored level, the second only what is seen.
    void UpdateBattlePassLevelBacked(int count);
    void UpdateBattlePassLevelFront(int levelForShow, float localProgress);
    void IncrementLevel();

    /// Null until Initialize.
    BattlePassModel* Model() const { return _model.get(); }
    int Level() const { return _model ? _model->Level() : 0; }
    int MaxLevel() const { return _model ? _model->MaxLevel() : 0; }
    bool HasUncollectedRewards() const { return _model && _model->HasUncollectedRewards(); }
    bool IsPurchased() const { return _model && _model->IsPurchased(); }

    /// The first cell that can be collected, from the top, free before paid; null when there is none.
    engine::Node* FetchUncollectedCellTransform() const;
    engine::Node& BuyButton() const { return *_buyButton; }

    void ShowPopUp() override;
    /// Shows the window without a tap. When the player closes it, the ticket is not offered.
    void ShowByItself();

  protected:
    /// Offers the ticket now and then.
    void PopUpClose() override;

  private:
    struct Section {
        BattlePassCell *free, *paid;
        engine::Ref<engine::Node> level, reached;
        engine::Ref<engine::Label> levelText;
        engine::Ref<engine::Panel> bar;
    };
    void AddSection(int index);
    void UpdateViewFast();
    void UpdateBuyPart();
    void Collect(BattlePassCell& cell);
    void Buy();
    void TryOpenTicketOffer();
    void SmoothAutoscroll(float speed);
    void ScrollToLevel(int level, float speed);
    void ApplySkin(const BattlePassSkinBundle& skin);
    engine::TextStyle LevelStyle(float size) const;

    std::shared_ptr<UniqueEventWrapper> _event;
    std::unique_ptr<BattlePassModel> _model;
    std::vector<Section> _sections;
    int _partialLevel = 0;
    float _partialProgress = 0;
    bool _isInitialized = false, _isUnasked = false;

    engine::Ref<engine::Scroll> _scroll;
    engine::Ref<engine::Label> _title, _badgeText, _freeText;
    engine::Ref<engine::Node> _badge, _buyButton, _bottom, _freeColumn;
    engine::Ref<engine::Picture> _secondBackground, _bottomBackground, _bottomPattern;
    engine::Color _levelTextColor{0, 0, 0, 0};
};

/// Opens the pass's window. The button shows the present level and whether rewards wait.
class OpenBattlePassButton : public engine::Component {
  public:
    static OpenBattlePassButton& Create(engine::Node& parent, const engine::Placement& placement,
                                        BattlePassView& window);

  private:
    void Refresh();
    engine::Ref<BattlePassView> _window;
    engine::Ref<engine::Node> _notification;
};

}  // namespace live
