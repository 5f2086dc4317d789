/*
 * Turns the command line into Options. ParseOptions takes the arguments from left to right and
 * leaves numbers and sizes to the small readers above it; the first argument it can't use ends the
 * parse. An empty result means that every argument was taken, while 0 follows the help text and 2
 * a bad argument.
 */
#include <charconv>
#include <cstdio>
#include <string_view>

#include "engine/game_loop.h"

namespace engine {

namespace {

constexpr const char* Help = R"(Stickerloom

  --headless          no window; everything is still drawn
  --seconds N         quit after N seconds, as if the window were closed
  --screenshot FILE   save the last frame there as PNG, 1080 pixels wide
  --size WxH          the window's size, 540x960 without it: 540x1170 is a long phone, 1024x768 a tablet
  --data DIR          keep preferences and caches there
  --fast              the same frames without waiting for the clock
  --seed N            the same random numbers every time
  --silent            no sound
  --help              this text
)";

// The number must fill the whole text: 12 is taken, 12a is not, because from_chars stops at the a.
// An empty text fails too.
template <class T>
bool Read(std::string_view text, T& number) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size();
}

bool ReadSize(std::string_view text, Options& options) {
    // Without an x, find gives npos. Cut down to the text's length, it fails the first test below.
    const size_t cross = std::min(text.find('x'), text.size());
    return cross < text.size() && Read(text.substr(0, cross), options.width) &&
           Read(text.substr(cross + 1), options.height) && options.width >= 100 && options.height >= 100;
}

}  // namespace

std::optional<int> ParseOptions(int argc, char** argv, Options& options) {
    for (int i = 1; i < argc; ++i) {
        const std::string_view name = argv[i];
        if (name == "--help") {
            std::fputs(Help, stdout);
            return 0;
        }
        if (name == "--headless") {
            options.headless = true;
        } else if (name == "--fast") {
            options.fast = true;
        } else if (name == "--silent") {
            options.silent = true;
        } else {
            // The last argument has no value after it. It gets an empty one, which every branch
            // below refuses.
            const std::string_view value = i + 1 < argc ? argv[i + 1] : "";
            float seconds = 0;
            uint64_t seed = 0;
            // The comparison also refuses NaN, which from_chars can read.
            if (name == "--seconds" && Read(value, seconds) && seconds >= 0) {
                options.seconds = seconds;
            } else if (name == "--seed" && Read(value, seed)) {
                options.seed = seed;
            } else if (name == "--size" && ReadSize(value, options)) {
            } else if (name == "--screenshot" && !value.empty()) {
                options.screenshot = value;
            } else if (name == "--data" && !value.empty()) {
                options.data = value;
            } else {
                std::fprintf(stderr, "Can't make sense of %s. --help lists what there is.\n", argv[i]);
                return 2;
            }
            // Steps over the value, which was used up together with its name.
            ++i;
        }
    }
    return {};
}

const std::filesystem::path& GameLoop::ContentFolder() {
    static const std::filesystem::path folder = STICKERLOOM_CONTENT;
    return folder;
}

}  // namespace engine
