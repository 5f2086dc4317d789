/*
 * Builds the screens for a purchase under way and the dialog by which the local store asks its
 * question. A ProcessView holds a waiting part and a result part on one sheet and changes from one
 * to the other by scaling them. Its callback waits in a member until Finish takes it out, and
 * showing or hiding the view passes through Finish first. DrawTestStore hooks a price lookup and a
 * dialog into the local store; the dialog's answer goes back to the store when TestPurchasePopUp
 * closes.
 */
#include "economy/shop/process_views.h"

#include "config/remote_settings.h"
#include "economy/purchases/iap_data.h"
#include "economy/purchases/iap_service.h"
#include "frame/popups/pop_up_service.h"
#include "platform/local_store.h"

namespace economy {

using namespace ui;
namespace Place = engine::Place;

namespace {

// Both count real time: the dots wait with RealSeconds, and the result sequence runs unscaled.
constexpr float DotDelay = 0.3f, IntervalBeforeClose = 0.8f;

// The text is also the node's name. Both results fill the same parent, so only one of them may be
// active at a time.
Node& AddResult(Node& parent, const Theme::Candy& candy, const char* icon, const char* text) {
    Node& result = parent.AddChild(text, Place::Fill());
    Node& disc = AddPanel(result, Place::Center({0, 60}, {230, 230}), Theme::Badge(candy)).GetNode();
    AddPicture(disc, icon, {0, 0}, {130, 130});
    AddText(result, text, Place::Center({0, -130}, {560, 80}), Theme::Text(Theme::Large));
    return result;
}

/// The question of the local store.
class TestPurchasePopUp : public WindowPopUp {
  public:
    using Answer = platform::LocalStore::Answer;

    void Build() override {
        Window("Test purchase", Theme::Purple, {900, 1080});
        Picture("gift", {0, 255}, 270, Breathe());
        _product = Text("", {0, 60}, Theme::Large, {760, 80});
        Text("This is a test shop:\nit costs you nothing.", {0, -52});
        Button({Theme::Green, "Buy for free", [this] { Choose(Answer::Bought); }, ""}, {0, -226}, {560, 138});
        Button({Theme::Lilac, "Cancel", [this] { Choose(Answer::Canceled); }, ""}, {-195, -400}, {350, 120});
        Button({Theme::Coral, "Make it fail", [this] { Choose(Answer::Failed); }, ""}, {195, -400},
               {350, 120});
    }

    void Ask(const std::string& productId, std::function<void(Answer)> answer) {
        PopUpClose();  // answers an earlier question that is still open
        // Stored only after the close above, which would otherwise answer this new question with
        // Canceled at once.
        _answer = std::move(answer);
        auto price = frame::Service<IIAPService>().GetPriceText(productId);
        _product->SetText(productId + (price.empty() ? "" : ", " + price));
        ShowPopUp();
    }

  protected:
    /// However it closes, the store answers.
    void PopUpClose() override {
        WindowPopUp::PopUpClose();
        // Both members are reset before the answer is called. A second close finds no answer and
        // does nothing, and a close without a button gives Canceled.
        if (auto answer = std::exchange(_answer, nullptr)) answer(std::exchange(_choice, Answer::Canceled));
    }

  private:
    void Choose(Answer choice) {
        // Must be set before the pop-up hides, because PopUpClose reads it.
        _choice = choice;
        HidePopUp();
    }

    engine::Ref<engine::Label> _product;
    std::function<void(Answer)> _answer;
    Answer _choice = Answer::Canceled;
};

}  // namespace

void ProcessView::Build() {
    AddShade(GetNode());
    Node& sheet = AddPanel(GetNode(), Place::Center({0, 10}, {680, 520}), Theme::Window()).GetNode();
    _loading = sheet.AddChild("Loading", Place::Fill());
    auto& glass = AddPicture(*_loading, "hourglass", {0, 60}, {210, 210});
    glass.GetNode().Add<IdleMotion>(Swing(14, 0.7f));
    _text = AddText(*_loading, _workingText, Place::Center({0, -130}, {600, 80}), Theme::Text(Theme::Body));

    _resultView = sheet.AddChild("Result", Place::Fill());
    _complete = AddResult(*_resultView, Theme::Green, "check", "All done!");
    _failed = AddResult(*_resultView, Theme::Coral, "cross", "It didn't work");
    AnimateWindow(sheet);
}

void ProcessView::ShowPopUp() {
    // A result that is still showing is ended first. Its sequence may have left the two parts at
    // any scale, so both are set back.
    Finish();
    _loading->SetScale(1);
    _resultView->SetScale(0);
    PopUp::ShowPopUp();
}

void ProcessView::HidePopUp() {
    // The end of the result sequence comes here too, so the callback runs before the view hides.
    Finish();
    PopUp::HidePopUp();
}

void ProcessView::HidePopUp(bool isComplete, std::function<void()> hideCallback) {
    Finish();
    _callback = std::move(hideCallback);
    _complete->SetActive(isComplete);
    _failed->SetActive(!isComplete);
    engine::Sequence sequence;
    // With 0.2 to shrink the wait, 0.35 to grow the result and 0.8 to hold it, the callback comes
    // after 1.35 seconds, unless another call to Finish brings it forward.
    sequence.Append(engine::ScaleTo(_loading, 0, 0.2f).SetEase(engine::EaseKind::InBack))
        .Append(engine::ScaleTo(_resultView, 1, 0.35f).SetEase(engine::EaseKind::OutBack))
        .AppendInterval(IntervalBeforeClose)
        .SetUnscaled()
        .Link(GetNode())
        .OnComplete([this] { HidePopUp(); });
    _doScaleSequence = sequence.Play();
}

void ProcessView::Finish() {
    _doScaleSequence.Kill();
    // Taken out of the member before the call, so it runs once even if it shows or hides this view
    // itself.
    if (auto callback = std::exchange(_callback, nullptr)) callback();
}

engine::Routine ProcessView::AnimateText() {
    // Shows no dots up to three dots and starts again, a round of 1.2 seconds. The loop has no end
    // of its own.
    for (int dots = 0;; dots = (dots + 1) % 4) {
        _text->SetText(_workingText + std::string(size_t(dots), '.'));
        co_await engine::RealSeconds(DotDelay);
    }
}

void InternetConnectionView::Build() {
    Window("No connection", Theme::Blue, {900, 860});
    Picture("no_internet", {0, 130}, 300, Bob());
    Text("The shop can't be reached right now.\nNothing was bought.", {0, -120});
    Row(-290, {{Theme::Green, "OK", [this] { HidePopUp(); }, ""}});
}

void DrawTestStore() {
    platform::LocalStore::PriceOf = [](const std::string& productId) {
        const auto* listed = config::GetConfig<IAPProductsConfig>()->Find(productId);
        // A product that is not in the config gets the price 0.
        return listed ? double(listed->PriceGross) : 0;
    };
    platform::LocalStore::Dialog = [](const std::string& productId,
                                      std::function<void(platform::LocalStore::Answer)> answer) {
        frame::Service<frame::IPopUpService>().GetPopUp<TestPurchasePopUp>().Ask(productId,
                                                                                 std::move(answer));
    };
}

}  // namespace economy
