#include "engine/world.h"
#include "frame/popups/pop_up_service.h"
#include "frame/popups/wishes.h"

namespace frame {
namespace {

using testing::ElementsAre;

std::vector<std::string>* told = nullptr;

class PlainPopUp : public PopUp {
  public:
    void Build() override { GetNode().AddChild("Title"); }
    std::string bound;

  protected:
    void OnCreated() override { told->push_back("created with " + bound); }
};

class AnimatedPopUp : public PopUp {
  public:
    AnimatedPopUp() : PopUp(PopUpShowCurrencyAndHideBanner) {}
    void Build() override { AnimateWindow(GetNode().AddChild("Window")); }
    using PopUp::SetPolicy;
};

struct Bars : IBannerStates, ICurrencyBarStates {
    void RegisterHideBanner(const void* owner) override {
        banner.Add(owner, false);
        told->push_back("hide banner");
    }
    void RegisterShowBanner(const void* owner) override { banner.Add(owner, true); }
    void UndoBannerState(const void* owner) override {
        if (banner.TakeBack(owner)) told->push_back("undo banner");
    }
    void RegisterShowAll(const void* owner) override { counters.Add(owner, true); }
    void RegisterSoftHideAll(const void* owner) override {
        counters.Add(owner, false);
        told->push_back("hide currency");
    }
    void UndoPreviousShowStateAll(const void* owner) override {
        if (counters.TakeBack(owner)) told->push_back("undo currency");
    }
    void RegisterSetInteractToAll(const void* owner, bool value) override { touch.Add(owner, value); }
    void UndoPreviousInteractState(const void* owner) override { touch.TakeBack(owner); }
    float CoveredHeight() const override { return 0; }
    /// "+" where something is wished for, "-" where it is not, "." where nobody cares: banner, counters,
    /// touch.
    std::string Wished() const {
        std::string wished;
        for (const Wishes* wishes : {&banner, &counters, &touch})
            wished += wishes->IsEmpty() ? '.' : wishes->Newest(false) ? '+' : '-';
        return wished;
    }
    Wishes banner, counters, touch;
};

class PopUps : public World {
  protected:
    PopUps() { told = &story; }
    ~PopUps() override {
        PopUpSurroundings::Banner = [] { return nullptr; };
        PopUpSurroundings::CurrencyBar = [] { return nullptr; };
    }
    void Listen(PopUp& popUp) {
        popUp.OnPopUpStartShowAnimation.SubscribeForever([this] { story.push_back("showing"); });
        popUp.OnPopUpOpen.SubscribeForever([this](PopUp&) { story.push_back("open"); });
        popUp.OnPopUpStartHideAnimation.SubscribeForever([this] { story.push_back("hiding"); });
        popUp.OnPopUpClose.SubscribeForever([this](PopUp&) { story.push_back("closed"); });
    }
    PopUpService service{{{}, engine::Stage::Persistent().AddChild("PopUps")}};
};

TEST_F(PopUps, AreBoundBeforeTheyAreCreatedAndKeptAfterwards) {
    auto& popUp = service.GetPopUp<PlainPopUp>();
    EXPECT_FALSE(popUp.IsOpen());
    ASSERT_TRUE(popUp.GetNode().Find("Title"));
    popUp.bound = "data";
    Listen(popUp);
    EXPECT_EQ(&service.ShowPopUp<PlainPopUp>(), &popUp);
    EXPECT_TRUE(popUp.IsOpen());
    popUp.HidePopUp();
    EXPECT_THAT(story, ElementsAre("showing", "created with data", "open", "hiding", "closed"));
    EXPECT_FALSE(popUp.IsOpen());
    EXPECT_EQ(service.ActivePopUpsCount(), 0);

    service.RemovePopUp<PlainPopUp>();
    EXPECT_FALSE(service.GetPopUp<PlainPopUp>().IsOpen());
    EXPECT_EQ(service.GetPopUp<PlainPopUp>().bound, "");
}

TEST_F(PopUps, MayBeHiddenByAListenerOfTheirOpening) {
    auto& popUp = service.GetPopUp<PlainPopUp>();
    popUp.OnPopUpOpen.SubscribeForever([](PopUp& opened) { opened.HidePopUp(); });
    popUp.ShowPopUp();
    EXPECT_FALSE(popUp.IsOpen());
}

TEST_F(PopUps, AnimationsThatCrossReportEachEndOnce) {
    auto& popUp = service.ShowPopUp<AnimatedPopUp>();
    Listen(popUp);
    EXPECT_TRUE(popUp.IsOpen());
    Frame();
    popUp.HidePopUp();
    EXPECT_FALSE(popUp.GetNode().IsInteractable());
    EXPECT_THAT(story, ElementsAre("hiding", "open")) << "its opening is completed first";
    Frame();
    popUp.ShowPopUp();
    popUp.ShowPopUp();
    Frames(10);
    EXPECT_THAT(story, ElementsAre("hiding", "open", "showing", "closed", "showing", "open"));
    EXPECT_TRUE(popUp.IsOpen());
    EXPECT_TRUE(popUp.GetNode().IsInteractable());
    EXPECT_EQ(popUp.GetNode().Alpha(), 1);
    EXPECT_EQ(popUp.GetNode().Child(0).Scale(), engine::Vec2(1));
    popUp.HidePopUp();
    Frames(10);
    EXPECT_FALSE(popUp.IsOpen());
}

TEST_F(PopUps, CloseOnceWhenTheirSceneEndsWhileThePlayerClosesThem) {
    auto& popUp = service.ShowPopUp<AnimatedPopUp>();
    Listen(popUp);
    Frames(10);
    popUp.HidePopUp();
    Frame();
    popUp.Dismiss();
    EXPECT_FALSE(popUp.IsOpen());
    Frames(10);
    EXPECT_THAT(story, ElementsAre("open", "hiding", "closed"));
}

TEST_F(PopUps, AreHiddenOnce) {
    auto& popUp = service.ShowPopUp<AnimatedPopUp>();
    Frames(10);
    Listen(popUp);
    popUp.HidePopUp();
    Frames(2);
    const float alpha = popUp.GetNode().Alpha();
    ASSERT_LT(alpha, 1);
    popUp.HidePopUp();
    EXPECT_EQ(popUp.GetNode().Alpha(), alpha) << "it doesn't flash up";
    Frames(10);
    popUp.HidePopUp();
    EXPECT_THAT(story, ElementsAre("hiding", "closed"));
}

TEST_F(PopUps, TakeBackWhatTheyWishedForInAnyOrder) {
    Bars bars;
    bool gone = false;
    PopUpSurroundings::Banner = [&]() -> IBannerStates* { return gone ? nullptr : &bars; };
    PopUpSurroundings::CurrencyBar = [&]() -> ICurrencyBarStates* { return gone ? nullptr : &bars; };
    auto& popUp = service.GetPopUp<AnimatedPopUp>();
    EXPECT_EQ(bars.Wished(), "...");
    popUp.ShowPopUp();
    popUp.ShowPopUp();
    EXPECT_EQ(bars.Wished(), "-+-");
    popUp.SetPolicy(PopUpAutoHideCurrency);
    EXPECT_EQ(bars.Wished(), "-+-") << "another policy is for the next showing";

    std::optional<PolicyInForce> upper(PopUpShowBannerAndHideCurrency);
    EXPECT_EQ(bars.Wished(), "+--");
    popUp.GetNode().SetActive(false);
    EXPECT_EQ(bars.Wished(), "+-.") << "the lower one closes first";
    popUp.ShowPopUp();
    upper.reset();
    EXPECT_EQ(bars.Wished(), ".-.");
    gone = true;
    popUp.GetNode().SetActive(false);
}

TEST_F(PopUps, TheLastShownIsOnTopAndNamesAreEnough) {
    DefinePopUp<PlainPopUp>();
    PopUp* plain = nullptr;
    service.ShowPopUp<AnimatedPopUp>();
    EXPECT_TRUE(service.TryShowPopUp("PlainPopUp", plain));
    EXPECT_EQ(plain, &service.GetPopUp<PlainPopUp>());
    auto& animated = service.ShowPopUp<AnimatedPopUp>();
    EXPECT_GT(animated.GetNode().SiblingIndex(), plain->GetNode().SiblingIndex());
    EXPECT_EQ(service.ActivePopUpsCount(), 2);

    EXPECT_FALSE(service.TryShowPopUp("", plain));
    EXPECT_FALSE(service.TryShowPopUp("NobodyKnowsPopUp", plain));
    EXPECT_EQ(plain, nullptr);
}

TEST_F(PopUps, StartPopUpsAreFoundByTheirClass) {
    auto& node = Scene().AddChild("start", false);
    auto& start = node.Add<PlainPopUp>();
    PopUpService other({{start}, Scene()});
    EXPECT_EQ(&other.GetPopUp<PlainPopUp>(), &start);
    EXPECT_THROW(PopUpService({{start, start}, Scene()}), std::logic_error);
}

/// Stands in a scene; the service never hears of it.
class ScenePopUp : public PopUp {
  public:
    ScenePopUp() : PopUp(PopUpAutoHideBannerAndCurrency) {}

  protected:
    void OnEnabled() override { told->push_back("enabled"); }
    void OnDisabled() override { told->push_back("disabled"); }
};

TEST_F(PopUps, ThePolicySurroundsThePopUpWhereverItStands) {
    Bars bars;
    PopUpSurroundings::Banner = [&] { return &bars; };
    PopUpSurroundings::CurrencyBar = [&] { return &bars; };
    engine::Node& node = Scene().AddChild("popUp");
    node.Add<ScenePopUp>();
    EXPECT_THAT(std::exchange(story, {}), ElementsAre("hide banner", "hide currency", "enabled"));
    node.SetActive(false);
    EXPECT_THAT(story, ElementsAre("undo banner", "undo currency", "disabled"));
}

TEST(PopUpAnimator, StaggersItsTargets) {
    engine::Stage::Open();
    std::vector<NodeRef> targets;
    for (int i = 0; i < 3; ++i) targets.push_back(engine::Stage::Scene().AddChild("target", false));
    EXPECT_FLOAT_EQ(StaggeredScalePopUpAnimation(targets)().Duration(), 1.5f);
    EXPECT_TRUE(targets[2]->IsActive());
    engine::Stage::Close();
}

}  // namespace
}  // namespace frame
