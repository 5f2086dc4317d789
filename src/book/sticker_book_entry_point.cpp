#include "book/sticker_book_entry_point.h"

#include <algorithm>
#include <glm/common.hpp>

#include "book/camera_engine.h"
#include "book/hint_button.h"
#include "book/input_handlers.h"
#include "book/sticker_book_pop_up.h"
#include "book/sticker_book_tutor.h"
#include "book/stickers_map.h"
#include "config/player_attributes.h"
#include "content/catalogue/sticker_books_informer.h"
#include "core/core_pop_up.h"
#include "core/tutorials/finger_animator.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/rewards/reward_pictures.h"
#include "engine/canvas.h"
#include "frame/constants.h"
#include "profile/player_profile_views.h"
#include "ui/ads.h"
#include "ui/idle.h"

namespace book {

using namespace engine;

namespace {

/// Lets confetti fall softly and without end from the upper edge of a canvas.
void RainConfetti(Node& canvas) {
    constexpr float SlipsASecond = 14;
    Node& sky = canvas.AddChild("Confetti", Place::At({0.5f, 1}, {0, 60}, {0, 0}));
    sky.Add<Particles>(economy::Confetti({.lifetimeMin = 3,
                                          .lifetimeMax = 5,
                                          .speedMin = 60,
                                          .speedMax = 130,
                                          .angleMin = 235,
                                          .angleMax = 305,
                                          .sizeMin = 22,
                                          .sizeMax = 44,
                                          .endSize = 0.8f,
                                          .boxSize = {canvas.Rect().Size().x, 40}}))
        .Emit(SlipsASecond);
}

}  // namespace

void StickerBookEntryPoint::OnCreated() {
    Node& ground = ui::AddBackground(Canvas::Create(GetNode(), "Ground", Layer::Background));
    auto& rays = ui::AddPicture(ground, "bgunionrays3", {0, 40}, Vec2(2700));
    rays.SetCatchesInput(false);
    rays.GetNode().Add<ui::IdleMotion>(ui::Spin(40));
    _rays = rays.GetNode();
    _rays->SetActive(false);
}

// --- Coming ---

bool StickerBookEntryPoint::Initialize(const std::string& stickerBookId, content::LevelDataPtr levelData,
                                       const core::StickerBookConfigurationFlags& flags) {
    auto& books = content::Books();
    _levelData = std::move(levelData);
    _repository.emplace(books.GetRepository(stickerBookId));
    _analytics = books.GetStickerBookAnalyticRepository(stickerBookId);
    _flags = flags;
    _isAllStickersPasted = true;
    for (int i = 0; i < StickersCount(); ++i) _isAllStickersPasted &= _repository->IsStickerPasted(i);

    _map = StickersMap::Create(GetNode());
    _camera = GetNode().AddChild("Camera").Add<CameraEngine>(_map->GetNode());
    BuildInterface();
    ConnectMap();
    _map->Initialize(*_levelData, *_repository,
                     {_camera, _isAllStickersPasted, flags.AddHardBySticker, flags.UseCoolFinishAnimation,
                      flags.IsAdaptiveSize});
    _isAllStickersPasted ? _palette->Hide() : _palette->Initialize(*_levelData, *_repository);
    _pasting->Initialize(*_palette, *_map);

    const bool isAutoPaste =
        flags.IsAutoPasteAnimationOn && !_isAllStickersPasted && !_palette->IsNotHaveStickersForPaste();
    BuildBoosters();
    if (isAutoPaste) {
        _boosters->SetActive(false);
        _corePopUp->SetBackButtonVisible(false);
        _palette->SetContentVisible(false);
        _hud->GetNode().SetActive(false);
        SetInputsEnabled(false);
    }
    const TweenHandle introZoom = StartCamera(isAutoPaste);
    UpdateView();
    TryShowBackButton(false);
    // Without the top bar there is no other way out of a finished book.
    if (_isAllStickersPasted && flags.DeactivateCorePopUpOnStart) _hud->ShowNextButton();
    if (isAutoPaste)
        _autoPaste = Run(AutoPasteAnimation(introZoom));
    else if (!TryResumeAutoPasteBooster(introZoom))
        StickerBookHintTutor::TryStart(*this, *_hintButton);
    return isAutoPaste;
}

void StickerBookEntryPoint::BuildInterface() {
    Node& canvas = Canvas::Create(GetNode(), "Interface");
    _bottom = canvas.AddChild("Bottom", Place::Fill());
    canvas.Add<ui::BannerSetter>(config::AttributePlacementNames::Stickerbook_banner_show,
                                 std::vector<ui::BannerSetter::Target>{{_bottom, {0, 0}, {0, 0}}});
    _palette = StickersPalette::Create(*_bottom);
    _hud = StickerBookPopUp::Create(*_bottom);
    Keep(_hud->OnPlusButtonClicked.Subscribe([this] { _camera->ZoomIn(); }));
    Keep(_hud->OnMinusButtonClicked.Subscribe([this] { _camera->ZoomOut(); }));
    Keep(_hud->OnAutoPasteButtonClicked.Subscribe([this] { _map->TryDoAutoPaste(); }));
    Keep(_hud->OnNextButtonClicked.Subscribe([this] { OnNextLevelButtonClicked.Raise(); }));

    _corePopUp = core::CorePopUp::Create(canvas);
    _corePopUp->GetNode().SetActive(!_flags.DeactivateCorePopUpOnStart);
    Keep(_corePopUp->BackButtonClicked.Subscribe([this] { OnHomeButtonClicked.Raise(); }));
    Keep(_corePopUp->SettingsButtonClicked.Subscribe([this] { OnSettingsButtonClicked.Raise(); }));

    _playerProfileView = profile::PlayerProfileView::Create<profile::PlayerProfileUpgradeView>(
        canvas, {0.5f, 1}, {0, -26}, 184);
    _playerProfileView->GetNode().SetActive(false);

    Node& hands = GetNode().AddChild("Input");
    _pasting = hands.Add<StickerBookInputHandler>();
    _mapInput = hands.Add<StickerBookMapInputHandler>(*_camera, *_pasting);
}

void StickerBookEntryPoint::BuildBoosters() {
    constexpr float Side = 40, Above = 440;
    constexpr Vec2 Size{112, 112};
    _boosters = _bottom->AddChild("Boosters", Place::Fill());
    _boosters->SetActive(!_isAllStickersPasted);
    auto add = [&](Vec2 corner, float x, Booster booster, std::function<bool()> tryUse, bool isShown) {
        auto& button = HintButton::Create(*_boosters, Place::At(corner, {x, Above}, Size), std::move(booster),
                                          std::move(tryUse));
        button.HintActivated.SubscribeForever(
            [this](economy::CurrencyType type) { HintActivated.Raise(type); });
        button.GetNode().SetActive(isShown);
        return Ref<HintButton>(button);
    };
    _hintButton = add(
        {0, 0}, Side, Booster::Hint(), [this] { return TryShowHint(); }, _flags.IsHintAvailable);
    add(
        {1, 0}, -Side, Booster::AutoPaste(), [this] { return TryUseAutoPasteBooster(); },
        _flags.IsAutoPasteAvailable);
    _hintFinger = core::TutorFingerAnimator::Create(GetNode());
}

void StickerBookEntryPoint::ConnectMap() {
    Keep(_map->OnStickerPasted.Subscribe([this](int index) { HandlePaste(index); }));
    Keep(_map->OnAllStickersPasted.Subscribe([this] { HandleAllPasted(); }));
    Keep(_map->OnWinAnimationEnd.Subscribe([this] {
        RainConfetti(*_bottom->Parent());
        FinishAnimationEnd.Raise();
    }));
    // The sticker's place must not slip away under the finger.
    Keep(_pasting->OnPick.Subscribe([this] { _camera->SetHeld(true); }));
    Keep(_pasting->OnDrop.Subscribe([this] { _camera->SetHeld(false); }));
    Keep(_camera->OnDoMaxOrthoSizeStarted.Subscribe([this] {
        _palette->Hide();
        _boosters->SetActive(false);
    }));
}

TweenHandle StickerBookEntryPoint::StartCamera(bool isAutoPaste) {
    Vec2 largestSlot{0};
    if (_flags.IsAdaptiveSize)
        for (const StickerBookMapSticker* sticker : _map->InstantiatedStickers())
            largestSlot = glm::max(largestSlot, sticker->Bounds().Size());
    constexpr int SeenWhole = 12;  // Up to this many can be told apart from afar.
    const bool isFull = _isAllStickersPasted || _flags.IsMaxSizeOnStart || StickersCount() <= SeenWhole;
    return _camera->Initialize(
        {.picture = _map->Picture(),
         .horizontalBorders = 0.0455f,
         .topBorder = 0.112f,
         .bottomBorder = 0.045f,
         .largestSlot = largestSlot},
        CoveredHeight(),
        {.isFull = isFull && !isAutoPaste, .isAnimatedToFull = _flags.IsAutoPasteAnimationOn});
}

void StickerBookEntryPoint::SetInputsEnabled(bool isEnabled) {
    _pasting->SetEnabled(isEnabled);
    _mapInput->SetEnabled(isEnabled);
}

// --- Pasting ---

void StickerBookEntryPoint::OnLateFrame() {
    if (!_repository) return;
    _analytics->TickStickerBook();
    _camera->SetBottomOffset(CoveredHeight());
    const Vec2 corner = _map->GetNode().ToWorld(_map->Picture().min);
    _hud->FollowPicture(_bottom->ToLocal(corner).y - _bottom->Rect().min.y,
                        _palette->VisibleHeight() - _bottom->AnchoredPosition().y);
}

float StickerBookEntryPoint::CoveredHeight() const {
    return std::max(_palette->VisibleHeight(),
                    StickerBookPopUp::NextButtonHeight + _bottom->AnchoredPosition().y);
}

void StickerBookEntryPoint::UpdateView() {
    _hud->UpdateView(_map->ActiveStickers().size(), _map->InstantiatedStickers().size());
}

void StickerBookEntryPoint::HandlePaste(int index) {
    _repository->SetStickerPasted(index);
    _hintFinger->StopShowHint();
    _palette->RemoveStickerByIndex(index);
    UpdateView();
    frame::Constants::IncrementPastedStickersCount();
    OnStickerPasted.Raise();
    TryShowBackButton(true);
}

void StickerBookEntryPoint::HandleAllPasted() {
    SetInputsEnabled(false);
    _corePopUp->GetNode().SetActive(false);
    _hud->SetZoomButtonsVisible(false);
    _palette->HideAnimated();
    _rays->SetActive(true);
    _rays->SetAlpha(0);
    FadeTo(*_rays, 1, 2).Play();
    OnAllStickersPasted.Raise();
}

bool StickerBookEntryPoint::ShouldShowBackButton() const {
    return _flags.ShowBackIfNotHavePastedStickers && !_map->ActiveStickers().empty() &&
           _palette->IsNotHaveStickersForPaste();
}

void StickerBookEntryPoint::TryShowBackButton(bool isAnimated) {
    if (!ShouldShowBackButton()) return;
    auto showNext = [this] { _hud->ShowNextButton(); };
    if (isAnimated) return _palette->HideAnimated(showNext);
    _palette->Hide();
    showNext();
}

Routine StickerBookEntryPoint::AutoPasteAnimation(TweenHandle introZoom) {
    constexpr float InitialInterval = 1, MinInterval = 0.2f, IntervalMultiplier = 0.75f;
    co_await introZoom;
    float interval = InitialInterval;
    for (bool isFirst = true; int index : _palette->AvailableForPasteStickerIndexes()) {
        if (!std::exchange(isFirst, false)) {
            co_await Seconds(interval);
            interval = std::max(MinInterval, interval * IntervalMultiplier);
        }
        _map->TryDoAutoPaste(index);
    }
    if (_map->ActiveStickers().empty()) co_return;

    _corePopUp->SetBackButtonVisible(true);
    _hud->GetNode().SetActive(true);
    _boosters->SetActive(true);
    SetInputsEnabled(true);
    if (!ShouldShowBackButton()) _palette->SetContentVisible(true);
}

bool StickerBookEntryPoint::TryShowHint() {
    const Pair next = GetStickersPair();
    // The magic wand pastes at once what a hint would point at.
    if (!next || _autoPaste.IsRunning()) return false;
    // Also for a player who has lost sight of it and taps again, which costs nothing.
    _camera->Reveal(next.place->Bounds());
    if (_hintFinger->IsShown()) return false;
    _hintFinger->ShowMoveHint(next.sticker->GetNode(), next.place->GetNode());
    return true;
}

bool StickerBookEntryPoint::TryUseAutoPasteBooster() {
    std::vector<int> indexes = _palette->AvailableForPasteStickerIndexes();
    // A second wand would find nothing left to do.
    if (indexes.empty() || _autoPaste.IsRunning()) return false;
    // Store the stickers together with the loss of the wand: it will paste them all, even if the game is
    // closed.
    _repository->SetWandStickers(indexes);
    _autoPaste = Run(PasteAll(std::move(indexes), {}));
    return true;
}

bool StickerBookEntryPoint::TryResumeAutoPasteBooster(const TweenHandle& introZoom) {
    const std::vector<int> collected = _palette->AvailableForPasteStickerIndexes();
    std::vector<int> indexes = _repository->WandStickers();
    std::erase_if(indexes, [&](int index) { return std::ranges::find(collected, index) == collected.end(); });
    if (indexes.empty()) return false;
    _autoPaste = Run(PasteAll(std::move(indexes), introZoom));
    return true;
}

Routine StickerBookEntryPoint::PasteAll(std::vector<int> indexes, TweenHandle introZoom) {
    constexpr float Interval = 0.25f;
    co_await introZoom;
    for (int index : indexes) {
        _map->TryDoAutoPaste(index);
        co_await Seconds(Interval);
    }
    _repository->ForgetWand();
}

StickerBookEntryPoint::Pair StickerBookEntryPoint::GetStickersPair() const {
    StickerBookPaletteSticker* sticker = _palette->FirstShown();
    return {sticker, sticker ? _map->FindActive(sticker->Index()) : nullptr};
}

void StickerBookEntryPoint::FocusNextSticker() {
    if (Pair next = GetStickersPair()) _camera->FocusOnBounds(next.place->Bounds());
}

// --- The end ---

void StickerBookEntryPoint::ShowPlayButton() {
    ShowPlayerProfile(true);
    _hud->GetNode().SetActive(true);
    _hud->ShowNextButton();
    _mapInput->SetEnabled(true);
}

void StickerBookEntryPoint::SetPlayerProfileStarsAccrualStarted() {
    // The profile must be up to date before the first star arrives.
    _playerProfileView->GetNode().SetActive(true);
    _playerProfileView->GetNode().SetAlpha(0);
    _playerProfileView->GetNode().SetBlocksInput(false);
    _playerProfileView->SetStarAccrualStarted();
}

void StickerBookEntryPoint::ShowPlayerProfile(bool isShown) {
    if (_profileInPlaceOfCounters.has_value() == isShown) return;
    if (isShown)
        _profileInPlaceOfCounters.emplace(frame::PopUpAutoHideCurrency);
    else
        _profileInPlaceOfCounters.reset();
    if (!_playerProfileView) return;
    Node& badge = _playerProfileView->GetNode();
    badge.SetActive(true);
    badge.SetBlocksInput(isShown);
    FadeTo(badge, isShown ? 1 : 0, 0.25f).Play();
    if (isShown) badge.SetScale(0.6f), ScaleTo(badge, 1, 0.35f).SetEase(EaseKind::OutBack).Play();
}

Routine StickerBookEntryPoint::ShowPlayerProfileStars(economy::IAPPayout payout, bool isLevelUp) {
    auto& rewards = economy::RewardsPopUp();
    ShowPlayerProfile(true);
    co_await Seconds(0.3f);
    rewards.ShowTo(
        payout, _playerProfileView->GetNode().WorldPosition(),
        [badge = _playerProfileView, isLevelUp] {
            if (badge && isLevelUp) badge->PlayLevelUpAnimation();
        },
        [badge = _playerProfileView](int stars) {
            if (badge) badge->PlayStarCollectAnimation(stars);
        });
    co_await NextFrame();
    auto haveLanded = [&rewards] { return !rewards.HasActiveParticles(); };
    co_await Until(haveLanded);
    _playerProfileView->SetStarAccrualEnded();
}

}  // namespace book
