#include "engine/device/Folders.h"

#include <cstdlib>

namespace engine {

namespace {
std::filesystem::path UserFolder() {
    if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data) return std::filesystem::path(data) / "rimehold";
    const char* home = std::getenv("HOME");
    return std::filesystem::path(home ? home : ".") / ".local/share/rimehold";
}
}

std::filesystem::path Folders::Content = "content";
std::filesystem::path Folders::PersistentData = UserFolder();

}
