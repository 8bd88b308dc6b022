/*
 * Checks in a temporary folder how FileUtils creates folders, finds unused file names and lists
 * files by pattern. The brackets in the names must count as plain characters and not as a set.
 */
#include "logging/FileUtils.h"

#include "TempFolder.h"
#include "base/Errors.h"
#include "base/File.h"

#include <gtest/gtest.h>

namespace BX::Core::Utils {
namespace {

TEST(FileUtils, FindsFreePathsAndFiles) {
    const TempFolder folder;
    EXPECT_EQ(FileUtils::CreateLogfilePath(folder.Path, "client"), folder / "Logs/client.txt");
    EXPECT_TRUE(std::filesystem::is_directory(folder / "Logs"));
    for (const char* name : {"log[1]", "log[1]_1", "log[1]_2"}) {
        const std::string path = FileUtils::GeneratePath(folder.Path, "log[1]", ".txt", 3);
        EXPECT_EQ(path, folder / name + ".txt");
        // Takes the path just returned, so the next call has to move on to the next suffix.
        base::WriteFile(path, {});
    }
    try {
        FileUtils::GeneratePath(folder.Path, "log[1]", ".txt", 3);
        FAIL();
    } catch (const base::Exception& error) {
        // The message names the next path, although it wasn't tried.
        EXPECT_EQ(error.Message(), "counter=4; and last fileName exist in '" + (folder / "log[1]_3.txt") + "'");
    }
    // The question mark stands for exactly one character, so "log[1].txt" without a suffix doesn't
    // match.
    EXPECT_EQ(FileUtils::GetFiles(folder.Path, "log[1]_?.*").Count(), 2);
    EXPECT_EQ(FileUtils::GetFiles(folder.Path, "*").Count(), 3);
    EXPECT_THROW(FileUtils::GetFiles(folder / "none", "*"), base::IOException);
    EXPECT_THROW(FileUtils::CreateFolder(folder / "log[1].txt", "Logs"), base::IOException);
}

}
}
