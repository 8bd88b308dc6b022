#pragma once

#include <algorithm>
#include <stdexcept>

#include <fcntl.h>
#include <signal.h>
#include <sys/ptrace.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

/// True if other processes can see the effects of a system call: on the disk, or at the other end of a connection.
inline bool HasVisibleEffect(const __ptrace_syscall_info& call) {
    constexpr long Changes[] = {SYS_write,   SYS_pwrite64,       SYS_writev,    SYS_pwritev,   SYS_sendto,
                                SYS_sendmsg, SYS_fsync,          SYS_fdatasync, SYS_ftruncate, SYS_truncate,
                                SYS_rename,  SYS_renameat,       SYS_renameat2, SYS_unlink,    SYS_unlinkat,
                                SYS_link,    SYS_mkdir,          SYS_mkdirat,   SYS_rmdir,     SYS_fallocate,
                                SYS_symlink, SYS_copy_file_range};
    const auto number = static_cast<long>(call.entry.nr);
    if (number == SYS_openat) return (call.entry.args[2] & (O_CREAT | O_TRUNC)) != 0;
    return std::ranges::find(Changes, number) != std::end(Changes);
}

/// Runs `work` in a child process. A step is a system call with visible effects. Before each step, the process is
/// stopped, and `inspect` is called with its ID. If `inspect` returns false, the process is killed. Returns false if
/// the work finished first.
template <class F, class Inspect> bool RunTraced(F work, Inspect inspect) {
    const pid_t child = fork();
    if (child == 0) {
        ptrace(PTRACE_TRACEME, 0, nullptr, nullptr);
        raise(SIGSTOP);
        [&]() noexcept { work(); }(); // an exception must not continue the tests in this process
        _exit(0);
    }
    int status = 0;
    const auto waitForStop = [&] { return waitpid(child, &status, 0) == child && WIFSTOPPED(status); };
    if (!waitForStop()) throw std::runtime_error("The child process doesn't start.");
    ptrace(PTRACE_SETOPTIONS, child, nullptr, PTRACE_O_TRACESYSGOOD);
    for (long signal = 0;;) {
        ptrace(PTRACE_SYSCALL, child, nullptr, signal);
        if (!waitForStop()) {
            if (!WIFEXITED(status) || WEXITSTATUS(status) != 0) throw std::runtime_error("The work has crashed.");
            return false;
        }
        const bool isCall = WSTOPSIG(status) == (SIGTRAP | 0x80);
        signal = isCall ? 0 : WSTOPSIG(status);
        __ptrace_syscall_info call{};
        if (isCall) ptrace(PTRACE_GET_SYSCALL_INFO, child, sizeof call, &call);
        if (call.op == PTRACE_SYSCALL_INFO_ENTRY && HasVisibleEffect(call) && !inspect(child)) break;
    }
    kill(child, SIGKILL);
    waitpid(child, &status, 0);
    return true;
}

/// Runs `work` in a child process and kills it before step number `step`. Only system calls change the disk, so killing
/// the process before each of them covers every state that a kill can leave behind. Returns false if the work finished
/// first.
template <class F> bool RunAndKillAtStep(int step, F work) {
    return RunTraced(work, [&](pid_t) { return step-- != 0; });
}

/// Runs `work` in a child process in which no file can grow from step number `step` on. Returns false if the work
/// finished first.
template <class F> bool RunWithFullDisk(int step, F work) {
    signal(SIGXFSZ, SIG_IGN); // otherwise, a failed write would also kill the process
    RunTraced(work, [&](pid_t process) {
        constexpr rlimit Nothing{0, 0};
        if (step-- == 0) prlimit(process, RLIMIT_FSIZE, &Nothing, nullptr);
        return true;
    });
    return step < 0;
}

/// Covers every step in a single run, for work that takes long: calls `inspect` wherever the process could be killed.
/// `inspect` may copy the files of the work.
template <class F, class Inspect> void InspectEachStep(F work, Inspect inspect) {
    RunTraced(work, [&](pid_t) { return inspect(), true; });
}
