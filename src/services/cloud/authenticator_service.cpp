/*
 * Runs sign-ins whose answers may come late or out of order, and keeps the result of the newest
 * one.
 */
#include "services/cloud/authenticator_service.h"

#include "engine/log.h"

namespace services {

void AuthenticatorService::Authenticate(std::function<void(bool)> callback) {
    _isAuthenticated = false;
    _games->SignIn(
        [self = engine::Ref(this), callback = std::move(callback), attempt = ++_attempt](auto status) {
            if (!self) return;
            bool isAuthenticated = status == platform::IGamesService::SignInStatus::Success;
            engine::log::Info("Google IsAuthenticated: {}", isAuthenticated ? "True" : "False");
            // If attempt 1 answers after attempt 2 has begun, its callback still gets the result
            // but the state is left alone.
            if (attempt == self->_attempt) self->_isAuthenticated = isAuthenticated;
            if (callback) callback(isAuthenticated);
        });
}

}  // namespace services
