#pragma once

#include <vector>

#include "engine/layout.h"

namespace ui {

/// What a recycling layout places: a row of a list, a card of a strip.
class ILayoutItem {
  public:
    virtual ~ILayoutItem() = default;
    virtual engine::Node& RectTransform() const = 0;
    int Index = 0;          ///< The slot in which it stands.
    int IndexFromList = 0;  ///< What the owner's list has for that slot.
};

/// Shows a list of any length in a scroll view with a few items only: those that scroll out of sight at one
/// end come in again at the other, filled anew. Some slots can have fixed items of their own, which never
/// move. All items have the same size, and live as long as the layout.
class RecyclingLayout : public engine::Component {
  public:
    struct Options {
        engine::Axis axis = engine::Axis::Vertical;
        float itemSize = 100;  ///< Along the axis.
        float spacing = 0;
        float startOffset = 0, endOffset = 0;
    };
    RecyclingLayout(engine::Scroll& scroll, const Options& options) : _scroll(scroll), _options(options) {}

    /// The item stands in another slot now, and must be filled for it.
    engine::Signal<ILayoutItem&> OnUpdate;

    /// One slot for each element, all of them free.
    void Initialize(std::vector<int> indexes);
    void Initialize(int count);
    void AddStatic(ILayoutItem& item, int slot);
    /// Those that move. They are placed and reported at once, so subscribe first; superfluous ones are
    /// hidden.
    void SetDynamic(std::vector<ILayoutItem*> items);
    /// A list that is read page by page has grown. What is seen stays where it is, and all slots are free.
    void NotifyItemsInsertedAtStart(int count);
    void NotifyItemsAddedToEnd(int count);
    /// Scrolls to where the slot is the first one seen, as far as the list goes.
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
    /// Slot s is shown by number s modulo their count, for so many slots from the first one on.
    std::vector<ILayoutItem*> _items;
    int _first = 0;
};

}  // namespace ui
