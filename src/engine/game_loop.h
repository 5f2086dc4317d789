#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/signal.h"

namespace engine {

class GameFolder;

/// What the game was started with.
struct Options {
    bool headless = false;             ///< No window; everything is still drawn.
    std::optional<float> seconds;      ///< Quit after this time, as if the window were closed.
    std::filesystem::path screenshot;  ///< The last frame is written to this file, 1080 wide.
    std::filesystem::path data;        ///< Preferences and caches; empty: a folder that ends with the game.
    bool fast = false;                 ///< The same frames without waiting for the clock.
    std::optional<uint64_t> seed;
    int width = 540, height = 960;
    bool silent = false;
};

/// Reads the command line. When the game should not start, prints help or the mistake and returns the exit
/// code.
std::optional<int> ParseOptions(int argc, char** argv, Options& options);

/// The window and the loop: opens everything the engine is made of, runs frames, closes it in the reverse
/// order.
///
/// A frame: clocks, pending scene loads, input, physics, frame hooks, routines, tweens, after-frame hooks,
/// layouts, drawing, end-of-frame routines, preferences, memory of what was destroyed.
class GameLoop {
  public:
    /// Throws with a sentence for the player when the game can't be opened.
    explicit GameLoop(const Options& options);
    ~GameLoop();

    /// Runs until the window is closed. Returns the exit code.
    int Run();
    /// One frame of 1/60 s; tests and benchmarks drive the game with it.
    void RunFrame();
    bool IsClosing() const { return _closing; }
    void Close();
    /// Acts as the phone does when another app comes to the front and leaves again.
    void SetPaused(bool paused);
    void SaveScreenshot(const std::filesystem::path& file);

    /// Raised with true when the game goes to the background, false when it returns; closing raises true
    /// first.
    static Signal<bool>& Paused();
    /// Raised once when the game ends, after the pause.
    static Signal<>& Quitting();
    /// Stands in for an app that covers the game, as an ad does on a phone: from the end of this frame on the
    /// game is paused and stands still; each frame only calls `frame`. Fingers reach what is on the screen.
    static void Cover(std::function<void()> frame);
    /// Lets the game go on. Listeners that were told of the pause are told of its end inside this call.
    static void Uncover();
    /// Ends the whole game and begins it anew in the same window, as if the player had closed and opened it.
    /// This happens after the present frame; `start` then does what main() does.
    static void Restart(std::function<void()> start);
    /// Opens the address in the system's browser; false without a window.
    static bool OpenInBrowser(const std::string& url);
    static const Options& StartOptions();
    /// The folder given by Options::data, or the game's temporary one. Nobody else writes into it meanwhile.
    static const std::filesystem::path& DataFolder();
    /// Shipped content made at build time.
    static const std::filesystem::path& ContentFolder();

  private:
    GameLoop();
    void RunFrame(double seconds);
    void RunCoveredFrame(double seconds);
    void Begin();
    void BeginAnewIfAsked();
    void End();
    void Draw();
    void ReadWindowEvents();
    void NoticeSleep();
    void Finish();
    Options _options;
    std::unique_ptr<GameFolder> _folder;
    struct Window;
    std::unique_ptr<Window> _window;
    bool _closing = false, _paused = false, _finished = false;
};

}  // namespace engine
