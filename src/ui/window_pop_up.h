#pragma once

#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "engine/visuals.h"
#include "frame/popups/pop_up.h"
#include "ui/countdown.h"
#include "ui/idle.h"
#include "ui/widgets.h"

namespace ui {

/// A button of a window's row, described before it is made.
struct RowButton {
    Theme::Candy candy;
    std::string text;
    std::function<void()> clicked;
    std::string icon;
    bool isRewarded = false;  ///< See RewardedScaleButton.
};
/// Green, with a gem and the price.
RowButton GemsButton(int price, std::function<void()> clicked);
/// Blue, with a film clapper: watch an ad instead of paying.
RowButton AdButton(std::function<void()> clicked, std::string text = "Free");

/// A pop-up in the game's look: a sheet of paper with a title ribbon over a dimmed screen. Its parts are
/// named in the order in which they are seen, Window first; positions count from the sheet's middle, upwards.
///
///     void NotEnoughEnergyPopUp::Build() {
///         Window("Out of energy!", Theme::Coral);
///         Picture("energy", {0, 170}, 320, Bob());
///         Text("Refill now and keep merging!", {0, -80});
///         Row(-330, {GemsButton(20, [this] { Refill(); }), AdButton([this] { WatchForEnergy(); })});
///     }
class WindowPopUp : public frame::PopUp {
  protected:
    using PopUp::PopUp;
    static constexpr Vec2 WindowSize{900, 960};

    /// The sheet with its close button. An empty title leaves the ribbon out.
    Node& Window(std::string_view title, const Theme::Candy& candy = Theme::Coral, Vec2 size = WindowSize);
    /// Takes the window apart, so that the next showing can put it together for something else.
    void Dismantle();
    /// The sheet, for further elements.
    Node& Sheet() const { return *_sheet; }
    void SetTitle(std::string_view title) { _title->SetText(title); }
    /// Also changes the ribbon's colour.
    void SetTitle(std::string_view title, const Theme::Candy& candy);
    /// Null after RemoveCloseButton: a window that must be answered has none.
    ScaleButton* CloseButton() const { return _close.Get(); }
    void RemoveCloseButton();
    /// What the close button does.
    virtual void Close() { HidePopUp(); }

    engine::Picture& Picture(std::string_view sprite, Vec2 position, float size, const Idle& idle = {});
    engine::Label& Text(std::string_view text, Vec2 position, float size = Theme::Body,
                        Vec2 room = {760, 170});
    Countdown& CountdownLabel(Vec2 position, float size = Theme::Large,
                              Countdown::Format format = frame::TimeUtils::DisplayTimeWithSymbols);
    ProgressBar& Bar(Vec2 position, Vec2 size = {640, 64});
    /// A smaller sheet on the sheet.
    Node& Card(Vec2 position, Vec2 size);
    /// Returns the node for the rows; each row keeps its own height.
    Node& List(Vec2 position, Vec2 size);
    ScaleButton& Button(const RowButton& button, Vec2 position, Vec2 size = {360, 138});
    /// Buttons side by side, centred on the sheet at this height.
    std::vector<engine::Ref<ScaleButton>> Row(float y, std::initializer_list<RowButton> buttons);

  private:
    engine::Ref<Node> _sheet;
    engine::Ref<engine::Label> _title;
    engine::Ref<ScaleButton> _close;
};

}  // namespace ui
