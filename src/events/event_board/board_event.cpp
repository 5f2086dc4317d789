#include "events/event_board/board_event.h"

#include "config/player_attributes.h"
#include "content/catalogue/sticker_books_informer.h"

namespace events {

using economy::EnergyType;
using frame::SceneEnum;
using frame::Service;
using frame::StateName;
using Actions = frame::IGlobalActionsService;
namespace Placements = config::AttributePlacementNames;

namespace {

constexpr char TutorKey[] = "bigStickerBookTutorStepOneEndKey",
               SpecialTutorKey[] = "bigStickerBookSpecialTutorStepOneEndKey";

}  // namespace

const EventBoardKind StoryLineBoard{StateName::storyline,
                                    SceneEnum::StoryLineEvent,
                                    EnergyType::Blue,
                                    Placements::StoryLineEventEnter,
                                    Placements::StoryLineMergeInter,
                                    TutorKey,
                                    &Actions::MergeStory,
                                    &Actions::CollectStorySticker,
                                    &Actions::PasteStorySticker};
const EventBoardKind StoryLineSpecialBoard{StateName::storylinespecial,
                                           SceneEnum::StoryLineEvent,
                                           EnergyType::Special,
                                           Placements::StoryLineSpecialEventEnter,
                                           Placements::StoryLineMergeInter,
                                           TutorKey,
                                           &Actions::MergeStorySpecial,
                                           &Actions::CollectStorySpecialSticker,
                                           &Actions::PasteStorySpecialSticker};
const EventBoardKind BigStickerBookBoard{StateName::bigstickerbook,
                                         SceneEnum::BigStickerBookEvent,
                                         EnergyType::Blue,
                                         Placements::BigStickerBookEventEnter,
                                         Placements::BigStickerBookMergeInter,
                                         TutorKey,
                                         &Actions::MergeBigStickerBook,
                                         &Actions::CollectBigStickerBookSticker,
                                         &Actions::PasteBigStickerBookSticker};
const EventBoardKind BigStickerBookSpecialBoard{StateName::bigstickerbookspecial,
                                                SceneEnum::BigStickerBookEvent,
                                                EnergyType::Special,
                                                Placements::BigStickerBookSpecialEventEnter,
                                                Placements::BigStickerBookMergeInter,
                                                SpecialTutorKey,
                                                &Actions::MergeBigStickerBookSpecial,
                                                &Actions::CollectBigStickerBookSpecialSticker,
                                                &Actions::PasteBigStickerBookSpecialSticker};

live::EventSkin BoardEventWrapper::Skin() const {
    live::EventSkin skin{.Title = Title(),
                         .Candy = Kind().IsSpecial() ? ui::Theme::Yellow : ui::Theme::Purple};
    skin.Picture = [book = TargetStickerBookId()](engine::Node& place) {
        auto& picture = ui::AddPicture(place, engine::Sprite(), {0, 0}, place.Rect().Size());
        picture.SetCatchesInput(false);
        Service<content::IStickerBooksInformer>().GetColorPreview(
            book, [picture = engine::Ref(picture)](const engine::Sprite& preview) {
                if (picture && preview) picture->SetSprite(preview);
            });
    };
    return skin;
}

void BoardEventWrapper::GetIcon(std::function<void(const engine::Sprite&)> callback) const {
    Service<content::IStickerBooksInformer>().GetIcon(TargetStickerBookId(), std::move(callback));
}

bool BoardEventWrapper::IsHasReward() const {
    return Pass() && !live::BattlePassModel(*Pass()).CalculateUncollectedRewardsWithBattlePass().empty();
}

bool BoardEventWrapper::CalculateIsNotificationActive() const {
    if (!HasContents() || State() != live::UniqueEventState::Available ||
        !IsPlayerReachedAccessibilityLevel())
        return false;
    const live::BattlePassModel pass(*Pass());
    return !pass.IsComplete() &&
           (pass.HasUncollectedRewards() || Service<economy::IEnergyService>().IsFull(Kind().Energy) ||
            content::StickerBookRepository(TargetStickerBookId()).HasUnpastedStickers());
}

bool BoardEventWrapper::IsCanStartEvent() const {
    return HasContents() && IsPlayerReachedAccessibilityLevel() &&
           State() == live::UniqueEventState::Available;
}

bool BoardEventWrapper::TryStartEvent() {
    if (!IsCanStartEvent()) return false;
    StartEvent();
    return true;
}

void BoardEventWrapper::StartEvent() {
    frame::GameStateMachine::Instance().Enter(Kind().State,
                                              EventBoardVisit{shared_from_this(), TargetStickerBookId()});
}

}  // namespace events
