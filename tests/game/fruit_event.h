#pragma once

#include <gtest/gtest.h>

#include <optional>

#include "content/packs/bundle_loader.h"
#include "economy/currency/currency_storage.h"
#include "engine/random.h"
#include "frame/time_utils.h"
#include "game/player.h"
#include "minigame/fruit_entry_point.h"
#include "minigame/fruit_game.h"
#include "minigame/glass_box.h"
#include "minigame/hand.h"
#include "minigame/scores_and_boosters.h"

namespace minigame {

/// A player of the main game who goes over to the fruit drop.
class FruitEvent : public testing::Test {
  protected:
    /// A day of the event has begun, and the player is on the main board.
    void Plan(const std::string& theme = "fruit_basket") {
        player.reset();
        player.emplace(data);
        ASSERT_TRUE(player->Start());
        // The pass's greeting and lesson would disturb these tests.
        frame::SavedIntWrapper("battle_pass_tutor_end") = 1;
        frame::SavedIntWrapper("battle_pass_soft_tutor_end") = 1;
        frame::SavedTimeSaveWrapper("fruit_merge_show_battle_pass") = frame::TimeUtils::NowTime();
        auto row = std::make_shared<live::UniqueEventInfo>();
        row->Id = run;
        row->UniqueEventId = theme;
        row->UniqueEventType = live::UniqueEventType::FallStickersEvent;
        const auto now = frame::TimeUtils::NowTime();
        row->Start = now.AddSeconds(-60);
        row->CriticalStart = row->End = now.AddSeconds(secondsLeft);
        event = std::make_shared<FallStickersEventWrapper>(row, [] { return 99; });
        event->TrySetStarted();
    }
    void Enter(const std::string& theme = "fruit_basket") {
        Plan(theme);
        event->FetchEventSkin();
        ASSERT_TRUE(player->game.WaitFor([this] { return event->Skin() != nullptr; }));
        // The board before has drawn as many random numbers as it had frames.
        engine::Random::Shared().Seed(5);
        ASSERT_TRUE(event->TryStartEvent());
    }
    void Start(const std::string& theme = "fruit_basket") {
        Enter(theme);
        ASSERT_TRUE(player->game.WaitFor([this] {
            auto* scene = engine::Stage::Scene().GetInChildren<FallStickerMergeEntryPoint>();
            return scene && scene->GetNode().Find("Engine") && Game().Hand().PickedObject();
        }));
        player->game.Seconds(1);
    }
    /// Until the game tells that it waits for the event's book.
    bool WaitWithoutBook() {
        return player->game.WaitFor([this] {
            frame::Service<content::IBundleLoader>().UnloadBundle(event->Info()->StickerBookId);
            return player->game.IsSeen(
                "Everything is on its way.\nThe game begins as soon as the internet is back.");
        });
    }
    FallStickerMergeEntryPoint& Scene() {
        return *engine::Stage::Scene().GetInChildren<FallStickerMergeEntryPoint>();
    }
    StickerEnginFallStickersEvent& Game() { return Scene().Engine(); }
    void DropAt(float x) {
        ASSERT_TRUE(player->game.WaitFor([this] { return Game().Hand().IsReadyToDrop(); }, 2));
        player->game.TapAt(engine::View::WorldToScreen(Game().Box().Arena().ToWorld({x, 0})));
    }
    void TapBooster(economy::CurrencyType type) {
        std::vector<BoosterCounter*> buttons;
        Scene().GetNode().CollectInChildren(buttons);
        player->game.Tap(buttons[type == economy::CurrencyType::Shuffle]->GetNode());
    }
    static economy::CurrencyRepository& Balance(economy::CurrencyType type) {
        return frame::Service<economy::IMultiCurrencyStorage>().Get(type);
    }
    template <class T>
    T& PopUp() {
        return *Scene().GetNode().GetInChildren<T>();
    }

    std::string run = "run_1";
    double secondsLeft = 86400;
    test::TemporaryFolder data;
    std::optional<test::Player> player;
    std::shared_ptr<FallStickersEventWrapper> event;
};

}  // namespace minigame
