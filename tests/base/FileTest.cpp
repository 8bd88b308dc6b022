/*
 * Checks reading, replacing, appending to and updating files, each test in its own temporary
 * folder.
 */
#include "base/File.h"

#include "TempFolder.h"
#include "base/Errors.h"

#include <gtest/gtest.h>

namespace base {
namespace {

struct FileTest : testing::Test {
    const TempFolder Folder;
    const std::string Path = Folder / "file";
};

TEST_F(FileTest, ReplacesAWholeFile) {
    EXPECT_THROW(ReadFile(Path), FileNotFoundException);
    WriteFile(Path, AsBytes("first"));
    WriteFile(Path, AsBytes("2nd"));
    EXPECT_EQ(ReadTextFile(Path), "2nd");
    EXPECT_THROW(WriteFile(Folder / "missing/file", {}), IOException);
    std::filesystem::create_directory(Folder / "folder");
    EXPECT_THROW(WriteFile(Folder / "folder", {}), IOException);
    // The two entries are "file" and "folder", so the failed writes must clean up after themselves
    // too.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(Folder.Path), {}), 2)
        << "a temporary file is left over";
}

TEST_F(FileTest, AppendsTextAfterOneByteOrderMark) {
    // Each pass creates and destroys its own writer, so the second one finds a file that already
    // has a mark.
    for (const char* text : {"a", "b"}) TextFileWriter(Path, File::Access::Append).WriteLine(text);
    EXPECT_EQ(AsText(ReadFile(Path)), "\xEF\xBB\xBF"
                                      "a\nb\n");
    EXPECT_EQ(ReadTextFile(Path), "a\nb\n");
}

TEST_F(FileTest, OnlyOneObjectAtATimeCanUpdateAFile) {
    {
        File file(Path, File::Access::Update);
        file.Write(AsBytes("a longer text"));
        // The first object is still open here. Once its block ends, the file can be opened again.
        EXPECT_THROW(File(Path, File::Access::Update), IOException);
        EXPECT_EQ(AsText(file.ReadAll()), "a longer text");
        // Without this, the 13 bytes of the longer text would still show up when the file is read
        // back.
        file.Clear();
        file.Write(AsBytes("short"));
    }
    EXPECT_EQ(AsText(File(Path, File::Access::Update).ReadAll()), "short");
}

}
}
