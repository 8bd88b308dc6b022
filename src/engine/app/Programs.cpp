#include "engine/app/Programs.h"

#include "base/Thread.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace engine {

bool StartDetached(const std::string& program, std::vector<std::string> arguments, std::function<void(bool)> onEnd) {
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
    sigset_t signals; // used to reset those that this program blocks or ignores
    sigemptyset(&signals);
    posix_spawnattr_setsigmask(&attributes, &signals);
    sigfillset(&signals);
    posix_spawnattr_setsigdefault(&attributes, &signals);
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    // The program doesn't inherit our streams. If it did, readers of our output would wait until it ends.
    for (const int file : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO})
        posix_spawn_file_actions_addopen(&files, file, "/dev/null", O_RDWR, 0);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1); // don't leak our sockets

    std::vector<char*> argumentPointers{const_cast<char*>(program.c_str())};
    for (std::string& argument : arguments) argumentPointers.push_back(argument.data());
    argumentPointers.push_back(nullptr);
    pid_t process = 0;
    const bool hasStarted =
        posix_spawnp(&process, program.c_str(), &files, &attributes, argumentPointers.data(), environ) == 0;
    posix_spawn_file_actions_destroy(&files);
    posix_spawnattr_destroy(&attributes);
    if (hasStarted) // reap it, or it remains a zombie process
        base::Thread::Start("end of " + program, [process, onEnd] {
            int status = 0;
            waitpid(process, &status, 0);
            if (onEnd) onEnd(WIFEXITED(status) && WEXITSTATUS(status) == 0);
        });
    return hasStarted;
}

}
