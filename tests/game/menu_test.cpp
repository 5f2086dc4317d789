/*
 * Plays the menu in a running game: taps, drags and single pointer events go in, then visible
 * texts, node states and stored values are compared. All tests but the first begin with
 * MenuVisitor, which stores the progress of three books and then enters the menu. Seconds() and
 * Frames() between an input and its check let game time pass, so that pages and windows can finish
 * moving. Singletons such as Stage, View, Input and the frame services are shared with the game,
 * so a test can reach past the screen and ask a component directly.
 */
#include <gtest/gtest.h>

#include <glm/geometric.hpp>

#include "config/remote_config.h"
#include "content/catalogue/level_configs_container.h"
#include "economy/currency/currency_storage.h"
#include "economy/rewards_from_error.h"
#include "economy/shop/daily_tasks_pinata_message.h"
#include "engine/preferences.h"
#include "frame/constants.h"
#include "frame/popups/pop_up_service.h"
#include "game/player.h"
#include "menu/gallery_page.h"
#include "menu/menu_entry_point.h"
#include "menu/menu_pop_up.h"
#include "menu/preview_picture.h"
#include "menu/reward_from_error_pop_up.h"
#include "menu/settings_pop_up.h"
#include "menu/staged_gallery_list.h"
#include "menu/stories_page.h"
#include "menu/zoom_input.h"
#include "profile/player_profile_views.h"

using namespace engine;
using frame::GameStateMachine;
using frame::StateName;
using test::Player;

namespace {

/// In front of the menu, with some books finished.
struct MenuVisitor : Player {
    // The progress is stored before Enter(), so the menu is entered with it already in place. When
    // the game doesn't start, nothing is stored and the menu isn't entered.
    explicit MenuVisitor(const test::TemporaryFolder& data) : Player(data) {
        if (!Start()) return;
        // The repositories are temporaries: progress belongs to the book's id, not to the object,
        // so a repository made later for the same id sees it.
        for (const char* id : {"picnic", "garden"}) {
            content::StickerBookRepository(id).SetStickerBookOpened();
            content::StickerBookRepository(id).SilentSetStickerBookComplete();
        }
        // Nine of twelve stickers, 0 to 8, are opened, so this book is begun but three short of
        // complete.
        content::StickerBookRepository farm("farm");
        farm.SetStickerBookOpened();
        farm.SetStickersCount(12);
        for (int i = 0; i < 9; ++i) farm.SetStickerOpened(i);
        Enter();
    }
    // A book's title on the screen is the sign that the menu is there; the second after it lets
    // the entrance come to rest. Returns false when the title didn't appear in time.
    bool Enter() {
        GameStateMachine::Instance().Enter(StateName::menu);
        const bool isThere = game.WaitFor([this] { return game.IsSeen("Sunny Farm"); });
        game.Seconds(1);
        return isThere;
    }
    menu::MenuPopUp& Menu() { return Stage::Scene().GetInChildren<menu::MenuEntryPoint>()->Menu(); }
    // Looks the component up anew at each call and dereferences it unchecked, so a T must exist in
    // the current scene. Tests also use it to ask whether a page or window is hidden, so it has to
    // find inactive nodes too.
    template <class T>
    Node& Find() {
        return Stage::Scene().GetInChildren<T>()->GetNode();
    }
};

/// From the first column's left edge to the last one's right edge.
float WidthOfCards(const Node& scene) {
    std::vector<Picture*> pictures;
    scene.CollectInChildren(pictures);
    // The edges start swapped, so the first card replaces both. With a world from -5 to 5 and no
    // card at all the result is -10, which fails a check for a minimum width.
    float left = View::World().max.x, right = View::World().min.x;
    for (const Picture* picture : pictures) {
        const Node* frame = picture->GetNode().Parent();
        // A card is known by its active picture inside a node named "Frame", and it is the frame
        // that is measured, not the picture.
        if (!picture->GetNode().IsActive() || frame->Name() != "Frame") continue;
        left = std::min(left, frame->WorldRect().min.x);
        right = std::max(right, frame->WorldRect().max.x);
    }
    return right - left;
}

}  // namespace

TEST(Menu, TheBackButtonOfTheBoardLeadsThereAndPlayLeadsBack) {
    // Declared before the player and therefore destroyed after it, so the folder outlives the game
    // that uses it.
    test::TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.Start());
    player.Scene().BackButtonClicked.Raise();
    ASSERT_TRUE(player.game.WaitFor([&] { return player.game.IsSeen("First Picnic"); }));
    player.game.Seconds(1);
    player.game.Picture("menu_new");
    EXPECT_TRUE(player.game.IsSeen("Soon")) << "the shop opens with the first finished book";
    EXPECT_TRUE(Stage::Scene().GetInChildren<profile::PlayerProfileView>());
    player.game.Tap("Play");
    ASSERT_TRUE(player.Start());
}

TEST(Menu, PagesComeAndGoHoweverFastOneTaps) {
    test::TemporaryFolder data;
    MenuVisitor player(data);
    player.game.Picture("menu");
    EXPECT_FALSE(player.game.IsSeen("Soon"));
    player.game.Tap("Events");
    player.game.Seconds(0.5f);
    player.game.Picture("menu_events");
    // Pages count from zero: Gallery is 0 and Events is 1.
    EXPECT_EQ(player.Menu().ActivePage(), 1u);
    EXPECT_FALSE(player.game.IsSeen("Sunny Farm"));
    player.game.Tap("Stories");
    player.game.Seconds(0.5f);
    player.game.Picture("menu_stories");

    // Tap the first page again before the other has left, and then once more.
    player.game.Tap("Gallery");
    player.game.Tap("Events");
    player.game.Tap("Gallery");
    player.game.Tap("Gallery");
    player.game.Seconds(1);
    EXPECT_EQ(player.Menu().ActivePage(), 0u);
    Node& gallery = player.Find<menu::GalleryMenuPage>();
    EXPECT_TRUE(gallery.IsActive());
    // A move that was interrupted would leave the page beside its place, and a late end of an
    // older one would hide Gallery or leave Events active. Hence position and both states are
    // checked.
    EXPECT_EQ(gallery.AnchoredPosition(), Vec2(0));
    EXPECT_EQ(gallery.Parent()->Find("Events")->IsActive(), false);
    player.game.Tap("Deliveries");
    player.game.Seconds(0.5f);
    player.game.Picture("menu_deliveries");
    player.game.Tap("Specials");
    player.game.Seconds(0.5f);
    player.game.Picture("menu_specials");
    player.game.Tap("Shop");
    player.game.Seconds(0.5f);
    EXPECT_TRUE(player.game.IsSeen("Gems"));
}

TEST(Menu, AStorysCardIsAButtonOnlyWhenItLeadsSomewhere) {
    test::TemporaryFolder data;
    MenuVisitor player(data);
    player.game.Tap("Stories");
    player.game.Seconds(0.5f);
    std::vector<Touch*> cards;
    player.Find<menu::StoriesMenuPage>().CollectInChildren(cards);
    int closed = 0;
    for (Touch* card : cards) {
        if (card->GetNode().Name() != "Story") continue;
        // Clicks the component itself, so the card needn't be within the screen.
        card->Click();
        player.game.Seconds(0.5f);
        const auto windows = Player::OpenWindows();
        // Both directions count: a card that can be pressed must open a window, and one that can't
        // must open none.
        EXPECT_EQ(card->GetNode().IsInteractable(), !windows.empty());
        closed += windows.empty();
        // Closed before the next card's turn, which would otherwise find this window still open
        // and take it for its own.
        for (auto* window : windows) window->HidePopUp();
        player.game.Seconds(0.5f);
    }
    // Without a single closed card the loop would have proved only half of the rule.
    EXPECT_GT(closed, 0);
}

TEST(Menu, ABooksPictureIsLookedAtClosely) {
    test::TemporaryFolder data;
    MenuVisitor player(data);
    // A card without its picture doesn't answer yet.
    ASSERT_TRUE(player.game.WaitFor([&] {
        // The tap is part of the condition, so it is repeated until the preview opens.
        player.game.Tap("Sunny Farm");
        return player.Find<menu::PreviewPicture>().IsActive();
    }));
    player.game.Seconds(0.5f);
    player.game.Picture("preview");

    Node& picture = player.Find<menu::ZoomInput>();
    const Vec2 middle{640, 1100};
    // The point of the picture beneath the middle of the fingers, in the picture's own
    // coordinates. Zooming must keep it there.
    const Vec2 under = picture.ToLocal(View::ScreenToWorld(middle));
    // Moves two fingers apart or together around the middle, one frame per step, and leaves them
    // down. For 100 to 400 each finger is 50 from the middle at first, 125 at step 30 and 200 at
    // step 60. Both go down at the starting distance, so the gesture's ratio is to / from.
    auto spread = [&](float from, float to) {
        for (int i = 0; i <= 60; ++i) {
            const Vec2 half{Lerp(from, to, float(i) / 60) / 2, 0};
            if (i == 0) Input::PointerDown(1, middle - half), Input::PointerDown(2, middle + half);
            Input::PointerMove(1, middle - half);
            Input::PointerMove(2, middle + half);
            player.game.Frames(1);
        }
    };
    auto release = [&] {
        Input::PointerUp(1), Input::PointerUp(2);
        player.game.Frames(3);
    };
    spread(100, 400);
    player.game.Picture("preview_zoomed");
    EXPECT_GT(picture.Scale().x, 2);
    EXPECT_LT(glm::distance(picture.ToLocal(View::ScreenToWorld(middle)), under), 1);
    release();
    spread(100, 1000);
    // The fingers ask for ten times more on top of the first zoom; the scale stops at exactly 5.
    EXPECT_EQ(picture.Scale().x, 5);
    release();
    player.game.Drag(middle, middle + Vec2(0, 300));
    player.game.Seconds(1);
    // However far it is dragged, the picture must still cover this corner of its parent. The small
    // offset keeps rounding at the very edge from deciding.
    EXPECT_TRUE(picture.WorldRect().Contains(picture.Parent()->WorldRect().min + 0.01f));
    // The finger that stays goes on moving the picture.
    spread(300, 400);
    Input::PointerUp(2);
    player.game.Frames(3);
    // The spread ended 400 wide, so finger 1 rests 200 to the side of the middle.
    const Vec2 stays = middle - Vec2(200, 0);
    const Vec2 held = picture.ToLocal(View::ScreenToWorld(stays));
    for (int i = 1; i <= 10; ++i) {
        Input::PointerMove(1, stays + Vec2(10, -12) * float(i));
        player.game.Frames(1);
    }
    EXPECT_LT(glm::distance(picture.ToLocal(View::ScreenToWorld(stays + Vec2(100, -120))), held), 30);
    Input::PointerUp(1);
    player.game.Seconds(2);
    spread(1000, 20);
    // From 1000 to 20 is a fiftieth, far below the lower limit, so the scale must be exactly 1.
    EXPECT_EQ(picture.Scale().x, 1);
    release();
    Input::Wheel(2);
    player.game.Frames(2);
    EXPECT_GT(picture.Scale().x, 1);
}

TEST(Menu, AStageTellsWhatItsRewardHolds) {
    test::TemporaryFolder data;
    MenuVisitor player(data);
    auto& message = player.Find<economy::DailyTasksPinataMessage>();
    player.game.Tap("x25");
    player.game.Seconds(0.5f);
    player.game.Picture("stage_reward");
    EXPECT_TRUE(message.IsActive());
    player.game.Tap("Sunny Farm");
    EXPECT_FALSE(message.IsActive()) << "a tap anywhere closes it, and nothing else";
    EXPECT_FALSE(player.Find<menu::PreviewPicture>().IsActive());

    // Drag() takes screen coordinates. The list is scrolled to bring the other stage into reach.
    const engine::Vec2 middle = engine::View::WorldToScreen({0, 0});
    player.game.Drag(middle, {middle.x, 0});
    player.game.Seconds(1);
    player.game.Tap("x20");
    player.game.Seconds(0.5f);
    player.game.Picture("first_stage_reward");
    EXPECT_TRUE(message.IsActive());
    const engine::Box list = player.Find<menu::MenuGridGalleryList>().WorldRect();
    // Only the corner with the largest x and y is compared with the list.
    EXPECT_TRUE(list.Contains(message.WorldRect().max)) << "all of it can be read";
}

TEST(Menu, EverythingFitsAfterTheWindowWasTurned) {
    test::TemporaryFolder data;
    MenuVisitor player(data);
    for (const float shape : {3 / 4.0f, 4 / 3.0f, 9 / 21.0f}) {
        player.game.Turn(shape);
        player.game.Seconds(0.5f);
        for (const char* page : {"Events", "Stories", "Gallery"}) {
            player.game.Tap(page);
            player.game.Seconds(0.5f);
            // The shape becomes a whole number in the name: 75, 133 and 42.
            player.game.Picture(std::string("shape_") + page + std::to_string(int(shape * 100)));
            std::vector<ui::ScaleButton*> buttons;
            Stage::Scene().CollectInChildren(buttons);
            int seen = 0;
            for (const ui::ScaleButton* button : buttons) {
                const Box place = button->GetNode().WorldRect(), screen = View::World();
                const float middle = place.Center().x;
                // Buttons centred beyond the left or right edge are passed over; the others must
                // lie wholly between the edges. On a screen from -5 to 5 a button from 4 to 7 has
                // its centre at 5.5 and is skipped, while one from 2 to 6 fails. Height isn't
                // compared.
                if (!button->GetNode().IsActive() || middle < screen.min.x || middle > screen.max.x) continue;
                ++seen;
                EXPECT_TRUE(place.min.x >= screen.min.x && place.max.x <= screen.max.x)
                    << button->GetNode().Name() << " on " << page << " at " << shape;
            }
            // Keeps the loop from passing because it skipped nearly everything.
            EXPECT_GT(seen, 3) << page;
            // Only 4/3 is above 1, so the width is checked for that shape alone. The string_view
            // compares the text; two plain char pointers would compare addresses.
            const bool isTablet = shape > 1, hasCards = std::string_view(page) != "Events";
            if (isTablet && hasCards) {
                EXPECT_GT(WidthOfCards(Stage::Scene()), 0.85f * View::World().Size().x)
                    << page << " is a narrow column";
            }
        }
    }
    player.game.Turn(9 / 16.0f);
}

TEST(Menu, SettingsEraseEverythingOnlyWhenTheAnswerIsYes) {
    test::TemporaryFolder data;
    MenuVisitor player(data);
    // A witness unrelated to the menu: it must survive "No" and be gone after "Yes".
    Preferences::SetInt("something_old", 1);
    frame::Service<frame::IPopUpService>().ShowPopUp<menu::SettingsPopUp>();
    player.game.Seconds(0.5f);
    player.game.Picture("settings");
    auto& settings = frame::Service<frame::IPopUpService>().GetPopUp<menu::SettingsPopUp>();
    EXPECT_FALSE(player.game.IsSeen("No ads"));
    settings.HidePopUp();
    player.game.Seconds(0.5f);
    // Two more finished levels between two showings of the same window bring out "No ads".
    for (int i = 0; i < 2; ++i) frame::Constants::IncrementActualNumberOfLevelsComplete();
    settings.ShowPopUp();
    player.game.Seconds(0.5f);
    player.game.Picture("settings_with_ads");
    EXPECT_TRUE(player.game.IsSeen("No ads"));
    player.game.Tap("Start over");
    player.game.Seconds(0.5f);
    player.game.Picture("settings_sure");
    player.game.Tap("No");
    player.game.Seconds(0.5f);
    EXPECT_TRUE(Preferences::Has("something_old"));

    player.game.Tap("Start over");
    player.game.Seconds(0.5f);
    player.game.Tap("Yes");
    ASSERT_TRUE(player.Start());
    ASSERT_TRUE(player.Settle());
    EXPECT_FALSE(Preferences::Has("something_old"));
    EXPECT_FALSE(content::StickerBookRepository("picnic").IsStickerBookComplete());
    EXPECT_EQ(player.Stickers().size(), Player::FirstBoardSize());
}

TEST(Menu, TheNumberOfFinishedBooksNeverFalls) {
    test::TemporaryFolder data;
    MenuVisitor player(data);
    auto& books = content::Catalogue();
    for (int round = 0; round < 2; ++round) {
        // The ids are asked for again in each round, as the configuration has moved on since the
        // last one.
        for (const auto& id : books.GetIds(content::IdsKey::CoreLastLoop))
            content::StickerBookRepository(id).SilentSetStickerBookComplete();
        ASSERT_TRUE(books.TryIncreaseLevelConfiguration(0));
    }
    auto& settings = frame::Service<frame::IPopUpService>().GetPopUp<menu::SettingsPopUp>();
    for (const bool isRestarted : {false, true}) {
        // Imitates a restart by initializing the catalogue again over the same stored progress;
        // the number shown must not change.
        if (isRestarted) books.Initialize(*config::GetConfig<content::LevelsConfiguration>());
        settings.ShowPopUp();
        player.game.Seconds(1);
        EXPECT_TRUE(player.game.IsSeen("48")) << isRestarted;
        settings.HidePopUp();
        player.game.Seconds(0.5f);
    }
}

TEST(Menu, ACompensationIsTakenOnce) {
    test::TemporaryFolder data;
    MenuVisitor player(data);
    auto& gems = frame::Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::Hard);
    const int before = gems.CurrencyCount();
    auto& popUp = frame::Service<frame::IPopUpService>().GetPopUp<menu::RewardFromErrorPopUp>();
    popUp.ShowPopUp({{.Type = config::IAPPayoutType::hard_curr, .Amount = 50},
                     {.Type = config::IAPPayoutType::energy, .Amount = 20}},
                    {economy::RewardFromErrorRepository("lost_gems")});
    player.game.Seconds(0.5f);
    player.game.Picture("compensation");
    player.game.Tap("Take");
    // The second tap follows at once, without waiting for the window to go. If both paid, the
    // count would be 100 above the old one instead of 50.
    player.game.Tap("Take");
    player.game.Seconds(1);
    EXPECT_EQ(gems.CurrencyCount(), before + 50);
    // A new repository with the same key sees the receipt, so it is remembered under the key and
    // not just in the object given to the window.
    EXPECT_TRUE(economy::RewardFromErrorRepository("lost_gems").IsReceived());
}
