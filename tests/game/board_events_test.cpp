/*
 * Plays whole events from start to end: a story of several books, a big book, and their special
 * kinds that live on an energy of their own. Start brings up a player with exactly one running
 * event, the tests enter its board through the page, the event or the state machine, and
 * player->Start() waits for the main board again. Books, passes, saved flags and balls are stored
 * in a folder that outlives the player, so a test can call Start again and see what the next
 * session or run finds. Time is moved by hand to reach announcements, endings and extensions.
 */
#include <gtest/gtest.h>

#include "board/drops/bubble.h"
#include "board/drops/collectables.h"
#include "board/drops/custom_emitter.h"
#include "board/drops/droppable_items.h"
#include "config/player_attributes.h"
#include "config/remote_config.h"
#include "content/catalogue/sticker_books_informer.h"
#include "core/core_pop_up.h"
#include "economy/currency/currency_storage.h"
#include "economy/currency/energy_service.h"
#include "economy/purchases/iap_service.h"
#include "economy/shop/not_enough_energy_pop_up.h"
#include "events/event_board/event_board_info.h"
#include "events/event_board/event_board_scene.h"
#include "events/story/story_book.h"
#include "events/story/story_line_event.h"
#include "events/story/story_line_view.h"
#include "events/story/story_text.h"
#include "frame/constants.h"
#include "frame/popups/pop_up_service.h"
#include "frame/remote_time.h"
#include "frame/saved.h"
#include "game/paster.h"
#include "live/event_views.h"
#include "live/events_system.h"
#include "menu/book_card.h"
#include "menu/preview_picture.h"
#include "menu/stories_page.h"
#include "platform/local_ads.h"
#include "services/notifications/fire_times.h"
#include "ui/countdown.h"
#include "ui/turns.h"

using namespace engine;
using frame::GameStateMachine;
using frame::StateName;

namespace {

// Asks the scheduler for the times at which this notification would be sent, counted from now, and
// takes at least one time as a yes. Nothing has to be sent or waited for.
bool IsTold(services::NotificationType type) {
    services::ParameterizedNotification notification;
    notification.NotificationType = type;
    notification.AdditionalData = "3";
    return !ComputeFireTimes(notification, services::NotificationSource(), frame::TimeUtils::NowTime())
                .empty();
}

// Holds one player and the one event that runs for him. A test calls Start before anything else,
// because player and event are empty until then.
class BoardEvents : public testing::Test {
  protected:
    // Begins a new session on the same folder, so whatever an earlier Start in the test has stored
    // is still there. The run is added to the event's id: the same run twice means coming back to
    // it, another run means that the event has returned. The player starts first and the events
    // are set up afterwards, with a list that holds a single row.
    void Start(live::UniqueEventType type, const std::string& run = "") {
        player.reset();
        player.emplace(data);
        frame::SavedIntWrapper("player_info_stars") = 100;
        ASSERT_TRUE(player->Start());
        // Other events would greet the player as well.
        live::UniqueEventsConfig only;
        // The first row of the type is taken; the check for an empty list passes over the later
        // ones.
        for (const auto& row : config::GetConfig<live::UniqueEventsConfig>()->Events)
            if (row->UniqueEventType == type && only.Events.empty()) {
                // A copy, so that the changes below don't reach the shared config.
                auto today = std::make_shared<live::UniqueEventInfo>(*row);
                today->Id += run;
                // Else each run would choose a book that wasn't played yet.
                if (!run.empty())
                    today->UniqueEventId = today->UniqueEventId.substr(0, today->UniqueEventId.find(','));
                // The event began an hour ago and lasts two days, so 47 hours are left. Tests that
                // jump in time rely on this.
                today->Start = frame::TimeUtils::NowTime().AddSeconds(-3600);
                today->End = today->CriticalStart = today->Start.AddDays(2);
                only.Events.push_back(today);
            }
        live::Events().Initialize(only, frame::Constants::PlayerLevel);
        for (auto& found : live::Events().GetEvents<events::BoardEventWrapper>())
            if (found->State() == live::UniqueEventState::Available) event = found;
        ASSERT_TRUE(event);
    }
    // Null as long as no board is in the scene, so tests call OnBoard before they use it.
    events::EventBoardScene* Board() { return Stage::Scene().GetInChildren<events::EventBoardScene>(); }
    template <class T>
    T& PopUp() {
        return frame::Service<frame::IPopUpService>().GetPopUp<T>();
    }
    // The board counts as ready when its pass button exists, not when the scene does, so the
    // interface can be used right after this returns true.
    bool OnBoard() {
        return player->game.WaitFor(
            [this] { return Board() && Board()->GetNode().Find("Interface/OpenBattlePass"); });
    }
    // Looks for the icon by its sprite in all pictures of the scene, so it doesn't matter which
    // offer or widget shows it.
    static bool IsSold(const char* icon) {
        std::vector<Picture*> pictures;
        Stage::Scene().CollectInChildren(pictures);
        return std::ranges::count(pictures, economy::Rewards().GetSprite(icon), &Picture::GetSprite) > 0;
    }
    test::TemporaryFolder data;
    std::optional<test::Paster> player;
    std::shared_ptr<events::BoardEventWrapper> event;
};

}  // namespace

TEST_F(BoardEvents, BeginsWithItsPageAndGoesOnWithEveryBook) {
    Start(live::UniqueEventType::StoryLine);
    const auto& story = dynamic_cast<events::StoryLineEventWrapper&>(*event).Config();
    const std::string first = story.StoryIds[0], second = story.StoryIds[1];
    auto& energy = frame::Service<economy::IEnergyService>();
    auto& hints =
        frame::Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::StickerBookHint);
    // Energy and hints are raised first and written down after that. The first entry may not reset
    // them to some starting amount, which the checks on the board prove.
    energy.Add(economy::EnergyType::Blue, 300);
    hints.AddCurrency(25);
    const int blue = energy.GetEnergy(economy::EnergyType::Blue), hintsCount = hints.CurrencyCount();
    ASSERT_TRUE(event->TryStartEvent());
    ASSERT_TRUE(PopUp<events::StoryLineView>().IsOpen()) << "first of all one reads";
    player->game.Seconds(2);
    player->game.Picture("story_page");
    std::vector<events::TextSectionView*> texts;
    PopUp<events::StoryLineView>().GetNode().CollectInChildren(texts);
    ASSERT_GT(texts.size(), 3u);
    int typing = 0;
    for (const auto* text : texts) {
        typing += text->IsTyping();
        const std::string& letters = text->GetNode().GetInChildren<Label>()->Text();
        // A section that is still locked shows nothing but dots, spaces and line breaks. For such
        // a text the search finds no other letter, and it may not be typing; a section with real
        // letters must be typing two seconds after the page has opened.
        EXPECT_EQ(letters.find_first_not_of(". \n") == std::string::npos, !text->IsTyping());
        EXPECT_TRUE(text->GetNode().Find("Picture")->IsActive()) << "the pencil writes, or rests on the dots";
    }
    EXPECT_EQ(typing, 2) << "what is unlocked together is written together";
    player->game.Seconds(8);
    player->game.Picture("story_page_written");
    auto& page = PopUp<events::StoryLineView>().GetNode();
    player->game.Tap(page.GetInChildren<events::StickerBookPreviewSectionView>()->GetNode());
    player->game.Seconds(1);
    player->game.Picture("story_book_closely");
    auto& closely = page.GetInChildren<menu::PreviewPicture>()->GetNode();
    EXPECT_TRUE(closely.IsActive());
    closely.SetActive(false);
    player->game.Tap("Play");
    ASSERT_TRUE(OnBoard());
    ASSERT_TRUE(player->game.WaitFor([&] { return PopUp<events::EventBoardInfoPopUp>().IsOpen(); }));
    player->game.Seconds(5);
    player->game.Picture("story_info");
    EXPECT_EQ(energy.GetEnergy(economy::EnergyType::Blue), blue) << "a fresh start takes nothing";
    EXPECT_EQ(hints.CurrencyCount(), hintsCount);
    PopUp<events::EventBoardInfoPopUp>().HidePopUp();
    player->game.Seconds(2);
    auto* emitter = Board()->Emitters().Find(first);
    ASSERT_TRUE(emitter);
    // Twelve taps must leave at least ten stickers on the board, which allows for two that bring
    // none.
    for (int i = 0; i < 12; ++i) player->game.Tap(emitter->GetNode());
    player->game.Seconds(3);
    player->game.Picture("story_board");
    EXPECT_GE(Board()->Board().Stickers().GetActiveStickers().size(), 10u);

    content::StickerBookRepository book(first);
    // All stickers of the book are marked as opened, so it can be pasted to the end without
    // merging for them on the board.
    for (int i = 0; i < book.StickersCount(); ++i) book.SetStickerOpened(i);
    frame::SavedIntWrapper("sticker_book_hint_tutor_end") = 1;
    player->game.Tap("Stick it!");
    ASSERT_TRUE(player->WaitForBook());
    // At most 30 rounds of half a second each. The loop ends early once the book is complete, and
    // the check after it reports how far the pasting came.
    for (int i = 0; i < 30 && !book.IsStickerBookComplete(); ++i) {
        player->game.Seconds(0.5f);
        player->Paste();
    }
    EXPECT_TRUE(book.IsStickerBookComplete()) << book.PastedStickersCount();
    // A new model reads the stored level while the player is still in the book. It has to match
    // the pasted stickers already, since he may leave from here without seeing the board again.
    EXPECT_EQ(live::BattlePassModel(*event->Pass()).Level(),
              event->Pass()->CalculateLevelNumberByCount(book.PastedStickersCount()))
        << "also for who never comes back to the board";
    ASSERT_TRUE(player->WatchFinale());
    player->game.Seconds(1);
    player->game.Tap("Next");
    ASSERT_TRUE(player->game.WaitFor([&] { return PopUp<events::StoryLineView>().IsOpen(); }));
    bool isGreeted = false;
    // The greeting is queued while the story page is open and its condition is always true. Only
    // the page that has already been shown on this visit can hold it back.
    ui::GreetInTurn(
        *Board(), [] { return true; }, [&] { isGreeted = true; });
    player->game.Seconds(6);
    player->game.Picture("story_page_2");
    EXPECT_EQ(event->TargetStickerBookId(), second);
    PopUp<events::StoryLineView>().HidePopUp();
    player->game.Seconds(2);
    EXPECT_FALSE(isGreeted) << "the page was this visit's window";
    ASSERT_TRUE(event->TryStartEvent());
    // The old board may still be in the scene for a while, so the wait is for the emitter of the
    // second book and not just for a board.
    ASSERT_TRUE(player->game.WaitFor([&] { return OnBoard() && Board()->Emitters().Find(second); }));
    player->game.Seconds(4);
    player->game.Picture("story_board_2");
    EXPECT_TRUE(Board()->Board().Stickers().GetActiveStickers().empty())
        << "each book has a board of its own";
}

TEST_F(BoardEvents, WhatIsWonBeforeAWidgetShowsTheRunStays) {
    using enum live::UniqueEventType;
    // The suffix makes this a run that has not started, whatever the player has stored before.
    for (const auto type : {StoryLine, BigStickerBook}) {
        SCOPED_TRACE(int(type));
        Start(type, "_new");
        ASSERT_FALSE(event->IsStarted());
        ASSERT_TRUE(event->TryStartEvent());
        player->game.Seconds(1);
        // The result isn't checked, because only the story puts a page before its board. The big
        // book goes there directly.
        player->game.Tap("Play");
        ASSERT_TRUE(OnBoard());
        // The sticker is pasted in the book's store without the event being told, and the player
        // goes home before a widget has shown the run. The event must count it all the same.
        content::StickerBookRepository(event->TargetStickerBookId()).SetStickerPasted(0);
        Board()->TopBar().BackButtonClicked.Raise();
        ASSERT_TRUE(player->Start());
        EXPECT_TRUE(event->IsStarted());
        EXPECT_EQ(event->CalculatePastedStickersCount(), 1);
    }
}

TEST_F(BoardEvents, AStoryThatReturnsIsANewGameWithANewPass) {
    // Completes a book with exactly one pasted sticker, so each finished book adds one to the
    // count of the run.
    auto finish = [](const std::string& id) {
        content::StickerBookRepository book(id);
        book.SetStickerBookOpened();
        book.SetStickerOpened(0);
        book.SetStickerPasted(0);
        book.SetStickerBookComplete();
    };
    // Enters a run and checks what holds for each new one: nothing is pasted yet, and the section
    // marked as current on the page belongs to the book that is played. The index is checked
    // against the size first, as it may lie behind the last section.
    auto start = [&](const std::string& run) -> events::StoryLineEventWrapper& {
        Start(live::UniqueEventType::StoryLine, run);
        event->TrySetStarted();
        EXPECT_EQ(event->CalculatePastedStickersCount(), 0) << run;
        auto& story = dynamic_cast<events::StoryLineEventWrapper&>(*event);
        const auto& sections = story.Grid().Grid().Sections;
        const size_t current = size_t(story.Grid().CurrentIndexSection());
        EXPECT_TRUE(current < sections.size() &&
                    sections[current].AdditionalData == event->TargetStickerBookId())
            << "the page shows what is played";
        return story;
    };
    // A copy of the ids, because the next start replaces the event they are read from.
    const auto books = start("").Config().StoryIds;
    event->Begin(books[0]);
    finish(books[0]);
    start("_second");
    EXPECT_EQ(event->TargetStickerBookId(), books[1]) << "an unfinished one goes on";
    event->Begin(books[1]);
    // The first book was finished in the run before and doesn't count here. With three books, two
    // are finished now, so won is 2.
    for (size_t i = 1; i < books.size(); ++i) finish(books[i]);
    const int won = int(books.size()) - 1;
    EXPECT_EQ(event->CalculatePastedStickersCount(), won);
    EXPECT_FALSE(event->IsComplete()) << "the pass has levels that the rest of the story couldn't reach";
    // To begin the last book once more changes nothing, as its board is still the current one.
    event->Begin(books.back());
    EXPECT_EQ(event->CalculatePastedStickersCount(), won) << "the last board is still open";
    auto& page = PopUp<events::StoryLineView>();
    event->OpenPage();
    player->game.Seconds(8);
    player->game.Picture("story_page_end");
    page.HidePopUp();
    // Now the target is begun after the whole story has been told, and the story goes back to its
    // first book. The stickers won in this run stay counted.
    event->Begin(event->TargetStickerBookId());
    EXPECT_EQ(event->TargetStickerBookId(), books[0]) << "it is told once more";
    EXPECT_EQ(event->CalculatePastedStickersCount(), won);
    // The second telling adds one sticker for each book. With three books the count goes from 2 to
    // 5, so nothing is lost or counted twice.
    for (const auto& id : books) finish(id);
    EXPECT_EQ(event->CalculatePastedStickersCount(), won + int(books.size()));
    // Each round makes a new model, which works because the level is stored and not kept in the
    // object. The run is complete only when the pass has reached its last level too.
    while (!live::BattlePassModel(*event->Pass()).IsMaxLevel())
        live::BattlePassModel(*event->Pass()).IncrementLevel();
    EXPECT_TRUE(event->IsComplete());

    // The third run meets a story that is told to the end. The run starts from nothing at once,
    // but the books stay complete until Begin is called, and only then are they cleared.
    const auto& story = start("_third");
    EXPECT_EQ(event->TargetStickerBookId(), books[0]);
    EXPECT_FALSE(event->IsComplete());
    EXPECT_EQ(event->ProgressOf(books[0]).Fraction, 0);
    EXPECT_TRUE(story.Config().IsComplete()) << "who doesn't play it again keeps his pictures";
    event->Begin(books[0]);
    EXPECT_EQ(story.Config().CountCompletedStickerBooks(), 0);
    EXPECT_EQ(event->TargetStickerBookId(), books[0]);
}

TEST_F(BoardEvents, ARunFindsItsBooksAgainThoughAnotherBeganThemAnew) {
    using enum live::UniqueEventType;
    // While the clock is wrong, the player meets another run.
    for (const auto type : {BigStickerBook, StoryLine}) {
        auto come = [&](const std::string& run) {
            Start(type, run);
            event->TrySetStarted();
        };
        // Plays some stickers of the current book and then marks all books of the event as
        // complete without telling anyone. The next run therefore finds a finished event and has
        // to begin it anew, which is what puts the earlier round at risk.
        auto play = [&](int stickers) {
            const auto* story = dynamic_cast<events::StoryLineEventWrapper*>(event.get());
            // Copied before Begin, since Begin may move the event to another book.
            const std::string id = event->TargetStickerBookId();
            event->Begin(id);
            content::StickerBookRepository book(id);
            book.SetStickersCount(10);
            for (int i = 0; i < stickers; ++i) book.SetStickerOpened(i), book.SetStickerPasted(i);
            for (const auto& each : story ? story->Config().StoryIds : std::vector{id})
                content::StickerBookRepository(each).SilentSetStickerBookComplete();
        };
        // Two runs take turns: the first pastes 4, the other starts at 0 and pastes 2, and after
        // that each finds its own number again. Had the second round simply replaced the first,
        // the 4 would be gone.
        come("_first");
        play(4);
        come("_other");
        EXPECT_EQ(event->CalculatePastedStickersCount(), 0);
        play(2);
        come("_first");
        EXPECT_EQ(event->CalculatePastedStickersCount(), 4);
        come("_other");
        EXPECT_EQ(event->CalculatePastedStickersCount(), 2) << "its turn has come";
        // Only one round is kept. Who finds neither begins afresh.
        come("_third");
        // A third run plays now, so the first no longer finds its 4 stickers. It has to count 0,
        // and the books left complete by others may not make it look finished.
        play(1);
        come("_first");
        EXPECT_EQ(event->CalculatePastedStickersCount(), 0);
        EXPECT_FALSE(event->IsComplete());
    }
}

TEST_F(BoardEvents, AStorysCardFollowsTheRunThatIsOn) {
    Start(live::UniqueEventType::StoryLine);
    live::UniqueEventsConfig runs;
    // One run is long over, one is four weeks away and one began a minute ago. The current one
    // comes last in the list, so taking the first row with a matching story would give the wrong
    // card.
    for (const int days : {-28, 28, 0}) {
        auto run = std::make_shared<live::UniqueEventInfo>();
        run->Id = "run" + std::to_string(days);
        run->UniqueEventId = event->UniqueId();
        run->UniqueEventType = live::UniqueEventType::StoryLine;
        run->Start = frame::TimeUtils::NowTime().AddDays(days).AddSeconds(-60);
        run->End = run->CriticalStart = run->Start.AddDays(2);
        runs.Events.push_back(run);
    }
    live::Events().Initialize(runs, frame::Constants::PlayerLevel);
    for (const auto& story : events::AllStories())
        if (story.Event) {
            EXPECT_EQ(story.Event->Id(), "run0");
        }
}

TEST_F(BoardEvents, AToldStoryIsWholeUntilItsNextRunBegins) {
    Start(live::UniqueEventType::StoryLine);
    auto row = std::make_shared<live::UniqueEventInfo>();
    row->Id = "next_run";
    row->UniqueEventId = event->UniqueId();
    row->UniqueEventType = live::UniqueEventType::StoryLine;
    // The run starts in 7200 seconds and is announced 3600 seconds before that. The first jump of
    // 3700 leaves at most 3500, so it is announced; after the second one 7400 have passed and it
    // is on.
    row->Start = frame::TimeUtils::NowTime().AddSeconds(7200);
    row->End = row->CriticalStart = row->Start.AddDays(2);
    row->AnnouncementDuration = 3600;
    live::Events().Initialize({{row}}, frame::Constants::PlayerLevel);
    auto& story = dynamic_cast<events::StoryLineEventWrapper&>(*live::Events().GetAllEvents().front());
    // Moves the clock and then lets two seconds of the game run, so that open pages can notice the
    // change by themselves.
    auto pass = [this](float seconds) {
        frame::Service<frame::IRemoteTimeService>().AddDebugDeltaTime(seconds);
        player->game.Seconds(2);
    };
    GameStateMachine::Instance().Enter(StateName::menu);
    ASSERT_TRUE(player->game.WaitFor([this] { return player->game.IsSeen("Stories"); }));
    player->game.Seconds(1);
    player->game.Tap("Stories");
    player->game.Seconds(1);
    EXPECT_FALSE(player->game.IsSeen("Coming soon!"));
    pass(3700);
    EXPECT_TRUE(player->game.IsSeen("Coming soon!")) << "the announcement has begun while the page was open";
    player->game.Picture("stories_coming_soon");

    const auto& books = story.Config().StoryIds;
    // The story is told to its end before the next run begins, so its books are complete while no
    // run is on.
    for (const auto& id : books) {
        content::StickerBookRepository book(id);
        book.SetStickerBookOpened();
        book.SetStickerBookComplete();
    }
    content::StickerBookRepository last(books.back());
    // The last book has all 11 stickers opened and none pasted. The card would have to show 11/11
    // if it followed this old book; it must announce the next run instead.
    last.SetStickersCount(11);
    for (int i = 0; i < 11; ++i) last.SetStickerOpened(i);
    player->game.Tap("Events");
    player->game.Seconds(1);
    player->game.Picture("story_card_between_runs");
    EXPECT_TRUE(player->game.IsSeen("New!") && !player->game.IsSeen("11/11"));
    auto& page = PopUp<events::StoryLineView>();
    story.OpenStoryLineViewIsCan(true);
    player->game.Seconds(8);
    player->game.Picture("story_page_between_runs");
    const auto& sections = story.Grid().Grid().Sections;
    // An index equal to the number of sections means that none is current: the told story is shown
    // whole, and there is nothing to play.
    EXPECT_EQ(story.Grid().CurrentIndexSection(), int(sections.size()));
    std::vector<Label*> labels;
    page.GetNode().CollectInChildren(labels);
    const auto play = std::ranges::find(labels, "Play", &Label::Text);
    ASSERT_NE(play, labels.end());
    EXPECT_FALSE((*play)->GetNode().IsActive());
    // The button is remembered while it is hidden. The page isn't opened again after the jump in
    // time, so this very button has to become active.
    const Ref<Node> button = (*play)->GetNode();
    pass(3700);
    EXPECT_TRUE(button && button->IsActive()) << "it has begun while the page was open";
    player->game.Picture("story_page_anew");
    // The index must be checked before it is used, as it was just behind the last section a moment
    // ago.
    ASSERT_LT(story.Grid().CurrentIndexSection(), int(sections.size()));
    EXPECT_EQ(sections[size_t(story.Grid().CurrentIndexSection())].AdditionalData, books.front());
}

TEST_F(BoardEvents, WhatIsFinishedButNotPastedCountsAtTheEnd) {
    Start(live::UniqueEventType::BigStickerBook);
    ASSERT_TRUE(event->TryStartEvent());
    ASSERT_TRUE(OnBoard());
    player->game.Seconds(1);
    player->CloseWindows();
    const std::string book = event->TargetStickerBookId();
    player->game.Tap(Board()->Emitters().Find(book)->GetNode());
    player->game.Seconds(1);
    const live::BattlePassModel pass(*event->Pass());
    content::StickerBookRepository stickers(book);
    // Exactly as many stickers are opened as the first level of the pass asks for, and none of
    // them is pasted.
    for (int i = 0; i < pass.Config().GetCountForOpenLevel(1); ++i) stickers.SetStickerOpened(i);
    const auto& active = Board()->Board().Stickers().GetActiveStickers();
    ASSERT_FALSE(active.empty());
    // Collecting is raised by hand so that the board looks at the book. The level stays 0, since
    // opened stickers don't count while the event is on.
    Board()->Board().Events.OnCollect.Raise(*active.front());
    player->game.Seconds(2);
    EXPECT_EQ(pass.Level(), 0);
    Board()->TopBar().BackButtonClicked.Raise();
    ASSERT_TRUE(player->Start());
    player->CloseWindows();
    // One second past the change of state, the event is ending. Now the opened stickers count as
    // well, which brings the first level and with it a reward to collect.
    Time::Advance(event->CalculateSecondsUntilChangeState() + 1);
    player->game.Seconds(2);
    EXPECT_EQ(event->State(), live::UniqueEventState::Ending);
    EXPECT_EQ(pass.Level(), 1);
    EXPECT_TRUE(event->IsHasReward());
}

TEST_F(BoardEvents, AStoryForHigherLevelsSaysSo) {
    Start(live::UniqueEventType::StoryLine);
    auto row = std::make_shared<live::UniqueEventInfo>();
    row->Id = "for_later";
    row->UniqueEventId = event->UniqueId();
    row->UniqueEventType = live::UniqueEventType::StoryLine;
    // The events are set up for a player of level 2, so this story is running but closed to him.
    row->AccessibilityLevel = 3;
    row->Start = frame::TimeUtils::NowTime().AddSeconds(-3600);
    row->End = row->CriticalStart = row->Start.AddDays(2);
    auto other = std::make_shared<live::UniqueEventInfo>(*row);
    other->Id = "another_week";
    // The other row needs another story, whichever of the two the first one isn't. It starts a
    // week later, so it may not show the hint about the level.
    other->UniqueEventId = event->UniqueId() == "sleepy_star" ? "parrots_treasure" : "sleepy_star";
    other->Start = other->Start.AddDays(7);
    other->End = other->CriticalStart = other->Start.AddDays(2);
    live::Events().Initialize({{row, other}}, [] { return 2; });
    const auto stories = config::GetConfig<events::StoriesConfig>();
    const auto* begun = stories->TryGetConfig(other->UniqueEventId);
    // Only the second book is open, not the first. The page must open for a story that was begun
    // in this way too.
    content::StickerBookRepository(begun->StoryIds[1]).SetStickerBookOpened();
    GameStateMachine::Instance().Enter(StateName::menu);
    ASSERT_TRUE(player->game.WaitFor([this] { return player->game.IsSeen("Stories"); }));
    player->game.Seconds(1);
    player->game.Tap("Stories");
    player->game.Seconds(2);
    player->game.Picture("stories_for_later");
    std::vector<Label*> labels;
    Stage::Scene().GetInChildren<menu::StoriesMenuPage>()->GetNode().CollectInChildren(labels);
    const std::string hint = "Event will start at 3 level";
    // Both rows ask for level 3, but one label is expected: the hint belongs to the story whose
    // time has come.
    EXPECT_EQ(std::ranges::count(labels, hint, &Label::Text), 1) << "the other isn't on";
    EXPECT_TRUE(player->game.Tap(hint));
    EXPECT_FALSE(PopUp<events::StoryLineView>().IsOpen()) << "there is nothing to play yet";
    player->game.Tap(begun->Title);
    EXPECT_TRUE(PopUp<events::StoryLineView>().IsOpen()) << "its first book has come later";
}

TEST_F(BoardEvents, AToldStoryBeginsAnewOnItsPageOnly) {
    Start(live::UniqueEventType::StoryLine, "_again");
    const auto& story = dynamic_cast<events::StoryLineEventWrapper&>(*event).Config();
    // Completes every book without pasting a sticker, so the story is told while the pass gets
    // nothing from it.
    auto tell = [&story] {
        for (const auto& id : story.StoryIds) {
            content::StickerBookRepository book(id);
            book.SetStickerBookOpened();
            book.SetStickerBookComplete();
        }
    };
    // The player has been in this story before, so the first start is behind him.
    frame::SavedBoolWrapper(event->UniqueId() + "_story_is_first_try_start") = false;
    tell();
    auto& page = PopUp<events::StoryLineView>();
    // Starting a told story shows its page and leaves the books complete. They are cleared by the
    // tap on Play, so closing the page would cost the player nothing.
    ASSERT_TRUE(event->TryStartEvent());
    player->game.Seconds(2);
    player->game.Picture("story_page_before_it_begins_anew");
    EXPECT_TRUE(page.IsOpen());
    EXPECT_TRUE(story.IsComplete());
    ASSERT_TRUE(player->game.Tap("Play"));
    ASSERT_TRUE(OnBoard());
    EXPECT_EQ(story.CountCompletedStickerBooks(), 0);

    tell();
    // The story is told again, and this time the pass is at its last level too. Entering the board
    // then opens the page without a Play button.
    for (live::BattlePassModel pass(*event->Pass()); !pass.IsMaxLevel();) pass.IncrementLevel();
    event->StickerBookCompleted();
    event->BoardEntered();
    player->game.Seconds(1);
    player->game.Picture("story_page_told");
    ASSERT_TRUE(page.IsOpen());
    EXPECT_FALSE(player->game.IsSeen("Play")) << "it would lead to a finished board";
}

TEST_F(BoardEvents, ABigBookIsPlayedFromTheGalleryToo) {
    Start(live::UniqueEventType::BigStickerBook);
    EXPECT_EQ(event->TargetStickerBookId(), "big_candy");
    event->TrySetStarted();
    // Another big book than the one the event plays can't be started, although the event itself is
    // on.
    EXPECT_FALSE(menu::EventBooks::TryStartEvent("big_safari"));
    // Nine are taken away, so a full counter on the board can only come from the first entry.
    frame::Service<economy::IEnergyService>().Minus(economy::EnergyType::Blue, 9);
    ASSERT_TRUE(menu::EventBooks::TryStartEvent("big_candy"));
    ASSERT_TRUE(OnBoard());
    EXPECT_TRUE(player->game.IsSeen("100/100")) << "the first entry fills the energy, and its counter";
    EXPECT_TRUE(player->game.WaitFor([&] { return PopUp<events::EventBoardInfoPopUp>().IsOpen(); }));
    PopUp<events::EventBoardInfoPopUp>().HidePopUp();
    PopUp<events::EventBoardInfoPopUp>().HidePopUp();
    player->game.Seconds(1);
    // These taps spend energy, so it is no longer full and a notification about its refilling
    // makes sense again.
    for (int i = 0; i < 8; ++i) player->game.Tap(Board()->Emitters().Find("big_candy")->GetNode());
    player->game.Seconds(3);
    player->game.Picture("big_book_board");
    EXPECT_TRUE(IsTold(services::NotificationType::EnergyFullBlue));
    // The list is a reference and follows the board, while the number below is a copy from before
    // the ball comes.
    const auto& active = Board()->Board().Stickers().GetActiveStickers();
    const size_t stickers = active.size();
    EXPECT_GE(stickers, 8u);
    const auto record = content::Books().GetStickerBookAnalyticRepository("big_candy");
    const int merges = record->MergeCount;
    // The ball has just been spawned and is the last in the list, so front is a sticker of the
    // book and back is the ball. Two merges are raised and one is counted.
    Board()->OnMergeCallback.Raise(*active.front());
    Board()->CustomEmitter().TrySpawn("energy_ball_2", {0, 0});
    Board()->OnMergeCallback.Raise(*active.back());
    EXPECT_EQ(record->MergeCount, merges + 1) << "a ball of energy belongs to no book";
    // The ball goes again, so that the board is left with the number of stickers written down
    // above.
    Board()->Board().DeleteStickerFromMap(*active.back());

    // Home, and back: the board is as it was left.
    Board()->TopBar().BackButtonClicked.Raise();
    ASSERT_TRUE(player->Start());
    player->game.Seconds(3);
    player->game.Picture("big_book_widget");
    ASSERT_TRUE(event->TryStartEvent());
    ASSERT_TRUE(OnBoard());
    EXPECT_EQ(Board()->Board().Stickers().GetActiveStickers().size(), stickers);
}

TEST_F(BoardEvents, NotificationsTellOfASpecialBook) {
    Start(live::UniqueEventType::BigSpecialStickerBook);
    // This event began an hour ago, so there is no start to tell of.
    EXPECT_FALSE(IsTold(services::NotificationType::BigStickerBookStart));
    EXPECT_FALSE(IsTold(services::NotificationType::EnergyFullBlue)) << "it is played with another energy";
    ASSERT_TRUE(event->TrySetStarted());
    EXPECT_TRUE(IsTold(services::NotificationType::BigStickerBookEndSoon));

    const auto& rows = config::GetConfig<live::UniqueEventsConfig>()->Events;
    // The search can't come back empty: Start found a row of this type in the same config. The row
    // is copied and moved to begin in an hour.
    auto next = std::make_shared<live::UniqueEventInfo>(**std::ranges::find_if(
        rows, [&](const auto& row) { return row->UniqueEventType == event->UniqueEventType(); }));
    next->Start = frame::TimeUtils::NowTime().AddSeconds(3600);
    next->End = next->CriticalStart = next->Start.AddDays(2);
    // No level is asked for, so only the time decides whether the start is told.
    next->AccessibilityLevel = 0;
    live::Events().Initialize({.Events = {next}}, frame::Constants::PlayerLevel);
    EXPECT_TRUE(IsTold(services::NotificationType::BigStickerBookStart));
}

TEST_F(BoardEvents, SpecialEnergyFallsFromTheMainBoardAndIsSpentHere) {
    Start(live::UniqueEventType::BigSpecialStickerBook);
    // The main board was loaded before Start set up the event, so it is entered once more to be
    // built with the event in place.
    GameStateMachine::Instance().Enter(StateName::core);
    player->game.Frames(5);
    ASSERT_TRUE(player->Start());
    ASSERT_TRUE(player->Settle());
    auto& energy = frame::Service<economy::IEnergyService>();
    const int before = energy.GetEnergy(economy::EnergyType::Special);
    player->Board().Events.OnCollect.Raise(*player->Stickers().front());
    EXPECT_EQ(energy.GetEnergy(economy::EnergyType::Special), before + event->Drop().Count);
    player->CloseWindows();
    // The amount changes while the widget is on the screen, and the widget has to show the new
    // sum.
    energy.Add(economy::EnergyType::Special, 17);
    player->game.Picture("special_widget");
    EXPECT_TRUE(player->game.IsSeen(std::to_string(energy.GetEnergy(economy::EnergyType::Special))));

    ASSERT_TRUE(event->TryStartEvent());
    ASSERT_TRUE(OnBoard());
    player->game.Seconds(4);
    auto& info = PopUp<events::EventBoardSpecialInfoPopUp>();
    EXPECT_TRUE(info.IsOpen());
    info.HidePopUp(), info.HidePopUp();
    player->game.Seconds(1);
    // Far more than was given here, so the next tap on the emitter finds no energy. It must open
    // the window that lets the player leave.
    energy.Minus(economy::EnergyType::Special, 1000);
    player->game.Tap(Board()->Emitters().Find(event->TargetStickerBookId())->GetNode());
    player->game.Seconds(1);
    player->game.Picture("special_info");
    ASSERT_TRUE(info.IsOpen());
    player->game.Tap("Leave");
    ASSERT_TRUE(player->Start());
}

TEST_F(BoardEvents, ASpecialStoryLivesOnTheBooksOfTheMainBoard) {
    Start(live::UniqueEventType::StoryLineSpecial);
    GameStateMachine::Instance().Enter(StateName::core);
    player->game.Frames(5);
    ASSERT_TRUE(player->Start());
    ASSERT_TRUE(player->Settle());
    auto& energy = frame::Service<economy::IEnergyService>();
    const int before = energy.GetEnergy(economy::EnergyType::Special), drop = event->Drop().Count;
    auto& sticker = *player->Stickers().front();
    // The signal is raised by hand and the sticker stays on the board, so the same one can be
    // collected again below. The book is still open the first time and energy falls; with all its
    // stickers opened nothing more may fall.
    player->Board().Events.OnCollect.Raise(sticker);
    EXPECT_EQ(energy.GetEnergy(economy::EnergyType::Special), before + drop);
    content::StickerBookRepository book(sticker.StickerBookId());
    for (int i = 0; i < book.StickersCount(); ++i) book.SetStickerOpened(i);
    player->Board().Events.OnCollect.Raise(sticker);
    EXPECT_EQ(energy.GetEnergy(economy::EnergyType::Special), before + drop) << "its book is full";
    player->CloseWindows();
    player->game.Picture("special_story_widget");

    ASSERT_TRUE(event->TryStartEvent());
    ASSERT_TRUE(PopUp<events::StoryLineView>().IsOpen());
    player->game.Seconds(6);
    player->game.Picture("special_story_page");
    player->game.Tap("Play");
    ASSERT_TRUE(OnBoard());
    ASSERT_TRUE(player->game.WaitFor([&] { return PopUp<events::EventBoardSpecialInfoPopUp>().IsOpen(); }));
    PopUp<events::EventBoardSpecialInfoPopUp>().HidePopUp();
    PopUp<events::EventBoardSpecialInfoPopUp>().HidePopUp();
    player->game.Seconds(1);
    const int left = energy.GetEnergy(economy::EnergyType::Special);
    player->game.Tap(Board()->Emitters().Find(event->TargetStickerBookId())->GetNode());
    EXPECT_LT(energy.GetEnergy(economy::EnergyType::Special), left);
    player->game.Seconds(2);
    player->game.Picture("special_story_board");

    GameStateMachine::Instance().Enter(StateName::core);
    player->game.Frames(5);
    // The special story stores under a key of its own that its rules were shown. The plain story
    // must still count as not explained.
    EXPECT_TRUE(frame::SavedBoolWrapper(events::StoryLineSpecialBoard.TutorKey));
    EXPECT_FALSE(frame::SavedBoolWrapper(events::StoryLineBoard.TutorKey)) << "has rules of its own";
}

TEST_F(BoardEvents, WearTheirOwnArtWhereverOneMeetsThem) {
    using enum live::UniqueEventType;
    for (auto type : {StoryLine, BigSpecialStickerBook}) {
        Start(type);
        const std::string name = "met_" + std::to_string(int(type));
        GameStateMachine::Instance().Enter(StateName::core);
        player->game.Frames(5);
        ASSERT_TRUE(player->Start());
        ASSERT_TRUE(player->CloseWindows<live::EventStartedPopUp>());
        player->game.Seconds(1);
        player->game.Picture(name + "_greeting");
        player->CloseWindows();
        // The art is in place when the event's view has a child named Ground. The view itself may
        // be missing while a page loads, hence the check for null and the wait further down.
        auto isDressed = [this] {
            auto* view = Stage::Scene().GetInChildren<live::EventView>();
            return view && view->GetNode().Find("Ground");
        };
        EXPECT_TRUE(isDressed());
        player->game.Picture(name + "_widget");
        GameStateMachine::Instance().Enter(StateName::menu);
        ASSERT_TRUE(player->game.WaitFor([this] { return player->game.IsSeen("Events"); }));
        player->game.Seconds(1);
        player->game.Tap("Events");
        EXPECT_TRUE(player->game.WaitFor(isDressed));
        player->game.Seconds(1);
        player->game.Picture(name + "_card");
        player->game.Tap("Stories");
        player->game.Seconds(2);
        player->game.Picture(name + "_stories");
    }
}

TEST_F(BoardEvents, HastyFingersAlwaysEndUpSomewhere) {
    Start(live::UniqueEventType::StoryLine);
    auto& states = GameStateMachine::Instance();
    ASSERT_TRUE(event->TryStartEvent());
    player->game.Seconds(1);
    player->game.Tap("Play");
    // A second start comes while the first is still on its way to the board; one board must come
    // of it.
    event->TryStartEvent();
    ASSERT_TRUE(OnBoard());
    // Away while a sentence is being written, and in the middle of a flight.
    event->OpenPage();
    player->game.Tap(Board()->Emitters().Find(event->TargetStickerBookId())->GetNode());
    // Two clicks on the way back within one moment must lead home once.
    Board()->TopBar().BackButtonClicked.Raise();
    Board()->TopBar().BackButtonClicked.Raise();
    PopUp<events::StoryLineView>().HidePopUp();
    ASSERT_TRUE(player->Start());

    // The player turns back after a different number of frames, which cuts the way to the board at
    // different points. With 0 he leaves before a single frame has passed.
    for (int frames : {0, 1, 3, 10}) {
        SCOPED_TRACE(frames);
        ASSERT_TRUE(event->TryStartEvent());
        player->game.Frames(frames);
        states.Enter(StateName::core);
        ASSERT_TRUE(player->Start()) << "he has changed his mind";
        player->game.Seconds(1);
        EXPECT_EQ(frame::Constants::CurrentGameState(), StateName::core);
        EXPECT_FALSE(player->IsLoading());
    }

    ASSERT_TRUE(event->TryStartEvent());
    player->game.Frames(2);
    // The event ends a minute before the player would arrive, so the way to its board has to lead
    // back to the main one.
    frame::Service<frame::IRemoteTimeService>().AddDebugDeltaTime(
        float(event->CalculateSecondsUntilChangeState()) + 60);
    ASSERT_TRUE(player->Start()) << "it ended on the way there";
    EXPECT_EQ(frame::Constants::CurrentGameState(), StateName::core);
}

TEST_F(BoardEvents, ATurnedTabletLosesNothing) {
    Start(live::UniqueEventType::StoryLine);
    player->game.Turn(3 / 4.0f);
    ASSERT_TRUE(event->TryStartEvent());
    player->game.Seconds(1);
    player->game.Turn(4 / 3.0f);
    player->game.Seconds(1);
    player->game.Picture("story_page_turned");
    auto& page = PopUp<events::StoryLineView>().GetNode();
    player->game.Tap(page.GetInChildren<events::StickerBookPreviewSectionView>()->GetNode());
    for (const float shape : {3 / 4.0f, 4 / 3.0f}) {
        player->game.Turn(shape);
        player->game.Seconds(0.5f);
        const Node& closely = page.GetInChildren<menu::PreviewPicture>()->GetNode();
        const Box picture = closely.Find("Panel")->WorldRect();
        // Both corners lie inside the view, so the whole picture does.
        EXPECT_TRUE(View::World().Contains(picture.min) && View::World().Contains(picture.max));
        std::vector<ui::ScaleButton*> buttons;
        closely.CollectInChildren(buttons);
        EXPECT_FALSE(picture.Overlaps(buttons.back()->GetNode().WorldRect())) << "the way to play hides it";
    }
    player->game.Picture("story_book_turned");
    page.GetInChildren<menu::PreviewPicture>()->GetNode().SetActive(false);
    player->game.Tap("Play");
    ASSERT_TRUE(OnBoard());
    ASSERT_TRUE(player->game.WaitFor([&] { return PopUp<events::EventBoardInfoPopUp>().IsOpen(); }));
    PopUp<events::EventBoardInfoPopUp>().HidePopUp();
    PopUp<events::EventBoardInfoPopUp>().HidePopUp();
    player->game.Seconds(1);
    Node& emitter = Board()->Emitters().Find(event->TargetStickerBookId())->GetNode();
    for (int i = 0; i < 6; ++i) player->game.Tap(emitter);
    // The list follows the board, and the count is a copy taken before the turns, so a sticker
    // that is lost or doubled shows.
    const auto& stickers = Board()->Board().Stickers().GetActiveStickers();
    const size_t count = stickers.size();
    EXPECT_GE(count, 6u);
    // While they fall, and again before all are back.
    for (const float shape : {3 / 4.0f, 4 / 3.0f, 3 / 4.0f}) player->game.Turn(shape);
    player->game.Seconds(4);
    player->game.Picture("story_board_turned");
    EXPECT_EQ(stickers.size(), count);
    // Being in the list isn't enough: after the last turn each sticker must be active and lie
    // within the tray of the new shape.
    const Box tray = Board()->GetNode().Find("Ground/Background/Panel")->WorldRect();
    for (const auto* sticker : stickers) {
        EXPECT_TRUE(sticker->GetNode().IsActive());
        EXPECT_TRUE(tray.Contains(sticker->GetNode().WorldPosition()));
    }
    player->game.Turn(9 / 16.0f);
}

TEST_F(BoardEvents, WhoStaysUntilTheEndIsLedHome) {
    Start(live::UniqueEventType::StoryLine);
    // The page is opened once before the start, after which TryStartEvent leads straight to the
    // board without a tap on Play.
    event->OpenPage();
    ASSERT_TRUE(event->TryStartEvent());
    ASSERT_TRUE(OnBoard());
    // The clock goes a minute past the end while the board is open. The board must close by
    // itself, since nothing here sends the player home.
    frame::Service<frame::IRemoteTimeService>().AddDebugDeltaTime(
        float(event->CalculateSecondsUntilChangeState()) + 60);
    player->game.Seconds(2);
    ASSERT_TRUE(player->Start());
    EXPECT_EQ(frame::Constants::CurrentGameState(), StateName::core);
    EXPECT_TRUE(player->game.WaitFor([&] { return player->game.IsSeen(event->Title() + "\nis over"); }, 3));
    player->game.Seconds(3);
    player->game.Picture("story_end");
    auto& page = PopUp<events::StoryLineView>();
    ASSERT_TRUE(page.IsOpen()) << "one may read to the end";
    // Nothing is left to count down to once the event is over, though the page can still be read.
    EXPECT_FALSE(page.GetNode().GetInChildren<ui::Countdown>()->GetNode().IsActive());
}

TEST_F(BoardEvents, WhoBuysMoreTimeStays) {
    Start(live::UniqueEventType::BigStickerBook);
    event->TrySetStarted();
    GameStateMachine::Instance().Enter(event->Kind().State,
                                       events::EventBoardVisit{event, event->TargetStickerBookId(), false});
    ASSERT_TRUE(OnBoard());
    auto pass = [this](double seconds) {
        frame::Service<frame::IRemoteTimeService>().AddDebugDeltaTime(float(seconds));
        player->game.Seconds(3);
    };
    // Ten seconds are left when the hour is bought. The next 60 reach 50 seconds past the old end
    // and the board must stay; with 3600 more the clock is 3650 past it, beyond the new end, and
    // the player is led home.
    pass(event->CalculateSecondsUntilChangeState() - 10);
    event->ExtendDuration(3600);
    pass(60);
    EXPECT_TRUE(Board());
    pass(3600);
    ASSERT_TRUE(player->Start());
    EXPECT_EQ(frame::Constants::CurrentGameState(), StateName::core);
}

TEST_F(BoardEvents, BallsOfABoardThatClosesComeHome) {
    using enum live::UniqueEventType;
    // Marks the lesson as seen and goes to the board directly, so neither rules nor a page stand
    // between the test and the balls.
    auto visit = [this] {
        frame::SavedBoolWrapper{event->Kind().TutorKey} = true;
        GameStateMachine::Instance().Enter(
            event->Kind().State, events::EventBoardVisit{event, event->TargetStickerBookId(), false});
        return OnBoard();
    };
    auto goHome = [this] {
        GameStateMachine::Instance().Enter(StateName::core);
        player->game.Frames(5);
        return player->Start();
    };
    /// The stages of all balls that lie on the main board or wait for it.
    auto ballsAtHome = [this] {
        player->game.Seconds(3);
        std::vector<std::string> balls;
        for (const auto* kind : {&board::EnergyBall, &board::HardBall})
            for (const auto* ball : player->Board().Stickers().GetStickers(*kind))
                balls.push_back(std::string(kind->Name) + std::to_string(ball->CurrentStageIndex() + 1));
        for (const auto& waiting : board::DroppableItemsStorage::Names())
            for (int i = 0; i < board::DroppableItemsStorage().GetCount(waiting); ++i)
                balls.push_back(waiting);
        std::ranges::sort(balls);
        return balls;
    };
    // Four ways in which a board can close for good. Each close function runs while the player is
    // on the board, and the checks after it are the same for all.
    struct {
        const char* when;
        live::UniqueEventType type;
        std::function<void()> close;
    } cases[] = {
        {"the player stays until the event is over", StoryLine,
         [this] {
             frame::Service<frame::IRemoteTimeService>().AddDebugDeltaTime(
                 float(event->CalculateSecondsUntilChangeState()) + 60);
             player->game.Seconds(2);
         }},
        {"it ends while the player is away", BigSpecialStickerBook,
         [&] {
             // The player is at home before the time runs out, so the balls have to be fetched
             // from a board that isn't loaded.
             goHome();
             frame::Service<frame::IRemoteTimeService>().AddDebugDeltaTime(
                 float(event->CalculateSecondsUntilChangeState()) + 60);
         }},
        {"the book is finished", BigStickerBook,
         [this] { content::StickerBookRepository(event->TargetStickerBookId()).SetStickerBookComplete(); }},
        {"the story is told once more", StoryLine, [this] {
             const auto& story = dynamic_cast<events::StoryLineEventWrapper&>(*event).Config();
             // With all books told, the next start begins the story again at its first book, and
             // the boards of the last telling are closed by that.
             for (const auto& id : story.StoryIds)
                 content::StickerBookRepository(id).SilentSetStickerBookComplete();
             EXPECT_TRUE(event->TryStartEvent());
             EXPECT_TRUE(OnBoard());
             EXPECT_EQ(event->TargetStickerBookId(), story.StoryIds.front());
         }}};
    int run = 0;
    for (const auto& one : cases) {
        SCOPED_TRACE(one.when);
        // Two of the cases are stories, so each case gets an id of its own and doesn't continue
        // the run before it.
        Start(one.type, "_balls" + std::to_string(run++));
        // Those of the run before may still wait for their turn to fall.
        ASSERT_TRUE(player->game.WaitFor([] { return board::DroppableItemsStorage().QueueCount() == 0; }));
        // The folder is shared by all cases, so balls that came home earlier still lie on the main
        // board and would be counted again.
        for (const auto* kind : {&board::EnergyBall, &board::HardBall})
            for (auto* ball : player->Board().Stickers().GetStickers(*kind)) ball->DestroySticker();
        ASSERT_TRUE(visit());
        for (const char* id : {"energy_ball_2", "hard_ball_1", "bubble_energy_ball_3", "bubble_hard_ball_4"})
            ASSERT_TRUE(Board()->CustomEmitter().TrySpawn(id, {0, 0}));
        // One was bought out of its bubble.
        const auto balls = Board()->Board().Stickers().GetStickers(board::EnergyBallInBubble);
        // The bubble around the energy ball of stage 3 is opened, the one around the hard ball of
        // stage 4 is not. So three of the four balls come home: EnergyBall2, EnergyBall3 and
        // HardBall1.
        balls.front()->GetNode().Get<board::Bubble>()->SetBubble(false);
        ASSERT_TRUE(goHome());
        EXPECT_TRUE(ballsAtHome().empty()) << "the player can go back to them";
        ASSERT_TRUE(visit());
        // While the event was still on, going home has moved nothing, and all four balls lie where
        // they were.
        EXPECT_EQ(Board()->Board().Stickers().Count(), 4);
        one.close();
        // The second visit proves that the balls are handed over once: a second delivery would
        // double the names.
        for (int visits = 0; visits < 2; ++visits) {
            ASSERT_TRUE(goHome());
            EXPECT_EQ(ballsAtHome(), (std::vector<std::string>{"EnergyBall2", "EnergyBall3", "HardBall1"}));
        }
    }
}

TEST_F(BoardEvents, SellWhatHelpsThere) {
    Start(live::UniqueEventType::StoryLine);
    for (int i = 0; i < 3; ++i) frame::Constants::IncrementActualNumberOfLevelsComplete();
    frame::Service<economy::IIAPService>().ActivateAllOffers();
    // On the main board both offers are on sale. This shows that they are active, so their absence
    // from the event's board below is a choice of that board.
    for (const char* icon : {"miniIcon_double", "miniIcon_energy"}) EXPECT_TRUE(IsSold(icon)) << icon;
    frame::SavedBoolWrapper{event->Kind().TutorKey} = true;
    GameStateMachine::Instance().Enter(event->Kind().State,
                                       events::EventBoardVisit{event, event->TargetStickerBookId(), false});
    ASSERT_TRUE(OnBoard());
    for (const char* icon : {"miniIcon_double", "miniIcon_energy"}) EXPECT_FALSE(IsSold(icon)) << icon;
    frame::Service<economy::IEnergyService>().Minus(economy::EnergyType::Blue, 1000);
    // The window for missing energy is asked for directly. None of the active offers may appear in
    // it by title, as they don't help on this board.
    Board()->Board().Events.NotEnoughEnergy.Raise();
    player->game.Seconds(1);
    player->game.Picture("story_energy");
    ASSERT_TRUE(PopUp<economy::NotEnoughEnergyPopUp>().IsOpen());
    for (const auto& offer : frame::Service<economy::IIAPService>().GetActiveOffers<economy::IAPOfferData>())
        EXPECT_FALSE(player->game.IsSeen(offer->Title)) << offer->Title;
}

TEST_F(BoardEvents, SellNoEnergyOfOtherBoards) {
    struct {
        live::UniqueEventType board;
        // The two rows mirror each other: what one board has to sell is what the other must leave
        // out.
        const char *helps, *helpsElsewhere;
    } rows[] = {{live::UniqueEventType::StoryLine, "miniIcon_tale", "miniIcon_painter"},
                {live::UniqueEventType::StoryLineSpecial, "miniIcon_painter", "miniIcon_tale"}};
    for (const auto& row : rows) {
        Start(row.board);
        for (int i = 0; i < 5; ++i) frame::Constants::IncrementActualNumberOfLevelsComplete();
        // Start leaves a single event running, but offers are chosen by this attribute. It names
        // several events at once, so that an offer which is missing is held back by the board and
        // not by an event that isn't on.
        config::GameAttributeValues::Register(config::AttributeNames::Active_Events, [] {
            return "StoryLine/StoryLineSpecial/BigSpecialStickerBook/";
        });
        frame::Service<economy::IIAPService>().ActivateAllOffers();
        frame::SavedBoolWrapper{event->Kind().TutorKey} = true;
        GameStateMachine::Instance().Enter(
            event->Kind().State, events::EventBoardVisit{event, event->TargetStickerBookId(), false});
        ASSERT_TRUE(OnBoard());
        EXPECT_TRUE(IsSold(row.helps));
        EXPECT_FALSE(IsSold(row.helpsElsewhere));
    }
}

TEST_F(BoardEvents, WindowsOfABoardGoWithIt) {
    using enum live::UniqueEventType;
    for (const auto type : {BigStickerBook, BigSpecialStickerBook}) {
        SCOPED_TRACE(int(type));
        Start(type);
        const auto& kind = event->Kind();
        const std::string book = event->TargetStickerBookId();
        frame::SavedBoolWrapper{kind.TutorKey} = true;
        // Neither the lesson nor the pass opens by itself.
        GameStateMachine::Instance().Enter(kind.State, events::EventBoardVisit{event, book, false});
        ASSERT_TRUE(OnBoard());
        // The kinds of board open different windows when energy runs out. One side is cast to the
        // common base so that both fit into one reference.
        frame::PopUp& window = kind.IsSpecial()
                                   ? static_cast<frame::PopUp&>(PopUp<events::EventBoardSpecialInfoPopUp>())
                                   : PopUp<economy::NotEnoughEnergyPopUp>();
        frame::Service<economy::IEnergyService>().Minus(kind.Energy, 1000);
        Board()->Board().Events.NotEnoughEnergy.Raise();
        // The window must be open before the event ends, or its being closed afterwards would
        // prove nothing.
        ASSERT_TRUE(window.IsOpen());
        // Players who have finished books see ads.
        for (int i = 0; i < 3; ++i) frame::Constants::IncrementActualNumberOfLevelsComplete();
        int ads = 0;
        // An ad would end at once as watched and be counted, so a wrong one shows up in the number
        // and doesn't hold up the way home.
        platform::LocalAds::Screen.Show = [&ads](const auto& ad) {
            ++ads;
            ad.Ended(platform::LocalAds::End::Watched);
        };
        Time::Advance(event->CalculateSecondsUntilChangeState() + 60);
        player->game.Seconds(2);
        ASSERT_TRUE(player->Start());
        EXPECT_FALSE(window.IsOpen());
        // The player is sent home because the event is over and not by his own choice, so no ad
        // may come on the way.
        EXPECT_EQ(ads, 0);
    }
}

TEST_F(BoardEvents, AFinishedBookOpensNoPageWhenItsEventIsOver) {
    Start(live::UniqueEventType::StoryLine);
    const std::string book = event->TargetStickerBookId();
    event->Begin(book);
    event->StickerBookCompleted();
    // Ten days go far beyond the 47 hours that are left, so the event isn't just ending but gone
    // altogether.
    frame::Service<frame::IRemoteTimeService>().AddDebugDeltaTime(10 * 86400);
    ASSERT_EQ(event->State(), live::UniqueEventState::NotAvailable);
    // The player comes from the book.
    GameStateMachine::Instance().Enter(event->Kind().State, events::EventBoardVisit{event, book, false});
    player->game.Seconds(4);
    ASSERT_TRUE(player->Start());
    EXPECT_EQ(frame::Constants::CurrentGameState(), StateName::core);
    EXPECT_FALSE(PopUp<events::StoryLineView>().IsOpen());
}
