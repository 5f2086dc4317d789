#pragma once

#include <functional>
#include <string>

namespace platform {

/// The platform's games service: the player's account and the games saved with it. Answers come on the main
/// thread, at once or later; one may also never come.
class IGamesService {
  public:
    enum class SignInStatus { Success = 0, InternalError = 1, Canceled = 2 };
    enum class RequestStatus {
        Success = 1,
        TimeoutError = -1,
        InternalError = -2,
        AuthenticationError = -3,
        BadInputError = -4
    };
    struct SavedGame {
        std::string Name, Description;
        double TotalTimePlayed = 0;  ///< Seconds. Of two conflicting copies the one with more time wins.
    };

    virtual ~IGamesService() = default;
    virtual void SignIn(std::function<void(SignInStatus)> done) = 0;
    virtual void Open(const std::string& name, std::function<void(RequestStatus, SavedGame)> done) = 0;
    virtual void Read(const SavedGame& game, std::function<void(RequestStatus, std::string bytes)> done) = 0;
    virtual void Commit(const SavedGame& game, std::string bytes,
                        std::function<void(RequestStatus)> done) = 0;
    virtual void Delete(const SavedGame& game) = 0;
};
const char* Name(IGamesService::RequestStatus status);

}  // namespace platform
