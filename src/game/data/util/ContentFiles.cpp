/*
 * Finds and reads content files in a list of folders. Both loaders go through Find, so they share
 * its folder order and its exception.
 */
#include "game/data/util/ContentFiles.h"

#include "base/File.h"

namespace ZR_Core {

std::filesystem::path ContentFiles::Find(const std::filesystem::path& path) const {
    for (const std::filesystem::path& folder : m_folders) {
        const std::filesystem::path parent = folder / path.parent_path();
        // directory_iterator throws for a missing directory, which would end the search before
        // later folders are tried.
        if (!exists(parent)) continue;
        for (const auto& entry : std::filesystem::directory_iterator(parent))
            if (entry.path().stem() == path.stem() && entry.is_regular_file()) return entry.path();
    }
    throw base::FileNotFoundException("The content file '" + path.string() + "' is missing.");
}

base::Bytes ContentFiles::LoadBytes(const std::string& path) const { return base::ReadFile(Find(path)); }
std::string ContentFiles::LoadText(const std::string& path) const { return base::ReadTextFile(Find(path)); }

}
