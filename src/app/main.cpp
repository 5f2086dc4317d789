#include <csignal>

#include "app/program.h"

int main(int argc, char** argv) {
    // The log may go to a program that ends before the game.
    std::signal(SIGPIPE, SIG_IGN);
    return app::RunProgram(argc, argv);
}
