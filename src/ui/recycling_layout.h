#pragma once

#include <vector>

#include "engine/layout.h"

namespace ui {

/// An element of a recycling layout: a row of a list, a card of a strip.
class ILayoutItem {
  public:
    virtual ~ILayoutItem() = default;
    virtual engine::Node& RectTransform() const = 0;
    int Index = 0;          ///< The item's present slot.
    int IndexFromList = 0;  ///< The slot's value in the list that Initialize got.
};

/// Shows a list of any length in a scroll view with only a few items. An item that scrolls out of sight at
/// one end comes in again at the other, filled anew. Some slots can have fixed items, which never move. All
/// items have the same size, and live as long as the layout.
class RecyclingLayout : public engine::Component {
  public:
    struct Options {
        engine::Axis axis = engine::Axis::Vertical;
        float itemSize = 100;  ///< Along the axis.
        float spacing = 0;
        float startOffset = 0, endOffset = 0;
    };
    RecyclingLayout(engine::Scroll& scroll, const Options& options) : _scroll(scroll), _options(options) {}

    /// The item stands in another slot now. Fill it with that slot's contents.
    engine::Signal<ILayoutItem&> OnUpdate;

    /// One slot for each element, all of them free.
    void Initialize(std::vector<int> indexes);
    void Initialize(int count);
    void AddStatic(ILayoutItem& item, int slot);
    /// Sets the moving items. OnUpdate is raised for each at once, so subscribe first. Superfluous items are
    /// hidden.
    void SetDynamic(std::vector<ILayoutItem*> items);
    /// Call it when a list that is read page by page has grown. The view stays where it is, and all slots are
    /// free.
    void NotifyItemsInsertedAtStart(int count);
    void NotifyItemsAddedToEnd(int count);
    /// Scrolls until the slot is the first one in sight, as far as the list goes.
    void AutoScrollToActualGroup(int slot);

  protected:
    void OnCreated() override;
    void OnResized() override { Follow(); }

  private:
    float Step() const { return _options.itemSize + _options.spacing; }
    void Resize();
    void Follow();
    void Show(int first);
    void Bind(ILayoutItem& item, int slot);
    void Place(ILayoutItem& item, int slot) const;

    engine::Scroll& _scroll;
    Options _options;
    std::vector<int> _indexes;
    std::vector<bool> _isStaticItem;
    /// Slot s is shown by item s modulo the number of items.
    std::vector<ILayoutItem*> _items;
    int _first = 0;
};

}  // namespace ui
