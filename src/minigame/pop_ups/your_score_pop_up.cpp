/*
 * Two windows for the end of a run: one tells the score and offers the ranking or another try, the
 * other shows a picture of the full box and offers a restart. Both set their changing content in
 * ShowPopUp, just before they appear, and neither has a close button, so the buttons in their rows
 * lead on.
 */
#include "minigame/pop_ups/your_score_pop_up.h"

#include <fmt/format.h>

namespace minigame {

using namespace engine;

void YourScorePopUp::Build() {
    Window("Nice try!", ui::Theme::Blue, {900, 1040});
    RemoveCloseButton();
    _niceTryViews = Picture("thumbs_up", {0, 240}, 280, ui::Swing()).GetNode();
    // Lies at the same place as the thumbs-up picture. ShowPopUp makes exactly one of the two
    // active.
    Node& record = Sheet().AddChild("Record", Place::Center({0, 240}, {420, 420}));
    ui::AddPicture(record, "bgunionrays3", {0, 0}, Vec2(520)).GetNode().Add<ui::IdleMotion>(ui::Spin());
    // Child 0 is the rays, because they were added first. That order also puts them behind the
    // trophy.
    record.Child(0).Get<engine::Picture>()->SetColor(ui::Theme::Yellow.light);
    ui::AddPicture(record, "trophy", {0, 0}, Vec2(300)).GetNode().Add<ui::IdleMotion>(ui::Breathe());
    _yourRecordViews = record;
    _currentScore = Text("", {0, -20}, 130, {800, 150});
    _bestScore = Text("", {0, -150}, ui::Theme::Large, {800, 80});
    // The lambdas look up the callbacks at the tap, so Build may run before Initialize has set
    // them.
    Row(-340, {{ui::Theme::Yellow, "Ranking", [this] { _showLeaderboard(); }, "trophy"},
               {ui::Theme::Green, "Try again", [this] {
                    HidePopUp();
                    _tryAgain();
                }}});
}

void YourScorePopUp::Initialize(std::function<void()> showLeaderboard, std::function<void()> tryAgain) {
    _showLeaderboard = std::move(showLeaderboard);
    _tryAgain = std::move(tryAgain);
}

// Show it before ForgetCurrentValue, which deletes the score that is read here. With an old best
// of 80, a run of 120 has raised the best to 120 and counts as a record. A run of exactly 80 does
// not, as the best has not grown.
void YourScorePopUp::ShowPopUp() {
    const bool isRecord = _score.IsNewRecord();
    SetTitle(isRecord ? "New record!" : "Nice try!");
    _niceTryViews->SetActive(!isRecord);
    _yourRecordViews->SetActive(isRecord);
    _currentScore->SetText(fmt::format("<sprite=star> {}", _score.CurrentValue()));
    _bestScore->SetText(isRecord ? fmt::format("Your best before: {}", _score.PreviousMaxValue())
                                 : fmt::format("Your record: <sprite=trophy> x{}", _score.MaxValue()));
    // Named with its class, since a plain ShowPopUp() would call this method again without end.
    WindowPopUp::ShowPopUp();
}

void LosePopUp::Build() {
    Window("Game over", ui::Theme::Coral, {900, 1180});
    RemoveCloseButton();
    Node& frame = Card({0, 90}, {760, 800});
    _picture = ui::AddPicture(frame, Sprite(), {0, 0}, {720, 760});
    Row(-440, {{ui::Theme::Green, "Start again", [this] {
                    // Restarts first and hides afterwards, so the window is still up while the box
                    // is emptied.
                    _restartAction();
                    HidePopUp();
                }}});
}

void LosePopUp::ShowPopUp(const Sprite& picture, std::function<void()> restartAction) {
    _picture->SetSprite(picture);
    _restartAction = std::move(restartAction);
    ShowPopUp();
}

}  // namespace minigame
