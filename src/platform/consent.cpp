/*
 * Answers from the "Consent" settings, which are read at each call; `done` runs before
 * ShowForExistingUser returns, and an empty string means no error.
 */
#include "platform/consent.h"

#include "engine/log.h"
#include "platform/settings.h"

namespace platform::Consent {

namespace {

struct Behaviour {
    bool IsDemanded = false;
    std::string Error;
    RECORD(IsDemanded, Error)
};

}  // namespace

bool IsDemanded() {
    return Settings<Behaviour>("Consent").IsDemanded;
}

void ShowForExistingUser(std::function<void(const std::string&)> done) {
    engine::log::Info("The consent form would open now (local)");
    done(Settings<Behaviour>("Consent").Error);
}

}  // namespace platform::Consent
