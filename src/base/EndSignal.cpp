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

const int ParentEndSignal = SIGUSR1;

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

/// Ctrl+C reaches all programs in the terminal, so for a program with a parent it only means that the parent ends.
static bool RequestsExit(int signalFile, bool hasParent) {
    signalfd_siginfo signal{};
    if (read(signalFile, &signal, sizeof signal) != sizeof signal) return false;
    return signal.ssi_signo == SIGTERM || (signal.ssi_signo == SIGINT && !hasParent);
}

EndSignals WatchForTermination() {
    signal(SIGPIPE, SIG_IGN); // writing to a closed connection is reported as an ordinary error
    sigset_t signals;
    sigemptyset(&signals);
    for (const int signal : {SIGTERM, SIGINT, ParentEndSignal}) sigaddset(&signals, signal);
    if (!IgnoresHangup()) sigaddset(&signals, SIGHUP);
    // Blocks the signals in this thread and in all that are started later. The "End" thread reads them from a file.
    sigprocmask(SIG_BLOCK, &signals, nullptr);

    const int signalFile = signalfd(-1, &signals, SFD_CLOEXEC);
    const int parentProcess = OpenParentProcess(); // becomes readable when the parent exits
    CancellationSource parentEnd, exit;
    EndSignals end{parentEnd.Token(), exit.Token()};
    Thread::Start("End",
                  [signalFile, parentProcess, parentEnd = std::move(parentEnd), exit = std::move(exit)]() mutable {
                      pollfd files[] = {{signalFile, POLLIN, 0}, {parentProcess, POLLIN, 0}};
                      for (bool isExitRequested = false; !isExitRequested;) {
                          if (poll(files, std::size(files), -1) <= 0) continue;
                          isExitRequested = files[0].revents != 0 && RequestsExit(signalFile, parentProcess >= 0);
                          if (isExitRequested) exit.Cancel();
                          if (files[1].revents != 0) files[1].fd = -1; // it would stay readable
                          parentEnd.Cancel();
                      }
                  });
    return end;
}

void ReportToParent(const std::string& address) {
    std::puts(address.c_str());
    if (std::fflush(stdout) != 0 && errno == EPIPE) throw IOException("The program that started this one has ended.");
}

void ReportProgressToParent(std::string_view step) { ReportToParent(std::string(ProgressMark).append(step)); }

}
