/*
 * Builds the gift box and moves it: it grows in, jumps and shrinks away. Showing and hiding scale
 * the outer node, while the jump scales the picture inside it, so both can run at once without
 * fighting over one scale.
 */
#include "economy/rewards/box_view.h"

#include "ui/idle.h"
#include "ui/widgets.h"

namespace economy {

using namespace engine;

BoxView& BoxView::Build(Node& parent) {
    Node& node = parent.AddChild("Box", Place::Center({0, -560}, {300, 300}), false);
    auto& glow = ui::AddPicture(node, "glow", {0, 0}, {620, 620});
    glow.SetColor(Color::Hex(0xfff0b0, 0.8f));
    glow.SetCatchesInput(false);
    glow.GetNode().Add<ui::IdleMotion>(ui::Breathe());
    auto& box = node.Add<BoxView>();
    auto& picture = ui::AddPicture(node, "gift_sticker", {0, -150}, {300, 300});
    picture.SetCatchesInput(false);
    // The pivot is on the lower edge, so that the box squashes against the ground.
    picture.GetNode().SetPivot({0.5f, 0});
    box._boxTransform = picture.GetNode();
    box._opening = node.AddChild("Opening", Place::Center({0, 30}, {0, 0}));
    return box;
}

void BoxView::StartInteractAnimation(std::function<void()> onComplete) {
    _tween.Kill();
    // A jump that was cut off can leave the picture squashed, and the next one must start from 1.
    _boxTransform->SetScale(1);
    Sequence jump;
    jump.Append(PunchScale(_boxTransform, _punch, _duration, _vibrato, _elastic));
    jump.Append(ScaleTo(_boxTransform, 1, _durationToDefault));
    _tween = jump.OnComplete(std::move(onComplete)).Play();
}

bool BoxView::TryShow() {
    if (_isShown) return false;
    Show();
    return true;
}

void BoxView::Show() {
    _isShown = true;
    // Stops a Hide that is still running; its callback would switch the node off after the box has
    // come back.
    KillTweens(&GetNode());
    GetNode().SetActive(true);
    GetNode().SetScale(0);
    ScaleTo(GetNode(), 1, 0.35f).SetEase(EaseKind::OutBack).Play();
}

void BoxView::Hide() {
    if (!_isShown) return;
    _isShown = false;
    KillTweens(&GetNode());
    Ref<Node> node = GetNode();
    ScaleTo(node, 0, 0.22f).SetEase(EaseKind::InBack).OnComplete([node] { node->SetActive(false); }).Play();
}

}  // namespace economy
