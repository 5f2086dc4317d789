#include "events/flowers/flowers_skins.h"

#include <algorithm>

#include "frame/popups/pop_up_service.h"

namespace events {

namespace Theme = ui::Theme;
using engine::Color;

namespace {

const FlowersSkinData Skins[] = {
    {"flowers",
     "FlowersEventInfoPopUp",
     "bouquet",
     "flower",
     {Color::Hex(0xffa9cf), Color::Hex(0xf06ba8)},
     Color::Hex(0xffc4de),
     {{"sunflower", "Finished stickers drop flowers"},
      {"flower", "Flowers fill your pass"},
      {"gift", "Each level brings a gift"}},
     {"Everything is in bloom! Gather flowers and win gifts", "Your stickers are full of flowers"},
     {"Your garden has grown: gifts are waiting for you"}},
    {"egg_hunt",
     "FlowersEggHuntInfoPopUp",
     "chick",
     "egg",
     Theme::Yellow,
     Color::Hex(0xffe08a),
     {{"chick", "Finished stickers hide eggs"},
      {"egg", "Eggs fill your pass"},
      {"gift", "Each level brings a gift"}},
     {"The hunt is on! Where are the eggs?", "Somebody has hidden eggs in your stickers"},
     {"You found so many: gifts are waiting for you"}},
    {"summer_vibes",
     "FlowersSummerVibesInfoPopUp",
     "sailboat",
     "pineapple",
     Theme::Blue,
     Color::Hex(0xffd35c),
     {{"sailboat", "Finished stickers drop pineapples"},
      {"pineapple", "Pineapples fill your pass"},
      {"gift", "Each level brings a gift"}},
     {"Sun, sea and pineapples! Gather them all", "Your stickers are full of summer"},
     {"A whole bucket full: gifts are waiting for you"}},
    {"snow",
     "FlowersSnowEventInfoPopUp",
     "snowman",
     "snowflake",
     Theme::Purple,
     Color::Hex(0xbfe6ff),
     {{"snowman", "Finished stickers shake off snow"},
      {"snowflake", "Snowflakes fill your pass"},
      {"gift", "Each level brings a gift"}},
     {"It is snowing! Catch the flakes and win gifts", "Your stickers are covered in snow"},
     {"What a winter: gifts are waiting for you"}},
};

/// Explains the event in one of its skins.
class FlowersInfoPopUp : public live::FadeOutInfoPopUp {
  public:
    explicit FlowersInfoPopUp(const FlowersSkinData& skin) : _skin(skin) {}
    void Build() override {
        std::vector<Page> pages;
        for (const auto& page : _skin.Pages) pages.push_back({page.Sprite, page.Text});
        Pages("How to play", _skin.Candy, pages);
        engine::Node& background = Sheet().AddChild("Background", engine::Place::Fill(9, 9, 9, 9));
        background.SetSiblingIndex(0);
        _skin.FillBackground(background);
    }

  private:
    const FlowersSkinData& _skin;
};

template <size_t Index>
void BuildInfoPopUp(engine::Node& node) {
    node.Add<FlowersInfoPopUp>(Skins[Index]).Build();
}

template <size_t... Indices>
void Define(std::index_sequence<Indices...>) {
    (frame::DefinePopUp(Skins[Indices].InfoPopUp, BuildInfoPopUp<Indices>), ...);
}

}  // namespace

live::EventSkin FlowersSkinData::ForPopUps(const std::string& title) const {
    return {.Title = title,
            .Candy = Candy,
            .Sprite = EventViewIcon,
            .Background = [this](engine::Node& place) { FillBackground(place); },
            .StartedTexts = StartedTexts,
            .GetYourRewardsTexts = GetYourRewardsTexts};
}

void FlowersSkinData::FillBackground(engine::Node& place) const {
    live::StrewGround(place, Candy, MainIcon);
}

const FlowersSkinData& GetFlowersSkin(const std::string& skinId) {
    auto found = std::ranges::find(Skins, skinId, &FlowersSkinData::SkinId);
    return found == std::end(Skins) ? Skins[0] : *found;
}

void DefineFlowersInfoPopUps() {
    Define(std::make_index_sequence<std::size(Skins)>());
}

}  // namespace events
