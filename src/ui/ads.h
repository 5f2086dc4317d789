#pragma once

#include <string>
#include <vector>

#include "ui/widgets.h"

namespace ui {

/// Shows the ad that may come in the midst of play: not over a window, and not into a lesson.
void TryBreakForAd(const std::string& placement);

/// The button that offers something for watching an ad. It answers only while an ad is ready, and waits from
/// the tap until the ad has left the screen.
class RewardedScaleButton : public ScaleButton {
  public:
    using ScaleButton::ScaleButton;
    void Click() override;

  protected:
    void OnEnabled() override;
    void OnDisabled() override;

  private:
    friend RewardedScaleButton& AddRewardedButton(Node&, const Placement&, std::string_view,
                                                  std::function<void()>);
    void ShowReady(bool isReady);
    engine::Ref<Node> _readyView, _inactiveView;
    engine::Connection _rewardedHidden;
};
RewardedScaleButton& AddRewardedButton(Node& parent, const Placement& placement, std::string_view text,
                                       std::function<void()> clicked);

/// Moves the lower row of a screen up while the banner of that screen's placement is there. A scene puts that
/// row into one node and hands it to a setter. Other parts that must make room read the setter's height.
class BannerSetter : public engine::Component {
  public:
    struct Target {
        engine::Ref<Node> RectTransform;
        /// The node's place until the banner's height is known. From then on it stands on the banner.
        Vec2 BannerActivePosition, BannerInactivePosition;
    };
    /// The panel behind the banner is seen exactly while the banner may be.
    BannerSetter(std::string placement, std::vector<Target> targets, engine::Ref<Node> blackPanel = {})
        : _placement(std::move(placement)),
          _targets(std::move(targets)),
          _blackPanel(std::move(blackPanel)) {}

    /// One row that stands on the screen's lower edge or on the banner.
    BannerSetter(std::string placement, Node& row);

    /// The height of the screen that the banner covers now, in canvas units.
    float Height() const { return _height; }
    engine::Signal<float> HeightChanged;

    static float ConvertBannerHeightToLocalUnits(float bannerHeight, float bannerWidth,
                                                 float targetParentWidth);
    static Vec2 CalculateBannerActivePosition(Vec2 fallbackActivePosition, float localBannerHeight);

  protected:
    void OnEnabled() override;
    void OnDisabled() override { _changes.clear(); }

  private:
    engine::Routine Watch();
    void Initialize();
    std::string _placement;
    std::vector<Target> _targets;
    engine::Ref<Node> _blackPanel;
    float _height = 0;
    bool _isShown = true;  ///< At first the scene is about to show its banner.
    bool _isAdFree = false;
    std::vector<engine::Connection> _changes;
};

}  // namespace ui
