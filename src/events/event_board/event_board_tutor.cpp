/*
 * Teaches the board of an event in two steps: a pop-up with the rules, then a pointer at the book
 * once a sticker is finished. TryCreate waits for its turn among the pop-ups, ShowInfo opens the
 * rules, and closing them starts the wait for a full merge, which runs PointAtBook.
 */
#include "events/event_board/event_board_tutor.h"

#include "content/catalogue/sticker_books_informer.h"
#include "core/tutorials/maskable_tutor.h"
#include "events/event_board/event_board_info.h"
#include "frame/popups/pop_up_service.h"
#include "frame/saved.h"
#include "services/ads/ad_service.h"
#include "ui/turns.h"

namespace events {

using namespace engine;
using frame::Service;

bool EventBoardTutor::TryCreate(core::BoardScene& scene, const BoardEventWrapper& event, Node& bookButton) {
    if (frame::SavedBoolWrapper(event.Kind().TutorKey)) return false;
    auto& tutor = scene.GetNode().AddChild("EventBoardTutor").Add<EventBoardTutor>();
    tutor._scene = scene;
    tutor._bookButton = bookButton;
    tutor._key = event.Kind().TutorKey;
    // The fields are set before this call, as ShowInfo may need them at once. The event is
    // captured by reference and must live until the turn comes.
    ui::ShowFirst(tutor, [&tutor, &event] { tutor.ShowInfo(event); });
    return true;
}

void EventBoardTutor::ShowInfo(const BoardEventWrapper& event) {
    _isStarted = true;
    auto closed = [self = Ref(*this)] {
        if (!self) return;
        self->_collected = self->_scene->OnFullMerge.Subscribe([self](board::Sticker&) {
            // Disconnecting makes only the first finished sticker count.
            self->_collected.Disconnect();
            self->_isPointing = true;
            Service<services::IAdService>().SetDefaultGap();
            self->Run(self->PointAtBook());
        });
    };
    auto& popUps = Service<frame::IPopUpService>();
    const std::string book = content::Books().GetLevelName(event.TargetStickerBookId());
    if (event.Kind().IsSpecial()) {
        auto& info = popUps.GetPopUp<EventBoardSpecialInfoPopUp>();
        info.ShowPopUp(book, EventBoardSpecialInfoPopUp::Mode::TapToPlay, closed);
        _info = info;
    } else {
        auto& info = popUps.GetPopUp<EventBoardInfoPopUp>();
        info.ShowPopUp(book, closed);
        _info = info;
    }
}

Routine EventBoardTutor::PointAtBook() {
    co_await Seconds(1);
    auto& pointer = core::MaskableTutor::Create(GetNode());
    pointer.ShowSmartClickHint(_bookButton, {0.1f, -0.5f});
    pointer.ShowSmartMask(_bookButton, {380, 190}, false);
}

void EventBoardTutor::OnDestroyed() {
    // The event may have ended while the player was reading.
    if (_info) _info->Dismiss();
    // If the rules never got their turn, nothing is saved and the next visit tries again.
    if (_isStarted) frame::SavedBoolWrapper{_key} = true;
}

}  // namespace events
