#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "board/board.h"
#include "board/emitters/emitters_handler.h"
#include "live/icon_slots.h"

namespace board {
class CustomEmitter;
class EmitCalculator;
class IDeliveries;
class TrashZone;
struct EmitCalculatorKind;
}  // namespace board

namespace core {

class CorePopUp;

/// A board with everything around it: the row of emitters, the top bar, the buttons below and the trash, and
/// how they answer each other. The core board and those of the events are this scene with other options; they
/// add the first stickers and what is theirs alone, and tell Board() when it may be saved.
class BoardScene : public engine::Component {
  public:
    struct Options {
        board::Board::Options board;
        /// One emitter for each, in this order.
        std::vector<std::string> stickerBookIds;
        /// Null: no items for them come to light here.
        board::IDeliveries* deliveries = nullptr;
        economy::EnergyType energyType = economy::EnergyType::Base;
        const board::EmitCalculatorKind* calculator = nullptr;
        board::EmittersHandler::Options emitters;
        /// What event boards answer in their own way; left out: as the main board does.
        std::function<void(const std::string& stickerBookId)> emitterClosed;
        std::function<void()> notEnoughEnergy;
        /// The green button; without a text there is none.
        std::string mainButtonText = "Stick it!";
        std::function<void()> mainButtonClicked;
        /// What runs beside the board.
        live::IconSlotService::Options slots;
    };

    BoardScene();
    ~BoardScene() override;

    /// Two frames after the scene was put together: it can be seen.
    engine::Signal<> OnInitializeFast;
    /// The first stickers are in place; again after every later wave of them.
    engine::Signal<> OnInitialized;
    engine::Signal<> BackButtonClicked, SettingsButtonClicked;
    /// A finished book was tapped; the board is stored by then.
    engine::Signal<const std::string&> OnGoToStickerBook;
    /// Every merge, and then the same with the sticker that stayed.
    engine::Signal<> OnMerge;
    engine::Signal<board::Sticker&> OnMergeCallback;
    engine::Signal<board::Sticker&> OnFullMerge;  ///< It was collected.
    engine::Signal<> OnProgressBarUpdated;        ///< It has reached its emitter.
    engine::Signal<const std::string&> OnEmitterComplete;
    engine::Signal<> OnPick, OnMoveToTrash, OnStickerSpawnedFromEmitter;
    /// The player was told.
    engine::Signal<> NotEnoughEnergy, OnNotEnoughGems;
    engine::Signal<> DeliveryElementSent;

    /// Nothing is stored before the board stands.
    void Save();
    board::Board& Board() const { return *_board; }
    board::EmittersHandler& Emitters() const { return *_emitters; }
    board::EmitCalculator& Calculator() const { return *_calculator; }
    board::TrashZone& Trash() const { return *_trash; }
    board::CustomEmitter& CustomEmitter() const { return *_customEmitter; }
    /// The canvas of everything around the board.
    engine::Node& Interface() const { return *_interface; }
    CorePopUp& TopBar() const { return *_topBar; }
    /// The green one; null when there is none.
    engine::Node* MainButton() const { return _mainButton.Get(); }
    const Options& GetOptions() const { return _options; }

  protected:
    /// The middle of the row of emitters.
    static constexpr float EmittersFromTop = 320;
    /// Before it is called nothing but the empty tray is there.
    void Assemble(Options options);
    /// The stickers as they were left; what it answers was stored.
    board::ActiveStickersSaveData RestoreBoard();
    void OnCreated() override;

  private:
    void BuildBoard(content::IStickerBooksInformer& informer);
    void BuildTopBar(engine::Node& canvas);
    void BuildButtons(engine::Node& canvas);
    void StandOnBanner(float height);
    void ConnectBoard(content::IStickerBooksInformer& informer);
    void Collect(board::Sticker& sticker);
    void OpenStickerBook(const std::string& stickerBookId);
    void OpenFinishedBook();
    void ShowNotEnoughGems();
    engine::Routine TellWhenSeen();

    Options _options;
    std::unique_ptr<board::EmitCalculator> _calculator;
    engine::Ref<engine::Node> _tray;
    float _bannerHeight = 0;
    engine::Ref<engine::Node> _interface;
    float _above = 0;  ///< From the screen's upper edge to the tray.
    engine::Ref<board::Board> _board;
    engine::Ref<board::CustomEmitter> _customEmitter;
    engine::Ref<board::EmittersHandler> _emitters;
    engine::Ref<board::TrashZone> _trash;
    engine::Ref<CorePopUp> _topBar;
    engine::Ref<engine::Node> _mainButton;
};

}  // namespace core
