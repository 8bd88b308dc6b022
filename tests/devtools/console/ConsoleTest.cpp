/*
 * Tests how the console collects log messages, shows them in blocks of text and writes them to a
 * file. Messages are logged first, then UpdateAndGetText runs one Tick and joins the blocks. The
 * fixture points the persistent data at a temporary folder before a test creates the console.
 */
#include "devtools/console/Console.h"

#include "TempFolder.h"
#include "base/File.h"
#include "engine/Headless.h"
#include "engine/device/Folders.h"
#include "logging/Debug.h"

#include <thread>

namespace BX::Core::Engine {
namespace {

struct ConsoleTest : engine::Headless {
    ConsoleTest() { engine::Folders::PersistentData = Folder.Path; }
    // Runs before Folder is destroyed, so the console is gone before its folder.
    ~ConsoleTest() override { Console::FreeInstance(); }
    static std::string UpdateAndGetText() {
        Console::Instance().Tick();
        std::string text;
        // The bar marks the end of a block, so a text that matches across it would be split
        // between two blocks.
        for (const std::string& block : Console::Instance().Blocks()) text += block + "|";
        return text;
    }
    const TempFolder Folder;
};

TEST_F(ConsoleTest, ShowsAndStoresTheLogsOfAllThreads) {
    Console::InitInstance();
    Debug::LogWarning("one");
    // Joining makes sure that the second message has been logged before the console is updated.
    std::thread([] { Debug::LogWarning("two"); }).join();
    const std::string shown = UpdateAndGetText();
    EXPECT_THAT(shown, testing::AllOf(testing::StartsWith("EngineLog:\n\n\n"), testing::HasSubstr("Warning: one\n"),
                                      testing::HasSubstr("Warning: two\n")));
    Debug::LogWarning(std::string(Console::MaxCharsInTextArea, 'x'));
    // Counted after the message is logged but before the next Tick, which is what must add the
    // block.
    const int32_t blockCount = Console::Instance().Blocks().Count();
    UpdateAndGetText();
    EXPECT_EQ(Console::Instance().Blocks().Count(), blockCount + 1) << "a long message gets its own block";
    // The console still exists here, so its messages must reach the file without waiting for it to
    // be freed.
    const std::string file = base::ReadTextFile(Folder / "Logs/console_auto_log.txt");
    EXPECT_THAT(file, testing::AllOf(testing::HasSubstr("Start log at "), testing::HasSubstr("one")));
}

TEST_F(ConsoleTest, ContinuesWithoutAFile) {
    base::WriteFile(Folder / "Logs", {}); // a file where the folder should be
    Console::InitInstance();
    Debug::LogWarning("one");
    Debug::LogWarning("two");
    // The failure is itself shown as a message, and later messages must still appear.
    EXPECT_THAT(UpdateAndGetText(),
                testing::AllOf(testing::HasSubstr("can't write its file"), testing::HasSubstr("two")));
}

}
}
