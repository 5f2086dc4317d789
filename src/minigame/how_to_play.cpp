/*
 * Explains the game in a pop-up of three pages, with texts and colour from a table that has one
 * row for each theme. DefineFallInfoPopUps registers a pop-up for each row and must have run
 * before ShowHowToPlay asks the pop-up service for one by name. ShowHowToPlay then fills the shown
 * pop-up with the skin's pictures and the level's title. Closing it sets a saved flag and runs the
 * callback; once the flag is set, later calls go straight to the callback.
 */
#include "minigame/how_to_play.h"

#include "content/catalogue/sticker_books_informer.h"
#include "frame/popups/pop_up_service.h"
#include "live/event_pop_ups.h"
#include "minigame/fruit_event.h"

namespace minigame {

using namespace engine;
using frame::Service;
namespace Theme = ui::Theme;

namespace {

// Name is the key under which the pop-up is registered and later looked up, so it has to match the
// InfoPopUp of the skin that wants this row.
struct Variant {
    const char* Name;
    Theme::Candy Candy;
    const char *Aim, *Merge, *Stars;
};

// The first row doubles as the fallback for a skin whose own pop-up can't be shown, so keep a
// general text there. The order of the others is free. A new row needs no other change, because
// the registration takes its count from this array.
constexpr Variant Variants[] = {
    {"FallInfoPopUp", Theme::Coral, "Aim with your finger and let the fruit fall",
     "Two of a kind merge into the next fruit", "Every merge earns stars. Keep the box from filling up!"},
    {"FallBeachSeasonInfoPopUp", Theme::Blue, "Aim with your finger and drop what the sea has brought",
     "Two of a kind merge into something bigger", "Every merge earns stars. Keep the pool from filling up!"},
    {"FallCozySeasonInfoPopUp", Theme::Yellow, "Aim with your finger and drop your autumn finds",
     "Two of a kind merge into something cozier",
     "Every merge earns stars. Keep the basket from filling up!"},
    {"FallCupidsInfoPopUp", Theme::Coral, "Aim with your finger and let the presents fall",
     "Two of a kind fall in love and become one", "Every merge earns stars. Keep the box from filling up!"},
    {"FallEasterFestivalInfoPopUp", Theme::Yellow, "Aim with your finger and drop what you have found",
     "Two of a kind merge into the next surprise", "Every merge earns stars. Keep the nest from filling up!"},
    {"FallHappySpringInfoPopUp", Theme::Green, "Aim with your finger and let the spring things fall",
     "Two of a kind grow into the next one", "Every merge earns stars. Keep the flower bed from filling up!"},
    {"FallJulyFourthInfoPopUp", Theme::Blue, "Aim with your finger and bring something to the party",
     "Two of a kind merge into the next treat", "Every merge earns stars. Keep the table from filling up!"},
    {"FallMeowMeowsInfoPopUp", Theme::Yellow, "Aim with your paw and let it fall",
     "Two of a kind merge into something cats dream of",
     "Every merge earns stars. Keep the basket from filling up!"},
    {"FallSecretRecipeInfoPopUp", Theme::Green, "Aim with your finger and drop the ingredients",
     "Two of a kind merge into the next one. Can you make the soup?",
     "Every merge earns stars. Keep the pot from boiling over!"},
    {"FallSnowInfoPopUp", Theme::Purple, "Aim with your finger and let it snow",
     "Two of a kind merge into the next winter joy",
     "Every merge earns stars. Keep the box from filling up!"},
    {"FallSweetDoggosInfoPopUp", Theme::Coral, "Aim with your finger and throw the treats",
     "Two of a kind merge into an even better dog",
     "Every merge earns stars. Keep the kennel from filling up!"},
    {"FallYummyJoyInfoPopUp", Theme::Coral, "Aim with your finger and let the sweets fall",
     "Two of a kind merge into a bigger treat", "Every merge earns stars. Keep the jar from filling up!"},
};

// Build makes the pages from the table row alone. What depends on the event comes later through
// Initialize, which needs the pictures and the title that Build has stored.
class FallInfoPopUp : public live::FadeOutInfoPopUp {
  public:
    // Keeps a reference, not a copy, so the variant must outlive the pop-up. The rows of the
    // static table do.
    explicit FallInfoPopUp(const Variant& variant) : _variant(variant) {}
    void Build() override {
        // The pictures come back in page order: aim, merge, stars. Initialize relies on that order
        // when it puts the skin's sprites in.
        _icons =
            Pages(" ", _variant.Candy,
                  {{"hand", _variant.Aim}, {"magnet", _variant.Merge}, {"trophy", _variant.Stars}}, "Play");
        // Half the sheet's height puts the title's centre on the upper edge, here 4 units above
        // it. Its width follows the sheet too, less 270.
        const Vec2 size = Sheet().Size();
        _multiTextWithStructure = ui::AddMultiText(
            Sheet(), Place::Center({0, size.y / 2 + 4}, {size.x - 270, 110}), {Theme::OnCandy(76)});
    }
    /// Pages without a picture in the theme keep their own.
    void Initialize(const std::vector<Sprite>& sprites, const std::string& title,
                    const ui::MultiTextStructure& structure) {
        // Stops at the shorter list. With two sprites from the skin, the first two pages change
        // and the third keeps its trophy.
        for (size_t i = 0; i < std::min(_icons.size(), sprites.size()); ++i) _icons[i]->SetSprite(sprites[i]);
        _multiTextWithStructure->Initialize(structure);
        _multiTextWithStructure->SetText(title);
    }

  private:
    const Variant& _variant;
    std::vector<Ref<engine::Picture>> _icons;
    Ref<ui::MultiTextWithStructure> _multiTextWithStructure;
};

// The row number is a template argument, so each row gets a plain function of its own that needs
// no captured state to know its variant.
template <size_t Index>
void BuildVariant(Node& node) {
    node.Add<FallInfoPopUp>(Variants[Index]).Build();
}

// The fold runs DefinePopUp once for each index from left to right, pairing the name in a row with
// the builder for the same row.
template <size_t... Indices>
void Define(std::index_sequence<Indices...>) {
    (frame::DefinePopUp(Variants[Indices].Name, BuildVariant<Indices>), ...);
}

}  // namespace

void ShowHowToPlay(const FallStickersEventWrapper& event, std::function<void()> callback) {
    // One key serves all themes, so a player who has closed the explanation in one event doesn't
    // get it in the next. Being static, the flag can be set in the closing lambda without a
    // capture.
    static const frame::SavedBoolWrapper isTutorPlayed("fall_stickers_merge_tutor");
    if (isTutorPlayed) return callback();
    const FruitMergeSkinBundle& skin = *event.Skin();
    auto& popUps = Service<frame::IPopUpService>();
    frame::PopUp* shown = nullptr;
    // TryShowPopUp hands the pop-up back through its second argument. If the skin's name can't be
    // shown, the first table row takes its place, and the code below counts on one of the two
    // having worked.
    if (!popUps.TryShowPopUp(skin.SkinConfig.InfoPopUp, shown)) popUps.TryShowPopUp(Variants[0].Name, shown);
    // A skin must name a pop-up of this class: the cast to a reference throws std::bad_cast for
    // any other.
    auto& info = dynamic_cast<FallInfoPopUp&>(*shown);
    info.Initialize(skin.TutorIcons, content::Books().GetLevelName(event.Info()->StickerBookId),
                    skin.MultiTextStructureTemplate());
    // The flag is set on closing and not on showing, so a player who quits with the pop-up open
    // gets it again. It is set before the callback, so a callback that leads back here isn't held
    // up by a second explanation.
    info.SetOnClose([callback = std::move(callback)] {
        isTutorPlayed = true;
        callback();
    });
}

void DefineFallInfoPopUps() {
    Define(std::make_index_sequence<std::size(Variants)>());
}

}  // namespace minigame
