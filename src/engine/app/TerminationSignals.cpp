#include "engine/app/TerminationSignals.h"

#include <atomic>

#include <signal.h>

namespace engine {

namespace {
constexpr int Signals[] = {SIGINT, SIGTERM, SIGHUP};
constinit std::atomic<bool> s_wasRaised = false;
constinit struct sigaction s_before[std::size(Signals)] = {};
}

TerminationSignals::TerminationSignals() {
    s_wasRaised = false;
    struct sigaction action = {};
    action.sa_handler = [](int) { s_wasRaised = true; };
    action.sa_flags = SA_RESETHAND | SA_RESTART;
    for (size_t i = 0; i < std::size(Signals); ++i) {
        sigaction(Signals[i], nullptr, &s_before[i]);
        if (s_before[i].sa_handler != SIG_IGN)
            sigaction(Signals[i], &action, nullptr); // the parent process may have chosen to ignore some
    }
}

TerminationSignals::~TerminationSignals() {
    for (size_t i = 0; i < std::size(Signals); ++i) sigaction(Signals[i], &s_before[i], nullptr);
}

bool TerminationSignals::WasRaised() noexcept { return s_wasRaised; }

}
