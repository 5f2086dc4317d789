/*
 * Runs the fruit drop in a headless engine, so that a test can play it frame by frame. The
 * constructor starts the loop, loads one theme's stickers and defines a scene whose builder
 * creates the game. Loading the scene and running a frame come before Restore, because that call
 * needs the game pointer the builder fills. Tests then move time on with Frames or Seconds, drop
 * fruit through DropAt and read the result from Fruits.
 */
#pragma once

#include <glm/geometric.hpp>

#include "board/world.h"
#include "minigame/fruit.h"
#include "minigame/fruit_event_config.h"
#include "minigame/fruit_game.h"
#include "minigame/glass_box.h"
#include "minigame/hand.h"

namespace minigame {

/// A phone with the fruit drop on it and nothing around. The finger is a real one.
class FruitWorld {
  public:
    explicit FruitWorld(const std::filesystem::path& data, uint64_t seed = 1, int width = 135,
                        int height = 240, const std::string& theme = "fruit_basket") {
        engine::Options options;
        options.headless = options.fast = options.silent = true;
        options.data = data;
        options.seed = seed;
        options.width = width, options.height = height;
        loop = std::make_unique<engine::GameLoop>(options);
        settings = std::make_unique<test::Settings>();
        info = *config::GetConfig<FallStickersEventConfig>()->Find(theme);
        books = std::make_unique<board::Books>();
        books->Load(theme, true);
        engine::Stage::Define("Fruit", [this, theme](engine::Node& root) {
            ui::AddBackground(engine::Canvas::Create(root, "Ground", engine::Layer::Background));
            game = StickerEnginFallStickersEvent::Create(
                root, *books, {.stickerBookId = theme, .eventId = "test", .settings = info.EventSettings});
        });
        engine::Stage::Load("Fruit");
        loop->RunFrame();
        game->Restore();
    }

    void Frames(int count) {
        for (int i = 0; i < count; ++i) loop->RunFrame();
    }
    // Sixty frames make a second and a part of a frame is cut off: 0.99 seconds is 59.4 and runs
    // 59.
    void Seconds(float seconds) { Frames(int(seconds * 60)); }
    /// With a finger, as soon as the hand is ready; x is the box's own.
    void DropAt(float x) {
        // Waits for 60 frames at most and then presses all the same, so a hand that never gets
        // ready cannot hang a test.
        for (int i = 0; i < 60 && !game->Hand().IsReadyToDrop(); ++i) Frames(1);
        const auto screen = engine::View::WorldToScreen(game->Box().Arena().ToWorld({x, 0}));
        engine::Input::PointerDown(1, screen);
        Frames(2);
        engine::Input::PointerUp(1);
        Frames(1);
    }
    const std::vector<board::Sticker*>& Fruits() const { return game->Fruits(); }
    void Show(const std::string& name) {
        if (const char* folder = std::getenv("STICKERLOOM_PICTURES"))
            loop->SaveScreenshot(std::filesystem::path(folder) / (name + ".png"));
    }

    // Declared before settings, books and game, so it is destroyed after them.
    std::unique_ptr<engine::GameLoop> loop;
    std::unique_ptr<test::Settings> settings;
    std::unique_ptr<board::Books> books;
    engine::Ref<StickerEnginFallStickersEvent> game;
    FallStickersEventInfo info;
};

}  // namespace minigame
