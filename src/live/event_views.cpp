#include "live/event_views.h"

#include <algorithm>

#include "economy/rewards/currency_pop_up.h"
#include "economy/rewards/reward_pictures.h"
#include "frame/app_events.h"
#include "frame/game_states.h"
#include "frame/popups/pop_up_service.h"
#include "frame/remote_time.h"
#include "frame/time_utils.h"
#include "live/event_kind.h"
#include "live/event_pop_ups.h"
#include "live/event_presenter.h"
#include "live/icon_slots.h"
#include "ui/hints/universal_hint_service.h"
#include "ui/icon_tile.h"
#include "ui/turns.h"

namespace live {

using namespace engine;
namespace Theme = ui::Theme;
using frame::TimeUtils::DisplayTimeWithSymbols;

namespace {

/// The coral dot in the upper right corner.
Node& AddNotification(Node& parent, Vec2 inset = {0, 0}) {
    Node& badge =
        ui::AddPanel(parent, Place::At({1, 1}, Vec2(10, 10) - inset, {46, 46}), Theme::Badge(Theme::Coral))
            .GetNode();
    ui::AddText(badge, "!", Place::Fill(0, 2), Theme::OnCandy(Theme::Tiny));
    return badge;
}

}  // namespace

void EventView::Initialize(std::shared_ptr<UniqueEventWrapper> event) {
    _event = std::move(event);
    _changeStateTimer.OnTick.SubscribeForever([this] { UpdateTimeText(); });
    _changeStateTimer.OnEnd.SubscribeForever([this] { EndState(); });
    Build();
    GetNode().SetActive(true);
}

void EventView::OnEnabled() {
    if (!_event) return;
    _unPause = frame::AppEvents::OnUnPause().Subscribe([this] {
        const bool isOver = _changeStateTimer.TimerStarted() && _changeStateTimer.CurrentTime() <= 0;
        isOver ? EndState() : UpdateView();
    });
    UpdateView();
}

void EventView::OnDisabled() {
    _changeStateTimer.Break();
    _unPause.Disconnect();
}

void EventView::EndState() {
    // A listener may destroy this view.
    const Ref<EventView> self = this;
    TimeEnd.Raise();
    if (self) UpdateView();
}

MiniEventUIState EventView::CalculateCurrentUIState() const {
    const UniqueEventState state = _event->State();
    if (state == UniqueEventState::NotAvailable) return MiniEventUIState::None;
    if (AsPreview(*_event)) return MiniEventUIState::Preview;
    if (state == UniqueEventState::Announcement) return MiniEventUIState::Announcement;
    if (state == UniqueEventState::Available) return MiniEventUIState::Available;
    return _event->IsHasReward() ? MiniEventUIState::EndHasRewards : MiniEventUIState::EndNoRewards;
}

void EventView::UpdateView() {
    if (!IsRunning()) return;
    _shownState = CalculateCurrentUIState();
    if (_shownState == MiniEventUIState::None) return Hide();
    for (const auto& [states, part] : _parts)
        if (part) part->SetActive(int(states) & int(_shownState));
    if (_notification) _notification->SetActive(_event->CalculateIsNotificationActive());
    const TimeSave now = frame::TimeUtils::NowTime();
    _changeStateTimer.Start(now, now.AddSeconds(std::max(0.0, _event->CalculateSecondsUntilChangeState())));
}

void EventView::Hide() {
    GetNode().SetActive(false);
    OnBeenDestroyed.Raise();
}

void EventView::Interact() {
    if (const auto* preview = AsPreview(*_event)) {
        if (auto* hints = ui::UniversalHints()) hints->ShowBigHint(preview->PreviewHintText());
        return;
    }
    ui::EndArrival();
    _event->SetSeen();
    // The player may have levelled up since this view was built: join now.
    if (_event->TrySetStarted()) UpdateView();
    TryInteract();
}

std::string EventView::GetTimerText(double secondsLeft) const {
    if (_event->State() != UniqueEventState::Ending) return DisplayTimeWithSymbols(secondsLeft);
    // A view with rewards tells of them itself.
    return _shownState == MiniEventUIState::EndNoRewards ? "Ended" : "";
}

void EventView::UpdateTimeText() {
    const std::string text = AsPreview(*_event) ? "LEVEL " + std::to_string(_event->AccessibilityLevel())
                                                : GetTimerText(_changeStateTimer.CurrentTime());
    for (const auto& label : _timerTexts)
        if (label) label->SetText(text);
    TimeChanged.Raise(_changeStateTimer.CurrentTime());
}

Node& EventView::ShowIn(MiniEventUIState states, Node& part) {
    _parts.emplace_back(states, part);
    return part;
}

void EventView::DarkenInPreview(Node& picture) {
    ShowIn(MiniEventUIState::Preview, GetNode().AddChild("PreviewShade")).Add<UIDarkener>(picture);
}

void EventView::SetGround(const Sprite& sprite, const Color& tint) {
    if (!sprite) return;
    if (_ground) _ground->Destroy();
    const PanelStyle& style = GetNode().Get<Panel>()->Style();
    const float rim = style.rim;
    auto& picture = AddGround(GetNode(), engine::Place::Fill(rim, rim, rim, rim), sprite, style.radius - rim);
    picture.SetColor(tint);
    _ground = picture.GetNode().Parent();
}

void EventView::MakeButton() {
    GetNode().Add<ui::ScaleButton>([this] { Interact(); });
}

void EventView::FlyHere(const economy::IAPPayout& payout, Vec2 from, Node& target,
                        std::function<void()> landed, Sprite icon, std::optional<Color> trail) {
    const Ref<EventView> self = this;
    const Ref<Node> goal = target;
    Node* spark = target.Find("Sparkles");
    if (!spark) {
        spark = &target.AddChild("Sparkles", engine::Place::Center({0, 0}, {0, 0}));
        spark->Add<Particles>(economy::Sparkles(500, 36)).SetCatchesInput(false);
    }
    auto welcome = [goal, sparkles = Ref(spark->Get<Particles>())] {
        if (!goal || !goal->IsActive()) return;
        KillTweens(goal.Get());
        goal->SetScale(1);
        PunchScale(goal, Vec2(0.18f), 0.25f, 4).Play();
        if (sparkles) sparkles->Burst(6);
    };
    auto end = [self, landed = std::move(landed)] {
        if (self && landed) landed();
    };
    economy::RewardsPopUp().Show(
        payout, from,
        // If the target is gone by then, the reward flies to where it was last.
        [goal, last = target.WorldPosition()]() mutable {
            if (goal) last = goal->WorldPosition();
            return last;
        },
        std::move(end), std::move(welcome), std::move(icon), trail);
}

void EventView::AddLevel(Vec2 position, float size) {
    Node& badge =
        ui::AddPanel(GetNode(), Place::Center(position, Vec2(size)), Theme::Badge(Theme::Purple)).GetNode();
    _level = ui::AddText(badge, "", Place::Fill(4, 4, 4, 0), Theme::OnCandy(size * 0.6f));
}

void BaseUniqueEventView::Tile(const Theme::Candy& candy, std::string_view icon) {
    auto [picture, time] = ui::AddIconTile(GetNode(), candy, icon.empty() ? Sprite() : Sprites::Get(icon));
    _icon = picture;
    DarkenInPreview(picture.GetNode());
    AddTimerText(time);
    SetNotification(AddNotification(GetNode(), {14, 6}));
    MakeButton();
}

void BaseUniqueEventView::RaiseIcon() {
    _icon->GetNode().SetSize(Vec2(76));
    _icon->GetNode().SetAnchoredPosition({0, 36});
}

void BaseUniqueEventView::AddBar() {
    RaiseIcon();
    _bar = ui::AddProgressBar(GetNode(), Place::Center({0, -13}, {116, 34}), Theme::Green, Theme::Tiny);
}

void BaseUniqueEventView::SetProgress(float progress, std::string_view text) {
    _bar->SetProgress(progress);
    _bar->SetText(text);
}

std::string BaseUniqueEventView::GetTimerText(double secondsLeft) const {
    return Event().State() == UniqueEventState::Ending ? "completed" : DisplayTimeWithSymbols(secondsLeft);
}

void BaseMiniEventSection::Strip(std::string_view icon, bool hasBar) {
    Node& node = GetNode();
    PanelStyle ground = Theme::Pill();
    ground.radius = 56, ground.rim = 7, ground.edge = 8;
    ground.bottom = Color::Hex(0xf3ecfa);
    node.Add<Panel>(ground);
    _icon = ui::AddPicture(node, icon.empty() ? Sprite() : Sprites::Get(icon), {-98, 3}, Vec2(86));
    DarkenInPreview(_icon->GetNode());
    const auto top = Place::Center({50, 23}, {164, 42});
    if (hasBar) {
        _bar = ui::AddProgressBar(node, top, Theme::Green, Theme::Small);
    } else {
        _text = ui::AddText(node, "", Place::Center({50, 23}, {180, 42}), Theme::Text(Theme::Body));
    }
    _time = ui::AddText(node, "", Place::Center({50, -22}, {164, 40}),
                        Theme::Text(Theme::Small, Color::Hex(0x7a5a94)));
    AddTimerText(*_time);
    SetNotification(AddNotification(node));
    MakeButton();
}

ui::MultiTextWithStructure& BaseMiniEventSection::AddTitle(std::string_view title, const Theme::Candy& candy,
                                                           const ui::MultiTextStructure& structure,
                                                           float pictures) {
    constexpr std::string_view Article = "The ";
    if (title.starts_with(Article)) title.remove_prefix(Article.size());
    Node& node = GetNode();
    PanelStyle ground = node.Get<Panel>()->Style();
    ground.bottom = Lerp(White, candy.light, 0.55f);
    node.Get<Panel>()->SetStyle(ground);

    // On a phone the name can only be read in full size, so the widget grows with it. At its right end stands
    // the notification, and at the left one the level of an event whose name has pictures.
    constexpr float Margin = 16, Notification = 40, Level = 50, Widest = 420;
    const TextStyle letters = Theme::Text(Theme::Small);
    const float beside = pictures > 0 ? Notification + Level : Notification;
    const float wanted = Label(title, letters).PreferredSize().x + 2 * Margin + pictures;
    const float width = std::clamp(wanted + beside, Size.x, Widest), grown = (width - Size.x) / 2;
    node.SetSize({width, Size.y});
    _icon->GetNode().SetAnchoredPosition({-98 - grown, -12});
    _icon->GetNode().SetSize(Vec2(76));
    Node& progress = _bar ? _bar->GetNode() : _text->GetNode();
    progress.SetAnchoredPosition({50, 4});
    progress.SetSize(progress.Size() + Vec2(2 * grown, 0));
    _time->GetNode().SetAnchoredPosition({50, -33});

    PanelStyle plate = Theme::Pill();
    plate.top = White, plate.bottom = Lerp(White, candy.light, 0.35f);
    plate.rim = 4, plate.rimColor = candy.deep, plate.edge = 3;
    const float plateWidth = std::clamp(wanted, 194.0f, width - beside);
    Node& name =
        ui::AddPanel(node, Place::Center({130 + grown - plateWidth / 2, 50}, {plateWidth, 50}), plate)
            .GetNode();
    auto& text = ui::AddMultiText(name, Place::Fill(Margin, 2, Margin, 0), {letters});
    text.SetText(title);
    text.Initialize(structure);
    BringNotificationToTop();
    return text;
}

void BaseMiniEventSection::SetProgress(float progress, std::string_view text) {
    if (_text) return _text->SetText(text);
    _bar->SetProgress(progress);
    _bar->SetText(text);
}

void EventSection::Card(std::string_view title, const Theme::Candy& candy, std::string_view icon,
                        bool hasBar) {
    Node& node = GetNode();
    node.Add<Panel>(PanelStyle{});
    Node& light =
        ui::AddPanel(node, Place::Center({-304, 2}, {274, 274}),
                     {.top = White.WithAlpha(0.28f), .bottom = White.WithAlpha(0.12f), .radius = 999})
            .GetNode();
    _icon = ui::AddPicture(light, icon.empty() ? Sprite() : economy::AsSticker(Sprites::Get(icon)), {0, 0},
                           Vec2(232));
    DarkenInPreview(_icon->GetNode());
    TextStyle style = Theme::OnCandy(Theme::Title, candy);
    style.align = Align::Left;
    _title = ui::AddText(node, title, Place::Center({144, 92}, {580, 90}));
    SetColors(candy, style);
    const auto middle = Place::Center({144, -4}, {580, 62});
    if (hasBar) {
        _bar = ui::AddProgressBar(node, middle, Theme::Green, Theme::Small);
        ShowIn(MiniEventUIState::Announcement | MiniEventUIState::Available | MiniEventUIState::Ending,
               _bar->GetNode());
    } else {
        style.size = Theme::Body;
        _text = ui::AddText(node, "", middle, style);
    }
    _time = AddTime({-21, -94}, 250);
    AddTimerText(*_time);
    if (const auto* preview = AsPreview(Event())) {
        Node& plate = ui::AddPanel(node, Place::Center({144, -50}, {580, 92}), Theme::Pill()).GetNode();
        ui::AddPicture(plate, "lock", {-242, 4}, Vec2(56));
        ui::AddText(plate, preview->PreviewHintText(), Place::Fill(84, 6, 28, 0), Theme::Text(Theme::Small));
        ShowIn(MiniEventUIState::Preview, plate);
    }
    SetNotification(AddNotification(node));
    node.Add<ui::ScaleButton>([this] {
        const bool isToCome = Event().State() == UniqueEventState::Announcement && !AsPreview(Event());
        isToCome ? TellWhenItOpens(Event()) : Interact();
    });
}

void EventSection::SetColors(const Theme::Candy& candy, TextStyle title) {
    PanelStyle ground = Theme::Ribbon(candy);
    ground.radius = 56;
    GetNode().Get<Panel>()->SetStyle(ground);
    title.align = Align::Left;
    _title->SetStyle(title);
}

Label& EventSection::AddTime(Vec2 position, float width) {
    Node& plate = ui::AddPanel(GetNode(), Place::Center(position, {width, 66}), Theme::Pill()).GetNode();
    TextStyle style = Theme::Text(Theme::Small);
    style.wrap = false;
    return ui::AddText(plate, "", Place::Fill(16, 5, 16, 0), style);
}

std::string EventSection::GetTimerText(double secondsLeft) const {
    return Event().State() == UniqueEventState::Ending ? "" : DisplayTimeWithSymbols(secondsLeft);
}

void EventSection::UpdateTimeText() {
    EventView::UpdateTimeText();
    _time->GetNode().Parent()->SetActive(ShownState() != MiniEventUIState::Preview && !_time->Text().empty());
}

void EventSection::GoToMainBoard() const {
    IconSlotService::OpenOnNextBoard(Event().Id());
    frame::GameStateMachine::Instance().Enter(frame::StateName::core);
}

void EventSection::SetProgress(float progress, std::string_view text) {
    if (_text) return _text->SetText(text);
    _bar->SetProgress(progress);
    _bar->SetText(text);
}

namespace {

using Maker = EventView& (*)(Node&);
struct Form {
    Maker make = nullptr;
    Vec2 size{0};
};

Form FormAt(const UniqueEventWrapper& event, EventPlace place) {
    const auto kind = EventKinds().find(event.UniqueEventType());
    if (kind == EventKinds().end()) return {};
    switch (place) {
        case EventPlace::Icon:
            return {kind->second.Icon, ui::IconTile::Size};
        case EventPlace::Card:
            return {kind->second.Card, EventSection::Size};
        default:
            return {kind->second.Widget, BaseMiniEventSection::Size};
    }
}

}  // namespace

const PreviewableUniqueEventWrapper* AsPreview(const UniqueEventWrapper& event) {
    const auto* preview = dynamic_cast<const PreviewableUniqueEventWrapper*>(&event);
    return preview && preview->IsPreviewActive() ? preview : nullptr;
}

bool IsEventSeen(const UniqueEventWrapper& event, EventPlace place) {
    return FormAt(event, place).make && frame::IsTimeTrusted() &&
           event.State() != UniqueEventState::NotAvailable && event.IsCanCreateView();
}

EventView* TryCreateEventView(const std::shared_ptr<UniqueEventWrapper>& event, EventPlace place,
                              Node& parent) {
    Ref<Node> node;
    try {
        if (!IsEventSeen(*event, place)) return nullptr;
        event->TrySetStarted();
        if (!event->HasContents()) return nullptr;
        const Form form = FormAt(*event, place);
        node = parent.AddChild(event->Id(), engine::Place::Center({0, 0}, form.size), false);
        EventView& view = form.make(*node);
        view.Initialize(event);
        return &view;
    } catch (const std::exception& error) {
        log::Error("ERROR CREATE VIEW {} + {}", event->UniqueId(), error.what());
        if (node) node->SetActive(false);
        return nullptr;
    }
}

}  // namespace live
