/*
 * Reads and writes ZIP archives in memory with libzip, and reads a plain folder into the same kind
 * of list. ReadZip checks an archive step by step: file count, structure, then the name, claimed
 * size and content of one file after another. The bytes are lent to libzip without a copy, so they
 * must outlive the archive that uses them.
 */
#include "base/Zip.h"

#include "base/Errors.h"
#include "base/File.h"
#include "base/Limits.h"
#include "base/Text.h"

#include <zip.h>

namespace base {

namespace {
template <auto Free> struct FreeWith {
    void operator()(auto* object) const noexcept { Free(object); }
};
using Archive = std::unique_ptr<zip_t, FreeWith<zip_discard>>;
using OpenFile = std::unique_ptr<zip_file_t, FreeWith<zip_fclose>>;
using Source = std::unique_ptr<zip_source_t, FreeWith<zip_source_free>>;

[[noreturn]] void ThrowDamaged(std::string_view reason) {
    throw IOException("The archive can't be read. " + std::string(reason));
}

/// Opens the archive in the source. Closing the archive also frees the source, unless zip_source_keep was called.
Archive Open(Source source, int flags) {
    zip_error_t error;
    zip_error_init(&error);
    Archive archive(zip_open_from_source(source.get(), flags, &error));
    // The text belongs to the error object, so it is copied before zip_error_fini frees it.
    const std::string reason = archive ? "" : zip_error_strerror(&error);
    zip_error_fini(&error);
    if (!archive) ThrowDamaged(reason);
    // An opened archive owns the source, so the pointer must let go of it, or it would be freed
    // twice. After a failure the pointer still owns the source and frees it.
    source.release();
    return archive;
}

/// Reads the number of files from the end of the archive, since the library would first read information about every
/// file.
bool HasTooManyFiles(ByteView bytes) {
    constexpr std::string_view EndRecordMark = "PK\5\6";
    constexpr size_t CountOffset = 10, RecordSize = 22;
    // The count is stored low byte first: the bytes 2C 01 mean 0x2C + 0x01 * 256 = 300. Without a
    // complete record the answer is false, and opening the archive decides.
    const size_t record = AsText(bytes).rfind(EndRecordMark);
    return record != std::string_view::npos && bytes.size() - record >= RecordSize &&
           uint32_t(bytes[record + CountOffset] | bytes[record + CountOffset + 1] << 8) > Limits::ArchiveFiles;
}

bool EscapesFolder(std::string_view name) {
    // Only a whole part of the path counts as "..", so "a/../b" is refused but "a..b/c" isn't.
    return name.empty() || name.starts_with('/') || name.find('\\') != name.npos ||
           std::ranges::count(Split(name, "/"), "..") > 0;
}

/// Enlarges the buffer step by step, since an archive may claim a larger size than it contains.
Bytes ReadContent(zip_t* archive, const zip_stat_t& info) {
    const OpenFile file(zip_fopen_index(archive, info.index, 0));
    Bytes content;
    zip_int64_t count = file ? 1 : -1;
    while (count > 0 && content.size() <= info.size) { // reading to the end makes the library verify the checksum
        const size_t done = content.size();
        // The buffer grows to 65536, 196608, 458752 bytes and so on, up to one byte more than the
        // claimed size. With that spare byte a read either finds the end, with count 0, or reveals
        // that the content is longer than claimed.
        content.resize(std::min<size_t>(2 * done + (1 << 16), info.size + 1));
        count = zip_fread(file.get(), content.data() + done, content.size() - done);
        content.resize(done + std::max<zip_int64_t>(count, 0));
    }
    if (count != 0 || content.size() != info.size)
        ThrowDamaged("Its file '" + std::string(info.name) + "' is damaged.");
    return content;
}
}

std::vector<PackedFile> ReadZip(ByteView bytes, size_t maxSize) {
    if (bytes.empty()) ThrowDamaged("It is empty."); // the library would treat it as an archive without files
    if (HasTooManyFiles(bytes)) ThrowDamaged("It has too many files.");
    const Archive archive =
        Open(Source(zip_source_buffer_create(bytes.data(), bytes.size(), 0, nullptr)), ZIP_RDONLY | ZIP_CHECKCONS);
    std::vector<PackedFile> files;
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive.get(), 0); ++i) {
        zip_stat_t info;
        if (zip_stat_index(archive.get(), i, 0, &info) != 0) ThrowDamaged(zip_strerror(archive.get()));
        const std::string_view name = info.name;
        if (EscapesFolder(name)) ThrowDamaged("The file name '" + std::string(name) + "' isn't allowed.");
        if (name.ends_with('/')) continue; // a folder
        // Comparing first keeps the subtraction from wrapping around. With 100 bytes allowed, a
        // file of 60 leaves 40, and one of 50 is then refused.
        if (info.size > maxSize) ThrowDamaged("Its files are too large.");
        maxSize -= info.size;
        files.push_back({std::string(name), ReadContent(archive.get(), info)});
    }
    return files;
}

std::vector<PackedFile> ReadFolder(const std::filesystem::path& folder) {
    std::vector<PackedFile> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.is_regular_file())
            files.push_back({entry.path().lexically_relative(folder).generic_string(), ReadFile(entry.path())});
    return files;
}

Bytes WriteZip(const std::vector<PackedFile>& files) {
    const Source target(zip_source_buffer_create(nullptr, 0, 0, nullptr));
    zip_source_keep(target.get()); // the finished archive is read from it below
    // This second pointer stands for the reference that zip_source_keep added. Open passes it to
    // the archive, and target frees the other one.
    Archive archive = Open(Source(target.get()), ZIP_TRUNCATE);
    for (const PackedFile& file : files) {
        zip_source_t* content = zip_source_buffer(archive.get(), file.Content.data(), file.Content.size(), 0);
        const zip_int64_t index = zip_file_add(archive.get(), file.Name.c_str(), content, ZIP_FL_ENC_UTF_8);
        constexpr uint16_t Midnight = 0, FirstDay = 1 << 5 | 1;            // 1 January 1980
        zip_file_set_dostime(archive.get(), index, Midnight, FirstDay, 0); // makes the output reproducible
    }
    // libzip reads the contents only here, so the files must still exist. Success frees the
    // archive, hence the release below. After a failure it still exists, supplies the error text
    // and is discarded by its pointer.
    if (zip_close(archive.get()) != 0) throw IOException(zip_strerror(archive.get()));
    archive.release();

    zip_stat_t info;
    zip_source_stat(target.get(), &info);
    Bytes bytes(info.size);
    zip_source_open(target.get());
    zip_source_read(target.get(), bytes.data(), bytes.size());
    zip_source_close(target.get());
    return bytes;
}

}
