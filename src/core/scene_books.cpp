#include "core/scene_books.h"

#include <algorithm>

#include "config/network_monitor.h"
#include "content/catalogue/sticker_books_informer.h"
#include "content/packs/level_data_loader.h"
#include "engine/input.h"
#include "engine/stage.h"
#include "engine/time.h"
#include "frame/app_events.h"
#include "frame/time_utils.h"
#include "live/icon_slots.h"
#include "services/ads/ad_service.h"
#include "ui/turns.h"

namespace core {

using content::LevelInfoPtr;
using frame::Service;

namespace {

/// How many seconds a player waits who could play other books meanwhile, and one who has none yet.
constexpr double Patience = 5, PatienceForTheFirst = 20;
/// After so many seconds without a touch the player is not in the middle of a merge.
constexpr float Pause = 4;
/// After so many a phone would have gone dark: the player has left the game open and gone away.
constexpr float LeftAlone = 300;

bool IsQuiet() {
    return engine::Input::Pointers().empty() && ui::IsScenePlayed() &&
           !Service<services::IAdService>().IsAnyAsked();
}

bool IsOutdated() {
    const auto* events = engine::Stage::Scene().GetInChildren<live::IconSlotService>();
    return events && events->IsOutdated();
}

}  // namespace

SceneBooks::SceneBooks(std::function<void()> reEnter) : _reEnter(std::move(reEnter)) {}

bool SceneBooks::IsThere(const LevelInfoPtr& book) {
    return content::Books().IsStickerBookDownloaded(book->Id);
}

size_t SceneBooks::CountThere() const {
    return size_t(std::ranges::count_if(_books, IsThere));
}

bool SceneBooks::IsAnyAwaited(const Books& awaited, double seconds) const {
    if (seconds < (CountThere() > 0 ? Patience : PatienceForTheFirst))
        return !std::ranges::all_of(awaited, IsThere);
    // What only has to be read from the device comes, however slow the phone is.
    return std::ranges::any_of(awaited, [](const LevelInfoPtr& book) {
        return !IsThere(book) && Service<content::ILevelDataLoader>().IsOnDevice(*book);
    });
}

engine::Routine SceneBooks::Load(Books books) {
    Stop();
    _books = std::move(books);
    std::erase(_books, nullptr);
    // Nobody waits twice for the same late book.
    Books awaited = _books;
    std::erase_if(awaited, [this](const LevelInfoPtr& book) {
        return std::ranges::count(_late, book->Id) > 0 &&
               !Service<content::ILevelDataLoader>().IsOnDevice(*book);
    });
    _download = engine::RunGlobal(Service<content::ILevelDataLoader>().DownloadLevels(_books, {}));
    const double begun = engine::Time::RealNow();
    while (_download.IsRunning() && IsAnyAwaited(awaited, engine::Time::RealNow() - begun))
        co_await engine::NextFrame();

    _late.clear();
    for (const LevelInfoPtr& book : _books)
        if (!IsThere(book)) _late.push_back(book->Id);
    if (!_late.empty()) _following = engine::RunGlobal(FollowLateOnes());
    _unPause = frame::AppEvents::OnUnPause().Subscribe([this] {
        // Whoever has only watched an ad plays on.
        const bool isAwaited = Service<services::IAdService>().IsAnyAsked();
        if (!isAwaited || frame::TimeUtils::GetTotalSecondsFromLastExit() > LeftAlone) WelcomeBack();
    });
    _watching = engine::RunGlobal(FollowEvents());
}

engine::Routine SceneBooks::FollowLateOnes() {
    const size_t wereThere = CountThere();
    _isNetworkBack = false;
    _networkEnabled =
        Service<config::INetworkMonitor>().OnNetworkEnabled.Subscribe([this] { _isNetworkBack = true; });
    std::function<bool()> isNetworkBack = [this] { return _isNetworkBack; };
    bool isTried = !_download.IsRunning();
    while (CountThere() == wereThere) {
        if (isTried) co_await engine::Until(isNetworkBack);
        _isNetworkBack = false;
        // The download goes on, but nobody who plays is told when it fails.
        _download.Stop();
        _download = engine::RunGlobal(Service<content::ILevelDataLoader>().DownloadSilently(_books));
        co_await _download;
        isTried = true;
    }
    // Who has nothing to play doesn't wait for a pause.
    _following = engine::RunGlobal(ReEnterInPause(wereThere > 0 ? Pause : 0));
}

void SceneBooks::WelcomeBack() {
    if (!IsOutdated()) return;
    ui::EndTurns();  // The new events greet on the new visit.
    _following.Stop();
    _following = engine::RunGlobal(ReEnterInPause(IsQuiet() ? 0 : Pause));
}

engine::Routine SceneBooks::FollowEvents() {
    // In game seconds: a single frame that takes long is a hitch, and nobody has gone away.
    for (double touched = engine::Time::Now();; co_await engine::NextFrame()) {
        const double now = engine::Time::Now();
        if (!engine::Input::Pointers().empty()) touched = now;
        if (now - touched <= LeftAlone) continue;
        WelcomeBack();
        touched = now;
    }
}

engine::Routine SceneBooks::ReEnterInPause(float pause) {
    double lastPlayed = engine::Time::RealNow();
    while (engine::Time::RealNow() - lastPlayed <= pause) {
        co_await engine::NextFrame();
        if (!IsQuiet()) lastPlayed = engine::Time::RealNow();
    }
    _reEnter();
}

void SceneBooks::Stop() {
    _networkEnabled.Disconnect();
    _unPause.Disconnect();
    _download.Stop();
    _following.Stop();
    _watching.Stop();
}

}  // namespace core
