#include "book/input_handlers.h"

#include <cmath>
#include <glm/geometric.hpp>

#include "book/camera_engine.h"
#include "book/stickers_map.h"
#include "engine/view.h"

namespace book {

using namespace engine;

// --- Pasting ---

void StickerBookInputHandler::Initialize(StickersPalette& palette, StickersMap& map) {
    _map = map;
    for (StickerBookPaletteSticker* cell : palette.PaletteStickers()) {
        Keep(cell->Touch().Down.Subscribe([this, cell](const Pointer& pointer) { Pick(*cell, pointer); }));
        Keep(cell->Touch().Up.Subscribe([this](const Pointer& pointer) {
            if (pointer.id != _pointer) return;
            // The sticker may have been flung before it had its full size.
            _way = 1;
            Follow();
            Drop(pointer.phase == PointerPhase::Cancelled);
        }));
    }
}

void StickerBookInputHandler::Pick(StickerBookPaletteSticker& cell, const Pointer& pointer) {
    constexpr float GrowDuration = 0.14f;
    if (IsActive() || !IsRunning() || !cell.MainSprite().GetSprite()) return;
    _picked = cell;
    _info = cell.Info();
    _pointer = pointer.id;
    const Node& shown = cell.MainSprite().GetNode();
    _cellPlace = shown.WorldPosition();
    _cellScale = cell.MainSprite().Bounds().Size() * shown.WorldScale() / _info.MainAndWhiteLine->Size();

    // The hand is above everything else beside the handler.
    _hand = GetNode().AddChild("Hand");
    _hand->SetLayer(Layer::Interface);
    _hand->Add<Picture>(_info.MainAndWhiteLine);
    cell.SetInHand(_hand);
    _way = 0;
    Number(0, 1, GrowDuration, [this](float way) { _way = way; })
        .SetEase(EaseKind::OutCubic)
        .Link(*_hand)
        .Play();
    Follow();
    OnPick.Raise();
}

void StickerBookInputHandler::Follow() {
    const Pointer* pointer = _pointer ? Input::Find(*_pointer) : nullptr;
    if (!_hand || !pointer) return;
    const Vec2 trueScale = _info.PickedScale * _map->GetNode().WorldScale();
    const Vec2 aboveFinger{0, _info.MainAndWhiteLine->Size().y * trueScale.y / 2};
    _hand->SetScale(Lerp(_cellScale, trueScale, _way));
    _hand->SetWorldPosition(Lerp(_cellPlace, pointer->World() + aboveFinger, _way));
}

void StickerBookInputHandler::Drop(bool isCancelled) {
    if (!IsActive()) return;
    _pointer.reset();
    // The hand is gone when the palette has given its cell to another sticker.
    if (_hand && (isCancelled || !TryPaste()))
        Return();
    else if (_hand)
        _hand->Destroy();
    _hand = nullptr;
    OnDrop.Raise();
}

bool StickerBookInputHandler::TryPaste() {
    const StickerBookMapSticker* place = _map->FindActive(_info.Index);
    if (!place) return false;
    const Vec2 extents = _info.MainAndWhiteLine->Size() * _hand->WorldScale() / 2.0f;
    const Vec2 droppedAt = _hand->WorldPosition();
    if (glm::distance(droppedAt, place->GetNode().WorldPosition()) > glm::length(extents)) return false;
    return _map->TryDoAutoPaste(_info.Index, droppedAt);
}

void StickerBookInputHandler::Return() {
    constexpr float Duration = 1;
    // The palette's cell may hold another sticker by now.
    if (!_picked || _picked->Info() != _info) return _hand->Destroy();
    Sequence()
        .Append(MoveWorldTo(_hand, _cellPlace, Duration).SetEase(EaseKind::OutExpo))
        .Join(ScaleTo(_hand, _cellScale, Duration).SetEase(EaseKind::OutExpo))
        .OnComplete([cell = _picked, info = _info] {
            if (cell && cell->Info() == info) cell->SetInHand(nullptr);
        })
        .Play();
}

// --- The map ---

void StickerBookMapInputHandler::OnFrame() {
    if (_pasting.IsActive() || !_camera.IsInitialized()) return;
    const Pointer* fingers[2] = {};
    int count = 0;
    for (const Pointer& pointer : Input::Pointers()) {
        const bool isLeaving =
            pointer.phase == PointerPhase::Ended || pointer.phase == PointerPhase::Cancelled;
        if (pointer.overInterface || isLeaving) continue;
        if (count < 2) fingers[count] = &pointer;
        ++count;
    }
    auto previous = [&](int finger) { return View::ScreenToWorld(fingers[finger]->previous); };
    if (count == 1 && fingers[0]->screen != fingers[0]->previous) {
        const MapCamera& camera = _camera.Camera();
        const Vec2 seen = camera.Position();
        _camera.MoveMap(previous(0), fingers[0]->World());
        // A finger wavers while it taps, and even the whole picture has a little play.
        const bool isTap = glm::distance(fingers[0]->screen, fingers[0]->began) <= DragArea::DragThreshold;
        if (camera.Position() != seen && !isTap && camera.Size() < camera.FullSize()) OnMove.Raise();
    }
    if (count == 2 &&
        (fingers[0]->screen != fingers[0]->previous || fingers[1]->screen != fingers[1]->previous))
        _camera.PinchMap(previous(0), previous(1), fingers[0]->World(), fingers[1]->World());

    constexpr float WheelStep = 1.12f;
    if (const float wheel = Input::WheelDelta(); wheel != 0 && !InterfaceAt(Input::Mouse()))
        _camera.ZoomAt(std::pow(WheelStep, -wheel), View::ScreenToWorld(Input::Mouse()));
}

}  // namespace book
