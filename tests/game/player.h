#pragma once

#include <chrono>
#include <string>
#include <thread>

#include "board/emitters/emitter.h"
#include "board/onboarding.h"
#include "board/sticker.h"
#include "config/remote_settings.h"
#include "core/core_entry_point.h"
#include "economy/offers/offer_pop_ups.h"
#include "engine/physics.h"
#include "frame/popups/pop_up_service.h"
#include "support/game_driver.h"
#include "ui/turns.h"
#include "ui/window_pop_up.h"

namespace test {

/// A player of the main board with one finger. A second Player on the same folder is the same person who
/// comes back.
class Player {
  public:
    explicit Player(const TemporaryFolder& data, uint64_t seed = 1, int pixelsAcross = 135)
        : game(data.Path(), seed, pixelsAcross), _isHasty(pixelsAcross < 10) {}

    core::CoreEntryPoint& Scene() { return *engine::Stage::Scene().GetInChildren<core::CoreEntryPoint>(); }
    board::Board& Board() { return Scene().Board(); }
    const std::vector<board::Sticker*>& Stickers() { return Board().Stickers().GetActiveStickers(); }
    board::Emitter& FirstEmitter() { return *Scene().Emitters().GetOpenedEmitters().front(); }

    /// The number of stickers with which a new player begins.
    static size_t FirstBoardSize() {
        return config::GetConfig<board::OnboardingConfig>()->FirstBoard().Stickers.size();
    }
    /// Until the board can be seen.
    bool Start() {
        return game.WaitFor([this] {
            // Pictures are decoded in real time, which frames without drawing don't take.
            if (_isHasty) std::this_thread::sleep_for(std::chrono::milliseconds(1));
            auto* scene = engine::Stage::Scene().GetInChildren<core::CoreEntryPoint>();
            return scene && scene->GetNode().Find("Board") && !IsLoading();
        }) && DeclineOffers();
    }
    /// Closes the offers that open by themselves at the start.
    bool DeclineOffers() {
        return game.WaitFor([] {
            std::vector<economy::OfferPopUp*> popUps;
            engine::Stage::Persistent().CollectInChildren(popUps);
            std::erase_if(popUps, [](auto* popUp) { return !popUp->IsOpen(); });
            for (auto* popUp : popUps) popUp->HidePopUp();
            return popUps.empty();
        });
    }
    /// Until everything lies still. A bubble may roll over the heap for half a minute.
    bool Settle() {
        auto isStill = [this] {
            for (auto* sticker : Stickers())
                if (!sticker->Body().IsAsleep()) return false;
            return !Stickers().empty();
        };
        return game.WaitFor(isStill, 90);
    }
    /// Drags the first sticker with a partner onto it; false when there is no pair.
    bool Merge() {
        auto [first, second] = Board().Stickers().TryFindMerge();
        if (!first) return false;
        game.Drag(Where(*first), Where(*second), 8);
        return true;
    }
    static engine::Vec2 Where(const board::Sticker& sticker) {
        return engine::View::WorldToScreen(sticker.Body().Bounds().Center());
    }
    /// Merges all pairs, also those with stickers that the tutorial adds meanwhile.
    void MergeAll() {
        for (int i = 0; i < 200 && Merge(); ++i) game.Seconds(0.3f);
    }

    static std::vector<ui::WindowPopUp*> OpenWindows() {
        std::vector<ui::WindowPopUp*> windows;
        engine::Stage::Persistent().Find("PopUps")->CollectInChildren(windows);
        std::erase_if(windows, [](const auto* window) { return !window->IsOpen(); });
        return windows;
    }
    /// On each visit another event greets the player. Closes all these windows, or those before the wanted
    /// one, as if each came with a visit of its own; no new window comes after the last visits.
    template <class TPopUp = void>
    bool CloseWindows(float seconds = std::is_void_v<TPopUp> ? 6 : 15) {
        constexpr int lastVisit = 3;
        const int visits = int(seconds / 0.6f);
        for (int i = 0; i < visits + lastVisit; ++i) {
            if constexpr (!std::is_void_v<TPopUp>)
                if (frame::Service<frame::IPopUpService>().GetPopUp<TPopUp>().IsOpen()) return true;
            for (auto* window : OpenWindows()) window->HidePopUp();
            if (i < visits) ui::BeginVisit();
            game.Seconds(0.6f);
        }
        return std::is_void_v<TPopUp>;
    }

    static bool IsLoading() {
        for (const char* screen : {"LoadingPopUp", "SoftLoadingPopUp"}) {
            engine::Node* popUps = engine::Stage::Persistent().Find("PopUps");
            engine::Node* node = popUps ? popUps->Find(screen) : nullptr;
            if (node && node->IsActive()) return true;
        }
        return false;
    }

    GameDriver game;

  private:
    bool _isHasty;
};

}  // namespace test
