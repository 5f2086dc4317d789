/*
 * Keeps each saved game in a file whose first line holds the time played, a space and the
 * description, with the raw content after it. Open parses that line, Read skips it and Commit
 * writes it, so the three must agree on the format. Answers come before the call returns, except
 * where a configured failure withholds them.
 */
#include "platform/local_games_service.h"

#include <fstream>
#include <iterator>
#include <sstream>

#include "engine/log.h"
#include "platform/reachability.h"

namespace platform {

const char* Name(IGamesService::RequestStatus status) {
    switch (status) {
        case IGamesService::RequestStatus::Success:
            return "Success";
        case IGamesService::RequestStatus::TimeoutError:
            return "TimeoutError";
        case IGamesService::RequestStatus::InternalError:
            return "InternalError";
        case IGamesService::RequestStatus::AuthenticationError:
            return "AuthenticationError";
        case IGamesService::RequestStatus::BadInputError:
            return "BadInputError";
    }
    // Reached only by a number outside the enumerators. Having no default lets the compiler warn
    // about a status without a case.
    return "";
}

LocalGamesService::LocalGamesService(std::filesystem::path folder, Behaviour behaviour)
    : _folder(std::move(folder)), _behaviour(behaviour) {
    engine::log::Info("The games service is local: saved games are files in {}", _folder.string());
}

LocalGamesService::RequestStatus LocalGamesService::StatusOf(Failure step) const {
    // A missing network outranks the configured failure, so each step then reports a timeout.
    if (!IsNetworkEnabled()) return RequestStatus::TimeoutError;
    return _behaviour.Fails == step ? RequestStatus::InternalError : RequestStatus::Success;
}

void LocalGamesService::SignIn(std::function<void(SignInStatus)> done) {
    if (_behaviour.Fails == Failure::SilentSignIn) return;
    done(_behaviour.Fails == Failure::SignIn ? SignInStatus::Canceled : SignInStatus::Success);
}

void LocalGamesService::Open(const std::string& name, std::function<void(RequestStatus, SavedGame)> done) {
    if (_behaviour.Fails == Failure::NoAnswer) return;
    // If the file does not exist, the reads below change nothing: the game keeps time 0 and an
    // empty description, and a new name still opens with Success.
    SavedGame game{name, "", 0};
    // The first line describes the game, the rest is its content.
    std::ifstream file(File(game), std::ios::binary);
    file >> game.TotalTimePlayed;
    std::getline(file >> std::ws, game.Description);
    done(StatusOf(Failure::Open), game);
}

void LocalGamesService::Read(const SavedGame& game,
                             std::function<void(RequestStatus, std::string bytes)> done) {
    std::ifstream file(File(game), std::ios::binary);
    std::string description;
    // Moves past the description line, so that the iterator below starts at the content and copies
    // it byte for byte, whitespace included.
    std::getline(file, description);
    auto status = StatusOf(Failure::Read);
    done(status,
         status == RequestStatus::Success ? std::string(std::istreambuf_iterator<char>(file), {}) : "");
}

void LocalGamesService::Commit(const SavedGame& game, std::string bytes,
                               std::function<void(RequestStatus)> done) {
    auto status = StatusOf(Failure::Commit);
    if (status == RequestStatus::Success) {
        // Write beside the old copy first: a game that is killed meanwhile must not damage it.
        auto target = File(game), fresh = target;
        fresh += ".new";
        std::error_code error;
        // The error is not checked here: without a folder the stream fails to open, which the
        // check below catches.
        std::filesystem::create_directories(_folder, error);
        std::ofstream file(fresh, std::ios::binary);
        file << game.TotalTimePlayed << ' ' << game.Description << '\n' << bytes;
        // Closing flushes the last bytes, so only afterwards does the stream's state tell whether
        // everything was written. The rename waits for that, and a failure leaves the old copy in
        // place.
        file.close();
        if (file) std::filesystem::rename(fresh, target, error);
        if (!file || error) status = RequestStatus::InternalError;
    }
    done(status);
}

void LocalGamesService::Delete(const SavedGame& game) {
    // With an error code, remove does not throw; deleting a game that has no file does nothing.
    std::error_code error;
    std::filesystem::remove(File(game), error);
}

}  // namespace platform
