#pragma once

namespace ui {

/// Gives the notice of a changed privacy policy its window. Called once at start-up.
void DrawPrivacyPolicyNotice();

}  // namespace ui
