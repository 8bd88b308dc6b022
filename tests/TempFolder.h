#pragma once

#include <filesystem>
#include <stdexcept>
#include <string>

#include <stdlib.h>

/// A new folder that is deleted with this object.
struct TempFolder {
    TempFolder() : Path((std::filesystem::temp_directory_path() / "rimehold-XXXXXX").string()) {
        if (!mkdtemp(Path.data())) throw std::runtime_error("Can't make a folder for the test.");
    }
    ~TempFolder() {
        std::error_code error; // a process that is still ending may delete files at the same time
        do std::filesystem::remove_all(Path, error);
        while (error == std::errc::no_such_file_or_directory);
    }
    std::string operator/(const std::string& name) const { return Path + "/" + name; }

    std::string Path;
};
