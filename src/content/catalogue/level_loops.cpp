#include "content/catalogue/level_loops.h"

#include "engine/utf8.h"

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

std::string LoopId(const std::string& baseId, int loop) {
    return baseId + " " + std::to_string(loop + 1);
}

LevelInfo BuildLoopInfo(const LevelInfo& base, int loop) {
    LevelInfo copy = base;
    copy.Id = LoopId(base.Id, loop);
    auto names = base.LoopNamesArray();
    copy.LevelName = names.empty() ? LoopId(base.LevelName, loop)
                                   : engine::Utf8::Trimmed(names[size_t(loop - 1) % names.size()]);
    return copy;
}

}  // namespace LoopLevelsUtils

}  // namespace content
