/*
 * Takes the outcome of both review steps from the error texts in platform.json and answers before
 * the call returns; the file is read again at each call.
 */
#include "platform/review.h"

#include "engine/log.h"
#include "platform/settings.h"

namespace platform::Review {

namespace {

struct Behaviour {
    std::string RequestError, LaunchError;
    RECORD(RequestError, LaunchError)
};

}  // namespace

void Request(Answer answer) {
    answer(Settings<Behaviour>("Review").RequestError);
}

void Launch(Answer answer) {
    const std::string error = Settings<Behaviour>("Review").LaunchError;
    if (error.empty()) engine::log::Info("The review window would open now (local)");
    answer(error);
}

}  // namespace platform::Review
