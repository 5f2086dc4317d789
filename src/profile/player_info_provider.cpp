/*
 * Holds the player's profile and tells listeners when it changes. The lasting values are in the
 * repository, while the road, built from the config in Initialize, works out levels and rewards
 * from the stars. Until then the road's readers answer with level 0 or empty data. The public
 * methods that change something store it first and raise Changed afterwards, so a listener reads
 * the new values; Initialize raises nothing.
 */
#include "profile/player_info_provider.h"

#include <algorithm>

#include "economy/currency/payout_handler.h"
#include "engine/utf8.h"
#include "frame/audio_service.h"
#include "frame/constants.h"
#include "frame/data_extensions.h"
#include "frame/popups/pop_up_service.h"
#include "profile/player_profile_pop_up.h"

namespace profile {

PlayerInfoProvider::PlayerInfoProvider(Sprites icons, Sprites backgrounds)
    : _icons(std::move(icons)), _backgrounds(std::move(backgrounds)) {}

void PlayerInfoProvider::Initialize(const PlayerInfoConfig& config) {
    // Each load replaces the road with one for the given config. The stars survive this because
    // the repository keeps them.
    _road.emplace(config, _repository);
    ConvertPastedStickers();
}

void PlayerInfoProvider::ConvertPastedStickers() {
    // Initialize runs at each load. Without this saved flag the same stickers would be counted
    // again every time.
    if (_repository.IsPastedStickersStarsMigrationCompleted) return;
    // The stars must come first: they decide which levels are reached, and so which rewards the
    // next step marks.
    _road->AddStars(frame::Constants::PastedStickersCount());
    // Stickers that were pasted before levels existed raise the level but pay no rewards.
    _road->MarkUncollectedRewardsCollected();
    _repository.IsPastedStickersStarsMigrationCompleted = true;
}

// Falls back on the first sprite when the saved index has no entry, as when the list has become
// shorter: index 7 in a list of five shows sprite 0. An empty list gives null.
engine::Sprite PlayerInfoProvider::Find(const Sprites& sprites, int index) {
    if (sprites.empty()) return nullptr;
    const engine::Sprite* chosen = frame::GetOrNull(sprites, index);
    return chosen ? *chosen : sprites.front();
}

void PlayerInfoProvider::Choose(const Sprites& sprites, const engine::Sprite& chosen,
                                const frame::SavedIntWrapper& index) {
    // The look is saved as its position in the list, so changing the order of the sprites changes
    // what players see.
    auto found = std::ranges::find(sprites, chosen);
    if (found == sprites.end()) return;
    index = int(found - sprites.begin());
    Changed.Raise();
}

void PlayerInfoProvider::ChangeName(const std::string& name) {
    const std::string trimmed = engine::Utf8::Trimmed(name);
    if (trimmed.empty()) return;
    _repository.Name = trimmed;
    Changed.Raise();
}

void PlayerInfoProvider::AddStars(int amount) {
    // Before Initialize there is no road to count on, and the stars are dropped, not kept for
    // later.
    if (!_road || amount <= 0) return;
    _road->AddStars(amount);
    Changed.Raise();
}

bool PlayerInfoProvider::IsLevelUp(int activeStickersCount) const {
    // Compares two levels and changes nothing: with 8 stars and 3 more it asks which level 11
    // stars would reach.
    return _road && _road->Level() < _road->CalculateLevelByStars(Stars() + activeStickersCount);
}

PlayerRewardRoadProgressData PlayerInfoProvider::GetLevelProgress(int totalStars) const {
    return _road ? _road->GetLevelProgress(totalStars) : PlayerRewardRoadProgressData();
}

economy::Payouts PlayerInfoProvider::GetUncollectedRewards() const {
    return _road ? _road->CalculateUncollectedRewards() : economy::Payouts();
}

void PlayerInfoProvider::MarkUncollectedRewardsCollected() {
    // True only if there is a road, so the next line needs no check of its own. Callers must fetch
    // the rewards before this call, since marked ones are no longer returned.
    if (!HasUncollectedRewards()) return;
    _road->MarkUncollectedRewardsCollected();
    Changed.Raise();
}

std::vector<PlayerRewardRoadCellData> PlayerInfoProvider::GetRoad() const {
    return _road ? _road->GetCells() : std::vector<PlayerRewardRoadCellData>();
}

void PlayerInfoProvider::ShowProfilePopUp() {
    frame::Service<frame::IPopUpService>().GetPopUp<PlayerProfilePopUp>().ShowPopUp(*this, _icons,
                                                                                    _backgrounds);
}

// Both functions keep a reference to the profile, which must therefore live as long as they can be
// called.
void ConnectProfile(PlayerInfoProvider& profile, economy::PayoutHandler& payouts) {
    frame::Constants::PlayerLevel = [&profile] { return profile.Level(); };
    payouts[economy::IAPPayoutType::player_profile_star].Grant = [&profile](const economy::IAPPayout& payout,
                                                                            const std::string&) {
        profile.AddStars(payout.Amount);
        frame::Service<frame::IAudioService>().PlaySound(frame::KindOfSound::PlayerProfileStar);
    };
}

}  // namespace profile
