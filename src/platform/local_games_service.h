#pragma once

#include <filesystem>

#include "platform/games_service.h"
#include "platform/settings.h"

namespace platform {

/// Stands in for the games service on the desktop: one account whose saved games are files in the data
/// folder. Without a network only the sign-in works.
class LocalGamesService : public IGamesService {
  public:
    enum class Failure { None, SignIn, Open, Read, Commit, NoAnswer, SilentSignIn };
    /// The member "Games" of platform.json.
    struct Behaviour {
        Failure Fails = Failure::None;
        RECORD(Fails)
    };
    explicit LocalGamesService(std::filesystem::path folder,
                               Behaviour behaviour = Settings<Behaviour>("Games"));

    void SignIn(std::function<void(SignInStatus)> done) override;
    void Open(const std::string& name, std::function<void(RequestStatus, SavedGame)> done) override;
    void Read(const SavedGame& game, std::function<void(RequestStatus, std::string bytes)> done) override;
    void Commit(const SavedGame& game, std::string bytes, std::function<void(RequestStatus)> done) override;
    void Delete(const SavedGame& game) override;

  private:
    RequestStatus StatusOf(Failure step) const;
    std::filesystem::path File(const SavedGame& game) const { return _folder / (game.Name + ".save"); }

    std::filesystem::path _folder;
    Behaviour _behaviour;
};

}  // namespace platform
