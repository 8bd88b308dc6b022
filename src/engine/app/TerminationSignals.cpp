/*
 * Turns requests to exit into a flag that the program polls with WasRaised, for as long as a
 * TerminationSignals object exists: the constructor saves the previous signal actions and the
 * destructor puts them back.
 */
#include "engine/app/TerminationSignals.h"

#include <atomic>

#include <signal.h>

namespace engine {

namespace {
constexpr int Signals[] = {SIGINT, SIGTERM, SIGHUP};
constinit std::atomic<bool> s_wasRaised = false;
constinit struct sigaction s_previousActions[std::size(Signals)] = {};
}

TerminationSignals::TerminationSignals() {
    s_wasRaised = false;
    struct sigaction action = {};
    action.sa_handler = [](int) { s_wasRaised = true; };
    // SA_RESETHAND restores the default action after the first signal, so a second SIGINT or
    // SIGTERM ends the process, while a repeated SIGHUP just sets the flag again.
    for (size_t i = 0; i < std::size(Signals); ++i) {
        // When a terminal is closed, both the system and the shell send SIGHUP.
        action.sa_flags = Signals[i] == SIGHUP ? SA_RESTART : SA_RESTART | SA_RESETHAND;
        // Only queries the action, so that an ignored signal stays ignored, as under nohup.
        sigaction(Signals[i], nullptr, &s_previousActions[i]);
        const bool isIgnored = s_previousActions[i].sa_handler == SIG_IGN; // as the parent process has chosen
        if (!isIgnored) sigaction(Signals[i], &action, nullptr);
    }
}

TerminationSignals::~TerminationSignals() {
    for (size_t i = 0; i < std::size(Signals); ++i) sigaction(Signals[i], &s_previousActions[i], nullptr);
}

bool TerminationSignals::WasRaised() noexcept { return s_wasRaised; }

}
