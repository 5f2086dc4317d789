#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Help for a game that can't start: finds the stored values that it was reading, and takes them out of its
/// way.
namespace engine::Preferences {

using Reads = std::vector<std::string>;

/// From now on a crash or a frozen frame leaves the names of the stored values that were read in that frame,
/// the newest first. Returns what the last run has left in the file; none when it was ended from outside, as
/// phones do all the time.
std::optional<Reads> WatchReads(const std::filesystem::path& file);
/// The names read in this frame, the newest first.
Reads WatchedReads();
void StopWatchingReads();

/// Each key gets the other's value, or loses its own when the other has none.
void Swap(std::string_view key, std::string_view otherKey);

}  // namespace engine::Preferences

namespace engine::detail {
/// The store calls this for each value that it finds.
void NoteRead(std::string_view key);
/// The loop calls these. Only between them can a game be frozen.
void FrameBegins();
void FrameEnds();
}  // namespace engine::detail
