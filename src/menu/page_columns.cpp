#include "menu/page_columns.h"

#include <algorithm>
#include <cmath>

namespace menu {

using engine::Vec2;
namespace Place = engine::Place;

PageColumns& PageColumns::Create(engine::Node& page, const Options& options) {
    engine::Node& node = page.AddChild("Columns", Place::Fill(0, 0, 0, options.fromTop));
    auto& columns = node.Add<PageColumns>();
    columns._options = options;
    columns._sheet = node.AddChild("Sheet", Place::Fill());
    columns.Fit();
    return columns;
}

void PageColumns::OnResized() {
    if (!_sheet) return;
    const int before = _count;
    Fit();
    if (_count != before) CountChanged.Raise();
}

void PageColumns::Fit() {
    // A phone's screen, and the most by which its look is enlarged.
    constexpr float Phone = 1080, Margin = 44, LargestScale = 1.2f;
    const Vec2 room = GetNode().Rect().Size();
    _count = std::max(1, int(std::lround(room.x / Phone)));
    const float scale = std::min(room.x / (Phone * float(_count)), LargestScale);
    const float width = _options.width * float(_count) + _options.gap * float(_count - 1) + 2 * Margin;
    _sheet->SetPlacement({{0.5f, 0}, {0.5f, 1}, {0.5f, 0}, {0, 0}, {width, room.y / scale - room.y}});
    _sheet->SetScale(scale);
}

}  // namespace menu
