#include <csignal>

#include "app/scenes.h"
#include "engine/game_loop.h"

int main(int argc, char** argv) {
    engine::Options options;
    if (auto code = engine::ParseOptions(argc, argv, options)) return *code;
    // The log may go to a program that ends before the game.
    std::signal(SIGPIPE, SIG_IGN);
    engine::GameLoop loop(options);
    app::StartGame();
    return loop.Run();
}
