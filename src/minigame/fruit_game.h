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

/// The fruit drop itself, without scores and boosters: a box, a hand that drops fruits into it, and the rule
/// that ends a run when the box is full (see lose_watcher.h). The fruits in the box and in the hand are
/// stored by themselves and come back.
class StickerEnginFallStickersEvent : public engine::Component {
  public:
    struct Options {
        std::string stickerBookId;
        std::string eventId;  ///< The id of this run of the event.
        FallStickersEventSettings settings;
        FruitBoxLook look{};
        engine::Sprite holder{};
    };
    /// The stored box, shared by all runs of all events. A lost run leaves none.
    static constexpr char SaveKey[] = "fall_stickers_event_map";
    /// Makes everything under the parent; the box is empty until Restore.
    static StickerEnginFallStickersEvent& Create(engine::Node& parent,
                                                 content::IStickerBooksInformer& informer, Options options);
    StickerEnginFallStickersEvent(content::IStickerBooksInformer& informer, Options options);
    ~StickerEnginFallStickersEvent() override;

    /// The box has been full for too long: the run is over, nothing moves any more, and the box is stored as
    /// empty.
    engine::Signal<> Lost;

    BoxWrapper& Box() const { return *_box; }
    board::Board& Board() const { return *_board; }
    FallStickersInputHandler& Hand() const { return *_hand; }
    /// Raises OnChangeNextData with the stage of the next fruit before the hand gets its own fruit.
    FallStickersEventEmitCalculator& EmitCalculator() { return _emitCalculator; }

    /// Puts back the fruits of the last visit and gives the hand its first one. A new run begins with an
    /// empty box, which is stored only with its first fruit.
    void Restore(bool isNewRun = false);
    /// The place and size, in the world, at which the player sees the next fruit. It flies from there into
    /// the hand.
    using Tube = std::function<std::pair<engine::Vec2, float>()>;
    void SetTube(Tube tube) { _tube = std::move(tube); }
    /// Gives the hand a fruit.
    void Emit();

    /// Mixes up the fruits in the box. No run is lost meanwhile. `onMixed` is called when the fruits begin to
    /// fly.
    void Shuffle(std::function<void()> onMixed, std::function<void()> onComplete);

    void Lose();
    bool IsLose() const { return _isLose; }
    /// A function that stores the box for a second chance, without the high fruits. It also works after the
    /// scene is gone.
    std::function<void()> SecondChance() const;
    /// The run goes on. Call Store once the cleared fruits are gone: only then is the box stored again.
    void Resume();
    /// From now on the box is stored by itself, unless the run is lost.
    void Store();
    void Save() { _board->Save(); }

    /// The fruits whose middle is at this height or above, in the box's coordinates.
    std::vector<board::Sticker*> GetStickerUpperPos(float height) const;
    /// The fruits in the box, without the one in the hand.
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
