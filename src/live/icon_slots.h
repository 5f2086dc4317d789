#pragma once

#include <string>
#include <vector>

#include "economy/offers/offer_icons_panel.h"
#include "engine/layout.h"
#include "live/event_views.h"

namespace live {

/// What a scene must not show.
struct BlackListConfig {
    std::vector<UniqueEventType> EventsBlackList;
    std::vector<economy::OfferType> OfferTypesBlackList;
};

/// The edges of a board that belong to whatever runs at the moment: a strip of event widgets above the board,
/// or icons at its side; the offers stand beside the strip, and make way when it needs the whole width.
/// Events are looked for once; those that end hide by themselves.
class IconSlotService : public engine::Component {
  public:
    struct Options {
        BlackListConfig blackList;
        std::string eventId;                ///< Of the event whose board this is.
        bool useDefaultEventViews = false;  ///< Icons at the side in place of the strip.
    };
    static constexpr float StripHeight = 144;
    /// Whether there is something for the strip, so that the scene leaves room for it.
    static bool IsStripNeeded(const Options& options);

    /// `top` is how far below the canvas's upper edge the strip begins.
    static IconSlotService& Create(engine::Node& canvas, float top, Options options);

    void AutoScrollToSection(EventView& section);
    void UpdateOfferIconsPanelShift(bool isFast);
    void UpdateOfferIcons();

  private:
    void AddWidgets();
    void AddIcons();

    static constexpr int MaxSectionsCountWithoutShiftOffersPanel = 2;
    static constexpr float OffersPanelDefaultY = -131, OffersPanelExtraY = -391;
    static constexpr float MoveDuration = 0.35f;

    Options _options;
    std::vector<engine::Ref<EventView>> _sections;
    engine::Ref<engine::Scroll> _scroll;
    engine::Ref<engine::Node> _icons, _offersContainer;
    engine::Ref<economy::OfferIconsPanel> _offersPanel;
};

}  // namespace live
