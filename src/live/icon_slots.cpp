/*
 * Builds the edges of a board and keeps them up to date during a visit. Create makes the slots and
 * the offers panel, then either icons or the strip with its widgets, and notes the events' states
 * for IsOutdated. Later changes of offers or store data run through UpdateOfferIcons into
 * FitSlots, which arranges the columns anew. Merged and collected stickers go through TellEvents
 * straight to the events, so an event without a view is reached as well.
 */
#include "live/icon_slots.h"

#include <algorithm>
#include <functional>

#include "board/board.h"
#include "board/icon_collider.h"
#include "board/sticker.h"
#include "economy/purchases/iap_service.h"
#include "engine/scroll_to.h"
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
/// How far below the board's top the icons begin, and the gap between them.
constexpr float Below = 46, IconGap = 24;
/// Stickers lie below this part of the board, so icons that would reach further down begin another column.
/// Three rows are always allowed.
constexpr float UpperPart = 0.63f;

bool IsListed(const BlackListConfig& list, const UniqueEventWrapper& event) {
    return std::count(list.EventsBlackList.begin(), list.EventsBlackList.end(), event.UniqueEventType());
}

}  // namespace

SlotType IconSlotConfig::GetSlotType(economy::OfferType type) const {
    const auto found = OfferSlotOverrides.find(type);
    return found == OfferSlotOverrides.end() ? SlotType::Offers : found->second;
}

SlotType IconSlotConfig::GetSlotType(UniqueEventType type) const {
    const auto found = EventSlotOverrides.find(type);
    return found == EventSlotOverrides.end() ? SlotType::Events : found->second;
}

// Applies the same two tests as AddWidgets, so no strip is made when all events would be filtered
// out. It needs no service, so a scene can ask before Create.
bool IconSlotService::IsStripNeeded(const Options& options) {
    const auto& events = Events().GetAllEvents();
    return !options.useDefaultEventViews && std::any_of(events.begin(), events.end(), [&](const auto& event) {
        return !IsListed(options.blackList, *event) && IsEventSeen(*event, EventPlace::Widget);
    });
}

IconSlotService& IconSlotService::Create(Node& canvas, float top, float bottom, Options options) {
    auto& slots = canvas.AddChild("IconSlots", Place::Fill()).Add<IconSlotService>();
    ui::BeginVisit(slots);
    Node& node = slots.GetNode();
    // The options are moved from here on; read them from the service only.
    slots._options = std::move(options);
    const bool hasIcons = slots._options.useDefaultEventViews;
    // The height left for icons, from which FitSlots works out its rows. A canvas 1920 high with
    // top 200 and bottom 300 leaves 1374.
    slots._slotHeight = canvas.Rect().Size().y - top - Below - bottom;

    if (hasIcons)
        slots.AddSlot(SlotType::Events, node,
                      Place::At({0, 1}, {Side + 24, -top - Below}, ui::IconTile::Size));
    // Beside the strip, or on the board's corner where there is none.
    const float offersTop = top + OffersPanelDefaultY + (IsStripNeeded(slots._options) ? -8 : Below);
    // The offset lies in this parent, so the slot's own y can stay OffersPanelDefaultY, the value
    // UpdateOfferIconsPanelShift sets again. With top 200 and no strip the parent begins at 115,
    // and the slot 131 further down at 246, level with the event icons. Beside a strip it comes to
    // 192.
    Node& offers = node.AddChild("OffersPlace", Place::TopStrip(0, offersTop));
    slots.AddSlot(SlotType::Offers, offers,
                  Place::At({1, 1}, {-Side - 24, OffersPanelDefaultY}, ui::IconTile::Size));

    slots._offersPanel = node.Add<economy::OfferIconsPanel>();
    slots._offersPanel->Initialize({slots._options.blackList.OfferTypesBlackList,
                                    [&slots](economy::OfferType type) {
                                        return slots._slots[slots._options.slots.GetSlotType(type)].Get();
                                    },
                                    slots._options.eventId});
    slots.Keep(slots._offersPanel->OnChanged.Subscribe([&slots] { slots.UpdateOfferIcons(); }));
    auto& iap = frame::Service<economy::IIAPService>();
    slots.Keep(iap.ONUpdateData.Subscribe([&slots] { slots.UpdateOfferIcons(); }));

    if (hasIcons) {
        slots.AddIcons();
    } else if (IsStripNeeded(slots._options)) {
        slots.AddStrip(top);
        slots.AddWidgets();
    }
    slots._states = slots.StatesNow();
    slots.UpdateOfferIcons();
    // A scene without a board gets the views, but no stickers are reported.
    if (auto* board = Stage::Scene().GetInChildren<board::Board>()) {
        slots.Keep(board->Events.OnMerge.Subscribe([&slots](board::Sticker& sticker) {
            slots.TellEvents([&](auto& event) { event.HandleMerge(sticker.GetNode().WorldPosition()); });
        }));
        slots.Keep(board->Events.OnCollect.Subscribe([&slots](board::Sticker& sticker) {
            slots.TellEvents([&](auto& event) {
                event.HandleCollect(sticker.StickerBookId(), sticker.GetNode().WorldPosition());
            });
        }));
    }
    return slots;
}

Node& IconSlotService::AddSlot(SlotType type, Node& parent, const Placement& place) {
    Node& slot = parent.AddChild(type == SlotType::Events ? "Events" : "Offers", place);
    slot.Add<Layout>(Layout::Options{.spacing = IconGap, .align = 0, .fitContent = true});
    _slots[type] = slot;
    return slot;
}

void IconSlotService::AddStrip(float top) {
    // Starts 14 higher and is 14 taller, so its lower edge stays at top + 144.
    Node& strip = GetNode().AddChild("Strip", Place::TopStrip(StripHeight + Overhang, top - Overhang));
    // Where the strip has room at its end, the offers stand on top of it.
    strip.SetSiblingIndex(0);
    _scroll = strip.Add<Scroll>(Axis::Horizontal);
    _scroll->Content().Add<Layout>(Layout::Options{
        .axis = Axis::Horizontal, .spacing = Gap, .padding = Side, .align = 0.5f, .fitContent = true});
}

bool IconSlotService::IsSeen(const UniqueEventWrapper& event) const {
    return !IsListed(_options.blackList, event) &&
           IsEventSeen(event, _options.useDefaultEventViews ? EventPlace::Icon : EventPlace::Widget);
}

void IconSlotService::TellEvents(const std::function<void(UniqueEventWrapper&)>& tell) const {
    // Walks a copy, as an event that starts or reacts here may change the list. Each event has its
    // own Guard, so they are told independently.
    for (const auto& event : std::vector(Events().GetAllEvents()))
        log::Guard("a sticker for a live event", [&] {
            if (!IsSeen(*event)) return;
            // The event may have opened, or the player reached its level, since the board was built: start it
            // now.
            if (event->IsStarted() || event->TrySetStarted()) tell(*event);
        });
}

IconSlotService::States IconSlotService::StatesNow() const {
    States states;
    for (const auto& event : Events().GetAllEvents())
        if (IsSeen(*event)) states.emplace(event->Id(), event->State());
    return states;
}

bool IconSlotService::IsOutdated() const {
    // Asks whether each present pair was there at the start; both sets are sorted, as includes
    // requires. An event that went from Available to Ending makes a new pair and counts as
    // outdated. One that merely vanished from view does not.
    return !std::ranges::includes(_states, StatesNow());
}

void IconSlotService::OnEnabled() {
    // The panel is null until Create has added it, and being enabled earlier must do nothing.
    if (_offersPanel) UpdateOfferIcons();
}

void IconSlotService::UpdateOfferIcons() {
    // Old icons go before new ones come, and the slots are fitted last because the columns depend
    // on the number of icons.
    _offersPanel->DestroyPreviousIcon();
    _offersPanel->SpawnIcon();
    FitSlots();
}

std::vector<Ref<Node>> IconSlotService::OfferFaces() const {
    std::vector<Ref<Node>> faces;
    for (const auto& icon : _offersPanel->GetIcons())
        if (icon) faces.emplace_back(icon->Find("Face"));
    return faces;
}

void IconSlotService::FitSlots() {
    // The last row needs no gap below it, so one gap is added to the height. Icons 100 high in a
    // height of 720 give 744 / 124 = 6 rows.
    auto rowsIn = [](float height) { return int((height + IconGap) / (ui::IconTile::Size.y + IconGap)); };
    // With icons 100 high and a height of 400, the upper part holds 2 rows but the whole height 3,
    // so 3 are used. The 1 covers boards too low for any icon and keeps the division below valid.
    const int rows = std::max({1, rowsIn(_slotHeight * UpperPart), std::min(3, rowsIn(_slotHeight))});
    for (const auto& [type, slot] : _slots) {
        auto& layout = *slot->Get<Layout>();
        Layout::Options options = layout.GetOptions();
        const int count = int(slot->ChildCount());
        // Rounds up: 4 icons in 3 rows need 2 columns. An empty slot still gets one.
        options.columns = std::max(1, (count + rows - 1) / rows);
        layout.SetOptions(options);
        // Must come before the loop, since the colliders depend on where the icons now stand.
        layout.Rebuild();
        for (int i = 0; i < count; ++i) {
            Node& icon = slot->Child(size_t(i));
            auto* collider = icon.Get<board::IconUICapsuleCollider>();
            // It covers the whole icon and reaches beyond the board's edge, so that no sticker comes to lie
            // below the icon.
            collider ? void(collider->TryCreateCollider())
                     : void(icon.Add<board::IconUICapsuleCollider>(1.5f, 30.0f, 1 / 6.0f));
        }
    }
}

// Events and offers can share a column: a PiggyBank goes to the offers by default.
void IconSlotService::AddIcons() {
    for (const auto& event : std::vector(Events().GetAllEvents())) {
        Node* slot = _slots[_options.slots.GetSlotType(event->UniqueEventType())].Get();
        if (!slot || IsListed(_options.blackList, *event)) continue;
        TryCreateEventView(event, EventPlace::Icon, *slot);
    }
}

void IconSlotService::AddWidgets() {
    // The wish is used up even if its event has no widget, so it can't open on a later board. A
    // board with icons doesn't come here and leaves it for the next strip.
    const std::string wanted = std::exchange(_wanted, {});
    // Takes the turn of those that would open by themselves.
    if (!wanted.empty()) ui::TryGoFirst();
    auto events = Events().GetAllEvents();
    std::erase_if(events, [this](const auto& event) {
        return IsListed(_options.blackList, *event) || !IsEventSeen(*event, EventPlace::Widget);
    });
    // One sticker may feed several events. They stand side by side, so that all are seen at once, and behind
    // those that wait for a tap.
    auto isFed = [](const auto& event) { return event->IsFedByStickers(); };
    // The end of the range is just behind the last fed event. Fed F and other U in the order U1 F1
    // U2 F2 U3 become U1 U2 F1 F2 U3: what follows the last fed one stays there. With none fed the
    // range is empty.
    const auto lastFed = std::find_if(events.rbegin(), events.rend(), isFed).base();
    std::stable_partition(events.begin(), lastFed, std::not_fn(isFed));
    for (const auto& event : events) {
        EventView* section = TryCreateEventView(event, EventPlace::Widget, _scroll->Content());
        if (!section) continue;
        _sections.emplace_back(section);
        Keep(section->OnNeedAutoScrollToMe.Subscribe([this, section] {
            section->Event().IsFedByStickers() ? ScrollToFed() : AutoScrollToSection(*section);
        }));
        // One widget fewer may let the offers move back up, this time as a visible move.
        Keep(section->OnBeenDestroyed.Subscribe([this] { UpdateOfferIconsPanelShift(false); }));
        if (event->Id() == wanted) ui::ShowFirst(*section, [section] { section->Interact(); });
    }
    // Waits until all widgets exist, so that the offers are placed once and at once.
    UpdateOfferIconsPanelShift(true);
}

// Relies on the order made in AddWidgets: the fed widgets are neighbours, so the first and the
// last enclose them all.
void IconSlotService::ScrollToFed() {
    std::vector<EventView*> fed;
    for (const auto& section : _sections)
        if (section && section->GetNode().IsActive() && section->Event().IsFedByStickers())
            fed.push_back(section.Get());
    if (!fed.empty()) ScrollToSections(*fed.front(), *fed.back());
}

void IconSlotService::ScrollToSections(const EventView& first, const EventView& last) {
    const Node& strip = _scroll->Content();
    const float viewport = _scroll->GetNode().Rect().Size().x, content = strip.Rect().Size().x;
    // Nothing to scroll, and equal widths would divide by zero below.
    if (viewport >= content) return;
    const float left = strip.ToLocal(first.GetNode().WorldRect().min).x;
    const float right = strip.ToLocal(last.GetNode().WorldRect().max).x;
    // Where three don't fit, their pictures do, which stand at their left ends.
    const float from = std::min((left + right - viewport) / 2, left);
    // Turns the left edge into a share of the scrollable width. With a viewport of 600 and content
    // of 1000, widgets from 500 to 700 are centred: 300 / 400 = 0.75. Widgets from 100 to 800 are
    // too wide, so their left end counts: 100 / 400 = 0.25.
    ScrollTo(*_scroll, std::clamp(from / (content - viewport), 0.0f, 1.0f), MoveDuration);
}

void IconSlotService::AutoScrollToSection(EventView& section) {
    ScrollToSections(section, section);
}

void IconSlotService::UpdateOfferIconsPanelShift(bool isFast) {
    // Hidden and destroyed widgets take no room and don't count. Two leave the offers at -131, a
    // third sends them down to -391.
    const auto seen = std::count_if(_sections.begin(), _sections.end(), [](const auto& section) {
        return section && section->GetNode().IsActive();
    });
    // An empty strip would still catch touches that are meant for the board.
    if (_scroll) _scroll->SetEnabled(seen > 0);
    const float y = seen > MaxSectionsCountWithoutShiftOffersPanel ? OffersPanelExtraY : OffersPanelDefaultY;
    Node& offers = *_slots[SlotType::Offers];
    const Vec2 place{offers.AnchoredPosition().x, y};
    // An earlier move that is still running would otherwise go on pulling the offers to its old
    // target.
    KillTweens(&offers);
    if (isFast) return offers.SetAnchoredPosition(place);
    AnchoredMoveTo(offers, place, MoveDuration).SetEase(EaseKind::InOutSine).Play();
}

}  // namespace live
