#pragma once

#include <filesystem>
#include <string>
#include <string_view>

/// What the game remembers between two starts: numbers and texts under keys. Reads come from memory. Writes
/// reach the file together, once a frame; a process killed at any moment loses at most the last second and
/// never damages what was stored before.
namespace engine::Preferences {

/// Opens (or creates) the store. A damaged file is kept under another name, and what can still be read of it
/// goes on in a new one. One that can't be written is only read.
void Open(const std::filesystem::path& file);
/// Whether what is set now is still there at the next start.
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

/// Writes what changed in one transaction; the engine's loop calls it once a frame and before a pause.
void Flush();
/// The same, and waits for the disk: not even a power cut takes back what is stored now. For what was paid
/// for, as it may cost a few frames. False when the disk did not take it.
bool Sync();

}  // namespace engine::Preferences
