/*
 * Builds the windows that tell a player about a live event, and dims interface parts while a
 * darkener is enabled. Build lays out the fixed parts of an event window once; a later ShowPopUp
 * stores the callbacks or rewards for this showing, dresses the window in the event's skin, and
 * only then shows it. The same window can thus serve different events, so what belongs to one
 * showing is replaced or taken out when used. The info window instead fades its pages in one after
 * another and treats an early close as a wish to skip the fading.
 */
#include "live/event_pop_ups.h"

#include <algorithm>

#include "economy/purchases/iap_service.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/rewards/reward_pictures.h"
#include "economy/shop/payout_view.h"
#include "engine/random.h"
#include "engine/tween.h"
#include "frame/math_utils.h"
#include "frame/popups/pop_up_service.h"
#include "ui/notice_pop_ups.h"
#include "ui/price.h"

namespace live {

using namespace engine;
using economy::PayoutViewType;
using frame::Service;
namespace Theme = ui::Theme;

// Returns the picture, not the masked node around it, so a caller can change the art while the
// rounded clipping stays.
Picture& AddGround(Node& parent, const Placement& placement, const Sprite& art, float radius) {
    Node& clip = parent.AddChild("Ground", placement);
    // First among the siblings, so that the ground is drawn behind what the parent already holds.
    clip.SetSiblingIndex(0);
    clip.Add<Mask>(radius);
    // The picture may be larger than the clip; the mask cuts off what sticks out.
    const Vec2 size = frame::MathUtils::CalculateRectForCoverAnotherRect(clip.Rect().Size(), art->pixels);
    Picture& picture = ui::AddPicture(clip, art, {}, size);
    picture.SetCatchesInput(false);
    return picture;
}

// Lays a pale sheet in the candy's light colour over the place and scatters eight faint copies of
// the sprite on it. Nothing here catches input, so taps reach what lies around.
void StrewGround(Node& place, const Theme::Candy& candy, std::string_view sprite) {
    PanelStyle paper = Theme::Window();
    paper.top = candy.light.WithAlpha(0.12f), paper.bottom = candy.light.WithAlpha(0.6f);
    paper.radius -= 9, paper.rim = paper.edge = 0;
    ui::AddPanel(place, Place::Fill(), paper).SetCatchesInput(false);
    const Vec2 half = place.Rect().Size() / 2.0f;
    // Beside the texts, which fill the middle.
    constexpr struct {
        // Fractions of half the place's size, measured from its centre. In a place of 800 by 1000,
        // the first picture sits at (-344, 330). The sizes don't scale with the place.
        Vec2 place;
        float size, turn;
    } strewn[] = {{{-0.86f, 0.66f}, 96, 14},  {{0.86f, 0.5f}, 100, -20}, {{-0.87f, 0.1f}, 94, -12},
                  {{0.87f, -0.1f}, 90, 24},   {{-0.89f, -0.4f}, 80, 30}, {{0.89f, -0.34f}, 76, -8},
                  {{-0.78f, -0.86f}, 120, 8}, {{0.82f, -0.8f}, 110, -30}};
    for (const auto& one : strewn) {
        auto& picture = ui::AddPicture(place, sprite, half * one.place, Vec2(one.size));
        picture.SetCatchesInput(false);
        picture.GetNode().SetRotation(one.turn);
        picture.GetNode().SetAlpha(0.35f);
    }
}

// Must run in Build before the first Dress, which fills the background and picture nodes made
// here. The blank title is a placeholder that Dress replaces.
void EventPopUp::EventWindow(Vec2 size, Vec2 picturePosition, float pictureSize) {
    Window(" ", Theme::Purple, size);
    _background = Sheet().AddChild("Background", Place::Fill(9, 9, 9, 9));
    _background->SetSiblingIndex(0);
    Node& rays = ui::AddPanel(Sheet(), Place::Center(picturePosition, Vec2(pictureSize * 1.1f)),
                              {.top = Theme::Yellow.light.WithAlpha(0.35f),
                               .bottom = Theme::Yellow.light.WithAlpha(0.1f),
                               .radius = 999})
                     .GetNode();
    rays.Add<ui::IdleMotion>(ui::Breathe(1.05f, 1.6f));
    _picture = Sheet().AddChild("EventPicture", Place::Center(picturePosition, Vec2(pictureSize)));
    _picture->Add<ui::IdleMotion>(ui::Bob(10));
}

// Clears the art of the previous event first, as the window is reused. The skin's own Picture
// function takes precedence; the Sprite is used only without one.
void EventPopUp::Dress(const EventSkin& skin) {
    SetTitle(skin.Title, skin.Candy);
    _background->DestroyChildren();
    if (skin.Background) skin.Background(_background->AddChild("Art", Place::Fill()));
    _picture->DestroyChildren();
    // A picture that comes late finds its place gone when the window shows another event.
    if (skin.Picture)
        return skin.Picture(_picture->AddChild("Art", Place::Center({0, 0}, _picture->Size())));
    ui::AddPicture(*_picture, economy::AsSticker(Sprites::Get(skin.Sprite)), {0, 0}, _picture->Size());
}

// Lays the payouts out in a smaller room and then scales the node up by the same factor, so they
// still fill the given room. A room of 780 by 360 is laid out as about 578 by 267 and enlarged
// 1.35 times. The node of the previous showing is destroyed first, or both sets would overlap.
void EventPopUp::ShowPayouts(Vec2 position, Vec2 room, const Payouts& payouts) {
    if (_payouts) _payouts->Destroy();
    constexpr float Largest = 1.35f;
    _payouts = Sheet().AddChild("Payouts", Place::Center(position, room / Largest));
    _payouts->SetScale(Largest);
    economy::AddPayouts(*_payouts, {0, 0}, room / Largest, payouts, PayoutViewType::Square);
}

void EventComingSoonPopUp::Build() {
    EventWindow({900, 1000}, {0, 130}, 440);
    Text("Coming soon!", {0, -170}, Theme::Title);
    Node& pill = ui::AddPanel(Sheet(), Place::Center({0, -270}, {340, 84}), Theme::Pill()).GetNode();
    ui::AddPicture(pill, "clock", {-112, 4}, Vec2(56));
    _time = ui::AddText(pill, "", Place::Fill(90, 6, 24, 0), Theme::Text(Theme::Body));
    Row(-400, {{Theme::Green, "OK", [this] { HidePopUp(); }}});
}

void EventComingSoonPopUp::ShowPopUp(const EventSkin& skin) {
    SetPolicy(skin.Policies.ComingSoon);
    Dress(skin);
    ShowPopUp();
}

void EventStartedPopUp::Build() {
    EventWindow({900, 1100}, {0, 190}, 440);
    Node& pill = ui::AddPanel(Sheet(), Place::Center({0, -92}, {340, 84}), Theme::Pill()).GetNode();
    ui::AddPicture(pill, "clock", {-112, 4}, Vec2(56));
    _time = ui::AddText(pill, "", Place::Fill(90, 6, 24, 0), Theme::Text(Theme::Body));
    _description = Text("", {0, -235}, Theme::Body, {680, 150});
    // Only this button confirms. Closing the window in another way leaves the flag false, and the
    // callback is dropped unused.
    Row(-420, {{Theme::Green, "Play", [this] {
                    _isConfirmed = true;
                    HidePopUp();
                }}});
}

void EventStartedPopUp::ShowPopUp(const EventSkin& skin, std::function<void()> confirmed,
                                  bool haveUncollectedRewards) {
    _isConfirmed = false;
    _confirmCallback = std::move(confirmed);
    SetPolicy(skin.Policies.Started);
    Dress(skin);
    const auto& texts = haveUncollectedRewards ? skin.GetYourRewardsTexts : skin.StartedTexts;
    // The skin may have no texts, and there would be nothing to pick from.
    _description->SetText(texts.empty() ? "" : Random::Shared().Pick(texts));
    ShowPopUp();
}

void EventStartedPopUp::PopUpClose() {
    EventPopUp::PopUpClose();
    // Both members are cleared before the call, so the callback runs at most once and may itself
    // show this window again without its new state being wiped afterwards.
    auto confirmed = std::exchange(_confirmCallback, nullptr);
    if (std::exchange(_isConfirmed, false) && confirmed) confirmed();
}

void EventYourRewardsPopUp::Build() {
    EventWindow({900, 1160}, {0, 300}, 340);
    // Leaves Collect as the way on, since it is what grants the rewards.
    RemoveCloseButton();
    Text("Your rewards", {0, 80}, Theme::Title);
    Row(-450, {{Theme::Green, "Collect", [this] { Collect(); }}});
}

void EventYourRewardsPopUp::ShowPopUp(const EventSkin& skin, const Payouts& payouts,
                                      std::function<void()> collected) {
    // A copy, because Collect needs the rewards after this call has returned.
    _rewards = payouts;
    _collected = std::move(collected);
    SetPolicy(skin.Policies.YourRewards);
    Dress(skin);
    ShowPayouts({0, -160}, {780, 360}, payouts);
    ShowPopUp();
}

void EventYourRewardsPopUp::Collect() {
    // Taking the callback out makes a second tap do nothing, so the rewards can't be granted
    // twice.
    auto collected = std::exchange(_collected, nullptr);
    if (!collected) return;
    // The rewards are granted before they fly, so that closing the game now doesn't cost them.
    collected();
    economy::RewardsPopUp().Show(false, _rewards);
    HidePopUp();
}

void EventLastChancePopUp::Build() {
    EventWindow({900, 1260}, {0, 370}, 300);
    Text("Last chance!", {0, 170}, Theme::Title);
    Text("Buy the pass and get all these rewards", {0, 96}, Theme::Small, {800, 60});
    _sale = GetNode().Add<economy::Sale>(*this);
    // The button is made once, but reads the product and the actions at the tap, so it sells
    // whatever the latest ShowPopUp set.
    auto& button = Button(
        {Theme::Green, "", [this] { _sale->Buy(_productId, _actions.PurchasedFast, _actions.Purchased); }},
        {0, -500}, {460, 150});
    _price = ui::Priced(button).GetNode().GetInChildren<Label>();
}

void EventLastChancePopUp::ShowPopUp(const EventSkin& skin, const Payouts& payouts,
                                     const std::string& productId, Actions actions) {
    _productId = productId;
    // Has to come before the sale begins, which takes its IsOnSale from the stored actions.
    _actions = std::move(actions);
    _sale->Begin(_actions.IsOnSale);
    _price->SetText(Service<economy::IIAPService>().GetPriceText(productId));
    Dress(skin);
    ShowPayouts({0, -170}, {780, 400}, payouts);
    ShowPopUp();
}

// Closing asks first: the window stays open unless the player is sure. The cancel action is copied
// into the question, so the answer runs the action of the offer it was asked about. It is called
// without a check, so callers must provide one.
void EventLastChancePopUp::Close() {
    Service<frame::IPopUpService>().GetPopUp<ui::AreYouSurePopUp>().ShowWarning(
        NoMoreRewardsQuestion, [this, cancelled = _actions.Cancelled](bool isSure) {
            if (!isSure) return;
            HidePopUp();
            cancelled();
        });
}

// Stacks one card per page from top to bottom around the middle, with the button below. With three
// pages the cards take 3 * 324 - 24 = 948, the window is 1368 high, the card centres lie at 344,
// 20 and -304, and the button at -574.
std::vector<Ref<Picture>> FadeOutInfoPopUp::Pages(std::string_view title, const Theme::Candy& candy,
                                                  const std::vector<Page>& pages, std::string_view button) {
    constexpr float Height = 300, Gap = 24;
    const float all = float(pages.size()) * (Height + Gap) - Gap;
    Window(title, candy, {920, all + 420});
    float y = all / 2 + 20;
    bool isLeft = true;
    std::vector<Ref<engine::Picture>> pictures;
    for (const Page& page : pages) {
        Node& card = Card({0, y - Height / 2}, {800, Height});
        // Flips the layout from card to card: the first has its picture at -250 and its text at
        // 130, the second the reverse.
        const float side = isLeft ? 1 : -1;
        pictures.push_back(
            ui::AddPicture(card, economy::AsSticker(Sprites::Get(page.Sprite)), {-250 * side, 4}, Vec2(230)));
        ui::AddText(card, page.Text, Place::Center({130 * side, 4}, {480, Height - 40}),
                    Theme::Text(Theme::Body));
        AddPage(card);
        y -= Height + Gap;
        isLeft = !isLeft;
    }
    SetOkButton(
        Button({Theme::Green, std::string(button), [this] { HidePopUp(); }}, {0, -all / 2 - 100}, {420, 138})
            .GetNode());
    return pictures;
}

void FadeOutInfoPopUp::ShowPopUp() {
    // A sequence left from an earlier showing would go on changing the alphas that are reset
    // below.
    _sequence.Kill();
    for (const auto& page : _pages) page->SetAlpha(0);
    _ok->SetActive(false);
    _ok->SetAlpha(0);
    WindowPopUp::ShowPopUp();
    Sequence sequence;
    // Pages appear strictly in turn. Two pages take two fades and two delays, then comes the wait
    // before the button and its own fade, all stretched by the duration multiplier.
    for (const auto& page : _pages) {
        sequence.Append(FadeTo(page, 1, _fadeDuration * _durationMultiplier));
        sequence.AppendInterval(_delay * _durationMultiplier);
    }
    sequence.AppendInterval(_delayBeforeTapToPlay * _durationMultiplier);
    // The button is inactive until now, as a transparent one could still be tapped. The callback
    // holds its own reference and checks it, since the button may be gone by then.
    sequence.AppendCallback([ok = _ok] {
        if (ok) ok->SetActive(true);
    });
    sequence.Append(FadeTo(_ok, 1, _fadeDuration * _durationMultiplier));
    _sequence = sequence.Link(GetNode()).Play();
}

void FadeOutInfoPopUp::ShowPopUp(std::function<void()> onClose) {
    SetOnClose(std::move(onClose));
    ShowPopUp();
}

void FadeOutInfoPopUp::HidePopUp() {
    // While the sequence plays, a close only jumps to its end, and the next one really closes.
    // That includes a tap on the button during its own fade.
    if (_sequence.IsPlaying()) return _sequence.Complete();
    WindowPopUp::HidePopUp();
}

void FadeOutInfoPopUp::PopUpClose() {
    WindowPopUp::PopUpClose();
    // Taken out before the call, so it runs once and may set a new one for the next showing.
    if (auto closed = std::exchange(_onClose, nullptr)) closed();
}

void UIDarkener::OnEnabled() {
    std::vector<Visual*> found;
    _graphicsParent->CollectInChildren(found);
    for (Visual* visual : found) {
        if (!visual->GetNode().IsActive() || std::count(_excluded.begin(), _excluded.end(), visual)) continue;
        const Color color = visual->GetColor();
        _colors.emplace_back(visual, color);
        visual->SetColor({color.r * _darkenTint.r, color.g * _darkenTint.g, color.b * _darkenTint.b,
                          color.a * _darkenTint.a});
    }
}

void UIDarkener::OnDisabled() {
    // Emptying the list lets the next enabling record afresh. Visuals destroyed in the meantime
    // are skipped; the others get back exactly the recorded colour, as dividing by the tint would
    // fail at zero.
    for (const auto& [visual, color] : std::exchange(_colors, {}))
        if (visual) visual->SetColor(color);
}

}  // namespace live
