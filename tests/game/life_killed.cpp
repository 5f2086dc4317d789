#include "game/life_killed.h"

#include <fmt/format.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <csignal>
#include <fstream>
#include <map>
#include <nlohmann/json.hpp>

#include "config/document_cache.h"
#include "config/general_params.h"
#include "config/remote_settings.h"
#include "engine/log.h"
#include "engine/row_salvage.h"
#include "game/life_hand.h"
#include "game/life_witness.h"
#include "live/events_system.h"
#include "platform/reachability.h"
#include "support/game_driver.h"

namespace test {

namespace fs = std::filesystem;
using namespace engine;

namespace {

/// Nothing that is shipped has this price or this version.
constexpr int ServedNumber = 666;
const config::RemoteConfigManifest ServedDocument{ServedNumber, "StoriesConfig", "stories"};

using Json = nlohmann::json;
/// Single numbers and texts. Those of a stored record have its key and their place in it as their name.
using Values = std::map<std::string, Json>;

/// Bubbles burst by themselves, also while the game is closed.
void DropBubbles(Json& board) {
    if (!board.is_object() || !board.contains("ActiveStickerInfos")) return;
    Json free = Json::array();
    for (const Json& sticker : board["ActiveStickerInfos"]) {
        const Json unique = sticker.value("UniqueSavesJson", Json());
        const bool isInBubble =
            unique.is_string() && unique.get<std::string>().find("\"IsHasBubble\":true") != std::string::npos;
        if (!isInBubble) free.push_back(sticker);
    }
    board["ActiveStickerInfos"] = free;
}

/// Everything that a game, running or killed, has stored.
Values ReadStore(const fs::path& game) {
    Values values;
    for (const auto& row : SalvageRows(game / "preferences.db")) {
        const auto* key = std::get_if<std::string>(row.values.data());
        if (!key || row.values.size() != 2) continue;
        if (const auto* whole = std::get_if<int64_t>(&row.values[1])) values[*key] = *whole;
        if (const auto* real = std::get_if<double>(&row.values[1])) values[*key] = *real;
        const auto* text = std::get_if<std::string>(&row.values[1]);
        if (!text) continue;
        Json record = Json::parse(*text, nullptr, false);
        DropBubbles(record);
        const Json leaves = record.is_structured() ? record.flatten() : Json::object();
        if (!record.is_structured())
            values[*key] = *text;
        else
            for (const auto& [place, value] : leaves.items()) values[*key + place] = value;
    }
    return values;
}

/// The values that time, or a start, changes by itself.
enum class Passing {
    Anyhow,  ///< When and where the player was last seen or told, and where stickers lie that settle.
    Growing,
};
constexpr std::pair<std::string_view, Passing> PassingValues[] = {
    {"energy_exit_", Passing::Anyhow},
    {"cloud_uncommitted_keys", Passing::Anyhow},
    {"enter_time_", Passing::Anyhow},
    {"_emitterModel/Cooldown", Passing::Anyhow},
    {"_emitterModel/Delay", Passing::Anyhow},
    {"race_bot_", Passing::Anyhow},
    {"race_event_bot_", Passing::Anyhow},
    {"/LastTimeSave", Passing::Anyhow},
    {"/CustomTransform/", Passing::Anyhow},
    {"iap_popup_placement", Passing::Anyhow},
    {"iap_unseen_rewards", Passing::Anyhow},
    {"LastActiveStickerBookId", Passing::Anyhow},
    {"LastActiveLevelType", Passing::Anyhow},
    {"_last_time_show_", Passing::Anyhow},
    {"_pop_up_cooldown", Passing::Anyhow},
    {"impression_id", Passing::Growing},
    {"sessions_amount", Passing::Growing},
    {"StickerBookSecondsInMerge_", Passing::Growing},
    {"total_online_time", Passing::Growing},
    {"seen_time", Passing::Growing},
    {"energy_base", Passing::Growing},
    {"energy_blue", Passing::Growing},
    {"energy_special", Passing::Growing}};

bool IsKept(const std::string& key, const Json& before, const Json& now) {
    if (before == now) return true;
    for (const auto& [part, kind] : PassingValues)
        if (key.find(part) != key.npos) return kind == Passing::Anyhow || now > before;
    return false;
}

/// The first start with the network's time sets the end of what was given without it.
bool IsUnconfirmed(const std::string& key, const Values& values) {
    constexpr std::string_view Ending = "_unconfirmed";
    return std::ranges::any_of(values, [&](const auto& entry) {
        const std::string_view given = entry.first;
        return given.ends_with(Ending) && key.starts_with(given.substr(0, given.size() - Ending.size()));
    });
}

bool IsInQueue(const std::string& key) {
    return key.starts_with("droppable_items_storage_save_key/DroppableList/");
}

/// Those that wait in their queue and those that lie on a board.
auto CountItems(const Values& values) {
    return std::ranges::count_if(values, [](const auto& entry) {
        const auto& [key, value] = entry;
        return IsInQueue(key) || (key.ends_with("/EmitterId") && value == "custom_emitter");
    });
}

/// What a start has changed without being asked.
std::string FindLosses(const Values& before, const Values& after) {
    std::string losses;
    // An item may leave its queue, but only for the board.
    const bool areItemsKept = CountItems(after) >= CountItems(before);
    for (const auto& [key, value] : before) {
        if (IsInQueue(key) && areItemsKept) continue;
        const auto found = after.find(key);
        const Json now = found == after.end() ? Json() : found->second;
        if (!IsKept(key, value, now) && !IsUnconfirmed(key, before))
            losses += fmt::format("{} was {}, is {}; ", key, value.dump(), now.dump());
    }
    for (const auto& [key, value] : after)
        if (key.find("_put_aside") != key.npos || key.ends_with("_unreadable"))
            losses += key + " is put aside; ";
    return losses;
}

/// Runs a visit in a process of its own, as each one is on a phone.
template <class Call>
pid_t Begin(Call visit) {
    fflush(nullptr);
    const pid_t process = fork();
    if (process < 0) throw std::runtime_error("no process for the game");
    if (process > 0) return process;
    try {
        visit();
    } catch (const std::exception& exception) {
        log::Error("The visit has ended: {}", exception.what());
        _exit(1);
    }
    _exit(0);
}

int End(pid_t process) {
    int status = 0;
    waitpid(process, &status, 0);
    return status;
}

/// The player looks on until the start counts as good.
void Arrive(GameDriver& game, int64_t clock) {
    Time::ShiftDeviceClock(clock - Time::DeviceClock());
    if (!Hand::Arrive(game)) throw std::runtime_error("the board never comes");
    game.Seconds(6);
}

}  // namespace

/// What the visits tell the process that watches them.
struct KilledLives::Notes {
    std::atomic<bool> isPlaying;
    std::atomic<int> kills;
    std::atomic<int> microseconds;  ///< Of a start, until the player may play.
    std::atomic<size_t> events;     ///< As many does the server have.
};

struct KilledLives::Visit {
    int number;
    fs::path game;
    Diary diary;
    Values expected;
    bool isOnline, isPeaceful;
};

void KilledLives::Try() {
    auto* notes = static_cast<Notes*>(mmap(nullptr, sizeof(Notes) * size_t(_options.processes),
                                           PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    if (End(Begin([&] { MeetServer(notes[0]); })) != 0) throw std::runtime_error("nobody has lived here");
    std::vector<pid_t> workers;
    for (int i = 0; i < _options.processes; ++i) {
        notes[i].microseconds = notes[0].microseconds.load();
        notes[i].events = notes[0].events.load();
        workers.push_back(Begin([&] {
            for (int number = i; number < _options.count; number += _options.processes)
                LiveOn(_options.first + number, notes[i]);
        }));
    }
    for (const pid_t worker : workers)
        if (End(worker) != 0) _failures.push_back("the players' own process has ended");
    for (int i = 0; i < _options.processes; ++i) _kills += notes[i].kills;
    munmap(notes, sizeof(Notes) * size_t(_options.processes));
    std::ifstream lines(_folder.Path() / "failures");
    for (std::string line; std::getline(lines, line);) _failures.push_back(line);
}

void KilledLives::MeetServer(Notes& notes) const {
    const fs::path home = _folder.Path() / "home", server = _folder.Path() / "server";
    fs::copy(_options.life / "game", home, fs::copy_options::recursive);
    const int64_t clock = Diary::FromFile(_options.life / "diary").clock;
    Json settings{{"GeneralParams", {{"RevivePrice", ServedNumber}}},
                  {"StoriesConfigManifest", Json::parse(frame::ToJson(ServedDocument))}};
    {
        GameDriver game(home, 1, 9);
        Arrive(game, clock);
        // The server goes on with the events in which the player already is.
        settings["UniqueEventsConfig"] =
            frame::Service<config::IRemoteSettingsService>().GetString("UniqueEventsConfig");
        notes.events = live::Events().GetAllEvents().size();
        fs::create_directory(server);
        fs::copy_file(GameLoop::ContentFolder() / "config/documents/StoriesConfig.json",
                      server / "stories.json");
    }
    std::ofstream(server / "settings.json") << settings;
    std::ofstream(home / "platform.json") << Json{{"Server", {{"Address", server}}}};
    const auto began = std::chrono::steady_clock::now();
    GameDriver game(home, 1, 9);
    Arrive(game, clock + 60);
    const std::chrono::duration<float, std::micro> passed = std::chrono::steady_clock::now() - began;
    notes.microseconds = int(passed.count());
}

void KilledLives::LiveOn(int number, Notes& notes) const {
    Random random(uint64_t(number) + 1);
    Visit visit{.number = number, .game = _folder.Path() / fmt::format("game{}", number)};
    fs::copy(_folder.Path() / "home", visit.game, fs::copy_options::recursive);
    visit.diary = Diary::FromFile(_options.life / "diary");
    visit.diary.clock += 120;
    visit.expected = ReadStore(visit.game);
    for (int kills = random.Range(2, 5); kills >= 0; --kills) {
        visit.isPeaceful = kills == 0;
        visit.isOnline = random.Range(0, 2) == 0;
        visit.diary.clock += 60;
        notes.isPlaying = false;
        const pid_t game = Begin([&] { Play(visit, notes); });
        if (!visit.isPeaceful) {
            // Half as long again as a start, so that every third dies in play.
            usleep(unsigned(float(notes.microseconds) * random.Range(0.0f, 1.5f)));
            kill(game, SIGKILL);
            ++notes.kills;
        }
        const int status = End(game);
        const bool isKilled = WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL;
        if (visit.isPeaceful ? status != 0 : !isKilled) Fail(number, "the game has ended by itself");
        // Whoever has played has changed something.
        if (notes.isPlaying) visit.expected = ReadStore(visit.game);
    }
    fs::remove_all(visit.game);
}

void KilledLives::Play(const Visit& visit, Notes& notes) const {
    platform::SetNetworkReachability(visit.isOnline ? platform::Reachability::ReachableViaLocalNetwork
                                                    : platform::Reachability::NotReachable);
    const auto seed = uint64_t(visit.number);
    GameDriver game(visit.game, seed, 9);
    Arrive(game, visit.diary.clock);
    if (const auto losses = FindLosses(visit.expected, ReadStore(visit.game)); !losses.empty())
        Fail(visit.number, losses);
    if (config::GetConfig<config::GeneralParams>()->RevivePrice != ServedNumber)
        Fail(visit.number, "the server's settings are gone");
    if (live::Events().GetAllEvents().size() != notes.events)
        Fail(visit.number, "the server's events are gone");
    if (!config::DocumentCache(visit.game / "Configs").Find(ServedDocument))
        Fail(visit.number, "the server's document is gone");
    if (visit.isPeaceful) return;
    notes.isPlaying = true;
    Diary diary = visit.diary;
    Witness witness(diary);
    Hand hand(game, diary, witness, Mood::Of(seed, diary.clock), seed);
    while (true) hand.Act();
}

void KilledLives::Fail(int number, const std::string& problem) const {
    const std::string line = fmt::format("player {}: {}\n", number, problem);
    log::Warning("Killed {}", line);
    // Write the line at once, since other processes also add to this file.
    std::ofstream(_folder.Path() / "failures", std::ios::app) << line << std::flush;
}

}  // namespace test
