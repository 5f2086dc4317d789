#include "economy/purchases/iap_service.h"
#include "events/piggy_bank/piggy_bank_pop_ups.h"
#include "frame/popups/pop_up_service.h"
#include "live/event_presenter.h"
#include "live/event_views.h"
#include "ui/hints/universal_hint_service.h"

namespace events {

using namespace live;
using economy::IAPPayoutType;
using frame::Service;
namespace Theme = ui::Theme;

namespace {

constexpr const char* Stages[] = {"piggy_1", "piggy_2", "piggy_3"};

/// The common part of icon and widget: gems fly in, the pop-up opens by itself now and then, and the player
/// can break the bank.
template <class Base>
class PiggyBankPlace : public Base {
  public:
    void UpdateView() override {
        Piggy().EndIfWorthless();
        this->SetIcon(engine::Sprites::Get(Stages[Piggy().Stage()]));
        Base::UpdateView();
    }

  protected:
    PiggyBankEventWrapper& Piggy() const { return this->template Event<PiggyBankEventWrapper>(); }
    /// An announced bank fills already, but opens no window to break it in.
    bool IsBreakable() const {
        return Piggy().IsBreakAvailable() && Piggy().State() != UniqueEventState::Announcement;
    }

    void Begin(const char* cooldownKey, int gap) {
        _popUp.emplace(
            *this, cooldownKey, gap, [this] { return IsPopUpDue(); }, [this] { ShowPopUp(); });
        this->Keep(Piggy().Gained.Subscribe([this](int gems, engine::Vec2 from) { ShowGems(gems, from); }));
    }
    void OnStart() override { _popUp->TryShow(); }
    void TryInteract() override {
        TellWhenItOpens(Piggy());
        ShowPopUp();
    }

  private:
    void ShowGems(int gems, engine::Vec2 from) {
        this->FlyHere({IAPPayoutType::hard_curr, gems, ""}, from, this->Icon().GetNode(), [this] {
            UpdateView();
            if (Piggy().IsBreakAvailable()) _popUp->TryShow();
        });
        this->OnNeedAutoScrollToMe.Raise();
    }

    bool IsPopUpDue() const {
        const UniqueEventState state = Piggy().State();
        return state == UniqueEventState::Available ||
               (state == UniqueEventState::Ending && Piggy().IsBreakAvailable());
    }
    void ShowPopUp() {
        if (!IsPopUpDue()) return;
        auto& popUps = Service<frame::IPopUpService>();
        if (Piggy().State() == UniqueEventState::Available) {
            auto& popUp = popUps.GetPopUp<ActivePiggyBankPopUp>();
            popUp.Show(Piggy());
            return LetBreak(popUp);
        }
        auto& popUp = popUps.GetPopUp<LastChancePiggyBankPopUp>();
        popUp.OnLastChanceClose = [event = this->EventPointer(), view = engine::Ref<PiggyBankPlace>(this)] {
            event->SetEnded();
            if (view) view->UpdateView();
        };
        popUp.Show(Piggy());
        LetBreak(popUp);
    }
    /// The callback must not use this view, which the window may outlive.
    void LetBreak(PiggyBankPopUp& popUp) {
        auto piggy = std::dynamic_pointer_cast<PiggyBankEventWrapper>(this->EventPointer());
        popUp.OnBreak = [piggy, window = engine::Ref<PiggyBankPopUp>(popUp),
                         view = engine::Ref<PiggyBankPlace>(this)] {
            if (piggy->IsEnded()) return;
            if (!piggy->IsBreakAvailable()) {
                if (auto* hints = ui::UniversalHints()) hints->ShowBigHint("Merge more stickers");
                return;
            }
            const economy::Payouts gems = piggy->ForSale();
            Service<economy::IIAPService>().TryBuy(
                piggy->Bank().ProductId,
                [piggy, gems](bool isComplete) {
                    if (isComplete) piggy->Break(gems);
                },
                [window, view, amount = gems.front().Amount](bool isComplete) {
                    if (!isComplete || !window) return;
                    window->ShowRewardAnimation(amount, [view] {
                        if (view) view->UpdateView();
                    });
                },
                gems);
        };
    }

    std::optional<RecurringPopUp> _popUp;
};

/// The icon of the piggy bank.
class PiggyBankEventView : public PiggyBankPlace<BaseUniqueEventView> {
    void Build() override {
        Tile(Theme::Coral);
        Begin("piggy_bank_pop_up_cooldown", Piggy().Config().PopUpGap);
    }
    std::string GetTimerText(double secondsLeft) const override {
        return IsBreakable() ? "Break!" : BaseUniqueEventView::GetTimerText(secondsLeft);
    }
};

/// The widget of the piggy bank.
class PiggyBankMiniEventSection : public PiggyBankPlace<BaseMiniEventSection> {
  public:
    void RewardParticle() {
        FlyHere({IAPPayoutType::hard_curr, 1, ""}, engine::Vec2(0), Icon().GetNode(),
                [this] { UpdateView(); });
    }
    void UpdateView() override {
        const bool isFull = Piggy().IsFull();
        const std::string size = std::to_string(Piggy().Bank().Size);
        SetProgress(Piggy().FillPercent(), isFull ? "<sprite=hard_curr> " + size
                                                  : std::to_string(Piggy().CollectedReward()) + "/" + size);
        _break->SetActive(IsBreakable() && !isFull);
        PiggyBankPlace::UpdateView();
    }

  private:
    void Build() override {
        Strip();
        _break =
            ui::AddPanel(GetNode(), engine::Place::Center({50, -23}, {150, 48}), Theme::Badge(Theme::Green))
                .GetNode();
        ui::AddText(*_break, "Break!", engine::Place::Fill(0, 4), Theme::OnCandy(Theme::Tiny));
        // The marker shows from which amount on the bank can be broken. It lies between the fill and the
        // digits.
        const float minimum = float(Piggy().Bank().MinSize) / float(std::max(1, Piggy().Bank().Size));
        ui::AddPanel(Bar(), engine::Place::At({minimum, 0.5f}, {0, 0}, {7, 30}),
                     {.top = engine::White, .bottom = engine::White, .radius = 4})
            .GetNode()
            .SetSiblingIndex(1);
        Begin("piggy_bank_mini_pop_up_cooldown", 600);
    }
    std::string GetTimerText(double secondsLeft) const override {
        if (!IsBreakable()) return BaseMiniEventSection::GetTimerText(secondsLeft);
        return Piggy().IsFull() ? "Full!" : "";
    }
    engine::Ref<engine::Node> _break;
};

/// The card of the piggy bank.
class PiggyBankEventSection : public EventSection {
    void Build() override {
        Card("Piggy Bank", Theme::Coral, "piggy");
        const auto& piggy = Event<PiggyBankEventWrapper>();
        SetProgress(piggy.FillPercent(), "");
        PlaceBankMarker(AddBankMarker(Bar(), true), piggy.Bank().MinSize, piggy.Bank().Size);
        PlaceBankMarker(AddBankMarker(Bar()), piggy.Bank().Size, piggy.Bank().Size);
    }
};

}  // namespace

void ShowGemInPiggyBank() {
    auto* section = engine::Stage::Scene().GetInChildren<PiggyBankMiniEventSection>();
    if (section && section->IsRunning()) section->RewardParticle();
}

EventKind PiggyBankKind() {
    return {Rules<PiggyBankEventWrapper>, View<PiggyBankEventView>, View<PiggyBankEventSection>,
            View<PiggyBankMiniEventSection>};
}

}  // namespace events
