/*
 * Two lessons with a pointing finger. StickerBookTutor runs in a loop: AwaitPause starts a timer,
 * OnFrame ticks it, and its end calls ShowNextLesson, which shows how to move the map or where a
 * sticker belongs. Picking, dropping and pasting stop the lesson or start the timer again, and
 * saved progress decides which lesson is due. StickerBookHintTutor is separate: it locks the
 * screen around the hint button until the hint is used or there is nothing left to hint at.
 */
#include "book/sticker_book_tutor.h"

#include "book/camera_engine.h"
#include "book/hint_button.h"
#include "book/input_handlers.h"
#include "book/map_sticker.h"
#include "book/sticker_book_entry_point.h"
#include "content/catalogue/level_configs_container.h"
#include "core/tutorials/maskable_tutor.h"
#include "core/tutorials/tutor_constants.h"
#include "engine/input.h"
#include "engine/stage.h"
#include "engine/time.h"
#include "services/analytics/analytics_service.h"

namespace book {

using namespace engine;
using frame::Service;
using services::TutorStep;
namespace Progress = core::TutorConstants;

namespace {

constexpr float DelayForHint = 3, FirstDelay = 1;
constexpr float ZoomDuration = 0.8f;

content::StickerBookRepository FirstBook() {
    return content::Catalogue().GetFirstRepository();
}

}  // namespace

void StickerBookTutor::Define() {
    Stage::DefineTemplate("StickerBookTutor", [](Node& node) { node.Add<StickerBookTutor>(); });
}

void StickerBookTutor::OnCreated() {
    _scene = Stage::Scene().GetInChildren<StickerBookEntryPoint>();
    constexpr Vec2 From{0.9f, 1.2f}, To{-0.9f, 1.2f};
    _finger = core::TutorFingerAnimator::Create(GetNode());
    _from = GetNode().AddChild("From");
    _from->SetWorldPosition(From);
    _to = GetNode().AddChild("To");
    _to->SetWorldPosition(To);
    // When all stickers are pasted, there is nothing left to teach.
    Keep(_scene->OnAllStickersPasted.Subscribe([this] { GetNode().Destroy(); }));

    Keep(_scene->MapInput().OnMove.Subscribe([this] {
        // Without this check each later move of the map would finish the lesson again.
        if (!Progress::CanShowStickerBookMoveMapTutor()) return;
        // The map stays where the player has moved it.
        _sizeBefore = 0;
        EndMoveMap();
    }));
    Keep(_scene->Pasting().OnPick.Subscribe([this] {
        // No lesson may start while a sticker is in the player's hand. Dropping it starts the
        // timer again.
        _idleDelayTimer.Break();
        StopLesson();
    }));
    Keep(_scene->Pasting().OnDrop.Subscribe([this] { AwaitPause(); }));
    Keep(_scene->OnStickerPasted.Subscribe([this] {
        // From now on the pauses are longer and the lesson about moving the map may come.
        Progress::SetStickerBookHardTutorComplete();
        // A magic wand may have pasted the sticker that the finger shows.
        StopLesson();
        AwaitPause();
    }));
    _idleDelayTimer.OnEnd = [this] { ShowNextLesson(); };
    // In a finished first book there is no pasting left to report.
    if (!FirstBook().IsStickerBookComplete()) ReportPasting();
    AwaitPause();
}

void StickerBookTutor::OnFrame() {
    _idleDelayTimer.Tick(Time::Delta());
    if (!_isMovingMap) return;
    // The map moves with the finger, unless the player holds it.
    const Vec2 place = _finger->GetNode().WorldPosition();
    if (Input::Pointers().empty()) _scene->Camera().MoveMap(_fingerPlace, place);
    // Also stored while the player holds the map. If the finger went from 0.9 to 0.5 meanwhile,
    // the map doesn't jump by 0.4 on release but follows from 0.5.
    _fingerPlace = place;
}

void StickerBookTutor::AwaitPause() {
    // 1 s until the first sticker was ever pasted, 3 s afterwards.
    _idleDelayTimer.Start(Progress::IsStickerBookHardTutorComplete() ? DelayForHint : FirstDelay);
}

void StickerBookTutor::ShowNextLesson() {
    // Another finger on the screen or a touch in progress only postpones the lesson. If no lesson
    // is due below, the timer isn't restarted, and the tutor rests until the player does
    // something.
    if (core::TutorFingerAnimator::IsAnyShown() || !Input::Pointers().empty()) return AwaitPause();
    if (Progress::IsStickerBookHardTutorComplete() && Progress::CanShowStickerBookMoveMapTutor())
        _moveMap = Run(ShowMoveMap());
    else if (!FirstBook().IsStickerBookComplete())
        ShowNextSticker();
}

// --- The map can be moved ---

Routine StickerBookTutor::ShowMoveMap() {
    constexpr float Closer = 0.72f, Duration = 4;
    CameraEngine& camera = _scene->Camera();
    // The map can't move while the whole picture is seen, so come closer.
    _sizeBefore = camera.Camera().Size();
    // A smaller size shows less of the map: 5 becomes 3.6.
    co_await camera.ZoomTo(_sizeBefore * Closer, ZoomDuration);
    _finger->ShowMergeHint(_from, _to);
    // Taken before the moving begins, or the first frame would move the map by the way from an
    // outdated place.
    _fingerPlace = _finger->GetNode().WorldPosition();
    _isMovingMap = true;
    co_await Seconds(Duration);
    EndMoveMap();
}

void StickerBookTutor::StopLesson() {
    _isMovingMap = false;
    _finger->StopShowHint();
    // The exchange leaves 0, so the camera goes back only once, and not at all if it was never
    // brought closer.
    if (_sizeBefore > 0) _scene->Camera().ZoomTo(std::exchange(_sizeBefore, 0.0f), ZoomDuration);
    // Comes last, because ShowMoveMap itself gets here through EndMoveMap, and this stops that
    // very routine.
    _moveMap.Stop();
}

void StickerBookTutor::EndMoveMap() {
    // This is what sets it apart from a plain StopLesson: the lesson won't come again.
    Progress::SetStickerBookMoveMapTutorComplete();
    AwaitPause();
    StopLesson();
}

// --- Where stickers belong ---

void StickerBookTutor::ShowNextSticker() {
    const auto next = _scene->GetStickersPair();
    // No collected sticker has an empty place at the moment, so look again after the next pause.
    if (!next) return AwaitPause();
    // The finger can only point at a place that is in view.
    _scene->Camera().Reveal(next.place->Bounds());
    _finger->ShowMoveHint(next.sticker->GetNode(), next.place->GetNode());
}

void StickerBookTutor::ReportPasting() {
    services::Analytics().SendTutorMissionStart(TutorStep::stick_it, "1");
    Keep(_scene->OnStickerPasted.Subscribe([] {
        const auto book = FirstBook();
        // The count has to include the sticker just pasted. After the first one, mission "1" ends
        // and "2" starts; after the last one, the step that Leave ends in the book's state starts.
        const int pasted = book.PastedStickersCount();
        services::Analytics().SendTutorMissionEnd(TutorStep::stick_it, std::to_string(pasted));
        if (book.HasUnpastedStickers())
            services::Analytics().SendTutorMissionStart(TutorStep::stick_it, std::to_string(pasted + 1));
        else
            services::Analytics().SendTutorMissionStart(TutorStep::click_play);
    }));
}

// --- Hints ---

void StickerBookHintTutor::TryStart(StickerBookEntryPoint& scene, HintButton& hintButton) {
    static const frame::SavedIntWrapper isTutorEnd("sticker_book_hint_tutor_end", 0);
    const int hints =
        Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::StickerBookHint).CurrencyCount();
    // If a condition fails, nothing is saved, so the lesson can still come on a later call.
    if (isTutorEnd == 1 || !scene.Palette().FirstShown() || !hintButton.GetNode().IsActive() || hints <= 0)
        return;
    // The lesson comes only once, whatever the player does.
    isTutorEnd = 1;
    auto& tutor = scene.GetNode().AddChild("HintTutor").Add<StickerBookHintTutor>();
    // A magic wand that was used in the first moment leaves nothing to hint at.
    tutor.Keep(scene.HintActivated.Subscribe([&tutor](economy::CurrencyType) { tutor.GetNode().Destroy(); }));
    tutor.Keep(scene.OnStickerPasted.Subscribe([&tutor, &scene] {
        // With no pair left a hint could do nothing, and the mask would go on locking the screen.
        if (!scene.GetStickersPair()) tutor.GetNode().Destroy();
    }));
    tutor.Run(tutor.Show(hintButton.GetNode()));
}

Routine StickerBookHintTutor::Show(Ref<Node> hintButton) {
    constexpr Vec2 Window{250, 250}, BelowButton{0, -0.35f};
    const Ref<core::MaskableTutor> lesson = core::MaskableTutor::Create(GetNode());
    // An invisible mask locks everything.
    lesson->ShowSmartMask(hintButton, {0, 0}, true);
    // For this second a window of no size keeps even the button locked. Then the finger appears
    // and a window of 250 by 250 opens around the button.
    co_await Seconds(1);
    lesson->ShowSmartClickHint(hintButton, BelowButton);
    lesson->ShowSmartMask(hintButton, Window, false);
}

}  // namespace book
