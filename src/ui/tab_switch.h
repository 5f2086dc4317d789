#pragma once

#include <string_view>
#include <vector>

#include "ui/widgets.h"

namespace ui {

/// One button of a TabSwitch, with views that are seen only while the tab is active, and others only while it
/// isn't.
class Tab : public engine::Component {
  public:
    using Views = std::vector<engine::Ref<Node>>;
    Tab(engine::Panel& ground, engine::Label& label) : _ground(ground), _label(label) {}
    engine::Signal<Tab&> TabClicked;
    void UpdateView(bool isActive);
    void SetActiveObjects(Views views) { _activeViews = std::move(views); }
    void SetInactiveObjects(Views views) { _inactiveViews = std::move(views); }

  private:
    Views _activeViews, _inactiveViews;
    engine::Ref<engine::Panel> _ground;
    engine::Ref<engine::Label> _label;
};

/// A row of tabs of which one is active: the first, or none at first when it is made so.
class TabSwitch : public engine::Component {
  public:
    engine::Signal<> ViewUpdated;
    void UpdateView();
    /// One list of views for each tab. Superfluous lists or tabs are ignored.
    void SetActiveObjects(const std::vector<Tab::Views>& views);
    /// For a row without an active tab until the player chooses one.
    static constexpr size_t NoTab = size_t(-1);
    Tab& GetTab(size_t index) const { return *_tabs[index]; }
    bool IsActive(const Tab& tab) const {
        return _activeTab < _tabs.size() && _tabs[_activeTab].Get() == &tab;
    }

  private:
    friend TabSwitch& AddTabSwitch(Node&, const Placement&, const std::vector<std::string_view>&, size_t);
    void TabClickedHandler(size_t index);
    std::vector<engine::Ref<Tab>> _tabs;
    size_t _activeTab = 0;
};
TabSwitch& AddTabSwitch(Node& parent, const Placement& placement, const std::vector<std::string_view>& titles,
                        size_t activeTab = 0);

}  // namespace ui
