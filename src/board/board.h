#pragma once

#include <functional>
#include <memory>
#include <string>
#include <unordered_map>

#include "board/board_save.h"
#include "board/stickers_list.h"
#include "engine/pool.h"

namespace content {
class IStickerBooksInformer;
struct StickerInitializeData;
}  // namespace content

namespace board {

class CoreLevelAnimations;
class EffectsPool;
class Emitter;
class Sticker;
class StickersMergeInputHandler;
struct StickerKind;

/// What happens on a board: its owner, deliveries, live events and tutorials listen here. The row of emitters
/// raises the signals about emitters.
struct BoardEvents {
    engine::Signal<Sticker&> OnStickerSpawn;  ///< An emitter made this one.
    engine::Signal<> StickerSpawn;  ///< A sticker was made and placed; not raised for a restored one.
    engine::Signal<> OnStickerSpawnFromEmitter;
    /// Raised with the sticker that stayed. Completing a sticker raises OnMerge, then OnCollect; then all its
    /// copies are removed.
    engine::Signal<Sticker&> OnMerge, OnCollect;
    engine::Signal<Sticker&> OnMoveToTrash;
    /// A merge brought another sticker to light, at this place.
    engine::Signal<engine::Vec2, Sticker&> OnCollectableStickerSpawn;

    engine::Signal<const std::string&> OpenStickerBook, EmitterClosed, OnEmitterComplete;  ///< The book's id.
    engine::Signal<> NotEnoughEnergy, EmitterReload, EmitterEmpty;
    engine::Signal<Emitter&> ExactEmitterReload, EmitterReloadedAndReady;
};

/// What emitters need of a board.
class IStickersHandler {
  public:
    virtual ~IStickersHandler() = default;
    virtual const StickersListWrapper& Stickers() const = 0;
    /// Null when there is no such sticker; then nothing may be charged for it.
    virtual Sticker* SpawnElementFromEmitter(const std::string& stickerBookId, int stickerIndex,
                                             const std::string& templateId, int stageIndex) = 0;
};

/// Whether there is room for more.
class ICanEmitInformer {
  public:
    virtual ~ICanEmitInformer() = default;
    /// Tells the player when there is no room.
    virtual bool CanEmit() = 0;
    virtual bool IsNoSpace() = 0;
    /// Whether there are so many stickers that they fill at least this part of the board.
    virtual bool IsNoSpace(float percent) = 0;
    virtual bool IsNoMerge() = 0;
};

/// A note of a merge, for after its listeners, who may have removed the sticker.
struct MergedSticker {
    std::string stickerBookId;
    const StickerKind* kind;
    int stageIndex;
    engine::Vec2 position;
};

/// Makes stickers that belong to no book, such as rewards. A board without a custom emitter has none.
class ICustomEmitter {
  public:
    virtual ~ICustomEmitter() = default;
    /// The kind at this position of the emitter's list, by which stored boards name it; null beyond the list.
    virtual const StickerKind* GetKind(int stickerIndex) = 0;
    virtual const content::StickerInitializeData* GetStickerInitializeData(int stickerIndex) = 0;
    /// Called after every merge that didn't complete a sticker, whatever was merged. May drop a reward or an
    /// item beside the merged sticker.
    virtual void TrySpawnWhileSideMerge(const MergedSticker& merged) = 0;
};

/// A place where stickers fall into a heap, are merged and collected. The core board, the events' boards and
/// the box of the fruit drop are all this class, with other options. Its owner creates it, restores or fills
/// it, and then calls SetCanSave(true). From then on the board saves itself shortly after every change.
/// Before that nothing is stored, since half a board would replace the whole one.
class Board : public engine::Component, public IStickersHandler {
  public:
    struct Options {
        std::string saveKey = "ActiveStickers";
        /// The part of the world in which stickers lie: floor and side walls stand at its edges, and it is
        /// full when they nearly reach its top. They fall in from above the screen.
        std::function<engine::Box()> area;
        /// Makes single stickers of books larger or smaller than their book says.
        std::function<float(const std::string& stickerBookId, int stickerIndex)> sizeFactor;
        /// Null: the board only has stickers of books.
        ICustomEmitter* customEmitter = nullptr;
        /// The kind of a book's sticker, by its template id; null for ids without a kind. When left out, a
        /// board knows ordinary stickers, those with more or fewer stages, and those of a delivery.
        std::function<const StickerKind*(std::string_view templateId)> kindOf;
        /// Decides whether there is room. When left out, there is room until the heap fills the area.
        std::function<std::unique_ptr<ICanEmitInformer>(const Board&)> canEmitInformer;
        /// Puts a new sticker where it begins. When left out, the sticker is thrown in from above the screen.
        std::function<void(Sticker&)> place;
        /// False: a new sticker belongs to the board only once the owner has called Register for it.
        bool isRegisteredAtOnce = true;
        /// Stickers that their book has already are taken off when the board is restored.
        bool dropsCollected = true;
        /// False: the owner builds floor and walls.
        bool hasWalls = true;
    };
    /// Everything a board consists of, under the parent.
    static Board& Create(engine::Node& parent, content::IStickerBooksInformer& informer, Options options);
    Board(content::IStickerBooksInformer& informer, Options options);
    ~Board() override;

    BoardEvents Events;

    const StickersListWrapper& Stickers() const override { return _stickers; }
    ICanEmitInformer& CanEmitInformer() const { return *_canEmitInformer; }
    CoreLevelAnimations& Animations() const { return *_animations; }
    EffectsPool& Effects() const { return *_effects; }
    StickersMergeInputHandler& Input() const { return *_input; }
    engine::Box Area() const { return _options.area(); }

    Sticker* SpawnElementFromEmitter(const std::string& stickerBookId, int stickerIndex,
                                     const std::string& templateId, int stageIndex) override;
    /// Makes a sticker of the custom emitter, already at a free place. The owner hears of it through
    /// OnCollectableStickerSpawn and shows it flying there from this position.
    Sticker* SpawnCustomSticker(int stickerIndex, int stageIndex, engine::Vec2 position);
    void Register(Sticker& sticker);
    /// Throws a sticker away. Nothing is lost: its book's emitter hands it out again.
    void DeleteStickerFromMap(Sticker& sticker);
    /// Takes a sticker off the board until the next visit.
    void SetAside(Sticker& sticker);
    /// The part of the area that all stickers cover in their own size, also those that are still falling.
    float CoveredPart() const;
    /// A free place above the screen for a sticker of this size.
    engine::Vec2 CalculatePositionForSticker(float size) const;

    /// The stored board, without stickers that were collected meanwhile. Stickers that can't exist now, such
    /// as those of a book that isn't loaded, are kept aside and stored again with the board.
    /// `isAnyOutOfBounds` tells to place all stickers anew after the restore.
    ActiveStickersSaveData GetSavedData(bool* isAnyOutOfBounds = nullptr);
    /// On the board, or kept aside for a later visit.
    bool HasStickersOf(const std::string& stickerBookId) const;
    /// Puts stored stickers back where they lay, without any spawn event.
    void Spawn(const ActiveStickersSaveData& saveData);
    /// From now on the board is stored. Call it only after the board was restored or filled completely.
    void SetCanSave(bool can);
    bool IsStored() const { return _canSave; }
    /// Saves at once, if SetCanSave allows it. Raises Saving first, for listeners that store something
    /// together with the board.
    void Save();
    /// Saves at the end of this frame, together with everything else that changes in it: a game that is
    /// killed then keeps either all of it or nothing. Every sticker that comes, goes or merges does this.
    void SaveThisFrame() { _mustSave = true; }
    engine::Signal<> Saving;

    /// Call it when the area's lower edge has moved up by this height, or down: the heap moves along.
    void RaiseFloor(float height);
    /// The screen turns: all stickers are hidden, and afterwards come back one after another from above.
    void DeactivateAllActiveStickers();
    void RespawnActiveStickers();

  protected:
    void OnCreated() override;
    void OnFrame() override;
    void OnLateFrame() override;

  private:
    Sticker* CreateSticker(const std::string& stickerBookId, int stickerIndex, int stageIndex,
                           const std::string& templateId);
    Sticker* SpawnElement(const std::string& stickerBookId, int stickerIndex, int stageIndex,
                          const std::string& templateId);
    Sticker& TakeFromPool(const StickerKind& kind);
    const StickerKind* KindOf(const std::string& templateId) const;
    void BuildWalls();
    void Connect(Sticker& sticker);
    void Collect(Sticker& sticker);
    void Remove(Sticker& sticker);
    void Dispose(Sticker& sticker);
    bool IsAnyMoving() const;
    /// What has come to rest above the area, out of reach, falls once more. When that doesn't help, all
    /// stickers are a little smaller until they merge.
    void BringIntoReach();
    engine::Routine RespawnOneAfterAnother();

    content::IStickerBooksInformer& _informer;
    Options _options;
    StickersListWrapper _stickers;
    ActiveStickersSaver _saver;
    std::unique_ptr<ICanEmitInformer> _canEmitInformer;
    engine::Ref<CoreLevelAnimations> _animations;
    engine::Ref<EffectsPool> _effects;
    engine::Ref<StickersMergeInputHandler> _input;
    engine::Ref<engine::Node> _stickersContainer, _walls;
    std::unordered_map<const StickerKind*, engine::ObjectPool<Sticker>> _pools;
    std::vector<ActiveStickerInfo> _keptAside;
    float _secondsToSave = 0;
    bool _canSave = false, _wasMoving = false, _mustSave = false, _hasFallenAgain = false;
};

}  // namespace board
