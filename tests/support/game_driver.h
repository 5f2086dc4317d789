#pragma once

#include <string>

#include "app/scenes.h"
#include "engine/game_loop.h"
#include "engine/input.h"
#include "engine/stage.h"
#include "engine/time.h"
#include "engine/view.h"
#include "engine/visuals.h"
#include "frame/popups/match_calculator.h"
#include "frame/rotate_phone_monitor.h"
#include "support/temporary_folder.h"

namespace test {

/// Plays the real game without a display: lets frames pass, taps and drags by what is on the screen, takes
/// pictures. Two games in a row on one folder are one player who comes back.
class GameDriver {
  public:
    /// A small window is drawn fast, and the game never sees its pixels. Pictures are taken in full size.
    /// Without a height the window has the shape of the design's phone.
    explicit GameDriver(const std::filesystem::path& data, uint64_t seed = 1, int pixelsAcross = 135,
                        int pixelsDown = 0)
        : _loop(Options(data, seed, pixelsAcross, pixelsDown)) {
        // The date is fixed, so that the same events run in every test.
        static const int64_t toFixedDate = FixedDate - engine::Time::DeviceClock();
        engine::Time::ShiftDeviceClock(toFixedDate);
        app::StartGame();
    }

    void Frames(int count) {
        for (int i = 0; i < count && !_loop.IsClosing(); ++i) _loop.RunFrame();
    }
    void Seconds(float seconds) { Frames(int(seconds * 60)); }
    /// Returns whether the condition came true in time.
    template <class Condition>
    bool WaitFor(Condition condition, float seconds = 20) {
        for (int i = 0; i < int(seconds * 60); ++i) {
            if (condition()) return true;
            Frames(1);
        }
        return condition();
    }

    void TapAt(engine::Vec2 screen) {
        engine::Input::PointerDown(1, screen);
        Frames(3);
        engine::Input::PointerUp(1);
        Frames(3);
    }
    void Tap(const engine::Node& node) { TapAt(engine::View::WorldToScreen(node.WorldRect().Center())); }
    /// Taps the button with this text; false when none is visible.
    bool Tap(std::string_view text) {
        engine::Node* found = Find(engine::Stage::Root(), text);
        if (found) Tap(*found);
        return found;
    }
    void Drag(engine::Vec2 from, engine::Vec2 to, int frames = 20) {
        engine::Input::PointerDown(1, from);
        Frames(2);
        for (int i = 1; i <= frames; ++i) {
            engine::Input::PointerMove(1, engine::Lerp(from, to, float(i) / float(frames)));
            Frames(1);
        }
        engine::Input::PointerUp(1);
        Frames(2);
    }
    bool IsSeen(std::string_view text) { return Find(engine::Stage::Root(), text); }
    /// Set STICKERLOOM_PICTURES to a folder to keep what the tests saw.
    void Picture(const std::string& name) {
        if (const char* folder = getenv("STICKERLOOM_PICTURES"))
            _loop.SaveScreenshot(std::filesystem::path(folder) / (name + ".png"));
    }
    /// Turns the game into a tablet with this width, divided by the height.
    void Turn(float shape) {
        auto& rotation = frame::Service<frame::IRotatePhoneMonitor>();
        engine::View::SetShape(shape);
        frame::MatchCalculator::CalculateCanvasMatch();
        rotation.BeforeOrientationChanged().Raise();
        Seconds(0.2f);
        rotation.OrientationChanged().Raise();
    }
    engine::GameLoop& Loop() { return _loop; }

  private:
    static constexpr int64_t FixedDate = 1798175400;  ///< Friday, 25 December 2026, 5:10.
    static engine::Options Options(const std::filesystem::path& data, uint64_t seed, int pixelsAcross,
                                   int pixelsDown) {
        engine::Options options;
        options.headless = options.fast = options.silent = true;
        options.width = pixelsAcross, options.height = pixelsDown > 0 ? pixelsDown : pixelsAcross * 16 / 9;
        options.data = data;
        options.seed = seed;
        return options;
    }
    static engine::Node* Find(engine::Node& node, std::string_view text) {
        if (!node.IsActive() || node.Alpha() == 0) return nullptr;
        auto* label = node.Get<engine::Label>();
        if (label && label->Text() == text) return &node;
        for (size_t i = node.ChildCount(); i-- > 0;)
            if (engine::Node* found = Find(node.Child(i), text)) return found;
        return nullptr;
    }
    engine::GameLoop _loop;
};

}  // namespace test
