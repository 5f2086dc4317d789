#pragma once

#include <filesystem>
#include <string>
#include <string_view>

/// What the game remembers between two starts: numbers and texts under keys. Reads come from memory. All
/// changes of a frame reach the file together. A game that is killed at any moment loses at most the last
/// second, and never damages what was stored before.
namespace engine::Preferences {

/// Opens (or creates) the store. A damaged file is kept under another name, and everything that can still be
/// read of it goes into a new one. A file that can't be written is only read, until it can be written.
void Open(const std::filesystem::path& file);
/// Whether changes are stored, so that the next start finds them. A disk that fails for less than ten seconds
/// counts as one that stores.
bool IsStoring();
void Close();

int GetInt(std::string_view key, int fallback = 0);
float GetFloat(std::string_view key, float fallback = 0);
std::string GetString(std::string_view key, std::string_view fallback = "");
void SetInt(std::string_view key, int value);
void SetFloat(std::string_view key, float value);
void SetString(std::string_view key, std::string_view value);

bool Has(std::string_view key);
void Delete(std::string_view key);
void DeleteAll();

/// Writes what changed in one transaction. What couldn't be written waits for the next call.
void Flush();
/// The engine's loop calls this once a frame: it flushes, but gives a disk that has failed some time.
void RunFrame();
/// Flushes and waits for the disk, so that even a power cut loses nothing. That may cost a few frames: use it
/// for purchases. False when the disk has failed.
bool Sync();

}  // namespace engine::Preferences
