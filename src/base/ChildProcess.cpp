/*
 * Starts a program from the folder of this executable and reads its first line of output through a
 * pipe that carries both output and error output. The constructor spawns the process,
 * ReadLineAsync hands the reading end to a pool thread, and End sends a signal and leaves the
 * reaping to another pool task. The members m_id and m_output give up their value when a task
 * takes over the process or the pipe, so nothing is reaped or closed twice.
 */
#include "base/ChildProcess.h"

#include "async/TaskCompletionSource.h"
#include "base/EndSignal.h"
#include "base/Errors.h"
#include "base/ThreadPool.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace base {

ChildProcess::ChildProcess(const std::string& name, std::vector<std::string> arguments) {
    std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / name;
    int pipeEnds[2];
    // O_CLOEXEC keeps both ends out of other programs started at the same time; the copies made by
    // dup2 don't inherit the flag.
    if (pipe2(pipeEnds, O_CLOEXEC) != 0) throw IOException("A pipe can't be created: too many open files.");
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, pipeEnds[1], STDOUT_FILENO);
    posix_spawn_file_actions_adddup2(&files, pipeEnds[1], STDERR_FILENO);
    posix_spawn_file_actions_addclosefrom_np(&files, 3); // don't leak our sockets to the child
    std::vector<char*> argv{program.data()};
    for (std::string& argument : arguments) argv.push_back(argument.data());
    argv.push_back(nullptr);
    const int error = posix_spawn(&m_id, program.c_str(), &files, nullptr, argv.data(), environ);
    posix_spawn_file_actions_destroy(&files);
    // While this process held the writing end, reading would never report the end of the output.
    close(pipeEnds[1]);
    m_output = pipeEnds[0];
    if (error == 0) return;
    close(m_output);
    throw IOException("The program '" + program + "' can't be started.");
}

ChildProcess::~ChildProcess() {
    End(SIGKILL);
    if (m_output >= 0) close(m_output);
}

/// Blocks the thread until the line is complete, the output ends, or no data arrives in time.
static std::string ReadLine(int output, std::chrono::milliseconds timeout) {
    std::string text;
    // The timeout applies to each wait for a byte, not to the whole line.
    pollfd file{output, POLLIN, 0};
    char letter;
    while (poll(&file, 1, int(timeout.count())) > 0 && read(output, &letter, 1) == 1 && letter != '\n') text += letter;
    return text;
}

Duskel::Async::Task<std::string> ChildProcess::ReadLineAsync(std::chrono::milliseconds timeout,
                                                             std::function<void(std::string)> onProgress) {
    const Duskel::Async::TaskCompletionSource<std::string> line;
    ThreadPool::Post([output = std::exchange(m_output, -1), timeout, onProgress = std::move(onProgress), line] {
        std::string text = ReadLine(output, timeout);
        for (; text.starts_with(ProgressMark); text = ReadLine(output, timeout))
            if (onProgress) onProgress(text.substr(ProgressMark.size()));
        close(output); // otherwise the child would block once the pipe is full
        line.SetResult(std::move(text));
    });
    return line.Task();
}

bool ChildProcess::HasEnded() {
    // The result is 0 while the process runs. After it has been reaped, its ID may be reused, so
    // it must be forgotten.
    if (m_id && waitpid(m_id, nullptr, WNOHANG) != 0) m_id = 0;
    return m_id == 0;
}

void ChildProcess::End(int signal) {
    if (HasEnded()) return;
    // The process hasn't been reaped yet, so its ID can't belong to another one.
    kill(m_id, signal);
    ThreadPool::Post([process = std::exchange(m_id, 0)] { // reap it, or it remains a zombie process
        waitpid(process, nullptr, 0);
    });
}

}
