/*
 * Lets child processes read preferences and end in different ways, then checks which reads are
 * left as suspects. The child reads in two frames and ends in the second, while the parent returns
 * from the constructor at once and collects the result through Left or Kill. Several children
 * sleep side by side, so one long wait serves them all.
 */
#include "engine/watched_reads.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <climits>
#include <csignal>
#include <cstdlib>

#include "engine/preferences.h"
#include "support/temporary_folder.h"

using namespace engine;

namespace {

/// What a run that ended in its second frame leaves behind.
class EndedRun {
  public:
    explicit EndedRun(void (*end)()) {
        _process = fork();
        if (_process > 0) return;
        Preferences::Open(_data.Path() / "preferences.db");
        for (const char* key : {"early", "late", "last"}) Preferences::SetInt(key, 1);
        Preferences::WatchReads(_notes);
        Preferences::GetInt("early");
        // Closes the first frame, so "early" belongs to a frame that ended well and is no suspect.
        detail::FrameEnds();
        detail::FrameBegins();
        Preferences::GetInt("late");
        Preferences::GetInt("last");
        end();
        // Leaves without destructors, so the child does not remove the folder that the parent
        // still has to read.
        _exit(0);
    }
    /// Ends the run from outside, as a phone does.
    std::optional<Preferences::Reads> Kill() {
        kill(_process, SIGKILL);
        return Left();
    }
    std::optional<Preferences::Reads> Left() {
        // The child must be gone before its notes are read. Watching starts anew with that call,
        // so it is stopped again for the parent.
        waitpid(_process, nullptr, 0);
        auto left = Preferences::WatchReads(_notes);
        Preferences::StopWatchingReads();
        return left;
    }
    pid_t Process() const { return _process; }

  private:
    test::TemporaryFolder _data;
    std::filesystem::path _notes = _data.Path() / "starting";
    pid_t _process;
};

[[noreturn]] void Sleep() {
    for (;;) pause();
}

/// The stack ends long before the depth does.
int Overflow(volatile int* depth) {
    volatile int here = *depth + 1;
    return here == INT_MAX ? 0 : Overflow(&here) + here;
}

}  // namespace

TEST(WatchedReads, OnlyACrashOrAFreezeLeavesAMark) {
    const Preferences::Reads suspects{"last", "late"};
    EndedRun frozen(Sleep), killed(Sleep), held(Sleep);
    EndedRun resting([] {
        detail::FrameEnds();
        Sleep();
    });
    EndedRun slow([] {
        // The frame is very slow but does end, so the kill that follows leaves no mark.
        sleep(10);
        detail::FrameEnds();
        kill(getpid(), SIGKILL);
    });
    EXPECT_EQ(EndedRun(std::abort).Left(), suspects);
    EXPECT_EQ(EndedRun([] { *static_cast<volatile int*>(nullptr) = 1; }).Left(), suspects);
    EXPECT_EQ(EndedRun([] {
                  volatile int depth = 0;
                  Overflow(&depth);
              }).Left(),
              suspects);
    EXPECT_EQ(EndedRun([] {}).Left(), std::nullopt);
    EXPECT_EQ(killed.Kill(), std::nullopt);
    // A stopped process gets no time to run, so these 11 seconds must not count as a freeze,
    // unlike those of the frozen one.
    kill(held.Process(), SIGSTOP);
    sleep(11);
    EXPECT_EQ(frozen.Kill(), suspects);
    EXPECT_EQ(held.Kill(), std::nullopt) << "a phone holds games in the background";
    EXPECT_EQ(resting.Kill(), std::nullopt);
    EXPECT_EQ(slow.Left(), std::nullopt);
}
