/*
 * Tests the delivery cards by showing one for each state side by side, tapping them and letting
 * time pass. The callbacks of all cards add a word to the same string, so one comparison covers
 * which cards answered, in what order and how often. The remaining time comes from a field that
 * the tests change while the cards are running.
 */
#include "core/deliveries/delivery_skins.h"
#include "core/deliveries/delivery_view.h"
#include "ui/screen.h"

namespace core {
namespace {

using board::DeliveryState;
using engine::Node;
namespace Place = engine::Place;

/// Every state's card at once, in the order of the states.
class DeliveryCards : public Screen {
  protected:
    DeliveryCards() {
        Node& canvas = engine::Canvas::Create(engine::Stage::Scene(), "Interface");
        for (int i = 0; i < 7; ++i) {
            // Four cards stand in the upper row and three in the lower, 256 apart: card 5 is in
            // column 1, at x = 256 - 384 = -128 and y = 0.
            const engine::Vec2 place{float(i % 4) * 256 - 384, i < 4 ? 300 : 0};
            auto& view = DeliveryView::Create(canvas, Place::Center(place, {235, 262}));
            view.OnSendButtonClicked.SubscribeForever([this] { heard += "send "; });
            view.OnTakeRewardsClicked.SubscribeForever([this] { heard += "take "; });
            view.OnSpeedUpForHardButtonClicked.SubscribeForever([this] { heard += "gems "; });
            view.OnTimeEnd.SubscribeForever([this] { heard += "end "; });
            // The card has to be in the list before Show, which finds it by its index.
            views.push_back(view);
            Show(i);
        }
        Pass(0.5f);
    }
    void Show(int index) {
        // The index picks the card, its state and its skin alike, so the cards must be created in
        // the order of the DeliveryState values.
        views[size_t(index)]->UpdateConfig({{.StickerBookId = "book",
                                             .DeliveryState = DeliveryState(index),
                                             .ReadyToSendCount = index == 2 ? 2 : 0},
                                            &GetDeliverySkin(index),
                                            [this] { return seconds; },
                                            3});
    }
    bool IsTurned(DeliveryState state) { return views[size_t(state)]->Back().IsActive(); }
    Node& Card(DeliveryState state) { return views[size_t(state)]->GetNode(); }

    double seconds = 75;
    std::vector<engine::Ref<DeliveryView>> views;
    std::string heard;
};

TEST_F(DeliveryCards, DoWhatTheirStateAllows) {
    Screen::Show("delivery_states");
    // Seven taps bring only two words: the other cards turn or do nothing, and no tap asks for
    // gems.
    for (auto& view : views) Tap(view->GetNode());
    EXPECT_EQ(heard, "send take ");
    for (auto state : {DeliveryState::Locked, DeliveryState::ReadyToSend, DeliveryState::DeliveriesEnd})
        EXPECT_FALSE(IsTurned(state));
    for (auto state : {DeliveryState::NotReadyToSend, DeliveryState::InProgress, DeliveryState::ReadyToPlay})
        EXPECT_TRUE(IsTurned(state));
    Pass(2.5f);
    EXPECT_FALSE(IsTurned(DeliveryState::InProgress));
    EXPECT_TRUE(IsTurned(DeliveryState::ReadyToPlay)) << "the finished book stays in sight";
    // The card goes on being updated for 0.6 seconds with no time left, yet the end may be told
    // only once.
    seconds = 0;
    Pass(0.6f);
    EXPECT_EQ(heard, "send take end ") << "once";
}

TEST_F(DeliveryCards, TwoCollectedStickersShowTheBookForFourSeconds) {
    auto& view = *views[size_t(DeliveryState::ReadyToSend)];
    view.ShowProgressBar();
    Pass(0.5f);
    // Comes while the book is already in sight and must not start the four seconds anew. The last
    // check is 4.3 seconds after the first call but only 3.8 after this one.
    view.ShowProgressBar();
    Pass(3);
    Show(int(DeliveryState::ReadyToSend));
    EXPECT_TRUE(view.Back().IsActive()) << "news wait until the card turns back";
    Pass(0.8f);
    EXPECT_FALSE(view.Back().IsActive());
}

}  // namespace
}  // namespace core
