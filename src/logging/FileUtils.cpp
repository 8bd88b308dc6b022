/*
 * Builds paths for log files, creates their folders and finds existing files. CreateLogfilePath
 * and CreateFilePath both go through CreateFolder, while GeneratePath and GetFiles expect a folder
 * that the caller provides. Errors that std::filesystem throws inside ConvertFileErrors reach
 * callers as IOException, with the path and the system's message.
 */
#include "logging/FileUtils.h"

#include "base/Errors.h"
#include "base/Format.h"
#include "base/Text.h"

#include <fnmatch.h>

namespace BX::Core::Utils {

namespace files = std::filesystem;

namespace {
/// Converts exceptions of std::filesystem to IOException.
template <class F> auto ConvertFileErrors(F action) {
    try {
        return action();
    } catch (const files::filesystem_error& error) {
        throw base::IOException("'" + error.path1().string() + "': " + error.code().message());
    }
}
}

std::string FileUtils::CreateFolder(const std::string& root, const std::string& folder) {
    // The operator drops the root if the folder is an absolute path, so pass a relative one.
    const files::path path = files::path(root) / folder;
    // Succeeds without a change if the folder exists already.
    ConvertFileErrors([&] { return files::create_directories(path); });
    return path;
}

std::string FileUtils::CreateLogfilePath(const std::string& root, const std::string& fileName) {
    return CreateFilePath(root, fileName, ".txt");
}

std::string FileUtils::CreateFilePath(const std::string& root, const std::string& fileName,
                                      const std::string& extension) {
    // ".log" is an old folder name, which stays as it is.
    return files::path(CreateFolder(root, extension == ".txt" ? "Logs" : ".log")) / (fileName + extension);
}

std::string FileUtils::GeneratePathWithPostfix(const std::string& folder, const std::string& name,
                                               const std::string& extension, int32_t postfix) {
    // The extension is appended as text and must include its dot. A name that contains dots, such
    // as "run.1", stays whole.
    return files::path(folder) / (name + (postfix ? "_" + base::ToText(postfix) : "") + extension);
}

std::string FileUtils::GeneratePath(const std::string& folder, const std::string& name, const std::string& extension,
                                    int32_t maxAttempts) {
    // With maxAttempts 2, this tests "name.txt" and "name_1.txt", then throws with "counter=3".
    // The file isn't created here, so a second call returns the same path until the caller creates
    // it.
    for (int32_t attempt = 0;; ++attempt) {
        std::string path = GeneratePathWithPostfix(folder, name, extension, attempt);
        if (attempt == maxAttempts)
            throw base::IOException( // an old text, which stays as it is
                base::Format("counter={0}; and last fileName exist in '{1}'", maxAttempts + 1, path));
        if (!ConvertFileErrors([&] { return files::is_regular_file(path); })) return path;
    }
}

BXList<std::string> FileUtils::GetFiles(const std::string& folder, const std::string& searchPattern) {
    // Makes "\" and "[" ordinary characters for fnmatch: "a[1]*" becomes "a\[1]*". Backslashes
    // must be replaced first, or those added before "[" would be doubled and "[" would be special
    // again.
    const std::string pattern = base::Replace(base::Replace(searchPattern, "\\", "\\\\"), "[", "\\[");
    return ConvertFileErrors([&] {
        BXList<std::string> paths;
        // The directory is listed in no particular order, so callers that need one must sort the
        // paths.
        for (const auto& entry : files::directory_iterator(folder))
            if (entry.is_regular_file() && fnmatch(pattern.c_str(), entry.path().filename().c_str(), 0) == 0)
                paths.Add(entry.path());
        return paths;
    });
}

}
