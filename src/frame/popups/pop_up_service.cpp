#include "frame/popups/pop_up_service.h"

#include <stdexcept>

#include "engine/stage.h"

namespace frame {

std::function<IBannerStates*()> PopUpSurroundings::Banner = [] { return nullptr; };
std::function<ICurrencyBarStates*()> PopUpSurroundings::CurrencyBar = [] { return nullptr; };

namespace {

/// Carries out a pop-up's policy while its node is active. A component of its own, so that no pop-up has to
/// remember to call a base hook. It takes back exactly what it registered.
class PolicyKeeper : public engine::Component {
  public:
    explicit PolicyKeeper(const PopUpPolicy& policy) : _policy(policy) {}

  protected:
    void OnEnabled() override {
        auto* banner = _policy.banner == Bar::Leave ? nullptr : PopUpSurroundings::Banner();
        if (banner) _policy.banner == Bar::Show ? banner->RegisterShowBanner() : banner->RegisterHideBanner();
        _bannerRegistered = banner;
        auto* currency = _policy.currency == Bar::Leave ? nullptr : PopUpSurroundings::CurrencyBar();
        if (currency)
            _policy.currency == Bar::Show ? currency->RegisterShowAll() : currency->RegisterSoftHideAll();
        if (currency && _policy.lockCurrency) currency->RegisterSetInteractToAll(false);
        _currencyRegistered = currency;
    }
    void OnDisabled() override {
        auto* banner = _bannerRegistered ? PopUpSurroundings::Banner() : nullptr;
        if (banner) banner->UndoBannerState();
        auto* currency = _currencyRegistered ? PopUpSurroundings::CurrencyBar() : nullptr;
        if (currency) currency->UndoPreviousShowStateAll();
        if (currency && _policy.lockCurrency) currency->UndoPreviousInteractState();
    }

  private:
    PopUpPolicy _policy;
    bool _bannerRegistered = false, _currencyRegistered = false;
};

std::string Path(const std::string& name) {
    return "PopUps/" + name;
}

}  // namespace

void DefinePopUp(const std::string& name, void (*builder)(engine::Node& node)) {
    engine::Stage::DefineTemplate(Path(name), [builder](engine::Node& node) {
        node.SetPlacement(engine::Place::Fill());
        builder(node);
    });
}

PopUpService::PopUpService(PopUpServiceData data) : _data(std::move(data)) {
    for (const auto& popUp : _data.StartPopUps) {
        std::string name = ShortTypeName(typeid(*popUp));
        if (_popUps.contains(name)) throw std::logic_error("two start pop-ups of the class " + name);
        Adopt(name, *popUp);
    }
}

PopUp& PopUpService::Adopt(const std::string& name, PopUp& popUp) {
    if (popUp.Policy() != PopUpPolicy{}) popUp.GetNode().Add<PolicyKeeper>(popUp.Policy());
    _popUps[name] = popUp;
    return popUp;
}

PopUp& PopUpService::Get(const std::string& name, Builder builder) {
    if (PopUp* popUp = _popUps[name].Get()) return *popUp;
    if (!engine::Stage::HasTemplate(Path(name))) DefinePopUp(name, builder);
    engine::Node* node = engine::Stage::Build(Path(name), *_data.Parent, false);
    PopUp* popUp = node ? node->Get<PopUp>() : nullptr;
    if (!popUp) throw std::logic_error("the template holds no pop-up: " + Path(name));
    return Adopt(name, *popUp);
}

PopUp& PopUpService::Show(const std::string& name, Builder builder) {
    PopUp& popUp = Get(name, builder);
    _activePopUps[&popUp] =
        popUp.OnPopUpClose.Subscribe([this](PopUp& closed) { _activePopUps.erase(&closed); });
    popUp.ShowPopUp();
    return popUp;
}

bool PopUpService::TryShowPopUp(const std::string& typeName, PopUp*& popUp) {
    popUp = nullptr;
    if (!_popUps[typeName] && !engine::Stage::HasTemplate(Path(typeName))) return false;
    popUp = &Show(typeName, nullptr);
    return true;
}

void PopUpService::Remove(const std::string& name) {
    if (PopUp* popUp = _popUps[name].Get()) {
        _activePopUps.erase(popUp);
        popUp->GetNode().Destroy();
    }
    _popUps.erase(name);
}

}  // namespace frame
