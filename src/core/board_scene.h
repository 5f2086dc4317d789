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

/// A board with everything around it: the row of emitters, the top bar, the buttons below and the trash, all
/// connected. The core board and the boards of events are this scene with different options. They add the
/// first stickers and their own parts, and tell Board() when it may be saved.
class BoardScene : public engine::Component {
  public:
    struct Options {
        board::Board::Options board;
        /// There is one emitter for each book, in this order.
        std::vector<std::string> stickerBookIds;
        /// Null: merges bring no delivery items on this board.
        board::IDeliveries* deliveries = nullptr;
        economy::EnergyType energyType = economy::EnergyType::Base;
        const board::EmitCalculatorKind* calculator = nullptr;
        board::EmittersHandler::Options emitters;
        /// Event boards answer these in their own way. When left out, the scene does what the main board
        /// does.
        std::function<void(const std::string& stickerBookId)> emitterClosed;
        std::function<void()> notEnoughEnergy;
        /// The text of the green button; without a text there is no button.
        std::string mainButtonText = "Stick it!";
        std::function<void()> mainButtonClicked;
        /// The events and offers beside the board.
        live::IconSlotService::Options slots;
    };

    BoardScene();
    ~BoardScene() override;

    /// Raised two frames after the scene was put together, when it can be seen.
    engine::Signal<> OnInitializeFast;
    /// Raised when the first stickers are in place, and again after every later wave of them.
    engine::Signal<> OnInitialized;
    engine::Signal<> BackButtonClicked, SettingsButtonClicked;
    /// A finished book was tapped; the board is stored by then.
    engine::Signal<const std::string&> OnGoToStickerBook;
    /// Both are raised at every merge, the second with the sticker that stayed.
    engine::Signal<> OnMerge;
    engine::Signal<board::Sticker&> OnMergeCallback;
    engine::Signal<board::Sticker&> OnFullMerge;  ///< The sticker was collected.
    engine::Signal<> OnProgressBarUpdated;        ///< The collected sticker has reached its emitter.
    engine::Signal<const std::string&> OnEmitterComplete;
    engine::Signal<> OnPick, OnMoveToTrash, OnStickerSpawnedFromEmitter;
    /// The player has already been told.
    engine::Signal<> NotEnoughEnergy, OnNotEnoughGems;
    engine::Signal<> DeliveryElementSent;

    /// Stores the board, but not before it is complete.
    void Save();
    board::Board& Board() const { return *_board; }
    board::EmittersHandler& Emitters() const { return *_emitters; }
    board::EmitCalculator& Calculator() const { return *_calculator; }
    board::TrashZone& Trash() const { return *_trash; }
    board::CustomEmitter& CustomEmitter() const { return *_customEmitter; }
    /// The canvas of everything around the board.
    engine::Node& Interface() const { return *_interface; }
    CorePopUp& TopBar() const { return *_topBar; }
    /// The green button; null when there is none.
    engine::Node* MainButton() const { return _mainButton.Get(); }
    const Options& GetOptions() const { return _options; }

  protected:
    /// The middle of the row of emitters.
    static constexpr float EmittersFromTop = 320;
    /// Builds the scene. Before this call there is only the empty tray.
    void Assemble(Options options);
    /// The stickers as they were left.
    void RestoreBoard();
    void OnCreated() override;

  private:
    void BuildBoard(content::IStickerBooksInformer& informer);
    void BuildTopBar(engine::Node& canvas);
    void BuildButtons(engine::Node& canvas);
    void StandOnBanner(float height);
    void ConnectBoard(content::IStickerBooksInformer& informer);
    void Collect(board::Sticker& sticker);
    void OpenStickerBook(const std::string& stickerBookId);
    board::Emitter* FinishedBook() const;
    void OpenFinishedBook();
    void ShowWhetherBookIsFinished();
    void ShowNotEnoughGems();
    engine::Routine TellWhenSeen();

    Options _options;
    std::unique_ptr<board::EmitCalculator> _calculator;
    engine::Ref<engine::Node> _tray;
    float _bannerHeight = 0;
    engine::Ref<engine::Node> _interface;
    float _above = 0;  ///< The distance from the screen's upper edge to the tray.
    engine::Ref<board::Board> _board;
    engine::Ref<board::CustomEmitter> _customEmitter;
    engine::Ref<board::EmittersHandler> _emitters;
    engine::Ref<board::TrashZone> _trash;
    engine::Ref<CorePopUp> _topBar;
    engine::Ref<engine::Node> _mainButton;
};

}  // namespace core
