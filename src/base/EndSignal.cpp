#include "base/EndSignal.h"

#include "base/Errors.h"
#include "base/Thread.h"

#include <poll.h>
#include <signal.h>
#include <sys/signalfd.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace base {

CancellationToken WatchForTheEnd() {
    signal(SIGPIPE, SIG_IGN); // a client that has gone is an error like others
    sigset_t signals;
    sigemptyset(&signals);
    for (const int signal : {SIGTERM, SIGINT, SIGHUP}) sigaddset(&signals, signal);
    sigprocmask(SIG_BLOCK, &signals, nullptr); // in all threads to come: they are read instead

    const int asked = signalfd(-1, &signals, SFD_CLOEXEC);
    const int parent = static_cast<int>(syscall(SYS_pidfd_open, getppid(), 0)); // readable when it has ended
    CancellationSource end;
    CancellationToken token = end.Token();
    Thread::Start("End", [asked, parent, end = std::move(end)]() mutable {
        pollfd news[] = {{asked, POLLIN, 0}, {parent, POLLIN, 0}};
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
