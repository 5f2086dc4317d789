#include "board/emitters/emitters_handler.h"

#include <algorithm>
#include <cmath>

#include "board/board.h"
#include "content/catalogue/sticker_books_informer.h"
#include "engine/scroll_to.h"
#include "frame/popups/match_calculator.h"

namespace board {

using namespace engine;

namespace {
constexpr float Margin = 36, LeastSpacing = 18;
/// As many as a phone shows, and some to spare at both ends.
constexpr int MovingEmittersCount = 8;
constexpr float WideScreenMatch = 0.9f;
constexpr float AutoScrollDuration = 0.5f;
}  // namespace

EmittersHandler& EmittersHandler::Create(Node& parent, float distanceFromTop, const EmitterContext& context,
                                         BoardEvents& events, const Options& options) {
    // Higher than the cards, or the mask would cut their shadows and badges.
    Placement strip = Place::TopStrip(Emitter::Size.y + 60, distanceFromTop - Emitter::Size.y / 2 - 30);
    strip.position.x -= options.rightMargin / 2;
    strip.size.x -= options.rightMargin;
    Node& node = parent.AddChild("Emitters", strip);
    auto& scroll = node.Add<Scroll>(Axis::Horizontal);
    scroll.SetLocked(options.isSingle);
    return node.Add<EmittersHandler>(scroll, context, events, options);
}

Emitter& EmittersHandler::CreateEmitter(Node& parent) {
    auto& emitter = Emitter::Create(parent, _context, _events);
    if (_options.emitterColor) emitter.SetColor(*_options.emitterColor);
    return emitter;
}

void EmittersHandler::Initialize(std::vector<std::string> stickerBookIds) {
    _stickerBookIds = std::move(stickerBookIds);
    if (!_options.isSingle) return BuildRow();
    _scrollRect.Content().SetPlacement(Place::Fill());
    if (!_stickerBookIds.empty())
        InsertEmitter(CreateEmitter(_scrollRect.Content()), _stickerBookIds.front());
}

void EmittersHandler::BuildRow() {
    // However wide the screen is, the last card in sight is a whole one.
    const float room = GetNode().Rect().Size().x - Margin;
    const float inSight = std::max(1.0f, std::floor(room / (Emitter::Size.x + LeastSpacing)));
    auto& row = GetNode().Add<ui::RecyclingLayout>(
        _scrollRect, ui::RecyclingLayout::Options{.axis = Axis::Horizontal,
                                                  .itemSize = Emitter::Size.x,
                                                  .spacing = room / inSight - Emitter::Size.x,
                                                  .startOffset = Margin,
                                                  .endOffset = Margin});
    row.OnUpdate.SubscribeForever([this](ui::ILayoutItem& item) {
        static_cast<Emitter&>(item).Initialize(_stickerBookIds[size_t(item.IndexFromList)]);
    });

    std::vector<int> slots;
    for (int i = 0; i < int(_stickerBookIds.size()); ++i)
        if (!_context.Informer.GetRepository(_stickerBookIds[size_t(i)]).IsStickerBookComplete())
            slots.push_back(i);
    row.Initialize(slots);

    size_t closedCount = 0;
    for (int slot = 0; slot < int(slots.size()); ++slot) {
        const std::string& book = _stickerBookIds[size_t(slots[size_t(slot)])];
        if (!EmitterModel::IsPlayable(_context.Informer, book)) {
            ++closedCount;
            continue;
        }
        Emitter& emitter = CreateEmitter(_scrollRect.Content());
        row.AddStatic(emitter, slot);
        InsertEmitter(emitter, book);
    }
    if (closedCount == 0) return;
    const bool isWide = frame::MatchCalculator::Match() > WideScreenMatch;
    std::vector<ui::ILayoutItem*> moving(
        std::min(slots.size(), size_t(MovingEmittersCount * (isWide ? 2 : 1))));
    for (auto& item : moving) item = &CreateEmitter(_scrollRect.Content());
    row.SetDynamic(std::move(moving));
}

void EmittersHandler::InsertEmitter(Emitter& emitter, const std::string& stickerBookId) {
    emitter.Initialize(stickerBookId);
    _emitters.push_back(emitter);
}

void EmittersHandler::Save() {
    for (const auto& emitter : _emitters)
        if (emitter) emitter->Model().Save();
}

Emitter* EmittersHandler::Find(const std::string& stickerBookId) const {
    for (const auto& emitter : _emitters)
        if (emitter && emitter->EmitterId() == stickerBookId) return emitter.Get();
    return nullptr;
}

void EmittersHandler::CheckIsComplete(const std::string& stickerBookId) {
    if (Emitter* emitter = Find(stickerBookId)) emitter->CheckIsComplete();
}

void EmittersHandler::UpdateProgressBar(const std::string& stickerBookId) {
    if (Emitter* emitter = Find(stickerBookId)) emitter->UpdateProgressBar();
}

Node* EmittersHandler::GetTransform(const std::string& stickerBookId) const {
    Emitter* emitter = Find(stickerBookId);
    return emitter ? &emitter->GetNode() : nullptr;
}

Node* EmittersHandler::GetPreviewTransform(const std::string& stickerBookId) const {
    Emitter* emitter = Find(stickerBookId);
    return emitter ? &emitter->PreviewTransform() : nullptr;
}

bool EmittersHandler::TryAutoSpawn() {
    for (const auto& emitter : _emitters)
        if (emitter && emitter->Model().CalculateIsAvailableForEmit())
            return emitter->Model().Emit().has_value();
    return false;
}

std::vector<Emitter*> EmittersHandler::GetOpenedEmitters() const {
    std::vector<Emitter*> opened;
    for (const auto& emitter : _emitters) {
        if (!emitter || emitter->Model().IsClosed()) break;
        opened.push_back(emitter.Get());
    }
    return opened;
}

TweenHandle EmittersHandler::AutoScrollToPosition(float targetPosition) {
    _autoScrollTween = ScrollTo(_scrollRect, targetPosition, AutoScrollDuration);
    return _autoScrollTween;
}

}  // namespace board
