/*
 * Shows the player's profile and lets them change name, icon and background. Build lays out empty
 * parts; ShowPopUp takes the editor, fills the selectors and shows the window. A change goes to
 * the editor first, and Refresh then reads everything back, so the window shows what the editor
 * has kept, not what was asked for. While the player types, CheckName corrects the field without
 * storing anything. A second, fixed pop-up explains the levels.
 */
#include "profile/player_profile_pop_up.h"

#include <fmt/format.h>

#include <algorithm>

#include "economy/shop/payout_view.h"
#include "engine/system.h"
#include "engine/text.h"
#include "frame/popups/pop_up_service.h"
#include "ui/hints/universal_hint_service.h"

namespace profile {

using namespace engine;
namespace Theme = ui::Theme;

namespace {

void ShowBigHint(std::string_view text) {
    // Without a hint service the text is simply not shown.
    if (auto* hints = ui::UniversalHints()) hints->ShowBigHint(text);
}

}  // namespace

// The name rules ask the font about each letter, so a name can't hold one that would be missing on
// the screen.
PlayerProfilePopUp::PlayerProfilePopUp() : WindowPopUp(frame::PopUpAutoHideBanner), _nameRules(&Font::Has) {}

void PlayerProfilePopUp::Build() {
    constexpr Vec2 Size{900, 1340};
    // The sheet has to exist before BuildIdentity and BuildRoad, which get it through Sheet().
    Node& sheet = Window("Profile", Theme::Blue, Size);
    ui::AddIconButton(sheet, Place::Center({-Size.x / 2 + 32, Size.y / 2 - 20}, {104, 104}), Theme::Purple,
                      "help", [] { frame::Service<frame::IPopUpService>().ShowPopUp<ProfileInfoPopUp>(); });
    BuildIdentity();
    BuildRoad();
    _iconsSelector = PlayerSkinSelectorView::Create(sheet, Place::Center({0, -346}, {800, 270}), false);
    _backgroundsSelector = PlayerSkinSelectorView::Create(sheet, Place::Center({0, -560}, {800, 134}), true);
}

void PlayerProfilePopUp::BuildIdentity() {
    Node& sheet = Sheet();
    _playerProfileVisualiser = PlayerProfileVisualiser::Create(sheet, Place::Center({-268, 416}, {250, 250}));
    Node& pill =
        ui::AddPanel(sheet, Place::Center({-268, 292}, {116, 62}), Theme::Badge(Theme::Purple)).GetNode();
    _level = ui::AddText(pill, "", Place::Fill(8, 4, 8, 0), Theme::OnCandy(Theme::Body));

    TextStyle name = Theme::Text(72);
    name.align = Align::Left;
    name.marks = false;
    Node& field = sheet.AddChild("Name", Place::Center({80, 462}, {430, 100}));
    field.Add<Panel>(PanelStyle{.top = Clear, .bottom = Clear});
    _nameInput = field.Add<TextField>(
        TextField::Options{.style = name, .placeholder = IPlayerProfileEditor::FirstName});
    // Changed only corrects the text in the field. The name is stored when it is submitted.
    Keep(_nameInput->Changed.Subscribe([this](const std::string& typed) { CheckName(typed); }));
    Keep(_nameInput->Submitted.Subscribe([this](const std::string& chosen) {
        _editor->ChangeName(chosen);
        // Needed even if the editor refuses the name: after a blank entry it puts the old name
        // back into the field.
        Refresh();
    }));
    ui::AddIconButton(sheet, Place::Center({348, 462}, {84, 84}), Theme::Yellow, "pencil",
                      [this] { _nameInput->Focus(); });
    TextStyle id = Theme::Text(Theme::Small, Theme::Ink.WithAlpha(0.65f));
    id.align = Align::Left;
    _id = ui::AddText(sheet, "", Place::Center({78, 356}, {370, 60}), id);
    ui::AddIconButton(sheet, Place::Center({348, 356}, {84, 84}), Theme::Lilac, "copy", [this] {
        // The id is read at the tap and not while building, when no editor is set yet.
        System::SetClipboard(_editor->Id());
        ShowBigHint("Copied");
    });
}

void PlayerProfilePopUp::BuildRoad() {
    Node& card = ui::AddPanel(Sheet(), Place::Center({0, 22}, {796, 404}),
                              {.top = Color::Hex(0xf7e3c6), .bottom = Color::Hex(0xf9e8cc), .radius = 40})
                     .GetNode();
    // The panel behind the bar is larger by the rim, 674 by 78 against 660 by 64, which leaves a
    // border of 7 on each side.
    constexpr Vec2 Track{660, 64}, Rim{14, 14};
    ui::AddPanel(card, Place::Center({10, 134}, Track + Rim),
                 {.radius = 999, .edge = 4, .edgeColor = Theme::EdgeShade.WithAlpha(0.2f)});
    _progressBar = ui::AddProgressBar(card, Place::Center({10, 134}, Track), Theme::Green, Theme::Small);
    ui::AddPicture(card, "player_profile_star_sticker", {-326, 136}, {112, 112});
    Node& next =
        ui::AddPanel(card, Place::Center({334, 134}, {76, 76}), Theme::Badge(Theme::Purple)).GetNode();
    _nextLevel = ui::AddText(next, "", Place::Fill(6, 4, 6, 0), Theme::OnCandy(Theme::Small));
    // Stays empty here. RefreshRoad clears and fills it, so nothing else should be put under this
    // node.
    _cells = card.AddChild("Cells", Place::Center({0, -50}, {780, 230}));
}

void PlayerProfilePopUp::ShowPopUp(IPlayerProfileEditor& editor, const Sprites& availableIcons,
                                   const Sprites& availableBackgrounds) {
    // Only a pointer is kept, and the callbacks use it long after this call: the editor must
    // outlive its use by the window.
    _editor = &editor;
    // No level is -1, so the next Refresh builds the road anew even at an unchanged level. Rewards
    // may have been collected since the window was last open.
    _shownLevel = -1;
    _iconsSelector->Initialize(availableIcons, editor.Icon(), [this](const Sprite& icon) {
        _editor->ChangeIcon(icon);
        Refresh();
    });
    _backgroundsSelector->Initialize(availableBackgrounds, editor.Background(),
                                     [this](const Sprite& background) {
                                         _editor->ChangeBackground(background);
                                         Refresh();
                                     });
    // Comes before showing, so that the window never appears with the values of the last time.
    Refresh();
    ShowPopUp();
}

void PlayerProfilePopUp::Refresh() {
    _playerProfileVisualiser->Initialize(_editor->Icon(), _editor->Background());
    // The first name gives way to what the player types.
    const std::string name = _editor->Name() == IPlayerProfileEditor::FirstName ? "" : _editor->Name();
    // A refused entry falls back on this value. Without the update the field could return to a
    // name from before the last change.
    _nameRules.SetLastValidValue(name);
    // Set without notifying, as this text comes from the editor and needs no check by CheckName.
    _nameInput->SetTextWithoutNotify(name);
    _id->SetText("ID " + _editor->Id());
    const PlayerRewardRoadProgressData progress = _editor->GetCurrentLevelProgress();
    _level->SetText(std::to_string(_editor->Level()));
    _nextLevel->SetText(std::to_string(progress.NextLevel));
    _progressBar->SetProgress(progress.Fraction(), 0);
    // Reads "3/10" with 3 of the 10 stars for the next level, and "max" at the end of the road.
    _progressBar->SetText(progress.HasNextLevel ? fmt::format("{}/{}", progress.CurrentProgressStars,
                                                              progress.RequiredProgressStars)
                                                : "max");
    RefreshRoad(progress);
}

namespace {

/// One level's reward: ticked off, next, or still to come.
void AddCell(Node& parent, float x, const PlayerRewardRoadCellData& cell, bool isNext) {
    auto* view = economy::AddPayoutView(parent, cell.Payout, {economy::PayoutViewType::Square});
    // A payout without a view leaves a gap: the caller moves on by one step all the same, and the
    // other cards keep their places.
    if (!view) return;
    const bool isReached = cell.State != PlayerRewardRoadCellState::Locked;
    Node& card = view->GetNode();
    card.SetAnchoredPosition({x, 0});
    // Tick and level badge are children of the card and shrink with it, so their sizes below are
    // those before scaling.
    card.SetScale(isNext ? 0.95f : 0.68f);
    if (auto* paper = card.GetInChildren<Panel>(); paper && isNext) {
        PanelStyle style = paper->Style();
        style.top = Theme::Yellow.light;
        style.bottom = Theme::Yellow.deep;
        paper->SetStyle(style);
    }
    if (cell.State == PlayerRewardRoadCellState::Collected) {
        Node& mark =
            ui::AddPanel(card, Place::Center({58, 70}, {60, 60}), Theme::Badge(Theme::Green)).GetNode();
        ui::AddPicture(mark, "check", {0, 0}, {44, 44});
    }
    // Purple marks the reached levels and the next one, lilac those further on.
    Node& level = ui::AddPanel(card, Place::At({0.5f, 0}, {0, -48}, {98, 58}),
                               Theme::Badge(isReached || isNext ? Theme::Purple : Theme::Lilac))
                      .GetNode();
    ui::AddText(level, std::to_string(cell.Level), Place::Fill(4, 2, 4, 0), Theme::OnCandy(Theme::Body));
}

}  // namespace

void PlayerProfilePopUp::RefreshRoad(const PlayerRewardRoadProgressData& progress) {
    // Stores the new level and compares the old one in a single step. Another name or look also
    // ends in Refresh, but leaves the cards alone because the level is the same.
    if (std::exchange(_shownLevel, progress.CurrentLevel) == progress.CurrentLevel) return;
    constexpr int Shown = 5;
    // The next level's card is larger: the others make room for it.
    constexpr float Step = 140, Room = 22;
    _cells->DestroyChildren();
    const std::vector<PlayerRewardRoadCellData> road = _editor->GetRoad();
    // The road begins with level 2, so the entry after level 7 has index 6. The maximum keeps the
    // upper bound of the clamp below from going under 0 on a road shorter than five.
    const int next = progress.CurrentLevel - 1, last = std::max(0, int(road.size()) - Shown);
    // Puts the next level in the middle where possible. On level 7 of a road with 20 entries, next
    // is 6 and last is 15, so first is 4 and the cards are 4 to 8. At either end of the road the
    // window stops at the edge.
    const int first = std::clamp(next - Shown / 2, 0, last);
    const int count = std::min(Shown, int(road.size()));
    // Centres the row around 0: five cards begin at -280 and end at 280.
    float x = -Step * float(count - 1) / 2;
    auto line = [&](Color color, float from, float to) {
        // A part without length gets no panel, such as the green one when the next level is the
        // first card.
        if (to > from)
            ui::AddPanel(*_cells, Place::Center({(from + to) / 2, 0}, {to - from, 18}),
                         {.top = color, .bottom = color, .radius = 0});
    };
    // The green line ends at the next level's card. At the top of the road next lies one past the
    // last entry; the clamp then ends the line at the last card.
    const float reached = x + Step * float(std::clamp(next - first, 0, count - 1));
    // The lines are added before the cards, so that the cards lie on top of them.
    line(Theme::Green.deep, x, reached);
    line(Color::Hex(0xe3d6c3), reached, -x);
    // The difference of the two comparisons is -1 before the next level, 0 at it and 1 after it. A
    // card at 140 after it thus moves to 162, and one at -140 before it to -162.
    for (int i = first; i < first + count; ++i, x += Step)
        AddCell(*_cells, x + Room * float((i > next) - (i < next)), road[size_t(i)], i == next);
}

void PlayerProfilePopUp::CheckName(const std::string& typed) {
    // The answer is the typed text, the text without its size marks, or the last valid name. A
    // name of 21 units brings back the last one and a hint; a letter that can't be drawn does so
    // without a hint.
    const NicknameValidator::Answer answer = _nameRules.ValidateNickname(typed);
    if (answer.isTooLong) ShowBigHint("Maximum symbols");
    // Writing without a notification keeps the correction from calling this method again.
    if (answer.text != typed) _nameInput->SetTextWithoutNotify(answer.text);
}

// Shows nothing of the player and needs no editor, so the help button can open it by its type
// alone.
void ProfileInfoPopUp::Build() {
    Window("Your level", Theme::Purple, {860, 900});
    Picture("player_profile_star", {0, 170}, 320, ui::Breathe());
    Text(
        "Every sticker of a finished book gives you a star. Stars raise your level, and every level has a "
        "reward!",
        {0, -120}, Theme::Body, {700, 240});
    Button({Theme::Green, "Got it!", [this] { HidePopUp(); }}, {0, -330});
}

}  // namespace profile
