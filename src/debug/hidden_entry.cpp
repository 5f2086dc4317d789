/*
 * Holds the ways into the testers' panel. HiddenEntry is a touch area: when one of two debug flags
 * is set, a release opens the panel at once, otherwise a long enough press opens PreDebugView.
 * There a long press on "C" sets IsDebugEverActivated and opens the panel, so the touch area needs
 * no long press from then on. DebugPopUp is a separate way, where drawing a pattern brings up the
 * button to the panel.
 */
#include "debug/hidden_entry.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "debug/debug_panel.h"
#include "engine/time.h"
#include "engine/tween.h"
#include "engine/view.h"
#include "frame/constants.h"
#include "frame/popups/pop_up_service.h"

namespace debug {

using namespace engine;
namespace Theme = ui::Theme;

namespace {

frame::IPopUpService& PopUps() {
    return frame::Service<frame::IPopUpService>();
}

}  // namespace

HiddenEntry& HiddenEntry::Create(Node& parent, const Placement& placement) {
    return ui::AddTouchArea(parent, placement).GetNode().Add<HiddenEntry>();
}

void HiddenEntry::OnCreated() {
    // The touch must already be on the node. Create sees to it with AddTouchArea.
    auto& touch = *GetNode().Get<Touch>();
    Keep(touch.Down.Subscribe([this](const Pointer&) { _pressedAt = Time::RealNow(); }));
    Keep(touch.Up.Subscribe([this](const Pointer& pointer) {
        // A cancelled touch doesn't count as a release, however long it was held.
        if (pointer.phase != PointerPhase::Cancelled) Release();
    }));
}

void HiddenEntry::Release() {
    if (frame::Constants::IsDebug || frame::Constants::IsDebugEverActivated)
        PopUps().ShowPopUp<DebugPanel>();
    else if (Time::RealNow() - _pressedAt >= WaitTime)
        PopUps().ShowPopUp<PreDebugView>();
}

void PreDebugView::Build() {
    Window("Code", Theme::Purple, {760, 1060});
    _codeText = Text("", {0, 330}, Theme::Huge);
    for (int i = 0; i < 10; ++i) {
        // The digits run from 1 to 9 and then 0. For 5, i is 4, which gives x = 0 and y = 150 -
        // 160 = -10. The 0 has its own place in the bottom row, between "OK" and "C".
        const int digit = (i + 1) % 10;
        const Vec2 place =
            digit == 0 ? Vec2(0, -330) : Vec2(float(i % 3 - 1) * 210, 150 - float(i / 3) * 160);
        Button({Theme::Blue, std::to_string(digit), [this, digit] { NumberClick(digit); }}, place,
               {180, 130});
    }
    Button({Theme::Green, "OK", [this] { ClearEnterCode(); }}, {-210, -330}, {180, 130});
    auto& touch = Button({Theme::Coral, "C", {}}, {210, -330}, {180, 130}).GetNode().Add<Touch>();
    touch.Down.SubscribeForever([this](const Pointer&) { _pressedAt = Time::RealNow(); });
    touch.Up.SubscribeForever([this](const Pointer& pointer) {
        if (pointer.phase != PointerPhase::Cancelled) Release();
    });
}

void PreDebugView::NumberClick(int number) {
    _enterText += std::to_string(number);
    // A full entry is just cleared, as "OK" does, without being compared to anything. A shorter
    // one is filled up with underscores: with a count of 4, "12" would show as "12__".
    if (_enterText.size() == NeedCodeCount) return ClearEnterCode();
    _codeText->SetText(_enterText +
                       std::string(NeedCodeCount - std::min(NeedCodeCount, _enterText.size()), '_'));
}

void PreDebugView::ClearEnterCode() {
    _enterText.clear();
    _codeText->SetText(std::string(NeedCodeCount, '_'));
    Node& text = _codeText->GetNode();
    // Stops a shake that is still running and restores the scale, or the new shake could start
    // from a distorted size.
    KillTweens(&text);
    text.SetScale(1);
    ShakeScale(text, 1, 0.25f, 2).Play();
}

void PreDebugView::Release() {
    if (Time::RealNow() - _pressedAt < SecondsToRealDebug) return;
    HidePopUp();
    frame::Constants::IsDebugEverActivated = true;
    PopUps().ShowPopUp<DebugPanel>();
}

void DebugPopUp::Build() {
    Node& sheet = Window("Pattern", Theme::Purple, {860, 1060});
    std::vector<Ref<Node>> points;
    for (int i = 0; i < 9; ++i) {
        const Vec2 place(float(i % 3 - 1) * 230, 250 - float(i / 3) * 230);
        points.emplace_back(
            ui::AddPanel(sheet, Place::Center(place, {90, 90}), Theme::Badge(Theme::Purple)).GetNode());
    }
    // An L, from its top.
    _graphicKey = sheet.Add<GraphicKey>(std::move(points), std::vector{0, 3, 6, 7, 8});
    _debugPanel = Button({Theme::Green, "Testers' tools",
                          [this] {
                              HidePopUp();
                              PopUps().ShowPopUp<DebugPanel>();
                          }},
                         {0, -400}, {520, 130})
                      .GetNode();
    // Stays hidden until the pattern has been drawn.
    _debugPanel->SetActive(false);
    _graphicKey->OnOpen.SubscribeForever([this] { _debugPanel->SetActive(true); });
}

// In screen units, to match pointer.screen in OnFrame.
Vec2 GraphicKey::Place(size_t point) const {
    return View::WorldToScreen(_points[point]->WorldPosition());
}

// Follows the first pointer alone. A new press empties the selection, and each point that comes
// within _minDistance is added once, in the order it is reached. The whole list is compared when
// the finger lifts, so for 0, 3, 6, 7, 8 a path that also touches 4 fails.
void GraphicKey::OnFrame() {
    const auto& pointers = Input::Pointers();
    if (pointers.empty()) return;
    const Pointer& pointer = pointers.front();
    if (pointer.phase == PointerPhase::Began) _currentSelected.clear();
    for (int i = 0; i < int(_points.size()); ++i) {
        if (!_points[size_t(i)] || std::ranges::count(_currentSelected, i) > 0) continue;
        if (glm::distance(Place(size_t(i)), pointer.screen) <= _minDistance) _currentSelected.push_back(i);
    }
    if (pointer.phase != PointerPhase::Ended || _currentSelected != _correctArray) return;
    _isOpen = true;
    OnOpen.Raise();
}

}  // namespace debug
