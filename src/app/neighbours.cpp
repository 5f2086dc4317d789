#include "app/neighbours.h"

#include <algorithm>
#include <random>

#include "economy/currency/payout_handler.h"
#include "frame/audio_service.h"

namespace app {

const std::string& PlayerIdentity::Id() {
    if (!_id.empty()) return _id;
    if (_saved.IsHasSaves()) return _id = _saved;
    // Not the game's own random source: two players who started with the same seed must differ.
    constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
    std::random_device random;
    std::uniform_int_distribution<size_t> letter(0, alphabet.size() - 1);
    for (int i = 0; i < 8; ++i) _id += alphabet[letter(random)];
    _saved = _id;
    return _id;
}

void CountRewardsForLater(economy::PayoutHandler& payouts) {
    auto count = [&payouts](economy::IAPPayoutType type, const char* key) {
        payouts[type].Grant = [saved = frame::SavedIntWrapper(key), type](const economy::IAPPayout& payout,
                                                                          auto&) {
            saved = economy::SafeSum(saved, std::max(0, payout.Amount));
            if (type == economy::IAPPayoutType::player_profile_star)
                frame::Service<frame::IAudioService>().PlaySound(frame::KindOfSound::PlayerProfileStar);
        };
    };
    count(economy::IAPPayoutType::delivery, "delivery_ready_to_send_count");
    count(economy::IAPPayoutType::player_profile_star, "player_info_stars");
}

}  // namespace app
