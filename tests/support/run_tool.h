#pragma once

#include <cstdio>
#include <filesystem>
#include <string>
#include <vector>

#include "engine/game_loop.h"

namespace test {

struct ToolRun {
    int Status;
    std::string Output;  ///< Complaints included.
};

/// Runs one of the content tools.
inline ToolRun RunTool(const std::string& name, const std::vector<std::filesystem::path>& arguments) {
    // In single quotes the shell leaves everything alone but the quote itself.
    auto quoted = [](const std::string& text) {
        std::string quoted = "'";
        for (char c : text) quoted += c == '\'' ? "'\\''" : std::string(1, c);
        return quoted + "' ";
    };
    std::string command = quoted(engine::GameLoop::ContentFolder().parent_path() / "tools" / name);
    for (const auto& argument : arguments) command += quoted(argument);
    FILE* tool = popen((command + "2>&1").c_str(), "r");
    if (!tool) return {-1, "can't be started"};
    std::string output;
    for (int c; (c = std::fgetc(tool)) != EOF;) output += char(c);
    return {pclose(tool), output};
}

}  // namespace test
