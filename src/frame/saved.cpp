/*
 * Guards stored values: sums stop at the limits of int, a damaged text is copied to a second key,
 * and a number out of range is logged once per key and run.
 */
#include "frame/saved.h"

#include <algorithm>
#include <set>

#include "engine/log.h"

namespace frame {

int SafeSum(int64_t a, int64_t b) {
    using Limits = std::numeric_limits<int>;
    // Added in 64 bits and clamped before the narrowing, so 2147483647 + 1 gives 2147483647.
    return int(std::clamp<int64_t>(a + b, Limits::min(), Limits::max()));
}

void PutAside(const std::string& key, const std::string& text, const std::string& fault) {
    // The most that is kept of earlier damaged texts.
    constexpr size_t Most = 1 << 20;
    const SavedStringWrapper aside(key + "_unreadable");
    std::string kept = aside;
    if (kept.find(text) != std::string::npos) return;
    engine::log::Error("What can't be read of {} is left out, and its text kept as {}: {}", key, aside.Key(),
                       fault);
    // Emptied before the new text is added, so the newest text is kept whatever its size.
    if (kept.size() > Most) kept.clear();
    aside = kept + text + "\n";
}

void detail::ReportOutside(const std::string& key, double value) {
    // Some values are read in every frame.
    static std::set<std::string> reported;
    if (reported.insert(key).second)
        engine::log::Error("{} can't be {}: it counts as never stored", key, value);
}

}  // namespace frame
