#pragma once

#include <filesystem>

namespace engine {

/// The folders where the program finds and stores its files. Only change them before the application starts.
struct Folders {
    /// Everything that is installed with the program.
    static std::filesystem::path Content;
    /// The user's settings, logs and downloads.
    static std::filesystem::path PersistentData;

    /// Creates the folder if necessary, and makes it accessible only to the user.
    static void MakePersistentData();

    static std::filesystem::path Resources() { return Content / "resources"; }
    /// Files that the build generates from scripts and tables, in the same folder structure as the hand-made ones.
    /// Hand-made files take precedence.
    static std::filesystem::path Generated() { return Content / "generated"; }
    static std::filesystem::path StreamingAssets() { return Generated() / "streaming"; }
};

}
