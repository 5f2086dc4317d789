#pragma once

#include <string>

#include "engine/signal.h"
#include "frame/time_save.h"

namespace events {

/// A racer's progress: everything needed to show or rank it.
class IRacerProgress {
  public:
    virtual ~IRacerProgress() = default;
    virtual int Score() const = 0;
    virtual frame::TimeSave AddedScoreDate() const = 0;
    /// Negative when this racer is ahead.
    virtual int CompareTo(const IRacerProgress* other) const;
};

namespace RacerProgressComparer {
/// The higher score is ahead; of two equal ones, the score that was reached earlier.
int DefaultCompare(const IRacerProgress& current, const IRacerProgress* other);
}  // namespace RacerProgressComparer

/// Any racer, the player included. A racer's progress is stored under its id, so that it continues after a
/// restart.
class RaceEntity : public IRacerProgress {
  public:
    struct Data {
        int Id = 0;  ///< 0 is the player.
        std::string Name;
        int IconId = 0;
        int TargetScore = 0;  ///< The greatest possible score.
    };
    explicit RaceEntity(Data data);
    /// The key under which the racer's icon is stored.
    static std::string IconKey(int id);

    /// Raised after every write, also of the same score.
    engine::Signal<> OnScoreChanged;
    const int Id;
    int Position = 0;  ///< 1 for the leader; 0 until the field is ranked.
    bool IsPrizePosition = false;

    int Score() const override { return _score; }
    frame::TimeSave AddedScoreDate() const override { return _addedScoreDate; }
    std::string Name() const { return _name; }
    int IconId() const { return _iconId; }
    bool IsTargetScore() const { return Score() >= _newcomer.TargetScore; }

    /// Ignores a change that is not above 0.
    virtual void AddScore(int delta);
    /// For testers: changes the score in both directions. Only the target limits it.
    void FastAddScore(int delta);

    /// For a new tour: forgets the progress of this racer's id in the last one.
    virtual void CreateNewData() = 0;
    /// For a tour that goes on after a restart.
    virtual void LoadData() {}

  protected:
    void StoreScore(int score);
    void ForgetScore() { _score.Delete(); }
    void StoreAsNewcomer();

  private:
    Data _newcomer;
    frame::SavedIntWrapper _score;
    frame::SavedStringWrapper _name;
    frame::SavedIntWrapper _iconId;
    frame::SavedTimeSaveWrapper _addedScoreDate;
};

class RacePlayer : public RaceEntity {
  public:
    RacePlayer(int iconId, int targetScore) : RaceEntity({0, "You", iconId, targetScore}) {}
    void CreateNewData() override { ForgetScore(); }
};

/// A simulated rival.
class RaceBot : public RaceEntity {
  public:
    RaceBot(Data data, int maxScore) : RaceEntity(std::move(data)), _maxScore(maxScore) {}
    /// Brings the bot from where it was left to the present, however long ago that was.
    virtual void Process() = 0;
    void AddScore(int delta) override;
    void CreateNewData() override;
    void LoadData() override;

  protected:
    int MaxScore() const { return _maxScore; }
    /// Takes the bot back to the tour's start, from where Process runs its race again.
    virtual void Restart() { ForgetScore(); }

  private:
    int _maxScore;
};

}  // namespace events
