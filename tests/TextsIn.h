#pragma once

#include "base/File.h"

#include <filesystem>

/// The texts of all files in a folder but those that are being written right now. None when there is no such folder.
inline std::vector<std::string> TextsIn(const std::filesystem::path& folder) {
    std::vector<std::string> texts;
    std::error_code notYet;
    for (const auto& file : std::filesystem::directory_iterator(folder, notYet)) {
        if (file.path().extension() == ".new" || !file.is_regular_file(notYet)) continue;
        try {
            texts.push_back(base::ReadTextFile(file));
        } catch (const base::FileNotFoundException&) { // it has got another name since, or is gone
        }
    }
    return texts;
}
