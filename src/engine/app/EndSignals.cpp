/*
 * Turns requests to exit into a flag that can be polled: the handler only sets an atomic, and the
 * destructor puts back the signal actions that the constructor saved.
 */
#include "engine/app/EndSignals.h"

#include <atomic>

#include <signal.h>

namespace engine {

namespace {
constexpr int Signals[] = {SIGINT, SIGTERM, SIGHUP};
constinit std::atomic<bool> s_haveCome = false;
constinit struct sigaction s_before[std::size(Signals)] = {};
}

EndSignals::EndSignals() {
    s_haveCome = false;
    struct sigaction action = {};
    action.sa_handler = [](int) { s_haveCome = true; };
    // SA_RESETHAND restores the default action after a signal's first arrival; SA_RESTART lets
    // interrupted system calls resume.
    action.sa_flags = SA_RESETHAND | SA_RESTART;
    for (size_t i = 0; i < std::size(Signals); ++i) {
        sigaction(Signals[i], nullptr, &s_before[i]);
        if (s_before[i].sa_handler != SIG_IGN)
            sigaction(Signals[i], &action, nullptr); // the parent process may have chosen to ignore some
    }
}

EndSignals::~EndSignals() {
    for (size_t i = 0; i < std::size(Signals); ++i) sigaction(Signals[i], &s_before[i], nullptr);
}

bool EndSignals::HaveCome() noexcept { return s_haveCome; }

}
