/*
 * Shows a long leaderboard with 16 row views that the layout uses again and again while the data
 * grows in _rows. ShowPopUp loads a page around the player, and scrolling near either end makes
 * LoadMore ask for the next one. Each page passes through Take, which adds names and faces, and is
 * then put into _rows before the layout hears of it, because the layout calls ShowRow to read from
 * there. _isLoading keeps scrolling from starting a second request meanwhile.
 */
#include "minigame/leaderboard/local_leaderboard_screen.h"

#include <algorithm>

#include "frame/popups/pop_up_service.h"
#include "minigame/leaderboard/user_names_provider.h"
#include "platform/local_leaderboards.h"

namespace minigame {

using namespace engine;
using platform::ILeaderboards;
namespace Theme = ui::Theme;

namespace {

// The list is 1410 high and a row with its spacing takes 130, so about 11 rows are in sight and
// the other views are spare for scrolling.
constexpr int PageLength = 30, ViewsCount = 16;
/// The next page is asked for when the player is this many rows from the list's end.
constexpr int Ahead = 8;
constexpr float Spacing = 14;
constexpr Vec2 SheetSize{960, 1600};

}  // namespace

void LocalLeaderboardScreen::Build() {
    Window("All places", Theme::Purple, SheetSize);
    Node& list = Sheet().AddChild("List", Place::Center({0, -40}, {880, SheetSize.y - 190}));
    _scroll = list.Add<Scroll>(Axis::Vertical);
    _layout = list.Add<ui::RecyclingLayout>(
        *_scroll, ui::RecyclingLayout::Options{.itemSize = LeaderboardPlayerView::Size.y,
                                               .spacing = Spacing,
                                               .startOffset = Spacing,
                                               .endOffset = Spacing});
    // The pointers don't own the views, which belong to the scroll's content.
    for (int i = 0; i < ViewsCount; ++i) _items.push_back(&LeaderboardPlayerView::Build(_scroll->Content()));
    Keep(_layout->OnUpdate.Subscribe([this](ui::ILayoutItem& item) { ShowRow(item); }));
    Keep(_scroll->Changed.Subscribe([this] { LoadMore(); }));
}

void LocalLeaderboardScreen::ShowPopUp(ILeaderboards& leaderboards, const std::string& board) {
    _leaderboards = &leaderboards;
    _board = board;
    // Empty rows also make LoadMore return at once, which covers the moment when the pop-up opens
    // and _isLoading isn't set yet.
    _rows.clear();
    _isComplete = false;
    // This is the base class's version without arguments, reachable here through the using
    // declaration in the class.
    ShowPopUp();
    _isLoading = true;
    leaderboards.LoadScores(
        board, ILeaderboards::Start::PlayerCentered, PageLength, [this](const auto& page) {
            Take(page, [this](LeaderboardDataProvider::Rows rows) {
                // The layout gets the number of rows next, so the new ones must already be in
                // place.
                _rows.assign(rows.begin(), rows.end());
                _isLoading = false;
                _layout->Initialize(int(_rows.size()));
                _layout->SetDynamic(_items);
                const auto player = std::ranges::find(_rows, true, &LeaderboardPlayerViewData::IsMainPlayer);
                // Aims four rows before the player, so that some better ones are in sight: index
                // 14 scrolls to 10, and index 2 to 0.
                _layout->AutoScrollToActualGroup(std::max(int(player - _rows.begin()) - 4, 0));
            });
        });
}

void LocalLeaderboardScreen::Take(const ILeaderboards::Page& page,
                                  std::function<void(LeaderboardDataProvider::Rows)> done) {
    std::vector<std::string> ids;
    for (const auto& score : page.Scores) ids.push_back(score.PlayerId);
    // The page is captured by value, since the profiles may arrive after the caller's page is
    // gone. They are matched by position, so profile i must belong to score i.
    _leaderboards->LoadProfiles(ids, [page, done = std::move(done)](const auto& profiles) {
        LeaderboardDataProvider::Rows rows;
        // Static, so that names given out on one page are still known on later pages and when the
        // screen is opened again.
        static UserNamesProvider names(Random::Shared());
        for (size_t i = 0; i < page.Scores.size(); ++i) {
            const auto& score = page.Scores[i];
            const std::string& name = profiles[i].UserName;
            rows.push_back({score.PlayerId, score.Rank,
                            name.empty() ? names.GetUserName(score.PlayerId, score.Rank) : name,
                            GetLeaderboardIcon(score.PlayerId), score.Value,
                            score.PlayerId == page.Player.PlayerId});
        }
        done(std::move(rows));
    });
}

void LocalLeaderboardScreen::ShowRow(ui::ILayoutItem& item) {
    // The cast holds because _items is filled with LeaderboardPlayerView objects alone. The index
    // isn't checked, so _rows must never be shorter than what the layout was told.
    static_cast<LeaderboardPlayerView&>(item).SetData(_rows[size_t(item.IndexFromList)]);
}

void LocalLeaderboardScreen::LoadMore() {
    if (_isLoading || _rows.empty()) return;
    const float step = LeaderboardPlayerView::Size.y + Spacing;
    // The scroll offset counted in rows: 1300 units are 10 rows.
    const float seen = _scroll->Content().AnchoredPosition().y / step;
    // With 30 rows, fewer than 8 scrolled past asks for better places, unless the first row is
    // already place 1. More than 30 - 16 - 8 = 6 asks for lower ones. Between 6 and 8 both can
    // hold, and then the start goes first.
    const bool isAtStart = seen < float(Ahead) && _rows.front().PlaceIndex > 1;
    const bool isAtEnd = seen > float(int(_rows.size()) - ViewsCount - Ahead) && !_isComplete;
    if (!isAtStart && !isAtEnd) return;
    _isLoading = true;
    // The outermost place loaded so far is where the next page joins on. A negative count asks for
    // the places before it.
    const int rank = isAtStart ? _rows.front().PlaceIndex : _rows.back().PlaceIndex;
    _leaderboards->LoadMoreScores(
        _board, rank, isAtStart ? -PageLength : PageLength, [this, isAtStart](const auto& page) {
            Take(page, [this, isAtStart](LeaderboardDataProvider::Rows rows) {
                _rows.insert(isAtStart ? _rows.begin() : _rows.end(), rows.begin(), rows.end());
                // An empty page at the end means there is no more to ask for. The start needs no
                // such flag, as place 1 marks it.
                if (!isAtStart) _isComplete = rows.empty();
                isAtStart ? _layout->NotifyItemsInsertedAtStart(int(rows.size()))
                          : _layout->NotifyItemsAddedToEnd(int(rows.size()));
                // Lowered after the layout has taken the rows, so a scroll change that this sets
                // off can't start another request halfway.
                _isLoading = false;
            });
        });
}

void SetUpLeaderboardScreen() {
    // The pop-up is looked up when the screen is opened and not here, so the pop-up service
    // needn't be ready at set-up.
    platform::LocalLeaderboards::Screen = [](ILeaderboards& leaderboards, const std::string& board) {
        frame::Service<frame::IPopUpService>().GetPopUp<LocalLeaderboardScreen>().ShowPopUp(leaderboards,
                                                                                            board);
    };
}

}  // namespace minigame
