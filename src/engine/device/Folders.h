#pragma once

#include <filesystem>

namespace engine {

/// Where the program finds its files and keeps new ones. They change only before the application starts.
struct Folders {
    /// Everything that comes with the program.
    static std::filesystem::path Content;
    /// Settings, logs and downloads of this user.
    static std::filesystem::path PersistentData;

    static std::filesystem::path Resources() { return Content / "resources"; }
    static std::filesystem::path StreamingAssets() { return Content / "streaming"; }
};

}
