#include "standin/Store.h"

#include "../TempFolder.h"
#include "../base/ManualClock.h"
#include "async/ThreadSyncContext.h"
#include "base/Describe.h"
#include "base/File.h"

#include <gmock/gmock.h>

namespace StandIn {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct Chest {
    std::string Owner;
    int32_t Gold = 0;
    RECORD(Chest)
};
DESCRIBE(Chest, Owner, Gold)

struct StoreTest : testing::Test {
    void Open() {
        Chests.reset();
        Shop = nullptr; // first, since only one may use the file
        Shop = base::Make<Store>(File, Context);
        Chests.emplace(Shop, "chests");
    }
    int32_t GoldOf(int64_t id) { return Chests->Find(id).value_or(Chest()).Gold; }

    const TempFolder Folder;
    const std::string File = Folder / "store.db";
    const base::Ref<Duskel::Async::ThreadSyncContext> Context = base::Make<Duskel::Async::ThreadSyncContext>();
    base::Ref<Store> Shop;
    std::optional<Records<Chest>> Chests;
};

TEST_F(StoreTest, KeepsWhatEndedWell) {
    Open();
    std::vector<std::string> told;
    const auto give = [&](int32_t gold, bool isKept) {
        Store::Turn turn(*Shop);
        Chests->Put(1, {"Ann", GoldOf(1) + gold}, "ann");
        Shop->Tell([&told, gold] { told.push_back(std::to_string(gold)); });
        EXPECT_THAT(told, testing::Not(testing::Contains(std::to_string(gold)))); // not before it is written
        if (isKept) turn.Keep();
    };
    give(5, true);
    give(70, false);
    give(600, true);
    EXPECT_THAT(told, ElementsAre("5", "600"));
    Open();
    EXPECT_EQ(GoldOf(1), 605);
    EXPECT_EQ(Chests->FindByKey("ann")->Owner, "Ann");
    EXPECT_THROW(Chests->Put(2, {}, "ann"), DatabaseException); // two can't have one key
    const int64_t id = Chests->NewId(100);
    Chests->Put(id, {});
    Chests->Remove(id);
    EXPECT_EQ(id, 100);
    EXPECT_EQ(Chests->NewId(100), 101);
}

TEST_F(StoreTest, LosesNoMoreThanTheLastSecond) {
    base::ManualClock clock;
    base::ManualTimers timers;
    Open();
    Chests->Put(1, {"Ann", 5}); // nobody is told
    clock.Advance(std::chrono::seconds(1));
    timers.RunDue();
    Context->Tick();
    Chests->Put(1, {"Ann", 6});
    const TempFolder afterTheCrash;
    std::filesystem::copy(Folder.Path, afterTheCrash.Path);
    const Records<Chest> found(base::Make<Store>(afterTheCrash / "store.db", Context), "chests");
    EXPECT_EQ(found.Find(1)->Gold, 5);
}

TEST_F(StoreTest, PutsAsideWhatCannotBeRead) {
    Open();
    for (int32_t i : {1, 2, 3}) Chests->Put(i, {"Owner", i});
    Shop->Put("chests", 2, "", "{\"Gold\": tw");
    EXPECT_EQ(Chests->All().size(), 2);
    EXPECT_FALSE(Chests->Find(2));
    Chests->Put(2, {"Somebody else", 20});
    EXPECT_EQ(Chests->All().size(), 3);

    Shop = nullptr;
    Chests.reset();
    base::WriteFile(File, base::AsBytes("This is no database at all, but it is long enough to look at."));
    Open();
    EXPECT_THAT(Chests->All(), IsEmpty());
    const auto isAside = [](const auto& entry) { return entry.path().string().find(".damaged-") != std::string::npos; };
    EXPECT_EQ(std::ranges::count_if(std::filesystem::directory_iterator(Folder.Path), isAside), 1);
}

/// Each page in turn, as a disk may forget it.
TEST_F(StoreTest, GoesBackToItsCopyWhateverPageIsBad) {
    constexpr int32_t Count = 50;
    const auto fill = [this] {
        for (int32_t i = 1; i <= Count; ++i) Chests->Put(i, {std::string(i % 10 == 0 ? 9000 : 900, 'x'), i});
    };
    Open();
    fill();
    Shop->KeepCopies();
    Chests->Put(Count + 1, {"since then"});
    Shop->Save();
    const base::Bytes copy = base::ReadFile(File + ".copy");
    Chests.reset();
    Shop = nullptr;
    const base::Bytes file = base::ReadFile(File);
    int32_t losses = 0;
    for (size_t page = 0; page < file.size(); page += 4096) {
        base::Bytes bad = file;
        std::fill_n(bad.begin() + ptrdiff_t(page), 4096, uint8_t());
        base::WriteFile(File, bad);
        base::WriteFile(File + ".copy", copy);
        Open();
        for (int32_t i = 1; i <= Count; ++i) ASSERT_EQ(GoldOf(i), i) << page / 4096;
        ASSERT_EQ(Chests->Find(Count + 1).has_value(), Shop->Loss() == StoreLoss::None) << page / 4096;
        losses += Shop->Loss() == StoreLoss::SinceTheCopy;
        Chests.reset();
        Shop = nullptr;
    }
    EXPECT_GT(losses, 20);
}

TEST_F(StoreTest, LosesLittleWithABadPage) {
    Open();
    constexpr int32_t Count = 500;
    for (int32_t i = 1; i <= Count; ++i) Chests->Put(Chests->NewId(), {std::string(200, 'x'), i});
    Shop = nullptr;
    Chests.reset();
    base::Bytes file = base::ReadFile(File);
    ASSERT_GT(file.size(), 100'000u);
    std::fill_n(file.begin() + 12 * 4096, 4096, uint8_t());
    base::WriteFile(File, file);
    Open();
    EXPECT_EQ(Shop->Loss(), StoreLoss::SomeRecords);
    EXPECT_GT(Chests->All().size(), Count * 0.9);
    EXPECT_EQ(GoldOf(Count), Count);
    EXPECT_EQ(Chests->NewId(), Count + 1);
}

TEST_F(StoreTest, LeavesNoTraceOfWhatHasToGo) {
    Open();
    const auto isThere = [this] {
        return std::ranges::any_of(std::filesystem::directory_iterator(Folder.Path), [](const auto& file) {
            return base::ReadTextFile(file.path()).find("Sigrunhild") != std::string::npos;
        });
    };
    Chests->Put(1, {"Sigrunhild"});
    Shop->Save();
    Shop->KeepCopies();
    EXPECT_TRUE(isThere());
    Chests->Remove(1);
    Shop->LeaveNoTrace();
    Shop->Save();
    EXPECT_FALSE(isThere());
}

TEST_F(StoreTest, BelongsToOneProcess) {
    Open();
    EXPECT_THROW(Store other(File), base::FileInUseException);
}

}
}
