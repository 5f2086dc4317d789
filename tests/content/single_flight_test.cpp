/*
 * Tests a loader that shares one load between all who ask for the same key. The fixture starts
 * nothing real: it keeps the callback that ends a load, so a test decides when, in which order and
 * with what result loads finish. The lists of started keys and received answers then show whether
 * a load was shared, repeated, queued or forgotten.
 */
#include "content/packs/single_flight.h"

#include <gmock/gmock.h>

#include <map>

namespace content {
namespace {

using testing::ElementsAre;

/// Loads numbers; each arrives when the test says so.
class Loading : public testing::Test {
  protected:
    using Flight = SingleFlight<int>;

    void Request(const std::string& key, LoadOrder order = LoadOrder::AtOnce) {
        flight.Request(
            key,
            [=, this](const auto& value) {
                // An answer is noted as key and number, such as "a1", and null as "a-".
                received.push_back(key + (value ? std::to_string(*value) : "-"));
            },
            [=, this](auto done) {
                started.push_back(key);
                // A second load of the same key replaces this callback, so a test that wants a
                // late answer from the first one has to copy it beforehand.
                arrive[key] = done;
            },
            order);
    }

    Flight flight;
    std::map<std::string, Flight::Receiver> arrive;
    std::vector<std::string> started, received;
};

TEST_F(Loading, EverythingIsLoadedOnce) {
    Request("a");
    Request("a");
    EXPECT_TRUE(flight.IsLoading("a"));
    arrive["a"](std::make_shared<int>(1));
    // The value is already there, so this request is answered at once: a third "a1" is received
    // and nothing new is started.
    Request("a");
    EXPECT_THAT(started, ElementsAre("a"));
    EXPECT_THAT(received, ElementsAre("a1", "a1", "a1"));
    EXPECT_FALSE(flight.IsAwaited("a"));

    // Cancelling also forgets a value that has arrived, which is why the next request loads again.
    flight.Cancel("a");
    Request("a");
    EXPECT_THAT(started, ElementsAre("a", "a"));
}

TEST_F(Loading, AFailureReachesEveryoneAndIsForgotten) {
    Request("a");
    Request("a");
    arrive["a"](nullptr);
    EXPECT_THAT(received, ElementsAre("a-", "a-"));
    EXPECT_FALSE(flight.IsKnown("a"));
    // A loader that throws counts as a failed load: the exception doesn't leave Request and the
    // receiver gets null.
    flight.Request(
        "b", [&](const auto& value) { received.push_back(value ? "b" : "b-"); },
        [](auto) { throw std::runtime_error("no disk"); });
    EXPECT_EQ(received.back(), "b-");
}

TEST_F(Loading, WhatWasForgottenIsNeverHandedOut) {
    Request("cancelled");
    auto late = arrive["cancelled"];
    flight.Cancel("cancelled");
    EXPECT_THAT(received, ElementsAre("cancelled-")) << "callers get null as soon as their load is cancelled";
    Request("cancelled");
    // The answer of the cancelled load comes while a second load of the same key is running. It
    // must be neither stored nor given to those who wait for the second.
    late(std::make_shared<int>(1));
    EXPECT_EQ(flight.Find("cancelled"), nullptr);
    arrive["cancelled"](std::make_shared<int>(2));
    EXPECT_THAT(received, ElementsAre("cancelled-", "cancelled2"));

    Request("dropped");
    // Unlike Cancel, Drop tells the receivers nothing, neither now nor when the load arrives.
    flight.Drop("dropped");
    arrive["dropped"](std::make_shared<int>(3));
    EXPECT_EQ(received.size(), 2);
}

TEST_F(Loading, LoadsInTurnWaitForEachOther) {
    // The second "a" joins the load that is running, so the queue is a, b, c, d. The request for
    // "now" uses the default order and passes all of them.
    for (auto* key : {"a", "b", "c", "a", "d"}) Request(key, LoadOrder::InTurn);
    Request("now");
    EXPECT_THAT(started, ElementsAre("a", "now"));
    // "b" was still waiting and never starts. "a" is already running, so "c" may begin only when
    // "a" has ended.
    flight.Drop("b");
    flight.Drop("a");
    EXPECT_THAT(started, ElementsAre("a", "now")) << "the dropped load still takes its turn";
    arrive["a"](std::make_shared<int>(1));
    EXPECT_THAT(started, ElementsAre("a", "now", "c"));
    // A failed load has to pass the turn on as well, or "d" would wait forever.
    arrive["c"](nullptr);
    EXPECT_THAT(started, ElementsAre("a", "now", "c", "d"));
    EXPECT_THAT(received, ElementsAre("c-"));
}

TEST_F(Loading, ReceiversMayAskAgain) {
    // The receiver asks for the same key from inside its own answer. The failed load must be
    // forgotten by then, so that a new one starts; only that second one is noted in the started
    // list.
    flight.Request(
        "a", [this](const auto&) { Request("a"); }, [this](auto done) { arrive["a"] = done; });
    arrive["a"](nullptr);
    EXPECT_THAT(started, ElementsAre("a"));
    auto late = arrive["a"];
    flight = {};
    late(std::make_shared<int>(1));
    EXPECT_TRUE(received.empty()) << "an answer may come after the loader is gone";
}

}  // namespace
}  // namespace content
