#pragma once

#include "base/Bytes.h"

#include <filesystem>
#include <string>

// Files. Every failure throws IOException with the path and the system's error message, or FileNotFoundException if the
// file doesn't exist.

namespace base {

Bytes ReadFile(const std::filesystem::path& path);
/// Returns the UTF-8 text, without a leading byte order mark.
std::string ReadTextFile(const std::filesystem::path& path);
/// Which users may read a new file.
enum class FilePermissions : uint16_t { Everybody = 0666, OwnerOnly = 0600 };

/// Creates or replaces the file atomically: readers see either the old or the complete new content, even after a crash.
void WriteFile(const std::filesystem::path& path, ByteView content,
               FilePermissions readers = FilePermissions::Everybody);

/// An open file, closed by the destructor. Writes are unbuffered.
class File {
public:
    enum class Access {
        Read,
        Replace, // writes from the beginning; the file is created if missing
        Append,  // writes at the end; the file is created if missing
        Update,  // reads and writes; a second Update access throws FileInUseException; the file is created if missing
    };

    File(std::filesystem::path path, Access access, FilePermissions readers = FilePermissions::Everybody);
    File(File&& other) noexcept;
    File& operator=(File&& other) noexcept;
    ~File();

    const std::filesystem::path& Path() const noexcept { return m_path; }
    uint64_t Size() const;
    /// Returns the full content, regardless of the current position.
    Bytes ReadAll() const;
    void Write(ByteView content);
    /// Truncates the file; the next write starts at the beginning.
    void Clear();
    /// Returns when everything is on the disk.
    void FlushToDisk();

private:
    [[noreturn]] void Fail() const;
    std::filesystem::path m_path;
    int m_handle = -1;
};

/// Buffers text and writes it to a file in larger blocks. A new file starts with the UTF-8 byte order mark.
class TextFileWriter {
public:
    TextFileWriter(std::filesystem::path path, File::Access access);
    ~TextFileWriter();

    void Write(std::string_view text);
    void WriteLine(std::string_view text = {});
    void Flush();

private:
    File m_file;
    std::string m_buffer;
};

}
