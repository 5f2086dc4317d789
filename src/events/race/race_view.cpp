/*
 * Builds the race screen and keeps its lanes, podium, timer and footer in step with the scores.
 * InitializeRace assigns racers to lanes, and UpdateView then hands each lane its score and starts
 * the moves. FollowMoves waits until the tokens stand still before it shows the result, so the
 * player sees the finish first. The Continue button ends the screen's part by raising OnEndRace.
 * Data that arrives while the screen is closed is cached and drawn when it opens.
 */
#include "events/race/race_view.h"

#include <fmt/format.h>

#include <algorithm>

#include "events/race/race_pop_ups.h"
#include "events/race/race_window_parts.h"
#include "frame/popups/pop_up_service.h"
#include "frame/time_utils.h"
#include "frame/vibration_service.h"

namespace events {

using namespace engine;
namespace Theme = ui::Theme;
using frame::Service;

namespace {

constexpr int LanesCount = 5;
constexpr float LaneHeight = 167, TrackMiddle = -165;
constexpr float DelayBeforeMoves = 0.4f;

/// The steps from the first place to the third.
struct Step {
    // `top` is the height of the step's upper edge on the page, and `chest` is the size of the
    // chest that stands on it.
    float x, width, top;
    Vec2 chest;
    float medal;
};
// Ordered by place, since the index also picks the chest, its reward and the medal.
constexpr Step Podium[] = {
    {0, 262, 512, {222, 178}, 104},
    {-250, 240, 456, {176, 142}, 84},
    {250, 240, 432, {176, 142}, 84},
};
/// All bubbles begin below the lowest chest, so that none covers a chest that can be tapped, and end above
/// the first racer.
constexpr float LowestStep = Podium[2].top;

}  // namespace

// Later children lie over earlier ones, so the order of the calls is the order of the layers. The
// skin comes first because the ribbon and the podium read it while they are built.
void RaceView::Build() {
    _skin = &GetRaceSkin("");
    // The negative margins carry the ground 200 units past each edge of the node.
    _ground = ui::AddPanel(GetNode(), Place::Fill(-200, -200, -200, -200), {.radius = 0});
    _ground->GetNode().Add<Touch>();
    Node& page = GetNode().AddChild("Page", Place::Center({0, 0}, {1080, 1920}));
    page.Add<MaxWidth>(1080.0f);
    popUpAnimatorShow.Add(frame::CanvasGroupAnimation(GetNode(), 0, 1, 0.2f))
        .Add(frame::ScaleAnimation(page, 0.92f, 1, 0.3f, EaseKind::OutBack));
    popUpAnimatorHide.Add(frame::CanvasGroupAnimation(GetNode(), 1, 0, 0.16f, EaseKind::InQuad));

    BuildTrack(page);
    // Over the track and under everything that can be tapped: a message never costs a tap.
    auto& closeAll = ui::AddTouchArea(page, Place::Fill(-200, -200, -200, -200));
    Keep(closeAll.Clicked.Subscribe([this] { CloseMessages(); }));
    _closeAllMessagesButton = closeAll.GetNode();
    // Stays off until a chest's message opens; see the callback in InitializeRace.
    _closeAllMessagesButton->SetActive(false);
    BuildFooter(page);

    _ribbon = ui::AddPanel(page, Place::Center({0, 864}, {640, 112}), Theme::Ribbon(_skin->Candy));
    _tourName = ui::AddText(_ribbon->GetNode(), "", Place::Fill(30, 8, 30, 0), Theme::OnCandy(Theme::Title));
    ui::AddIconButton(page, Place::Center({454, 866}, {104, 104}), Theme::Purple, "info", [this] {
        auto& info = Service<frame::IPopUpService>().GetPopUp<RaceInfoPopUp>();
        info.SetSkin(*_skin);
        info.ShowPopUp();
    });
    Node& timer = ui::AddPanel(page, Place::Center({0, 752}, {270, 70}), Theme::Pill()).GetNode();
    ui::AddPicture(timer, "stopwatch", {-90, 3}, Vec2(50));
    _time = ui::AddText(timer, "", Place::Fill(74, 4, 18, 0), Theme::Text(Theme::Body));

    BuildPodium(page);
    SetSkin(*_skin);
}

// The skin is kept by pointer and must outlive the view, as those from GetRaceSkin do. Only the
// ground and the ribbon change here. The lanes and the player's icon read the skin in
// InitializeRace, so set it before that.
void RaceView::SetSkin(const RaceSkinSkinData& skin) {
    _skin = &skin;
    PanelStyle ground = _ground->Style();
    ground.top = skin.Ground.light, ground.bottom = skin.Ground.deep;
    _ground->SetStyle(ground);
    _ribbon->SetStyle(Theme::Ribbon(skin.Candy));
}

/// The podium's steps stand behind the track's upper edge.
void RaceView::BuildPodium(Node& page) {
    auto& light = ui::AddPicture(page, "glow", {0, 596}, Vec2(620));
    light.SetColor(White.WithAlpha(0.7f));
    light.SetCatchesInput(false);
    // The glow goes to the very back and the steps to index 1, just before it. Both thus lie
    // behind the track, though it was built earlier, while the chests are added last and stay in
    // front.
    light.GetNode().SetSiblingIndex(0);
    for (const Step& step : Podium) {
        // The track's upper edge is at -165 + 885 / 2 = 277.5, so steps that begin at 250 have
        // their lower ends hidden behind it.
        constexpr float Bottom = 250;
        PanelStyle block = Theme::Card();
        block.edge = 0;
        Node& node =
            ui::AddPanel(page,
                         Place::Center({step.x, (step.top + Bottom) / 2}, {step.width, step.top - Bottom}),
                         block)
                .GetNode();
        node.SetSiblingIndex(1);
        const int place = int(&step - Podium) + 1;
        AddPlaceMedal(node, Place::At({0.5f, 1}, {0, place == 1 ? -40.f : -24.f}, Vec2(step.medal)), place);
        _steps.push_back(node);
        // The chest sinks 14 units into its step: on the first one its centre is at 512 + 89 - 14
        // = 587 and its lower edge at 498.
        _chestViews.push_back(economy::ChestView::Build(
            page, Place::Center({step.x, step.top + step.chest.y / 2 - 14}, step.chest),
            _skin->ChestPlaceIcons[size_t(place - 1)]));
    }
}

void RaceView::BuildTrack(Node& page) {
    Node& track = ui::AddPanel(page, Place::Center({0, TrackMiddle}, {1024, LaneHeight * LanesCount + 50}),
                               Theme::Tray())
                      .GetNode();
    // Lanes, finish and tokens are separate layers in this order, so a token passes over the
    // finish line and over neighbouring lanes.
    Node& lanes = track.AddChild("Lanes", Place::Fill());
    Node& finish = track.AddChild(
        "Finish", Place::Center({RacePanel::FinishLine() + 37, 0}, {78, LaneHeight * LanesCount - 14}));
    finish.Add<Panel>(PanelStyle{.radius = 12, .edge = 5, .edgeColor = Theme::EdgeShade});
    finish.AddChild("Squares", Place::Fill(3, 3, 3, 3)).Add<Picture>("finish_line").SetKeepShape(false);
    Node& tokens = track.AddChild("Tokens", Place::Fill());
    for (int i = 0; i < LanesCount; ++i) {
        // The lanes are centred around 0 from top to bottom: lane 0 is at 2 * 167 = 334, lane 2 at
        // 0 and lane 4 at -334.
        auto& lane = RacePanel::Build(lanes, tokens, (float(LanesCount - 1) / 2 - float(i)) * LaneHeight);
        _racePanels.push_back(lane);
        // Pointers to the same lanes, sorted by place later on; _racePanels keeps its order,
        // because _ids refers to it by index.
        _sortedPanels.push_back(&lane);
    }
}

// The description and both result texts share one place, and _racePanelStates shows the one that
// fits the panel type.
void RaceView::BuildFooter(Node& page) {
    Node& pill = ui::AddPanel(page, Place::Center({0, -680}, {1012, 90}), Theme::Pill()).GetNode();
    _sliderProgress = ui::AddProgressBar(pill, Place::Fill(128, 24, 30, 20), Theme::Green, Theme::Small);
    Node& disc =
        ui::AddPanel(pill, Place::Center({-454, 2}, Vec2(112)), Theme::Badge(Theme::Green)).GetNode();
    _playerIcon = ui::AddPicture(disc, Sprite(), {0, 2}, Vec2(80));

    TextStyle text = Theme::Text(Theme::Body);
    text.align = Align::Left;
    _description = ui::AddText(page, "", Place::Center({-190, -838}, {610, 140}), text);
    const auto corner = Place::Center({336, -838}, {330, 126});
    auto& merge = ui::AddButton(page, corner, Theme::Green, "Merge!", [this] { HidePopUp(); });
    text.size = Theme::Large;
    auto& won = ui::AddText(page, "You made it to the prizes!", _description->GetNode().GetPlacement(), text);
    auto& lost =
        ui::AddText(page, "So close! The next race is yours", _description->GetNode().GetPlacement(), text);
    _racePanelStates.Add(merge.GetNode(), {TourPanelType::ActiveTour})
        .Add(_description->GetNode(), {TourPanelType::ActiveTour})
        .Add(won.GetNode(), {TourPanelType::Win})
        .Add(lost.GetNode(), {TourPanelType::Lose});
    // The button comes from below.
    auto& next = ui::AddButton(page, corner, Theme::Yellow, "Continue", {});
    // The button gets no action of its own; the tap is reported through MovableButton's OnOk. Its
    // visibility is set in SetRaceType, apart from _racePanelStates.
    _endRaceButton = next.GetNode();
    _endRaceButton->SetActive(false);
    Keep(_endRaceButton->Add<MovableButton>(next, Vec2(0, -260), 0.5f).OnOk.Subscribe([this] { EndRace(); }));
}

// --- A tour ---

void RaceView::InitializeNewRace(const RaceViewInitializingData& data) {
    InitializeRace(data);
    for (const auto& lane : _racePanels) lane->ResetValues();
    _isNewInitialize = true;
}

void RaceView::InitializeRace(const RaceViewInitializingData& data) {
    _tourName->SetText(data.TourName);
    _description->SetText(fmt::format("Merge {} stickers before others to win", data.TargetScore));
    UpdateSlider(data.RacerProgress->Score(), data.TargetScore);
    _endTourTime = data.EndTourTime;

    // Racers fill the lanes from the first one on, so _ids[i] is the racer of _racePanels[i].
    // Lanes without a racer are hidden, and racers beyond the fifth get no lane.
    _ids.clear();
    for (size_t i = 0; i < _racePanels.size(); ++i) {
        const bool isTaken = i < data.EntitiesData.size();
        _racePanels[i]->SetShown(isTaken);
        if (!isTaken) continue;
        const auto& racer = data.EntitiesData[i];
        _racePanels[i]->Initialize(*_skin, racer, data.TargetScore);
        _ids.push_back(racer.Id);
        // The footer shows the icon of the racer with id 0.
        if (racer.Id == 0) _playerIcon->SetSprite(Sprites::Get(_skin->PlayerIcon(racer.IconId)));
    }
    _prizesCount = int(data.Rewards.size());
    for (size_t i = 0; i < _chestViews.size(); ++i) {
        const bool isPrize = i < data.Rewards.size();
        _chestViews[i]->GetNode().SetActive(isPrize);
        _steps[i]->SetActive(isPrize);
        if (isPrize)
            _chestViews[i]->Initialize(
                data.Rewards[i].Rewards,
                [this] {
                    // CloseMessages also switches the touch area off, so it must come before the
                    // area is switched on.
                    CloseMessages();
                    _closeAllMessagesButton->SetActive(true);
                },
                Podium[i].top - LowestStep + 8);
    }
}

void RaceView::ShowPopUp(TourPanelType newType) {
    // The window opens first, because UpdateView draws nothing while it is closed.
    PopUp::ShowPopUp();
    CloseMessages();
    // Passed as a copy, since UpdateView assigns its argument to this same member.
    UpdateView(RaceViewUpdatableData(_cachedRaceViewUpdatableData), newType);
    // The flag is tested last, so it is used up only when the first chest is shown, and then just
    // once.
    if (_chestViews.front()->GetNode().IsActive() && std::exchange(_isNewInitialize, false))
        _chestViews.front()->OpenMessage();
}

// Null for a racer without a lane.
RacePanel* RaceView::PanelOf(int id) const {
    const auto found = std::ranges::find(_ids, id);
    return found == _ids.end() ? nullptr : _racePanels[size_t(found - _ids.begin())].Get();
}

void RaceView::UpdateView(const RaceViewUpdatableData& data, TourPanelType newType) {
    // Cached before the test, so that ShowPopUp can draw what came in while the screen was closed.
    _cachedRaceViewUpdatableData = data;
    if (!IsOpen() || !data.RacerProgress) return;
    for (const auto& racer : data.EntitiesData)
        if (auto* lane = PanelOf(racer.Id))
            lane->UpdateRaceProgress(*racer.RacerProgress, racer.IsPrizePosition);
    UpdatePlaces();
    UpdateSlider(data.RacerProgress->Score(), data.TargetScore);

    if (newType == TourPanelType::ActiveTour) {
        SetRaceType(newType);
    } else if (_currentTourPanelType == TourPanelType::ActiveTour) {
        // The result is shown when all racers have arrived.
        _currentTourPanelType = newType;
        _racePanelStates.HideAll();
        UpdateTime();
    }
    StartMoves(newType);
}

// New moves begin together, and only when all lanes stand still. If some are moving, the others
// wait for FollowMoves to call again at the end.
void RaceView::StartMoves(TourPanelType newType) {
    const auto isMoving = [](const auto& lane) { return lane->IsMoving(); };
    if (std::ranges::none_of(_racePanels, isMoving))
        for (size_t i = 0; i < _ids.size(); ++i)
            if (_racePanels[i]->IsCanMove()) _racePanels[i]->UpdateView(DelayBeforeMoves);
    // The former routine is stopped, so that it can't show an older type after the new one.
    _moves.Stop();
    _moves = Run(FollowMoves(newType));
}

// Places are refreshed during the moves, since the tokens overtake each other on the way. If
// nothing moves, the loop is passed over and the type is shown straight away.
Routine RaceView::FollowMoves(TourPanelType newType) {
    const auto isMoving = [](const auto& lane) { return lane->IsMoving(); };
    while (std::ranges::any_of(_racePanels, isMoving)) {
        frame::Vibrate();
        UpdatePlaces();
        co_await Seconds(IntervalPlayHapticForMoveRacers);
    }
    UpdatePlaces();
    SetRaceType(newType);
    // Lanes whose racers have scored meanwhile.
    const auto isBehind = [](const auto& lane) { return lane->IsCanMove(); };
    // StartMoves stops this very routine and starts another, so nothing may follow the call.
    if (std::ranges::any_of(_racePanels, isBehind)) StartMoves(newType);
}

void RaceView::UpdatePlaces() {
    // Hidden lanes go to the end, whatever their values. With four racers the first four entries
    // are the lanes in use, which is what the loop below relies on.
    std::ranges::stable_sort(_sortedPanels, [](const RacePanel* one, const RacePanel* other) {
        return one->GetNode().IsActiveSelf() != other->GetNode().IsActiveSelf()
                   ? one->GetNode().IsActiveSelf()
                   : one->CompareTo(other) < 0;
    });
    for (size_t i = 0; i < _ids.size(); ++i) _sortedPanels[i]->UpdatePlaces(int(i), _prizesCount);
}

void RaceView::UpdateSlider(int current, int target) {
    _sliderProgress->SetText(fmt::format("{}/{}", current, target));
    // A target of 0 would divide by zero, so the bar then stays as it is. A score of 3 out of 12
    // fills it to 0.25.
    if (target > 0) _sliderProgress->SetProgress(float(current) / float(target));
}

// Never ends by itself: it renews the clock and then the places once a second.
Routine RaceView::Watch() {
    for (;;) {
        UpdateTime();
        co_await Seconds(1);
        UpdatePlaces();
    }
}

void RaceView::UpdateTime() {
    // Without an end time nothing is left, and the whole timer pill is hidden, as it is when the
    // time is up or a result is shown.
    const double left = _endTourTime ? std::max(-_endTourTime.SecondsToNow(), 0.0) : 0;
    _time->GetNode().Parent()->SetActive(left > 0 && _currentTourPanelType == TourPanelType::ActiveTour);
    _time->SetText(frame::TimeUtils::DisplayTimeWithSymbols(left));
}

// --- The end ---

void RaceView::SetRaceType(TourPanelType type) {
    _currentTourPanelType = type;
    _racePanelStates.Show(type);
    UpdateTime();
    _endRaceButton->SetActive(type != TourPanelType::ActiveTour);
}

void RaceView::EndRace() {
    // Hidden before the signal, so that a second tap can't raise it again while the listeners
    // close the screen.
    _endRaceButton->SetActive(false);
    OnEndRace.Raise();
}

// Also called when no message is open, as at each opening of the screen.
void RaceView::CloseMessages() {
    _closeAllMessagesButton->SetActive(false);
    for (const auto& chest : _chestViews) chest->CloseMessage();
}

}  // namespace events
