#pragma once

#include "base/Bytes.h"

#include <filesystem>
#include <string>
#include <vector>

// ZIP archives.

namespace base {

struct PackedFile {
    std::string Name; // "folder/file.json"
    Bytes Content;
};

/// Returns the files of an archive in order. The archive may be untrusted: throws IOException if it is damaged or has
/// too many files, if they exceed `maxSize` bytes in total, or if a file name is unsafe, such as "../file.json".
std::vector<PackedFile> ReadZip(ByteView archive, size_t maxSize = 1 << 28);
/// Returns the files of a folder and its subfolders, as if they came from an archive.
std::vector<PackedFile> ReadFolder(const std::filesystem::path& folder);
Bytes WriteZip(const std::vector<PackedFile>& files);

}
