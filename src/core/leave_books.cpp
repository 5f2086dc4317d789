/*
 * Hides the banner and puts up the loading pop-up before the books' records and contents go.
 */
#include "core/leave_books.h"

#include "content/catalogue/sticker_books_informer.h"
#include "frame/popups/pop_up_service.h"
#include "services/ads/ad_service.h"
#include "ui/loading_pop_ups.h"

namespace core {

using frame::Service;

void LeaveBooks(const std::vector<std::string>& stickerBookIds) {
    Service<services::IAdService>().HideBanner();
    Service<frame::IPopUpService>().ShowPopUp<ui::SoftLoadingPopUp>();
    auto& books = content::Books();
    // Saving has to come before clearing, or the records not yet stored would be lost.
    books.SaveAllStickerBookAnalyticRepositories();
    books.ClearAllStickerBookAnalyticRepositories();
    for (const std::string& id : stickerBookIds) books.Unload(id);
}

}  // namespace core
