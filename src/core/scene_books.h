#pragma once

#include <functional>
#include <string>
#include <vector>

#include "content/catalogue/level_configs_container.h"
#include "engine/routine.h"
#include "engine/signal.h"

namespace core {

/// Brings the books of one visit to a scene. A book that is late keeps nobody from those that are there: the
/// scene opens without it, and the visit begins anew once it has come and the player makes a pause. So it
/// does for a player who comes back from another app, or has left the game alone, when other events are on.
/// Each scene with books has one of these for all its visits.
class SceneBooks {
  public:
    explicit SceneBooks(std::function<void()> reEnter);
    ~SceneBooks() { Stop(); }

    /// Ends when the scene can open. The books that are missing then still come, if they can be had.
    engine::Routine Load(std::vector<content::LevelInfoPtr> books);
    /// The scene is left.
    void Stop();

  private:
    using Books = std::vector<content::LevelInfoPtr>;
    static bool IsThere(const content::LevelInfoPtr& book);
    size_t CountThere() const;
    bool IsAnyAwaited(const Books& awaited, double seconds) const;
    engine::Routine FollowLateOnes();
    void WelcomeBack();
    engine::Routine FollowEvents();
    engine::Routine ReEnterInPause(float pause);

    std::function<void()> _reEnter;
    Books _books;
    /// The ids of books that came too late for the last visit.
    std::vector<std::string> _late;
    bool _isNetworkBack = false;
    engine::RoutineHandle _download, _following, _watching;
    engine::Connection _networkEnabled, _unPause;
};

}  // namespace core
