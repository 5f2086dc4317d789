#pragma once

#include <string>

#include "frame/record.h"

namespace config {

/// The type of a reward. The names are also those of the pictures; there is no type 5.
enum class IAPPayoutType {
    hard_curr = 0,
    soft_curr = 1,
    meta_curr = 2,
    energy = 3,
    no_ads = 4,
    energy_blue = 6,
    sticker_book_hint = 7,
    battle_pass = 8,
    energy_infinity = 9,
    energy_blue_infinity = 10,
    droppable_item = 11,
    chest = 12,
    fruit_drop_destroy = 13,
    fruit_drop_shuffle = 14,
    star = 15,
    no_ads_infinity = 16,
    delivery = 17,
    flower = 18,
    energy_special = 19,
    player_profile_star = 20,
    auto_paste_booster = 21,
};

/// One reward, as every part of the game writes it.
struct IAPPayout {
    IAPPayoutType Type = IAPPayoutType::hard_curr;
    int Amount = 0;
    std::string Id;  ///< Which chest or which droppable item; empty for other types.
    RECORD(Type, Amount, Id)
    USABLE(Cut(Amount, 0, Most(Type)))

    static constexpr int Most(IAPPayoutType type) {
        using enum IAPPayoutType;
        // Given one after another, so there must not be too many.
        if (type == chest || type == droppable_item) return 100;
        const bool isTime = type == no_ads || type == energy_infinity || type == energy_blue_infinity;
        return isTime ? engine::usable::MostSeconds : engine::usable::MostAmount;
    }
    bool operator==(const IAPPayout&) const = default;
};

}  // namespace config
