#include "minigame/fruit_event.h"

#include "config/remote_settings.h"
#include "content/catalogue/sticker_books_informer.h"
#include "frame/game_states.h"
#include "live/as_started.h"
#include "live/event_kind.h"

namespace minigame {

using live::UniqueEventState;

namespace {

std::vector<std::string> PacksOf(const FallStickersEventInfo& info) {
    auto packs = live::DownloadedBooks({info.StickerBookId});
    packs.push_back(info.SkinBundle.BundleName);
    return packs;
}

}  // namespace

FallStickersEventWrapper::FallStickersEventWrapper(live::EventRow row, live::LevelGetter level)
    : UniqueEventWrapper(std::move(row), std::move(level)) {
    const auto present = config::GetConfig<FallStickersEventConfig>()->Find(UniqueId());
    if (auto info = live::ContentsOf(Id(), present.get()))
        _info = std::make_shared<const FallStickersEventInfo>(std::move(*info));
}

void FallStickersEventWrapper::FetchEventSkin() {
    if (!_info || std::exchange(_isSkinRequested, true)) return;
    // An event without a theme of its own looks like the game.
    if (_info->SkinBundle.BundleName.empty()) {
        _skin = std::make_shared<FruitMergeSkinBundle>();
        return SkinDownloaded.Raise();
    }
    frame::Service<content::ISmartBundleLoader>().Request<FruitMergeSkinBundle>(
        _info->SkinBundle, [self = weak_from_this()](const std::shared_ptr<FruitMergeSkinBundle>& skin) {
            auto event = std::dynamic_pointer_cast<FallStickersEventWrapper>(self.lock());
            if (!event) return;
            event->_skin = skin;
            // The next view asks again for a theme that can't be had now.
            event->_isSkinRequested = frame::Service<content::IBundleLoader>().TryGetLoadedBundle(
                                          event->_info->SkinBundle.BundleName) != nullptr;
            event->SkinDownloaded.Raise();
        });
}

bool FallStickersEventWrapper::IsCanCreateView() const {
    return _info && _info->AvailableCondition.IsTrue();
}

std::vector<std::string> FallStickersEventWrapper::Packs() const {
    return _info ? PacksOf(*_info) : std::vector<std::string>();
}

std::vector<std::string> FallStickersEventWrapper::AllPacks() {
    return live::PacksOfAll(config::GetConfig<FallStickersEventConfig>()->Infos, PacksOf);
}

std::string FallStickersEventWrapper::Title() const {
    return _info ? content::Books().GetLevelName(_info->StickerBookId) : "";
}

bool FallStickersEventWrapper::IsComplete() const {
    return Pass() && live::BattlePassModel(*Pass()).IsComplete();
}

bool FallStickersEventWrapper::CalculateIsNotificationActive() const {
    return Pass() && State() == UniqueEventState::Available &&
           live::BattlePassModel(*Pass()).HasUncollectedRewards();
}

bool FallStickersEventWrapper::IsCanStartEvent() const {
    return IsCanCreateView() && _skin && State() == UniqueEventState::Available;
}

bool FallStickersEventWrapper::TryStartEvent() {
    if (!IsCanStartEvent()) return false;
    StartEvent();
    return true;
}

void FallStickersEventWrapper::StartEvent() {
    if (!_info) return;
    if (!_skin) _skin = std::make_shared<FruitMergeSkinBundle>();
    FallStickersEventStatePayload payload{shared_from_this()};
    if (State() == UniqueEventState::Available)
        payload.End = GetEventStateEndTime(UniqueEventState::Available);
    frame::GameStateMachine::Instance().Enter(frame::StateName::fallStickerMerge, payload);
}

}  // namespace minigame
