/*
 * Toggles or sets the active flag of lists of nodes, skipping references that are gone, on a tap,
 * on disabling or some frames after enabling.
 */
#include "ui/visibility.h"

#include <algorithm>

#include "ui/widgets.h"

namespace ui {

void ShowHideButton::OnCreated() {
    Keep(GetNode().Get<ScaleButton>()->Clicked.Subscribe([this] { SwitchState(); }));
}

void ShowHideButton::OnDisabled() {
    if (_hideOnDisable) SetActiveAll(false);
}

void ShowHideButton::SwitchState() {
    for (auto& target : _targets)
        if (target) target->SetActive(!target->IsActiveSelf());
    OnStateChanged.Raise();
}

void ShowHideButton::SetActiveAll(bool active) {
    for (auto& target : _targets)
        if (target) target->SetActive(active);
}

engine::Routine DisableIfAllDisabled::Check() {
    for (int i = 0; i < _framesDelay; ++i) co_await engine::NextFrame();
    // An empty list, or one whose targets are gone, counts as all hidden; a single active target
    // shows the container again.
    bool isAnyActive =
        std::ranges::any_of(_targets, [](const auto& target) { return target && target->IsActiveSelf(); });
    if (_setActiveTarget) _setActiveTarget->SetActive(isAnyActive);
}

}  // namespace ui
