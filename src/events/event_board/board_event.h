#pragma once

#include <functional>
#include <memory>
#include <string>

#include "content/catalogue/sticker_book_repository.h"
#include "economy/currency/energy_service.h"
#include "events/event_board/book_rounds.h"
#include "frame/game_states.h"
#include "frame/global_actions_service.h"
#include "live/battle_pass.h"
#include "live/event_presenter.h"
#include "live/event_wrapper.h"

namespace events {

/// The differences between the boards of events. Story and big book each have an ordinary kind and a special
/// one. Special energy can't be bought: it falls from the stickers of the main board.
struct EventBoardKind {
    using Action = void (frame::IGlobalActionsService::*)();
    frame::StateName State;
    frame::SceneEnum Scene;
    economy::EnergyType Energy;
    const char *EnterPlacement, *MergePlacement;
    const char* TutorKey;  ///< Remembers the lesson of the first visit.
    Action Merge, Collect, Paste;
    /// A board that is not special begins with full energy and fresh hints.
    bool IsSpecial() const { return Energy == economy::EnergyType::Special; }
};
extern const EventBoardKind StoryLineBoard, StoryLineSpecialBoard, BigStickerBookBoard,
    BigStickerBookSpecialBoard;

/// The look of an event's board.
struct EventBoardLook {
    engine::Color Color, EmitterColor;
    std::string BackgroundId;  ///< A pattern over the ground; empty: none.
    int64_t BackgroundVersion = 0;
};

/// Special energy that falls from stickers collected on the main board.
struct EnergyDrop {
    float Chance = 0;  ///< In percent.
    int Count = 0;
};

/// The player's progress in collecting a book's stickers.
struct BookProgress {
    float Fraction = 0;
    std::string Text = "New!";
    static BookProgress Of(const std::string& stickerBookId);
};

/// An event that is played on a board of its own, for one sticker book at a time, with a pass that follows
/// the pasted stickers. The player goes there through TryStartEvent.
class BoardEventWrapper : public live::PreviewableUniqueEventWrapper,
                          public std::enable_shared_from_this<BoardEventWrapper> {
  public:
    BoardEventWrapper(live::EventRow row, live::LevelGetter level, const EventBoardKind& kind)
        : PreviewableUniqueEventWrapper(std::move(row), std::move(level)),
          _hasBegun("big_stickerbook_event_first_start_key" + Id()),
          _round("event_board_round_" + Id()),
          _finished("event_board_finished_" + Id()),
          _kind(kind) {}
    const EventBoardKind& Kind() const { return _kind; }

    /// The book to play; empty when there is none.
    virtual const std::string& TargetStickerBookId() const = 0;
    /// The pass of this run; null without contents.
    virtual const live::BattlePassConfig* Pass() const = 0;
    /// The pass's points.
    int CalculatePastedStickersCount() const { return CountInRun(&Book::PastedStickersCount); }
    int CalculateFinishedStickersCount() const { return CountInRun(&Book::OpenedStickersCount); }
    /// Call it when a sticker of the event's board was finished.
    void StickerFinished() { _finished = CalculateFinishedStickersCount(); }
    /// Once the run's time is over, what was finished counts for the pass though it wasn't pasted: nobody can
    /// paste it any more.
    void CountFinishedAtEnd();
    virtual EventBoardLook Look() const = 0;
    virtual live::EventSkin Skin() const;
    /// Calls back at once or later, with none when there is no picture.
    using SpriteReceiver = std::function<void(const engine::Sprite&)>;
    virtual void GetIcon(SpriteReceiver callback) const;
    /// The background of the event's widget and card. Doesn't call back when there is none.
    virtual void GetGround(SpriteReceiver callback) const;
    virtual live::UniqueEventPopUpPresenter::Options PopUpRules() const = 0;
    virtual float ShowBattlePassGap() const = 0;

    void LateInitialize() override;
    void SetStarted() override;
    void SetDuration(int seconds) override;
    /// Whether the player has been on the board in this run. The first visit resets the books of earlier
    /// runs; players who never come keep them.
    bool HasBegun() const { return _hasBegun; }
    /// Whether the event is announced and its books are finished, so that it will begin anew.
    bool IsToReturn() const { return State() == live::UniqueEventState::Announcement && IsComplete(); }
    /// The progress in a book, for the event's views.
    BookProgress ProgressOf(const std::string& stickerBookId) const;

    // The key under which the board is stored.
    virtual std::string MapSaveKey(const std::string& stickerBookId) const = 0;
    /// The name of the pass in analytics.
    virtual std::string PassLevelName() const = 0;
    /// Tells whether this is the player's first visit to the event and to its book. The first visit opens the
    /// book.
    struct Visit {
        bool IsFirstOfEvent = false, IsFirstOfBook = false;
    };
    virtual Visit Begin(const std::string& stickerBookId) = 0;
    virtual void StickerBookCompleted() {}
    /// Called when the board is visible.
    virtual void BoardEntered() {}
    /// Whether the event has a page of its own.
    virtual bool HasPage() const { return false; }
    virtual void OpenPage() {}

    bool IsFedByStickers() const override { return Kind().IsSpecial(); }
    virtual EnergyDrop Drop() const = 0;
    /// Whether a finished sticker of this book drops no energy any more.
    virtual bool IsDropOver(const std::string& stickerBookId) const = 0;
    /// Special energy falls from it.
    void HandleCollect(const std::string& stickerBookId, engine::Vec2 from) override;

    /// Energy and gem balls of boards that are closed go to the main board.
    void BringHome() override;

    bool HasContents() const override { return Pass() && !TargetStickerBookId().empty(); }
    bool IsCanCreateView() const override { return Pass() && IsCanCreateByLevel(); }
    bool CalculateIsNotificationActive() const override;

    virtual bool IsCanStartEvent() const;
    virtual bool TryStartEvent();

  protected:
    using Book = content::StickerBookRepository;
    /// The stickers that this run has brought, counted in each book by this operation.
    virtual int CountInRun(int (Book::*count)() const) const = 0;
    void StartEvent();
    /// The books of the event. Other runs have the same ones.
    virtual std::vector<std::string> StickerBookIds() const = 0;
    /// Whether the books are reset when the player next begins to play.
    virtual bool IsToBeginAnew() const = 0;
    /// Resets them then. True only when the run begins.
    bool BeginRun();
    /// Call it once the books are known: finds them as this run left them, though another run has begun them
    /// anew meanwhile.
    void ReturnToBooks();
    static bool IsFull(const std::string& stickerBookId);

    frame::SavedBoolWrapper _hasBegun;

  private:
    frame::SavedIntWrapper _round;  ///< The one of its books that this run plays.
    frame::SavedIntWrapper _finished;
    const EventBoardKind& _kind;
};

/// The data of a visit to the board.
struct EventBoardVisit {
    std::shared_ptr<BoardEventWrapper> Event;
    std::string StickerBookId;
    bool IsEnterFromCore = true;  ///< False when the player returns from the board's own sticker book.
};

}  // namespace events
