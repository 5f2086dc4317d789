#pragma once

#include <optional>
#include <string>

#include "board/emitters/emitter_model.h"
#include "engine/visuals.h"
#include "ui/recycling_layout.h"

namespace engine {
class Particles;
}
namespace ui {
class IconFetcher;
class ProgressBar;
class ScaleButton;
}  // namespace ui

namespace board {

struct BoardEvents;

/// The card above the board that belongs to one book: a tap drops one of its stickers. It shows how far the
/// book is, colours its picture in while the player has to wait, and leads to the book once all stickers are
/// collected. The board's events tell the outcome of each tap.
class Emitter : public engine::Component, public ui::ILayoutItem {
  public:
    enum class ViewState { Ready, Closed, Completed, Cooldown, Default };
    static constexpr engine::Vec2 Size{235, 262};

    Emitter(const EmitterContext& context, BoardEvents& events) : _context(context), _events(events) {}
    /// Makes the whole card. It stays inactive until it has a book.
    static Emitter& Create(engine::Node& parent, const EmitterContext& context, BoardEvents& events);
    /// May be called again, for another book.
    void Initialize(const std::string& stickerBookId);

    const std::string& EmitterId() const { return _model->StickerBookId(); }
    EmitterModel& Model() { return *_model; }
    bool IsInitialized() const { return _model.has_value(); }
    engine::Node& RectTransform() const override { return GetNode(); }
    /// Where collected stickers fly to.
    engine::Node& PreviewTransform() const;
    engine::Node& StickItButtonTransform() const { return *_stickItButton; }
    ViewState State() const { return _state; }

    /// Raises OnEmitterComplete when the book's last sticker was collected.
    void CheckIsComplete();
    void UpdateProgressBar();
    /// For testers: every tap leads to the book.
    void SetClickOnEmitterForGoToStickerBook() { _clickOnEmitterForGoToStickerBook = true; }
    void SetColor(engine::Color color) { _color = color; }

  protected:
    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override { OnDispose(); }

  private:
    void Build();
    void HandleClickForEmit();
    void SwitchViewState(ViewState state);
    void UpdateTimerView();
    void FetchIcon();
    void OnDispose();

    EmitterContext _context;
    BoardEvents& _events;
    std::optional<EmitterModel> _model;
    std::optional<engine::Color> _color;
    engine::Ref<engine::Panel> _background;
    engine::Ref<ui::IconFetcher> _emitterIcon;
    engine::Ref<engine::Picture> _picture;
    engine::Ref<ui::ProgressBar> _slider;
    engine::Ref<engine::Label> _levelName, _timerText;
    engine::Ref<engine::Node> _timerView, _closedView, _stickItButton, _doubleEnergyModeView;
    engine::Ref<engine::Particles> _emitterViewActive;
    ViewState _state = ViewState::Default;
    int _shownSeconds = -1;
    bool _clickOnEmitterForGoToStickerBook = false;
};

}  // namespace board
