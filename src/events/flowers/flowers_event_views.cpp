#include "board/board.h"
#include "board/sticker.h"
#include "core/tutorials/battle_pass_tutor.h"
#include "engine/stage.h"
#include "events/flowers/flowers_event.h"
#include "frame/game_states.h"
#include "frame/popups/pop_up_service.h"
#include "live/battle_pass_view.h"
#include "live/event_presenter.h"
#include "live/event_views.h"

namespace events {

using namespace live;
using engine::Ref;
namespace Theme = ui::Theme;

namespace {

/// What the icon and the widget do alike: flowers fly in from collected stickers, a tap opens the pass, and
/// the event greets its players and settles their pass.
template <class Base>
class FlowersPlace : public Base {
  public:
    void UpdateView() override {
        Base::UpdateView();
        if (this->IsRunning()) _presenter->TryShowAnyPopUp();
    }

  protected:
    FlowersEventWrapper& Flowers() const { return this->template Event<FlowersEventWrapper>(); }

    void Begin() {
        this->SetIcon(engine::Sprites::Get(Flowers().Skin().MainIcon));
        const FlowersSkinData& skin = Flowers().Skin();
        auto popUps =
            std::make_shared<EventPopUps>(EventSkin{.Title = Flowers().PassModel().Config().Name,
                                                    .Candy = skin.Candy,
                                                    .Sprite = skin.MainIcon,
                                                    .StartedTexts = skin.StartedTexts,
                                                    .GetYourRewardsTexts = skin.GetYourRewardsTexts});
        const Ref<FlowersPlace> self = this;
        _presenter.emplace(*this, this->EventPointer(), Flowers().PassModel(), std::move(popUps),
                           UniqueEventPopUpPresenter::Options{
                               .StartedKey = "flowers_event_last_time_show_start_popup",
                               .ComingSoonKey = "flowers_event_last_time_show_coming_soon_popup",
                               .ComingSoonGap = Flowers().Config().EventComingSoonPopUpGap,
                               .StartedGap = Flowers().Config().EventStartPopUpGap,
                               .OnStartEvent = [self] {
                                   if (self) self->ShowInfoOrPass();
                               }});
        if (board::Board* board = this->SceneBoard())
            this->Keep(board->Events.OnCollect.Subscribe(
                [this](board::Sticker& sticker) { StickerCollected(sticker); }));
        if (_tutorEventId.Value() == Flowers().Id()) return;
        _tutorEventId = Flowers().Id();
        _isTutorEnd = false;
    }
    void TryInteract() override {
        Flowers().State() == UniqueEventState::Available ? ShowPass() : _presenter->TryInteract();
    }
    void UpdateTimeText() override {
        Base::UpdateTimeText();
        _presenter->UpdateTimeText(std::max(0.0, Flowers().CalculateSecondsUntilChangeState()));
    }

    /// Made for the first look at it.
    BattlePassView& PassWindow() {
        if (_passWindow) return *_passWindow;
        BattlePassView& window = BattlePassView::Create(engine::Stage::Scene());
        window.Initialize(Flowers().PassModel().Config());
        window.GrantCollected(Flowers().UniqueEventType());
        this->Keep(window.OnPopUpClose.Subscribe([this](frame::PopUp&) { UpdateView(); }));
        engine::Node& info = ui::AddPanel(window.GetNode(), engine::Place::At({0, 1}, {36, -40}, {100, 100}),
                                          Theme::SquareButton(Theme::Purple))
                                 .GetNode();
        ui::AddText(info, "?", engine::Place::Fill(0, 6), Theme::OnCandy(72));
        info.Add<ui::ScaleButton>([this] { ShowInfo(); });
        _passWindow = window;
        return window;
    }

  private:
    void StickerCollected(const board::Sticker& sticker) {
        const int flowers = Flowers().StickerCollected();
        if (flowers <= 0) return;
        this->FlyHere(
            {economy::IAPPayoutType::flower, flowers, ""}, sticker.GetNode().WorldPosition(),
            this->Icon().GetNode(), [this] { UpdateView(); },
            engine::Sprites::Get(Flowers().Skin().MainIcon + std::string("_sticker")));
        this->OnNeedAutoScrollToMe.Raise();
    }
    void ShowPass() {
        PassWindow().ShowCount(Flowers().CurrentCount());
        PassWindow().ShowPopUp();
    }
    void ShowInfo() {
        frame::PopUp* popUp = nullptr;
        if (frame::Service<frame::IPopUpService>().TryShowPopUp(Flowers().Skin().InfoPopUp, popUp))
            _isTutorEnd = true;
    }
    /// Each event explains itself once.
    void ShowInfoOrPass() { _isTutorEnd ? ShowPass() : ShowInfo(); }

    std::optional<UniqueEventPopUpPresenter> _presenter;
    Ref<BattlePassView> _passWindow;
    frame::SavedBoolWrapper _isTutorEnd{"flowers_event_is_tutor_end"};
    frame::SavedStringWrapper _tutorEventId{"flowers_event_tutor_event_id"};
};

class FlowersEventView : public FlowersPlace<BaseUniqueEventView> {
    void Build() override {
        Tile(Flowers().Skin().Candy);
        Begin();
        core::BattlePassTutor::Create(engine::Stage::Scene(), PassWindow(), Icon().GetNode()).Initialize();
    }
};

class FlowersMiniEventSection : public FlowersPlace<BaseMiniEventSection> {
    void Build() override {
        Strip();
        Begin();
    }
    void UpdateView() override {
        const PassProgress progress = Flowers().CalculateProgress();
        SetProgress(progress.Fraction, progress.Text());
        FlowersPlace::UpdateView();
    }
};

/// Flowers grow on the board, and there a tap leads.
class FlowersEventSection : public EventSection {
    void Build() override {
        const auto& flowers = Event<FlowersEventWrapper>();
        Card(flowers.PassModel().Config().Name, flowers.Skin().Candy, flowers.Skin().MainIcon);
    }
    void UpdateView() override {
        const PassProgress progress = Event<FlowersEventWrapper>().CalculateProgress();
        SetProgress(progress.Fraction, progress.Text());
        EventSection::UpdateView();
    }
    void TryInteract() override { frame::GameStateMachine::Instance().Enter(frame::StateName::core); }
};

}  // namespace

EventKind FlowersKind() {
    DefineFlowersInfoPopUps();
    return {Rules<FlowersEventWrapper>, View<FlowersEventView>, View<FlowersEventSection>,
            View<FlowersMiniEventSection>};
}

}  // namespace events
