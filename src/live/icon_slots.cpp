#include "live/icon_slots.h"

#include <algorithm>

#include "economy/purchases/iap_service.h"
#include "engine/tween.h"
#include "live/event_presenter.h"
#include "live/events_system.h"
#include "ui/icon_tile.h"

namespace live {

using namespace engine;

namespace {

constexpr float Side = 27, Gap = 16;
/// The strip is a little higher than its widgets, whose badges stand out.
constexpr float Overhang = 14;

bool IsListed(const BlackListConfig& list, const UniqueEventWrapper& event) {
    return std::count(list.EventsBlackList.begin(), list.EventsBlackList.end(), event.UniqueEventType());
}

}  // namespace

bool IconSlotService::IsStripNeeded(const Options& options) {
    const auto& events = Events().GetAllEvents();
    return !options.useDefaultEventViews && std::any_of(events.begin(), events.end(), [&](const auto& event) {
        return !IsListed(options.blackList, *event) && IsEventSeen(*event, EventPlace::Widget);
    });
}

IconSlotService& IconSlotService::Create(Node& canvas, float top, Options options) {
    BeginVisit();
    auto& slots = canvas.AddChild("IconSlots", Place::Fill()).Add<IconSlotService>();
    Node& node = slots.GetNode();
    slots._options = std::move(options);
    const float below = slots._options.useDefaultEventViews ? 0 : StripHeight;

    slots._icons = node.AddChild("Events", Place::At({0, 1}, {Side + 24, -top - below - 36}, {158, 800}));
    slots._icons->Add<Layout>(Layout::Options{.spacing = 24, .align = 0});
    // Beside the strip, or on the board's corner where there is none.
    const float offersTop = top + OffersPanelDefaultY + (IsStripNeeded(slots._options) ? -8 : 46);
    Node& offers = node.AddChild("OffersPlace", Place::TopStrip(0, offersTop));
    slots._offersContainer =
        offers.AddChild("Offers", Place::At({1, 1}, {-Side - 24, 0}, ui::IconTile::Size));
    slots._offersContainer->Add<Layout>(Layout::Options{.spacing = 24, .align = 0});

    Node& strip = node.AddChild("Strip", Place::TopStrip(StripHeight + Overhang, top - Overhang));
    slots._scroll = strip.Add<Scroll>(Axis::Horizontal);
    slots._scroll->Content().Add<Layout>(Layout::Options{
        .axis = Axis::Horizontal, .spacing = Gap, .padding = Side, .align = 0.5f, .fitContent = true});

    slots._offersPanel = node.Add<economy::OfferIconsPanel>();
    slots._offersPanel->Initialize(
        {slots._options.blackList.OfferTypesBlackList,
         [container = slots._offersContainer](economy::OfferType) { return container.Get(); },
         slots._options.eventId});
    slots.Keep(slots._offersPanel->OnChanged.Subscribe([&slots] { slots.UpdateOfferIcons(); }));
    auto& iap = frame::Service<economy::IIAPService>();
    slots.Keep(iap.ONUpdateData.Subscribe([&slots] { slots.UpdateOfferIcons(); }));
    slots.UpdateOfferIcons();

    slots._options.useDefaultEventViews ? slots.AddIcons() : slots.AddWidgets();
    return slots;
}

void IconSlotService::UpdateOfferIcons() {
    _offersPanel->DestroyPreviousIcon();
    _offersPanel->SpawnIcon();
}

void IconSlotService::AddIcons() {
    for (const auto& event : std::vector(Events().GetAllEvents()))
        if (!IsListed(_options.blackList, *event)) TryCreateEventView(event, EventPlace::Icon, *_icons);
}

void IconSlotService::AddWidgets() {
    for (const auto& event : std::vector(Events().GetAllEvents())) {
        if (IsListed(_options.blackList, *event)) continue;
        EventView* section = TryCreateEventView(event, EventPlace::Widget, _scroll->Content());
        if (!section) continue;
        _sections.emplace_back(section);
        Keep(section->OnNeedAutoScrollToMe.Subscribe([this, section] { AutoScrollToSection(*section); }));
        Keep(section->OnBeenDestroyed.Subscribe([this] { UpdateOfferIconsPanelShift(false); }));
    }
    UpdateOfferIconsPanelShift(true);
}

void IconSlotService::AutoScrollToSection(EventView& section) {
    const Node& node = section.GetNode();
    const float viewport = _scroll->GetNode().Rect().Size().x, content = _scroll->Content().Rect().Size().x;
    if (viewport >= content) return;
    const float middle = _scroll->Content().ToLocal(node.WorldRect().Center()).x;
    const float wanted = std::clamp((middle - viewport / 2) / (content - viewport), 0.0f, 1.0f);
    KillTweens(this);
    Number(_scroll->NormalizedPosition(), wanted, MoveDuration,
           [scroll = _scroll](float position) {
               if (scroll) scroll->SetNormalizedPosition(position);
           })
        .SetEase(EaseKind::InOutSine)
        .SetTarget(this)
        .Link(GetNode())
        .Play();
}

void IconSlotService::UpdateOfferIconsPanelShift(bool isFast) {
    const auto seen = std::count_if(_sections.begin(), _sections.end(), [](const auto& section) {
        return section && section->GetNode().IsActive();
    });
    const float y = seen > MaxSectionsCountWithoutShiftOffersPanel ? OffersPanelExtraY : OffersPanelDefaultY;
    const Vec2 place{_offersContainer->AnchoredPosition().x, y};
    KillTweens(_offersContainer.Get());
    if (isFast) return _offersContainer->SetAnchoredPosition(place);
    AnchoredMoveTo(_offersContainer, place, MoveDuration).SetEase(EaseKind::InOutSine).Play();
}

}  // namespace live
