/*
 * Builds the game's plain notices and questions from the shared window parts: a title, a picture,
 * a text and mostly a row of buttons. Build lays a window out, and the Show methods then fill in
 * what varies, such as message, layer and callback, before they open it. Callbacks are stored
 * until a button is pressed. GameLoadNoInternetPopUp has two modes, told apart by _hideOnRetry,
 * while AreYouSurePopUp gives one answer for each question and then forgets the callback.
 */
#include "ui/notice_pop_ups.h"

#include <utility>

#include "ui/hints/universal_hint_service.h"

namespace ui {

namespace {

constexpr std::string_view NoConnectionMessage =
    "Stickers need the internet right now. Connect and try again!";
constexpr std::string_view RetryFailureMessage = "Still no connection. Check your internet and try again.";
constexpr std::string_view NoConnectionHint = "Still offline...";
constexpr std::string_view LoadingMessage = "Connecting...";
constexpr Vec2 NoticeSize{900, 860};

}  // namespace

void GameLoadNoInternetPopUp::Build() {
    Window("No internet", Theme::Blue, NoticeSize);
    // Leaves the player no close button, since loading or play can't go on without an answer.
    RemoveCloseButton();
    _connectionIcon = Picture("no_internet", {0, 130}, 300, Bob()).GetNode();
    // Shares its place with the connection icon; Look shows one of the two at a time.
    _loadingView = Picture("hourglass", {0, 130}, 260, Swing(14, 0.6f)).GetNode();
    _descriptionText = Text("", {0, -120});
    _retryButton = Row(-290, {{Theme::Green, "Try again", [this] { Retry(); }}})[0];
}

void GameLoadNoInternetPopUp::OnCreated() {
    // Retry turns the button off against repeated presses, so opening the window has to turn it on
    // again.
    OnPopUpOpen.SubscribeForever([this](PopUp&) { _retryButton->SetInteractable(true); });
}

void GameLoadNoInternetPopUp::Show(std::function<void()> retryCallback) {
    _retryCallback = std::move(retryCallback);
    _hideOnRetry = true;
    // The question must lie above the loading screen, which waits for the answer.
    GetNode().SetLayer(engine::Layer::Loading);
    Look(false, NoConnectionMessage);
    ShowPopUp();
}

void GameLoadNoInternetPopUp::ShowBlocking(std::function<void()> retryCallback, bool isRetryFailure) {
    _retryCallback = std::move(retryCallback);
    _hideOnRetry = false;
    // Show may have left the window on the loading layer, so the layer is set back here.
    GetNode().SetLayer(engine::Layer::Inherit);
    Look(false, isRetryFailure ? RetryFailureMessage : NoConnectionMessage);
    ShowPopUp();
    // The hint appears just for a failed retry, and is left out if there is no hint service.
    if (auto* hints = isRetryFailure ? UniversalHints() : nullptr) hints->ShowBigHint(NoConnectionHint);
}

void GameLoadNoInternetPopUp::Look(bool isLoading, std::string_view description) {
    _connectionIcon->SetActive(!isLoading);
    _loadingView->SetActive(isLoading);
    _descriptionText->SetText(description);
}

// Hiding comes before the callback, so that a callback which fails at once can show the window
// again without its being closed afterwards. In the blocking mode the window stays and changes to
// the hourglass instead.
void GameLoadNoInternetPopUp::Retry() {
    _retryButton->SetInteractable(false);
    if (_hideOnRetry)
        HidePopUp();
    else
        Look(true, LoadingMessage);
    // Calls a copy, because the callback may itself call Show or ShowBlocking, which replace the
    // stored function while it is still running. An empty callback is skipped.
    if (auto retry = _retryCallback) retry();
}

void NoInternetPopUp::Build() {
    Window("No internet", Theme::Blue, NoticeSize);
    Picture("no_internet", {0, 130}, 300, Bob());
    _description = Text("", {0, -120});
    Row(-290, {{Theme::Green, "OK", [this] { HidePopUp(); }}});
}

void NoInternetPopUp::ShowNoInternet() {
    _description->SetText("Check your internet connection and try again");
    ShowPopUp();
}

void NoInternetPopUp::ShowCantLoadLevels() {
    _description->SetText("Can’t load new levels. Check your internet connection and try again");
    ShowPopUp();
}

void AreYouSurePopUp::Build() {
    Window("Are you sure?", Theme::Purple, NoticeSize);
    Picture("question", {0, 150}, 260, Swing());
    _message = Text("", {0, -100}, Theme::Body, {760, 200});
    const auto answers = Row(-290, {{Theme::Coral, "No", [this] { Answer(false); }},
                                    {Theme::Green, "Yes", [this] { Answer(true); }}});
    // The answers come back in the order of the row, No and then Yes. Their panels are kept so
    // that Ask can recolour them.
    _no = answers[0]->GetNode().Get<engine::Panel>();
    _yes = answers[1]->GetNode().Get<engine::Panel>();
}

void AreYouSurePopUp::ShowPopUp(std::string_view message, std::function<void(bool)> isSure) {
    Ask(message, std::move(isSure), true);
}

void AreYouSurePopUp::ShowWarning(std::string_view message, std::function<void(bool)> isSure) {
    Ask(message, std::move(isSure), false);
}

// Green marks the harmless choice: ShowPopUp makes Yes green and No coral, and ShowWarning swaps
// them. Both colours are set every time, since the window is reused. The callback of a question
// still open is dropped without being called.
void AreYouSurePopUp::Ask(std::string_view message, std::function<void(bool)> isSure, bool isYesSafe) {
    _yes->SetStyle(Theme::Button(isYesSafe ? Theme::Green : Theme::Coral));
    _no->SetStyle(Theme::Button(isYesSafe ? Theme::Coral : Theme::Green));
    _isSure = std::move(isSure);
    _message->SetText(message);
    ShowPopUp();
}

void AreYouSurePopUp::Answer(bool isSure) {
    // Emptying the stored callback first ensures that a second press or a close finds nothing to
    // call. It also lets the callback ask a new question, whose own callback then stays stored.
    auto answered = std::exchange(_isSure, nullptr);
    // Hide the window first, since the answer may lead to the next question.
    HidePopUp();
    if (answered) answered(isSure);
}

void NothingStoredPopUp::Build() {
    Window("Can’t save", Theme::Coral, NoticeSize);
    Picture("question", {0, 150}, 260, Swing());
    Text("Your device can’t store anything right now. You can play, but nothing new will be kept!",
         {0, -100});
    Row(-290, {{Theme::Green, "OK", [this] { HidePopUp(); }}});
}

void BegunAnewPopUp::Build() {
    Window("Oops!", Theme::Coral, NoticeSize);
    Picture("question", {0, 150}, 260, Swing());
    Text("Something went wrong, so the game has started again. Sorry about that!", {0, -100});
    Row(-290, {{Theme::Green, "OK", [this] { HidePopUp(); }}});
}

void CantStartPopUp::Build() {
    Window("Oops!", Theme::Coral, NoticeSize);
    RemoveCloseButton();
    Picture("question", {0, 150}, 260, Swing());
    Text("The game can’t start right now. Everything you have is safe!", {0, -100});
    Row(-290, {{Theme::Green, "Try again", [this] { _retry(); }}});
}

// The window lies on the loading layer to be seen above the loading screen. Pressing the button
// calls back but doesn't hide the window.
void CantStartPopUp::Show(std::function<void()> retry) {
    _retry = std::move(retry);
    GetNode().SetLayer(engine::Layer::Loading);
    ShowPopUp();
}

void ComingSoonPopUp::Build() {
    Window("Coming soon!", Theme::Yellow, NoticeSize);
    Picture("gift", {0, 90}, 380, Bob());
    Text("Something new is on its way. Come back and see!", {0, -220});
}

}  // namespace ui
