#pragma once

#include <filesystem>

namespace app {

/// The whole program, from its command line to its exit code. When the game can't be opened, this says why.
int RunProgram(int argc, char** argv);

/// Throws when pictures, settings or books are missing there, as after a build that was interrupted or moved.
void RequireContent(const std::filesystem::path& folder);

}  // namespace app
