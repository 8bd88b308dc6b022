/*
 * Tests the tools that look for leaked objects: counts per type, lists of loaded assets, and the
 * analyser that logs threads and clears static events. ObjectCounter and the analyser work on
 * static data, so the order of the steps within a test matters. The asset list is written to a
 * file, for which the fixture supplies a temporary folder.
 */
#include "TempFolder.h"
#include "base/File.h"
#include "devtools/memory/DetectLeaks.h"
#include "devtools/memory/ObjectCounter.h"
#include "devtools/memory/StaticReferencesAnalizer.h"
#include "devtools/profiler/TestTimeScaler.h"
#include "engine/Headless.h"
#include "engine/device/Folders.h"
#include "engine/routine/Time.h"
#include "game/battle/session/TimeManager.h"

namespace {

using BX::Core::ObjectCounter;

TEST(ObjectCounter, ReportsExistingObjectsAndChanges) {
    // Expects that nothing has been counted in this process yet. A limit of -1 means no limit.
    EXPECT_EQ(ObjectCounter::ToStringType(/*orderByName*/ false, /*limit*/ -1), "ToStringType 0:\n");
    ObjectCounter::Types.Add("B.Arrow", 4);
    ObjectCounter::Types.Add("A.Sword", 10);
    ObjectCounter::Types.Add("C.Axe", 4);
    EXPECT_EQ(ObjectCounter::ToStringType(false, -1), "ToStringType 3:\nA.Sword - 10\nB.Arrow - 4\nC.Axe - 4\n");
    // The namespace doesn't count for the order. There is always at least one row.
    EXPECT_EQ(ObjectCounter::ToStringType(/*orderByName*/ true, /*limit*/ 0), "ToStringType 3:\nB.Arrow - 4\n");
    // Stores the counts 10, 4 and 4, with which the later changes are compared.
    ObjectCounter::DoShapshot();
    ObjectCounter::Types.Add("A.Sword", 1);
    ObjectCounter::Types.Add("B.Arrow", 3);
    // Rows show the old and the new count. B.Arrow grew by 3 and comes before A.Sword, which grew
    // by 1 but has the larger count. C.Axe is unchanged and left out.
    EXPECT_EQ(ObjectCounter::CompareTypeWithShapshot(false, -1),
              "CompareTypeWithShapshot 2:\nB.Arrow - [4, 7]\nA.Sword - [10, 11]\n");

    auto list = std::make_shared<std::vector<int>>(5);
    ObjectCounter::Collections.Add(list);
    // The copy holds the size of each registered collection, here one collection of five elements.
    EXPECT_EQ(ObjectCounter::Collections.Copy(), std::vector{5});
    // Registering a collection must not keep it alive: once its last owner lets go, it disappears
    // from the copy.
    list = nullptr;
    EXPECT_TRUE(ObjectCounter::Collections.Copy().empty());
}

struct MemoryToolsTest : engine::Headless {
    MemoryToolsTest() { engine::Folders::PersistentData = Folder.Path; }
    const TempFolder Folder;
};

TEST_F(MemoryToolsTest, ListLoadedAssets) {
    DetectLeaks::DumpObjects<engine::Asset>(/*withDebugLog*/ false, /*orderBySize*/ true);
    EXPECT_THAT(base::ReadTextFile(Folder / "Logs/DumpAsset.txt"), testing::HasSubstr("Asset. Count: "));
}

TEST(StaticReferencesAnalizer, LogsThreadsAndErrors) {
    std::string log;
    // Declared after the log, so it is destroyed before the string that the handler writes to.
    Subscriptions subscriptions;
    subscriptions.Add(BX::Core::Logger::EventLog,
                      [&](auto, const auto&, const auto& message) { log += message.ToString() + "\n"; });
    StaticReferencesAnalizer::StaticAnalizeCustomDo(2); // logs the threads
    // The state R is that of a running thread, which fits the one that is making this report.
    EXPECT_THAT(log, testing::ContainsRegex("Thread test_devtools Id [0-9]+ ThreadState R StartTime [0-9]+"));
    StaticReferencesAnalizer::StaticAnalizeCustomDo(1); // fails, since there is no MultiPlayerManager
    EXPECT_THAT(log, testing::HasSubstr("JusdDoIt. Error while doing Exception: "));
}

TEST(StaticReferencesAnalizer, ClearsEventsUnlessTheModeIsForLists) {
    StaticReferencesAnalizer::Collect();
    for (const auto& [mode, isCleared] : {std::pair(0, true), std::pair(1, false), std::pair(2, true)}) {
        // Each round starts with exactly one handler. Otherwise the one that mode 1 leaves in
        // place would carry over into the next round.
        TimeManager::EventTimeScale = nullptr;
        TimeManager::EventTimeScale += [] {};
        StaticReferencesAnalizer::NeedClear(mode);
        EXPECT_EQ(!TimeManager::EventTimeScale, isCleared) << mode;
    }
}

}
