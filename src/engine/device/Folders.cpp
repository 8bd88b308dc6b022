#include "engine/device/Folders.h"

#include <cstdlib>

#include <pwd.h>
#include <unistd.h>

namespace engine {

namespace {
/// Below the folder in which the program was started, or the nearest one above the program that has it.
std::filesystem::path ContentFolder() {
    std::error_code error;
    const std::filesystem::path name = "content";
    if (exists(name, error)) return name;
    for (auto above = std::filesystem::read_symlink("/proc/self/exe", error); above.has_relative_path();
         above = above.parent_path())
        if (exists(above / name, error)) return above / name;
    return name;
}

std::filesystem::path UserFolder() {
    if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data) return std::filesystem::path(data) / "rimehold";
    const char* home = std::getenv("HOME");
    const passwd* user = home && *home ? nullptr : getpwuid(getuid());
    return std::filesystem::path(user ? user->pw_dir : home ? home : "") / ".local/share/rimehold";
}
}

std::filesystem::path Folders::Content = ContentFolder();
std::filesystem::path Folders::PersistentData = UserFolder();

}
