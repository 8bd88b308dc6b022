/*
 * Gives the constructing thread an alternate signal stack for its lifetime.
 */
#include "base/CrashStack.h"

#include <signal.h>

namespace base {

struct CrashStack::State {
    static constexpr size_t Size = 256 << 10; // only the pages that are used take memory
    const std::unique_ptr<char[]> Memory{new char[Size]};
    stack_t Previous{};
};

CrashStack::CrashStack() : m_state(new State) {
    const stack_t signalStack{.ss_sp = m_state->Memory.get(), .ss_flags = 0, .ss_size = State::Size};
    sigaltstack(&signalStack, &m_state->Previous);
}

// Must run on the same thread; the memory is freed after this, once the kernel no longer refers to
// it.
CrashStack::~CrashStack() { sigaltstack(&m_state->Previous, nullptr); }

}
