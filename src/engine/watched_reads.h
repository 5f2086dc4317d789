#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

/// Help for a game that can't start: finds the stored values that it was reading, and takes them out of its
/// way.
namespace engine::Preferences {

/// From now on the name of each stored value that is read goes into a small file. A game that crashes or
/// freezes leaves that file behind. Returns the names that the last run left, the newest first.
std::vector<std::string> WatchReads(const std::filesystem::path& file);
/// The names read since the last ForgetReads, the newest first.
std::vector<std::string> WatchedReads();
/// Called at the end of each frame that went well.
void ForgetReads();
void StopWatchingReads();

/// Does nothing when there is no such value.
void Rename(std::string_view key, std::string_view newKey);

}  // namespace engine::Preferences

namespace engine::detail {
/// The store calls this for each value that it finds.
void NoteRead(std::string_view key);
}  // namespace engine::detail
