#include "base/EndSignal.h"

#include "base/Errors.h"
#include "base/Thread.h"

#include <poll.h>
#include <signal.h>
#include <sys/signalfd.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace base {

/// Returns the parent process if it reads our output, or else -1. Programs that start this one as a ChildProcess read
/// it. A shell doesn't, so this program keeps running after the shell exits.
static int OpenParentProcess() {
    struct stat output {};
    const bool isRead = fstat(STDOUT_FILENO, &output) == 0 && S_ISFIFO(output.st_mode);
    return isRead ? static_cast<int>(syscall(SYS_pidfd_open, getppid(), 0)) : -1;
}

/// True if `nohup` is used, which keeps the program running after the terminal is closed.
static bool IgnoresHangup() {
    struct sigaction action {};
    return sigaction(SIGHUP, nullptr, &action) == 0 && action.sa_handler == SIG_IGN;
}

CancellationToken WatchForTermination() {
    signal(SIGPIPE, SIG_IGN); // writing to a closed connection is reported as an ordinary error
    sigset_t signals;
    sigemptyset(&signals);
    for (const int signal : {SIGTERM, SIGINT}) sigaddset(&signals, signal);
    if (!IgnoresHangup()) sigaddset(&signals, SIGHUP);
    // Blocks the signals in this thread and in all that are started later. The "End" thread reads them from a file.
    sigprocmask(SIG_BLOCK, &signals, nullptr);

    const int signalFile = signalfd(-1, &signals, SFD_CLOEXEC);
    const int parentProcess = OpenParentProcess(); // becomes readable when the parent exits
    CancellationSource end;
    CancellationToken token = end.Token();
    Thread::Start("End", [signalFile, parentProcess, end = std::move(end)]() mutable {
        pollfd files[] = {{signalFile, POLLIN, 0}, {parentProcess, POLLIN, 0}};
        while (poll(files, std::size(files), -1) <= 0) {
        }
        end.Cancel();
    });
    return token;
}

void ReportToParent(const std::string& address) {
    std::puts(address.c_str());
    if (std::fflush(stdout) != 0 && errno == EPIPE) throw IOException("The program that started this one has ended.");
}

void ReportProgressToParent(std::string_view step) { ReportToParent(std::string(ProgressMark).append(step)); }

}
