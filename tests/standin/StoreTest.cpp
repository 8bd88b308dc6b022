#include "standin/Store.h"

#include "../KillAtEachStep.h"
#include "../TempFolder.h"
#include "../TextsIn.h"
#include "../WaitUntil.h"
#include "../base/ManualClock.h"
#include "async/ThreadSyncContext.h"
#include "base/Describe.h"
#include "base/File.h"
#include "standin/program/ServerContent.h"

#include <fstream>
#include <random>

#include <gmock/gmock.h>
#include <sqlite3.h>
#include <sys/stat.h>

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
        Shop = nullptr; // first, since only one store may use the file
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
        EXPECT_THAT(told, testing::Not(testing::Contains(std::to_string(gold)))); // never before it is saved
        if (isKept) turn.Keep();
    };
    give(5, true);
    give(70, false);
    give(600, true);
    EXPECT_THAT(told, ElementsAre("5", "600"));
    Open();
    EXPECT_EQ(GoldOf(1), 605);
    EXPECT_EQ(Chests->FindByKey("ann")->Owner, "Ann");
    EXPECT_THROW(Chests->Put(2, {}, "ann"), DatabaseException); // keys must be unique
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
    Chests->Put(1, {"Ann", 5}); // without a notification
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

/// All gold has doubled since the backup was made.
struct DamagedStoreTest : StoreTest {
    static constexpr int32_t Count = 12;
    static constexpr size_t Page = 4096;

    DamagedStoreTest() {
        Open();
        for (int32_t i = 1; i <= Count; ++i) Fill(Chests->NewId(), i);
        Shop->KeepCopies();
        Close();
        Copy = base::ReadFile(File + ".copy");
        Open();
        for (int32_t i = 1; i <= Count; ++i) Fill(i, 2 * i);
        Close();
        Good = base::ReadFile(File);
    }
    void Fill(int64_t id, int32_t gold) { Chests->Put(id, {std::string(id % 10 == 0 ? 9000 : 900, 'x'), gold}); }
    void Close() {
        Chests.reset();
        Shop = nullptr;
    }
    /// Returns the file with some pages erased.
    static base::Bytes Without(base::Bytes file, const std::set<size_t>& pages) {
        for (const size_t page : pages) std::fill_n(file.begin() + ptrdiff_t(page * Page), Page, uint8_t());
        return file;
    }
    using Files = std::map<std::string, base::Bytes>;
    void Write(const Files& files) const {
        std::filesystem::remove_all(Folder.Path);
        std::filesystem::create_directory(Folder.Path);
        for (const auto& [name, content] : files) base::File(Folder / name, base::File::Access::Replace).Write(content);
        base::File(File + ".new", base::File::Access::Replace).Write(Copy); // left behind by servers that were killed
    }
    Files Present() const {
        Files files;
        for (const auto& file : std::filesystem::directory_iterator(Folder.Path))
            if (file.path().extension() != ".new") files[file.path().filename()] = base::ReadFile(file);
        return files;
    }
    /// Returns how many chests have their latest values. The others have those of the backup, and the players are
    /// notified.
    int32_t CountGood() {
        int32_t good = 0;
        for (int32_t i = 1; i <= Count; ++i) {
            const int32_t gold = GoldOf(i);
            EXPECT_TRUE(gold == i || gold == 2 * i) << gold << " in " << i;
            good += gold == 2 * i;
        }
        EXPECT_GT(Chests->NewId(), Count);
        const StoreLoss loss = Shop->TakeLoss();
        EXPECT_TRUE(good == Count || loss != StoreLoss::None);
        return good;
    }

    base::Bytes Copy, Good;
};

TEST_F(DamagedStoreTest, KeepsAllOtherPages) {
    int32_t fatal = 0;
    for (size_t page = 0; page < Good.size() / Page; ++page) {
        SCOPED_TRACE(page);
        Write({{"store.db", Without(Good, {page})}, {"store.db.copy", Copy}});
        Open();
        fatal += CountGood() < Count - 5;
        Close();
        Write({{"store.db", Without(Good, {page})}});
        Open();
        fatal += Chests->All().size() < Count - 5;
        Close();
    }
    EXPECT_LE(fatal, 2 * 2) << "the first page, and the one that leads to all records";
}

/// Files of previous versions, which kept all records of a type together. The backup next to the file is still the old
/// one.
TEST_F(DamagedStoreTest, IsRepairedFromItsCopyAfterItHasShrunk) {
    Write({{"store.db", Good}});
    Open();
    std::optional<Records<Chest>> old(std::in_place, Shop, "old");
    for (int32_t i = 1; i <= 200; ++i) old->Put(i, {std::string(9000, 'x'), i});
    for (int32_t i = 1; i <= Count; ++i) Fill(i, i);
    Shop->KeepCopies();
    old.reset();
    Close();
    Open();
    for (int32_t i = 1; i <= Count; ++i) Fill(i, 2 * i);
    old.emplace(Shop, "old");
    const auto before = file_size(std::filesystem::path(File));
    old->Shrink(3);
    EXPECT_EQ(old->All().size(), 3);
    EXPECT_EQ(old->All().front().Gold, 198);
    old.reset();
    Close();
    EXPECT_LT(file_size(std::filesystem::path(File)), before / 5);
    Files files = Present();
    const base::Bytes whole = files["store.db"];
    for (size_t page = 0; page < whole.size() / Page; ++page) {
        SCOPED_TRACE(page);
        files["store.db"] = Without(whole, {page});
        Write(files);
        Open();
        CountGood();
        Close();
    }
}

// ---- Unreadable disk sectors

int (*const ReadAt)(int, void*, size_t, off64_t) = [](int file, void* into, size_t size, off64_t place) {
    return int(pread64(file, into, size, place));
};
off64_t g_unreadable = -1;
ino_t g_unreadableFile = 0;
ssize_t ReadBadDisk(int file, void* into, size_t size, off64_t place) {
    struct stat about {};
    fstat(file, &about);
    if (about.st_ino != g_unreadableFile || place > g_unreadable || place + off64_t(size) <= g_unreadable)
        return ReadAt(file, into, size, place);
    errno = EIO;
    return -1;
}

TEST_F(DamagedStoreTest, StartsFromTheCopyWhereTheDiskCannotBeRead) {
    sqlite3_vfs* const disk = sqlite3_vfs_find(nullptr);
    for (const char* call : {"pread", "pread64"})
        disk->xSetSystemCall(disk, call, reinterpret_cast<sqlite3_syscall_ptr>(&ReadBadDisk));
    for (const size_t page : {size_t(0), size_t(1), Good.size() / Page / 2}) {
        SCOPED_TRACE(page);
        Write({{"store.db", Good}, {"store.db.copy", Copy}});
        struct stat about {};
        stat(File.c_str(), &about);
        g_unreadableFile = about.st_ino;
        g_unreadable = off64_t(page * Page);
        Open();
        CountGood();
        Close();
    }
    for (const char* call : {"pread", "pread64"}) disk->xSetSystemCall(disk, call, nullptr);
}

TEST_F(DamagedStoreTest, TellsPlayersOnce) {
    Write({{"store.db", Without(Good, {0})}, {"store.db.copy", Copy}});
    for (int start = 0; start < 3; ++start) {
        Open();
        const std::vector<ZR_Core::NewsDesc> news = Losses(Shop, ServerContent("content/server").Losses).News();
        ASSERT_EQ(news.size(), 1);
        EXPECT_THAT(news[0].EnglishJson, testing::HasSubstr("Some time was lost"));
    }
}

/// The changes are still in the write-ahead log when the servers are killed.
TEST_F(DamagedStoreTest, TellsWhenTheLastChangesAreLost) {
    Write({{"store.db", Copy}, {"store.db.copy", Copy}});
    Open();
    for (int32_t i = 1; i <= Count + 2; ++i) {
        Fill(i, 2 * i);
        Shop->Save();
    }
    const Files killed = Present();
    Close();
    const base::Bytes& log = killed.at("store.db-wal");
    ASSERT_GT(log.size(), Count * Page);
    for (size_t page = 0; page < log.size() / Page; ++page) {
        SCOPED_TRACE(page);
        Files files = killed;
        files["store.db-wal"] = Without(log, {page});
        Write(files);
        Open();
        CountGood();
        Open();
        EXPECT_EQ(Shop->TakeLoss(), StoreLoss::None) << "once is enough";
        Close();
    }
}

TEST_F(DamagedStoreTest, NeverGivesACopyForAnEmptyFile) {
    for (const Files& files : {Files{{"store.db.copy", Copy}}, Files{{"store.db", {}}, {"store.db.copy", Copy}}}) {
        Write(files);
        Open();
        Shop->KeepCopies();
        EXPECT_EQ(GoldOf(Count), Count);
        EXPECT_EQ(Shop->TakeLoss(), StoreLoss::SinceTheCopy);
        Close();
        std::filesystem::remove(File);
        Open();
        EXPECT_EQ(GoldOf(Count), Count);
        Close();
    }
}

TEST_F(DamagedStoreTest, OpensWhateverIsBad) {
    std::mt19937 random(7);
    const auto choose = [&](const base::Bytes& file) {
        std::set<size_t> pages;
        for (size_t i = random() % 10; i > 0; --i) pages.insert(random() % (file.size() / Page));
        return pages;
    };
    for (int i = 0; i < 20; ++i) {
        SCOPED_TRACE(i);
        Files files{{"store.db", Without(Good, choose(Good))}, {"store.db.copy", Copy}};
        Write(files);
        Open();
        CountGood();
        Close();
        files["store.db.copy"] = Without(Copy, choose(Copy));
        for (int j = 0; j < 10; ++j) files["store.db"][random() % Good.size()] ^= 1;
        Write(files);
        Open();
        const int64_t id = Chests->NewId();
        EXPECT_FALSE(Chests->Find(id));
        Chests->Put(id, {"Newcomer", 7});
        Open();
        EXPECT_EQ(GoldOf(id), 7);
        Close();
    }
}

/// The servers start, repair their data, make a backup, and shut down.
TEST_F(DamagedStoreTest, LosesNothingMoreWhereverThatStops) {
    const auto serve = [this] {
        try {
            Open();
            Shop->KeepCopies();
            Fill(1, 2);
            Close();
        } catch (const base::IOException&) { // the disk is full, as players are told
        }
    };
    const Files damaged{{"store.db", Without(Good, {5, 7})}, {"store.db.copy", Copy}};
    Write(damaged);
    Open();
    const int32_t good = CountGood();
    Close();

    std::set<Files> states;
    std::vector<int> steps; // the steps before which something has changed
    Write(damaged);
    LookAtEachStep(serve, [&, step = 0]() mutable {
        if (states.insert(Present()).second) steps.push_back(step);
        ++step;
    });
    EXPECT_GT(steps.size(), 10);
    for (const int step : steps) {
        Write(damaged);
        RunWithFullDisk(step, serve);
        states.insert(Present());
    }
    for (const Files& state : states) {
        Write(state);
        Open();
        EXPECT_GE(CountGood(), good);
        Close();
    }
}

TEST_F(StoreTest, LeavesNoTraceOfWhatHasToGo) {
    Open();
    const auto isThere = [this] {
        return std::ranges::any_of(TextsIn(Folder.Path),
                                   [](const std::string& text) { return text.find("Sigrunhild") != text.npos; });
    };
    base::ManualClock clock;
    base::ManualTimers timers;
    Chests->Put(1, {"Sigrunhild"});
    Shop->KeepCopies();
    Open();
    EXPECT_TRUE(isThere());
    Shop->KeepCopies();
    Chests->Remove(1);
    Shop->LeaveNoTrace();
    Shop->Save();
    clock.Advance(std::chrono::seconds(1));
    timers.RunDue();
    Context->Tick();
    WaitUntil([&] { return !isThere(); });
}

/// When SQLite moves records within a page, it leaves copies behind. These records make it do so.
TEST_F(StoreTest, LeavesNoCopyOfWhatHasToGo) {
    Open();
    std::minstd_rand random(115);
    const auto text = [&](size_t least, size_t range) { return std::string(least + random() % range, 'x'); };
    constexpr int32_t Last = 40;
    for (int32_t i = 1; i <= Last; ++i) {
        Chests->Put(i, {(i % 2 == 0 ? "Sigrunhild" : "") + text(0, 300)});
        if (i % 4 == 0) Chests->Put(1, {text(900, 1500)});
    }
    Shop->Save();
    for (int32_t i = 2; i <= Last; i += 2) Chests->Remove(i);
    Shop->LeaveNoTrace();
    Shop->Save();
    for (const std::string& file : TextsIn(Folder.Path)) EXPECT_EQ(file.find("Sigrunhild"), file.npos);
}

/// SQLite overwrites it with the next log.
TEST_F(StoreTest, TakesNoLongLogForALoss) {
    const auto serve = [this] {
        Open();
        for (int32_t i = 0; i < 400; ++i) {
            Chests->Put(i, {std::string(9000, 'x'), i});
            Shop->Save();
        }
    };
    std::vector<std::unique_ptr<TempFolder>> killed;
    std::string last;
    LookAtEachStep(serve, [&] {
        const std::string log = File + "-wal";
        if (!std::filesystem::exists(log)) return;
        std::string header(32, '\0');
        std::ifstream(log).read(header.data(), std::ssize(header));
        if (std::exchange(last, header) == header) return;
        killed.push_back(std::make_unique<TempFolder>());
        std::filesystem::copy(Folder.Path, killed.back()->Path);
    });
    EXPECT_GT(killed.size(), 2);
    for (const auto& folder : killed)
        EXPECT_EQ(base::Make<Store>(*folder / "store.db", Context)->TakeLoss(), StoreLoss::None);
}

TEST_F(StoreTest, BelongsToOneProcess) {
    Open();
    EXPECT_THROW(Store other(File), base::FileInUseException);
}

}
}
