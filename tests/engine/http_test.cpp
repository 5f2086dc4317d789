/*
 * Runs requests against a local test server and checks how they end: result, status, body, headers
 * and the bytes counted. The tests drive the transfers themselves by calling PollHttp, mostly
 * through Finish, and read the request afterwards. What the server answers is set before a request
 * asks for it.
 */
#include "engine/http.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/http_server.h"

using namespace engine;

namespace {

// Polls about once a millisecond for 20 seconds at most, so that a request that hangs fails the
// test instead of blocking it. The assertion leaves only this helper; the caller goes on after it.
void Finish(HttpRequest& request) {
    auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!request.IsDone() && std::chrono::steady_clock::now() < end) {
        PollHttp();
        usleep(1000);
    }
    ASSERT_TRUE(request.IsDone());
}

TEST(HttpTest, TellsSuccessFromEveryKindOfFailure) {
    test::HttpServer server;
    const std::string large(300000, 'x');
    server.Answer("/pack", {.body = large, .headers = {{"ETag", "\"7\""}}});
    server.Answer("/moved",
                  {.body = "elsewhere", .status = 302, .headers = {{"Location", "/pack"}, {"Old", "1"}}});
    server.Answer("/gone", {.body = "sorry", .status = 410});
    server.Answer("/small", {.body = "twenty letters or so"});
    server.Answer("/cut", {.body = large, .cutOffAfter = 1000});
    server.Answer("/late", {.body = "late", .delay = 20});
    server.Answer("/trap", {.status = 302, .headers = {{"Location", "file:///etc/hostname"}}});
    server.Answer("/loop", {.status = 302, .headers = {{"Location", "/loop"}}});

    struct Case {
        const char* path;
        HttpOptions options;
        HttpResult result;
        int status;
        std::string body;
    };
    // The three successes all end at /pack, the one answer with an ETag, so the header check below
    // can ask for it. A body over the limit (20 letters against 10) is withheld, while one that
    // breaks off keeps the 1000 bytes that came. Status 0 means that no answer arrived in time.
    const std::vector<Case> cases = {
        {"/pack?v=1", {}, HttpResult::Success, 200, large},
        {"/pack", {.headOnly = true}, HttpResult::Success, 200, ""},
        {"/small", {.maxBytes = 10}, HttpResult::ConnectionError, 200, ""},
        {"/moved", {}, HttpResult::Success, 200, large},
        {"/gone", {}, HttpResult::ProtocolError, 410, "sorry"},
        {"/nowhere", {}, HttpResult::ProtocolError, 404, "not found"},
        {"/cut", {}, HttpResult::ConnectionError, 200, large.substr(0, 1000)},
        {"/late", {.timeoutSeconds = 0.1f}, HttpResult::ConnectionError, 0, ""},
        {"/trap", {}, HttpResult::ConnectionError, 302, ""},
        {"/loop", {}, HttpResult::ConnectionError, 302, ""},
    };
    for (const Case& expected : cases) {
        SCOPED_TRACE(expected.path);
        auto request = HttpGet(server.Url(expected.path), expected.options);
        EXPECT_EQ(request->Result(), HttpResult::InProgress);
        Finish(*request);
        EXPECT_EQ(request->Result(), expected.result) << request->Error();
        EXPECT_EQ(request->Status(), expected.status);
        EXPECT_EQ(request->Error().empty(), expected.result == HttpResult::Success);
        // EXPECT_EQ would print both bodies on a mismatch, up to 300000 letters each.
        EXPECT_TRUE(request->Body() == expected.body);
        EXPECT_LE(request->DownloadedBytes(), expected.options.maxBytes);
        if (expected.result == HttpResult::Success) {
            // Sent as ETag, found as etag: names are looked up in lower case.
            EXPECT_EQ(request->Headers().at("etag"), "\"7\"");
            EXPECT_FALSE(request->Headers().contains("old")) << "headers of a redirect are not the answer's";
        }
    }
}

TEST(HttpTest, TimeInAnotherAppIsNoTimeOut) {
    test::HttpServer server;
    server.Answer("/", {.body = "ok", .delay = 0.1});
    auto request = HttpGet(server.Url(), {.timeoutSeconds = 0.4f});
    for (int i = 0; i < 20; ++i) {
        PollHttp();
        usleep(1000);
    }
    // Longer than the 0.4 s allowed, with no poll in between. Such a gap must not use up the
    // time-out.
    usleep(600'000);
    Finish(*request);
    EXPECT_EQ(request->Body(), "ok") << request->Error();
}

TEST(HttpTest, RefusesOtherThanWebAddressesAtOnce) {
    // No poll comes before the result is read, so the refusal must happen within HttpGet itself.
    for (const char* url :
         {"file:///etc/hostname", "ftp://127.0.0.1/", "127.0.0.1", "", "httpx://a", "/etc/hostname"})
        EXPECT_EQ(HttpGet(url)->Result(), HttpResult::ConnectionError) << url;
    auto nobodyThere = HttpGet("http://127.0.0.1:1/");
    Finish(*nobodyThere);
    EXPECT_EQ(nobodyThere->Result(), HttpResult::ConnectionError);
    EXPECT_EQ(nobodyThere->Status(), 0);
}

TEST(HttpTest, SendsHeadersThatCannotSmuggleInOthers) {
    test::HttpServer server;
    server.Answer("/", {.body = "ok"});
    // The line break is taken out of the value, so the text after it stays part of X-Player.
    Finish(*HttpGet(server.Url(), {.headers = {{"X-Player", "7\r\nX-Admin: 1"}}}));
    ASSERT_EQ(server.Requests().size(), 1u);
    auto sent = server.Requests()[0].headers;
    EXPECT_EQ(sent["x-player"], "7X-Admin: 1");
    EXPECT_FALSE(sent.contains("x-admin"));
}

TEST(HttpTest, ReportsProgressAndCanBeAbortedOrDropped) {
    test::HttpServer server;
    server.Answer("/slow", {.body = std::string(100000, 'x'), .bytesPerSecond = 40000});
    auto request = HttpGet(server.Url("/slow"));
    auto dropped = HttpGet(server.Url("/slow"));
    // 100000 bytes at 40000 per second take 2.5 s, so at 2000 bytes the transfer is well under
    // way, at about 0.02.
    for (int i = 0; i < 20000 && request->DownloadedBytes() < 2000; ++i) {
        PollHttp();
        usleep(1000);
    }
    EXPECT_GT(request->Progress(), 0);
    EXPECT_LT(request->Progress(), 1);
    // Dropped in mid-transfer: the next poll has to do without this request.
    dropped.reset();
    request->Abort();
    PollHttp();
    EXPECT_EQ(request->Result(), HttpResult::Aborted);
    EXPECT_GE(request->Body().size(), 2000u) << "what came so far is kept";
}

}  // namespace
