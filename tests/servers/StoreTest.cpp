#include "servers/Store.h"

#include "KillAtEachStep.h"
#include "TempFolder.h"
#include "TextsIn.h"
#include "WaitUntil.h"
#include "async/ThreadSyncContext.h"
#include "base/Describe.h"
#include "base/File.h"
#include "base/ManualClock.h"
#include "servers/program/ServerContent.h"

#include <fstream>
#include <random>

#include <gmock/gmock.h>
#include <sqlite3.h>
#include <sys/stat.h>

namespace GameServers {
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
    void OpenStore() {
        Chests.reset();
        Database = nullptr; // only one store at a time may use the file
        Database = base::Make<Store>(File, Context);
        Chests.emplace(Database, "chests");
    }
    int32_t GoldOf(int64_t id) { return Chests->Find(id).value_or(Chest()).Gold; }

    const TempFolder Folder;
    const std::string File = Folder / "store.db";
    const base::Ref<Duskel::Async::ThreadSyncContext> Context = base::Make<Duskel::Async::ThreadSyncContext>();
    base::Ref<Store> Database;
    std::optional<Records<Chest>> Chests;
};

TEST_F(StoreTest, KeepsCommittedTransactions) {
    OpenStore();
    std::vector<std::string> notifications;
    const auto give = [&](int32_t gold, bool isCommitted) {
        Store::StoreTransaction transaction(*Database);
        Chests->Put(1, {"Ann", GoldOf(1) + gold}, "ann");
        Database->RunAfterCommit([&notifications, gold] { notifications.push_back(std::to_string(gold)); });
        EXPECT_THAT(notifications, testing::Not(testing::Contains(std::to_string(gold)))); // only after the commit
        if (isCommitted) transaction.Commit();
    };
    give(5, true);
    give(70, false);
    give(600, true);
    EXPECT_THAT(notifications, ElementsAre("5", "600"));
    OpenStore();
    EXPECT_EQ(GoldOf(1), 605);
    EXPECT_EQ(Chests->FindByKey("ann")->Owner, "Ann");
    EXPECT_THROW(Chests->Put(2, {}, "ann"), DatabaseException); // keys must be unique
    const int64_t id = Chests->NewId(100);
    Chests->Put(id, {});
    Chests->Remove(id);
    EXPECT_EQ(id, 100);
    EXPECT_EQ(Chests->NewId(100), 101);
}

TEST_F(StoreTest, LosesAtMostTheLastSecond) {
    base::ManualClock clock;
    base::ManualTimers timers;
    OpenStore();
    Chests->Put(Chests->NewId(), {"Ann", 5}); // no callback waits for it, so it is saved a second later
    clock.Advance(std::chrono::seconds(1));
    timers.RunDue();
    Context->Tick();
    Chests->Put(1, {"Ann", 6});
    const int64_t lostId = Chests->NewId();
    const TempFolder afterTheCrash;
    std::filesystem::copy(Folder.Path, afterTheCrash.Path);
    Records<Chest> restoredChests(base::Make<Store>(afterTheCrash / "store.db", Context), "chests");
    EXPECT_EQ(restoredChests.Find(1)->Gold, 5);
    EXPECT_GT(restoredChests.NewId(), lostId) << "somebody may still know the lost chest by this number";
}

TEST_F(StoreTest, QuarantinesUnreadableRecordsAndFiles) {
    OpenStore();
    for (int32_t i : {1, 2, 3}) Chests->Put(i, {"Owner", i});
    Database->Put("chests", 2, "", "{\"Gold\": tw");
    EXPECT_EQ(Chests->All().size(), 2);
    EXPECT_FALSE(Chests->Find(2));
    Chests->Put(2, {"Somebody else", 20});
    EXPECT_EQ(Chests->All().size(), 3);

    base::ManualClock clock;
    for (int i = 0; i < 2; ++i) {
        Database = nullptr;
        Chests.reset();
        base::WriteFile(File, base::AsBytes("This isn't a database."));
        clock.Advance(std::chrono::seconds(1));
        OpenStore();
        EXPECT_THAT(Chests->All(), IsEmpty());
    }
    const auto isQuarantined = [](const auto& entry) {
        return entry.path().string().find(".damaged-") != std::string::npos;
    };
    EXPECT_EQ(std::ranges::count_if(std::filesystem::directory_iterator(Folder.Path), isQuarantined), 1)
        << "only the newest is kept";
}

/// A store with a backup. The gold in all chests has doubled since the backup was made.
struct DamagedStoreTest : StoreTest {
    static constexpr int32_t Count = 12;
    static constexpr size_t PageSize = 4096;

    DamagedStoreTest() {
        OpenStore();
        for (int32_t i = 1; i <= Count; ++i) PutChest(Chests->NewId(), i);
        Database->EnableBackups();
        Close();
        BackupBytes = base::ReadFile(File + ".copy");
        OpenStore();
        for (int32_t i = 1; i <= Count; ++i) PutChest(i, 2 * i);
        Close();
        IntactBytes = base::ReadFile(File);
    }
    /// Every tenth chest needs more than one page.
    void PutChest(int64_t id, int32_t gold) { Chests->Put(id, {std::string(id % 10 == 0 ? 9000 : 900, 'x'), gold}); }
    void Close() {
        Chests.reset();
        Database = nullptr;
    }
    /// Returns the file with some pages erased.
    static base::Bytes ErasePages(base::Bytes file, const std::set<size_t>& pages) {
        for (const size_t page : pages) std::fill_n(file.begin() + ptrdiff_t(page * PageSize), PageSize, uint8_t());
        return file;
    }
    using Files = std::map<std::string, base::Bytes>;
    void WriteFiles(const Files& files) const {
        std::filesystem::remove_all(Folder.Path);
        std::filesystem::create_directory(Folder.Path);
        for (const auto& [name, content] : files) base::File(Folder / name, base::File::Access::Replace).Write(content);
        // Servers that are killed leave the file behind that they were writing. It must not be used.
        base::File(File + ".new", base::File::Access::Replace).Write(BackupBytes);
    }
    Files ReadFiles() const {
        Files files;
        for (const auto& file : std::filesystem::directory_iterator(Folder.Path))
            if (file.path().extension() != ".new") files[file.path().filename()] = base::ReadFile(file);
        return files;
    }
    /// Returns how many chests have their latest values. The others must have those of the backup, and the loss must be
    /// reported.
    int32_t CountIntact() {
        int32_t intactCount = 0;
        for (int32_t i = 1; i <= Count; ++i) {
            const int32_t gold = GoldOf(i);
            EXPECT_TRUE(gold == i || gold == 2 * i) << gold << " in " << i;
            intactCount += gold == 2 * i;
        }
        EXPECT_GT(Chests->NewId(), Count);
        const StoreLoss loss = Database->PopLoss();
        EXPECT_TRUE(intactCount == Count || loss != StoreLoss::None);
        return intactCount;
    }

    base::Bytes BackupBytes, IntactBytes;
};

TEST_F(DamagedStoreTest, KeepsAllOtherPages) {
    int32_t fatalPages = 0; // pages without which more than five chests are lost
    for (size_t page = 0; page < IntactBytes.size() / PageSize; ++page) {
        SCOPED_TRACE(page);
        WriteFiles({{"store.db", ErasePages(IntactBytes, {page})}, {"store.db.copy", BackupBytes}});
        OpenStore();
        fatalPages += CountIntact() < Count - 5;
        Close();
        WriteFiles({{"store.db", ErasePages(IntactBytes, {page})}});
        OpenStore();
        fatalPages += Chests->All().size() < Count - 5;
        Close();
    }
    EXPECT_LE(fatalPages, 2 * 2)
        << "with and without a backup, only two pages are needed to find all others: the first one, and the root of "
           "the records";
}

/// The damage also includes a row with an impossible ID: a repair that tries all IDs up to it would never end.
TEST_F(DamagedStoreTest, KeepsRecordsWhoseIndexIsDamagedToo) {
    sqlite3* database = nullptr;
    sqlite3_open(File.c_str(), &database);
    const char* const change = "INSERT INTO records (rowid, kind, id, record) VALUES (89230487366506, 'old', 1, '{}')";
    ASSERT_EQ(sqlite3_exec(database, change, nullptr, nullptr, nullptr), SQLITE_OK);
    sqlite3_close(database);
    const base::Bytes original = base::ReadFile(File);
    for (const size_t erased : {PageSize, PageSize / 2}) // half an index can be read, but seems to lack records
        for (size_t page = 3; page < original.size() / PageSize; ++page) {
            SCOPED_TRACE(page);
            base::Bytes file = original;
            std::fill_n(file.begin() + ptrdiff_t(3 * PageSize - erased), erased, uint8_t());
            std::fill_n(file.begin() + ptrdiff_t(page * PageSize + PageSize / 2), PageSize / 2, uint8_t());
            WriteFiles({{"store.db", file}, {"store.db.copy", BackupBytes}});
            OpenStore();
            CountIntact();
            Close();
        }
}

/// Previous versions kept all replays. When the servers delete the old ones, the file shrinks, but the backup next to
/// it is still from before.
TEST_F(DamagedStoreTest, IsRepairedFromItsBackupAfterItHasShrunk) {
    WriteFiles({{"store.db", IntactBytes}});
    OpenStore();
    std::optional<Records<Chest>> oldRecords(std::in_place, Database, "old");
    for (int32_t i = 1; i <= 200; ++i) oldRecords->Put(i, {std::string(9000, 'x'), i});
    for (int32_t i = 1; i <= Count; ++i) PutChest(i, i);
    Database->EnableBackups();
    oldRecords.reset();
    Close();
    OpenStore();
    for (int32_t i = 1; i <= Count; ++i) PutChest(i, 2 * i);
    oldRecords.emplace(Database, "old");
    const auto previousSize = file_size(std::filesystem::path(File));
    oldRecords->KeepNewest(3);
    Database->PurgeLogOnSave();
    EXPECT_EQ(oldRecords->All().size(), 3);
    EXPECT_EQ(oldRecords->All().front().Gold, 198);
    oldRecords.reset();
    Close();
    EXPECT_LT(file_size(std::filesystem::path(File)), previousSize / 5);
    Files files = ReadFiles();
    const base::Bytes intactFile = files["store.db"];
    for (size_t page = 0; page < intactFile.size() / PageSize; ++page) {
        SCOPED_TRACE(page);
        files["store.db"] = ErasePages(intactFile, {page});
        WriteFiles(files);
        OpenStore();
        CountIntact();
        Close();
    }
}

// ---- Unreadable disk sectors

/// What SQLite normally calls to read a file.
int (*const OriginalRead)(int, void*, size_t, off64_t) = [](int file, void* into, size_t size, off64_t offset) {
    return int(pread64(file, into, size, offset));
};
off64_t g_unreadableOffset = -1;
ino_t g_unreadableFile = 0;
ssize_t ReadFromBadDisk(int file, void* into, size_t size, off64_t offset) {
    struct stat about {};
    fstat(file, &about);
    if (about.st_ino != g_unreadableFile || offset > g_unreadableOffset || offset + off64_t(size) <= g_unreadableOffset)
        return OriginalRead(file, into, size, offset);
    errno = EIO;
    return -1;
}

TEST_F(DamagedStoreTest, StartsFromTheBackupIfTheDiskCannotBeRead) {
    sqlite3_vfs* const disk = sqlite3_vfs_find(nullptr);
    for (const char* call : {"pread", "pread64"})
        disk->xSetSystemCall(disk, call, reinterpret_cast<sqlite3_syscall_ptr>(&ReadFromBadDisk));
    for (const size_t page : {size_t(0), size_t(1), IntactBytes.size() / PageSize / 2}) {
        SCOPED_TRACE(page);
        WriteFiles({{"store.db", IntactBytes}, {"store.db.copy", BackupBytes}});
        struct stat about {};
        stat(File.c_str(), &about);
        g_unreadableFile = about.st_ino;
        g_unreadableOffset = off64_t(page * PageSize);
        OpenStore();
        CountIntact();
        Close();
    }
    for (const char* call : {"pread", "pread64"}) disk->xSetSystemCall(disk, call, nullptr);
}

TEST_F(DamagedStoreTest, NotifiesPlayersOnce) {
    WriteFiles({{"store.db", ErasePages(IntactBytes, {0})}, {"store.db.copy", BackupBytes}});
    for (int start = 0; start < 3; ++start) {
        OpenStore();
        const std::vector<ZR_Core::NewsDesc> news =
            DataLossNews(Database, ServerContent("content/server").Losses).News();
        ASSERT_EQ(news.size(), 1);
        EXPECT_THAT(news[0].EnglishJson, testing::HasSubstr("Some time was lost"));
    }
}

/// The changes are still in the write-ahead log when the servers are killed.
TEST_F(DamagedStoreTest, ReportsThatTheLastChangesAreLost) {
    WriteFiles({{"store.db", BackupBytes}, {"store.db.copy", BackupBytes}});
    OpenStore();
    // Without two later changes, a lost one would look like a write that was interrupted.
    for (int32_t i = 1; i <= Count + 2; ++i) {
        PutChest(i, 2 * i);
        Database->Save();
    }
    const Files filesWhenKilled = ReadFiles();
    Close();
    const base::Bytes& log = filesWhenKilled.at("store.db-wal");
    ASSERT_GT(log.size(), Count * PageSize);
    for (size_t page = 0; page < log.size() / PageSize; ++page) {
        SCOPED_TRACE(page);
        Files files = filesWhenKilled;
        files["store.db-wal"] = ErasePages(log, {page});
        WriteFiles(files);
        OpenStore();
        CountIntact();
        OpenStore();
        EXPECT_EQ(Database->PopLoss(), StoreLoss::None) << "the loss was already reported";
        Close();
    }
}

/// The servers were killed, and the disk has lost the last changes without a trace.
TEST_F(DamagedStoreTest, ContinuesFromItsBackupIfThatIsNewer) {
    WriteFiles({{"store.db", IntactBytes}});
    OpenStore();
    Database->EnableBackups();
    Close();
    WriteFiles({{"store.db", BackupBytes}, {"store.db-wal", {}}, {"store.db.copy", base::ReadFile(File + ".copy")}});
    OpenStore();
    EXPECT_EQ(CountIntact(), Count);
}

TEST_F(DamagedStoreTest, NeverReplacesABackupWithAnEmptyFile) {
    for (const Files& files :
         {Files{{"store.db.copy", BackupBytes}}, Files{{"store.db", {}}, {"store.db.copy", BackupBytes}}}) {
        WriteFiles(files);
        OpenStore();
        Database->EnableBackups();
        EXPECT_EQ(GoldOf(Count), Count);
        EXPECT_EQ(Database->PopLoss(), StoreLoss::SinceTheCopy);
        Close();
        std::filesystem::remove(File);
        OpenStore();
        EXPECT_EQ(GoldOf(Count), Count);
        Close();
    }
}

TEST_F(DamagedStoreTest, OpensWhateverIsDamaged) {
    std::mt19937 random(7);
    const auto choosePages = [&](const base::Bytes& file) {
        std::set<size_t> pages;
        for (size_t i = random() % 10; i > 0; --i) pages.insert(random() % (file.size() / PageSize));
        return pages;
    };
    for (int i = 0; i < 20; ++i) {
        SCOPED_TRACE(i);
        Files files{{"store.db", ErasePages(IntactBytes, choosePages(IntactBytes))}, {"store.db.copy", BackupBytes}};
        WriteFiles(files);
        OpenStore();
        CountIntact();
        Close();
        files["store.db.copy"] = ErasePages(BackupBytes, choosePages(BackupBytes));
        for (int j = 0; j < 10; ++j) files["store.db"][random() % IntactBytes.size()] ^= 1;
        WriteFiles(files);
        OpenStore();
        const int64_t id = Chests->NewId();
        EXPECT_FALSE(Chests->Find(id));
        Chests->Put(id, {"Newcomer", 7});
        OpenStore();
        EXPECT_EQ(GoldOf(id), 7);
        Close();
    }
}

TEST_F(DamagedStoreTest, LosesNothingMoreIfTheRepairIsInterrupted) {
    // The servers start, repair their data, make a backup, and shut down.
    const auto runServers = [this] {
        try {
            OpenStore();
            Database->EnableBackups();
            PutChest(1, 2);
            Close();
        } catch (const base::IOException&) { // the disk is full
        }
    };
    const Files damaged{{"store.db", ErasePages(IntactBytes, {5, 7})}, {"store.db.copy", BackupBytes}};
    WriteFiles(damaged);
    OpenStore();
    const int32_t intactCount = CountIntact();
    Close();

    std::set<Files> states;
    std::vector<int> steps; // the steps before which something has changed
    WriteFiles(damaged);
    InspectEachStep(runServers, [&, step = 0]() mutable {
        if (states.insert(ReadFiles()).second) steps.push_back(step);
        ++step;
    });
    EXPECT_GT(steps.size(), 10);
    for (const int step : steps) {
        WriteFiles(damaged);
        RunWithFullDisk(step, runServers);
        states.insert(ReadFiles());
    }
    for (const Files& state : states) {
        WriteFiles(state);
        OpenStore();
        EXPECT_GE(CountIntact(), intactCount);
        Close();
    }
}

TEST_F(StoreTest, DeletesDataFromItsBackupToo) {
    OpenStore();
    const auto isStored = [this] {
        return std::ranges::any_of(ReadTextsIn(Folder.Path),
                                   [](const std::string& text) { return text.find("Sigrunhild") != text.npos; });
    };
    base::ManualClock clock;
    base::ManualTimers timers;
    Chests->Put(1, {"Sigrunhild"});
    Database->EnableBackups();
    OpenStore();
    EXPECT_TRUE(isStored());
    Database->EnableBackups();
    Chests->Remove(1);
    Database->PurgeLogOnSave();
    Database->Save();
    clock.Advance(std::chrono::seconds(1));
    timers.RunDue();
    Context->Tick();
    WaitUntil([&] { return !isStored(); });
}

/// When SQLite moves records within a page, it leaves copies behind. These records make it do so.
TEST_F(StoreTest, LeavesNoCopyOfDeletedData) {
    OpenStore();
    std::minstd_rand random(115);
    const auto text = [&](size_t minimum, size_t range) { return std::string(minimum + random() % range, 'x'); };
    constexpr int32_t Last = 40;
    for (int32_t i = 1; i <= Last; ++i) {
        Chests->Put(i, {(i % 2 == 0 ? "Sigrunhild" : "") + text(0, 300)});
        if (i % 4 == 0) Chests->Put(1, {text(900, 1500)});
    }
    Database->Save();
    for (int32_t i = 2; i <= Last; i += 2) Chests->Remove(i);
    Database->PurgeLogOnSave();
    Database->Save();
    for (const std::string& file : ReadTextsIn(Folder.Path)) EXPECT_EQ(file.find("Sigrunhild"), file.npos);
}

/// The last attempt has deleted the records, but the disk had no space for the smaller file.
TEST_F(StoreTest, ShrinksAsSoonAsTheDiskHasSpace) {
    OpenStore();
    for (int32_t i = 1; i <= 50; ++i) Chests->Put(i, {std::string(9000, 'x')});
    Database->KeepNewest("chests", 3);
    OpenStore();
    const auto previousSize = file_size(std::filesystem::path(File));
    Database->EnableBackups();
    OpenStore();
    EXPECT_LT(file_size(std::filesystem::path(File)), previousSize / 5);
}

/// SQLite writes each new log over the previous one, so the end of the file may still be from an older log.
TEST_F(StoreTest, ALongLogIsNotReportedAsALoss) {
    const auto runServers = [this] {
        OpenStore();
        for (int32_t i = 0; i < 400; ++i) {
            Chests->Put(i, {std::string(9000, 'x'), i});
            Database->Save();
        }
    };
    std::vector<std::unique_ptr<TempFolder>> snapshots;
    std::string lastHeader;
    InspectEachStep(runServers, [&] {
        const std::string log = File + "-wal";
        if (!std::filesystem::exists(log)) return;
        std::string header(32, '\0');
        std::ifstream(log).read(header.data(), std::ssize(header));
        if (std::exchange(lastHeader, header) == header) return;
        snapshots.push_back(std::make_unique<TempFolder>());
        std::filesystem::copy(Folder.Path, snapshots.back()->Path);
    });
    EXPECT_GT(snapshots.size(), 2);
    for (const auto& folder : snapshots)
        EXPECT_EQ(base::Make<Store>(*folder / "store.db", Context)->PopLoss(), StoreLoss::None);
}

TEST_F(StoreTest, BelongsToOneProcess) {
    OpenStore();
    EXPECT_THROW(Store other(File), base::FileInUseException);
}

}
}
