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

/// From now on the names of the stored values that a frame reads go into a small file. Returns what the last
/// run read in the frame in which it crashed or froze, the newest first. None when it did neither: whoever
/// ends a game from outside, as phones do all the time, leaves no mark.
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
