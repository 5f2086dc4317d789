#include "core/tutorials/core_tutor.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <limits>

#include "board/drops/pinata.h"
#include "board/emitters/emitter.h"
#include "board/merge_count.h"
#include "board/merge_input.h"
#include "board/onboarding.h"
#include "board/sticker.h"
#include "config/remote_settings.h"
#include "content/catalogue/sticker_books_informer.h"
#include "core/core_entry_point.h"
#include "core/tutorials/clicker_level_tutor_config.h"
#include "core/tutorials/finger_animator.h"
#include "core/tutorials/soft_tutor_plus_wrapper.h"
#include "core/tutorials/tutor_constants.h"
#include "engine/input.h"
#include "engine/time.h"
#include "frame/constants.h"
#include "frame/rotate_phone_monitor.h"
#include "live/icon_slots.h"
#include "services/analytics/analytics_service.h"
#include "ui/idle.h"
#include "ui/theme.h"

namespace core {

using namespace engine;
using board::Sticker;
using services::TutorStep;

namespace {

constexpr float MergeWaitTime = 2, MoveRepeatTime = 0.1f, PinataDelay = 1;
constexpr int UnitsOfSticker = 8;
constexpr int CountedClickHints = 3;
constexpr float ClickHintGap = 2, LookInterval = 0.25f;
constexpr Vec2 FingerOffset{0.25f, -0.2f};
/// The arrow stands below the card's middle, and the finger beside it.
constexpr Vec2 BelowCard{0, -0.36f}, BesideArrow{0.57f, -0.1f};
/// Where events stand below the cards, the finger comes from above and leaves their names free.
constexpr Vec2 FromAbove{0.25f, 0.37f};

bool IsScreenPressed() {
    return std::ranges::any_of(Input::Pointers(),
                               [](const Pointer& pointer) { return pointer.phase == PointerPhase::Began; });
}

/// The two equal stickers that lie closest together: the shortest way to show.
std::pair<Sticker*, Sticker*> FindPair(const std::vector<Sticker*>& stickers) {
    std::pair<Sticker*, Sticker*> nearest;
    float shortest = std::numeric_limits<float>::max();
    for (Sticker* first : stickers)
        for (Sticker* second : stickers) {
            if (first == second || !first->IsCanMerge(*second)) continue;
            const float way =
                glm::distance(first->GetNode().WorldPosition(), second->GetNode().WorldPosition());
            if (way >= shortest) continue;
            shortest = way;
            nearest = {first, second};
        }
    return nearest;
}

/// The bat and the piñata, which also belong together; nulls when one is missing.
std::pair<Sticker*, Sticker*> FindBatAndPinata(const board::Board& board) {
    for (Sticker* bat : board.Stickers().GetStickers(board::PinataKeySticker))
        for (Sticker* pinata : board.Stickers().GetStickers(board::OpenableChestSticker))
            if (pinata->IsCanMerge(*bat)) return {bat, pinata};
    return {};
}

}  // namespace

CoreTutor& CoreTutor::Create(CoreEntryPoint& scene) {
    return scene.GetNode().AddChild("CoreTutor").Add<CoreTutor>(scene);
}

CoreTutor::CoreTutor(CoreEntryPoint& scene)
    : _scene(scene), _onboarding(config::GetConfig<board::OnboardingConfig>()) {}

void CoreTutor::OnCreated() {
    _firstBookId = content::Catalogue().GetFirstRepository().Id();
    _pairHint = SoftTutorPlusWrapper::Create(GetNode());
    _clickFinger = TutorFingerAnimator::Create(GetNode());
    _mergeFinger = TutorFingerAnimator::Create(GetNode());
    _moveFinger = TutorFingerAnimator::Create(GetNode());

    _arrow = GetNode().AddChild("Arrow", false);
    _arrow->SetLayer(Layer::Interface);
    Node& picture = _arrow->AddChild("Picture", Place::Center({0, 0}, {0.62f, 0.62f}));
    auto& rim = picture.Add<Picture>("chevron_up");
    rim.SetEffect({Effect::Kind::Outline, White, 0.05f});
    rim.SetCatchesInput(false);
    picture.AddChild("Filling", Place::Fill())
        .Add<Picture>("chevron_up", ui::Theme::Coral.deep)
        .SetCatchesInput(false);
    picture.Add<ui::IdleMotion>(ui::Bob(0.15f, 0.4f));

    // The hint of a pair goes with the stickers when a tablet is turned, and comes back with them.
    Keep(frame::Service<frame::IRotatePhoneMonitor>().OrientationChanged().Subscribe(
        [this] { _mergeTimer.Restart(); }));
    TutorConstants::IsMergeHardTutorComplete() ? StartSoftTutor() : StartHardTutor();
}

void CoreTutor::OnFrame() {
    if (IsScreenPressed()) {
        HideClickHint();
        if (_clickTimer.OnEnd) _clickTimer.Restart();
    }
    if (_arrow->IsActiveSelf()) PlaceArrow();
    _clickTimer.Tick(Time::Delta());
    // Hints would move the sticker that the player holds.
    if (_scene.Board().Input().Picked()) return;
    for (auto* timer : {&_mergeTimer, &_moveTimer}) timer->Tick(Time::Delta());
}

// --- Teaching ---

void CoreTutor::StartHardTutor() {
    _taughtIndexes = _onboarding->GetHardTutorStickerIndexes();
    if (_taughtIndexes.empty()) return;
    if (!TakeNextTaughtSticker()) {
        TutorConstants::SetMergeHardTutorComplete();
        return StartSoftTutor();
    }
    // Work the list out now: it counts from the first sticker that is not collected.
    _secondWave = _scene.SecondWave();

    Listen(_scene.OnPick.Subscribe([this] {
        _moveFinger->StopShowHint();
        _moveTimer.Break();
    }));
    Listen(_scene.Board().Input().OnDrop.Subscribe([this] { _moveTimer.Restart(); }));
    Listen(_scene.OnStickerSpawnedFromEmitter.Subscribe([this] { _moveTimer.Restart(); }));
    _moveTimer.OnEnd = [this] { ShowMoveHint(); };
    _moveTimer.Start(MergeWaitTime);

    Listen(_scene.Board().Events.StickerSpawn.Subscribe([this] { CountTaughtSticker(); }));
    CountTaughtSticker();
    Run(OfferEmitter());
}

bool CoreTutor::TakeNextTaughtSticker() {
    const auto book = content::Catalogue().GetRepository(_firstBookId);
    auto next = std::ranges::find_if(_taughtIndexes, [&](int index) { return !book.IsStickerOpened(index); });
    if (next == _taughtIndexes.end()) return false;
    _taughtIndex = *next;
    return true;
}

std::vector<Sticker*> CoreTutor::TaughtStickers() const {
    std::vector<Sticker*> stickers = _scene.Board().Stickers().GetStickers(_firstBookId);
    std::erase_if(stickers,
                  [this](const Sticker* sticker) { return sticker->StickerIndex() != _taughtIndex; });
    return stickers;
}

void CoreTutor::CountTaughtSticker() {
    if (_isMergeTutorStarted) return;
    const std::vector<Sticker*> copies = TaughtStickers();
    for (Sticker* copy : copies) copy->SetCanDelete(false);
    if (int(copies.size()) + board::CalculateMergeCount(copies) < UnitsOfSticker) return;
    _isMergeTutorStarted = true;
    if (!std::exchange(_areMergeHintsOn, true)) {
        if (copies.size() == UnitsOfSticker)
            services::Analytics().SendTutorMissionStart(TutorStep::merge, "1");
        StartMergeHints();
    }
    _mergeTimer.Start(MergeWaitTime);
}

void CoreTutor::StartMergeHints() {
    _mergesCount = content::StickerBookAnalyticRepository(_firstBookId).MergeCount;
    Listen(_scene.OnMergeCallback.Subscribe([this](Sticker& merged) {
        if (merged.StickerBookId() == _firstBookId && merged.StickerIndex() == _taughtIndex)
            HandleTaughtMerge();
    }));
    Listen(_scene.OnFullMerge.Subscribe([this](Sticker& collected) {
        if (collected.StickerBookId() == _firstBookId && collected.StickerIndex() == _taughtIndex)
            HandleTaughtCollect();
    }));
    Listen(_scene.OnPick.Subscribe([this] {
        _mergeFinger->StopShowHint();
        _mergeTimer.Break();
        _pairHint->Stop();
    }));
    Listen(_scene.Board().Input().OnDrop.Subscribe([this] { _mergeTimer.Restart(); }));
    _mergeTimer.OnEnd = [this] { ShowHardMergeHint(); };
}

void CoreTutor::ShowHardMergeHint() {
    auto [first, second] = FindPair(TaughtStickers());
    if (!first) return;
    _mergeFinger->ShowMergeHint(first->GetNode(), second->GetNode());
    _pairHint->StartAnimation(*first, *second);
}

void CoreTutor::ShowMoveHint() {
    board::ICanEmitInformer& informer = _scene.Board().CanEmitInformer();
    if (!informer.IsNoSpace() || !informer.IsNoMerge()) return;
    std::vector<Sticker*> stickers = _scene.Board().Stickers().GetActiveStickers();
    std::erase_if(stickers, [](const Sticker* sticker) { return !sticker->IsCanDelete(); });
    auto lowest = std::ranges::min_element(stickers, {}, &Sticker::CurrentStageIndex);
    if (lowest == stickers.end()) return;
    _moveFinger->ShowMoveHint((*lowest)->GetNode(), _scene.Trash().GetNode());
    // After the first time the hint comes back at once.
    _moveTimer.SetTime(MoveRepeatTime);
}

void CoreTutor::HandleTaughtMerge() {
    ++_mergesCount;
    services::Analytics().SendTutorMissionEnd(TutorStep::merge, std::to_string(_mergesCount));
    services::Analytics().SendTutorMissionStart(TutorStep::merge, std::to_string(_mergesCount + 1));
}

void CoreTutor::HandleTaughtCollect() {
    _mergeFinger->StopShowHint();
    _mergeTimer.Break();
    if (!TakeNextTaughtSticker()) {
        TutorConstants::SetMergeHardTutorComplete();
        _scene.DoAutoSpawn(_onboarding->SpawnAdditionalStickersCount);
        services::Analytics().SendTutorMissionEnd(TutorStep::merge, std::to_string(_mergesCount + 1));
        return StartSoftTutor();
    }
    auto countAgain = [this] {
        _isMergeTutorStarted = false;
        CountTaughtSticker();
    };
    if (_taughtIndexes.size() > 1 && _taughtIndex == _taughtIndexes[1])
        _scene.DoOnboardingSpawn(_secondWave, countAgain);
    else
        countAgain();
}

Routine CoreTutor::OfferEmitter() {
    for (int shown = 0;;) {
        co_await Seconds(LookInterval);
        board::Emitter* emitter = TutorialEmitter();
        if (!emitter || !_isMergeTutorStarted || _clickFinger->IsShown()) continue;
        if (emitter->Model().IsComplete()) {
            // The button appears when the last sticker has arrived.
            if (!emitter->StickItButtonTransform().IsActive()) continue;
            co_await PointAt(emitter, true);
            co_return;
        }
        board::ICanEmitInformer& informer = _scene.Board().CanEmitInformer();
        if (shown == CountedClickHints || !informer.IsNoMerge() || informer.IsNoSpace()) continue;
        ++shown;
        co_await PointAt(emitter, true);
        co_await Seconds(ClickHintGap);
    }
}

// --- Quiet hints ---

void CoreTutor::StartSoftTutor() {
    _connections.clear();
    _moveTimer.Break();
    _moveTimer.OnEnd = nullptr;
    _moveFinger->StopShowHint();

    const int level = frame::SafeSum(frame::Constants::ActualNumberOfLevelsComplete(), 1);
    const auto delays = config::GetConfig<ClickerLevelTutorData>();
    if (auto delay = delays->TryGetSoftMergeTutorDelay(level)) StartSoftMergeHint(*delay);
    if (auto delay = delays->TryGetSoftClickTutorDelay(level)) StartSoftClickHint(*delay);
    if (level == 1) ReportFirstSteps();
}

void CoreTutor::StartSoftMergeHint(float delay) {
    Listen(_scene.OnPick.Subscribe([this] {
        _mergeTimer.Break();
        _pairHint->Stop();
    }));
    Listen(_scene.Board().Input().OnDrop.Subscribe([this] { _mergeTimer.Restart(); }));
    Listen(_scene.Board().Events.StickerSpawn.Subscribe([this] { _mergeTimer.Restart(); }));
    _mergeTimer.OnEnd = [this, delay] {
        _mergeTimer.SetTime(delay);
        auto [first, second] = FindBatAndPinata(_scene.Board());
        if (!first) std::tie(first, second) = _scene.Board().Stickers().TryFindMerge();
        if (first) _pairHint->StartAnimation(*first, *second);
    };
    _mergeTimer.Start(delay);
    _isSoftMergeTutorInitialized = true;
    // A new sticker that can be opened gets its hint soon.
    Listen(_scene.Board().Events.OnCollectableStickerSpawn.Subscribe([this](Vec2, Sticker& sticker) {
        if (&sticker.Kind() == &board::OpenableChestSticker) Run(PointAtPinata());
    }));
    Run(PointAtPinata());
}

Routine CoreTutor::PointAtPinata() {
    co_await Seconds(PinataDelay);
    if (FindBatAndPinata(_scene.Board()).first) ResetSoftMergeTutorCooldown();
}

void CoreTutor::ResetSoftMergeTutorCooldown() {
    if (_isSoftMergeTutorInitialized) _mergeTimer.Start(0);
}

void CoreTutor::StartSoftClickHint(float delay) {
    Listen(_scene.Board().Events.StickerSpawn.Subscribe([this] {
        HideClickHint();
        _clickTimer.Restart();
    }));
    Listen(_scene.OnMerge.Subscribe([this] { _clickTimer.Restart(); }));
    Listen(_scene.OnMoveToTrash.Subscribe([this] { _clickTimer.Restart(); }));
    _clickTimer.OnEnd = [this] { ShowSoftClickHint(); };
    _clickTimer.Start(delay);
}

void CoreTutor::ShowSoftClickHint() {
    board::ICanEmitInformer& informer = _scene.Board().CanEmitInformer();
    if (!informer.IsNoMerge() || informer.IsNoSpace()) return;
    // When no emitter has any stickers, the player can still go to a finished book.
    const std::vector<board::Emitter*> opened = _scene.Emitters().GetOpenedEmitters();
    auto next = std::ranges::find_if(opened, [](board::Emitter* emitter) {
        return emitter->GetNode().IsActive() && !emitter->Model().IsComplete() &&
               !emitter->Model().IsReload();
    });
    if (next == opened.end())
        next = std::ranges::find_if(opened,
                                    [](board::Emitter* emitter) { return emitter->Model().IsComplete(); });
    if (next == opened.end()) return HideClickHint();
    Run(PointAt(*next, false));
}

void CoreTutor::ReportFirstSteps() {
    constexpr int LastClick = 8;
    services::Analytics().SendTutorMissionStart(TutorStep::spawn, "1");
    Listen(_scene.Board().Events.OnStickerSpawnFromEmitter.Subscribe([this] {
        if (_clicksOnEmitter > LastClick) return;
        services::Analytics().SendTutorMissionEnd(TutorStep::spawn, std::to_string(_clicksOnEmitter));
        if (++_clicksOnEmitter <= LastClick)
            services::Analytics().SendTutorMissionStart(TutorStep::spawn, std::to_string(_clicksOnEmitter));
        else
            services::Analytics().SendTutorMissionStart(TutorStep::go_to_stick);
    }));
    Listen(_scene.OnGoToStickerBook.Subscribe([this](const std::string& book) {
        if (book == _firstBookId) services::Analytics().SendTutorMissionEnd(TutorStep::go_to_stick);
    }));
}

// --- The emitter ---

board::Emitter* CoreTutor::TutorialEmitter() const {
    const std::vector<board::Emitter*> opened = _scene.Emitters().GetOpenedEmitters();
    return opened.empty() ? nullptr : opened.front();
}

Routine CoreTutor::PointAt(Ref<board::Emitter> emitter, bool hasArrow) {
    co_await _scene.Emitters().AutoScrollToPosition(0);
    if (!emitter) co_return;
    const bool isComplete = emitter->Model().IsComplete();
    // The player may have done something meanwhile.
    if (!isComplete && !_scene.Board().CanEmitInformer().IsNoMerge()) co_return;
    Node& card = emitter->GetNode();
    if (live::IconSlotService::IsStripNeeded(_scene.GetOptions().slots))
        co_return _clickFinger->ShowClickHint(card, FromAbove, true);
    if (hasArrow) {
        _card = card;
        _arrow->SetActive(true);
        PlaceArrow();
    }
    _clickFinger->ShowClickHint(isComplete ? emitter->StickItButtonTransform() : card,
                                hasArrow ? BesideArrow : FingerOffset);
}

void CoreTutor::PlaceArrow() {
    if (!_card) return;
    _arrow->SetScale(SignScale());
    _arrow->SetWorldPosition(_card->ToWorld({_card->Rect().Center().x, _card->Rect().min.y}) +
                             BelowCard * SignScale());
}

void CoreTutor::HideClickHint() {
    _arrow->SetActive(false);
    _clickFinger->StopShowHint();
}

}  // namespace core
