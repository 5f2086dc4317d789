/*
 * Draws the covers that hide the game while it loads. ShowOpening puts the picture on a persistent
 * canvas of its own, and LoadingPopUp later moves that same picture under itself, or builds one if
 * there is no opening canvas. The bar is driven by a single tween at a time, which Run replaces
 * and Jump ends, and its fill is the one place where progress is kept. SoftLoadingPopUp shares the
 * ground and the drifting tiles, but has neither bar nor stickers. Both pop-ups fade out in 0.2
 * seconds.
 */
#include "ui/loading_pop_ups.h"

#include <cmath>

#include "engine/canvas.h"
#include "engine/physics.h"
#include "engine/random.h"
#include "engine/stage.h"
#include "engine/time.h"
#include "frame/popups/pop_up_service.h"
#include "ui/geometry.h"

namespace ui {

using namespace engine;

void RawImageMover::OnFrame() {
    // The offset counts tiles, not pixels: at a speed of 0.02 a tile passes in 50 seconds, and
    // then that axis wraps to 0. Rounding down also brings a negative offset back into the range
    // from 0 to 1.
    _offset += _moveSpeed * Time::Delta();
    // Shifts by whole tiles look the same. Without this the growing offset would lose its fraction after
    // hours.
    _offset -= Vec2(std::floor(_offset.x), std::floor(_offset.y));
    GetNode().Get<Picture>()->SetTiled(_tileSize, _offset);
}

Node& AddLoadingPicture(Node& parent);

namespace {

constexpr std::string_view RainStickers[] = {"pig_sticker",       "octopus_sticker",   "donut_sticker",
                                             "sunflower_sticker", "cake_sticker",      "fish_sticker",
                                             "tractor_sticker",   "chick_sticker",     "strawberry_sticker",
                                             "cactus_sticker",    "butterfly_sticker", "sailboat_sticker"};
constexpr int RainCount = 14;
constexpr uint16_t RainGroup = 1 << 14;  // Nothing else collides with these.

Node& AddDrift(Node& parent) {
    Node& drift = parent.AddChild("Drift", Place::Fill());
    auto& picture = drift.Add<Picture>("loading_tile", Color{1, 1, 1, 0.5f});
    picture.SetTiled(Vec2(512));
    picture.SetCatchesInput(false);
    // The mover sets the tile size again on every frame, so its size must match the one given to
    // the picture above.
    drift.Add<RawImageMover>(Vec2(0.02f, 0.03f), Vec2(512));
    return drift;
}

void AddWall(Node& parent, const Placement& placement, Vec2 stretch) {
    Node& wall = parent.AddChild("Wall", placement);
    wall.Add<Body>(Body::Options{.kind = BodyKind::Static,
                                 .shape = ColliderSizeFetcher(wall, stretch),
                                 .group = RainGroup,
                                 .collidesWith = RainGroup});
}

constexpr char OpeningName[] = "Opening", LoadingPictureName[] = "LoadingPicture";

}  // namespace

// The canvas is kept when scenes change, and LoadingPopUp::OnEnabled looks it up by name among the
// persistent nodes. Both names must therefore stay the same in the two places.
void ShowOpening(Node& scene) {
    Node& opening = Canvas::Create(scene, OpeningName, Layer::Loading);
    AddLoadingPicture(opening);
    Stage::KeepForever(opening);
}

void StickerRain::OnEnabled() {
    Run(Fall());
}

// Removes walls and stickers alike, since Fall builds both anew at the next enabling. Without this
// a second set would join the first.
void StickerRain::OnDisabled() {
    GetNode().DestroyChildren();
}

Routine StickerRain::Fall() {
    // The pivots put the walls just outside the area: the floor hangs below the lower edge, and a
    // side wall at 0 has its pivot at 1, so it ends where the area begins. There is no wall above,
    // where the stickers come in.
    AddWall(GetNode(), {.anchorMin = {0, 0}, .anchorMax = {1, 0}, .pivot = {0.5f, 1}}, {2, 1});
    for (float side : {0.0f, 1.0f})
        AddWall(GetNode(), {.anchorMin = {side, 0}, .anchorMax = {side, 1}, .pivot = {1 - side, 0.5f}},
                {1, 6});
    for (int i = 0; i < RainCount; ++i) {
        Drop(i);
        // Waits in real time, so a paused or slowed game doesn't hold up the rain. The last of the
        // 14 stickers starts after about 13 * 0.09 = 1.17 seconds.
        co_await RealSeconds(0.09f);
    }
}

void StickerRain::Drop(int index) {
    // The index wraps around the 12 names, so drops 12 and 13 show the pig and the octopus again.
    Sprite sprite = Sprites::Get(RainStickers[size_t(index) % std::size(RainStickers)]);
    Box area = GetNode().Rect();
    float size = Random::Shared().Range(170.0f, 230.0f);
    // Fits the longer side to the chosen size and keeps the proportions: at size 200, a sprite of
    // 400 by 300 gets scale 0.5 and becomes 200 by 150.
    float scale = size / std::max(sprite->Size().x, sprite->Size().y);
    Node& sticker = GetNode().AddChild("Sticker");
    // Starts within the middle 80% of the width, and by turns 150, 210 or 270 above the upper
    // edge, so that stickers come in from out of sight and neighbours in the sequence start at
    // different heights.
    sticker.SetPosition({area.Center().x + Random::Shared().Range(-0.4f, 0.4f) * area.Size().x,
                         area.max.y + 150 + float(index % 3) * 60});
    sticker.SetRotation(Random::Shared().Range(-40.0f, 40.0f));
    sticker.SetScale(scale);
    sticker.Add<Picture>(sprite).SetCatchesInput(false);
    sticker
        .Add<Body>(Body::Options{.shape = Shape::Polygon(sprite->outline),
                                 .bounce = 0.25f,
                                 .group = RainGroup,
                                 .collidesWith = RainGroup})
        .SetVelocity({0, -7});
}

Node& AddLoadingPicture(Node& parent) {
    Node& picture = parent.AddChild(LoadingPictureName, Place::Fill());
    // Children are added from back to front: ground, drifting tiles, stickers, then the title. The
    // ground reaches 200 beyond the node on every side.
    picture.AddChild("Ground", Place::Fill(-200, -200, -200, -200))
        .Add<Panel>(PanelStyle{.top = Theme::MintLight, .bottom = Theme::MintDark, .radius = 0});
    AddDrift(picture);
    picture.AddChild("Rain", Place::Fill(0, 330, 0, 0)).Add<StickerRain>();

    TextStyle title = Theme::OnCandy(168);
    title.outline = 14;
    title.outlineColor = Theme::Purple.deep;
    title.wrap = false;
    AddText(picture, "Sticker", Place::At({0.5f, 1}, {0, -330}, {1000, 220}), title).GetNode().SetRotation(3);
    title.outlineColor = Theme::Coral.deep;
    AddText(picture, "loom", Place::At({0.5f, 1}, {40, -490}, {1000, 220}), title).GetNode().SetRotation(-3);
    return picture;
}

void LoadingPopUp::Build() {
    GetNode().SetLayer(Layer::Loading);
    Node& track = AddPanel(GetNode(), Place::At({0.5f, 0}, {0, 300}, {820, 84}), Theme::Pill()).GetNode();
    _progressBar = AddPanel(track, Place::Fill(12, 12, 12, 12), Theme::BarFill());
    _progressPercent = AddText(track, "0%", Place::Fill(), Theme::Text(Theme::Body));
    _loadingText =
        AddText(GetNode(), "", Place::At({0.5f, 0}, {0, 200}, {900, 70}), Theme::OnCandy(Theme::Body));
    popUpAnimatorHide.Add(frame::CanvasGroupAnimation(GetNode(), 1, 0, 0.2f));
}

// Only the first enabling fetches a picture; later ones keep it. The picture must change its
// parent before the opening canvas is destroyed, or it would go with it. Index 0 then puts it
// behind the bar and texts that Build has added.
void LoadingPopUp::OnEnabled() {
    if (_picture) return;
    Node* opening = Stage::Persistent().Find(OpeningName);
    _picture = opening ? opening->Find(LoadingPictureName) : &AddLoadingPicture(GetNode());
    if (opening) {
        _picture->SetParent(GetNode());
        opening->Destroy();
    }
    _picture->SetSiblingIndex(0);
}

void LoadingPopUp::StartLoading() {
    _animation.Kill();
    // The bar must be emptied before Run, which starts from the present fill.
    SetProgress(0);
    SetLoadingText("");
    Run(CheckpointProgress, LoadingDuration());
}

void LoadingPopUp::AccelerateLoading(float duration) {
    Run(CheckpointProgress, duration);
}

void LoadingPopUp::CompleteLoading() {
    Run(1, CompletionDuration());
}

void LoadingPopUp::ResetTexts() {
    SetProgress(0);
    _loadingText->SetText("");
}

void LoadingPopUp::SetLoadingText(std::string_view info) {
    _loadingText->SetText(fmt::format("LOADING {}", info));
}

// The tween is stopped here, but the fill stays as it is until StartLoading, ResetTexts or another
// change sets it.
void LoadingPopUp::OnDisabled() {
    StopLoading();
    SetLoadingText("");
}

// Starts from wherever the bar stands, so a change of target or pace doesn't make it jump:
// AccelerateLoading at 0.4 goes on from 0.4 to 0.7. The old tween must go first, or two would
// write to the bar at once. Unscaled time keeps the bar moving while the game is paused.
void LoadingPopUp::Run(float target, float duration) {
    _animation.Kill();
    _animation = Number(Progress(), target, duration, [this](float value) { SetProgress(value); })
                     .SetEase(EaseKind::OutSine)
                     .SetUnscaled()
                     .Link(GetNode())
                     .Play();
}

void LoadingPopUp::Jump(float progress) {
    _animation.Kill();
    SetProgress(progress);
}

void LoadingPopUp::SetProgress(float progress) {
    _progressBar->SetFill(progress);
    // Halves go to the even neighbour.
    _progressPercent->SetText(fmt::format("{}%", int(std::nearbyint(progress * 100))));
}

void SoftLoadingPopUp::Build() {
    GetNode().SetLayer(Layer::Loading);
    GetNode()
        .AddChild("Ground", Place::Fill(-200, -200, -200, -200))
        .Add<Panel>(PanelStyle{.top = Theme::MintLight, .bottom = Theme::MintDark, .radius = 0});
    AddDrift(GetNode());
    _loadingText = AddText(GetNode(), "LOADING ", Place::Center({}, {900, 90}), Theme::OnCandy(Theme::Title));
    popUpAnimatorHide.Add(frame::CanvasGroupAnimation(GetNode(), 1, 0, 0.2f));
}

// The move to the back comes after the base call, so that it has the last word on the order among
// the siblings.
void SoftLoadingPopUp::ShowPopUp() {
    PopUp::ShowPopUp();
    GetNode().SetSiblingIndex(0);
}

void SoftLoadingPopUp::SetLoadingText(std::string_view info) {
    _loadingText->SetText(fmt::format("LOADING {}", info));
}

void HideLoading() {
    auto& popUps = frame::Service<frame::IPopUpService>();
    popUps.GetPopUp<SoftLoadingPopUp>().HidePopUp();
    popUps.GetPopUp<LoadingPopUp>().HidePopUp();
}

}  // namespace ui
