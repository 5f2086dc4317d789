#include "profile/player_info_repository.h"

#include <random>

#include "economy/iap_payout.h"

namespace profile {

void PlayerInfoRepository::AddStars(int amount) {
    _stars += amount;
}

std::string PlayerInfoRepository::Id() const {
    if (_id.IsHasSaves()) return _id;
    // The game's own random source won't do: two players who started with the same seed must differ.
    std::random_device random;
    const std::string id = CreateId([&random] { return int(random() & 255); });
    _id = id;
    return id;
}

void PlayerInfoRepository::Clear() {
    _stars.Delete();
    IconIndex.Delete();
    BackgroundIndex.Delete();
    Name.Delete();
    _id.Delete();
    IsPastedStickersStarsMigrationCompleted.Delete();
}

std::string PlayerInfoRepository::CreateId(const std::function<int()>& nextByte) {
    constexpr std::string_view Alphabet = "0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";
    constexpr int Length = 8;
    // The largest multiple of the alphabet's length that a byte can hold.
    constexpr int Limit = 256 - 256 % int(Alphabet.size());
    std::string id;
    while (id.size() < Length)
        if (int byte = nextByte(); byte < Limit) id += Alphabet[size_t(byte) % Alphabet.size()];
    return id;
}

}  // namespace profile
