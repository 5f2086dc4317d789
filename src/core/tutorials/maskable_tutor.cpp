#include "core/tutorials/maskable_tutor.h"

namespace core {

using namespace engine;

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

void MaskableTutor::ShowSmartMask(Ref<Node> target, Vec2 size, bool transparent) {
    if (!target) return HideMask();
    _maskTarget = std::move(target);
    _maskSize = size;
    _isTransparent = transparent;
    PlaceMask();
}

void MaskableTutor::PlaceMask() {
    _showMaskHandler->ShowMask(CenterOf(*_maskTarget), _maskSize, _isTransparent);
}

void MaskableTutor::OnLateFrame() {
    if (!_showMaskHandler->IsMaskShown()) return;
    _maskTarget ? PlaceMask() : StopShowHint();
}

void MaskableTutor::HideMask() {
    _maskTarget = nullptr;
    _showMaskHandler->Hide();
}

void MaskableTutor::StopShowHint() {
    _finger->StopShowHint();
    HideMask();
}

}  // namespace core
