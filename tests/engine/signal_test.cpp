/*
 * Tests signals whose list of handlers changes while it is being raised: by connecting,
 * disconnecting, raising again, throwing, or destroying the signal itself.
 */
#include "engine/signal.h"

#include <stdexcept>

#include "engine/world.h"

using namespace engine;
using testing::ElementsAre;

TEST_F(World, SignalHandlersMayComeAndGoWhileItIsRaised) {
    Signal<int> signal;
    Connection second, late;
    auto tell = [&](std::string word) {
        return [this, word](int n) { story.push_back(word + std::to_string(n)); };
    };
    Connection first = signal.Subscribe([&](int n) {
        tell("first")(n);
        second.Disconnect();
        // Runs in both the outer and the nested raise, but the assignment gives up the earlier
        // connection, so late3 is told once. Handlers added during a raise are first called by a
        // later one.
        late = signal.Subscribe(tell("late"));
        if (n == 1) signal.Raise(2);
        first.Disconnect();
    });
    second = signal.Subscribe(tell("second"));
    Connection twice[] = {signal.Subscribe(tell("twice")), signal.Subscribe(tell("twice"))};
    signal.Raise(1);
    EXPECT_THAT(std::exchange(story, {}),
                ElementsAre("first1", "first2", "twice2", "twice2", "twice1", "twice1"));
    signal.Raise(3);
    EXPECT_THAT(std::exchange(story, {}), ElementsAre("twice3", "twice3", "late3"));
    EXPECT_FALSE(first.IsConnected());
}

TEST_F(World, AThrowingHandlerDoesNotStopTheOthersAndTheOwnerMayDie) {
    auto signal = std::make_unique<Signal<>>();
    signal->SubscribeForever([] { throw std::runtime_error("broken"); });
    // Destroys the signal in the middle of its own raise, and the handler after it must still be
    // called.
    signal->SubscribeForever([&] { signal.reset(); });
    signal->SubscribeForever([&] { story.push_back("last"); });
    signal->Raise();
    EXPECT_THAT(story, ElementsAre("last"));
    EXPECT_EQ(Errors(), 1);
}

// A disconnected handler releases its captures at once, even when that disconnects more handlers.
TEST_F(World, DisconnectedHandlersLetGoOfWhatTheyHold) {
    struct Link {
        Connection next;
    };
    Signal<> signal;
    auto keep = std::make_shared<int>(0);
    Connection connection = signal.Subscribe([keep] {});
    for (int i = 0; i < 100; ++i) {
        auto link = std::make_shared<Link>();
        link->next = std::move(connection);
        connection = signal.Subscribe([link, keep] {});
    }
    // The pointer here, the first handler and the 100 linked ones make 102.
    EXPECT_EQ(keep.use_count(), 102);
    // Each released handler frees a link that disconnects the next, down the whole chain.
    connection.Disconnect();
    EXPECT_EQ(keep.use_count(), 1);
    EXPECT_FALSE(signal.HasSubscribers());
}
