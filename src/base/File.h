#pragma once

#include "base/Bytes.h"

#include <filesystem>
#include <string>

// Files. Every failure throws IOException with the path and the system's reason, FileNotFoundException when the file
// isn't there.

namespace base {

Bytes ReadFile(const std::filesystem::path& path);
/// UTF-8 text without the byte-order mark that may stand before it.
std::string ReadTextFile(const std::filesystem::path& path);
/// Whom the system lets read a new file.
enum class Readers : uint16_t { Everybody = 0666, OwnerOnly = 0600 };

/// Creates or replaces the file. Whoever reads it meanwhile, or after a crash, finds the old content or the new whole.
void WriteFile(const std::filesystem::path& path, ByteView content, Readers readers = Readers::Everybody);

/// An open file, closed at the end of the object. Writes go to the system at once.
class File {
public:
    enum class Access {
        Read,
        Replace, // written from the beginning; created when missing
        Append,  // written at the end, while others may read; created when missing
        Update,  // read and written by nobody else who asks for Update; created when missing
    };

    File(std::filesystem::path path, Access access, Readers readers = Readers::Everybody);
    File(File&& other) noexcept;
    File& operator=(File&& other) noexcept;
    ~File();

    const std::filesystem::path& Path() const noexcept { return m_path; }
    uint64_t Size() const;
    /// The whole content, wherever the file was read or written before.
    Bytes ReadAll() const;
    void Write(ByteView content);
    /// Cuts the file to nothing; the next write starts at the beginning.
    void Clear();
    /// Returns when the disk has everything.
    void FlushToDisk();

private:
    [[noreturn]] void Fail() const;
    std::filesystem::path m_path;
    int m_handle = -1;
};

/// Collects text and writes it to a file in larger pieces. A new file begins with the UTF-8 byte-order mark.
class TextFileWriter {
public:
    TextFileWriter(std::filesystem::path path, File::Access access);
    ~TextFileWriter();

    void Write(std::string_view text);
    void WriteLine(std::string_view text = {});
    void Flush();

private:
    File m_file;
    std::string m_waiting;
};

}
