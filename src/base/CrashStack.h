#pragma once

#include <csignal>
#include <memory>

namespace base {

/// The alternate stack on which a thread handles its crash, since its own stack may have overflowed.
class CrashStack {
public:
    CrashStack();
    CrashStack(const CrashStack&) = delete;
    ~CrashStack();

private:
    struct State;
    const std::unique_ptr<State> m_state;
};

}
