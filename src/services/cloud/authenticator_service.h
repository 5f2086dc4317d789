#pragma once

#include <functional>
#include <memory>

#include "engine/ref.h"
#include "frame/all_services.h"
#include "platform/games_service.h"

namespace services {

/// Signs the player in to the platform's account.
class IAuthenticatorService : public frame::IService {
  public:
    /// Whether the last sign-in succeeded; false before the first.
    virtual bool IsAuthenticated() const = 0;
    /// Calls back at once or later, but never after the game has begun anew.
    virtual void Authenticate(std::function<void(bool)> callback = {}) = 0;
};

class AuthenticatorService : public IAuthenticatorService, public engine::Object {
  public:
    explicit AuthenticatorService(std::shared_ptr<platform::IGamesService> games)
        : _games(std::move(games)) {}
    bool IsAuthenticated() const override { return _isAuthenticated; }
    void Authenticate(std::function<void(bool)> callback) override;

  private:
    std::shared_ptr<platform::IGamesService> _games;
    bool _isAuthenticated = false;
    int _attempt = 0;
};

}  // namespace services
