#include "engine/game_loop.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_image.h>
#include <dlfcn.h>
#include <epoxy/gl.h>
#include <link.h>
#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <ctime>
#include <future>
#include <random>
#include <stdexcept>
#include <thread>
#include <utility>

#include "engine/absence.h"
#include "engine/atlas_loader.h"
#include "engine/audio.h"
#include "engine/game_folder.h"
#include "engine/http.h"
#include "engine/input.h"
#include "engine/log.h"
#include "engine/physics.h"
#include "engine/preferences.h"
#include "engine/random.h"
#include "engine/renderer.h"
#include "engine/routine.h"
#include "engine/stage.h"
#include "engine/text.h"
#include "engine/texture.h"
#include "engine/time.h"
#include "engine/tween.h"
#include "engine/view.h"
#include "engine/watched_reads.h"

namespace engine {

namespace {

using Clock = std::chrono::steady_clock;
/// Seconds since the machine was started, including those in which it slept.
double MachineSeconds(clockid_t clock = CLOCK_BOOTTIME) {
    timespec now{};
    clock_gettime(clock, &now);
    return double(now.tv_sec) + double(now.tv_nsec) * 1e-9;
}
/// How long the machine has slept since it was started.
double SleptSeconds() {
    return MachineSeconds() - MachineSeconds(CLOCK_MONOTONIC);
}

constexpr double FrameSeconds = 1.0 / 60;
constexpr int ScreenshotWidth = 1080;
constexpr int MousePointer = 0;

Options startOptions;
std::filesystem::path dataFolder;
std::function<void()> restart;
/// Called each frame in place of the game.
std::function<void()> cover;
/// Whether the game was last told that it is paused, by the window or by whatever covers the game.
bool isAway = false;

void SetAway(bool away) {
    if (std::exchange(isAway, away) == away) return;
    Time::SetAway(away);
    Audio::Pause(away);
    GameLoop::Paused().Raise(away);
    // A phone may end a paused game without telling it.
    if (away) Preferences::Flush();
}

#ifdef __SANITIZE_ADDRESS__
/// The graphics driver keeps memory until the process ends. If the driver were unloaded before, the leak
/// check would count that memory as our leak.
void KeepDriverLoaded() {
    dl_iterate_phdr(
        [](dl_phdr_info* module, size_t, void*) {
            if (*module->dlpi_name) dlopen(module->dlpi_name, RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE);
            return 0;
        },
        nullptr);
}
#else
void KeepDriverLoaded() {}
#endif

/// When the connection to the display breaks, the display's library calls exit() in the middle of a frame.
/// Static objects would then be destroyed while they are in use. Thread-local objects are destroyed before
/// static ones, so this one ends the process in time.
struct OnExit {
    bool isPlaying = false;
    ~OnExit() {
        if (isPlaying) std::_Exit(EXIT_FAILURE);
    }
};
thread_local OnExit onExit;

std::runtime_error SdlError(const char* what) {
    return std::runtime_error(std::string(what) + ": " + SDL_GetError());
}

/// Touch screens may give their fingers any numbers.
int FingerPointer(SDL_FingerID finger) {
    return 1 + int(finger & 0xffffff);
}

std::optional<Key> KeyOf(const SDL_Keysym& pressed) {
    if (pressed.mod & KMOD_CTRL) {
        if (pressed.sym == SDLK_c) return Key::Copy;
        if (pressed.sym == SDLK_v) return Key::Paste;
        return {};
    }
    switch (pressed.sym) {
        case SDLK_ESCAPE:
        case SDLK_AC_BACK:
            return Key::Back;
        case SDLK_m:
            return Key::M;
        case SDLK_d:
            return Key::D;
        case SDLK_RETURN:
        case SDLK_KP_ENTER:
            return Key::Enter;
        case SDLK_BACKSPACE:
            return Key::Erase;
        case SDLK_DELETE:
            return Key::EraseNext;
        case SDLK_LEFT:
            return Key::Left;
        case SDLK_RIGHT:
            return Key::Right;
        case SDLK_HOME:
            return Key::Home;
        case SDLK_END:
            return Key::End;
    }
    return {};
}

void EndFrame() {
    // The pause must wait until here, so that everything from one frame is stored together.
    if (cover) SetAway(true);
    Preferences::RunFrame();
    Stage::Sweep();
    detail::FrameEnds();
}

}  // namespace

/// The window, its drawing device, and where in it the game is seen.
struct GameLoop::Window {
    explicit Window(const Options& options)
        : isTablet(options.width * 16 > options.height * 9),
          waitsForScreen(!options.fast && !options.headless) {
        if (options.headless) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        // The system must not turn fingers into mouse events: the game feeds both into one list itself.
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
        SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
        if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) throw SdlError("there is no display");
        // SDL would rather draw for nobody than fail.
        const std::string_view driver = SDL_GetCurrentVideoDriver();
        if (!options.headless && (driver == "offscreen" || driver == "dummy")) {
            Release();
            throw std::runtime_error("there is no display; with --headless it needs none");
        }
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
        SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
        handle = SDL_CreateWindow("Stickerloom", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                  options.width, options.height,
                                  SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
        context = handle ? SDL_GL_CreateContext(handle) : nullptr;
        if (!context) {
            const auto error = SdlError("no window to draw in");
            Release();
            throw error;
        }
        KeepDriverLoaded();
        SDL_GL_SetSwapInterval(waitsForScreen ? 1 : 0);
        Resized();
    }
    ~Window() { Release(); }

    void Release() {
        if (context) SDL_GL_DeleteContext(context);
        if (handle) SDL_DestroyWindow(handle);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    void Present() {
        SDL_GL_SwapWindow(handle);
        // A screen sets the pace. Without one the driver would queue frames until gigabytes are used.
        constexpr int FramesAhead = 16;
        if (!waitsForScreen && ++presented % FramesAhead == 0) glFinish();
    }

    void Resized() {
        int width = 0, height = 0;
        SDL_GL_GetDrawableSize(handle, &width, &height);
        View::SetPixelSize(width, height);
        if (isTablet) View::SetShape(float(width) / float(height));
        // The game keeps its shape; what is left of the window stays dark.
        const Vec2 world = View::World().Size();
        const float scale = std::min(float(width) / world.x, float(height) / world.y);
        frame = Box::Around(Vec2(width, height) * 0.5f, world * scale);
    }

    /// From a fraction of the window, counted from its top left corner.
    Vec2 ToScreen(Vec2 fraction) const {
        const Vec2 pixel{fraction.x * float(View::PixelWidth()),
                         (1 - fraction.y) * float(View::PixelHeight())};
        return View::WorldToScreen(View::World().min +
                                   (pixel - frame.min) / frame.Size() * View::World().Size());
    }

    Vec2 MouseToScreen(int x, int y) const {
        int width = 1, height = 1;
        SDL_GetWindowSize(handle, &width, &height);
        return ToScreen(Vec2(x, y) / Vec2(width, height));
    }

    /// Seconds since the last call.
    double TakePassedSeconds() {
        const double now = MachineSeconds();
        _sleptBefore = SleptSeconds();
        return now - std::exchange(_lastAsked, now);
    }
    /// How many of them the machine has slept.
    double SleptSinceThen() const { return SleptSeconds() - _sleptBefore; }

    const bool isTablet, waitsForScreen;
    SDL_Window* handle = nullptr;
    SDL_GLContext context = nullptr;
    int presented = 0;
    Box frame;  // in pixels from the lower left corner

  private:
    double _lastAsked = MachineSeconds(), _sleptBefore = SleptSeconds();
};

namespace {

/// A driver that draws with the processor takes megabytes for each frame: giving them back to the system and
/// asking for them again costs more than the drawing.
void KeepMemory() {
    constexpr int Megabyte = 1 << 20;
    mallopt(M_MMAP_THRESHOLD, 4 * Megabyte);
    mallopt(M_TOP_PAD, 8 * Megabyte);
    mallopt(M_TRIM_THRESHOLD, 64 * Megabyte);
    // Otherwise each thread that has decoded a picture keeps that much memory, too.
    mallopt(M_ARENA_MAX, 2);
}

}  // namespace

GameLoop::GameLoop() {}

// Where something can't be opened this throws, and the destructor closes the rest: it runs for every object
// whose first constructor has ended.
GameLoop::GameLoop(const Options& options) : GameLoop() {
    _options = options;
    onExit.isPlaying = true;
    KeepMemory();
    startOptions = options;
    View::SetShape(float(options.width) / float(options.height));
    Time::Reset();
    Time::SetManual(true);
    Random::Shared().Seed(options.seed.value_or(std::random_device()()));
    _folder = std::make_unique<GameFolder>(options.data);
    dataFolder = _folder->Path();
    Sprites::Open();
    // A new file waits for the disk; the window takes as long to open.
    auto preferences =
        std::async(std::launch::async, [] { Preferences::Open(dataFolder / "preferences.db"); });
    _window = std::make_unique<Window>(options);

    Texture::OpenDevice();
    Renderer::Open();
    preferences.get();
    Begin();
}

void GameLoop::Begin() {
    Audio::Open(_options.silent || _options.headless);
    Physics::Open();
    Stage::Open();
}

void GameLoop::End() {
    Stage::Close();
    Tweens::Reset();
    Routines::Reset();
    Input::Reset();
    Physics::Close();
    Audio::Close();
    cover = nullptr;
    isAway = false;
    Time::SetAway(false);
}

GameLoop::~GameLoop() {
    Finish();
    End();
    restart = nullptr;
    Preferences::Close();
    Sprites::Close();
    Font::CloseAll();
    Renderer::Close();
    Texture::CloseDevice();
    _window.reset();
    onExit.isPlaying = false;
}

/// A computer that falls asleep tells nobody. The game then hears what a phone would have told it: it was
/// left at the moment of falling asleep, and comes back now.
void GameLoop::NoticeSleep() {
    constexpr double ShortestSleep = 1;
    const double slept = _window->SleptSinceThen();
    if (slept < ShortestSleep) return;
    Time::ShiftDeviceClock(-int64_t(slept));
    SetPaused(true);
    Time::ShiftDeviceClock(int64_t(slept));
    SetPaused(false);
}

int GameLoop::Run() {
    Time::SetManual(_options.fast);
    _window->TakePassedSeconds();
    const double start = MachineSeconds();
    auto next = Clock::now();
    for (int64_t frames = 1; !_closing; ++frames) {
        if (_paused) {
            // Nothing happens in the background, so the game sleeps until the system has news.
            constexpr int ForEver = -1;
            const double end = start + _options.seconds.value_or(0);
            const int wait = _options.seconds ? std::max(int((end - MachineSeconds()) * 1000), 0) : ForEver;
            if (!SDL_WaitEventTimeout(nullptr, wait) && _options.seconds) Close();
            ReadWindowEvents();
        } else {
            if (!_options.fast) NoticeSleep();
            RunFrame(_options.fast ? FrameSeconds : _window->TakePassedSeconds());
        }
        const double played = _options.fast ? double(frames) * FrameSeconds : MachineSeconds() - start;
        if (_options.seconds && played >= *_options.seconds) Close();

        // Without a display to wait for, or with one that is faster, the clock sets the pace.
        next = std::max(next + std::chrono::microseconds(16667), Clock::now() - std::chrono::milliseconds(1));
        if (!_options.fast && !_closing) std::this_thread::sleep_until(next);
    }
    if (!_options.screenshot.empty()) SaveScreenshot(_options.screenshot);
    Finish();
    return 0;
}

void GameLoop::RunFrame() {
    RunFrame(FrameSeconds);
}

void GameLoop::RunFrame(double seconds) {
    ReadWindowEvents();
    if (_paused || _finished) return;
    detail::FrameBegins();
    BeginAnewIfAsked();
    if (cover) return RunCoveredFrame(seconds);
    Time::Advance(seconds);
    Stage::ApplyLoads();
    PollHttp();
    Sprites::RunFrame();
    Input::RunFrame();
    Physics::RunFrame(Time::Delta());
    Stage::RunFrame();
    Routines::StepFrame();
    Tweens::Step(Time::Delta(), Time::UnscaledDelta());
    Stage::RunLateFrame();
    Draw();
    Routines::StepEndOfFrame();
    EndFrame();
    BeginAnewIfAsked();
}

void GameLoop::BeginAnewIfAsked() {
    auto start = std::exchange(restart, nullptr);
    if (!start) return;
    End();
    // The objects that waited for pictures were destroyed with the old game.
    Sprites::Close();
    Sprites::Open();
    Begin();
    start();
}

void GameLoop::RunCoveredFrame(double seconds) {
    Time::Advance(seconds);
    Sprites::RunFrame();
    Input::RunFrame();
    if (const auto frame = cover) log::Guard("what covers the game", frame);
    Draw();
    EndFrame();
}

void GameLoop::Cover(std::function<void()> frame) {
    cover = std::move(frame);
}

void GameLoop::Uncover() {
    cover = nullptr;
    SetAway(false);
}

void GameLoop::Draw() {
    const Box world = View::World(), &frame = _window->frame;
    // Long test runs play in a window of a few pixels. They need game time to pass quickly, so most frames
    // are not drawn.
    constexpr float FewPixels = 10;
    constexpr int FramesToDrawing = 60;
    static int frames = 0;
    if (_options.headless && frame.Size().x < FewPixels && ++frames % FramesToDrawing != 0) return;
    log::Guard("drawing", [&] {
        Renderer::Get().Draw(Stage::Root(), {.x = int(std::round(frame.min.x)),
                                             .y = int(std::round(frame.min.y)),
                                             .width = int(std::round(frame.Size().x)),
                                             .height = int(std::round(frame.Size().y)),
                                             .view = ViewOf(world),
                                             .pixel = world.Size().x / frame.Size().x,
                                             .background = Color::Hex(0)});
    });
    _window->Present();
}

void GameLoop::SaveScreenshot(const std::filesystem::path& file) {
    const Box world = View::World();
    const int height = int(std::round(ScreenshotWidth * world.Size().y / world.Size().x));
    const OffscreenTarget target(ScreenshotWidth, height);
    Renderer::Get().Draw(Stage::Root(), {.framebuffer = target.Framebuffer(),
                                         .width = ScreenshotWidth,
                                         .height = height,
                                         .view = ViewOf(world),
                                         .pixel = world.Size().x / ScreenshotWidth,
                                         .background = Color::Hex(0)});
    auto pixels = target.ReadPixels();
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), ScreenshotWidth, height, 32,
                                                              ScreenshotWidth * 4, SDL_PIXELFORMAT_RGBA32);
    if (!surface || IMG_SavePNG(surface, file.c_str()) != 0)
        log::Error("The picture {} cannot be saved: {}", file.string(), SDL_GetError());
    SDL_FreeSurface(surface);
}

void GameLoop::ReadWindowEvents() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        switch (event.type) {
            case SDL_QUIT:
                Close();
                break;
            case SDL_APP_WILLENTERBACKGROUND:
                SetPaused(true);
                break;
            case SDL_APP_DIDENTERFOREGROUND:
                SetPaused(false);
                break;
            case SDL_WINDOWEVENT:
                if (event.window.event == SDL_WINDOWEVENT_MINIMIZED) SetPaused(true);
                if (event.window.event == SDL_WINDOWEVENT_RESTORED) SetPaused(false);
                if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) _window->Resized();
                break;
            case SDL_MOUSEBUTTONDOWN:
                if (event.button.button == SDL_BUTTON_LEFT)
                    Input::PointerDown(MousePointer, _window->MouseToScreen(event.button.x, event.button.y));
                break;
            case SDL_MOUSEMOTION:
                Input::PointerMove(MousePointer, _window->MouseToScreen(event.motion.x, event.motion.y));
                break;
            case SDL_MOUSEBUTTONUP:
                if (event.button.button == SDL_BUTTON_LEFT) Input::PointerUp(MousePointer);
                break;
            case SDL_FINGERDOWN:
                Input::PointerDown(FingerPointer(event.tfinger.fingerId),
                                   _window->ToScreen({event.tfinger.x, event.tfinger.y}));
                break;
            case SDL_FINGERMOTION:
                Input::PointerMove(FingerPointer(event.tfinger.fingerId),
                                   _window->ToScreen({event.tfinger.x, event.tfinger.y}));
                break;
            case SDL_FINGERUP:
                Input::PointerUp(FingerPointer(event.tfinger.fingerId));
                break;
            case SDL_MOUSEWHEEL:
                Input::Wheel(event.wheel.preciseY);
                break;
            case SDL_TEXTINPUT:
                if (Input::IsTyping()) Input::Type(event.text.text);
                break;
            case SDL_KEYDOWN:
                if (const auto key = KeyOf(event.key.keysym); key && (!event.key.repeat || Input::IsTyping()))
                    Input::Press(*key);
                break;
        }
    }
}

void GameLoop::Close() {
    _closing = true;
}

void GameLoop::SetPaused(bool paused) {
    if (_paused == paused) return;
    _paused = paused;
    // Listeners may ask how long the game was away, so the clock moves on before they are told.
    if (!paused) Time::Rest(_window->TakePassedSeconds());
    SetAway(paused || cover);
}

void GameLoop::Finish() {
    if (_finished) return;
    _finished = _closing = true;
    SetPaused(true);
    Quitting().Raise();
    Preferences::Flush();
}

void GameLoop::Restart(std::function<void()> start) {
    restart = std::move(start);
}

bool GameLoop::OpenInBrowser(const std::string& url) {
    return !startOptions.headless && SDL_OpenURL(url.c_str()) == 0;
}

Signal<bool>& GameLoop::Paused() {
    static Signal<bool> paused;
    return paused;
}
Signal<>& GameLoop::Quitting() {
    static Signal<> quitting;
    return quitting;
}
const Options& GameLoop::StartOptions() {
    return startOptions;
}
const std::filesystem::path& GameLoop::DataFolder() {
    return dataFolder;
}

}  // namespace engine
