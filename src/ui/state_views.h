#pragma once

#include <algorithm>
#include <initializer_list>
#include <utility>
#include <vector>

#include "engine/node.h"

namespace ui {

/// Shows each view only in its states, for things that look different at different times:
///
///     _views.Add(lock, {State::Closed}).Add(title, {State::Opened, State::Complete});
///     _views.Show(State::Opened);
///
/// A view that belongs to both the old and the new state stays active without a break.
template <class State>
class StateViews {
  public:
    StateViews& Add(engine::Node& view, std::initializer_list<State> states) {
        _views.emplace_back(view, states);
        return *this;
    }
    void Show(State state) const {
        for (const auto& [view, states] : _views)
            if (view) view->SetActive(std::ranges::find(states, state) != states.end());
    }
    void HideAll() const {
        for (const auto& [view, states] : _views)
            if (view) view->SetActive(false);
    }

  private:
    std::vector<std::pair<engine::Ref<engine::Node>, std::vector<State>>> _views;
};

}  // namespace ui
