/*
 * Tests that archives survive writing and reading, and that ReadZip refuses what is damaged, too
 * large or has unsuitable paths. The bad archives are made by WriteZip and then cut or changed, or
 * get bad names from the start.
 */
#include "base/Zip.h"

#include "base/Errors.h"

#include <gmock/gmock.h>

namespace base {
namespace {

std::vector<PackedFile> MakeFiles(std::initializer_list<std::pair<std::string, std::string>> files) {
    std::vector<PackedFile> packed;
    for (const auto& [name, text] : files) packed.push_back({name, ToBytes(AsBytes(text))});
    return packed;
}

TEST(Zip, ReadsItsOwnOutput) {
    const std::string text(100'000, 'x');
    const auto files = MakeFiles({{"b.json", text}, {"folder/é", ""}, {"a", "1"}});
    const Bytes archive = WriteZip(files);
    EXPECT_LT(archive.size(), 1000);
    const auto read = ReadZip(archive);
    ASSERT_EQ(read.size(), 3);
    for (size_t i = 0; i < read.size(); ++i) {
        EXPECT_EQ(read[i].Name, files[i].Name);
        EXPECT_EQ(read[i].Content, files[i].Content);
    }
    // The same files must give the same bytes in each time zone. The C library only notices the
    // changed variable after tzset.
    for (const char* zone : {"EST5", "UTC0"}) {
        setenv("TZ", zone, 1);
        tzset();
        EXPECT_EQ(WriteZip(files), archive) << zone;
    }
    // 100'000 + 0 + 1 bytes.
    EXPECT_EQ(ReadZip(archive, 100'001).size(), 3); // exactly the total size of the files
    EXPECT_THROW(ReadZip(archive, 100'000), IOException);
}

TEST(Zip, RefusesDamagedArchives) {
    const Bytes archive = WriteZip(MakeFiles({{"a", "some text"}, {"b", "more text"}}));
    for (size_t i = 0; i < archive.size(); ++i) EXPECT_THROW(ReadZip({archive.data(), i}), IOException) << i;
    Bytes changed = archive;
    // Flips one bit of the content. This needs the short text to be stored uncompressed, so that
    // the search finds it.
    changed[std::ranges::search(archive, AsBytes("some")).begin() - archive.begin()] ^= 1;
    EXPECT_THROW(ReadZip(changed), IOException);
}

TEST(Zip, RefusesThousandsOfFiles) {
    Bytes archive = WriteZip(MakeFiles({{"a", "some text"}}));
    // Without an archive comment, the last record has 22 bytes and the total count at offset 10,
    // which is 12 bytes before the end. It becomes 65535.
    archive[archive.size() - 12] = archive[archive.size() - 11] = 0xFF; // the number of files, in the last record
    EXPECT_THAT([&] { ReadZip(archive); }, testing::ThrowsMessage<IOException>(testing::HasSubstr("too many files")));
}

TEST(Zip, RejectsPathsOutsideTheFolder) {
    for (const char* name : {"/etc/passwd", "../a", "a/../../b", "..", "a\\b"})
        EXPECT_THROW(ReadZip(WriteZip(MakeFiles({{name, "x"}}))), IOException) << name;
    // Dots are fine as long as no part of the path is exactly "..".
    EXPECT_EQ(ReadZip(WriteZip(MakeFiles({{"a..b/...c", "x"}}))).size(), 1);
}

}
}
