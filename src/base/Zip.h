#pragma once

#include "base/Bytes.h"

#include <filesystem>
#include <string>
#include <vector>

// Archives in the ZIP form.

namespace base {

struct PackedFile {
    std::string Name; // "folder/file.json"
    Bytes Content;
};

/// The files of an archive, in its order. Its bytes may come from anybody. Throws IOException when they are no whole
/// archive, when the files would take more than `maxSize` bytes together, and when a name leads out of the folder that
/// the archive is unpacked to.
std::vector<PackedFile> ReadZip(ByteView archive, size_t maxSize = 1 << 28);
/// The files of a folder and the folders in it, as an archive of them would have them.
std::vector<PackedFile> ReadFolder(const std::filesystem::path& folder);
Bytes WriteZip(const std::vector<PackedFile>& files);

}
