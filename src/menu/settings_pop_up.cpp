#include "menu/settings_pop_up.h"

#include <array>

#include "config/general_params.h"
#include "config/remote_settings.h"
#include "content/catalogue/level_configs_container.h"
#include "economy/shop/no_ads_view.h"
#include "engine/layout.h"
#include "frame/audio_service.h"
#include "frame/popups/pop_up_service.h"
#include "frame/settings_constants.h"
#include "frame/vibration_service.h"
#include "platform/consent.h"
#include "platform/device.h"
#include "services/ads/ad_service.h"
#include "services/publisher/privacy_policy.h"
#include "ui/notice_pop_ups.h"

namespace menu {

using namespace engine;
using namespace ui;
using frame::Service;
using frame::SettingsType;

std::function<void(engine::Node&)> SettingsPopUp::Extras = [](engine::Node&) {};
std::function<void()> SettingsPopUp::EraseProgress = [] {};

namespace {

constexpr float RowWidth = 780;
constexpr Vec2 SwitchSize{236, 236};

struct SwitchKind {
    SettingsType type;
    const char *name, *icon, *offIcon;
    /// Called after the player has changed the setting.
    void (*turned)(bool isOn);
};
constexpr SwitchKind Switches[] = {
    {SettingsType::Sounds, "Sounds", "sound", "sound_off",
     [](bool isOn) {
         if (isOn) Service<frame::IAudioService>().PlaySound(frame::KindOfSound::ButtonClick);
     }},
    {SettingsType::Music, "Music", "music", "music_off",
     [](bool isOn) {
         auto& audio = Service<frame::IAudioService>();
         isOn ? audio.PlayMusic() : audio.StopPlayMusic();
     }},
    {SettingsType::Haptic, "Vibration", "vibration", "vibration_off",
     [](bool isOn) {
         if (isOn) frame::Vibrate();
     }},
};

/// A tile that is green while its setting is on.
class SettingsButton : public Component {
  public:
    explicit SettingsButton(const SwitchKind& kind) : _kind(kind) {}

  protected:
    void OnCreated() override {
        _tile = GetNode().Add<Panel>(Theme::Button(Theme::Green));
        _icon = AddPicture(GetNode(), _kind.icon, {0, 30}, Vec2(116));
        AddText(GetNode(), _kind.name, Place::Center({0, -72}, {SwitchSize.x - 24, 54}),
                Theme::OnCandy(Theme::Body));
        // The button's own sound tells the player whether sounds are on.
        GetNode()
            .Add<ScaleButton>([this] { SwitchView(); })
            .SetActiveClickSound(_kind.type != SettingsType::Sounds);
        UpdateView(frame::SettingsConstants::IsOn(_kind.type));
        if (_kind.type == SettingsType::Music)
            GetNode().SetActive(config::GetConfig<config::GeneralParams>()->IsMusicEnabled);
    }

  private:
    void SwitchView() {
        const bool isOn = !frame::SettingsConstants::IsOn(_kind.type);
        UpdateView(isOn);
        _kind.turned(isOn);
    }
    void UpdateView(bool isOn) {
        frame::SettingsConstants::Save(_kind.type, isOn);
        _tile->SetStyle(Theme::Button(isOn ? Theme::Green : Theme::Grey));
        _icon->SetSprite(Sprites::Get(isOn ? _kind.icon : _kind.offIcon));
    }
    const SwitchKind& _kind;
    Ref<Panel> _tile;
    Ref<Picture> _icon;
};

/// Shows how many books of each kind are finished. There may be hundreds, so counting takes several frames.
class PlayerStatsView : public Component {
  protected:
    void OnCreated() override {
        constexpr float Width = 250;
        for (size_t i = 0; i < _lists.size(); ++i) {
            const float x = (float(i) - 1) * Width;
            AddPicture(GetNode(), _lists[i].icon, {x - 50, 26}, Vec2(72));
            _lists[i].text =
                AddText(GetNode(), "", Place::Center({x + 36, 26}, {100, 70}), Theme::Text(Theme::Large));
            AddText(GetNode(), _lists[i].name, Place::Center({x, -48}, {Width - 10, 46}),
                    Theme::Text(Theme::Tiny));
        }
    }
    void OnEnabled() override { Run(Count()); }

  private:
    struct List {
        content::IdsKey key;
        const char *name, *icon;
        Ref<Label> text;
    };
    Routine Count() {
        constexpr size_t BooksInAFrame = 15;
        auto& catalogue = content::Catalogue();
        size_t longest = 0;
        for (const List& list : _lists) longest = std::max(longest, catalogue.GetIds(list.key).size());
        std::array<int, 3> finished{};
        // Finished rounds of the main books leave the list, but the others keep their numbers.
        const auto& books = catalogue.GetIds(_lists[0].key);
        if (!books.empty()) finished[0] = catalogue.GetAnalyticLevelNumber(books.back()) - int(books.size());
        for (size_t i = 0; i < longest; ++i) {
            for (size_t k = 0; k < _lists.size(); ++k) {
                const auto& ids = catalogue.GetIds(_lists[k].key);
                if (i < ids.size() && catalogue.GetRepository(ids[i]).IsStickerBookComplete()) ++finished[k];
                _lists[k].text->SetText(std::to_string(finished[k]));
            }
            if (i % BooksInAFrame == 0) co_await NextFrame();
        }
    }
    std::array<List, 3> _lists{{{content::IdsKey::CoreAll, "Books", "books", {}},
                                {content::IdsKey::Delivery, "Deliveries", "delivery", {}},
                                {content::IdsKey::BigStickerBook, "Specials", "crown", {}}}};
};

/// Opens the ads' consent form, one at a time.
class OpenConsentButton : public Component {
  public:
    void Open() {
        if (!_isAllowed) return;
        _isAllowed = false;
        _guard.Stop();
        _guard = Run(AllowLater());
        platform::Consent::ShowForExistingUser(
            [self = Ref<OpenConsentButton>(this)](const std::string& error) {
                if (!error.empty()) log::Error("Cmp Show Callback: {}", error);
                if (self) self->_isAllowed = true;
            });
    }

  protected:
    void OnEnabled() override { _isAllowed = true; }

  private:
    Routine AllowLater() {
        co_await RealSeconds(6);
        _isAllowed = true;
    }
    bool _isAllowed = true;
    RoutineHandle _guard;
};

}  // namespace

void SettingsPopUp::ShowPopUp() {
    if (!IsOpen()) {
        Dismantle();
        Compose();
    }
    WindowPopUp::ShowPopUp();
}

void SettingsPopUp::Compose() {
    const float height = Service<services::IAdService>().IsShowNoAdsView() ? 1180 : 1020;
    Window("Settings", Theme::Purple, {900, height});
    Node& column = Sheet().AddChild("Column", Place::Center({0, -24}, {RowWidth, height - 140}));
    column.Add<Layout>(Layout::Options{.spacing = 34});
    AddSwitches(column);
    AddPanel(column, Place::Center({}, {RowWidth, 200}), Theme::Card()).GetNode().Add<PlayerStatsView>();
    economy::NoAdsView::Build(column, {RowWidth, 150});
    AddPolicies(column);
    AddButton(column, Place::Center({}, {360, 110}), Theme::Coral, "Start over", [this] { AskToErase(); });
    Extras(Sheet());
}

void SettingsPopUp::AddPolicies(Node& column) {
    constexpr Vec2 Size{370, 130};
    Node& row = column.AddChild("Policies", Place::Center({}, {RowWidth, Size.y}));
    row.Add<Layout>(Layout::Options{.axis = Axis::Horizontal, .spacing = 40});
    AddButton(
        row, Place::Center({}, Size), Theme::Blue, "Privacy",
        [] { platform::Device::OpenAddress(services::PrivacyPolicyPage); }, "scroll");
    if (!platform::Consent::IsDemanded()) return;
    auto& consent = Sheet().Add<OpenConsentButton>();
    AddButton(row, Place::Center({}, Size), Theme::Blue, "Ad choices", [&consent] { consent.Open(); });
}

void SettingsPopUp::AddSwitches(Node& column) {
    Node& row = column.AddChild("Switches", Place::Center({}, {RowWidth, SwitchSize.y}));
    row.Add<Layout>(Layout::Options{.axis = Axis::Horizontal, .spacing = 24});
    for (const SwitchKind& kind : Switches)
        row.AddChild(kind.name, Place::Center({}, SwitchSize)).Add<SettingsButton>(kind);
}

void SettingsPopUp::AskToErase() {
    Service<frame::IPopUpService>().GetPopUp<AreYouSurePopUp>().ShowWarning(
        "All books, gems and gifts will be gone for good.", [](bool isSure) {
            if (isSure) EraseProgress();
        });
}

}  // namespace menu
