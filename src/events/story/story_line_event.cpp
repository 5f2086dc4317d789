/*
 * Runs a story event, in which sticker books are played in order on an event board and a page
 * shows the story between them. UpdateTargetStickerBookId picks the book to play from the
 * catalogue's state and moves the page's grid to match, so it runs before the page or the board is
 * opened. Finishing a book leaves just a flag, which BoardEntered turns into the page, and the
 * page's play button leads on through StartBoard. Progress in a run is the number of stickers in
 * the catalogue less those finished before it. The last functions describe the event's kinds and
 * list the stories for the menu.
 */
#include "events/story/story_line_event.h"

#include <algorithm>

#include "config/remote_config.h"
#include "content/catalogue/level_configs_container.h"
#include "events/event_board/board_event_views.h"
#include "events/story/story_line_view.h"
#include "frame/popups/pop_up_service.h"
#include "live/as_started.h"
#include "live/events_system.h"
#include "ui/turns.h"

namespace events {

using content::StoryLinePreviewBundle;
using frame::Service;
using live::UniqueEventState;

namespace {

// The background and the skin are added after the books even when their names are empty, so the
// list may hold empty names.
std::vector<std::string> PacksOf(const StoryLineConfig& story) {
    auto packs = live::DownloadedBooks(story.StoryIds);
    packs.push_back(story.BackgroundId);
    packs.push_back(story.SkinBundle.BundleName);
    return packs;
}

std::vector<std::string> AllPacks() {
    const auto stories = config::GetConfig<StoriesConfig>();
    return stories ? live::PacksOfAll(stories->_configs, PacksOf) : std::vector<std::string>();
}

/// Does nothing for a story without art of its own.
void RequestSkin(const content::SmartBundleDownloadRequest& request,
                 std::function<void(const StoryLinePreviewBundle&)> use) {
    if (!request.BundleName.empty())
        Service<content::ISmartBundleLoader>().Request<StoryLinePreviewBundle>(
            request, [use = std::move(use)](const auto& skin) { use(*skin); });
}

}  // namespace

StoryLineEventWrapper::StoryLineEventWrapper(live::EventRow row, live::LevelGetter level,
                                             const EventBoardKind& kind)
    : BoardEventWrapper(std::move(row), std::move(level), kind),
      _isFirstTryStart(UniqueId() + "_story_is_first_try_start", true),
      _finishedBefore("story_pasted_before_" + Id()) {
    const auto stories = config::GetConfig<StoriesConfig>();
    _config = live::ContentsOf(Id(), stories ? stories->TryGetConfig(UniqueId()) : nullptr);
    // The grid is made from the contents, so the two are either both there or both missing.
    if (!_config) return;
    // Progress on the page is saved under Id(), which belongs to one run, while _isFirstTryStart
    // goes by UniqueId(), which the runs of a story share.
    _grid.emplace(_config->StoryGrid, Id());
    // Older versions didn't store this. A player who has won something in this run has begun.
    if (IsStarted() && !_hasBegun.IsHasSaves())
        _hasBegun = !IsTold() || live::BattlePassModel(*Pass()).Level() > 0;
    ReturnToBooks();
    // Comes last, because the choice of book depends on whether the run has begun, which may just
    // have been settled above.
    UpdateTargetStickerBookId();
}

bool StoryLineEventWrapper::IsToBeginAnew() const {
    // IsTold() must be asked first: it is false without contents, and then Pass() would be null in
    // the line below.
    return IsTold() && State() == UniqueEventState::Available &&
           (!HasBegun() || !live::BattlePassModel(*Pass()).IsMaxLevel());
}

// Walks the books in story order to the first unfinished one and passes over books the catalogue
// lacks. With books A, B and C, a finished A gives B. When all three are finished the target stays
// at C, or goes back to A if the story is to begin anew, since then no book counts as complete.
void StoryLineEventWrapper::UpdateTargetStickerBookId() {
    _targetStickerBookId.clear();
    if (!_config) return;
    const bool isBeginning = IsToBeginAnew();
    for (const std::string& id : _config->StoryIds) {
        if (!content::Catalogue().IsContains(id)) continue;
        const bool isComplete =
            !isBeginning && content::Catalogue().GetRepository(id).IsStickerBookComplete();
        // Set before the test, so that the last book remains the target when none is unfinished.
        _targetStickerBookId = id;
        if (!isComplete) break;
    }
    // The page shows the end of the story until the player begins it anew.
    IsTold() && (HasBegun() || !isBeginning) ? _grid->Complete() : _grid->GoTo(_targetStickerBookId);
}

std::vector<std::string> StoryLineEventWrapper::Packs() const {
    return _config ? PacksOf(*_config) : std::vector<std::string>();
}

void StoryLineEventWrapper::Skip() {
    if (!content::Catalogue().IsContains(_targetStickerBookId)) return;
    auto book = content::Catalogue().GetRepository(_targetStickerBookId);
    // Marked as opened as well, because CountStickers passes over books that aren't.
    book.SetStickerBookOpened();
    book.SetStickerBookComplete();
    UpdateTargetStickerBookId();
}

// With 30 stickers in the catalogue and 20 finished before, the run has 10. The result is held at
// 0 in case the sum falls below the earlier number.
int StoryLineEventWrapper::CountInRun(int (Book::*count)() const) const {
    return HasBegun() ? std::max(0, CountStickers(count) - _finishedBefore) : 0;
}

int StoryLineEventWrapper::CountStickers(int (Book::*count)() const) const {
    if (!_config) return 0;
    int sum = 0;
    // A book that was withdrawn takes nothing with it that was pasted.
    for (const std::string& id : _config->StoryIds)
        if (const auto book = content::Catalogue().GetRepository(id); book.IsStickerBookOpened())
            sum += (book.*count)();
    return sum;
}

EventBoardLook StoryLineEventWrapper::Look() const {
    return {_config->Color, _config->EmitterColor, _config->BackgroundId, _config->BackgroundVersion};
}

live::EventSkin StoryLineEventWrapper::Skin() const {
    live::EventSkin skin = BoardEventWrapper::Skin();
    // A story's pictures have the screen to themselves.
    skin.Policies = {.ComingSoon = frame::PopUpAutoHideBannerAndCurrency,
                     .Started = frame::PopUpAutoHideBannerAndCurrency,
                     .YourRewards = frame::PopUpShowCurrencyAndHideBanner};
    // The request and the state are captured by value, so the function doesn't need the event when
    // it is called. Which picture it shows is settled here, not when the bundle arrives.
    skin.Background = [request = _config->SkinBundle,
                       isOver = State() == UniqueEventState::Ending](engine::Node& place) {
        // The bundle may arrive after the place is gone, so the node is held by a Ref and tested
        // before use.
        RequestSkin(request, [place = engine::Ref(place), isOver](const StoryLinePreviewBundle& skin) {
            const engine::Sprite& paper = isOver ? skin.PopUpCompleteUI : skin.PopUpNotCompleteUI;
            if (place && paper)
                live::AddGround(*place, engine::Place::Fill(), paper, ui::Theme::Window().radius - 9);
        });
    };
    return skin;
}

// RequestSkin never calls back for a story without art, so such a story must be handed to the
// board's own icon here.
void StoryLineEventWrapper::GetIcon(SpriteReceiver callback) const {
    if (_config->SkinBundle.BundleName.empty()) return BoardEventWrapper::GetIcon(std::move(callback));
    RequestSkin(_config->SkinBundle,
                [callback = std::move(callback),
                 isComplete = IsComplete() && !IsToReturn()](const StoryLinePreviewBundle& skin) {
                    callback(isComplete ? skin.IconComplete : skin.IconNotComplete);
                });
}

// Without art the callback is never called, so a receiver can't count on an answer.
void StoryLineEventWrapper::GetGround(SpriteReceiver callback) const {
    RequestSkin(_config->SkinBundle, [callback = std::move(callback)](const StoryLinePreviewBundle& skin) {
        callback(skin.MiniEventSectionBg);
    });
}

live::UniqueEventPopUpPresenter::Options StoryLineEventWrapper::PopUpRules() const {
    return {.StartedKey = "story_line_event_last_time_show_started_popup",
            .ComingSoonKey = "story_line_event_last_time_show_coming_soon_popup"};
}

std::string StoryLineEventWrapper::MapSaveKey(const std::string& stickerBookId) const {
    return "story_line_event_map_save_" + Id() + "_" + stickerBookId;
}

// --- The board ---

bool StoryLineEventWrapper::TryStartEvent() {
    if (!IsCanStartEvent()) return false;
    UpdateTargetStickerBookId();
    // The flag is cleared before the page opens, so the next try leads to the board. A story that
    // is to begin anew shows its page on every try as long as that holds.
    if (_isFirstTryStart || IsToBeginAnew()) {
        _isFirstTryStart = false;
        auto& page = Service<frame::IPopUpService>().GetPopUp<StoryLineView>();
        // If the page is already open, the board is started directly.
        if (!page.IsOpen()) {
            OpenStoryLineViewIsCan(IsTold());
            return true;
        }
    }
    StartEvent();
    return true;
}

// Clears the flag too, because the page may have been opened from elsewhere, and the next try
// would then show it once more.
void StoryLineEventWrapper::StartBoard() {
    _isFirstTryStart = false;
    UpdateTargetStickerBookId();
    StartEvent();
}

BoardEventWrapper::Visit StoryLineEventWrapper::Begin(const std::string& stickerBookId) {
    // After the last book its board opens once more. The story begins anew when the player goes on from
    // there.
    const bool isGoingOn = !_isNeedShowStoryLineViewOnEnter && stickerBookId == _targetStickerBookId;
    // Just after the last book is finished _isNeedShowStoryLineViewOnEnter is still set, so
    // isGoingOn is false and the run stays as it is. BoardEntered clears the flag, and a later
    // call for the target book can begin anew.
    const bool isToldAgain = HasBegun() && isGoingOn && IsToBeginAnew();
    if (!HasBegun() || isToldAgain) {
        // Read before BeginRun and before _finishedBefore changes, as both bear on what counts as
        // won in this run.
        const int won = CalculatePastedStickersCount();
        BeginRun();
        // Keeps what was won in the run. With 40 stickers in the catalogue and 0 won it is 40, and
        // the run starts at 0. Told again with 12 won and the books back at 0 stickers, it is -12,
        // and the run goes on from 12.
        _finishedBefore = CountStickers(&Book::OpenedStickersCount) - won;
    }
    auto book = content::Catalogue().GetRepository(stickerBookId);
    // Must be asked before the book is marked as opened below, or no visit would be the first of
    // its book.
    const Visit visit{!isToldAgain && !_config->CalculateIsStarted(), !book.IsStickerBookOpened()};
    if (visit.IsFirstOfBook) {
        book.ClearAll();
        book.SetStickerBookOpened();
    }
    return visit;
}

void StoryLineEventWrapper::StickerBookCompleted() {
    _isNeedShowStoryLineViewOnEnter = true;
    _grid->IncrementIndexSection();
}

void StoryLineEventWrapper::BoardEntered() {
    // Reads and clears the flag in one step, so a finished book brings up the page once.
    if (!std::exchange(_isNeedShowStoryLineViewOnEnter, false)) return;
    UpdateTargetStickerBookId();
    ui::EndTurns();
    OpenStoryLineViewIsCan(IsTold());
}

void StoryLineEventWrapper::OpenStoryLineViewIsCan(bool isCanHide, bool isCanPlay) {
    // A story that was started can be opened in any state of its event, one that wasn't only while
    // the event is available.
    if (!_config || (!_config->CalculateIsStarted() && State() != UniqueEventState::Available)) return;
    UpdateTargetStickerBookId();
    SetSeen();
    const bool isPlayable = isCanPlay && !IsComplete() && IsCanStartEvent();
    // The page takes a share in the event and so keeps it alive while showing it. This works only
    // for an event already owned by a shared_ptr.
    Service<frame::IPopUpService>().GetPopUp<StoryLineView>().ShowPopUp(
        std::static_pointer_cast<StoryLineEventWrapper>(shared_from_this()), isCanHide || !isPlayable,
        isPlayable);
}

// --- The game's places ---

live::EventKind StoryLineKind() {
    return BoardEventKind<StoryLineEventWrapper>(AllPacks);
}
live::EventKind StoryLineSpecialKind() {
    return BoardEventKind<StoryLineSpecialEventWrapper>(AllPacks);
}

// Gives one entry for each config, in their order. A story without a present run gets neither
// Event nor Open, just its title, books and skin.
std::vector<menu::StoryLine> AllStories() {
    std::vector<menu::StoryLine> stories;
    const auto configs = config::GetConfig<StoriesConfig>();
    if (!configs) return stories;
    const auto events = live::Events().GetEvents<StoryLineEventWrapper>();
    for (const StoryLineConfig& config : configs->_configs) {
        menu::StoryLine story{
            .Title = config.Title, .StoryIds = config.StoryIds, .SkinBundle = config.SkinBundle};
        // A fresh copy for each story, because the next line removes the runs of all others.
        auto runs = events;
        std::erase_if(runs, [&](const auto& run) { return run->UniqueId() != config.Id; });
        if (const auto event = live::PresentRun(runs)) {
            story.Event = event;
            // A run under way lists the books of its own contents, which need not be those in the
            // config.
            if (event->IsUnderWay()) story.StoryIds = event->Config().StoryIds;
            story.Open = [event] { event->OpenStoryLineViewIsCan(true); };
        }
        stories.push_back(std::move(story));
    }
    return stories;
}

}  // namespace events
