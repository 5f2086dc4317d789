/*
 * Checks RemoteSettingsService against a fake backend that holds on to its callbacks, so a test
 * decides when and in what order each step ends. A request runs through a fetch, then an
 * activation, then the caller's answer, and tests step a frame before they look at the answers.
 * Answers are collected as text, with the request's name before the colon and the error after it.
 * The manual clock lets a test pass the timeout without waiting.
 */
#include <gtest/gtest.h>

#include "config/error_events.h"
#include "config/general_params.h"
#include "config/remote_settings_service.h"
#include "engine/time.h"
#include "platform/reachability.h"

using namespace config;

namespace {

/// Answers when the test says so.
struct FakeBackend : platform::IRemoteSettingsBackend {
    std::map<std::string, std::string> values;
    // Both start out good, so a test changes only the one that should fail.
    std::string dependencies = Available, status = Success;
    // Callbacks are kept in the order of the calls and not removed, so a test can answer an old
    // request late or out of turn.
    std::vector<Done> fetches, activations;

    void CheckAndFixDependencies(std::function<void(const std::string&)> done) override {
        // Answered at once, unlike fetches and activations, so Initialize needs no help from the
        // test.
        done(dependencies);
    }
    // Replaces the whole map, so values meant to come from the server have to be set afterwards.
    void SetDefaults(std::map<std::string, std::string> defaults) override { values = std::move(defaults); }
    void Fetch(Done done) override { fetches.push_back(done); }
    void Activate(Done done) override { activations.push_back(done); }
    void LeaveOut() override { values.clear(); }
    std::string LastFetchStatus() const override { return status; }
    std::string GetString(const std::string& name) const override {
        // A missing name and an empty value look the same to the caller.
        auto found = values.find(name);
        return found == values.end() ? "" : found->second;
    }
    // Negative and broken on purpose: cutting it off gives -2, while rounding or flooring would
    // give -3.
    double GetNumber(const std::string&) const override { return -2.7; }
    void SetUserProperty(const std::string&, const std::string&) override {}
};

class RemoteSettingsTest : public testing::Test {
  protected:
    RemoteSettingsTest() {
        engine::Time::Reset();
        engine::Time::SetManual(true);
        ShippedDefaults defaults;
        defaults.Set("GeneralParams", {false, R"({"RevivePrice": 7, "IsMusicEnabled": true})"});
        // The flag marks a value that the server can't override, as the first test shows.
        defaults.Set("Fixed", {true, "shipped"});
        auto owned = std::make_unique<FakeBackend>();
        // Taken before ownership moves to the service; the pointer is good only until the service
        // is destroyed.
        backend = owned.get();
        settings = std::make_unique<RemoteSettingsService>(std::move(owned), defaults);
        settings->Initialize(Answer("initialize"), {});
        Frame();
        // Drops the answer to Initialize, so each test starts with an empty list.
        answers.clear();
    }
    ~RemoteSettingsTest() override {
        platform::SetNetworkReachability(platform::Reachability::ReachableViaLocalNetwork);
        settings.reset();
        engine::Routines::Reset();
        engine::Time::Reset();
    }

    IRemoteSettingsService::Callback Answer(const std::string& name) {
        return [this, name](const std::string& error) { answers.push_back(name + ":" + error); };
    }
    void Frame(double seconds = 1.0 / 60) {
        engine::Time::Advance(seconds);
        engine::Routines::StepFrame();
    }
    int Price() { return settings->GetConfig<GeneralParams>()->RevivePrice; }
    using Answers = std::vector<std::string>;

    FakeBackend* backend;
    std::unique_ptr<RemoteSettingsService> settings;
    Answers answers;
};

TEST_F(RemoteSettingsTest, AFetchBringsNewRecordsAndLeavesOldOnesToTheirHolders) {
    // Held on purpose: this pointer shows later whether an update replaces the record or changes
    // it in place.
    auto shipped = settings->GetConfig<GeneralParams>();
    EXPECT_EQ(shipped->RevivePrice, 7);
    EXPECT_EQ(settings->GetConfig<GeneralParams>(), shipped);

    settings->FetchRemoteConfig(Answer("fetch"));
    // The status is false while a request is under way.
    EXPECT_FALSE(settings->IsInitializedStatus());
    backend->fetches[0]("");
    // The unknown name for MergeFinderMethod must not spoil the record; the price beside it is
    // still read.
    backend->values = {{"GeneralParams", R"({"RevivePrice": 9, "MergeFinderMethod": "of a later version"})"},
                       {"Fixed", "remote"}};
    backend->activations[0]("");
    Frame();
    EXPECT_EQ(answers, Answers{"fetch:"});
    EXPECT_TRUE(settings->IsInitializedStatus());
    EXPECT_EQ(Price(), 9);
    // The server's JSON is laid over the shipped one field by field, so a field it lacks keeps its
    // shipped value.
    EXPECT_TRUE(settings->GetConfig<GeneralParams>()->IsMusicEnabled)
        << "shipped, and left out by the server";
    // The update made a new record, so whoever holds the old one still reads 7.
    EXPECT_EQ(shipped->RevivePrice, 7);
    EXPECT_EQ(settings->GetString("Fixed"), "shipped");
    EXPECT_EQ(settings->GetInt("Fixed"), -2);
}

TEST_F(RemoteSettingsTest, AnUnreadableValueGivesTheShippedOneAndIsReported) {
    for (const char* broken : {"<html>", R"({"RevivePrice": "much"})", "[]", "null", ""}) {
        int reports = 0;
        auto connection =
            ErrorEvents().Subscribe([&](const ErrorEvent& event) { reports += event.IsForced; });
        // Starts each round afresh; otherwise the record and the report of the round before would
        // still count.
        settings->Initialize({}, {});
        backend->values["GeneralParams"] = broken;
        EXPECT_EQ(Price(), 7) << broken;
        // The second reading gives the same price without another report, hence exactly one for
        // each broken value.
        EXPECT_EQ(Price(), 7);
        EXPECT_EQ(reports, 1) << broken;
    }
}

TEST_F(RemoteSettingsTest, ALateAnswerChangesNothing) {
    settings->FetchRemoteConfig(Answer("slow"));
    backend->fetches[0]("");
    Frame(14.9);
    EXPECT_TRUE(answers.empty());
    // 14.9 and 0.2 make 15.1 seconds, just past the limit. The fetch was already answered, so the
    // message names the activation as the step that hung.
    Frame(0.2);
    EXPECT_EQ(answers, Answers{"slow:Remote Config fetch timeout after 15s (ActivateAsync)"});
    auto record = settings->GetConfig<GeneralParams>();
    // The request has been given up, so this brings no second answer and leaves both the status
    // and the record as they were.
    backend->activations[0]("");
    Frame();
    EXPECT_EQ(answers.size(), 1u);
    EXPECT_FALSE(settings->IsInitializedStatus());
    EXPECT_EQ(settings->GetConfig<GeneralParams>(), record);
}

TEST_F(RemoteSettingsTest, ANewRequestReplacesTheOneBefore) {
    settings->FetchRemoteConfig(Answer("first"));
    settings->FetchRemoteConfig(Answer("second"));
    // The replaced request must stop here: going on to an activation would let it interfere with
    // the second one.
    backend->fetches[0]("");
    EXPECT_TRUE(backend->activations.empty());
    backend->fetches[1]("");
    backend->activations[0]("");
    Frame();
    // The first caller gets no answer at all, not even an error.
    EXPECT_EQ(answers, Answers{"second:"});
}

TEST_F(RemoteSettingsTest, EveryFailureIsAnswered) {
    settings->FetchRemoteConfig(Answer("a"));
    backend->fetches[0]("cut off");
    Frame();
    // The backend reports no error in either step here, so the failure shows only in the status
    // read after them.
    backend->status = "Failure";
    settings->FetchRemoteConfig(Answer("b"));
    backend->fetches[1]("");
    backend->activations[0]("");
    Frame();
    // This request fails without any callback from the backend.
    platform::SetNetworkReachability(platform::Reachability::NotReachable);
    settings->FetchRemoteConfig(Answer("c"));
    Frame();
    backend->dependencies = "Missing";
    settings->Initialize(Answer("d"), {});
    Frame();
    EXPECT_EQ(answers, (Answers{"a:FetchAsync exception: cut off", "b:LastFetchStatus: Failure",
                                "c:No internet connection", "d:Dependencies unavailable: Missing"}));
    // None of the failures touches the values; the shipped price still holds.
    EXPECT_EQ(Price(), 7);
}

TEST_F(RemoteSettingsTest, ARequestMayStartInsideTheAnswerOfAnother) {
    // The service must be done with the first request before it calls back, or its clean-up would
    // wipe out the one started here.
    settings->FetchRemoteConfig([this](const std::string&) { settings->FetchRemoteConfig(Answer("again")); });
    backend->fetches[0]("no");
    Frame();
    backend->fetches[1]("no");
    Frame();
    EXPECT_EQ(answers, Answers{"again:FetchAsync exception: no"});
}

}  // namespace
