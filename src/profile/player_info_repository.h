#pragma once

#include <functional>
#include <string>

#include "frame/saved.h"
#include "profile/player_profile_editor.h"

namespace profile {

/// What the game remembers of the player's profile.
class PlayerInfoRepository {
  public:
    /// The chosen looks, as positions in their lists.
    const frame::SavedIntWrapper IconIndex{"player_info_icon_index", 0};
    const frame::SavedIntWrapper BackgroundIndex{"player_info_background_index", 0};
    const frame::SavedStringWrapper Name{"player_info_name", IPlayerProfileEditor::FirstName};
    /// Set once the stickers pasted before there was a profile have become stars.
    const frame::SavedBoolWrapper IsPastedStickersStarsMigrationCompleted{
        "player_info_pasted_stickers_stars_migration_completed"};

    int Stars() const { return _stars; }
    void AddStars(int amount);
    /// The id is made and stored at first use, and kept for ever.
    std::string Id() const;

    bool IsRewardCollected(const std::string& rewardId) const { return Reward(rewardId); }
    void MarkRewardCollected(const std::string& rewardId) { Reward(rewardId) = true; }

    /// Begins a new player with another id. Collected rewards stay collected.
    void Clear();

    /// An id of eight letters and digits, all equally likely if the bytes are.
    static std::string CreateId(const std::function<int()>& nextByte);

  private:
    static frame::SavedBoolWrapper Reward(const std::string& id) {
        return frame::SavedBoolWrapper("player_info_" + id + "_is_reward_collected");
    }
    frame::SavedIntWrapper _stars{"player_info_stars", 0};
    frame::SavedStringWrapper _id{"player_info_id"};
};

}  // namespace profile
