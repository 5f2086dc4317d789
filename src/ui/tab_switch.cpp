/*
 * Builds a row of equal buttons and keeps the index of the active one. A tap raises the tab's own
 * signal, which leads to TabClickedHandler, then to UpdateView of the row and of its tabs, and
 * last to ViewUpdated. AddTabSwitch leaves all tabs in their inactive look, so UpdateView has to
 * be called once after the views are set to show the starting state.
 */
#include "ui/tab_switch.h"

#include <algorithm>

#include "engine/tween.h"

namespace ui {

namespace Place = engine::Place;

namespace {

constexpr engine::Color InactiveColor = engine::Clear, InactiveInk = engine::Color::Hex(0x2f6a70);
constexpr engine::Color Track = Theme::Ink.WithAlpha(0.13f);
constexpr float ChangeDuration = 0.3f;

}  // namespace

void Tab::UpdateView(bool isActive) {
    for (const auto& view : _activeViews)
        if (view) view->SetActive(isActive);
    for (const auto& view : _inactiveViews)
        if (view) view->SetActive(!isActive);
    _label->SetStyle(Theme::Text(Theme::Body, isActive ? Theme::Ink : InactiveInk));
    // Stops a fade that still runs from the last change, so that two fades don't write the same
    // colour.
    engine::KillTweens(&_ground->GetNode());
    engine::ColorTo(_ground->GetNode(), isActive ? engine::White : InactiveColor, ChangeDuration)
        .SetEase(engine::EaseKind::OutSine)
        .Play();
}

void TabSwitch::UpdateView() {
    // NoTab equals no index of the row, so with it each tab gets its inactive look.
    for (size_t i = 0; i < _tabs.size(); ++i) _tabs[i]->UpdateView(i == _activeTab);
    ViewUpdated.Raise();
}

void TabSwitch::SetActiveObjects(const std::vector<Tab::Views>& views) {
    for (size_t i = 0; i < std::min(_tabs.size(), views.size()); ++i) _tabs[i]->SetActiveObjects(views[i]);
}

void TabSwitch::TabClickedHandler(size_t index) {
    // A tap on the active tab changes nothing and doesn't raise ViewUpdated.
    if (index == _activeTab) return;
    _activeTab = index;
    UpdateView();
}

TabSwitch& AddTabSwitch(Node& parent, const Placement& placement, const std::vector<std::string_view>& titles,
                        size_t activeTab) {
    Node& node = parent.AddChild("Tabs", placement);
    node.Add<engine::Panel>(engine::PanelStyle{.top = Track, .bottom = Track, .radius = 999});
    auto& tabs = node.Add<TabSwitch>();
    tabs._activeTab = activeTab;
    for (size_t i = 0; i < titles.size(); ++i) {
        // Equal parts of the row, whatever its width.
        float count = float(titles.size());
        // The anchors do all the work, as the size is zero: the second of four tabs reaches from
        // 0.25 to 0.5 of the row.
        Node& tab = node.AddChild(
            "Tab", Placement{{float(i) / count, 0}, {float(i + 1) / count, 1}, Vec2(0.5f), Vec2(0), Vec2(0)});
        auto& ground = tab.Add<engine::Panel>(Theme::Pill());
        ground.SetColor(InactiveColor);
        auto& label = AddText(tab, titles[i], Place::Fill(16, 4, 16, 4), Theme::Text(Theme::Body));
        auto& added = tab.Add<Tab>(ground, label);
        tab.Add<ScaleButton>([&added] { added.TabClicked.Raise(added); });
        tabs._tabs.push_back(added);
        added.TabClicked.SubscribeForever([&tabs, i](Tab&) { tabs.TabClickedHandler(i); });
    }
    return tabs;
}

}  // namespace ui
