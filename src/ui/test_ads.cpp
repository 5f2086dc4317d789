/*
 * Fills LocalAds::Screen with functions that draw a full-screen ad and show or hide a banner. The
 * full-screen ad covers the game loop when it is created, and the function given to Cover drives
 * its countdown. Its buttons lead to End, which takes the ad away, uncovers the loop and reports
 * how it ended. The banner is made on first use and kept in one shared reference, so later calls
 * only switch it on and off.
 */
#include "ui/test_ads.h"

#include <cmath>

#include "engine/canvas.h"
#include "engine/game_loop.h"
#include "engine/stage.h"
#include "engine/time.h"
#include "platform/local_ads.h"
#include "ui/widgets.h"

namespace ui {

using platform::AdFormat;
using platform::LocalAds;
namespace Place = engine::Place;

namespace {

/// Test ads lie above everything, like real ones, and survive scene changes.
Node& AdCanvas(const char* name, int order) {
    Node& canvas = engine::Canvas::Create(engine::Stage::Persistent(), name, engine::Layer::Overlay);
    canvas.SetOrder(order);
    return canvas;
}

/// As on a phone, the game is paused while the ad is shown.
class TestAdScreen : public engine::Component {
  public:
    explicit TestAdScreen(LocalAds::TestAd ad) : _ad(std::move(ad)), _secondsLeft(float(_ad.Seconds)) {}

  protected:
    void OnCreated() override {
        Node& root = GetNode();
        AddPanel(root, Place::Fill(-4, -4, -4, -4),
                 {.top = Theme::Purple.light, .bottom = Theme::Purple.deep, .radius = 0});
        root.Add<engine::Touch>();
        AddPanel(root, Place::At({0, 1}, {40, -60}, {300, 92}), Theme::Ribbon(Theme::Yellow));
        AddText(root, "TEST AD", Place::At({0, 1}, {40, -60}, {300, 92}), Theme::Text(Theme::Body));

        Node& card = AddPanel(root, Place::Center({0, 60}, {880, 1060}), Theme::Window()).GetNode();
        AddPicture(card, "sparkles", {-250, 320}, {150, 150});
        AddPicture(card, "balloon", {260, 300}, {170, 170});
        AddPicture(card, "video", {0, 220}, {420, 420});
        AddText(card, "Your ad could be here", Place::Center({0, -90}, {780, 100}),
                Theme::Text(Theme::Title));
        AddText(card, _ad.Placement, Place::Center({0, -180}, {780, 60}), Theme::Text(Theme::Small));
        _news = AddText(card, "", Place::Center({0, -300}, {780, 80}),
                        Theme::Text(Theme::Large, Theme::Coral.deep));
        _bar = AddProgressBar(card, Place::Center({0, -410}, {700, 56}));

        _close = AddIconButton(root, Place::At({1, 1}, {-40, -50}, {112, 112}), Theme::Coral, "cross",
                               [this] { End(LocalAds::End::Watched); });
        // Hidden until the countdown is over. The function given to Cover also reads this button's
        // state to know that nothing is left to count.
        _close->GetNode().SetActive(false);
        const bool isRewarded = _ad.Format == AdFormat::Rewarded;
        // These buttons vanish when the time is up, so from then on the ad can only end as
        // Watched.
        _choices = root.AddChild("Choices", Place::BottomStrip(130, 200));
        if (isRewarded)
            AddButton(*_choices, Place::Center({-230, 0}, {420, 130}), Theme::Blue, "Skip",
                      [this] { End(LocalAds::End::ClosedEarly); });
        // Beside "Skip" the two centres lie at -230 and 230, which leaves a gap of 40 between
        // buttons 420 wide. Without "Skip" this one stands in the middle.
        AddButton(*_choices, Place::Center({isRewarded ? 230 : 0, 0}, {420, 130}), Theme::Lilac,
                  "Make it fail", [this] { End(LocalAds::End::Failed); });

        // Comes after all parts are made, because it writes to them. An ad of 0 seconds shows its
        // close button right here.
        CountDown();
        engine::GameLoop::Cover([this] {
            if (_close->GetNode().IsActiveSelf()) return;
            // Unscaled, so the ad counts on at its own pace whatever the time scale of the game.
            _secondsLeft -= engine::Time::UnscaledDelta();
            CountDown();
        });
    }

  private:
    void CountDown() {
        const bool isRewarded = _ad.Format == AdFormat::Rewarded;
        // With 3.2 of 5 seconds left the bar stands at 0.36 and the text says 4. An ad without a
        // duration gets a full bar instead of a division by zero.
        _bar->SetProgress(_ad.Seconds > 0 ? 1 - _secondsLeft / float(_ad.Seconds) : 1, 0);
        if (_secondsLeft > 0) {
            // The text is set only when the whole number changes. The first one is always set,
            // since the count is at least 1 here and _shownSeconds starts at 0.
            if (int seconds = int(std::ceil(_secondsLeft)); seconds != std::exchange(_shownSeconds, seconds))
                _news->SetText(
                    fmt::format("{} {}", isRewarded ? "Your reward in" : "You can go on in", seconds));
            return;
        }
        _news->SetText(isRewarded ? "Reward earned!" : "Thanks for watching!");
        _close->GetNode().SetActive(true);
        _choices->SetActive(false);
    }

    void End(LocalAds::End end) {
        // Remove this ad before telling the game, which may show the next one at once.
        auto ended = _ad.Ended;
        GetNode().Destroy();
        // Must come before the call below: if that shows another ad, its OnCreated covers the loop
        // again, and a later Uncover would undo that.
        engine::GameLoop::Uncover();
        ended(end);
    }

    LocalAds::TestAd _ad;
    float _secondsLeft;
    int _shownSeconds = 0;
    engine::Ref<engine::Label> _news;
    engine::Ref<ProgressBar> _bar;
    engine::Ref<ScaleButton> _close;
    engine::Ref<Node> _choices;  // for the time that the ad runs
};

engine::Ref<Node> banner;

void ShowBanner(platform::IAds::Size size) {
    // A banner that exists is only shown again, so it keeps the size of the call that made it.
    if (banner) return banner->SetActive(true);
    banner = AdCanvas("TestBanner", 0);
    Node& strip =
        AddPanel(*banner, Place::BottomStrip(size.Height), {.top = engine::White, .radius = 0}).GetNode();
    AddPicture(strip, "balloon", {-400, 0}, engine::Vec2(size.Height * 0.7f));
    AddPicture(strip, "video", {400, 0}, engine::Vec2(size.Height * 0.7f));
    AddText(strip, "Test banner: your ad could be here", Place::Center({0, 0}, {660, size.Height}),
            Theme::Text(Theme::Small));
}

}  // namespace

void DrawTestAds() {
    LocalAds::Screen = {
        .Show = [](const LocalAds::TestAd& ad) { AdCanvas("TestAd", 1).Add<TestAdScreen>(ad); },
        .ShowBanner = ShowBanner,
        .HideBanner =
            [] {
                if (banner) banner->SetActive(false);
            },
    };
}

}  // namespace ui
