/*
 * Wraps POSIX file handles and builds reading of whole files, atomic replacement and buffered text
 * output on them. A system call may transfer less than requested or be interrupted by a signal, so
 * ReadAll and Write repeat it until everything is done. Failed calls end in Fail, which reads
 * errno and so must run before anything else can change it. TextFileWriter collects text and
 * passes it to its File in blocks.
 */
#include "base/File.h"

#include "base/Errors.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace base {

namespace {
constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";
constexpr size_t TextBufferSize = 0x20000;

// Update doesn't truncate, because the file is opened before its lock is requested. Truncating
// here would destroy the content while another holder of the lock is using it.
constexpr int OpenFlags(File::Access access) {
    switch (access) {
    case File::Access::Read: return O_RDONLY;
    case File::Access::Replace: return O_WRONLY | O_CREAT | O_TRUNC;
    case File::Access::Append: return O_WRONLY | O_CREAT | O_APPEND;
    case File::Access::Update: return O_RDWR | O_CREAT;
    }
    return O_RDONLY;
}
}

Bytes ReadFile(const std::filesystem::path& path) { return File(path, File::Access::Read).ReadAll(); }

std::string ReadTextFile(const std::filesystem::path& path) {
    const Bytes content = ReadFile(path);
    std::string_view text = AsText(content);
    if (text.starts_with(ByteOrderMark)) text.remove_prefix(ByteOrderMark.size());
    return std::string(text);
}

void WriteFile(const std::filesystem::path& path, ByteView content, FilePermissions readers) {
    // Another thread, or another instance of the program, may write the same file. Each uses its own temporary file.
    const std::filesystem::path next = path.string() + "." + std::to_string(gettid()) + ".new";
    std::error_code error;
    try {
        File file(next, File::Access::Replace, readers);
        file.Write(content);
        // The content must reach the disk before the rename. Otherwise, a crash could leave the
        // final name on an incomplete file.
        file.FlushToDisk();
        // The temporary file is in the same directory, so the rename stays within one file system
        // and replaces the old file in a single step.
        std::filesystem::rename(next, path, error);
        if (error) throw IOException("'" + path.string() + "': " + error.message());
    } catch (const IOException&) {
        // The File was already closed when the exception left the try block. Overwriting `error`
        // is harmless, since its message is already part of the exception.
        std::filesystem::remove(next, error);
        throw;
    }
}

File::File(std::filesystem::path path, Access access, FilePermissions readers) : m_path(std::move(path)) {
    // O_CLOEXEC keeps programs started by this process from inheriting the handle, which would
    // also keep the lock alive. The permissions matter only if the file is created.
    m_handle = open(m_path.c_str(), OpenFlags(access) | O_CLOEXEC, mode_t(readers));
    if (m_handle < 0) Fail();
    // The lock belongs to this opening of the file, so a second Update access fails even within
    // the same process. LOCK_NB returns at once instead of waiting. Closing the handle releases
    // the lock.
    if (access != Access::Update || flock(m_handle, LOCK_EX | LOCK_NB) == 0) return;
    // The destructor doesn't run if the constructor throws, so the handle must be closed here.
    close(m_handle);
    throw FileInUseException("'" + m_path.string() + "' is in use.");
}

File::File(File&& other) noexcept : m_path(std::move(other.m_path)), m_handle(std::exchange(other.m_handle, -1)) {}

// After the swap, `other` owns the previous file of this object and closes it in its destructor.
File& File::operator=(File&& other) noexcept {
    std::swap(m_path, other.m_path);
    std::swap(m_handle, other.m_handle);
    return *this;
}

File::~File() {
    if (m_handle >= 0) close(m_handle);
}

uint64_t File::Size() const {
    struct stat status {};
    if (fstat(m_handle, &status) != 0) Fail();
    return status.st_size;
}

Bytes File::ReadAll() const {
    Bytes content(Size());
    for (size_t done = 0; done < content.size();) {
        // pread takes the offset as an argument and leaves the position of the file unchanged, so
        // reading doesn't disturb later writes.
        const ssize_t count = pread(m_handle, content.data() + done, content.size() - done, done);
        if (count < 0 && errno != EINTR) Fail();
        if (count == 0) content.resize(done); // the file was truncated after its size was read
        if (count > 0) done += count;
    }
    return content;
}

void File::Write(ByteView content) {
    while (!content.empty()) {
        const ssize_t count = write(m_handle, content.data(), content.size());
        if (count < 0 && errno != EINTR) Fail();
        if (count > 0) content = content.subspan(count);
    }
}

void File::Clear() {
    // Truncating doesn't move the position. Without lseek, the next write could start behind the
    // new end and leave a gap of zeros.
    if (ftruncate(m_handle, 0) != 0 || lseek(m_handle, 0, SEEK_SET) != 0) Fail();
}

void File::FlushToDisk() {
    if (fsync(m_handle) != 0) Fail();
}

void File::Fail() const {
    // Saves errno first, since building the message may change it.
    const std::error_code error(errno, std::generic_category());
    const std::string message = "'" + m_path.string() + "': " + error.message();
    if (error == std::errc::no_such_file_or_directory) throw FileNotFoundException(message);
    throw IOException(message);
}

TextFileWriter::TextFileWriter(std::filesystem::path path, File::Access access) : m_file(std::move(path), access) {
    // Only an empty file gets the mark, so appending to existing text doesn't put one in the
    // middle.
    if (m_file.Size() == 0) m_buffer = ByteOrderMark;
}

TextFileWriter::~TextFileWriter() {
    try {
        Flush();
    } catch (const IOException&) { // there is no way to report the error here
    }
}

void TextFileWriter::Write(std::string_view text) {
    m_buffer += text;
    if (m_buffer.size() >= TextBufferSize) Flush();
}

void TextFileWriter::WriteLine(std::string_view text) {
    // Added without a size check, so that a line and its line break are written in the same block.
    m_buffer += text;
    Write("\n");
}

void TextFileWriter::Flush() {
    std::string text;
    text.swap(m_buffer); // cleared before writing, so that text doesn't pile up if the disk is full
    m_file.Write(AsBytes(text));
    text.clear();
    text.swap(m_buffer); // keeps the memory for the next text
}

}
