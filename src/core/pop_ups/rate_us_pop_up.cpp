#include "core/pop_ups/rate_us_pop_up.h"

#include <algorithm>
#include <array>
#include <ctime>

#include "engine/time.h"
#include "frame/saved.h"
#include "platform/device.h"
#include "platform/review.h"

namespace core {

using namespace engine;

namespace {

/// The numbers of finished books from which on the pop-up shows itself once more.
constexpr std::array Levels{3, 7, 15};

constexpr char ApplicationId[] = "com.stickerloom.game";

const frame::SavedBoolWrapper isSetFive("IsRateUsSetFive");
const frame::SavedIntWrapper nextShow("CountShowsRateUs", 1);
// The game doesn't read these values; support does.
const frame::SavedIntWrapper attempts("rate_us_attempt"), givenStars("rate_us_stars");
const frame::SavedStringWrapper lastShowTime("rate_us_time");

std::string LocalTime() {
    const std::time_t now = Time::DeviceClock();
    char text[32];
    return {text, std::strftime(text, sizeof text, "%-m/%-d/%Y %-I:%M:%S %p", std::localtime(&now))};
}

void OpenStorePage() {
    platform::Device::OpenAddress(std::string("https://stickerloom.example/store/") + ApplicationId);
}

void ReviewInGame() {
    log::Info("[Review] Initing review...");
    platform::Review::Request([](const std::string& requestError) {
        if (!requestError.empty()) return log::Error("RequestReviewFlow error: {}", requestError);
        log::Info("[Review] Review inited");
        log::Info("[Review] Launch review started");
        platform::Review::Launch([](const std::string& launchError) {
            log::Info("[Review] Review launched ");
            if (launchError.empty()) return log::Info("[REDIRECT] To Rating manager {}", ApplicationId);
            OpenStorePage();
            log::Info("[REDIRECT] To market {}", ApplicationId);
        });
    });
}

}  // namespace

void RateUsPopUp::Build() {
    constexpr float StarSize = 138;
    Window("Having fun?", ui::Theme::Purple, {900, 900});
    Picture("heart", {0, 210}, 230, ui::Breathe());
    Text("How many stars is Stickerloom worth?", {0, 30});
    for (int i = 0; i < MinStarsCount; ++i) {
        const Vec2 place{(float(i) - float(MinStarsCount - 1) / 2) * (StarSize + 14), -110};
        auto& star = ui::AddPicture(Sheet(), "star", place, Vec2(StarSize));
        star.GetNode().Add<ui::ScaleButton>([this, i] { SetRating(i + 1); });
        _stars.push_back(star);
    }
    _warning = Text("Tap a star", {0, -216}, ui::Theme::Small, {700, 50});
    _submit = Row(-320, {{ui::Theme::Green, "Send", [this] { Submit(); }}});
}

bool RateUsPopUp::IsDue(int currentLevel) {
    const int show = nextShow;
    return !isSetFive && show >= 1 && show <= int(Levels.size()) && currentLevel >= Levels[size_t(show - 1)];
}

bool RateUsPopUp::TryShowRateUs(int currentLevel) {
    if (!IsDue(currentLevel)) return false;
    const int show = nextShow;
    _isFirstShow = show == 1;
    // Several numbers may have been reached since the last visit. One question is enough for them.
    nextShow = 1 + int(std::ranges::upper_bound(Levels, currentLevel) - Levels.begin());
    ShowRateUs();
    attempts += 1;
    lastShowTime = LocalTime();
    return true;
}

void RateUsPopUp::ShowRateUs() {
    ResetDisplay();
    ShowPopUp();
}

void RateUsPopUp::ResetDisplay() {
    SetRating(0);
    _submit[0]->SetInteractable(false);
    _warning->GetNode().SetActive(true);
}

void RateUsPopUp::SetRating(int newRating) {
    for (int i = 0; i < int(_stars.size()); ++i) {
        const bool isActive = i < newRating;
        _stars[size_t(i)]->SetEffect(isActive ? Effect{}
                                              : Effect{.kind = Effect::Kind::Grey, .amount = 0.9f});
        _stars[size_t(i)]->SetColor(White.WithAlpha(isActive ? 1 : 0.45f));
    }
    _rating = newRating;
    _submit[0]->SetInteractable(true);
    _warning->GetNode().SetActive(false);
}

void RateUsPopUp::Submit() {
    if (_rating == MinStarsCount) {
        givenStars = _rating;
        isSetFive = true;
        if (_isFirstShow) {
            nextShow = 0;
            ReviewInGame();
        } else {
            OpenStorePage();
        }
    }
    HidePopUp();
}

}  // namespace core
