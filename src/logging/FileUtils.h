#pragma once

#include "core/collections/BXList.h"

#include <string>

namespace BX::Core::Utils {

/// Functions for the folders and names of log files.
struct FileUtils {
    /// Creates the folder and its parents if they are missing. Returns its path.
    static std::string CreateFolder(const std::string& root, const std::string& folder);
    /// Returns "root/Logs/fileName.txt". Creates the folder if it is missing, but not the file.
    static std::string CreateLogfilePath(const std::string& root, const std::string& fileName);
    /// Like CreateLogfilePath, but for any extension. If it isn't ".txt", the folder is named ".log" instead of "Logs".
    static std::string CreateFilePath(const std::string& root, const std::string& fileName,
                                      const std::string& extension);
    /// Returns "folder/name.txt" for 0 and "folder/name_3.txt" for 3.
    static std::string GeneratePathWithPostfix(const std::string& folder, const std::string& name,
                                               const std::string& extension, int32_t postfix);
    /// Returns the path with the lowest postfix for which no file exists. Throws IOException after `maxAttempts`.
    static std::string GeneratePath(const std::string& folder, const std::string& name, const std::string& extension,
                                    int32_t maxAttempts);
    /// Returns the files directly in the folder whose names match the pattern, which may contain "*" and "?".
    static BXList<std::string> GetFiles(const std::string& folder, const std::string& searchPattern);
};

}
