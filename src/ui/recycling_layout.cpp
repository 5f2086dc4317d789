/*
 * Moves a few items along a long list as it scrolls. Each scroll change or resize goes to Follow,
 * which works out the wanted first slot; Show then rebinds only the items whose slot changed, and
 * Bind places them and raises OnUpdate. Initialize clears the items and the marks of fixed slots,
 * so call it first, then AddStatic, then SetDynamic.
 */
#include "ui/recycling_layout.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace ui {

using engine::Axis;
using engine::Vec2;

void RecyclingLayout::OnCreated() {
    Keep(_scroll.Changed.Subscribe([this] { Follow(); }));
}

void RecyclingLayout::Initialize(int count) {
    std::vector<int> indexes(size_t(std::max(count, 0)));
    std::iota(indexes.begin(), indexes.end(), 0);
    Initialize(std::move(indexes));
}

void RecyclingLayout::Initialize(std::vector<int> indexes) {
    _indexes = std::move(indexes);
    _items.clear();
    Resize();
}

void RecyclingLayout::Resize() {
    _isStaticItem.assign(_indexes.size(), false);
    // Spacing stands only between slots, so one is taken off: 5 slots of 100 with spacing 10 and
    // no offsets need 540.
    const float length =
        _options.startOffset + Step() * float(_indexes.size()) - _options.spacing + _options.endOffset;
    Vec2 size = _scroll.Content().Size();
    size[_options.axis == Axis::Horizontal ? 0 : 1] = std::max(length, 0.0f);
    _scroll.Content().SetSize(size);
}

void RecyclingLayout::AddStatic(ILayoutItem& item, int slot) {
    _isStaticItem.at(size_t(slot)) = true;
    item.Index = slot;
    item.IndexFromList = _indexes[size_t(slot)];
    Place(item, slot);
}

void RecyclingLayout::SetDynamic(std::vector<ILayoutItem*> items) {
    _items = std::move(items);
    // With 6 items the old range becomes -6 to -1, so Show finds every slot from 0 on new.
    _first = -int(_items.size());  // All items must be filled anew.
    Follow();
}

void RecyclingLayout::NotifyItemsInsertedAtStart(int count) {
    if (count <= 0) return;
    NotifyItemsAddedToEnd(count);
    _scroll.Shift(Step() * float(count));
}

void RecyclingLayout::NotifyItemsAddedToEnd(int count) {
    if (count <= 0) return;
    _indexes.resize(_indexes.size() + size_t(count));
    // Numbers the whole list from zero again, which replaces the indexes given to Initialize.
    std::iota(_indexes.begin(), _indexes.end(), 0);
    Resize();
    SetDynamic(std::move(_items));
}

void RecyclingLayout::AutoScrollToActualGroup(int slot) {
    const int axis = _options.axis == Axis::Horizontal ? 0 : 1;
    const float range = _scroll.Content().Rect().Size()[axis] - _scroll.GetNode().Rect().Size()[axis];
    if (range > 0) _scroll.SetNormalizedPosition(std::clamp(Step() * float(slot) / range, 0.0f, 1.0f));
}

void RecyclingLayout::Follow() {
    if (_items.empty()) return;
    const Vec2 position = _scroll.Content().AnchoredPosition(), window = _scroll.GetNode().Rect().Size();
    const float center =
        _options.axis == Axis::Horizontal ? window.x / 2 - position.x : window.y / 2 + position.y;
    // The slots around the centre, with a tolerance of a whole slot, so that no item changes to and fro.
    const float first = (center - _options.startOffset - float(_items.size()) * Step() / 2) / Step();
    // With more items than slots this is 0, and Bind hides the items past the end.
    const float last = std::max(0.0f, float(_indexes.size()) - float(_items.size()));
    const float wanted = std::clamp(first, 0.0f, last);
    if (std::abs(wanted - float(_first)) >= 1) Show(int(std::lround(wanted)));
}

void RecyclingLayout::Show(int first) {
    const int count = int(_items.size()), before = std::exchange(_first, first);
    // With 5 items, going from first slot 3 to 4 leaves slots 4 to 7 alone; slot 8 goes to item 8
    // % 5 = 3, which showed slot 3.
    for (int slot = first; slot < first + count; ++slot)
        if (slot < before || slot >= before + count) Bind(*_items[size_t(slot % count)], slot);
}

void RecyclingLayout::Bind(ILayoutItem& item, int slot) {
    // A fixed slot keeps its own item, so the moving item due there is hidden until it gets a free
    // slot.
    const bool isFree = size_t(slot) < _indexes.size() && !_isStaticItem[size_t(slot)];
    item.RectTransform().SetActive(isFree);
    if (!isFree) return;
    item.Index = slot;
    item.IndexFromList = _indexes[size_t(slot)];
    Place(item, slot);
    OnUpdate.Raise(item);
}

void RecyclingLayout::Place(ILayoutItem& item, int slot) const {
    const float distance = _options.startOffset + Step() * float(slot);
    engine::Placement placement = item.RectTransform().GetPlacement();
    if (_options.axis == Axis::Horizontal) {
        placement.anchorMin = placement.anchorMax = {0, 0.5f};
        // The position is that of the pivot, so the pivot's share of the size is added: an item
        // 100 wide with pivot 0.5 at distance 230 stands at 280.
        placement.position = {distance + placement.pivot.x * placement.size.x, 0};
    } else {
        placement.anchorMin = placement.anchorMax = {0.5f, 1};
        placement.position = {0, -distance - (1 - placement.pivot.y) * placement.size.y};
    }
    item.RectTransform().SetPlacement(placement);
}

}  // namespace ui
