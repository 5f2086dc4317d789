/*
 * Builds the ordered list of places that can tell the time. Each entry is a name and a function
 * that starts a routine, which fills a shared Answer with either a time in Unix seconds or an
 * error text. The web sources share the routine Ask and differ in address, timeout and parser; the
 * platform's connector has its own routine, AskKelvo. If there is nothing to ask, both fields stay
 * empty and the caller goes on to the next source.
 */
#include "config/remote_time_sources.h"

#include <cstdio>
#include <nlohmann/json.hpp>

#include "engine/http.h"
#include "engine/log.h"
#include "engine/random.h"
#include "engine/time.h"
#include "frame/saved.h"
#include "frame/time_save.h"
#include "platform/vesk_core.h"

namespace config {

namespace {

using nlohmann::json;
using Answer = RemoteTimeSource::Answer;

/// Throws on a time outside all plausible years: the answer lacks its time or counts in another unit.
double Plausible(double time) {
    // Catches mixed-up units: milliseconds such as 1700000000000 taken for seconds lie far beyond
    // 2100, and seconds divided by 1000 land in 1970.
    if (time < frame::TimeSave(2020, 1, 1).Date() || time > frame::TimeSave(2100, 1, 1).Date())
        throw std::runtime_error("the answer holds no time of today");
    return time;
}

double FromDateHeader(const engine::HttpRequest& request) {
    auto found = request.Headers().find("date");
    if (found == request.Headers().end()) throw std::runtime_error("no header \"Date\"");
    char month[4] = "";
    frame::TimeSave time;
    // Expects the form "Tue, 05 Mar 2024 10:20:30 GMT". The weekday is skipped, and %3s fills the
    // month's three letters plus the closing zero, exactly the size of the buffer.
    std::sscanf(found->second.c_str(), "%*3s, %d %3s %d %d:%d:%d GMT", &time.Day, month, &time.Year,
                &time.Hour, &time.Minute, &time.Second);
    auto position = std::string_view("JanFebMarAprMayJunJulAugSepOctNovDec").find(month);
    // "Mar" is found at position 6, and 6 / 3 + 1 = 3. An empty month must be ruled out first,
    // because find gives 0 for it, which would mean January.
    if (month[0] && position != std::string_view::npos) time.Month = int(position / 3) + 1;
    return time.Date();
}

double FromSixNumbers(const engine::HttpRequest& request) {
    json answer = json::parse(request.Body());
    // A missing name or a value that is no number throws, and Ask turns that into the answer's
    // error.
    auto number = [&answer](const char* name) { return answer.at(name).get<int>(); };
    return frame::TimeSave(number("year"), number("month"), number("day"), number("hour"), number("minute"),
                           number("seconds"))
        .Date();
}

double FromUnixSeconds(const engine::HttpRequest& request) {
    return double(json::parse(request.Body()).at("response").get<int64_t>());
}

double FromUnixMilliseconds(const engine::HttpRequest& request) {
    return double(json::parse(request.Body()).at("time").get<int64_t>()) / 1000;
}

// Everything that sets one web source apart. The last three texts are put before the time in the
// log, before a parser's error and before a failed request's error.
struct WebSource {
    const char* name;
    std::string host, path;
    float timeout;
    double (*parse)(const engine::HttpRequest& request);
    const char *timeText, *parseError, *requestError;
};

// Both parameters are taken by value: the routine goes on after the call has returned, and
// references could dangle by then.
engine::Routine Ask(WebSource source, std::shared_ptr<Answer> answer) {
    if (source.host.empty()) {
        engine::log::Info("{} has no server", source.name);
        co_return;
    }
    auto request = engine::HttpGet(source.host + source.path, {.timeoutSeconds = source.timeout});
    auto isDone = [request] { return request->IsDone(); };
    co_await engine::Until(isDone);
    if (request->IsSuccess()) {
        try {
            // Time is assigned after both the parser and the check have passed, so an exception
            // leaves it empty and the caller tries the next source.
            answer->Time = Plausible(source.parse(*request));
            engine::log::Info("{}{}", source.timeText, frame::TimeSave::FromDate(*answer->Time).ToString());
        } catch (const std::exception& error) {
            answer->Error = std::string(source.parseError) + error.what();
        }
    } else {
        answer->Error = source.requestError + request->Error();
    }
}

/// 1 after a failure: then other sources are asked first.
const frame::SavedIntWrapper kelvoLastFetchTry("Kelvo_last_fetch_try");

engine::Routine AskKelvo(bool isDeactivated, std::shared_ptr<Answer> answer) {
    // Counted as a failure in advance, so that a timeout, an unreadable text, a deactivation or a
    // game closed while waiting all leave 1 behind. Success alone resets it.
    kelvoLastFetchTry = 1;
    if (isDeactivated) {
        engine::log::Info("FetchServerTimeKelvo error: kelvoDeactivated");
        co_return;
    }
    struct Lookup {
        bool isDone = false;
        std::optional<std::string> text;
    };
    // Shared with the callback, which may come after the deadline, when this routine is over. It
    // then writes to a Lookup that still exists and that nobody reads.
    auto lookup = std::make_shared<Lookup>();
    platform::VeskCore().GetInfo("serverTime", [lookup](const std::optional<std::string>& text) {
        lookup->text = text;
        lookup->isDone = true;
    });
    // The connector gets five seconds, since the wait must also end when it doesn't call back.
    double deadline = engine::Time::RealNow() + 5;
    auto isOver = [lookup, deadline] { return lookup->isDone || engine::Time::RealNow() >= deadline; };
    co_await engine::Until(isOver);
    if (!lookup->isDone) {
        answer->Error = "FetchServerTimeKelvo error: timeout";
        co_return;
    }
    try {
        // The text holds milliseconds: "1700000000000" becomes 1700000000. A missing text makes
        // value() throw and a text without a number makes stoll throw; both end in the catch
        // below.
        answer->Time = Plausible(double(std::stoll(lookup->text.value())) / 1000);
        kelvoLastFetchTry = 0;
        engine::log::Info("FetchServerTimeKelvo time: {}",
                          frame::TimeSave::FromDate(*answer->Time).ToString());
    } catch (const std::exception& error) {
        answer->Error = std::string("FetchServerTimeKelvo try catch error: ") + error.what();
    }
}

}  // namespace

std::vector<RemoteTimeSource> RemoteTimeSources(const RemoteTimeHosts& hosts, bool isRussianRegion,
                                                bool isKelvoDeactivated) {
    auto web = [](WebSource source) {
        // The function keeps its own copy of the source and hands a fresh one to Ask, so it can be
        // called repeatedly, as the time service does after a stale answer.
        return RemoteTimeSource{source.name,
                                [source](auto answer) { return Ask(source, std::move(answer)); }};
    };
    // The time is taken from the reply's Date header; the body of the document is not looked at.
    auto header = web({"CloudflareHeaderTimeProvider", hosts.BackEnd, "/msp.json", 5, FromDateHeader,
                       "CloudflareHeader time: ", "CloudflareHeader try catch error: ",
                       "CloudflareHeader request error: "});
    // A random number in the address keeps caches from answering.
    std::string number = std::to_string(engine::Random::Shared().Range(0, 1000000));
    auto file = web({"CloudflareTimeProvider", hosts.BackEnd, "/time.json?t=2" + number, 5, FromSixNumbers,
                     "Cloudflare time: ", "Cloudflare try catch: ", "Cloudflare request error: "});
    auto timeApi =
        web({"TimeApiTimeProvider", hosts.TimeApi, "/api/Time/current/zone?timeZone=UTC", 10, FromSixNumbers,
             "TimeApi time: ", "timeApi try catch error: ", "timeApi request error: "});
    auto vk = web({"VkTimeProvider", hosts.Vk, "/method/utils.getServerTime?v=5.131", 3, FromUnixSeconds,
                   "VK time: ", "VkTime try catch error: ", "VkTime request error: "});
    auto dovrin = web({"DovrinTimeProvider", hosts.Dovrin, "/time/sync.json", 2, FromUnixMilliseconds,
                       "DovrinTime time: ", "DovrinTime try catch error: ", "DovrinTime request error: "});
    RemoteTimeSource kelvo{"KelvoConnectorTimeProvider", [isKelvoDeactivated](auto answer) {
                               return AskKelvo(isKelvoDeactivated, std::move(answer));
                           }};

    // The first two sources are asked in this region alone, and the stored failure of the
    // connector has no influence on the order.
    if (isRussianRegion) return {vk, dovrin, timeApi, kelvo, header, file};
    // After a failure the connector moves behind timeApi, so its five seconds of waiting come
    // last. The mark is read when the list is built, so a failure changes the order from the next
    // list on.
    if (kelvoLastFetchTry == 1) return {header, file, timeApi, kelvo};
    return {header, file, kelvo, timeApi};
}

}  // namespace config
