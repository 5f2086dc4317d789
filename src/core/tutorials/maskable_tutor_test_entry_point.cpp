#include "core/tutorials/maskable_tutor_test_entry_point.h"

#include "core/tutorials/maskable_tutor.h"
#include "engine/canvas.h"
#include "engine/visuals.h"
#include "frame/math_utils.h"

namespace core {

using namespace engine;

MaskableTutorTestEntryPoint& MaskableTutorTestEntryPoint::Of(Node& scene) {
    if (auto* found = scene.GetInChildren<MaskableTutorTestEntryPoint>()) return *found;
    return scene.AddChild("MaskableTutorTest").Add<MaskableTutorTestEntryPoint>();
}

void MaskableTutorTestEntryPoint::OnCreated() {
    const Sprite sprite = Sprites::Get("gift_sticker");
    Node& canvas = Canvas::Create(GetNode(), "Targets");
    for (size_t i = 0; i < 2; ++i) {
        const float side = i == 0 ? -1.0f : 1.0f;
        Node& sticker = GetNode().AddChild("Sticker", false);
        sticker.SetLayer(Layer::Board);
        sticker.SetOrder(1000);
        sticker.SetPosition({side * 1.6f, side * 0.8f});
        sticker.SetScale(frame::MathUtils::CalculateScale(*sprite, 1));
        sticker.Add<engine::Picture>(sprite);
        _worldTargets[i] = sticker;

        Node& icon = canvas.AddChild("Icon", Place::Center({side * 300, side * 300}, Vec2(190)), false);
        icon.Add<engine::Picture>(sprite);
        _uiTargets[i] = icon;
    }
    _maskableTutor = MaskableTutor::Create(GetNode());
}

const MaskableTutorTestEntryPoint::Pair& MaskableTutorTestEntryPoint::Show(bool isUI) {
    for (auto* pair : {&_worldTargets, &_uiTargets})
        for (auto& target : *pair) target->SetActive(pair == (isUI ? &_uiTargets : &_worldTargets));
    return isUI ? _uiTargets : _worldTargets;
}

void MaskableTutorTestEntryPoint::Click(bool isUI) {
    const Pair& targets = Show(isUI);
    _maskableTutor->ShowSmartClickHint(targets[0]);
    if (ShowMask) _maskableTutor->ShowMask(targets[0], 1);
}

void MaskableTutorTestEntryPoint::Merge(bool isUI) {
    const Pair& targets = Show(isUI);
    _maskableTutor->ShowMergeHint(targets[0], targets[1]);
    if (ShowMask) _maskableTutor->ShowMask(targets[0], targets[1], 1);
}

void MaskableTutorTestEntryPoint::DragDrop(bool isUI) {
    const Pair& targets = Show(isUI);
    _maskableTutor->ShowDragAndDropHint(targets[0], targets[1]);
    if (ShowMask) _maskableTutor->ShowMask(targets[0], targets[1], 1);
}

void MaskableTutorTestEntryPoint::Stop() {
    _maskableTutor->StopShowHint();
    for (auto* pair : {&_worldTargets, &_uiTargets})
        for (auto& target : *pair) target->SetActive(false);
}

}  // namespace core
