#include "core/tutorials/maskable_tutor.h"

#include "engine/time.h"
#include "engine/view.h"
#include "ui/geometry.h"

namespace core {

using namespace engine;
using ui::UtilsUI::IsCovered;

namespace {

/// The size of the mask's window, in stickers.
constexpr float Room = 1.5f;

bool IsThere(const Ref<Node>& target) {
    return target && target->IsActive();
}

}  // namespace

MaskableTutor& MaskableTutor::Create(Node& parent) {
    Node& node = parent.AddChild("MaskableTutor");
    auto& tutor = node.Add<MaskableTutor>();
    tutor._showMaskHandler = ShowMaskHandler::Create(node);
    tutor._finger = TutorFingerAnimator::Create(node);
    return tutor;
}

void MaskableTutor::ShowSmartClickHint(Ref<Node> target, Vec2 offset) {
    StopShowHint();
    if (target) _finger->ShowClickHint(std::move(target), offset);
}

void MaskableTutor::ShowMergeHint(Ref<Node> first, Ref<Node> second) {
    StopShowHint();
    _finger->ShowMergeHint(std::move(first), std::move(second));
}

void MaskableTutor::ShowDragAndDropHint(Ref<Node> pickTarget, Ref<Node> dropTarget) {
    StopShowHint();
    _finger->ShowMoveHint(std::move(pickTarget), std::move(dropTarget));
}

void MaskableTutor::ShowSmartMask(Ref<Node> button) {
    // Badges stand out, and what can be taken is drawn a little larger.
    constexpr Vec2 Around{44, 44};
    const Vec2 size = button ? button->Rect().Size() + Around : Vec2(0);
    ShowSmartMask(std::move(button), size, false);
}

void MaskableTutor::ShowSmartMask(Ref<Node> target, Vec2 size, bool transparent) {
    StartMask(target, target, size, transparent);
}

void MaskableTutor::ShowSmartMask(Ref<Node> first, Ref<Node> second, float width) {
    StartMask(std::move(first), std::move(second), Vec2(width), false);
}

void MaskableTutor::ShowMask(Ref<Node> target, float targetUnitSize) {
    ShowSmartMask(std::move(target), Vec2(Room * targetUnitSize / View::CanvasScale()), false);
}

void MaskableTutor::ShowMask(Ref<Node> first, Ref<Node> second, float targetUnitSize) {
    ShowSmartMask(std::move(first), std::move(second), Room * targetUnitSize / View::CanvasScale());
}

void MaskableTutor::StartMask(Ref<Node> first, Ref<Node> second, Vec2 size, bool transparent) {
    if (!first || !second) return HideMask();
    _maskTarget = std::move(first);
    _secondTarget = std::move(second);
    _maskSize = size;
    _isTransparent = transparent;
    _isMasking = true;
    _isInReach = IsTargetInReach();
    if (_isInReach) PlaceMask();
}

bool MaskableTutor::IsTargetInReach() const {
    if (!IsThere(_maskTarget) || !IsThere(_secondTarget)) return false;
    Node& mask = _showMaskHandler->GetNode();
    // While nothing at all may be touched, the mask itself covers the target, so don't count the mask.
    mask.SetBlocksInput(false);
    const bool isCovered = IsCovered(*_maskTarget) || IsCovered(*_secondTarget);
    mask.SetBlocksInput(true);
    return !isCovered;
}

bool MaskableTutor::IsLocking() {
    return _teaching && _teaching->IsRunning() && _teaching->_isMasking && _teaching->IsTargetInReach();
}

bool MaskableTutor::IsOtherTeaching() const {
    return _teaching && _teaching.Get() != this && _teaching->Mask().IsMaskShown();
}

void MaskableTutor::PlaceMask() {
    if (IsOtherTeaching()) return;
    _teaching = *this;
    const Vec2 place = CenterOf(*_maskTarget);
    if (_maskTarget == _secondTarget)
        _showMaskHandler->ShowMask(place, _maskSize, _isTransparent);
    else
        _showMaskHandler->ShowMask(place, CenterOf(*_secondTarget), _maskSize.x, _maskSize.y, _isTransparent);
}

void MaskableTutor::OnLateFrame() {
    _finger->GetNode().SetAlpha(IsOtherTeaching() ? 0 : 1);
    if (!_isMasking) return;
    if (!_maskTarget || !_secondTarget) return StopShowHint();
    constexpr int FramesBetweenLooks = 6;
    if (Time::Frame() % FramesBetweenLooks == 0) _isInReach = IsTargetInReach();
    _isInReach ? PlaceMask() : _showMaskHandler->Hide();
}

void MaskableTutor::HideMask() {
    _maskTarget = _secondTarget = nullptr;
    _isMasking = false;
    _showMaskHandler->Hide();
}

void MaskableTutor::StopShowHint() {
    _finger->StopShowHint();
    HideMask();
}

}  // namespace core
