#pragma once

#include <functional>
#include <optional>
#include <string>

#include "board/sticker_template.h"
#include "content/catalogue/level_data.h"
#include "engine/visuals.h"

namespace engine {
class Body;
struct Contact;
}  // namespace engine

namespace board {

class Board;
class Sticker;
class StickersListWrapper;

/// Where one kind of sticker differs from the ordinary one; members that are left out change nothing. Kinds
/// are constants and told apart by their address. A kind with state keeps it in a component of its own beside
/// the sticker, which Build adds.
struct StickerKind {
    const char* Name;
    /// Made for one use and destroyed afterwards; all others are pooled.
    bool IsCustom = false;
    /// A circle instead of the picture's outline.
    bool IsRound = false;
    /// The body takes the outline of each new stage; otherwise it keeps that of the first.
    bool IsReshapedByStage = false;
    float Friction = 0.3f, Bounce = 0.12f, AngularDamping = 3, Density = 1;
    std::function<void(Sticker&)> Build;
    /// May change the data before the sticker takes it. False: such a sticker cannot exist now.
    std::function<bool(Sticker&, content::StickerInitializeData&)> Prepare;
    /// A stage was set, the first one included.
    std::function<void(Sticker&)> StageShown;
    /// Further conditions, beside those that hold for every sticker.
    std::function<bool(const Sticker&)> IsCanDragAndDrop, IsCanDelete;
    std::function<bool(const Sticker&, const Sticker& other)> IsCanMerge;
    /// Which stickers merge with this one. Replaces the ordinary rule: equal stickers of equal stage.
    std::function<bool(const Sticker&, const Sticker& other)> MergeRule;
    /// What a merge does instead of showing the next stage. Both stickers are still on the board: this
    /// function removes those that are used up.
    std::function<void(Sticker&, Sticker& other)> Merge;
    /// How an ordinary merge is shown, before and after the next stage is set.
    std::function<void(Sticker&)> PlayMergeAnimation, SpawnParticle;
    /// How the completion is shown.
    std::function<void(Sticker&)> SpawnFullMergeParticle;
    /// Resets the kind's own state before the sticker is used again.
    std::function<void(Sticker&)> Reset;
    /// The sticker has hit the heap, and is already being flattened like any other.
    std::function<void(Sticker&)> Landed;
    /// The player taps the sticker.
    std::function<void(Sticker&)> OnClick;
    /// The kind's own state in the stored board, and what follows when the state or the whole board is
    /// restored.
    std::function<std::optional<std::string>(const Sticker&)> GetUniqueSavesJson;
    std::function<void(Sticker&, const std::string& json)> HandleUniquesSaves;
    std::function<void(Sticker&, const StickersListWrapper&)> HandleAllStickersLoaded;
};

extern const StickerKind DefaultSticker;

/// One piece on the board: a falling body that shows one stage of one sticker of one book. Two equal ones
/// merge, which takes the one that stays to its next stage; two at the last stage complete the sticker. Only
/// the picture follows the finger, body and shadow stay where they lie. After Reset it is as good as new.
class Sticker : public engine::Component {
  public:
    Sticker(const StickerKind& kind, Board& board);
    /// The whole object, inactive.
    static Sticker& Create(engine::Node& parent, const StickerKind& kind, Board& board);

    /// The first two are raised on the sticker that goes, the last two on the one that stays in a merge.
    engine::Signal<Sticker&> OnStickerDestroyedByMerge, OnStickerDestroyed, OnStickerLastStageComplete,
        OnMerge;

    /// Leaves it uninitialised when its kind cannot exist now.
    void Initialize(const content::StickerInitializeData& data, int stageIndex,
                    const std::string& stickerBookId, int stickerIndex, const std::string& templateId);
    bool IsInitialized() const { return _isInitialized; }
    /// Brings the sticker back to the state in which it was created.
    void Reset();

    const StickerKind& Kind() const { return _kind; }
    /// Two stickers have the same id exactly when they are equal, over all books.
    const std::string& Id() const { return _id; }
    const std::string& StickerBookId() const { return _stickerBookId; }
    int StickerIndex() const { return _stickerIndex; }
    const std::string& TemplateId() const { return _templateId; }
    const content::StickerInitializeData& StickerInitializeData() const { return _data; }
    int CurrentStageIndex() const { return _stageIndex; }
    int MaxStageIndex() const { return int(_data.Stages.size()) - 1; }
    bool IsNextStageAvailable() const { return MaxStageIndex() >= _stageIndex + 1; }
    /// The length of the picture's longer side.
    float TargetWorldSize() const { return _data.TargetWorldSize; }
    void SetTargetWorldSize(float size);

    /// A number beyond the stages shows the nearest one.
    void SetStage(int number);
    bool IsCanMerge(const Sticker& other) const;
    /// This sticker stays and advances, the other one is used up.
    bool TryMerge(Sticker& other);
    void DestroySticker();
    /// The sticker goes because a merge has used it up.
    void UseUp();

    bool IsCanDragAndDrop() const;
    void SetCanDragAndDrop(bool can) { _isCanDragAndDrop = can; }
    bool IsCanDelete() const;
    void SetCanDelete(bool can) { _isCanDelete = can; }

    engine::Node& MainSpriteView() const { return *_main; }
    engine::Node& ShadowSpriteView() const { return *_shadow; }
    engine::Picture& MainPicture() const { return *_mainPicture; }
    engine::Node& View() const { return *_view; }
    engine::Body& Body() const { return *_body; }
    /// The scale of the view at rest.
    float BaseViewScale() const { return _baseViewScale; }
    /// Lays the picture back on its body, whatever it was doing.
    void RestPicture();
    void AddOrderInLayer(int delta);
    /// A rim around the picture, in world units.
    void SetRim(const engine::Effect& effect);
    /// Shows this effect in place of the rim for a while.
    void SetHighlight(const engine::Effect& effect);
    /// Shows the player that it fits the one in hand; false takes back any highlight.
    void SetGlow(bool glows);
    /// Gives the body its own outline back, after it had another shape.
    void FitBody();
    void SetActiveCollider(bool active);
    void ResetVelocity();
    /// False: the sticker hangs where it is.
    void SetPhysicsActiveState(bool active);

  protected:
    void OnCreated() override;
    void OnFrame() override;

  private:
    void Rescale();
    void RescaleCollider();
    void TakeOutline(const engine::Sprite& sprite);
    void ShowRim();
    void HandleTouched(const engine::Contact& contact);

    const StickerKind& _kind;
    Board& _board;
    engine::Ref<engine::Node> _view, _main, _shade, _shadow;
    engine::Ref<engine::Picture> _mainPicture, _shadowPicture;
    engine::Ref<engine::Body> _body;
    content::StickerInitializeData _data;
    std::string _id, _stickerBookId, _templateId;
    std::vector<engine::Vec2> _outline;
    int _stickerIndex = 0, _stageIndex = 0, _currentOrderDelta = 0;
    int _life = 0;  ///< How often the object was used before.
    engine::Effect _rim, _highlight;
    float _baseViewScale = 1, _outlineScale = 1, _colliderSize = 0, _shadeRotation = 0;
    bool _isInitialized = false, _isCanDragAndDrop = true, _isCanDelete = true, _hasBouncedOnFall = false;
};

}  // namespace board
