#include "engine/watched_reads.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <cstdint>
#include <cstring>

namespace engine {

namespace {

/// The newest names, in a ring.
struct Reads {
    static constexpr uint32_t Most = 256;
    static constexpr size_t Longest = 120;
    uint32_t count;
    char names[Most][Longest];

    std::vector<std::string> Newest() const {
        std::vector<std::string> newest;
        for (uint32_t i = 0; i < std::min(count, Most); ++i) {
            const char* name = names[(count - 1 - i) % Most];
            std::string text(name, strnlen(name, Longest));
            if (!std::ranges::count(newest, text)) newest.push_back(std::move(text));
        }
        return newest;
    }
};
Reads* reads = nullptr;

/// Memory shared with the file is written even when the process is killed. The space is claimed now, or a
/// full disk could end the game later.
void* MapFile(const std::filesystem::path& path) {
    const int file = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
    if (file < 0) return MAP_FAILED;
    void* mapped = MAP_FAILED;
    if (posix_fallocate(file, 0, sizeof(Reads)) == 0)
        mapped = mmap(nullptr, sizeof(Reads), PROT_READ | PROT_WRITE, MAP_SHARED, file, 0);
    close(file);
    return mapped;
}

}  // namespace

void detail::NoteRead(std::string_view key) {
    // A longer name could not be found again.
    if (!reads || key.size() >= Reads::Longest) return;
    char* name = reads->names[reads->count % Reads::Most];
    std::memcpy(name, key.data(), key.size());
    name[key.size()] = '\0';
    ++reads->count;
}

std::vector<std::string> Preferences::WatchReads(const std::filesystem::path& file) {
    StopWatchingReads();
    void* mapped = MapFile(file);
    if (mapped == MAP_FAILED)
        mapped = mmap(nullptr, sizeof(Reads), PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (mapped == MAP_FAILED) return {};
    reads = static_cast<Reads*>(mapped);
    auto left = reads->Newest();
    ForgetReads();
    return left;
}

std::vector<std::string> Preferences::WatchedReads() {
    return reads ? reads->Newest() : std::vector<std::string>();
}

void Preferences::ForgetReads() {
    if (reads) reads->count = 0;
}

void Preferences::StopWatchingReads() {
    if (!reads) return;
    ForgetReads();
    munmap(reads, sizeof(Reads));
    reads = nullptr;
}

}  // namespace engine
