#include "events/progress_road/curved_text.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>
#include <vector>

#include "ui/theme.h"

namespace events {

using namespace engine;

namespace {

constexpr float MinimumFontSize = 8, BaseDegreeByLetter = 4.33f;
constexpr float ReferenceCharacterCount = 10;

std::vector<std::string> Letters(std::string_view text) {
    std::vector<std::string> letters;
    for (char byte : text) {
        const bool goesOn = (byte & 0xc0) == 0x80;
        if (goesOn && !letters.empty())
            letters.back() += byte;
        else
            letters.emplace_back(1, byte);
    }
    return letters;
}

}  // namespace

void CurvedText::SetText(std::string_view text) {
    GetNode().DestroyChildren();
    const auto letters = Letters(text);
    const float ratio = std::min(1.0f, ReferenceCharacterCount / float(std::max<size_t>(letters.size(), 1)));
    TextStyle style = ui::Theme::Text(std::max(MinimumFontSize, ratio * _maximumFontSize));
    style.wrap = false;
    TextStyle rim = style;
    rim.color = rim.outlineColor = White;
    rim.outline = style.size * 0.36f;

    const Label ruler("", style);
    auto widthOf = [&](const std::string& part) {
        Label label(part, style);
        return label.PreferredSize().x;
    };
    const float width = widthOf(std::string(text)),
                letterWidth = width / float(std::max<size_t>(letters.size(), 1));
    const float radiansByUnit =
        ratio * BaseDegreeByLetter * std::numbers::pi_v<float> / 180 / std::max(letterWidth, 1.0f);
    // All rims lie below all letters.
    for (const TextStyle& layer : {rim, style}) {
        std::string before;
        for (const std::string& letter : letters) {
            const float start = widthOf(before);
            before += letter;
            const float middle = (start + widthOf(before)) / 2 - width / 2, angle = middle * radiansByUnit;
            const Vec2 place{std::sin(angle) / radiansByUnit, (1 - std::cos(angle)) / radiansByUnit};
            Node& node = GetNode().AddChild("Letter", Place::Center(place, Vec2(style.size * 2)));
            node.SetRotation(angle * 180 / std::numbers::pi_v<float>);
            node.Add<Label>(letter, layer).SetCatchesInput(false);
        }
    }
}

}  // namespace events
