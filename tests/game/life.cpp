#include "game/life.h"

#include <fmt/format.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <mutex>
#include <numeric>
#include <sstream>

#include "config/ads_config.h"
#include "config/remote_settings.h"
#include "engine/log.h"
#include "frame/constants.h"
#include "game/life_hand.h"
#include "game/life_ledger.h"
#include "game/life_witness.h"
#include "platform/reachability.h"
#include "services/ads/ad_service.h"
#include "support/game_driver.h"

namespace test {

using namespace engine;

namespace {

int Megabytes() {
    std::ifstream statm("/proc/self/statm");
    int64_t all = 0, resident = 0;
    statm >> all >> resident;
    return int(resident * sysconf(_SC_PAGESIZE) / 1000000);
}

/// Services say so whenever they miss the network.
bool IsExpectedOffline(std::string_view error) {
    for (const char* part : {"Network disabled", "No internet connection", "Remote Time providers failed",
                             "Remote Cloud Initialize Failed"})
        if (error.find(part) != std::string_view::npos) return true;
    return false;
}

/// As for players to whom the settings show none.
void RemoveBanner() {
    auto settings = std::make_shared<config::AdsConfig>(*config::GetConfig<config::AdsConfig>());
    settings->BannerConfiguration = {};
    auto& ads = frame::Service<services::IAdService>();
    ads.Initialize(settings);
    ads.HideBanner();
}

std::string ReadText(const std::filesystem::path& file) {
    std::stringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
}

}  // namespace

Life::Life(const Options& options)
    : _options(options), _folder(options.folder.empty() ? _temporary.Path() : options.folder) {
    std::filesystem::create_directories(_folder / "game");
    if (const auto notes = ReadText(_folder / "diary"); !notes.empty()) _diary = Diary::FromText(notes);
}

void Life::Live() {
    Random random(_options.seed);
    while (_diary.Day() <= _options.days) {
        ++_diary.visits;
        const bool isOnline = _diary.visits == 1 || random.Range(0, 10) != 0;
        const bool isKilled = random.Range(0, 6) == 0;
        Visit({isOnline, isKilled});
        if (_options.visitsPerDay > 0) {
            _diary.clock = std::max(_diary.clock + 3600,
                                    _diary.begin + int64_t(_diary.visits) * 86400 / _options.visitsPerDay);
            continue;
        }
        const bool isLongAbsence = random.Range(0, 15) == 0;
        _diary.clock += isLongAbsence ? random.Range(2, 5) * 86400 : random.Range(4, 22) * 3600;
    }
    // The menu opens on the page of this tab, and a short life may never tap it on another one.
    constexpr char OpenTab[] = "Menu/Gallery";
    for (const auto& [name, use] : _diary.buttons)
        if (use.silences > 4 && use.answers == 0 && name != OpenTab)
            _diary.Fail(fmt::format("{} leads nowhere", name));
    // Open windows at the end of a visit take up to a third of the memory.
    const auto& megabytes = _diary.megabytes;
    if (megabytes.rbegin()->second > megabytes.begin()->second * 3 / 2)
        _diary.Fail("the game takes much more memory than on the first day");
}

void Life::Visit(const Luck& luck) {
    const auto notes = _folder / "diary";
    fflush(nullptr);
    const pid_t game = fork();
    if (game == 0) {
        try {
            Play(luck);
        } catch (const std::exception& exception) {
            log::Error("The visit has ended: {}", exception.what());
            _exit(1);
        }
        std::ofstream(notes) << _diary.ToText();
        _exit(0);
    }
    int status = 0;
    if (game < 0 || waitpid(game, &status, 0) < 0) throw std::runtime_error("no process for the game");
    if (status == 0)
        _diary = Diary::FromText(ReadText(notes));
    else
        _diary.Fail(fmt::format("the game crashed with status {}", status));
}

void Life::Play(const Luck& luck) {
    const bool isOnline = luck.isOnline;
    platform::SetNetworkReachability(isOnline ? platform::Reachability::ReachableViaLocalNetwork
                                              : platform::Reachability::NotReachable);
    const uint64_t seed = _options.seed * 1000 + uint64_t(_diary.visits);
    Witness witness(_diary);
    // Lines also come from the threads that decode pictures.
    std::mutex writing;
    std::vector<std::pair<log::Level, std::string>> lines;
    log::SetListener([&](log::Level level, std::string_view line) {
        std::lock_guard lock(writing);
        lines.emplace_back(level, line);
    });
    auto read = [&] {
        std::unique_lock lock(writing);
        const auto news = std::exchange(lines, {});
        lock.unlock();
        for (const auto& [level, line] : news) {
            witness.Heard(line);
            if (level == log::Level::Error && (isOnline || !IsExpectedOffline(line))) _diary.Fail(line);
        }
    };
    // The smallest window of this shape is drawn fastest.
    const int common = std::gcd(_options.width, _options.height),
              pixels = _options.width < 9 * common ? 2 : 1;
    auto game = std::make_unique<GameDriver>(_folder / "game", seed, pixels * _options.width / common,
                                             pixels * _options.height / common);
    if (_diary.begin == 0) _diary.begin = _diary.clock = Time::DeviceClock();
    Time::ShiftDeviceClock(_diary.clock - Time::DeviceClock());

    Mood mood = MoodOfVisit();
    mood.cards = _options.cards;
    mood.isQuickWithDeliveries = _options.isQuickWithDeliveries;
    log::Info("Life: day {}, visit {}, {}", _diary.Day(), _diary.visits, mood.name);
    Hand hand(*game, _diary, witness, mood, seed);
    if (!Hand::Arrive(*game, 300)) _diary.Fail("the board never came");
    if (!_options.hasBanner) RemoveBanner();
    const double began = Time::RealNow(), playedBefore = _diary.played;
    while (Time::RealNow() - began < _options.secondsPerVisit * mood.patience && !hand.IsBored() &&
           !game->Loop().IsClosing()) {
        hand.Act();
        read();
        _diary.played = playedBefore + Time::RealNow() - began;
        _diary.clock = Time::DeviceClock();
    }
    witness.Watch();
    witness.CountBelongings();
    game->Picture(fmt::format("life_{}", _diary.visits));
    int& most = _diary.megabytes[_diary.Day()];
    most = std::max(most, Megabytes());
    // A killed game gets no chance to close properly.
    luck.isKilled ? void(game.release()) : game.reset();
    log::SetListener({});
    read();
}

Mood Life::MoodOfVisit() const {
    // The money is spent little by little.
    if (_options.visitsPerDay > 0)
        return Mood::Regular((_diary.visits - 1) % _options.visitsPerDay == 0,
                             _options.dollars * _diary.Day() / _options.days);
    const Mood* first = _options.isNewcomer ? Mood::OfNewcomer(_diary.visits) : nullptr;
    return first ? *first : Mood::Of(_options.seed, _diary.clock);
}

int Life::ReachedFeatures() const {
    return int(std::ranges::count_if(Features(), [this](auto& it) { return Seen().contains(it.sign); }));
}

std::string Life::Report() const {
    std::vector<std::pair<std::string, Sight>> seen(Seen().begin(), Seen().end());
    std::ranges::stable_sort(seen, {}, [](auto& it) { return std::pair(it.second.day, it.second.minute); });
    std::string report = "day  minute  first seen                          after\n";
    for (const auto& [sign, sight] : seen)
        report += fmt::format("{:3}  {:6}  {:34}  {}\n", sight.day, sight.minute, sign, sight.after);
    for (const auto& feature : Features())
        if (!Seen().contains(feature.sign)) report += fmt::format("missed: {}\n", feature.name);
    for (const auto& error : Errors()) report += fmt::format("error: {}\n", error);
    report += Ledger::Report(_diary);
    const auto& megabytes = _diary.megabytes;
    if (megabytes.empty()) return report;
    return report + fmt::format(
                        "life: {} days, {} errors, {} of {} features reached, {} MB on day {}, {} MB on "
                        "day {}\n",
                        _options.days, Errors().size(), ReachedFeatures(), Features().size(),
                        megabytes.begin()->second, megabytes.begin()->first, megabytes.rbegin()->second,
                        megabytes.rbegin()->first);
}

}  // namespace test
