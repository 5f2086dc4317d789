/*
 * Gives testers small windows over the running game. The base class builds the window with its
 * dragging, resizing and text; the two subclasses must call its Build first and then put their own
 * controls on the lines below the size fields. The race window looks up the running race at each
 * use and holds no event. The sticker book window keeps its list of events and the chosen one
 * until RefreshButtons runs again.
 */
#include "debug/draggable_debug_pop_ups.h"

#include <fmt/format.h>
#include <algorithm>
#include <charconv>
#include <cmath>

#include "debug/debug_controls.h"
#include "debug/scene_search.h"
#include "economy/purchases/iap_data.h"
#include "economy/purchases/iap_service.h"
#include "engine/text_field.h"
#include "engine/view.h"
#include "events/big_book/big_book_event.h"
#include "events/race/race_bots.h"
#include "events/race/race_event.h"
#include "events/race/race_view.h"
#include "frame/time_utils.h"
#include "live/events_system.h"

namespace debug {

using namespace engine;
namespace Theme = ui::Theme;

namespace {

constexpr Vec2 StartSize{620, 900}, Smallest{100, 100};
constexpr float LineHeight = 70;
constexpr Color Right = Color::Hex(0x00ff00), Wrong = Color::Hex(0xff0000);

// Takes the whole text or nothing: "12.5" gives 12.5, while "", "+5" and "12px" give none. The
// check for finite numbers is needed because from_chars also reads "inf" and "nan".
std::optional<float> ReadNumber(const std::string& text) {
    float number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(number)) return {};
    return number;
}

/// In the order of RaceTourStateType.
constexpr const char* StateNames[] = {
    "AvailableNotStarted", "ActiveTour", "Break", "EndTour", "Reward", "EndEvent"};

PanelStyle Plain(Color color) {
    return {.top = color, .bottom = color, .radius = 12};
}

// The first race that is available and can show a view, or null. The shared pointer keeps the
// event alive while a caller works with it.
std::shared_ptr<events::RaceEventWrapper> RunningRace() {
    for (const auto& event : live::Events().GetEvents<events::RaceEventWrapper>())
        if (event->State() == live::UniqueEventState::Available && event->IsCanCreateView()) return event;
    return nullptr;
}

}  // namespace

// Each axis is judged alone, so a window can stick to two edges in a corner. On a screen 1080
// wide, a window of 620 touches the edges with its middle at 310 and 770. With a threshold of 50,
// 340 becomes 310, 725 becomes 770 and 400 stays. A distance of exactly 50 doesn't snap.
Vec2 SnapToEdges(Vec2 place, Vec2 size, Vec2 screen, float threshold) {
    for (int axis : {0, 1}) {
        const float low = size[axis] / 2, high = screen[axis] - size[axis] / 2;
        if (std::abs(place[axis] - low) < threshold)
            place[axis] = low;
        else if (std::abs(place[axis] - high) < threshold)
            place[axis] = high;
    }
    return place;
}

void DraggableDebugPopUp::Build() {
    Node& window = GetNode().AddChild(
        "Window",
        Placement{.anchorMin = {0, 0}, .anchorMax = {0, 0}, .position = {540, 1200}, .size = StartSize});
    _window = window;
    window.Add<Panel>(
        PanelStyle{.top = Theme::Cream.WithAlpha(0.93f), .bottom = Theme::Paper.WithAlpha(0.93f)});
    window.Add<Touch>().Dragged.SubscribeForever([this](const Pointer& pointer) {
        // Both pointer places are turned into this node's space before subtracting, so the step is
        // in the same units as the window's position.
        const Vec2 way =
            GetNode().ToLocal(pointer.World()) - GetNode().ToLocal(View::ScreenToWorld(pointer.previous));
        _window->SetAnchoredPosition(_window->AnchoredPosition() + way);
    });
    window.Get<Touch>()->Up.SubscribeForever([this](const Pointer&) { Snap(); });

    ui::AddIconButton(window, Place::At({1, 1}, {-10, -10}, {64, 64}), Theme::Coral, "cross",
                      [this] { HidePopUp(); });
    _width = AddField(Line(0, 0, 0.25f), "Width");
    _height = AddField(Line(0, 0.25f, 0.5f), "Height");
    _width->SetText(fmt::format("{:.0f}", StartSize.x));
    _height->SetText(fmt::format("{:.0f}", StartSize.y));
    ui::AddButton(window, Line(0, 0.5f, 0.85f), Theme::Blue, "Set size", [this] { Resize(); });

    TextStyle small = Theme::Text(Theme::Tiny * 0.8f);
    small.align = Align::Left;
    small.vertical = VerticalAlign::Bottom;
    small.marks = false;
    _debugText = ui::AddText(window, "", Place::Fill(20, 16, 20, 4 * LineHeight), small);
}

Placement DraggableDebugPopUp::Line(int number, float from, float to) const {
    return {.anchorMin = {from, 1},
            .anchorMax = {to, 1},
            .pivot = {0.5f, 1},
            .position = {0, -12 - float(number) * LineHeight},
            .size = {-14, LineHeight - 8}};
}

TextField& DraggableDebugPopUp::AddField(const Placement& place, const char* placeholder) {
    Node& node = _window->AddChild(placeholder, place);
    node.Add<Panel>(Theme::Card());
    return node.Add<TextField>(
        TextField::Options{.style = Theme::Text(Theme::Tiny), .placeholder = placeholder});
}

void DraggableDebugPopUp::Resize() {
    const auto width = ReadNumber(_width->Text()), height = ReadNumber(_height->Text());
    // Both fields must hold a number, or the size stays. Each side is at least 100, with no upper
    // bound: 50 by 300 becomes 100 by 300.
    if (!width || !height) return;
    _window->SetSize({std::max(*width, Smallest.x), std::max(*height, Smallest.y)});
    // A new size moves the window's edges, so one may now be close enough to stick.
    Snap();
}

void DraggableDebugPopUp::Snap() {
    _window->SetAnchoredPosition(SnapToEdges(_window->AnchoredPosition(), _window->Size() * _window->Scale(),
                                             GetNode().Rect().Size(), SnapThreshold));
}

// --- The race ---

void RaceDraggableDebugPopUp::Build() {
    DraggableDebugPopUp::Build();
    constexpr size_t Racers = 5;
    _score = AddField(Line(1, 0, 0.25f), "30");
    for (size_t i = 0; i < Racers; ++i) {
        // The five buttons fill the line from 0.25 to 1. The number on a button is the racer's
        // place in the list, not the points: "+3" gives the racer at index 2 the points typed in
        // the field.
        const float from = 0.25f + 0.15f * float(i);
        ui::AddButton(Window(), Line(1, from, from + 0.15f), Theme::Green, fmt::format("+{}", i + 1),
                      [this, i] { AddScore(i); });
    }
    _interval = AddField(Line(2, 0, 0.3f), "Haptic");
    ui::AddButton(Window(), Line(2, 0.3f, 0.5f), Theme::Blue, "Set", [this] { SetVibration(); });
    _intervalLight = ui::AddPanel(Window(), Line(2, 0.5f, 0.58f), Plain(Wrong));
    ui::AddButton(Window(), Line(2, 0.58f, 0.78f), Theme::Blue, "Update", [this] { ConfigureText(); });
    // Turns the refresh in OnFrame on and off. While it is off, "Update" still refreshes once.
    ui::AddButton(Window(), Line(2, 0.78f, 1), Theme::Yellow, "Always", [this] { _isUpdated = !_isUpdated; });
}

void RaceDraggableDebugPopUp::ShowPopUp() {
    DraggableDebugPopUp::ShowPopUp();
    ConfigureText();
}

void RaceDraggableDebugPopUp::OnFrame() {
    if (_isUpdated) ConfigureText();
}

void RaceDraggableDebugPopUp::ConfigureText() {
    const auto event = RunningRace();
    // Without a race the last text stays.
    if (!event) return;
    const auto& race = event->GetRace();
    using enum live::UniqueEventState;
    const auto now = frame::TimeUtils::NowTime();
    std::string text = std::string(45, '_') + "\n";
    // The break begins where the tour ends, so EndTour stands in both lines.
    text += fmt::format("State: {}\nTimeTour: {}  |  {}\nTimeBreak: {}  |  {}\n",
                        StateNames[size_t(race.State())], race.Data.StartTour().ToString(),
                        race.Data.EndTour().ToString(), race.Data.EndTour().ToString(),
                        race.Data.EndBreak().ToString());
    text += fmt::format("EndStart: {} \nEndEnd: {} \n", event->GetEventStateEndTime(Available).ToString(),
                        event->GetEventStateEndTime(Ending).ToString());
    text += fmt::format("CurrentTime: {:02}/{:02}/{:04} {:02}:{:02}:{:02}\nNormalBotsOnline: ", now.Month,
                        now.Day, now.Year, now.Hour, now.Minute, now.Second);
    // Only the normal bots are listed, each with the time left until its ActiveEndTime.
    for (const auto& racer : race.TourCoordinator->Entities())
        if (const auto* bot = dynamic_cast<const events::NormalBot*>(racer.get()))
            text += bot->Name() + ": " + (bot->IsOnline() ? "Online" : "Offline") + "-" +
                    frame::TimeUtils::DisplayTimeWithSymbols(int(bot->ActiveEndTime().Date() - now.Date())) +
                    ",   ";
    DebugText().SetText(text);
}

void RaceDraggableDebugPopUp::AddScore(size_t racer) {
    const auto event = RunningRace();
    if (!event) return;
    const auto& entities = event->GetRace().TourCoordinator->Entities();
    const DebugArguments typed({_score->Text()});
    // A button without a racer does nothing. An empty or unreadable field counts as 30, the number
    // in its placeholder, and a negative number is passed on as it is.
    if (racer < entities.size()) entities[racer]->FastAddScore(typed.Number().value_or(30));
}

void RaceDraggableDebugPopUp::SetVibration() {
    const auto seconds = ReadNumber(_interval->Text());
    // Set only inside the callback, so the light turns green only when a race view was found and
    // has taken the value. Zero, negative or unreadable input leaves the old interval and turns
    // the light red.
    bool isSet = false;
    if (seconds && *seconds > 0)
        WithFirst<events::RaceView>([&](events::RaceView& view) {
            view.IntervalPlayHapticForMoveRacers = *seconds;
            isSet = true;
        });
    _intervalLight->SetStyle(Plain(isSet ? Right : Wrong));
}

// --- The big sticker book ---

void BidStickerBookDraggableDebugPopUp::Build() {
    DraggableDebugPopUp::Build();
    ui::AddButton(Window(), Line(1, 0, 0.5f), Theme::Blue, "Events anew", [this] { RefreshButtons(); });
    ui::AddButton(Window(), Line(1, 0.5f, 1), Theme::Coral, "Offers off", [this] { SetAllOffersDefault(); });
    // The two lines of controls end at 144, so the list starts at 161 and leaves 200 below it for
    // the text.
    _buttonsParent = ui::AddList(Window(), Place::Fill(10, 200, 10, 2.3f * LineHeight), 10).Content();
}

void BidStickerBookDraggableDebugPopUp::ShowPopUp() {
    DraggableDebugPopUp::ShowPopUp();
    // A filled list is kept between openings, and the choice with it. Events that became available
    // later show up after "Events anew".
    if (_buttons.empty()) RefreshButtons();
}

void BidStickerBookDraggableDebugPopUp::OnFrame() {
    DebugText().SetText(fmt::format("BigStickerBook.\nProgress: {}\nCountOffers: ",
                                    _selectedWrapper ? _selectedWrapper->GetProgress() : 0));
}

void BidStickerBookDraggableDebugPopUp::RefreshButtons() {
    _buttonsParent->DestroyChildren();
    _buttons.clear();
    for (const auto& event : live::Events().GetEvents<events::BigStickerBookEventWrapper>()) {
        if (event->State() != live::UniqueEventState::Available) continue;
        auto& button =
            ui::AddButton(*_buttonsParent, Place::Center({}, {520, 100}), Theme::Blue,
                          event->UniqueId() + "\n" + event->Id(), [this, event] { SelectWrapper(event); });
        _buttons.emplace_back(*button.GetNode().Get<Panel>(), event);
    }
    // The first event is chosen at once. With none available the choice becomes null, and OnFrame
    // shows a progress of 0.
    SelectWrapper(_buttons.empty() ? nullptr : _buttons.front().second);
}

void BidStickerBookDraggableDebugPopUp::SelectWrapper(
    std::shared_ptr<events::BigStickerBookEventWrapper> wrapper) {
    _selectedWrapper = std::move(wrapper);
    // Events are compared by pointer, so just the chosen one's button turns green.
    for (const auto& [button, event] : _buttons)
        if (button) button->SetStyle(Plain(event == _selectedWrapper ? Right : Wrong));
}

void BidStickerBookDraggableDebugPopUp::SetAllOffersDefault() {
    // Goes through the active offers of this one type, whichever book is chosen.
    auto& store = frame::Service<economy::IIAPService>();
    for (const auto& offer : store.GetActiveOffers<economy::EventTimeExtensionOfferData>())
        offer->DisableOffer();
}

}  // namespace debug
