/*
 * Finds the installed content by searching upward from the program, and the user's folder from the
 * environment. Both paths are set during static initialization, so static initializers in other
 * source files can't rely on them.
 */
#include "engine/device/Folders.h"

#include <cstdlib>

#include <pwd.h>
#include <unistd.h>

namespace engine {

namespace {
/// The nearest content folder in or above the program's folder, regardless of the working directory.
std::filesystem::path ContentFolder() {
    std::error_code error;
    const std::filesystem::path name = "content";
    // For /opt/app this tries /opt/app/content, then /opt/content, and stops at the root. If the
    // link can't be read, the path is empty and the loop is skipped.
    for (auto above = std::filesystem::read_symlink("/proc/self/exe", error); above.has_relative_path();
         above = above.parent_path())
        if (exists(above / name, error)) return above / name;
    return name;
}

std::filesystem::path Variable(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

std::filesystem::path UserFolder() {
    // A relative path is ignored, as if the variable were unset.
    if (const auto data = Variable("XDG_DATA_HOME"); data.is_absolute()) return data / "rimehold";
    auto home = Variable("HOME");
    if (const passwd* user = home.empty() ? getpwuid(getuid()) : nullptr) home = user->pw_dir;
    return home / ".local/share/rimehold";
}
}

std::filesystem::path Folders::Content = ContentFolder();
std::filesystem::path Folders::PersistentData = UserFolder();

void Folders::MakePersistentData() {
    std::error_code error; // reported when something is saved
    std::filesystem::create_directories(PersistentData, error);
    // Replaces the existing mode, so group and others lose any access they had.
    std::filesystem::permissions(PersistentData, std::filesystem::perms::owner_all, error);
}

}
