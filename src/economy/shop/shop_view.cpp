/*
 * Fills the shop's scrolling list and keeps it in step with the purchase service. Show empties the
 * list and builds its sections from top to bottom; it runs at each opening and again when the
 * service reports new data while the shop is open. AddSection makes the room for a section, and
 * AddGrid spreads equal cells over it. Closing destroys the cells, so nothing outside may count on
 * one of them staying alive.
 */
#include "economy/shop/shop_view.h"

#include <algorithm>

#include "economy/purchases/iap_service.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/shop/carousels.h"
#include "economy/shop/shop_cells.h"
#include "services/ads/ad_service.h"
#include "services/ads/ads_constants.h"
#include "services/analytics/analytics_service.h"

namespace economy {

using namespace ui;
using frame::Service;
namespace Place = engine::Place;

namespace {

// Gap is the space between the sections of the list as well as between the cells of a grid.
constexpr float AwningHeight = 176, Gap = 24, TitleHeight = 62;
/// Badges stand out above their cells.
constexpr float BadgeRoom = 22;
constexpr float DotsRoom = 50;
// The highest id that is shown as a gem pack, not only a count.
constexpr int PackCells = 9;
/// Never active as an offer: it has a cell of its own.
constexpr int SubscriptionOfferId = 320;

/// Adds the awning from the middle to both sides, wide enough for every screen. Its stripes are darker than
/// the white counters in front of them.
void AddAwning(Node& parent) {
    constexpr int StripesToASide = 12;
    constexpr float Width = 120;
    Node& awning = parent.AddChild("Awning", Place::TopStrip(AwningHeight));
    // 25 stripes of 120 make an awning 3000 wide, with a mint one in the middle.
    for (int i = -StripesToASide; i <= StripesToASide; ++i) {
        const bool isMint = i % 2 == 0;
        AddPanel(awning, Place::At({0.5f, 0}, {Width * float(i), 0}, {Width, AwningHeight + 200}),
                 {.top = isMint ? Theme::MintDark : Theme::MintLight,
                  .bottom = isMint ? engine::Color::Hex(0x86d3cb) : Theme::MintLight,
                  .radius = 58,
                  .edge = 7,
                  .edgeColor = Theme::EdgeShade});
    }
}

}  // namespace

void ShopView::Build() {
    AddPanel(GetNode(), Place::Fill(), {.top = Theme::MintLight, .bottom = Theme::MintDark, .radius = 0});
    GetNode().Add<engine::Touch>();
    // If this were wider, a tablet in landscape would show a piece of each carousel's next offer.
    constexpr float Width = OfferCell.x * 1.5f;
    // Fixed to the bottom and 156 shorter than the screen, so the list ends 20 above the awning's
    // lower edge and leaves no gap there.
    _list = AddList(GetNode(), {{0.5f, 0}, {0.5f, 1}, {0.5f, 0}, {0, 0}, {Width, 20 - AwningHeight}}, Gap);
    AddAwning(GetNode());
    AddIconButton(GetNode(), Place::At({1, 1}, {-38, -42}, {104, 104}), Theme::Coral, "cross",
                  [this] { HidePopUp(); });
    popUpAnimatorShow.Add(frame::CanvasGroupAnimation(GetNode(), 0, 1, 0.18f));
    popUpAnimatorHide.Add(frame::CanvasGroupAnimation(GetNode(), 1, 0, 0.16f));

    auto& iap = Service<IIAPService>();
    Keep(iap.ONUpdateData.Subscribe([this] {
        // A closed shop needs no update, since ShowPopUp builds everything anew.
        if (IsOpen()) Show();
    }));
    Keep(iap.ONPurchaseComplete.Subscribe([this](const Payouts& payouts) {
        auto& rewards = RewardsPopUp();
        // A chest over the shop shows by itself how it was doubled.
        if (IsOpen() && !rewards.IsChestOver(*this)) rewards.Show(true, payouts);
    }));
}

void ShopView::ShowPopUp() {
    // The cells are made before the pop-up appears. A refresh calls Show directly, so it does not
    // count as another visit in the analytics.
    Show();
    PopUp::ShowPopUp();
    services::Analytics().SendShopEntered();
}

void ShopView::PopUpClose() {
    _list->Content().DestroyChildren();
    PopUp::PopUpClose();
}

// --- What is on sale ---

void ShopView::Show() {
    _list->Content().DestroyChildren();
    // The new content starts at the top. Without the stop below, a list still gliding from a swipe
    // would carry it away again.
    _list->Content().SetAnchoredPosition({0, 0});
    _list->StopMoving();
    // An empty piece that, with the gap after it, keeps the first section clear of the 20 that lie
    // behind the awning.
    _list->Content().AddChild("UnderAwning", Place::Center({}, {OfferCell.x, 12}));
    ShowOffers();
    ShowFreePacks();
    ShowPacks();
    ShowNoAdsOffers();
    ShowSubscription();
    // The sections are placed only once all of them are there.
    _list->Content().Get<engine::Layout>()->Rebuild();
}

Node& ShopView::AddSection(float height, std::string_view title) {
    // The height passed in is that of the cells alone. A title adds 84 to it, and without one 22
    // are kept free for the badges.
    const float head = title.empty() ? BadgeRoom : TitleHeight + BadgeRoom;
    Node& section = _list->Content().AddChild("Section", Place::Center({}, {OfferCell.x, height + head}));
    if (!title.empty()) {
        engine::TextStyle style = Theme::Text(Theme::Large);
        style.align = engine::Align::Left;
        AddText(section, title, Place::At({0, 1}, {8, 0}, {OfferCell.x, TitleHeight}), style);
    }
    // Callers get this inner node, which stands at the bottom of the section, so positions in it
    // need not allow for the title.
    return section.AddChild("Cells", Place::At({0.5f, 0}, {0, 0}, {OfferCell.x, height}));
}

template <class Cell, class Things>
void ShopView::AddGrid(std::string_view title, const Things& things, Vec2 cell, Cell addCell) {
    if (things.empty()) return;
    // One gap is added on both sides because the last cell of a row needs none: packs give 1032 /
    // 344 = 3 columns, free packs 1032 / 516 = 2 and offers 1.
    const int columns = int((OfferCell.x + Gap) / (cell.x + Gap));
    // Rounds up, so 7 packs in 3 columns take 3 rows.
    const int rows = (int(things.size()) + columns - 1) / columns;
    // Shares the width left over among the spaces between columns: for packs (1008 - 960) / 2 =
    // 24, a step of 344. The max avoids a division by zero with a single column.
    const Vec2 step =
        cell + Vec2((OfferCell.x - cell.x * float(columns)) / float(std::max(1, columns - 1)), Gap);
    Node& section = AddSection(step.y * float(rows) - Gap, title);
    // Fills the rows from the left and from the top down, around the section's middle. A last row
    // that is not full stays on the left.
    for (int i = 0; i < int(things.size()); ++i)
        addCell(section,
                step * Vec2(float(i % columns) - float(columns - 1) / 2,
                            float(rows - 1) / 2 - float(i / columns)),
                things[size_t(i)]);
}

void ShopView::ShowOffers() {
    auto& iap = Service<IIAPService>();
    // All offers of a carousel are laid on the same spot, and the switcher takes charge of them.
    // An empty list adds no section, so no gap appears.
    auto carousel = [this](const auto& offers, Vec2 size, auto addCell) {
        if (offers.empty()) return;
        Node& section = AddSection(size.y);
        auto& switcher = section.Add<OfferSwitcher>();
        for (const auto& offer : offers) switcher.AddOffer(addCell(section, Vec2(0), offer));
        switcher.AddButtons();
    };
    // Both kinds of event offers share one carousel, the special ones first.
    std::vector<std::shared_ptr<IAPOfferData>> events;
    for (const auto& offer : iap.GetActiveOffers<IAPEventSpecialOfferData>()) events.push_back(offer);
    for (const auto& offer : iap.GetActiveOffers<IAPEventOfferData>()) events.push_back(offer);
    carousel(events, OfferCell, AddOfferCell);
    carousel(iap.GetActiveOffers<IAPOfferData>(), OfferCell, AddOfferCell);
    carousel(iap.GetActiveOffers<IAPMultiOfferData>(), MultiOfferCell, AddMultiOfferCell);
}

void ShopView::ShowFreePacks() {
    struct FreePack {
        std::shared_ptr<IAPFreePackData> data;
        bool isRewarded;
    };
    std::vector<FreePack> packs;
    auto& iap = Service<IIAPService>();
    if (auto pack = iap.FreePackData()) packs.push_back({pack, false});
    // The pack for an ad is left out while the ad service has this reward switched off.
    if (auto pack = iap.RewardedPackData();
        pack && Service<services::IAdService>().IsRewardOn(services::AdRewardPlacement::gem_pack_rewarded))
        packs.push_back({pack, true});
    AddGrid("", packs, FreePackCell, [](Node& parent, Vec2 position, const FreePack& pack) {
        parent.AddChild("FreeGemPack", Place::Center(position, FreePackCell))
            .Add<FreeGemPack>(pack.data, pack.isRewarded);
    });
}

void ShopView::ShowPacks() {
    auto& iap = Service<IIAPService>();
    // Packs are shown in the order of their ids.
    auto gems = iap.GetProducts();
    // Must come before the sorting, which reads the id of each pack and would fail on a null one.
    std::erase_if(gems, [](const auto& pack) { return !pack || pack->Id < 1 || pack->Id > PackCells; });
    std::ranges::stable_sort(gems, {}, [](const auto& pack) { return pack->Id; });
    AddGrid("Gems", gems, PackCell, AddPackCell);
    AddGrid("Energy", iap.GetEnergyPacks(), PackCell, AddPackCell);
}

void ShopView::ShowNoAdsOffers() {
    auto& iap = Service<IIAPService>();
    AddGrid("Special", iap.GetActiveOffers<IAPDoubleGameModeOfferData>(), OfferCell, AddOfferCell);
    const auto timed = iap.GetActiveOffers<IAPNewNoAdsOfferData>();
    const auto forEver = iap.GetActiveOffers<IAPInfinityNoAdsOfferData>();
    const size_t count = timed.size() + forEver.size();
    if (count == 0) return;
    // Room for the dots is added only if there is something to swipe to. The cells hang from the
    // top, so it lies beneath them.
    Node& section = AddSection(OfferCell.y + (count > 1 ? DotsRoom : 0), "No ads");
    Node& swipe = section.AddChild("Swipe", Place::At({0.5f, 1}, {0, 0}, OfferCell));
    Node& strip = swipe.AddChild("Offers", Place::Center({0, 0}, OfferCell));
    std::vector<Vec2> anchors;
    auto nextPlace = [&anchors] {
        // Offers stand 1512 apart, as wide as the list, so the neighbors are out of sight. To show
        // the second one at 1512, the strip has to move to -1512, hence the opposite sign of the
        // anchor.
        const float x = OfferCell.x * 1.5f * float(anchors.size());
        anchors.push_back({-x, 0});
        return Vec2(x, 0);
    };
    for (const auto& offer : timed) AddNoAdsCell(strip, nextPlace(), offer);
    for (const auto& offer : forEver) AddOfferCell(strip, nextPlace(), offer);
    // Comes last, because the anchors are complete only after every offer has taken its place.
    swipe.Add<SwipePanel>(strip).UpdateBounds(anchors);
}

void ShopView::ShowSubscription() {
    const auto& catalogue = Service<IIAPService>().Catalogue();
    if (!Service<services::IAdService>().IsShowNoAdsView() || services::AdsConstants::IsNoAdsInfinity) return;
    // Looked up in the catalogue, as this offer is never among the active ones. The section is
    // made only on a match, so without the offer no empty "Club" title appears.
    for (const auto& offer : catalogue->NewNoAdsOffers)
        if (offer && offer->Id == SubscriptionOfferId)
            AddSubscriptionOffer(AddSection(OfferCell.y, "Club"), {0, 0}, offer);
}

}  // namespace economy
