#pragma once

#include <gtest/gtest.h>

#include <filesystem>

#include "economy/currency/currency_storage.h"
#include "engine/random.h"
#include "frame/popups/pop_up_service.h"
#include "frame/time_save.h"
#include "game/player.h"

namespace test {

/// A player who leaves the game or whose phone dies at any moment. The test's expectations are stored
/// together with the game's own values, so that both remember the same afterwards.
class MortalPlayer : public testing::Test {
  protected:
    /// Thrown in the middle of any action.
    struct Gone {};

    ~MortalPlayer() override { player.reset(); }

    virtual void Start() {
        // In so small a window few frames are drawn.
        constexpr int PixelsAcross = 9;
        player = std::make_unique<Player>(data, uint64_t(random.Range(1, 1000000)), PixelsAcross);
        if (day) engine::Time::ShiftDeviceClock(int64_t(day.Date()) - engine::Time::DeviceClock());
        EXPECT_TRUE(player->Start());
        for (auto* window : Player::OpenWindows()) window->HidePopUp();
    }
    virtual void Stop() { player.reset(); }
    void Return() {
        Stop();
        Start();
    }
    /// The phone dies: the next start finds only what is stored at this moment.
    void Die() {
        namespace fs = std::filesystem;
        const fs::path dead = data.Path() / "dead";
        fs::create_directory(dead);
        for (const char* part : {"preferences.db", "preferences.db-wal"})
            if (fs::exists(data.Path() / part))
                fs::copy_file(data.Path() / part, dead / part, fs::copy_options::overwrite_existing);
        Stop();
        for (const char* part : {"preferences.db", "preferences.db-wal", "preferences.db-shm"})
            fs::remove(data.Path() / part);
        for (const auto& part : fs::directory_iterator(dead))
            fs::rename(part.path(), data.Path() / part.path().filename());
        Start();
    }
    void Live(int frames) {
        for (int i = 0; i < frames; ++i) {
            if (--momentsToLive == 0) throw Gone();
            player->game.Frames(1);
        }
        if (--momentsToLive == 0) throw Gone();
    }
    /// Does random things until one of them goes wrong. Returns how often the player has died.
    template <class Test, size_t Count>
    int Play(int turns, int life, const std::pair<const char*, void (Test::*)()> (&deeds)[Count],
             const std::function<void(const char* deed)>& check) {
        int deaths = 0;
        momentsToLive = random.Range(1, life);
        for (int turn = 0; turn < turns && !HasFailure(); ++turn) {
            SCOPED_TRACE(turn);
            const auto& [name, deed] = deeds[size_t(random.Range(0, int(Count)))];
            try {
                (static_cast<Test*>(this)->*deed)();
                Live(random.Range(1, 4));
            } catch (const Gone&) {
                const bool isDead = random.Range(0, 3) > 0;
                deaths += isDead;
                isDead ? Die() : Return();
                momentsToLive = random.Range(1, life);
            }
            check(name);
        }
        return deaths;
    }

    /// The visible button with this text; null when there is none.
    static ui::ScaleButton* Button(const engine::Node& screen, const std::string& text) {
        std::vector<engine::Label*> labels;
        screen.CollectInChildren(labels);
        for (engine::Label* label : labels) {
            if (label->Text() != text || !label->GetNode().IsActive()) continue;
            for (engine::Node* node = &label->GetNode(); node; node = node->Parent())
                if (auto* button = node->Get<ui::ScaleButton>()) return button;
        }
        return nullptr;
    }
    template <class TPopUp>
    static ui::ScaleButton* Button(const std::string& text) {
        return Button(frame::Service<frame::IPopUpService>().GetPopUp<TPopUp>().GetNode(), text);
    }
    /// Clicks the button at once. A real tap takes some frames, in which much else may happen.
    template <class TPopUp>
    static void Press(const std::string& text) {
        if (auto* button = Button<TPopUp>(text)) button->Click();
    }
    static int Gems() {
        return frame::Service<economy::IMultiCurrencyStorage>()
            .Get(economy::CurrencyType::Hard)
            .CurrencyCount();
    }

    frame::TimeSave day;  ///< The day on which every life begins; when not set, that of all tests.
    TemporaryFolder data;
    std::unique_ptr<Player> player;
    engine::Random random{13};
    int momentsToLive = 0;
};

}  // namespace test
