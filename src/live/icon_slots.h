#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "economy/offers/offer_icons_panel.h"
#include "engine/layout.h"
#include "live/event_views.h"

namespace live {

/// The events and offers that a scene must not show.
struct BlackListConfig {
    std::vector<UniqueEventType> EventsBlackList;
    std::vector<economy::OfferType> OfferTypesBlackList;
};

/// The two columns of icons at a board's sides.
enum class SlotType { Events, Offers };

/// Puts single icons into the other column. All others stand in the column of their type.
struct IconSlotConfig {
    std::map<economy::OfferType, SlotType> OfferSlotOverrides;
    /// These two sell something as well.
    std::map<UniqueEventType, SlotType> EventSlotOverrides{{UniqueEventType::PiggyBank, SlotType::Offers},
                                                           {UniqueEventType::EndlessOffer, SlotType::Offers}};
    SlotType GetSlotType(economy::OfferType type) const;
    SlotType GetSlotType(UniqueEventType type) const;
};

/// The edges of a board, where events and offers show themselves: a strip of event widgets above the board,
/// or icons at its sides. The offers stand beside the strip and make way when it needs the whole width. The
/// views are created once, with the board. A view hides when its event ends. An event that opens later counts
/// collected stickers at once, but gets its view on the next visit.
class IconSlotService : public engine::Component {
  public:
    struct Options {
        BlackListConfig blackList;
        std::string eventId;                ///< The event whose board this is.
        bool useDefaultEventViews = false;  ///< Icons at the sides in place of the strip.
        IconSlotConfig slots;
    };
    static constexpr float StripHeight = 144;
    /// Whether the strip would hold anything, so that the scene leaves room for it.
    static bool IsStripNeeded(const Options& options);

    /// `top` is how far below the canvas's upper edge the strip or the board begins, `bottom` how far above
    /// its lower edge the board ends.
    static IconSlotService& Create(engine::Node& canvas, float top, float bottom, Options options);

    /// The next strip of widgets opens this event before all others, as if the player had tapped it there.
    static void OpenOnNextBoard(std::string eventId) { _wanted = std::move(eventId); }

    void AutoScrollToSection(EventView& section);
    void UpdateOfferIconsPanelShift(bool isFast);
    void UpdateOfferIcons();
    /// Whether an event has begun or ended since this board was built, which only a new visit tells the
    /// player.
    bool IsOutdated() const;
    /// What is seen of each offer's icon. An icon whose face is hidden keeps its place and its collider.
    std::vector<engine::Ref<engine::Node>> OfferFaces() const;

  protected:
    void OnEnabled() override;

  private:
    engine::Node& AddSlot(SlotType type, engine::Node& parent, const engine::Placement& place);
    void AddStrip(float top);
    bool IsSeen(const UniqueEventWrapper& event) const;
    void TellEvents(const std::function<void(UniqueEventWrapper&)>& tell) const;
    /// Those of the events that this board shows, by their ids.
    using States = std::set<std::pair<std::string, UniqueEventState>>;
    States StatesNow() const;
    void AddWidgets();
    /// Shows all widgets to which something flies from stickers.
    void ScrollToFed();
    void ScrollToSections(const EventView& first, const EventView& last);
    void AddIcons();
    void FitSlots();

    static constexpr int MaxSectionsCountWithoutShiftOffersPanel = 2;
    static constexpr float OffersPanelDefaultY = -131, OffersPanelExtraY = -391;
    static constexpr float MoveDuration = 0.35f;

    static inline std::string _wanted;
    Options _options;
    States _states;  ///< At the beginning of the visit.
    std::map<SlotType, engine::Ref<engine::Node>> _slots;
    float _slotHeight = 0;
    std::vector<engine::Ref<EventView>> _sections;
    engine::Ref<engine::Scroll> _scroll;
    engine::Ref<economy::OfferIconsPanel> _offersPanel;
};

}  // namespace live
