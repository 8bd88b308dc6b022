#pragma once

#include "core/collections/BXList.h"

#include <string>

namespace BX::Core::Utils {

/// Folders and names of log files.
struct FileUtils {
    /// The folder's path. It is created, with its parents, when missing.
    static std::string CreateFolder(const std::string& root, const std::string& folder);
    static std::string CreateLogfilePath(const std::string& root, const std::string& fileName);
    /// In the folder "Logs" for ".txt", in ".log" for everything else.
    static std::string CreateFilePath(const std::string& root, const std::string& fileName,
                                      const std::string& extension);
    /// "folder/name.txt" for 0, "folder/name_3.txt" for 3.
    static std::string GeneratePathWithPostfix(const std::string& folder, const std::string& name,
                                               const std::string& extension, int32_t postfix);
    /// The first of these paths at which no file exists. Throws IOException after `maxAttempts`.
    static std::string GeneratePath(const std::string& folder, const std::string& name, const std::string& extension,
                                    int32_t maxAttempts);
    /// The files directly in the folder whose names match the pattern, in which "*" and "?" stand for other characters.
    static BXList<std::string> GetFiles(const std::string& folder, const std::string& searchPattern);
};

}
