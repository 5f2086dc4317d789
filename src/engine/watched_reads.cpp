#include "engine/watched_reads.h"

#include <fcntl.h>
#include <sys/mman.h>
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

/// What a run leaves behind.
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
Notes* notes = nullptr;

/// Memory shared with the file is written even when the process is killed. The space is claimed now, or a
/// full disk could end the game later.
void* MapFile(const std::filesystem::path& path) {
    const int file = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
    if (file < 0) return MAP_FAILED;
    void* mapped = MAP_FAILED;
    if (posix_fallocate(file, 0, sizeof(Notes)) == 0)
        mapped = mmap(nullptr, sizeof(Notes), PROT_READ | PROT_WRITE, MAP_SHARED, file, 0);
    close(file);
    return mapped;
}

struct Listened {
    int signal;
    struct sigaction before;  ///< Whoever listened before, such as a crash reporter.
} listened[] = {{SIGSEGV, {}}, {SIGBUS, {}}, {SIGFPE, {}}, {SIGILL, {}}, {SIGABRT, {}}};

/// Marks the crash, then lets it take its course. Only what is safe inside a signal handler happens here.
void OnCrash(int signal, siginfo_t* info, void* context) {
    if (notes) notes->failed = notes->frame.load();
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
        const uint32_t frame = notes->frame;
        seconds = std::exchange(last, frame) == frame ? seconds + 1 : 0;
        if (seconds >= MostSeconds && frame % 2 == 1) notes->failed = frame;
        stopped.wait_for(lock, stop, std::chrono::seconds(1), [] { return false; });
    }
}
std::jthread freezeWatch;

void TurnFrame(bool begins) {
    if (!notes) return;
    notes->count = 0;
    if ((notes->frame % 2 == 1) != begins) ++notes->frame;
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
    if (!notes || key.size() >= Notes::Longest) return;
    char* name = notes->names[notes->count % Notes::Most];
    std::memcpy(name, key.data(), key.size());
    name[key.size()] = '\0';
    ++notes->count;
}

std::optional<Preferences::Reads> Preferences::WatchReads(const std::filesystem::path& file) {
    StopWatchingReads();
    void* mapped = MapFile(file);
    if (mapped == MAP_FAILED)
        mapped = mmap(nullptr, sizeof(Notes), PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (mapped == MAP_FAILED) return {};
    notes = static_cast<Notes*>(mapped);
    std::optional<Reads> left;
    if (notes->failed != 0 && notes->failed == notes->frame) left = notes->Newest();
    notes->failed = notes->count = 0;
    notes->frame = 1;
    ListenToCrashes();
    freezeWatch = std::jthread(WatchForFreeze);
    return left;
}

Preferences::Reads Preferences::WatchedReads() {
    return notes ? notes->Newest() : Reads();
}

void Preferences::StopWatchingReads() {
    if (!notes) return;
    freezeWatch = {};
    munmap(std::exchange(notes, nullptr), sizeof(Notes));
}

}  // namespace engine
