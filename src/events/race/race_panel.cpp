/*
 * Draws one racer's lane and moves its token. Initialize must come first, since it ties the lane
 * to a racer and to the saved score at which that racer was last shown. UpdateRaceProgress then
 * only stores the new score, UpdateView starts the run towards it, and UpdatePlaces sets the
 * medals. Bar, token, medals and ranking all follow _slider, which goes from 0 to 1: the track
 * takes up the part to 0.9, and the rest is the stretch beyond the finish line.
 */
#include "events/race/race_panel.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/time.h"
#include "engine/tween.h"

namespace events {

using namespace engine;
namespace Theme = ui::Theme;

namespace {

/// The lane from its start to the finish line, and how far beyond it the racers stop.
constexpr float Height = 152, Start = -230, Length = 626, Beyond = 40;
/// The beginning of the finish zone, on a bar from 0 to 1.
constexpr float FinishSliderValue = 0.9f;
/// Bars a second; in the finish zone up to five times as many.
constexpr float SpeedRacer = 0.3f;
constexpr float TokenSize = 112, PlayerTokenSize = 126;

}  // namespace

float RacePanel::FinishLine() {
    return Start + Length;
}

// Lane and token have different parents but use the same y, and the token's x is measured from the
// lane's centre, so both parents need the same origin. The track is centred on -230 + 313 = 83 and
// ends at the finish line, 396.
RacePanel& RacePanel::Build(Node& parent, Node& tokens, float y) {
    Node& lane = parent.AddChild("Lane", Place::Center({0, y}, {984, Height}));
    auto& panel = lane.Add<RacePanel>();
    panel._ground = ui::AddPanel(lane, Place::Fill(), Theme::Card());
    TextStyle text = Theme::Text(Theme::Body);
    text.align = Align::Left;
    text.wrap = false;
    panel._name = ui::AddText(lane, "", Place::Center({-378, 24}, {164, 56}), text);
    text = Theme::Text(Theme::Small, Color::Hex(0x7a5a94));
    text.align = Align::Left;
    panel._scoreText = ui::AddText(lane, "", Place::Center({-378, -25}, {164, 48}), text);
    Node& track =
        ui::AddPanel(lane, Place::Center({Start + Length / 2, 0}, {Length, 40}), Theme::BarTrack()).GetNode();
    panel._bar = ui::AddPanel(track, Place::Fill(), Theme::BarFill(Theme::Lilac));

    Node& token = tokens.AddChild("Token", Place::Center({Start, y}, Vec2(TokenSize)));
    panel._token = token;
    panel._disc = ui::AddPanel(token, Place::Fill(), Theme::Badge(Theme::Lilac));
    panel._playerIcon = ui::AddPicture(token, Sprite(), {0, 2}, Vec2(TokenSize * 0.72f));
    panel._placeWinnerImage = AddPlaceMedal(token, Place::Center({44, 46}, Vec2(66)));
    // The prize comes and goes with its medal.
    panel._chestImageWin =
        ui::AddPicture(panel._placeWinnerImage->GetNode(), Sprite(), {-2, -84}, Vec2(66)).SetKeepShape();
    // This second medal has the same corner as the winner's. UpdatePlaces wants at most one of
    // them: this one during the run, the other past the finish.
    auto& medal = AddPlaceMedal(token, Place::Center({44, 46}, Vec2(54)));
    panel._placeImage = token.Add<PlaceImageController>(medal);
    return panel;
}

void RacePanel::SetShown(bool isShown) {
    GetNode().SetActive(isShown);
    // The token isn't a child of the lane, so it would stay visible without this.
    _token->SetActive(isShown);
}

void RacePanel::Initialize(const RaceSkinSkinData& skin, const RaceViewEntitiesInitializingData& data,
                           int targetScore) {
    const bool isPlayer = data.Id == 0;
    const Theme::Candy candy = isPlayer ? Theme::Green : Theme::Lilac;
    _ground->GetNode().SetActive(isPlayer);
    PanelStyle ground = Theme::Card();
    ground.top = Color::Hex(0xfff0b8), ground.bottom = Color::Hex(0xffdf85);
    _ground->SetStyle(ground);
    _bar->SetStyle(Theme::BarFill(candy));
    _disc->SetStyle(Theme::Badge(candy));
    _token->SetSize(Vec2(isPlayer ? PlayerTokenSize : TokenSize));

    _chestPlaceIcons = skin.ChestPlaceIcons;
    _targetScore = targetScore;
    _score = data.RacerProgress->Score();
    // The key holds the racer's id, as in "3_last_moved_entity_score", so the lanes don't
    // overwrite each other's saved score.
    _lastMovedScore.emplace(fmt::format("{}_last_moved_entity_score", data.Id));
    _name->SetText(data.Name);
    _playerIcon->SetSprite(Sprites::Get(skin.PlayerIcon(data.IconId)));
    _scoreText->SetText(std::to_string(_score));
    SetSlider(GetSliderValue(*_lastMovedScore));
    _placeImage->FastHide();
    _placeWinnerImage->GetNode().SetActive(false);
}

void RacePanel::ResetValues() {
    if (_lastMovedScore) _lastMovedScore->Delete();
    SetSlider(0);
}

float RacePanel::GetSliderValue(int score) const {
    if (_targetScore <= 0) return 0;
    // With a target of 100, a score of 50 gives 0.45 and 99 gives 0.891, still short of the line.
    // From 100 on it is 1, so a resting token lies beyond the line only if its racer has reached
    // the target.
    return score >= _targetScore ? 1 : float(score) / float(_targetScore) * FinishSliderValue;
}

void RacePanel::SetSlider(float value) {
    _slider = value;
    // Splits the value at the finish line. At 0.45 the bar is half full and the token stands at
    // -230 + 313 = 83. At 0.95 the bar is full and the token is 20 past the line, at 416.
    const float way = std::min(value / FinishSliderValue, 1.f);
    const float beyond = std::max(value - FinishSliderValue, 0.f) / (1 - FinishSliderValue);
    _bar->SetFill(way);
    _token->SetAnchoredPosition({Start + Length * way + Beyond * beyond, _token->AnchoredPosition().y});
}

void RacePanel::UpdateRaceProgress(const IRacerProgress& progress, bool isPrizePosition) {
    _score = progress.Score();
    _addedScoreDate = progress.AddedScoreDate();
    _isPrizePosition = isPrizePosition;
}

bool RacePanel::IsCanMove() const {
    if (!_lastMovedScore) return false;
    const int moved = *_lastMovedScore;
    // A racer already shown at the target doesn't run again, even if its score still grows.
    return moved != _score && moved < _targetScore;
}

void RacePanel::UpdateView(float delayCall) {
    SetSlider(GetSliderValue(*_lastMovedScore));
    if (*_lastMovedScore == _score) return;
    // Set before the delay, so IsMoving is already true while the lane waits for its turn.
    _isMoving = true;
    _move.Stop();
    _move = Run(Move(delayCall));
}

Routine RacePanel::Move(float delay) {
    co_await RealSeconds(delay);
    // Read after the delay, so a score that arrived during the wait is included.
    const float end = GetSliderValue(_score);
    // Store it before the run: a player who closes the screen now is not shown the run again.
    *_lastMovedScore = _score;
    // The exact comparison ends the loop because min and max below put the slider on the end value
    // itself.
    while (_slider != end) {
        // The factor is 1 up to 0.9, 3 at 0.95 and 5 at 1. The way to the line takes 3 seconds
        // from the start.
        const float rush =
            1 + 4 * std::clamp((_slider - FinishSliderValue) / (1 - FinishSliderValue), 0.f, 1.f);
        const float step = SpeedRacer * rush * Time::Delta();
        SetSlider(_slider < end ? std::min(_slider + step, end) : std::max(_slider - step, end));
        // The number counts along with the token. Past the line it would run too high, about 105
        // of 100 at 0.95, so it is capped until the real score is written after the loop.
        _scoreText->SetText(
            std::to_string(std::min(int(_slider / FinishSliderValue * float(_targetScore)), _targetScore)));
        co_await NextFrame();
    }
    _scoreText->SetText(std::to_string(_score));
    _isMoving = false;
}

void RacePanel::OnEnabled() {
    // A run that was cut off when the screen closed is over.
    _isMoving = false;
    if (!_lastMovedScore) return;
    // Move stores the score before it runs, so a run that was cut off appears finished here. One
    // cut off during its delay still stands at the old place.
    SetSlider(GetSliderValue(*_lastMovedScore));
    _scoreText->SetText(std::to_string(*_lastMovedScore));
}

void RacePanel::UpdatePlaces(int indexPosition, int prizesCount) {
    // Goes by the visible token and not by the score, so the winner's medal waits until the token
    // has crossed the line.
    const bool isFinished = _slider >= FinishSliderValue;
    const bool isPrize = _isPrizePosition && indexPosition < prizesCount;
    if (!isPrize || _score == 0 || isFinished) {
        _placeImage->Hide(indexPosition);
    } else if (_placeImage->IsVisible()) {
        _placeImage->ChangeIconAnimation(indexPosition);
    } else {
        _placeImage->Show(indexPosition);
    }
    Node& winner = _placeWinnerImage->GetNode();
    const bool isWinner = isFinished && isPrize;
    if (isWinner) {
        _placeWinnerImage->SetPlace(indexPosition + 1);
        // A prize place beyond the three chest pictures gets its medal without a chest.
        const bool hasPicture = size_t(indexPosition) < _chestPlaceIcons.size();
        _chestImageWin->GetNode().SetActive(hasPicture);
        if (hasPicture)
            _chestImageWin->SetSprite(Sprites::Get(Name(_chestPlaceIcons[size_t(indexPosition)])));
    }
    // Leaves when nothing has changed, otherwise each call would play the medal's entrance again.
    if (isWinner == winner.IsActiveSelf()) return;
    winner.SetActive(isWinner);
    if (!isWinner) return;
    winner.SetScale(0);
    ScaleTo(winner, 1, 0.4f).SetEase(EaseKind::OutBack).Play();
}

int RacePanel::CompareTo(const IRacerProgress* other) const {
    const auto* lane = dynamic_cast<const RacePanel*>(other);
    // The token further ahead comes first. Tokens at the same spot, such as all that have
    // finished, are ranked by the common rule for racers, and so is anything that isn't a lane.
    if (lane && lane->_slider != _slider) return lane->_slider < _slider ? -1 : 1;
    return IRacerProgress::CompareTo(other);
}

}  // namespace events
