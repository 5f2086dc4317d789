#include "board/board.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "board/animations.h"
#include "board/board_space.h"
#include "board/drops/delivery_stickers.h"
#include "board/drops/stage_changers.h"
#include "board/effects_pool.h"
#include "board/groups.h"
#include "board/merge_input.h"
#include "board/sticker.h"
#include "content/catalogue/sticker_books_informer.h"
#include "engine/physics.h"
#include "engine/random.h"
#include "engine/time.h"
#include "engine/view.h"
#include "frame/app_events.h"

namespace board {

using namespace engine;

Board& Board::Create(Node& parent, content::IStickerBooksInformer& informer, Options options) {
    Node& root = parent.AddChild("Board", false);
    root.SetLayer(Layer::Board);
    auto& board = root.Add<Board>(informer, std::move(options));
    board._walls = root.AddChild("Walls");
    board._stickersContainer = root.AddChild("Stickers");
    board._effects = root.AddChild("Effects").Add<EffectsPool>();
    board._animations = root.AddChild("Flights").Add<CoreLevelAnimations>(*board._effects);
    // Gleams run over what flies, too.
    board._effects->GetNode().MoveToTop();
    board._input = root.Add<StickersMergeInputHandler>(board._stickers, *board._animations);
    root.SetActive(true);
    return board;
}

Board::Board(content::IStickerBooksInformer& informer, Options options)
    : _informer(informer),
      _options(std::move(options)),
      _saver(_options.saveKey),
      _canEmitInformer(_options.canEmitInformer ? _options.canEmitInformer(*this)
                                                : std::make_unique<CoreCanEmitInformer>(*this)) {}

Board::~Board() = default;

void Board::OnCreated() {
    BuildWalls();
    Keep(frame::AppEvents::OnPause().Subscribe([this] { Save(); }));
}

void Board::BuildWalls() {
    constexpr float Thickness = 1, FloorFriction = 0.4f;
    const float height = View::LongerSide * 3;
    const Box area = Area();
    _walls->DestroyChildren();
    if (!_options.hasWalls) return;
    auto add = [&](Vec2 center, Vec2 size, float friction) {
        Node& wall = _walls->AddChild("Wall");
        wall.SetPosition(center);
        wall.Add<Body>(Body::Options{.kind = BodyKind::Static,
                                     .shape = Shape::Rectangle(size),
                                     .friction = friction,
                                     .bounce = 0,
                                     .group = Groups::Walls});
    };
    add({area.Center().x, area.min.y - Thickness / 2}, {area.Size().x + 2 * Thickness, Thickness},
        FloorFriction);
    // The sides are smooth, or the heap would wedge between them and hang over a hole.
    for (float side : {area.min.x - Thickness / 2, area.max.x + Thickness / 2})
        add({side, area.min.y + height / 2}, {Thickness, height}, 0);
}

// --- Coming ---

const StickerKind* Board::KindOf(const std::string& templateId) const {
    using namespace StickerTemplateIdConventions;
    if (_options.kindOf) return _options.kindOf(templateId);
    static const std::unordered_map<std::string_view, const StickerKind*> kinds{
        {CollisionStickerTemplateId, nullptr},
        {DeliveryTemplateId, &DeliveryDefaultSticker},
        {PlusOneStageTemplateId, &StickerPlusOneStage},
        {MinusOneStageTemplateId, &StickerMinusOneStage},
        {MinusTwoStageTemplateId, &StickerMinusTwoStage}};
    const auto found = kinds.find(templateId);
    return found == kinds.end() ? &DefaultSticker : found->second;
}

Sticker& Board::TakeFromPool(const StickerKind& kind) {
    auto build = [this, &kind](Node& parent) -> Sticker& {
        Sticker& sticker = Sticker::Create(parent, kind, *this);
        Connect(sticker);
        return sticker;
    };
    if (kind.IsCustom) return build(*_stickersContainer);
    auto pool = _pools.find(&kind);
    if (pool == _pools.end())
        pool = _pools.emplace(&kind, ObjectPool<Sticker>({0, _stickersContainer, build})).first;
    return *pool->second.GetElement();
}

void Board::Connect(Sticker& sticker) {
    auto remove = [this](Sticker& gone) { Remove(gone); };
    sticker.OnStickerDestroyed.SubscribeForever(remove);
    sticker.OnStickerDestroyedByMerge.SubscribeForever(remove);
    sticker.OnStickerLastStageComplete.SubscribeForever([this](Sticker& complete) { Collect(complete); });
    sticker.OnMerge.SubscribeForever([this](Sticker& merged) {
        // It may have been made smaller for want of room.
        if (_options.hasWalls) merged.GetNode().SetScale(1);
        SaveThisFrame();
        // A listener may take the sticker off the board; the merge has happened all the same.
        const MergedSticker note{merged.StickerBookId(), &merged.Kind(), merged.CurrentStageIndex(),
                                 merged.GetNode().WorldPosition()};
        Events.OnMerge.Raise(merged);
        if (_options.customEmitter) _options.customEmitter->TrySpawnWhileSideMerge(note);
    });
}

Sticker* Board::CreateSticker(const std::string& stickerBookId, int stickerIndex, int stageIndex,
                              const std::string& templateId) {
    const StickerKind* kind = nullptr;
    std::optional<content::StickerInitializeData> data;
    if (stickerBookId != CustomEmitterId) {
        kind = KindOf(templateId);
        data = _informer.GetStickerInitializeData(stickerBookId, stickerIndex);
        if (data && _options.sizeFactor)
            data->TargetWorldSize *= _options.sizeFactor(stickerBookId, stickerIndex);
    } else if (_options.customEmitter) {
        kind = _options.customEmitter->GetKind(stickerIndex);
        if (auto* own = _options.customEmitter->GetStickerInitializeData(stickerIndex)) data = *own;
    }
    if (!kind || !data) return nullptr;
    Sticker& sticker = TakeFromPool(*kind);
    sticker.Initialize(*data, stageIndex, stickerBookId, stickerIndex, templateId);
    if (sticker.IsInitialized()) return &sticker;
    Dispose(sticker);
    return nullptr;
}

Sticker* Board::SpawnElement(const std::string& stickerBookId, int stickerIndex, int stageIndex,
                             const std::string& templateId) {
    Sticker* sticker = CreateSticker(stickerBookId, stickerIndex, stageIndex, templateId);
    if (!sticker) return nullptr;
    if (_options.place) {
        _options.place(*sticker);
    } else {
        sticker->GetNode().SetWorldPosition(CalculatePositionForSticker(sticker->TargetWorldSize()));
        // Thrown rather than dropped: it has a long way from above the screen, and the player waits for it.
        sticker->Body().SetVelocity({0, -4});
    }
    if (_options.isRegisteredAtOnce) Register(*sticker);
    sticker->GetNode().SetActive(true);
    Events.StickerSpawn.Raise();
    return sticker;
}

void Board::Register(Sticker& sticker) {
    if (_stickers.Contains(sticker)) return;
    _stickers.Add(sticker);
    SaveThisFrame();
}

Sticker* Board::SpawnElementFromEmitter(const std::string& stickerBookId, int stickerIndex,
                                        const std::string& templateId, int stageIndex) {
    Sticker* sticker = SpawnElement(stickerBookId, stickerIndex, stageIndex, templateId);
    Events.OnStickerSpawnFromEmitter.Raise();
    if (sticker) Events.OnStickerSpawn.Raise(*sticker);
    return sticker;
}

Sticker* Board::SpawnCustomSticker(int stickerIndex, int stageIndex, Vec2 position) {
    Sticker* sticker = SpawnElement(std::string(CustomEmitterId), stickerIndex, stageIndex, "");
    if (sticker) Events.OnCollectableStickerSpawn.Raise(position, *sticker);
    return sticker;
}

Vec2 Board::CalculatePositionForSticker(float size) const {
    const Box area = Area();
    const SpawnRows rows{area.min.x, area.max.x, View::World().max.y};
    std::vector<Body*> found;
    auto isEmpty = [&](Vec2 place, float side, auto groups) {
        return Physics::OverlapBox(place, Vec2(side), 0, groups, found) == 0;
    };
    // A sticker on top of a full heap, or of an icon, would lie behind what stands above the board.
    constexpr float WithoutEdges = 0.9f;
    return rows.FindPlace(
        size, Random::Shared(),
        [&](Vec2 place) { return isEmpty(place, size, Groups::Stickers | Groups::Blockers); },
        [&](Vec2 place) {
            return isEmpty({place.x, area.max.y - size / 2}, size * WithoutEdges,
                           Groups::Stickers | Groups::Walls);
        });
}

// --- Going ---

void Board::Collect(Sticker& sticker) {
    const std::string book = sticker.StickerBookId();
    const int index = sticker.StickerIndex();
    if (book != CustomEmitterId) _informer.GetRepository(book).SetStickerOpened(index);
    Events.OnMerge.Raise(sticker);
    Events.OnCollect.Raise(sticker);
    for (Sticker* copy : _stickers.GetStickers(book)) {
        if (copy->StickerIndex() != index || !_stickers.Contains(*copy)) continue;
        _effects->SpawnMergeEffect(copy->GetNode().WorldPosition());
        copy->DestroySticker();
    }
}

void Board::DeleteStickerFromMap(Sticker& sticker) {
    Events.OnMoveToTrash.Raise(sticker);
    if (_stickers.Contains(sticker)) sticker.DestroySticker();
}

void Board::SetAside(Sticker& sticker) {
    const auto stored = ActiveStickersSaver::Describe({&sticker}).ActiveStickerInfos;
    _keptAside.insert(_keptAside.end(), stored.begin(), stored.end());
    sticker.DestroySticker();
}

void Board::Remove(Sticker& sticker) {
    // A sticker that was never registered must go as well, but only once.
    if (!_stickers.Remove(sticker) && (_options.isRegisteredAtOnce || !sticker.IsInitialized())) return;
    SaveThisFrame();
    _input->Forget(sticker);
    Dispose(sticker);
}

void Board::Dispose(Sticker& sticker) {
    sticker.GetNode().SetActive(false);
    sticker.Reset();
    if (sticker.Kind().IsCustom)
        sticker.GetNode().Destroy();
    else
        _pools.at(&sticker.Kind()).ReturnElementToPool(sticker);
}

// --- Keeping ---

ActiveStickersSaveData Board::GetSavedData(bool* isAnyOutOfBounds) {
    ActiveStickersSaveData data = _saver.GetData();
    const Box area = Area();
    _keptAside.clear();
    const bool isOut = ActiveStickersSaver::Validate(
        data, _keptAside,
        {.IsStickerOpened =
             [this](const std::string& book, int index) {
                 return _options.dropsCollected && _informer.GetRepository(book).IsStickerOpened(index);
             },
         .IsStickerBookDownloaded =
             [this](const std::string& book) { return _informer.IsStickerBookDownloaded(book); },
         .IsOutOfBounds =
             [&](Vec2 place) {
                 return place.x < area.min.x || place.x > area.max.x || place.y < area.min.y;
             }});
    if (isAnyOutOfBounds) *isAnyOutOfBounds = isOut;
    return data;
}

bool Board::HasStickersOf(const std::string& stickerBookId) const {
    return !_stickers.GetStickers(stickerBookId).empty() ||
           std::ranges::count(_keptAside, stickerBookId, &ActiveStickerInfo::EmitterId) > 0;
}

void Board::Spawn(const ActiveStickersSaveData& saveData) {
    for (const ActiveStickerInfo& info : saveData.ActiveStickerInfos) {
        Sticker* sticker = CreateSticker(info.EmitterId, info.StickerIndex, info.StageIndex, info.TemplateId);
        if (!sticker) {
            // A damaged pack may be whole again the next time. Nobody misses stickers of a finished book.
            const bool isWanted =
                info.IsOfNoBook() ||
                (KindOf(info.TemplateId) && !_informer.GetRepository(info.EmitterId).IsStickerBookComplete());
            if (isWanted) _keptAside.push_back(info);
            continue;
        }
        info.CustomTransform.ApplyTo(sticker->GetNode());
        _stickers.Add(*sticker);
        sticker->GetNode().SetActive(true);
        const auto& handleUniquesSaves = sticker->Kind().HandleUniquesSaves;
        if (handleUniquesSaves) handleUniquesSaves(*sticker, info.UniqueSavesJson.value_or(""));
    }
    const std::vector<Sticker*> all = _stickers.GetActiveStickers();
    for (Sticker* sticker : all) {
        const auto& handleAllLoaded = sticker->Kind().HandleAllStickersLoaded;
        if (handleAllLoaded && _stickers.Contains(*sticker)) handleAllLoaded(*sticker, _stickers);
    }
}

void Board::SetCanSave(bool can) {
    _canSave = can;
    Save();
}

void Board::Save() {
    if (!_canSave) return;
    Saving.Raise();
    ActiveStickersSaveData data = ActiveStickersSaver::Describe(_stickers.GetActiveStickers());
    data.ActiveStickerInfos.insert(data.ActiveStickerInfos.end(), _keptAside.begin(), _keptAside.end());
    _saver.SaveData(data);
}

bool Board::IsAnyMoving() const {
    return std::ranges::any_of(_stickers.GetActiveStickers(),
                               [](const Sticker* sticker) { return !sticker->Body().IsAsleep(); });
}

void Board::OnFrame() {
    constexpr float SaveDelay = 0.5f;
    _secondsToSave -= Time::UnscaledDelta();
    if (_secondsToSave > 0) return;
    _secondsToSave = SaveDelay;
    if (_options.hasWalls) BringIntoReach();
    // Save once more after the last movement: the stickers have come to rest elsewhere since the last check.
    const bool isMoving = IsAnyMoving();
    if (std::exchange(_wasMoving, isMoving) || isMoving) Save();
}

void Board::OnLateFrame() {
    if (std::exchange(_mustSave, false)) Save();
}

// --- Another area ---

float Board::CoveredPart() const {
    float covered = 0;
    for (const Sticker* sticker : _stickers.GetActiveStickers()) {
        const float scale = sticker->GetNode().Scale().x;
        covered += sticker->Body().Mass() / sticker->Body().GetOptions().density / (scale * scale);
    }
    const Vec2 size = Area().Size();
    return covered / (size.x * size.y);
}

void Board::BringIntoReach() {
    constexpr float Smaller = 0.95f, SurelyFits = 0.6f, RestingSpeed = 0.1f;
    const float top = Area().max.y, screenTop = View::World().max.y;
    std::vector<Sticker*> outside = _stickers.GetActiveStickers();
    std::erase_if(outside, [&](const Sticker* sticker) {
        const float height = sticker->Body().Bounds().Center().y;
        return height < top || height > screenTop || !sticker->Body().IsRunning() ||
               !sticker->Body().Collides() || glm::length(sticker->Body().Velocity()) > RestingSpeed ||
               sticker == _input->Picked();
    });
    if (outside.empty()) {
        _hasFallenAgain = _hasFallenAgain && IsAnyMoving();
        return;
    }
    const float smallest = std::min(1.0f, std::sqrt(SurelyFits / CoveredPart()));
    if (std::exchange(_hasFallenAgain, true))
        for (Sticker* sticker : _stickers.GetActiveStickers()) {
            const float scale = sticker->GetNode().Scale().x;
            sticker->GetNode().SetScale(std::min(scale, std::max(scale * Smaller, smallest)));
        }
    for (Sticker* sticker : outside)
        sticker->GetNode().SetWorldPosition(CalculatePositionForSticker(sticker->TargetWorldSize()));
}

void Board::RaiseFloor(float height) {
    if (height == 0) return;
    BuildWalls();
    for (Sticker* sticker : _stickers.GetActiveStickers())
        sticker->GetNode().SetWorldPosition(sticker->GetNode().WorldPosition() + Vec2(0, height));
}

void Board::DeactivateAllActiveStickers() {
    if (Sticker* picked = _input->Picked()) _input->Forget(*picked);
    for (Sticker* sticker : _stickers.GetActiveStickers()) {
        sticker->GetNode().SetActive(false);
        sticker->RestPicture();
    }
}

void Board::RespawnActiveStickers() {
    BuildWalls();
    Run(RespawnOneAfterAnother());
}

Routine Board::RespawnOneAfterAnother() {
    const std::vector<Sticker*> all = _stickers.GetActiveStickers();
    for (Sticker* sticker : all) {
        if (!_stickers.Contains(*sticker) || sticker->GetNode().IsActiveSelf()) continue;
        sticker->GetNode().SetScale(1);
        sticker->GetNode().SetWorldPosition(CalculatePositionForSticker(sticker->TargetWorldSize()));
        sticker->GetNode().SetActive(true);
        SaveThisFrame();
        co_await NextFrame();
    }
}

}  // namespace board
