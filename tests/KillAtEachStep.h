#pragma once

#include <stdexcept>

#include <signal.h>
#include <sys/ptrace.h>
#include <sys/wait.h>
#include <unistd.h>

/// Runs `work` in a process of its own, which is killed before its system call number `step`. What lies on the disk
/// changes with system calls alone, so killing at each step in turn shows everything that a kill can leave behind.
/// False when the work was done before.
template <class F> bool RunKilledAtStep(int step, F work) {
    const pid_t child = fork();
    if (child == 0) {
        ptrace(PTRACE_TRACEME, 0, nullptr, nullptr);
        raise(SIGSTOP);
        work();
        _exit(0);
    }
    int status = 0;
    const auto stops = [&] { return waitpid(child, &status, 0) == child && WIFSTOPPED(status); };
    if (!stops()) throw std::runtime_error("The child process doesn't start.");
    for (int i = 0; i <= 2 * step; ++i) { // it stops before and after each call
        ptrace(PTRACE_SYSCALL, child, nullptr, nullptr);
        if (!stops()) return false;
    }
    kill(child, SIGKILL);
    waitpid(child, &status, 0);
    return true;
}
