#pragma once

#include <filesystem>

namespace engine {

/// Where the program finds its files and keeps new ones. They change only before the application starts.
struct Folders {
    /// Everything that comes with the program.
    static std::filesystem::path Content;
    /// Settings, logs and downloads of this user.
    static std::filesystem::path PersistentData;

    /// Makes it where it is missing. Only the user gets into it, from now on.
    static void MakePersistentData();

    static std::filesystem::path Resources() { return Content / "resources"; }
    /// What the build makes of scripts and tables, in the same folders as what people made. Theirs comes first.
    static std::filesystem::path Generated() { return Content / "generated"; }
    static std::filesystem::path StreamingAssets() { return Generated() / "streaming"; }
};

}
