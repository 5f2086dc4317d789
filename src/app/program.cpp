/*
 * Takes the game from the command line to its running loop. The content is checked before the loop
 * opens, and the scenes start only once it is open. Failures while opening become a message and
 * exit code 1.
 */
#include "app/program.h"

#include <fmt/format.h>

#include <cstdio>
#include <optional>
#include <stdexcept>

#include "app/scenes.h"
#include "engine/game_folder.h"
#include "engine/game_loop.h"

namespace app {

using engine::GameLoop;

int RunProgram(int argc, char** argv) {
    engine::Options options;
    if (auto code = engine::ParseOptions(argc, argv, options)) return *code;
    // Optional, so that the loop can be built inside the try block and still live after it.
    std::optional<GameLoop> loop;
    try {
        RequireContent(GameLoop::ContentFolder());
        if (options.data.empty()) options.data = engine::GameFolder::OfPlayer();
        loop.emplace(options);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "The game can't start: %s.\n", error.what());
        return 1;
    }
    StartGame();
    return loop->Run();
}

void RequireContent(const std::filesystem::path& folder) {
    for (const char* part : {"art.pack", "config", "fonts", "LevelBundles", "sounds"}) {
        std::error_code error;
        // A missing part sets the error, and an empty file or folder counts as missing too.
        if (std::filesystem::is_empty(folder / part, error) || error)
            throw std::runtime_error(fmt::format("{} is missing; ./play makes it", (folder / part).string()));
    }
}

}  // namespace app
