#include "game/life_damage.h"

#include <fmt/format.h>
#include <sys/mman.h>
#include <sys/time.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstring>
#include <fstream>
#include <iterator>
#include <nlohmann/json.hpp>
#include <sstream>
#include <thread>

#include "content/packs/level_data_loader.h"
#include "core/board_scene.h"
#include "engine/log.h"
#include "engine/preferences.h"
#include "engine/stage.h"
#include "frame/constants.h"
#include "game/life_hand.h"
#include "game/life_spoiler.h"
#include "game/life_witness.h"
#include "support/game_driver.h"

namespace test {

namespace fs = std::filesystem;
using namespace engine;

namespace {

/// Processor time, so that a slow start on a busy machine doesn't look endless.
constexpr int MostSeconds = 100;
constexpr int64_t MostMegabytes = 3000;
/// After this a new process continues, since no phone plays a hundred visits in one.
constexpr int MostStarts = 10;
constexpr int GoesOn = 77;

std::string ReadText(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

int64_t Megabytes(pid_t process) {
    std::ifstream statm(fmt::format("/proc/{}/statm", process));
    int64_t all = 0, resident = 0;
    statm >> all >> resident;
    return resident * sysconf(_SC_PAGESIZE) / 1000000;
}

/// The game ends itself when it uses more.
void LimitTime() {
    const itimerval limit{{0, 0}, {MostSeconds, 0}};
    setitimer(ITIMER_PROF, &limit, nullptr);
    alarm(MostSeconds * 10);
}

/// Counts the stickers of the shown board, also those that are kept aside because their book isn't loaded.
int CountStickers() {
    auto* scene = Stage::Scene().GetInChildren<core::BoardScene>();
    if (!scene || !scene->Board().IsStored()) return 0;
    scene->Board().Save();
    const auto board = nlohmann::json::parse(Preferences::GetString(scene->GetOptions().board.saveKey));
    return int(board["ActiveStickerInfos"].size());
}

}  // namespace

/// A process that tries inputs, some at once. What it notes here outlives it.
struct DamagedLives::Worker {
    struct Note {
        int first, end;   ///< Inputs that are tried together, for as long as nothing goes wrong.
        int from, count;  ///< Those of them that are tried now.
        int tried;
        char damage[2000], problem[500];
    };
    Worker()
        : note(static_cast<Note*>(
              mmap(nullptr, sizeof(Note), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0))) {}
    ~Worker() { munmap(note, sizeof(Note)); }
    Worker(const Worker&) = delete;

    Note* note;
    int number = 0;
    pid_t process = 0;
    bool isTooLarge = false;
};

void DamagedLives::Try() {
    _books = FindOpenBooks();
    std::vector<std::unique_ptr<Worker>> workers;
    for (int i = 0; i < _options.processes; ++i) {
        workers.push_back(std::make_unique<Worker>());
        workers.back()->number = i;
        Take(_options.first + i * _options.together, *workers.back());
        Start(*workers.back());
    }
    auto isWorking = [this](auto& worker) { return Watch(*worker); };
    while (std::ranges::count_if(workers, isWorking) > 0)
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    for (const auto& worker : workers) _tried += worker->note->tried;
    std::istringstream notes(ReadText(_notes.Path() / "failures"));
    for (std::string line; std::getline(notes, line);) _failures.push_back(line);
}

void DamagedLives::Report(const Worker& worker, int number, const std::string& problem) const {
    const std::string line = fmt::format("{}: {}: {}\n", number, worker.note->damage, problem);
    log::Warning("Damage {}", line);
    // Write the line at once, since other processes also add to this file.
    std::ofstream(_notes.Path() / "failures", std::ios::app) << line << std::flush;
}

void DamagedLives::Start(Worker& worker) {
    fflush(nullptr);
    worker.isTooLarge = false;
    worker.process = fork();
    if (worker.process < 0) throw std::runtime_error("no process for the game");
    if (worker.process > 0) return;
    const auto& note = *worker.note;
    for (int starts = 0; note.count > 0; ++starts) {
        if (starts == MostStarts) _exit(GoesOn);
        Finish(worker, Try(note.from, note.count, worker));
    }
    _exit(0);
}

void DamagedLives::Take(int first, Worker& worker) const {
    auto& note = *worker.note;
    note.first = note.from = first;
    note.end = std::min(first + _options.together, _options.first + _options.count);
    note.count = std::max(note.end - first, 0);
}

void DamagedLives::Finish(Worker& worker, const std::string& problem) const {
    auto& note = *worker.note;
    if (!problem.empty() && note.count > 1) {
        log::Info("Damage {} and the next {}: {}", note.from, note.count - 1, problem);
        snprintf(note.problem, sizeof note.problem, "%s", problem.c_str());
        note.count /= 2;
        return;
    }
    if (!problem.empty()) {
        Report(worker, note.from, problem);
        note.problem[0] = '\0';
    }
    note.from += note.count;
    note.count = note.end - note.from;
    if (note.count > 0) return;
    // The problem appears only with all of these inputs together.
    if (note.problem[0])
        Report(worker, note.first, fmt::format("with those up to {}: {}", note.end - 1, note.problem));
    note.problem[0] = '\0';
    note.tried += note.end - note.first;
    Take(note.first + _options.processes * _options.together, worker);
}

bool DamagedLives::Watch(Worker& worker) {
    if (worker.process == 0) return false;
    int status = 0;
    if (waitpid(worker.process, &status, WNOHANG) == 0) {
        if (!worker.isTooLarge && Megabytes(worker.process) > MostMegabytes) {
            worker.isTooLarge = true;
            kill(worker.process, SIGKILL);
        }
        return true;
    }
    worker.process = 0;
    if (status == 0) return false;
    if (WIFEXITED(status) && WEXITSTATUS(status) == GoesOn) {
        Start(worker);
        return true;
    }
    const int signal = WIFSIGNALED(status) ? WTERMSIG(status) : 0;
    Finish(worker, worker.isTooLarge                        ? "takes all memory"
                   : signal == SIGPROF || signal == SIGALRM ? "never ends"
                                                            : fmt::format("crashes ({})", status));
    Start(worker);
    return true;
}

std::string DamagedLives::Try(int first, int count, Worker& worker) const {
    // A game that crashed here has left its files behind.
    const fs::path game = _notes.Path() / fmt::format("game{}", worker.number);
    fs::remove_all(game);
    fs::copy(_options.life / "game", game, fs::copy_options::recursive);
    LimitTime();
    worker.note->damage[0] = '\0';
    try {
        std::string damage;
        int mostLosses = 0;
        for (int number = first; number < first + count; ++number) {
            Spoiler spoiler(game, _books, uint64_t(number));
            damage += (damage.empty() ? "" : "; ") + spoiler.Spoil();
            mostLosses = std::min(mostLosses + spoiler.MostLosses(), Spoiler::Any);
        }
        snprintf(worker.note->damage, sizeof worker.note->damage, "%s", damage.c_str());
        log::Info("Damage {}: {}", first, damage);
        for (bool isFirst : {true, false})
            if (auto problem = Visit(game, first, mostLosses, isFirst); !problem.empty()) return problem;
    } catch (const std::exception& exception) {
        return exception.what();
    }
    return "";
}

std::string DamagedLives::Visit(const fs::path& folder, int number, int mostLosses, bool isFirst) const {
    Diary diary = Diary::FromFile(_options.life / "diary");
    diary.errors.clear();
    Witness witness(diary);
    GameDriver game(folder, uint64_t(number), 9);
    Time::ShiftDeviceClock(diary.clock + (isFirst ? 3600 : 7200) - Time::DeviceClock());
    if (!Hand::Arrive(game)) return isFirst ? "the board never comes" : "the board never comes again";
    if (isFirst) {
        witness.Watch();
        // Kept aside, the stickers are still stored. Settings say which level the player's stars make.
        std::erase_if(diary.errors, [](const auto& error) {
            return error.find(" are left on ") != error.npos || error.find(" levels are left") != error.npos;
        });
        for (int left = CountStickers(); left < _stickers; ++left)
            diary.errors.push_back(fmt::format("{} of {} stickers are left", left, _stickers));
        if (int(diary.errors.size()) > mostLosses)
            return fmt::format("{} losses, such as {}", diary.errors.size(), diary.errors[0]);
    }
    const Mood& mood = Mood::Of(uint64_t(number), diary.clock);
    Hand hand(game, diary, witness, mood, uint64_t(number));
    const double began = Time::RealNow();
    while (Time::RealNow() - began < _options.secondsPerVisit && !game.Loop().IsClosing()) hand.Act();
    return "";
}

std::vector<std::string> DamagedLives::FindOpenBooks() {
    const fs::path notes = _notes.Path() / "books";
    fflush(nullptr);
    const pid_t process = fork();
    if (process == 0) {
        const TemporaryFolder folder;
        fs::copy(_options.life / "game", folder.Path() / "game", fs::copy_options::recursive);
        GameDriver game(folder.Path() / "game", 1, 9);
        // At the hour of the first visit: some things are there for a while only.
        const Diary diary = Diary::FromFile(_options.life / "diary");
        Time::ShiftDeviceClock(diary.clock + 3600 - Time::DeviceClock());
        std::ofstream stream(notes);
        if (Hand::Arrive(game)) {
            stream << CountStickers() << "\n";
            auto& catalogue = frame::Service<content::ILevelConfigsContainer>();
            for (const auto& id : catalogue.GetIds(content::IdsKey::CoreAll)) {
                const auto info = catalogue.GetInfo(id);
                if (frame::Service<content::ILevelDataLoader>().TryGetLevelData(*info))
                    stream << info->BundleName << "\n";
            }
        }
        stream.close();
        _exit(0);
    }
    waitpid(process, nullptr, 0);
    std::vector<std::string> books;
    std::istringstream names(ReadText(notes));
    names >> _stickers >> std::ws;
    for (std::string name; std::getline(names, name);) books.push_back(name);
    if (books.empty()) throw std::runtime_error("nobody has lived here");
    return books;
}

}  // namespace test
