#pragma once

#include <string>
#include <vector>

#include "live/event_pop_ups.h"

namespace events {

/// One dress of the event: what falls from the stickers, and how that is told.
struct FlowersSkinData {
    struct Page {
        const char *Sprite, *Text;
    };
    const char* SkinId;
    const char* InfoPopUp;  ///< The class that explains it.
    const char* MainIcon;   ///< The flower itself.
    ui::Theme::Candy Candy;
    std::vector<Page> Pages;
    std::vector<std::string> StartedTexts, GetYourRewardsTexts;
};

/// An unknown id wears the first.
const FlowersSkinData& GetFlowersSkin(const std::string& skinId);
/// Makes the pop-ups that explain them known.
void DefineFlowersInfoPopUps();

}  // namespace events
