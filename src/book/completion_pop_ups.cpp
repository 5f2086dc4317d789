#include "book/completion_pop_ups.h"

#include <utility>

#include "content/catalogue/sticker_books_informer.h"
#include "economy/shop/payout_view.h"
#include "ui/preview_fetcher.h"

namespace book {

using namespace engine;
using ui::IconFetcher;
namespace Theme = ui::Theme;

void WinPopUp::Build() {
    Window("Well done!", Theme::Green, {860, 860});
    Picture("player_profile_star", {0, 90}, 420, ui::Breathe());
    Button({Theme::Green, "Next", [this] { OnNextButtonClicked.Raise(); }}, {0, -300}, {440, 138});
}

void StickerBookRewardsPopUp::Build() {
    constexpr Vec2 PictureSize{420, 504}, IconPlace{230, -200};
    Node& sheet = Window(" ", Theme::Coral, {900, 1240});
    const Placement place = Place::Center({0, 240}, PictureSize);
    ui::AddPanel(sheet, Place::Center({0, 240}, PictureSize + Vec2(24)), Theme::Card());
    _stickerBookWhitePreviewFetcher =
        ui::AddBookPicture(sheet, place, IconFetcher::Kind::StickerBookWhitePreview, 26);
    _stickerBookIconFetcher = ui::AddBookPicture(sheet, Place::Center(place.position + IconPlace, Vec2(190)),
                                                 IconFetcher::Kind::StickerBookIcon);
    _rewardsParent = sheet.AddChild("Rewards", Place::Center({0, -220}, {760, 250}));
    Button({Theme::Green, "Collect", [this] { OnCollectButtonClicked(); }}, {0, -480}, {440, 138});
}

void StickerBookRewardsPopUp::ShowPopUp(const economy::Payouts& rewards, const std::string& stickerBookId,
                                        std::function<void()> collectCallback) {
    _collectCallback = std::move(collectCallback);
    _stickerBookIconFetcher->FetchIcon(stickerBookId);
    _stickerBookWhitePreviewFetcher->FetchIcon(stickerBookId);
    SetTitle(content::Books().GetLevelName(stickerBookId));
    _rewardsParent->DestroyChildren();
    economy::AddPayouts(*_rewardsParent, {0, 0}, _rewardsParent->Rect().Size(), rewards,
                        economy::PayoutViewType::Rectangle);
    ShowPopUp();
}

void StickerBookRewardsPopUp::OnCollectButtonClicked() {
    // A second tap may come while the window fades out.
    if (auto collect = std::exchange(_collectCallback, nullptr)) collect();
    HidePopUp();
}

}  // namespace book
