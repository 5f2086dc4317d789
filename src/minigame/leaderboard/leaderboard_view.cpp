/*
 * Shows a loading view until the leaderboard service has answered, then nine row views filled from
 * a local copy of the table. Initialize must come first, because it stores the score that later
 * steps read. A load runs from TryFetchData through Load to FetchLeaderboard, which replaces the
 * copy. After that UpdatePlayerScore settles the difference between stored and listed score, and
 * UpdatePlayerViews draws the result, in this order, since the first may move the player's row.
 */
#include "minigame/leaderboard/leaderboard_view.h"

#include "engine/time.h"
#include "frame/leaderboard.h"

namespace minigame {

using namespace engine;
using frame::Service;
namespace Theme = ui::Theme;

namespace {

// Nine views are the most that GetShown can fill: three top places and six around the player.
constexpr int ViewsCount = 9, LeaderboardLength = 15;
constexpr double FetchDataDelay = 10;
constexpr Vec2 SheetSize{940, 1560};

}  // namespace

void LeaderboardView::Build() {
    // Below the currencies, which stay in sight.
    Window("Leaderboard", Theme::Yellow, SheetSize).SetAnchoredPosition({0, -66});
    _loadingViews = Sheet().AddChild("Loading", Place::Fill());
    ui::AddPicture(*_loadingViews, "hourglass", {0, 90}, Vec2(190))
        .GetNode()
        .Add<ui::IdleMotion>(ui::Swing(14));
    _loadingText =
        ui::AddText(*_loadingViews, "", Place::Center({0, -90}, {760, 180}), Theme::Text(Theme::Large));

    _leaderboardViews =
        Sheet().AddChild("Rows", Place::Center({0, 26}, {LeaderboardPlayerView::Size.x, 1280}));
    _leaderboardViews->Add<Layout>(Layout::Options{.spacing = 13, .align = 0});
    auto addDots = [this] {
        Node& dots =
            _leaderboardViews->AddChild("Dots", Place::Center({0, 0}, {LeaderboardPlayerView::Size.x, 26}));
        for (float x : {-44.f, 0.f, 44.f})
            ui::AddPanel(dots, Place::Center({x, 0}, Vec2(16)), Theme::BarTrack());
        return Ref(dots);
    };
    // The rows and dots are laid out in the order they are added, so the gap has to be created
    // between the third and the fourth row.
    for (int i = 0; i < ViewsCount; ++i) {
        if (i == 3) _gap = addDots();
        _views.push_back(LeaderboardPlayerView::Build(*_leaderboardViews));
    }
    _isPlayerLastViews = addDots();
    Row(-SheetSize.y / 2 + 120, {{Theme::Green, "All places", [] {
                                      Service<frame::ILeaderboardService>().ShowLeaderboardInternalUI();
                                  }}});
}

void LeaderboardView::Initialize(ScoreWrapper& score) {
    _score = &score;
    TryFetchData();
}

void LeaderboardView::ShowPopUp() {
    // The copy is still fresh, but the stored best score may have risen since, so it is compared
    // again before the rows are drawn. _reusedUntil starts at 0, which leads to a load.
    if (Time::RealNow() < _reusedUntil) {
        UpdatePlayerScore();
        UpdatePlayerViews();
    } else {
        TryFetchData();
    }
    WindowPopUp::ShowPopUp();
}

void LeaderboardView::TryFetchData() {
    _loadingText->SetText("Loading...");
    _loadingViews->SetActive(true);
    _leaderboardViews->SetActive(false);
    Load();
}

void LeaderboardView::Load() {
    // The answer may come after the pop-up is gone, so the lambda holds a Ref and checks it. On
    // failure _reusedUntil isn't extended, and the text replaces "Loading..." in the loading view.
    Service<frame::ILeaderboardService>().Initialize(LeaderboardLength, [self = Ref(this)](bool isSuccess) {
        if (!self) return;
        if (isSuccess) return self->FetchLeaderboard();
        self->_loadingText->SetText("Error while load leaderboard");
    });
}

void LeaderboardView::FetchLeaderboard() {
    const auto [users, player] = Service<frame::ILeaderboardService>().GetLeaderboard();
    _mainUserId = player.Id;
    LeaderboardDataProvider::Rows rows;
    // The service's Rating is the place in the table and goes into PlaceIndex; the points are in
    // Score.
    for (const auto& user : users)
        rows.push_back({user.Id, user.Rating, user.Username, GetLeaderboardIcon(user.Id), user.Score,
                        user.Id == player.Id});
    // A new provider each time: AddRange skips known ids, so adding to the old one would keep the
    // old scores.
    _leaderboardDataProvider.emplace().AddRange(rows);
    // Has to stand before UpdatePlayerScore, which may set it back to 0.
    _reusedUntil = Time::RealNow() + FetchDataDelay;
    UpdatePlayerScore();
    UpdatePlayerViews();
    _loadingViews->SetActive(false);
    _leaderboardViews->SetActive(true);
}

void LeaderboardView::UpdatePlayerScore() {
    if (!_leaderboardDataProvider) return;
    const auto* player =
        _leaderboardDataProvider->GetAt(_leaderboardDataProvider->FindIndexById(_mainUserId));
    // The player may be missing from the loaded rows. Then there is nothing to compare, and no
    // score is sent.
    if (!player) return;
    const int onBoard = player->Score, local = _score->MaxValue();
    if (onBoard < local) {
        // Only some rows are loaded, so the new place is a guess until the table has taken the score.
        _leaderboardDataProvider->UpdateRatingForId(_mainUserId, local);
        // Makes the next opening load the table again, as the place shown now is a guess.
        _reusedUntil = 0;
        // Keeps load and send from chasing each other. With 500 stored and 300 listed, 500 is sent
        // and success loads the table again. If that still says 300, 500 is sent once more, but
        // isNew is now false and no further load follows.
        const bool isNew = std::exchange(_sentScore, local) != local;
        Service<frame::ILeaderboardService>().SendToLeaderboard(local,
                                                                [self = Ref(this), isNew](bool isSuccess) {
                                                                    if (self && isSuccess && isNew)
                                                                        self->Load();
                                                                });
    } else if (local < onBoard) {
        _score->UpdateMaxValue(onBoard);
        _score->UpdatePreviousMaxValue();
    }
}

void LeaderboardView::UpdatePlayerViews() {
    if (!_leaderboardDataProvider) return;
    const auto rows = _leaderboardDataProvider->GetShown(_mainUserId);
    for (size_t i = 0; i < _views.size(); ++i) {
        // With fewer rows than views, the views left over are hidden and keep their old data.
        _views[i]->GetNode().SetActive(i < rows.size());
        if (i < rows.size()) _views[i]->SetData(rows[i]);
    }
    // Dots appear where places are left out: place 7 after place 3 shows them, place 4 after place
    // 3 doesn't.
    _gap->SetActive(rows.size() > 3 && rows[3].PlaceIndex > rows[2].PlaceIndex + 1);
    // Nine filled rows are taken as a sign that the list goes on. Near the end of the loaded rows
    // there are fewer: index 13 of 15 gives three top rows and three others, so no dots.
    _isPlayerLastViews->SetActive(rows.size() >= _views.size());
}

void LeaderboardView::UpdateScoreInternal(int value) {
    _score->ResetCurrentValue();
    _score->UpdateCurrentValue(value);
    UpdatePlayerScore();
    UpdatePlayerViews();
}

}  // namespace minigame
