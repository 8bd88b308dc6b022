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

/// Programs that start this one read its output. A shell doesn't, and this one goes on without it.
static int OpenStarter() {
    struct stat output {};
    const bool isRead = fstat(STDOUT_FILENO, &output) == 0 && S_ISFIFO(output.st_mode);
    return isRead ? static_cast<int>(syscall(SYS_pidfd_open, getppid(), 0)) : -1;
}

/// `nohup` has asked to go on after the terminal is closed.
static bool IgnoresHangup() {
    struct sigaction action {};
    return sigaction(SIGHUP, nullptr, &action) == 0 && action.sa_handler == SIG_IGN;
}

CancellationToken WatchForTheEnd() {
    signal(SIGPIPE, SIG_IGN); // a client that has gone is an error like others
    sigset_t signals;
    sigemptyset(&signals);
    for (const int signal : {SIGTERM, SIGINT}) sigaddset(&signals, signal);
    if (!IgnoresHangup()) sigaddset(&signals, SIGHUP);
    sigprocmask(SIG_BLOCK, &signals, nullptr); // in all threads to come: they are read instead

    const int asked = signalfd(-1, &signals, SFD_CLOEXEC);
    const int starter = OpenStarter(); // readable when it has ended
    CancellationSource end;
    CancellationToken token = end.Token();
    Thread::Start("End", [asked, starter, end = std::move(end)]() mutable {
        pollfd news[] = {{asked, POLLIN, 0}, {starter, POLLIN, 0}};
        while (poll(news, std::size(news), -1) <= 0) {
        }
        end.Cancel();
    });
    return token;
}

void TellStarter(const std::string& place) {
    std::puts(place.c_str());
    if (std::fflush(stdout) != 0 && errno == EPIPE) throw IOException("Who has started this program has gone.");
}

void TellStarterProgress(std::string_view work) { TellStarter(std::string(ProgressMark).append(work)); }

}
