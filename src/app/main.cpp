#include "app/scenes.h"
#include "engine/game_loop.h"

int main(int argc, char** argv) {
    engine::Options options;
    if (auto code = engine::ParseOptions(argc, argv, options)) return *code;
    engine::GameLoop loop(options);
    app::StartGame();
    return loop.Run();
}
