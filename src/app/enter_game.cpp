#include "app/enter_game.h"

#include "board/onboarding.h"
#include "config/remote_settings.h"
#include "content/catalogue/changed_catalogue.h"
#include "content/catalogue/first_sticker_book_start.h"
#include "content/catalogue/sticker_books_informer.h"
#include "core/sticker_book_payload.h"
#include "frame/game_states.h"
#include "frame/global_actions_service.h"
#include "services/analytics/analytics_service.h"

namespace app {

using namespace frame;

namespace {

core::StickerBookStatePayload FirstBookVisit(const std::string& id) {
    core::StickerBookStatePayload visit{.StickerBookId = id};
    visit.OnBackButtonClickedCallback = [] {
        content::FirstStickerBookStart().Complete();
        GameStateMachine::Instance().Enter(StateName::core);
    };
    visit.OnStart = [id] {
        services::Analytics().SendLevelStart({LevelTypes::StickerBook, content::Books().GetLevelName(id),
                                              content::Catalogue().GetAnalyticLevelNumber(id), id});
    };
    visit.OnStickerPasted = [] { Service<IGlobalActionsService>().PasteCoreSticker(); };
    visit.ConfigurationFlags = {.ShowBackIfNotHavePastedStickers = true,
                                .DeactivateCorePopUpOnStart = true,
                                .IsMaxSizeOnStart = true};
    return visit;
}

}  // namespace

void EnterGame() {
    auto& machine = GameStateMachine::Instance();
    auto onboarding = config::GetConfig<board::OnboardingConfig>();
    auto firstBook = content::Catalogue().GetFirstRepository();
    if (content::IsNewcomer(content::Catalogue()))
        content::FirstStickerBookStart::OpenFirstBook(firstBook, onboarding->PastedStickersCountAtStart);

    int openedCount = onboarding->StartFromStickerBookABOpenedStickersCount;
    content::FirstStickerBookStart start;
    if (!machine.Has(StateName::stickerbook) ||
        !start.CanEnter(firstBook, onboarding->IsStartFromStickerBookABEnabled, openedCount))
        return machine.Enter(StateName::core);
    content::FirstStickerBookStart::OpenNextStickers(firstBook, openedCount);
    machine.Enter(StateName::stickerbook, FirstBookVisit(firstBook.Id()));
}

}  // namespace app
