#include "events/progress_road/progress_road_view.h"

#include <fmt/format.h>

#include <algorithm>

#include "economy/rewards/reward_pictures.h"
#include "economy/rewards_service.h"
#include "economy/shop/daily_tasks_pinata_message.h"
#include "engine/view.h"
#include "events/progress_road/progress_road_cells.h"
#include "events/progress_road/progress_road_event.h"
#include "events/progress_road/road_picture.h"
#include "frame/popups/pop_up_service.h"
#include "frame/time_utils.h"
#include "profile/player_profile_views.h"
#include "ui/idle.h"

namespace events {

using namespace engine;
using frame::TimeUtils::NowTime;
namespace Theme = ui::Theme;
namespace Positioner = ProgressRoadCellPositioner;

namespace {

constexpr float RoomWidth = 1080;
constexpr Vec2 RewardPlace{-190, 550};

/// The height of the books' area and the place of its floor. Few books stand further apart than many. All
/// keep clear of the button below, and only the right ones, beside the prize, reach the top.
struct Room {
    explicit Room(const std::vector<Vec2>& places) {
        constexpr float Lowest = -560, BelowPrize = 210, BesidePrize = 330, PrizeEnd = 0.6f;
        if (places.empty()) return;
        auto ceiling = [](Vec2 place) { return place.x < PrizeEnd ? BelowPrize : BesidePrize; };
        const float first = std::ranges::min(places, {}, &Vec2::y).y;
        for (const Vec2& place : places)
            if (place.y > first) height = std::min(height, (ceiling(place) - Lowest) / (place.y - first));
        float left = BesidePrize - Lowest;
        for (const Vec2& place : places)
            left = std::min(left, ceiling(place) - Lowest - height * (place.y - first));
        floor = Lowest - height * first + left / 2;
    }
    float height = 1160, floor = 0;
};

/// Makes the cells so small that no book covers the name below another.
float CellScale(const std::vector<Vec2>& places) {
    constexpr float Gap = 44;
    float scale = Positioner::GetCellScale(int(places.size()));
    for (const Vec2& lower : places)
        for (const Vec2& upper : places)
            if (upper.y > lower.y && std::abs(upper.x - lower.x) < ProgressRoadCellView::Size.x * scale)
                scale = std::min(scale, (upper.y - lower.y) / (ProgressRoadCellView::Size.y + Gap));
    return scale;
}

/// Makes the road so narrow that its turns don't touch.
float RoadWidth(const std::vector<Vec2>& places) {
    constexpr float Widest = 92, Narrowest = 44;
    float width = Widest;
    for (size_t i = 1; i < places.size(); ++i)
        if (const float rise = places[i].y - places[i - 1].y; rise > 1) width = std::min(width, rise * 0.75f);
    return std::max(width, Narrowest);
}

constexpr float DelayBeforeStartAnimation = 0.5f, DelayBetweenCellStarts = 0.2f, TravelDuration = 0.6f;

}  // namespace

void ProgressRoadView::Build() {
    Node& window = GetNode().AddChild("Window", Place::Fill());
    _window = window;
    window.Add<Panel>(PanelStyle{.top = Theme::MintLight, .bottom = Theme::MintDark, .radius = 0});
    window.Add<Touch>();

    // Everything is placed around the middle, so that it fits on every phone.
    Node& middle = window.AddChild("Middle", Place::Center({0, 0}, View::DesignSize));
    _road = middle.AddChild("Road", Place::Center({0, 0}, {0, 0})).Add<RoadPicture>();
    _container = middle.AddChild("Books", Place::Center({0, 0}, {RoomWidth, 0}));

    Node& reward = middle.AddChild("Reward", Place::Center(RewardPlace, {256, 230}));
    auto& glow = ui::AddPicture(reward, "glow", {0, 0}, {420, 420});
    glow.SetColor(Color::Hex(0xffe48a, 0.9f));
    glow.SetCatchesInput(false);
    glow.GetNode().Add<ui::IdleMotion>(ui::Breathe(1.15f));
    _rewardGlow = glow.GetNode();
    _reward = ui::AddPicture(reward, Sprite(), {0, 0}, {250, 230});
    _reward->SetKeepShape();
    TextStyle amount = Theme::OnCandy();
    amount.outline = amount.size * 0.14f;
    _rewardAmount = ui::AddText(reward, "", Place::Center({76, -66}, {160, 70}), amount);
    reward.Add<ui::ScaleButton>([this] { Claim(); });
    _progress = ui::AddProgressBar(middle, Place::Center(RewardPlace - Vec2(0, 138), {214, 62}), Theme::Green,
                                   Theme::Body);
    Node& traveller =
        ui::AddPanel(middle, Place::Center({0, 0}, {124, 124}), Theme::Badge({White, White})).GetNode();
    auto& player = frame::Service<profile::IPlayerInfoProvider>();
    _face = profile::PlayerProfileVisualiser::Create(traveller, Place::Fill(8, 8, 8, 8));
    auto showFace = [this, &player] { _face->Initialize(player.Icon(), player.Background()); };
    Keep(player.Changed.Subscribe(showFace));
    showFace();
    _traveller = traveller;
    _message = economy::DailyTasksPinataMessage::Build(middle, RewardPlace + Vec2(60, -180));

    Node& top = middle.AddChild("Top", Place::At({0.5f, 1}, {0, 0}, {1080, 300}));
    Node& ribbon =
        ui::AddPanel(top, Place::Center({0, 28}, {736, 156}), Theme::Ribbon(Theme::Coral)).GetNode();
    _title = ui::AddText(ribbon, "", Place::Fill(36, 14, 36, 4), Theme::OnCandy(52));
    Node& stage =
        ui::AddPanel(top, Place::Center({-140, -72}, {228, 74}), Theme::Ribbon(Theme::Purple)).GetNode();
    _stage = ui::AddText(stage, "", Place::Fill(18, 6, 18, 0), Theme::OnCandy(Theme::Small));
    Node& time = ui::AddPanel(top, Place::Center({126, -72}, {254, 74}), Theme::Pill()).GetNode();
    ui::AddPicture(time, "clock", {-86, 2}, {50, 50});
    _timer = ui::AddText(time, "", Place::Fill(74, 4, 18, 0), Theme::Text(Theme::Small));
    Node& info = ui::AddPanel(top, Place::Center({-454, 58}, {100, 100}), Theme::SquareButton(Theme::Purple))
                     .GetNode();
    ui::AddText(info, "?", Place::Fill(0, 6), Theme::OnCandy(72));
    info.Add<ui::ScaleButton>(
        [] { frame::Service<frame::IPopUpService>().ShowPopUp<ProgressRoadInfoPopUp>(); });
    ui::AddIconButton(top, Place::Center({454, 58}, {100, 100}), Theme::Coral, "cross",
                      [this] { HidePopUp(); });

    const auto below = Place::Center({0, -828}, {640, 148});
    _playButton = ui::AddButton(middle, below, Theme::Green, "", [this] {
        const auto play = _onPlay;
        HidePopUp();
        if (play) play();
    });
    ui::AddText(_playButton->GetNode(), "Play", Place::Fill(20, 10, 20, 0), Theme::OnCandy(84));
    _claimButton = ui::AddButton(middle, below, Theme::Green, "", [this] { Claim(); });
    ui::AddText(_claimButton->GetNode(), "Collect", Place::Fill(20, 10, 20, 0), Theme::OnCandy(84));
    AnimateWindow(window);
}

// --- Opening and closing ---

void ProgressRoadView::Show(std::shared_ptr<ProgressRoadEventWrapper> event, std::function<void()> onPlay) {
    ReleaseContext();
    KillTweens(&_claimButton->GetNode());
    _claimButton->GetNode().SetAlpha(1);
    _event = std::move(event);
    _onPlay = std::move(onPlay);
    ShowPopUp();
    if (!UpdateTimer()) return;
    _watch = Run(Watch());
    const ProgressRoadModel* road = _event->Road();
    _renderedCompletedCount = road->CompletedCount();
    const bool isNew = int(_cells.size()) != road->CellCount() || _renderedStageStart != road->StageStart();
    RenderView(isNew && !_event->IsHasReward());
}

void ProgressRoadView::ReleaseContext() {
    _message->Close();
    _presentation.Stop();
    _watch.Stop();
    _event.reset();
    _onPlay = {};
}

void ProgressRoadView::HidePopUp() {
    ReleaseContext();
    PopUp::HidePopUp();
}

bool ProgressRoadView::UpdateTimer() {
    const auto end = _event->StageEndTime();
    const double left = end ? end->Date() - NowTime().Date() : 0;
    if (left <= 0 || !_event->Road()) {
        HidePopUp();
        return false;
    }
    _timer->SetText(frame::TimeUtils::DisplayTimeWithSymbols(left));
    return true;
}

Routine ProgressRoadView::Watch() {
    for (;;) {
        co_await RealSeconds(1);
        if (!UpdateTimer()) co_return;
        if (_event->Road()->CompletedCount() != _renderedCompletedCount) RefreshProgress();
    }
}

void ProgressRoadView::RefreshProgress() {
    const bool isNewStage = _renderedStageStart != _event->Road()->StageStart();
    if (isNewStage) _presentation.Stop();
    if (!_presentation.IsRunning()) RenderView(isNewStage);
}

// --- The stage ---

void ProgressRoadView::RenderView(bool animateCreation) {
    ProgressRoadModel& road = *_event->Road();
    const int completed = road.CompletedCount();
    const bool isNewStage = _renderedStageStart != road.StageStart();
    const bool tellsReward = completed == 0 && (isNewStage || _renderedCompletedCount > 0);
    if (isNewStage || int(_cells.size()) != road.CellCount()) CreateCells();
    _renderedStageStart = road.StageStart();
    _renderedCompletedCount = completed;

    std::vector<int> queue;
    int passed = 0, reached = road.CellCount();
    bool isNextFound = false;
    for (int i = 0; i < road.CellCount(); ++i) {
        const ProgressRoadCellData cell = road.GetCell(i);
        const bool isCompleted = cell.State == ProgressRoadCellState::Completed;
        const bool isShownComplete = isCompleted && road.IsPresentationAcknowledged(cell.StickerBookId);
        if (isCompleted && !isShownComplete) queue.push_back(i);
        passed += isShownComplete;
        if (!isShownComplete) reached = std::min(reached, i);
        const bool isNext = !isCompleted && !isNextFound;
        isNextFound |= isNext;
        auto& view = *_cells[size_t(i)];
        view.UpdateViewFast(cell, isShownComplete, isNext);
        if (animateCreation) view.ShowCreationAnimation(isShownComplete);
    }

    const economy::IAPPayout& reward = road.GetFinalReward();
    auto& rewards = economy::Rewards();
    _reward->SetSprite(economy::AsSticker(rewards.GetSprite(reward)));
    _rewardAmount->SetText(reward.Type == economy::IAPPayoutType::chest && reward.Amount <= 1
                               ? ""
                               : rewards.GetAmountText(reward));
    _stage->SetText(fmt::format("Stage {}/{}", road.StageNumber(), road.StageCount()));
    UpdateProgressTexts(passed);
    Travel(reached);
    UpdatePayoutVisibility();
    if (tellsReward && !_message->IsOpen()) TogglePinataMessage();

    if (queue.empty() && !animateCreation) return;
    if (!queue.empty()) _claimButton->GetNode().SetAlpha(0);
    _presentation = Run(Present(std::move(queue), passed, animateCreation));
}

void ProgressRoadView::CreateCells() {
    for (const auto& cell : _cells) cell->GetNode().Destroy();
    _cells.clear();
    const int count = _event->Road()->CellCount();
    for (int i = 0; i < count; ++i) {
        _cells.push_back(ProgressRoadCellView::Build(*_container));
        _cells.back()->GetNode().SetName(fmt::format("Cell_{}", i));
    }
    LayRoad();
}

void ProgressRoadView::LayRoad() {
    const auto normalized = Positioner::GetNormalizedPositions(int(_cells.size()));
    const Room room(normalized);
    _container->SetSize({RoomWidth, room.height});
    _container->SetAnchoredPosition({0, room.floor + room.height / 2});
    std::vector<Vec2> places;
    for (const Vec2& place : normalized) {
        const Vec2 position = (place - 0.5f) * _container->Size();
        _cells[places.size()]->GetNode().SetAnchoredPosition(position);
        places.push_back(_container->AnchoredPosition() + position);
    }
    const float scale = CellScale(places);
    for (const auto& cell : _cells) cell->GetNode().SetScale(scale);
    _traveller->SetScale(std::min(1.0f, scale * 1.2f));
    // A lower book is drawn in front of a higher one.
    std::vector<Ref<ProgressRoadCellView>> fromTheTop = _cells;
    std::ranges::stable_sort(fromTheTop, std::greater(),
                             [](const auto& cell) { return cell->GetNode().AnchoredPosition().y; });
    for (const auto& cell : fromTheTop) cell->GetNode().MoveToTop();

    const float width = RoadWidth(places);
    places.push_back(RewardPlace);
    auto road = Positioner::LayRoad(places, 60 - RoomWidth / 2, RoomWidth / 2 - 60);
    _stops = std::move(road.Stops);
    _traveller->SetAnchoredPosition(road.Points.front());
    _road->SetRoad(std::move(road.Points), width);
}

void ProgressRoadView::UpdateProgressTexts(int passed) {
    const int count = int(_cells.size()), left = std::max(0, count - passed);
    _title->SetText(left == 0 ? "All stickerbooks complete!\nYour prize is waiting"
                              : fmt::format("Complete {} {} before time runs out", left,
                                            left == 1 ? "stickerbook" : "stickerbooks"));
    _progress->SetText(fmt::format("{} / {}", passed, count));
    _progress->SetProgress(count > 0 ? float(passed) / float(count) : 1);
    KillTweens(_road.Get());
    Number(float(_road->Reached()), float(_stops.at(size_t(passed))), TravelDuration,
           [road = _road](float point) {
               if (road) road->SetReached(size_t(point));
           })
        .SetTarget(_road.Get())
        .Link(_road->GetNode())
        .Play();
}

void ProgressRoadView::Travel(int index) {
    Vec2 place = RewardPlace + Vec2(-150, 90);
    if (index < int(_cells.size())) {
        const Node& book = _cells[size_t(index)]->GetNode();
        const Vec2 corner = Vec2(-0.5f, 0.5f) * book.Size() * book.Scale();
        place = _container->AnchoredPosition() + book.AnchoredPosition() + corner;
    }
    KillTweens(_traveller.Get());
    AnchoredMoveTo(_traveller, place, TravelDuration).SetEase(EaseKind::InOutSine).Play();
}

void ProgressRoadView::UpdatePayoutVisibility() {
    const bool hasReward = _event->IsHasReward();
    _claimButton->GetNode().SetActive(hasReward);
    _rewardGlow->SetActive(hasReward);
    _progress->GetNode().SetActive(!hasReward);
    _playButton->GetNode().SetActive(!hasReward && _onPlay);
}

Routine ProgressRoadView::Present(std::vector<int> completed, int passed, bool animateCreation) {
    if (animateCreation) co_await RealSeconds(ProgressRoadCellView::AnimationDuration);
    if (completed.empty()) {
        _presentation = {};
        co_return;
    }
    co_await Seconds(DelayBeforeStartAnimation);
    for (int index : completed) {
        if (index != completed.front()) co_await Seconds(DelayBetweenCellStarts);
        ProgressRoadModel* road = _event->Road();
        if (!road) co_return;
        Travel(index);
        _cells[size_t(index)]->ShowCompleteAnimation();
        road->AcknowledgePresentation(road->GetCell(index).StickerBookId);
        UpdateProgressTexts(++passed);
    }
    co_await Seconds(ProgressRoadCellView::AnimationDuration);
    _presentation = {};
    if (!_event->Road()) co_return;
    RenderView(false);
    if (!_event->IsHasReward()) co_return;
    _message->Close();
    FadeTo(_claimButton->GetNode(), 1, 1).Play();
}

// --- The prize ---

void ProgressRoadView::Claim() {
    if (_presentation.IsRunning() || !_event || !UpdateTimer()) return;
    if (!_event->IsHasReward()) return TogglePinataMessage();
    _message->Close();
    _event->Interact(_reward->GetNode().WorldPosition());
    // The claim may have closed this view.
    if (_event && UpdateTimer()) RefreshProgress();
}

void ProgressRoadView::TogglePinataMessage() {
    _message->Toggle([this] { _message->Initialize(_event->Road()->GetFinalReward(), "Progress road"); });
}

}  // namespace events
