#pragma once

#include <memory>
#include <string>
#include <vector>

#include "board/board.h"
#include "minigame/lose_watcher.h"
#include "minigame/next_fruit.h"
#include "minigame/skin.h"

namespace minigame {

class BoxWrapper;
class CollisionMergeSticker;
class FallStickersInputHandler;

/// The fruit drop itself, without anything around it: a box, a hand that drops fruits into it, and the watch
/// over its upper edge, which ends the run. What lies in the box and what is in the hand is stored by itself
/// and comes back.
class StickerEnginFallStickersEvent : public engine::Component {
  public:
    struct Options {
        std::string stickerBookId;
        std::string eventId;  ///< Of this run of the event.
        FallStickersEventSettings settings;
        FruitBoxLook look{};
        engine::Sprite holder{};
    };
    /// The stored box, shared by all runs of all events. There is none after a lost run.
    static constexpr char SaveKey[] = "fall_stickers_event_map";
    /// Everything under the parent; the box is empty until Restore.
    static StickerEnginFallStickersEvent& Create(engine::Node& parent,
                                                 content::IStickerBooksInformer& informer, Options options);
    StickerEnginFallStickersEvent(content::IStickerBooksInformer& informer, Options options);
    ~StickerEnginFallStickersEvent() override;

    /// The box has been full for too long. It stands still from now on, and is stored as empty.
    engine::Signal<> Lost;

    BoxWrapper& Box() const { return *_box; }
    board::Board& Board() const { return *_board; }
    FallStickersInputHandler& Hand() const { return *_hand; }
    /// Raises OnChangeNextData with the stage of the next fruit before the hand gets its own fruit.
    FallStickersEventEmitCalculator& EmitCalculator() { return _emitCalculator; }

    /// What the last visit left, and the first fruit for the hand. A new run begins with an empty box, which
    /// is stored only with its first fruit.
    void Restore(bool isNewRun = false);
    /// Where the next fruit is seen, and how large, both in the world: from there it flies into the hand.
    using Tube = std::function<std::pair<engine::Vec2, float>()>;
    void SetTube(Tube tube) { _tube = std::move(tube); }
    /// A fruit for the hand.
    void Emit();

    /// Mixes up what lies in the box. No run is lost meanwhile. `onMixed` comes when the fruits begin to fly.
    void Shuffle(std::function<void()> onMixed, std::function<void()> onComplete);

    void Lose();
    bool IsLose() const { return _isLose; }
    /// Stores the box as a second chance leaves it, without what lies high. It needs the scene no longer.
    std::function<void()> SecondChance() const;
    /// The game goes on. The box is stored again only from Board::SetCanSave on, when all that has to go has
    /// gone.
    void Resume();
    void Save() { _board->Save(); }

    /// Those whose middle is at this height or above it, in the box's own measure.
    std::vector<board::Sticker*> GetStickerUpperPos(float height) const;
    /// Without the one in the hand.
    const std::vector<board::Sticker*>& Fruits() const { return _board->Stickers().GetActiveStickers(); }

  protected:
    void OnFrame() override;

  private:
    void Build();
    void SetPhysics(bool isActive);
    int HighestStage() const;

    content::IStickerBooksInformer& _informer;
    Options _options;
    FallStickersEventEmitCalculator _emitCalculator;
    FruitMergeLooseStateWrapper _looseState{[this] { Lose(); }};
    Tube _tube;
    std::function<void()> _onMixed;
    engine::Ref<BoxWrapper> _box;
    engine::Ref<board::Board> _board;
    engine::Ref<FallStickersInputHandler> _hand;
    std::vector<FruitInBox> _watched;
    bool _isRunning = false, _isLose = false, _isShaken = false;
};

}  // namespace minigame
