#include "engine/web/Links.h"

#include "base/Text.h"
#include "base/ThreadPool.h"

#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace engine {

namespace {
/// Mail programs know fields that would send files of the player.
bool AsksOnlyForText(std::string_view mailLink) {
    constexpr std::string_view Texts[] = {"to", "cc", "bcc", "subject", "body"};
    const size_t question = mailLink.find('?');
    if (question == mailLink.npos) return true;
    return std::ranges::all_of(base::Split(mailLink.substr(question + 1), "&"), [&](std::string_view field) {
        return std::ranges::count(Texts, base::ToLower(field.substr(0, field.find('=')))) > 0;
    });
}

bool IsOpenable(const std::string& link) {
    const std::string scheme = base::ToLower(link.substr(0, link.find(':') + 1));
    const bool isOneWord = std::ranges::all_of(link, [](char c) { return uint8_t(c) > ' ' && c != '\x7F'; });
    return isOneWord && (scheme == "http:" || scheme == "https:" || (scheme == "mailto:" && AsksOnlyForText(link)));
}

/// Starts a program that goes on without this one, whatever signals this one keeps from itself.
pid_t Start(const char* program, const char* argument) {
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
    sigset_t signals;
    sigemptyset(&signals);
    posix_spawnattr_setsigmask(&attributes, &signals);
    sigfillset(&signals);
    posix_spawnattr_setsigdefault(&attributes, &signals);
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addclosefrom_np(&files, 3); // our sockets are no business of others
    char* const arguments[] = {const_cast<char*>(program), const_cast<char*>(argument), nullptr};
    pid_t process = 0;
    const bool hasStarted = posix_spawnp(&process, program, &files, &attributes, arguments, environ) == 0;
    posix_spawn_file_actions_destroy(&files);
    posix_spawnattr_destroy(&attributes);
    return hasStarted ? process : 0;
}
}

bool OpenLink(const std::string& link) {
    const pid_t opener = IsOpenable(link) ? Start("xdg-open", link.c_str()) : 0;
    if (opener)
        base::ThreadPool::Post([opener] { waitpid(opener, nullptr, 0); }); // or it stays in the list of processes
    return opener != 0;
}

}
