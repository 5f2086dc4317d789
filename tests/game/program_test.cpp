/*
 * Starts the real program inside the test process and checks its exit codes and messages, who may
 * hold a game's folder, and how the game counts time spent asleep. RunProgram goes through the
 * command line with stderr captured, while the other tests use GameFolder, GameLoop and
 * Preferences directly. The replaced clock_gettime adds two shared offsets to what the kernel
 * says. The last test raises them from a routine between frames, and has to set them back to zero
 * because the whole process reads the same clocks.
 */
#include "app/program.h"

#include <gmock/gmock.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <cstdlib>
#include <fstream>

#include "app/scenes.h"
#include "economy/currency/energy_service.h"
#include "engine/game_folder.h"
#include "engine/game_loop.h"
#include "engine/preferences.h"
#include "engine/routine.h"
#include "engine/time.h"
#include "frame/constants.h"
#include "frame/time_utils.h"
#include "support/temporary_folder.h"

using namespace engine;
using testing::HasSubstr;

namespace {
/// Seconds that the machine has slept, and seconds in which something held the game.
std::atomic<int64_t> slept = 0, held = 0;
}  // namespace
/// Replaces the system's function, so that a machine can sleep for a night.
extern "C" int clock_gettime(clockid_t clock, timespec* time) noexcept {
    // The time is taken from the kernel directly, as a call to clock_gettime would end up here
    // again without end.
    const auto result = int(syscall(SYS_clock_gettime, clock, time));
    // On Linux the monotonic clock stands still while the machine sleeps, but the other two go on.
    // With held and slept both at 10800, these gain 21600 seconds and CLOCK_MONOTONIC gains 10800.
    if (clock == CLOCK_REALTIME || clock == CLOCK_BOOTTIME) time->tv_sec += slept + held;
    if (clock == CLOCK_MONOTONIC) time->tv_sec += held;
    return result;
}

namespace {

/// The exit code, and what the program has said.
std::pair<int, std::string> RunProgram(std::vector<std::string> words) {
    words.insert(words.begin(), "stickerloom");
    std::vector<char*> arguments;
    // The pointers lead into the strings of words, so words must not grow or change from here on.
    for (auto& word : words) arguments.push_back(word.data());
    testing::internal::CaptureStderr();
    const int code = app::RunProgram(int(arguments.size()), arguments.data());
    return {code, testing::internal::GetCapturedStderr()};
}

}  // namespace

TEST(Program, SaysWhyItCannotStart) {
    const test::TemporaryFolder data;
    const std::string folder = data.Path() / "game";
    const std::vector<std::string> start{"--headless", "--fast", "--seconds", "0.05", "--data", folder};
    {
        const GameFolder otherGame(folder);
        const auto [code, words] = RunProgram(start);
        EXPECT_EQ(code, 1);
        EXPECT_THAT(words, HasSubstr("already open"));
    }
    // The block above has let go of the folder, so the same arguments must work now.
    EXPECT_EQ(RunProgram(start).first, 0);

    // A plain file stands where a parent folder is needed, so the game's folder can't be created
    // below it.
    std::ofstream(data.Path() / "file") << "no folder";
    const auto [code, words] = RunProgram({"--headless", "--data", data.Path() / "file/game"});
    EXPECT_EQ(code, 1);
    EXPECT_THAT(words, HasSubstr("file/game can't be made: Not a directory"));

    setenv("SDL_VIDEODRIVER", "offscreen", 1);  // SDL takes it by itself where there is no display.
    const auto [codeOfUnseen, wordsOfUnseen] = RunProgram({"--data", folder});
    unsetenv("SDL_VIDEODRIVER");
    EXPECT_EQ(codeOfUnseen, 1);
    EXPECT_THAT(wordsOfUnseen, HasSubstr("no display"));
    // If the start that failed for want of a display had left the folder held, this one would end
    // with 1.
    EXPECT_EQ(RunProgram(start).first, 0);
}

TEST(Program, NeedsItsWholeContent) {
    const test::TemporaryFolder content;
    EXPECT_NO_THROW(app::RequireContent(GameLoop::ContentFolder()));
    EXPECT_THROW(app::RequireContent(content.Path() / "none"), std::runtime_error);
    for (const auto& part : std::filesystem::directory_iterator(GameLoop::ContentFolder()))
        std::filesystem::create_symlink(part, content.Path() / part.path().filename());
    EXPECT_NO_THROW(app::RequireContent(content.Path()));
    // This removes the link alone and leaves the real content untouched. The empty folder that
    // takes its place shows that a part must have something in it, not merely be there.
    std::filesystem::remove(content.Path() / "LevelBundles");
    std::filesystem::create_directory(content.Path() / "LevelBundles");
    EXPECT_THROW(app::RequireContent(content.Path()), std::runtime_error);
}

/// Only the program itself knows where the player's game lies.
TEST(Program, WhoeverElseOpensAGameLeavesThePlayersAlone) {
    const test::TemporaryFolder home;
    setenv("XDG_DATA_HOME", home.Path().c_str(), 1);
    const auto store = home.Path() / "Stickerloom/preferences.db";
    EXPECT_EQ(RunProgram({"--headless", "--fast", "--seconds", "2"}).first, 0);
    Preferences::Open(store);
    Preferences::SetInt("played", 1);
    Preferences::Close();
    std::filesystem::path temporary;
    {
        // No data folder is named here, so the loop makes a temporary one. It must not be the
        // player's, and must be gone with the loop.
        GameLoop loop({.headless = true, .fast = true, .silent = true});
        temporary = GameLoop::DataFolder();
        EXPECT_TRUE(std::filesystem::exists(temporary / "preferences.db"));
        EXPECT_FALSE(Preferences::Has("played"));
        Preferences::DeleteAll();
    }
    EXPECT_FALSE(std::filesystem::exists(temporary));
    Preferences::Open(store);
    EXPECT_EQ(Preferences::GetInt("played"), 1);
    Preferences::Close();
    unsetenv("XDG_DATA_HOME");
}

TEST(Program, AGameThatEndedOrWasKilledLeavesItsFolder) {
    const test::TemporaryFolder data;
    auto game = std::make_unique<GameFolder>(data.Path());
    // The child inherits the files that the game has open, and outlives the game in this process.
    const pid_t heir = fork();
    if (heir == 0)
        for (;;) pause();
    EXPECT_THROW(GameFolder(data.Path()), std::runtime_error);
    game.reset();
    EXPECT_NO_THROW(GameFolder(data.Path())) << "the heir has no right to it";
    kill(heir, SIGKILL);
    waitpid(heir, nullptr, 0);

    const pid_t other = fork();
    if (other == 0) {
        const GameFolder opened(data.Path());
        // The file tells the parent that the child has the folder. Without it the parent might
        // kill the child before it opened anything.
        std::ofstream(data.Path() / "is open");
        for (;;) pause();
    }
    while (!std::filesystem::exists(data.Path() / "is open")) usleep(1000);
    // SIGKILL runs no destructors, so the system has to free the folder. It is opened before
    // waitpid, when the dead process has not been reaped yet.
    kill(other, SIGKILL);
    EXPECT_NO_THROW(GameFolder(data.Path()));
    waitpid(other, nullptr, 0);
}

constexpr int64_t Nap = 3 * 3600;

/// First something holds the game for that long, such as a debugger, then the machine sleeps.
Routine HoldAndSleep(GameLoop& loop) {
    for (auto* time : {&held, &slept}) {
        // A frame before and one after each jump let the loop see the two jumps apart.
        co_await NextFrame();
        *time += Nap;
        co_await NextFrame();
    }
    loop.Close();
}

TEST(Program, WhenTheMachineSleepsThePlayerIsAway) {
    GameLoop loop({.headless = true, .width = 9, .height = 16, .silent = true});
    app::StartGame();
    const auto isOnBoard = [] { return frame::Constants::CurrentGameState() == frame::StateName::core; };
    // The limit of 3600 frames lets a game that never reaches its board fail below instead of
    // hanging.
    for (int i = 0; i < 60 * 60 && !isOnBoard(); ++i) loop.RunFrame();
    ASSERT_TRUE(isOnBoard());
    auto& energy = frame::Service<economy::IEnergyService>();
    constexpr auto Base = economy::EnergyType::Base;
    // With the energy emptied, whatever is there later has come with time.
    energy.Minus(Base, energy.GetEnergy(Base));

    struct News {
        bool isPaused;
        int energy;
        double device, game;
    };
    std::vector<News> heard;
    const auto paused = GameLoop::Paused().Subscribe([&](bool isPaused) {
        heard.push_back(
            {isPaused, energy.GetEnergy(Base), double(Time::DeviceClock()), frame::TimeUtils::Now()});
    });
    // The routine has to be started first, since Run returns only after the routine has closed the
    // loop.
    RunGlobal(HoldAndSleep(loop));
    loop.Run();

    ASSERT_EQ(heard.size(), 3u) << "asleep, awake, closed";
    EXPECT_TRUE(heard[0].isPaused && !heard[1].isPaused && heard[2].isPaused);
    EXPECT_LE(heard[0].energy, 1) << "nobody was away yet";
    EXPECT_GE(heard[1].energy, 10);
    // The held hours passed before the first report, so just one nap of 10800 seconds lies between
    // the two, not both.
    EXPECT_NEAR(heard[1].device - heard[0].device, double(Nap), 2);
    EXPECT_NEAR(heard[1].game - heard[0].game, double(Nap), 2);
    held = slept = 0;
}
