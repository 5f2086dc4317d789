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
    const char* InfoPopUp;      ///< The class that explains it.
    const char* EventViewIcon;  ///< The event's.
    const char* MainIcon;       ///< The flower itself.
    ui::Theme::Candy Candy;
    engine::Color TrailColor;  ///< Behind flying flowers.
    std::vector<Page> Pages;
    std::vector<std::string> StartedTexts, GetYourRewardsTexts;

    live::EventSkin ForPopUps(const std::string& title) const;
    /// Colours the paper of a pop-up and strews flowers along its edges.
    void FillBackground(engine::Node& place) const;
};

/// An unknown id wears the first.
const FlowersSkinData& GetFlowersSkin(const std::string& skinId);
/// Makes the pop-ups that explain them known.
void DefineFlowersInfoPopUps();

}  // namespace events
