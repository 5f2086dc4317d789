#include "engine/watched_reads.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <csignal>
#include <cstdint>
#include <cstring>
#include <mutex>
#include <thread>
#include <utility>

namespace engine {

namespace {

/// What a run that fails leaves behind.
struct Notes {
    static constexpr uint32_t Most = 256;
    static constexpr size_t Longest = 120;
    std::atomic<uint32_t> frame;   ///< Counts beginnings and ends, so it is odd while a frame is under way.
    std::atomic<uint32_t> failed;  ///< The frame in which the game crashed or froze.
    uint32_t count;
    char names[Most][Longest];  ///< The newest ones, in a ring.

    Preferences::Reads Newest() const {
        Preferences::Reads newest;
        for (uint32_t i = 0; i < std::min(count, Most); ++i) {
            const char* name = names[(count - 1 - i) % Most];
            std::string text(name, strnlen(name, Longest));
            if (!std::ranges::count(newest, text)) newest.push_back(std::move(text));
        }
        return newest;
    }
};
static_assert(std::atomic<uint32_t>::is_always_lock_free, "signal handlers may take no lock");
Notes notes;
bool isWatching = false;
int file = -1;

/// Memory that is shared with the file would need no writing, but a full disk could end the game with it.
bool Store() {
    return pwrite(file, &notes, sizeof notes, 0) == sizeof notes;
}

/// Returns what the last run has left in the file.
std::optional<Preferences::Reads> TakeMark() {
    const bool isWhole = pread(file, &notes, sizeof notes, 0) == sizeof notes;
    std::optional<Preferences::Reads> left;
    if (isWhole && notes.failed != 0 && notes.failed == notes.frame) left = notes.Newest();
    notes.failed = notes.count = 0;
    notes.frame = 1;
    // A mark that can't be cleared would be found at every start.
    if (!Store()) left.reset();
    return left;
}

struct Listened {
    int signal;
    struct sigaction before;  ///< Whoever listened before, such as a crash reporter.
} listened[] = {{SIGSEGV, {}}, {SIGBUS, {}}, {SIGFPE, {}}, {SIGILL, {}}, {SIGABRT, {}}};

void MarkFailed(uint32_t frame) {
    notes.failed = frame;
    Store();
}

/// Marks the crash, then lets it take its course. Only what is safe inside a signal handler happens here.
void OnCrash(int signal, siginfo_t* info, void* context) {
    if (isWatching) MarkFailed(notes.frame);
    for (const auto& [number, before] : listened) {
        if (number != signal) continue;
        if (before.sa_flags & SA_SIGINFO) return before.sa_sigaction(signal, info, context);
        if (before.sa_handler != SIG_DFL && before.sa_handler != SIG_IGN) return before.sa_handler(signal);
        sigaction(signal, &before, nullptr);
        raise(signal);
    }
}

/// For the rest of the process: whoever comes later may have put itself before us.
void ListenToCrashes() {
    static bool isListening = false;
    if (std::exchange(isListening, true)) return;
    // A game that ran out of stack needs another one for the handler.
    static char spareStack[1 << 16];
    stack_t present{};
    if (sigaltstack(nullptr, &present) == 0 && present.ss_flags & SS_DISABLE) {
        const stack_t spare{.ss_sp = spareStack, .ss_flags = 0, .ss_size = sizeof spareStack};
        sigaltstack(&spare, nullptr);
    }
    struct sigaction ours {};
    ours.sa_sigaction = OnCrash;
    ours.sa_flags = SA_SIGINFO | SA_ONSTACK;
    for (auto& [signal, before] : listened) sigaction(signal, &ours, &before);
}

/// Marks a frame that doesn't end. It counts how often it wakes up instead of asking a clock: while the phone
/// sleeps, or holds the whole game, this thread rests as well.
void WatchForFreeze(const std::stop_token& stop) {
    constexpr int MostSeconds = 8;
    std::mutex mutex;
    std::condition_variable_any stopped;
    std::unique_lock lock(mutex);
    uint32_t last = 0;
    for (int seconds = 0; !stop.stop_requested();) {
        const uint32_t frame = notes.frame;
        seconds = std::exchange(last, frame) == frame ? seconds + 1 : 0;
        if (seconds >= MostSeconds && frame % 2 == 1) MarkFailed(frame);
        stopped.wait_for(lock, stop, std::chrono::seconds(1), [] { return false; });
    }
}
std::jthread freezeWatch;

void TurnFrame(bool begins) {
    if (!isWatching) return;
    notes.count = 0;
    if ((notes.frame % 2 == 1) != begins) ++notes.frame;
    if (notes.failed == 0) return;
    // It was slow, not frozen.
    notes.failed = 0;
    Store();
}

}  // namespace

void detail::FrameBegins() {
    TurnFrame(true);
}
void detail::FrameEnds() {
    TurnFrame(false);
}

void detail::NoteRead(std::string_view key) {
    // A longer name could not be found again.
    if (!isWatching || key.size() >= Notes::Longest) return;
    char* name = notes.names[notes.count % Notes::Most];
    std::memcpy(name, key.data(), key.size());
    name[key.size()] = '\0';
    ++notes.count;
}

std::optional<Preferences::Reads> Preferences::WatchReads(const std::filesystem::path& path) {
    StopWatchingReads();
    file = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
    auto left = TakeMark();
    isWatching = true;
    ListenToCrashes();
    freezeWatch = std::jthread(WatchForFreeze);
    return left;
}

Preferences::Reads Preferences::WatchedReads() {
    return isWatching ? notes.Newest() : Reads();
}

void Preferences::StopWatchingReads() {
    if (!std::exchange(isWatching, false)) return;
    freezeWatch = {};
    close(file);
}

}  // namespace engine
