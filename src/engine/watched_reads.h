#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

/// For a game that can't start: which stored values was it reading, and how to take them out of its way.
namespace engine::Preferences {

/// From now on the name of each stored value that is read goes into a small file. A game that crashes or
/// freezes leaves that file behind. Answers the names that the last run left, the newest first.
std::vector<std::string> WatchReads(const std::filesystem::path& file);
/// Read since the last ForgetReads, the newest first.
std::vector<std::string> WatchedReads();
/// Called at the end of each frame that went well.
void ForgetReads();
void StopWatchingReads();

/// Nothing happens when there is no such value.
void Rename(std::string_view key, std::string_view newKey);

}  // namespace engine::Preferences

namespace engine::detail {
/// The store tells of each value that it finds.
void NoteRead(std::string_view key);
}  // namespace engine::detail
