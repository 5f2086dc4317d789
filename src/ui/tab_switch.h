#pragma once

#include <string_view>
#include <vector>

#include "ui/widgets.h"

namespace ui {

/// One button of a TabSwitch, with the views that are seen while it is the active one.
class Tab : public engine::Component {
  public:
    using Views = std::vector<engine::Ref<Node>>;
    explicit Tab(engine::Label& label) : _label(label) {}
    engine::Signal<Tab&> TabClicked;
    void UpdateView(bool isActive);
    void SetActiveObjects(Views views) { _activeViews = std::move(views); }

  private:
    Views _activeViews;
    engine::Ref<engine::Label> _label;
};

/// A row of tabs of which one is active. The first UpdateView shows the views of the first tab.
class TabSwitch : public engine::Component {
  public:
    engine::Signal<> ViewUpdated;
    void UpdateView();
    /// One list for each tab; what is left over on either side is ignored.
    void SetActiveObjects(const std::vector<Tab::Views>& views);
    size_t ActiveTab() const { return _activeTab; }
    Tab& GetTab(size_t index) const { return *_tabs[index]; }

  private:
    friend TabSwitch& AddTabSwitch(Node&, const Placement&, const std::vector<std::string_view>&);
    void TabClickedHandler(size_t index);
    std::vector<engine::Ref<Tab>> _tabs;
    size_t _activeTab = 0;
};
TabSwitch& AddTabSwitch(Node& parent, const Placement& placement,
                        const std::vector<std::string_view>& titles);

}  // namespace ui
