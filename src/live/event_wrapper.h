#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/math.h"
#include "engine/signal.h"
#include "frame/moments.h"
#include "frame/saved.h"
#include "live/event_schedule.h"

namespace live {

struct BattlePassConfig;

using EventRow = std::shared_ptr<UniqueEventInfo>;
using LevelGetter = std::function<int()>;

/// What the game remembers of one run. Each run has its own id and starts with nothing remembered.
class UniqueEventWrapperRepository {
  public:
    explicit UniqueEventWrapperRepository(const std::string& id);
    frame::SavedBoolWrapper IsStarted;
    frame::SavedTimeSaveWrapper OfflineTimeStart;
    bool IsEnded() const { return _isEnded && (!_overSince.IsHasSaves() || _overSince.IsPast()); }
    void SetEnded() const;
    void SetOver() const;
    void SetUnderWay() const;
    void ClearSaves() const;
    frame::LastTime Seen;

  private:
    frame::SavedBoolWrapper _isEnded;
    frame::LastTime _overSince;  ///< None when the end has nothing to do with the clock.
};

/// One run of a live event: its state, when that changes, and whether it was started or has ended. Nothing is
/// cached: every answer holds for this moment. Each kind of event derives a class with its rules from this
/// one and names it, together with its views, in an EventKind.
///
/// A new configuration brings new wrappers. Code that still holds an old one reads and writes the same stored
/// state.
class UniqueEventWrapper {
  public:
    UniqueEventWrapper(EventRow row, LevelGetter level);
    virtual ~UniqueEventWrapper() = default;
    UniqueEventWrapper(const UniqueEventWrapper&) = delete;
    UniqueEventWrapper& operator=(const UniqueEventWrapper&) = delete;

    const std::string& Id() const { return _row->Id; }
    /// Of the event's contents. It stays as it was when the run started.
    const std::string& UniqueId() const { return _row->UniqueEventId; }
    /// The name under which players know this run; empty when it has none of its own.
    virtual std::string Title() const { return {}; }
    live::UniqueEventType UniqueEventType() const { return _row->UniqueEventType; }
    /// None once the run was started: it stays open though new settings ask for a higher level.
    int AccessibilityLevel() const { return IsStarted() ? 0 : _row->AccessibilityLevel; }
    virtual bool IsPlayerReachedAccessibilityLevel() const { return _level() >= AccessibilityLevel(); }

    /// Also NotAvailable for a player who did not start the event in time.
    virtual UniqueEventState State() const;
    TimeSave GetEventStateStartTime(UniqueEventState state) const;
    TimeSave GetEventStateEndTime(UniqueEventState state) const;
    /// Below 0 once the run is over.
    virtual double CalculateSecondsUntilChangeState() const;
    double CalculateCurrentStateDuration() const;
    /// Whether the player can play the event from one moment to the other without a break.
    bool IsAvailableDuring(const TimeSave& start, const TimeSave& end) const;

    bool IsStarted() const { return _repository.IsStarted; }
    bool IsEnded() const { return _repository.IsEnded(); }
    /// Started, and neither ended nor over.
    bool IsUnderWay() const;
    /// Ends the run: the player has taken its rewards or refused the last chance for them. What was done
    /// while the event was available ends it for good.
    void SetEnded() { State() == UniqueEventState::Available ? _repository.SetEnded() : SetOver(); }
    /// Ends the run because its time is over. That doesn't count before this moment, since the clock may be
    /// ahead.
    void SetOver() { _repository.SetOver(); }
    /// The player has opened or played the event, or was greeted by it.
    void SetSeen() { _repository.Seen.SetNow(); }
    /// Whether that happened no more than so many seconds ago. When the event has begun or ended since, it is
    /// news.
    bool IsSeenWithin(double seconds) const;
    /// Starts the event for this player; every place that shows the event calls it. True only for the one
    /// call that starts the run. While the event may not start, call it again later.
    bool TrySetStarted();

    // For the event's own rules.
    /// Chooses its contents and begins with fresh progress; ends by calling the base.
    virtual void SetStarted() { _repository.IsStarted = true; }
    /// Whether the event may show itself at all.
    virtual bool IsCanCreateView() const { return true; }
    virtual bool IsCanSetStarted() const { return IsCanCreateView(); }
    /// Once started: whether the configuration still holds the contents chosen for the player. Without them
    /// nothing is shown.
    virtual bool HasContents() const { return true; }
    /// The downloaded packs that the event needs while it can be seen, without the skin of its pass.
    virtual std::vector<std::string> Packs() const { return {}; }
    /// Whether the player has won something in it and not taken it yet.
    virtual bool IsHasReward() const;
    /// The player has done everything in the event, so no notification needs to warn of its end.
    virtual bool IsComplete() const { return false; }
    /// A sticker of this book was finished at this place, on a board that shows the event. Count it here and
    /// not in a view, which need not exist. Check State first: the event may only be announced, or be ending.
    virtual void HandleCollect(const std::string&, engine::Vec2) {}
    /// Whether something flies to the event's view from finished stickers.
    virtual bool IsFedByStickers() const { return false; }
    /// Two stickers were merged at this place.
    virtual void HandleMerge(engine::Vec2) {}
    /// The player has gained this much for the event, from this place in the world; the event's view shows
    /// it.
    engine::Signal<int, engine::Vec2> Gained;
    /// Whether the event's icon wears a dot.
    virtual bool CalculateIsNotificationActive() const { return false; }
    /// Its pass; null for an event without one.
    virtual const BattlePassConfig* Pass() const { return nullptr; }
    /// Called at each load for an event that was started: gives what the player has paid for if the game was
    /// closed before it could be given. The pass is taken care of already. See IAPService::TakeUnfinished.
    virtual void GiveUnfinished() {}
    /// Called before the main board opens: brings the player's things there from where they are out of reach.
    virtual void BringHome() {}
    /// Called once all events of a new configuration exist.
    virtual void LateInitialize() {}
    /// Called when a new configuration replaces this wrapper.
    virtual void Dispose() {}

    virtual void ExtendDuration(int seconds);
    /// Begins the run anew: it starts now and lasts this long.
    virtual void SetDuration(int seconds);
    /// Begins the run anew between these two moments, without announcement and ending.
    void RestartSchedule(const TimeSave& start, const TimeSave& end);

  protected:
    const UniqueEventInfo& Row() const { return *_row; }
    int Level() const { return _level(); }

  private:
    void Initialize();
    bool IsTooLateToStart() const;
    void Forget();
    bool CalculateIsCanStartByCriticalStartTime();

    EventRow _row;
    LevelGetter _level;
    UniqueEventWrapperRepository _repository;
    frame::SavedIntWrapper _endOffset;
    EventSchedule _schedule;
};

/// An event that players of a lower level already see, though they cannot take part yet.
class PreviewableUniqueEventWrapper : public UniqueEventWrapper {
  public:
    PreviewableUniqueEventWrapper(EventRow row, LevelGetter level, bool isPreviewSupported = true,
                                  int previewStartLevel = 2);

    void LateInitialize() override { _isPreviewInitialized = true; }
    bool IsCanSetStarted() const override;
    bool IsPreviewEnabled() const { return _isPreviewInitialized && _isPreviewSupported; }
    bool IsPreviewActive() const;
    bool IsPlayerReachedPreviewLevel() const { return _realLevel() >= _previewStartLevel; }
    bool IsPlayerReachedAccessibilityLevel() const override { return _realLevel() >= AccessibilityLevel(); }
    bool IsCanCreateByLevel() const;
    std::string PreviewHintText() const;

  private:
    LevelGetter _realLevel;
    bool _isPreviewSupported;
    int _previewStartLevel;
    bool _isPreviewInitialized = false;
};

}  // namespace live
