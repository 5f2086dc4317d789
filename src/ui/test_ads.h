#pragma once

/// Draws the local ads: a full-screen one that says what it is, counts down and can be closed, skipped or
/// made to fail, and the banner's strip at the bottom. Called once at start-up.
namespace ui {
void DrawTestAds();
}
