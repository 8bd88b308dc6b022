#pragma once

#include <csignal>
#include <memory>

namespace base {

/// Where a thread handles its crash, since its own stack may have run over.
class CrashStack {
public:
    CrashStack() {
        const stack_t own{.ss_sp = m_place.get(), .ss_flags = 0, .ss_size = Size};
        sigaltstack(&own, &m_before);
    }
    CrashStack(const CrashStack&) = delete;
    ~CrashStack() { sigaltstack(&m_before, nullptr); }

private:
    static constexpr size_t Size = 256 << 10; // the system gives what is used
    const std::unique_ptr<char[]> m_place{new char[Size]};
    stack_t m_before{};
};

}
