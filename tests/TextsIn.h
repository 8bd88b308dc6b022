#pragma once

#include "base/File.h"

#include <filesystem>

/// Returns the texts of all files in a folder, except those that are still being written. Returns an empty list if
/// there is no such folder.
inline std::vector<std::string> ReadTextsIn(const std::filesystem::path& folder) {
    std::vector<std::string> texts;
    std::error_code ignored;
    for (const auto& file : std::filesystem::directory_iterator(folder, ignored)) {
        if (file.path().extension() == ".new" || !file.is_regular_file(ignored)) continue;
        try {
            texts.push_back(base::ReadTextFile(file));
        } catch (const base::FileNotFoundException&) { // renamed or deleted in the meantime
        }
    }
    return texts;
}
