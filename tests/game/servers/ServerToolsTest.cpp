/*
 * Checks three server helpers: file logs filtered by layer, translation with a fallback language,
 * and timing statistics. They keep state for the whole process, so the first two tests free their
 * instance at the end, while the third counts on a fresh section name.
 */
#include "TempFolder.h"
#include "base/File.h"
#include "game/servers/CrashActions.h"
#include "game/servers/TextManager.h"
#include "game/servers/ZRProfiler2.h"

#include <gmock/gmock.h>

namespace ZR_Core {
namespace {

using BX::Core::Logger;
using testing::HasSubstr;
using testing::Not;

TEST(CrashActions, WriteTheTypesChosenForEachLayer) {
    CrashReporter::LogsFolder.clear();
    // Without a logs folder the call has to throw, so this comes before the folder is set.
    EXPECT_THROW(CrashActions::EnableFileLogs("net", LogType::None, LogType::Error), base::Exception);
    const TempFolder folder;
    CrashReporter::LogsFolder = folder.Path;
    for (int i = 0; i < 2; ++i) // the second call has no effect, since the file is already open
        CrashActions::EnableFileLogs("net", /*stackTrace*/ LogType::None, LogType::Error,
                                     {{"Network", LogType::Info | LogType::Warning}});
    // The mask for "Network" replaces the default instead of adding to it: its info is written,
    // but its error isn't. "Other" has only the default mask, so the opposite holds.
    Logger::Log("Network", "wanted info");
    Logger::Log("Other", "other info");
    Logger::LogError("Other", "wanted error");
    Logger::LogError("Network", "other error");
    CrashActions::CloseFileLogs();
    Logger::LogError("Other", "later");

    std::vector<std::filesystem::path> files(std::filesystem::directory_iterator(folder.Path), {});
    ASSERT_EQ(files.size(), 1u);
    const std::string text = base::ReadTextFile(files[0]);
    EXPECT_THAT(text, AllOf(HasSubstr("wanted info"), HasSubstr("wanted error"), Not(HasSubstr("other ")),
                            Not(HasSubstr("later"))));
    CrashActions::FreeInstance();
}

TEST(ServerTextManager, FallsBackToEnglish) {
    TextManager& texts = TextManager::Instance();
    texts.SetLocalization({{.Language = "english", .Data = R"(<l><word id="a" text="A"/><word id="b" text="B"/></l>)"},
                           {.Language = "russian", .Data = R"(<l><word id="a" text="Я"/></l>)"}});
    EXPECT_EQ(texts.Translate("a", "Russian"), "Я");
    // The Russian data lack "b", so the English text is used. Case doesn't matter in language
    // names.
    EXPECT_EQ(texts.Translate("b", "RUSSIAN"), "B");
    EXPECT_EQ(texts.Translate("a", "latin"), "A");
    // An id that English lacks too comes back between > and <.
    EXPECT_EQ(texts.Translate("c", "english"), ">c<");
    TextManager::FreeInstance();
}

TEST(ZRProfiler2, SumsUpSections) {
    static int32_t runs = 0; // the profiler is never reset, so each run of the test needs a new name
    const std::string load = "Load " + std::to_string(++runs);
    ZRProfiler2::LogSample(load, 0.25);
    ZRProfiler2::LogSample(load, 0.75);
    // Samples are in seconds: 0.25 + 0.75 gives 1000 ms, divided by 2 samples.
    EXPECT_THAT(ZRProfiler2::Dump(), HasSubstr(load + " takes avg 500 ms, sum 1000 ms, count is 2\n"));
    EXPECT_EQ(ZRProfiler2::GetLastSampleValue(load), 0.75);
    { const auto time = ZRProfiler2::CreateSample("Save"); }
    EXPECT_GE(ZRProfiler2::GetLastSampleValue("Save"), 0);
    EXPECT_THROW(ZRProfiler2::GetLastSampleValue("Rest"), base::KeyNotFoundException);
}

}
}
