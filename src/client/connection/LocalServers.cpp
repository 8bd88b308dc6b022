#include "client/connection/LocalServers.h"

#include "async/TaskFunctions.h"
#include "base/HttpClient.h"
#include "base/Text.h"
#include "base/ThreadPool.h"
#include "engine/device/Folders.h"
#include "logging/AotLog.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace std::chrono_literals;
using Aldermoor::Logging::AotLog;
using Duskel::Async::Task;

namespace {

constexpr int StartTime = 20'000; // milliseconds that they have to tell their address
constexpr std::chrono::milliseconds AnswerTime = 2s;

/// What the program writes, and its errors.
struct Started {
    pid_t Process = 0;
    int Output = -1;
};

Started Start() {
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "rimehold-servers";
    const std::string folder = engine::Folders::PersistentData / "servers";
    const std::string content = engine::Folders::Content;
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) throw base::IOException("There are too many open files.");
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, ends[1], STDOUT_FILENO);
    posix_spawn_file_actions_adddup2(&files, ends[1], STDERR_FILENO);
    posix_spawn_file_actions_addclosefrom_np(&files, 3); // our sockets are no business of others
    char* const arguments[] = {const_cast<char*>(program.c_str()), const_cast<char*>(folder.c_str()),
                               const_cast<char*>("--content"), const_cast<char*>(content.c_str()), nullptr};
    Started started{.Output = ends[0]};
    const int error = posix_spawn(&started.Process, program.c_str(), &files, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&files);
    close(ends[1]);
    if (error == 0) return started;
    close(ends[0]);
    throw base::IOException("The program '" + program + "' can't be started.");
}

/// Blocks the thread until it is there. Empty when it takes too long.
std::string ReadLine(int output) {
    std::string text;
    pollfd news{output, POLLIN, 0};
    char letter;
    while (poll(&news, 1, StartTime) > 0 && read(output, &letter, 1) == 1 && letter != '\n') text += letter;
    close(output); // they have a log of their own
    return text;
}

Task<std::string> ReadLineAsync(int output) {
    const Duskel::Async::TaskCompletionSource<std::string> line;
    base::ThreadPool::Post([output, line] { line.SetResult(ReadLine(output)); });
    return line.Task();
}

void End(pid_t process, int signal) {
    kill(process, signal);
    base::ThreadPool::Post([process] { waitpid(process, nullptr, 0); }); // or it stays in the list of processes
}

}

Task<> LocalServers::StartAsync() {
    if (m_process && co_await AnswerAsync()) co_return;
    if (m_process) AotLog::Warning("The servers on this machine don't answer. They start anew.");
    if (m_process) End(std::exchange(m_process, 0), SIGKILL);
    m_url.clear();
    // Those of a game that has just ended may not have ended yet.
    for (int tries = 3;; --tries) {
        const Started started = Start();
        m_process = started.Process;
        std::string line = co_await ReadLineAsync(started.Output);
        if (line.starts_with("http://")) {
            m_url = std::move(line);
            AotLog::Information("The servers on this machine listen at {Url}.", m_url);
            co_return;
        }
        End(std::exchange(m_process, 0), SIGKILL);
        if (tries == 0 || line.find("use") == line.npos)
            throw base::Exception(line.empty() ? "The servers don't start." : line);
        co_await Duskel::Async::Delay(300ms);
    }
}

/// They may have been killed, or hang.
Task<bool> LocalServers::AnswerAsync() const {
    auto question = base::HttpRequest::Get(m_url);
    question.Timeout = AnswerTime;
    const auto answer = co_await base::HttpClient::SendAsync(std::move(question));
    co_return answer.Code > 0;
}

void LocalServers::Stop() {
    if (m_process) End(std::exchange(m_process, 0), SIGTERM);
    m_url.clear();
}
