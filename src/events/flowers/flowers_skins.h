#pragma once

#include <string>
#include <vector>

#include "live/event_pop_ups.h"

namespace events {

/// One skin of the event: the things that fall from stickers, with their texts and pictures.
struct FlowersSkinData {
    struct Page {
        const char *Sprite, *Text;
    };
    const char* SkinId;
    const char* InfoPopUp;      ///< The class of the pop-up that explains the event.
    const char* EventViewIcon;  ///< The event's picture.
    const char* MainIcon;       ///< The flower itself.
    ui::Theme::Candy Candy;
    engine::Color TrailColor;  ///< Behind flying flowers.
    std::vector<Page> Pages;
    std::vector<std::string> StartedTexts, GetYourRewardsTexts;

    live::EventSkin ForPopUps(const std::string& title) const;
    /// Colours the paper of a pop-up and strews flowers along its edges.
    void FillBackground(engine::Node& place) const;
};

/// Unknown ids get the first skin.
const FlowersSkinData& GetFlowersSkin(const std::string& skinId);
/// Defines the pop-ups that explain the event.
void DefineFlowersInfoPopUps();

}  // namespace events
