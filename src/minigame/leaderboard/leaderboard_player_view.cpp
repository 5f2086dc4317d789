/*
 * Builds a leaderboard row once with empty contents and fills it from a data record whenever
 * SetData is called. A view may show one player after another, so SetData sets each changing part
 * anew and leaves nothing of the player before. GetLeaderboardIcon is separate: it picks the face
 * that goes into such a record.
 */
#include "minigame/leaderboard/leaderboard_player_view.h"

#include <fmt/format.h>

#include <unordered_map>

#include "engine/random.h"

namespace minigame {

using namespace engine;
namespace Theme = ui::Theme;

namespace {

constexpr int IconsCount = 12;

PanelStyle Ground(bool isMainPlayer) {
    PanelStyle style = Theme::Card();
    style.radius = 32, style.rim = 5, style.edge = 6;
    // Only the colours differ for the player's own row, so a view keeps its shape when it passes
    // to somebody else.
    if (isMainPlayer) style.top = Color::Hex(0xfff0b8), style.bottom = Color::Hex(0xffdf85);
    return style;
}

}  // namespace

Sprite GetLeaderboardIcon(const std::string& id) {
    static std::unordered_map<std::string, int> iconById;
    // A single lookup both finds and inserts. A new id starts with 0 and gets its number from 1 to
    // 12 at once; the upper bound of Range is exclusive. Different players can share a face.
    const auto [icon, isNew] = iconById.try_emplace(id);
    if (isNew) icon->second = Random::Shared().Range(1, IconsCount + 1);
    return Sprites::Get(fmt::format("avatar_{}", icon->second));
}

LeaderboardPlayerView& LeaderboardPlayerView::Build(Node& parent) {
    Node& node = parent.AddChild("Player", Place::Center({0, 0}, Size));
    auto& view = node.Add<LeaderboardPlayerView>();
    view._ground = node.Add<Panel>(Ground(false));
    // Medal and place number sit on the same spot, and SetData lets one of them be seen.
    view._medal = ui::AddPicture(node, "medal_1", {-356, 2}, Vec2(84));
    view._place = ui::AddText(node, "", Place::Center({-356, 3}, {112, 60}), Theme::Text(Theme::Body));
    view._playerProfileVisualiser =
        profile::PlayerProfileVisualiser::Create(node, Place::Center({-246, 2}, Vec2(92)));
    TextStyle text = Theme::Text(Theme::Body);
    text.align = Align::Left;
    text.wrap = false;
    // A copy, so that switching marks off for the name leaves the score's style alone.
    TextStyle name = text;
    name.marks = false;  // players choose them
    view._username = ui::AddText(node, "", Place::Center({-16, 3}, {330, 70}), name);
    ui::AddPicture(node, "trophy", {208, 3}, Vec2(58));
    view._score = ui::AddText(node, "", Place::Center({318, 3}, {150, 70}), text);
    return view;
}

void LeaderboardPlayerView::SetData(const LeaderboardPlayerViewData& data) {
    // Also keeps the sprite name within medal_1 to medal_3. Any other place, even 0, is written as
    // a number.
    const bool hasMedal = data.PlaceIndex >= 1 && data.PlaceIndex <= 3;
    // Set for other players too, as the view may have shown the player's own row before.
    _ground->SetStyle(Ground(data.IsMainPlayer));
    _medal->GetNode().SetActive(hasMedal);
    if (hasMedal) _medal->SetSprite(Sprites::Get(fmt::format("medal_{}", data.PlaceIndex)));
    _place->SetText(hasMedal ? "" : std::to_string(data.PlaceIndex));
    _username->SetText(data.Username);
    _score->SetText(std::to_string(data.Score));
    // The player's own row shows the face that the player has chosen.
    const auto* player =
        data.IsMainPlayer ? frame::AllServices::Container().Single<profile::IPlayerInfoProvider>() : nullptr;
    // Without a player provider, the face comes from the row's data and the background is the same
    // for everybody.
    _playerProfileVisualiser->Initialize(player ? player->Icon() : data.Icon,
                                         player ? player->Background() : Sprites::Get("frame_6"));
}

}  // namespace minigame
