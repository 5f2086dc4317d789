#include "content/catalogue/level_loops.h"

namespace content {

std::vector<std::string> LevelInfo::LoopNamesArray() const {
    std::vector<std::string> names;
    if (LoopNames.empty()) return names;
    size_t start = 0;
    for (size_t comma; (comma = LoopNames.find(',', start)) != std::string::npos; start = comma + 1)
        names.push_back(LoopNames.substr(start, comma - start));
    names.push_back(LoopNames.substr(start));
    return names;
}

namespace LoopLevelsUtils {

namespace {

std::string Trimmed(const std::string& text) {
    size_t first = text.find_first_not_of(" \t\r\n");
    if (first == std::string::npos) return "";
    return text.substr(first, text.find_last_not_of(" \t\r\n") - first + 1);
}

}  // namespace

std::string LoopId(const std::string& baseId, int loop) {
    return baseId + " " + std::to_string(loop + 1);
}

LevelInfo BuildLoopInfo(const LevelInfo& base, int loop) {
    LevelInfo copy = base;
    copy.Id = LoopId(base.Id, loop);
    auto names = base.LoopNamesArray();
    copy.LevelName =
        names.empty() ? LoopId(base.LevelName, loop) : Trimmed(names[size_t(loop - 1) % names.size()]);
    return copy;
}

}  // namespace LoopLevelsUtils

}  // namespace content
