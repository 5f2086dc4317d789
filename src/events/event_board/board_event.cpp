/*
 * Holds the rules common to events that are played on a board of their own: the four kinds of
 * board, the drops of special energy, and how a run begins, resumes and ends. TryStartEvent marks
 * the event as started and enters the game state of its kind with an EventBoardVisit. BeginRun
 * then clears the shared books if needed and remembers their round, which ReturnToBooks uses later
 * to find the same books again. The saved values _hasBegun, _round and _finished carry a run from
 * one session to the next.
 */
#include "events/event_board/board_event.h"

#include <fmt/format.h>

#include <algorithm>

#include "board/drops/droppable_items.h"
#include "config/player_attributes.h"
#include "content/catalogue/sticker_books_informer.h"
#include "content/packs/remote_sprite_provider.h"
#include "economy/rewards_service.h"
#include "frame/math_utils.h"

namespace events {

using economy::EnergyType;
using frame::SceneEnum;
using frame::Service;
using frame::StateName;
using Actions = frame::IGlobalActionsService;
namespace Placements = config::AttributePlacementNames;

namespace {

// Both ordinary boards share the first key and both special boards the second, so a lesson
// recorded on the story board counts for the big book's board too.
constexpr char TutorKey[] = "bigStickerBookTutorStepOneEndKey",
               SpecialTutorKey[] = "bigStickerBookSpecialTutorStepOneEndKey";

}  // namespace

// The values are matched to the fields of EventBoardKind by position. The two placements have one
// type and so do the three actions, so swapping them would still compile. Each wrapper keeps only
// a reference to its kind, which works because these objects live as long as the program.
const EventBoardKind StoryLineBoard{StateName::storyline,
                                    SceneEnum::StoryLineEvent,
                                    EnergyType::Blue,
                                    Placements::StoryLineEventEnter,
                                    Placements::StoryLineMergeInter,
                                    TutorKey,
                                    &Actions::MergeStory,
                                    &Actions::CollectStorySticker,
                                    &Actions::PasteStorySticker};
// EnergyType::Special is what makes IsSpecial() true. The scene and the merge placement are those
// of the ordinary story board; the state, the enter placement and the actions are its own.
const EventBoardKind StoryLineSpecialBoard{StateName::storylinespecial,
                                           SceneEnum::StoryLineEvent,
                                           EnergyType::Special,
                                           Placements::StoryLineSpecialEventEnter,
                                           Placements::StoryLineMergeInter,
                                           SpecialTutorKey,
                                           &Actions::MergeStorySpecial,
                                           &Actions::CollectStorySpecialSticker,
                                           &Actions::PasteStorySpecialSticker};
const EventBoardKind BigStickerBookBoard{StateName::bigstickerbook,
                                         SceneEnum::BigStickerBookEvent,
                                         EnergyType::Blue,
                                         Placements::BigStickerBookEventEnter,
                                         Placements::BigStickerBookMergeInter,
                                         TutorKey,
                                         &Actions::MergeBigStickerBook,
                                         &Actions::CollectBigStickerBookSticker,
                                         &Actions::PasteBigStickerBookSticker};
const EventBoardKind BigStickerBookSpecialBoard{StateName::bigstickerbookspecial,
                                                SceneEnum::BigStickerBookEvent,
                                                EnergyType::Special,
                                                Placements::BigStickerBookSpecialEventEnter,
                                                Placements::BigStickerBookMergeInter,
                                                SpecialTutorKey,
                                                &Actions::MergeBigStickerBookSpecial,
                                                &Actions::CollectBigStickerBookSpecialSticker,
                                                &Actions::PasteBigStickerBookSpecialSticker};

live::EventSkin BoardEventWrapper::Skin() const {
    live::EventSkin skin{.Title = Title(),
                         .Candy = Kind().IsSpecial() ? ui::Theme::Yellow : ui::Theme::Purple};
    // The closure copies the book's id and doesn't capture the wrapper, so it can run after the
    // wrapper has gone.
    skin.Picture = [book = TargetStickerBookId()](engine::Node& place) {
        auto& picture = ui::AddPicture(place, engine::Sprite(), {0, 0}, place.Rect().Size());
        picture.SetCatchesInput(false);
        // The preview may come after the picture was removed, or come empty. Both are tested, and
        // the picture then stays as it was.
        content::Books().GetColorPreview(book,
                                         [picture = engine::Ref(picture)](const engine::Sprite& preview) {
                                             if (picture && preview) picture->SetSprite(preview);
                                         });
    };
    return skin;
}

void BoardEventWrapper::GetIcon(SpriteReceiver callback) const {
    content::Books().GetIcon(TargetStickerBookId(), std::move(callback));
}

void BoardEventWrapper::GetGround(SpriteReceiver callback) const {
    const EventBoardLook look = Look();
    if (!look.BackgroundId.empty())
        Service<content::IRemoteSpriteProvider>().Request({look.BackgroundId, look.BackgroundVersion},
                                                          std::move(callback));
}

// First come the conditions for playing at all, then a reason to call the player: a reward to
// collect, full energy, or stickers to paste. A complete pass silences all three. Unpasted
// stickers count only after HasBegun(), because before the first visit they may be left from an
// earlier run.
bool BoardEventWrapper::CalculateIsNotificationActive() const {
    if (!HasContents() || State() != live::UniqueEventState::Available ||
        !IsPlayerReachedAccessibilityLevel())
        return false;
    // HasContents() above has made sure that Pass() isn't null.
    const live::BattlePassModel pass(*Pass());
    return !pass.IsComplete() &&
           (pass.HasUncollectedRewards() || Service<economy::IEnergyService>().IsFull(Kind().Energy) ||
            (HasBegun() && content::StickerBookRepository(TargetStickerBookId()).HasUnpastedStickers()));
}

bool BoardEventWrapper::IsCanStartEvent() const {
    return HasContents() && IsPlayerReachedAccessibilityLevel() &&
           State() == live::UniqueEventState::Available;
}

bool BoardEventWrapper::TryStartEvent() {
    if (!IsCanStartEvent()) return false;
    StartEvent();
    return true;
}

// Only a special event that is available reacts. The book is asked first whether it still drops,
// then chance decides; with Count 2, a hit announces 2 through Gained and pays out 2.
void BoardEventWrapper::HandleCollect(const std::string& stickerBookId, engine::Vec2 from) {
    if (!_kind.IsSpecial() || !HasContents() || State() != live::UniqueEventState::Available) return;
    const EnergyDrop drop = Drop();
    if (IsDropOver(stickerBookId) || !frame::MathUtils::IsProbability(drop.Chance)) return;
    // The counter shows the energy only when it has landed there, so the view must know of it first.
    Gained.Raise(drop.Count, from);
    economy::Rewards().HandlePayouts({{economy::IAPPayoutType::energy_special, drop.Count, ""}});
}

// While the event is available, only the boards of complete books are emptied, since the others
// can still be played. In any other state all of them are emptied. With two books, one of them
// complete, an available event gives up one board and an ended one gives up both.
void BoardEventWrapper::BringHome() {
    if (!Pass()) return;
    const bool isOn = State() == live::UniqueEventState::Available;
    for (const std::string& id : StickerBookIds())
        if (!isOn || content::StickerBookRepository(id).IsStickerBookComplete())
            board::DroppableItemsStorage().TakeFrom(MapSaveKey(id));
}

// Uses the saved count, not a fresh one: the books are shared, and another run may have cleared
// them meanwhile. With 12 stickers finished and 9 pasted, the pass is updated with 12. Views call
// this at every update, so it has to bear repetition.
void BoardEventWrapper::CountFinishedAtEnd() {
    using enum live::UniqueEventState;
    const auto state = State();
    if (Pass() && (state == Ending || state == NotAvailable))
        live::BattlePassModel(*Pass()).UpdateBattlePassLevelBacked(_finished);
}

// Credits a run whose time ran out while the game was closed.
void BoardEventWrapper::LateInitialize() {
    PreviewableUniqueEventWrapper::LateInitialize();
    CountFinishedAtEnd();
}

// Writes false only where nothing is stored. A stored true survives, so BeginRun won't take the
// next visit for the first one.
void BoardEventWrapper::SetStarted() {
    // A player whom the event's condition kept from starting may have played already.
    if (!_hasBegun.IsHasSaves()) _hasBegun = false;
    PreviewableUniqueEventWrapper::SetStarted();
}

// A new duration means a new run, so the visit and the finished count of the last one are
// forgotten. _round may stay: ReturnToBooks reads it only after HasBegun(), and BeginRun writes it
// before setting that flag.
void BoardEventWrapper::SetDuration(int seconds) {
    _hasBegun = false;
    _finished.Delete();
    PreviewableUniqueEventWrapper::SetDuration(seconds);
}

bool BoardEventWrapper::BeginRun() {
    const BookRounds rounds(StickerBookIds());
    if (IsToBeginAnew()) {
        rounds.BeginAnew();
        for (const std::string& id : StickerBookIds()) {
            // Items are taken from the stored board before its save is deleted; the other way
            // round they would be lost.
            board::DroppableItemsStorage().TakeFrom(MapSaveKey(id));
            frame::SavedStringWrapper(MapSaveKey(id)).Delete();
        }
    }
    // Must follow the reset, so that the run remembers the new round. If the reset moved the books
    // from round 3 to 4, 4 is stored.
    _round = rounds.Current();
    const bool isFirst = !_hasBegun;
    if (isFirst) _hasBegun = true;
    return isFirst;
}

void BoardEventWrapper::ReturnToBooks() {
    const auto state = State();
    const bool isOn = state == live::UniqueEventState::Available || state == live::UniqueEventState::Ending;
    // If the run's round is neither the current one nor the one put aside, its books can't be
    // restored. The run then counts as not begun, and the next BeginRun returns true again.
    if (isOn && HasBegun() && !BookRounds(StickerBookIds()).TryReturnTo(_round)) _hasBegun = false;
}

// Counts opened stickers, whether they are pasted or not.
bool BoardEventWrapper::IsFull(const std::string& stickerBookId) {
    const content::StickerBookRepository book(stickerBookId);
    return book.OpenedStickersCount() >= book.StickersCount();
}

// Books that wait for their reset are shown as new, though their old stickers are still stored. A
// book that isn't the event's own shows its real progress.
BookProgress BoardEventWrapper::ProgressOf(const std::string& stickerBookId) const {
    return IsToBeginAnew() && std::ranges::count(StickerBookIds(), stickerBookId)
               ? BookProgress()
               : BookProgress::Of(stickerBookId);
}

// With 3 of 12 stickers opened this gives 0.25 and "3/12". A stored count of 0 is raised to 1,
// which avoids a division by zero and selects "New!". A complete book gives 1 whatever the counts
// say.
BookProgress BookProgress::Of(const std::string& stickerBookId) {
    const content::StickerBookRepository book(stickerBookId);
    const int opened = book.OpenedStickersCount(), count = std::max(1, book.StickersCount());
    // The number of stickers is known only after the book was loaded once.
    return {book.IsStickerBookComplete() ? 1 : float(opened) / float(count),
            count == 1 ? "New!" : fmt::format("{}/{}", opened, count)};
}

// The wrapper must be owned by a shared_ptr, or shared_from_this throws. The visit shares that
// ownership and has its own copy of the book's id, so the board keeps its book even if the target
// changes.
void BoardEventWrapper::StartEvent() {
    TrySetStarted();
    frame::GameStateMachine::Instance().Enter(Kind().State,
                                              EventBoardVisit{shared_from_this(), TargetStickerBookId()});
}

}  // namespace events
