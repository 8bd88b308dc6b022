/*
 * Checks that settings and secrets survive restarts, damage, kills and several writers at once.
 * Each test works in its own temporary folder and usually opens a second DeviceStore there, which
 * shows what has really reached the disk. A store writes its changes on Save, on SaveInBackground
 * and when it is destroyed, so the scopes of the stores are part of the tests. The settings file
 * is accompanied by a key file, a lock file and the former settings, which serve as a fallback.
 */
#include "engine/device/DeviceStore.h"

#include "KillAtEachStep.h"
#include "TempFolder.h"
#include "WaitUntil.h"
#include "base/File.h"
#include "logging/Debug.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

using std::filesystem::perms;

// Folder must stay the first member, because the two paths are built from it and members are
// initialized in the order of their declaration.
struct DeviceStoreTest : testing::Test {
    TempFolder Folder;
    const std::string File = Folder / "settings";
    const std::string Key = Folder / "settings.key";
};

TEST_F(DeviceStoreTest, RemembersSavedValues) {
    // The length is passed because the key contains a zero byte, at which a C string would end.
    const std::string longText(999'999, 'x'), oddKey("\xED\xA0\x80\0 / %", 8);
    {
        DeviceStore store(Folder.Path);
        store.SetInt("count", -5);
        store.SetFloat("volume", 0.1f);
        store.SetString(oddKey, longText);
        store.SetString("gone", "1");
        store.SetSecret("token", "T");
        store.SetSecret("password", "P");
        store.Save();
        // These changes come after Save, so they reach the disk only through the destructor at the
        // end of this block.
        store.DeleteKey("gone");
        store.SetSecret("password", "");
        EXPECT_FALSE(store.HasKey("gone"));
    }
    DeviceStore store(Folder.Path);
    EXPECT_EQ(BX::Core::Engine::LocalPrefs().GetInt("count"), -5); // the same store
    EXPECT_EQ(store.GetFloat("volume"), 0.1f);
    EXPECT_EQ(store.GetString(oddKey), longText);
    EXPECT_FALSE(store.HasKey("gone"));
    // Secrets are kept apart from ordinary values: HasKey doesn't see them, and DeleteAll below
    // leaves them alone.
    EXPECT_FALSE(store.HasKey("token"));

    store.SetString("count", "many"); // replaces the number
    // A value of another type counts as missing, so the default of 7 is returned.
    EXPECT_EQ(store.GetInt("count", 7), 7);
    EXPECT_EQ(store.GetString("count"), "many");

    store.DeleteAll();
    EXPECT_FALSE(store.HasKey("volume"));
    EXPECT_EQ(store.GetSecret("token"), "T");
    EXPECT_EQ(store.GetSecret("password"), "");
}

TEST_F(DeviceStoreTest, SavesInTheBackground) {
    DeviceStore store(Folder.Path);
    store.SetInt("a", 1);
    store.Save();
    // Opens a new store for each call, so it reads the disk and not the memory of the store under
    // test.
    const auto saved = [&] { return DeviceStore(Folder.Path).GetInt("a"); };
    store.SetInt("a", 2);
    store.SaveInBackground();
    WaitUntil([&] { return saved() == 2; });
    for (int i = 3; i < 100; ++i) {
        store.SetInt("a", i);
        store.SaveInBackground();
    }
    // Many background saves may still be pending here. None of them may overwrite the 100 with an
    // older number after Save has returned.
    store.SetInt("a", 100);
    store.Save();
    EXPECT_EQ(saved(), 100);
}

TEST_F(DeviceStoreTest, SavingUsesFewThreads) {
    const auto countThreads = [] {
        // Linux lists each thread of the process as an entry in this folder.
        return std::ranges::distance(std::filesystem::directory_iterator("/proc/self/task"));
    };
    DeviceStore store(Folder.Path);
    // It is declared after the store and therefore closed before it, so the lock is free again
    // when the store's destructor saves.
    const base::File other(File + ".lock", base::File::Access::Update,
                           base::FilePermissions::OwnerOnly); // another copy of the game is saving
    store.SaveInBackground();
    const auto initialCount = countThreads();
    // The lock blocks saving for the whole loop, about half a second. If each request had its own
    // waiting thread, there would be some 50 more.
    for (int i = 0; i < 50; ++i) {
        store.SetInt("a", i);
        store.SaveInBackground();
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    EXPECT_LE(countThreads() - initialCount, 8); // the pool's default threads may start in the meantime
}

TEST_F(DeviceStoreTest, ContinuesWhileNothingCanBeSaved) {
    std::filesystem::create_directory(Key); // instead of the file with the key
    DeviceStore store(Folder.Path);
    store.SetInt("a", 1);
    store.SaveInBackground();
    // The background save may run before or after this line. In both cases the value must stay in
    // memory until Save can write it.
    std::filesystem::remove(Key);
    store.Save();
    EXPECT_EQ(DeviceStore(Folder.Path).GetInt("a"), 1);
}

TEST_F(DeviceStoreTest, OnlyTheUserCanReadItsFiles) {
    DeviceStore store(Folder.Path);
    store.SetSecret("PlayerToken", "open sesame");
    store.Save();
    EXPECT_EQ(std::filesystem::status(File).permissions(), perms::owner_read | perms::owner_write);
    EXPECT_EQ(std::filesystem::status(Key).permissions(), perms::owner_read | perms::owner_write);
    const std::string content = base::ReadTextFile(File);
    // Neither the secret nor its name may be readable in the file.
    EXPECT_EQ(content.find("sesame"), std::string::npos);
    EXPECT_EQ(content.find("PlayerToken"), std::string::npos);
}

TEST_F(DeviceStoreTest, ADamagedFileIsReplacedByThePreviousOne) {
    // The temporary store saves in its destructor, at the end of this statement. The file then has
    // 1, and the 2 saved by the previous round becomes the former state.
    const auto makeStore = [&] { DeviceStore(Folder.Path).SetInt("a", 1); };
    constexpr int NoValue = 0, PreviousValue = 2;
    // The cases depend on their order. The first has nothing to fall back on, while the next two
    // find the 2 from the round before. Without a usable key the former file can't be read either,
    // so the last two yield 0.
    const std::pair<std::function<void()>, int> damages[] = {
        {[&] { std::filesystem::resize_file(File, 10); }, NoValue}, // there is no previous file
        {[&] { std::filesystem::resize_file(File, 0); }, PreviousValue},
        {[&] {
             base::Bytes content = base::ReadFile(File);
             content[content.size() / 2] ^= 1;
             base::WriteFile(File, content);
         },
         PreviousValue},
        {[&] { std::filesystem::remove(Key); }, NoValue},
        {[&] { std::filesystem::resize_file(Key, 31); }, NoValue},
    };
    int reports = 0;
    Subscriptions subscriptions;
    subscriptions.Add(Debug::EventLog, [&](const std::string&, const base::Object*, LogType) { ++reports; });
    for (const auto& damage : damages) {
        SCOPED_TRACE(&damage - damages);
        makeStore();
        damage.first();
        // Must be read before the store is opened, because opening it moves the damaged file away.
        const base::Bytes damaged = base::ReadFile(File);
        DeviceStore store(Folder.Path);
        EXPECT_EQ(store.GetInt("a"), damage.second);
        // The position in the array gives the suffix: the first file is "settings.damaged", the
        // second "settings.damaged.2".
        const size_t number = &damage - damages + 1; // each damaged file is kept
        EXPECT_EQ(base::ReadFile(File + ".damaged" + (number > 1 ? "." + std::to_string(number) : "")), damaged);
        store.SetInt("a", PreviousValue);
        store.Save();
        EXPECT_EQ(DeviceStore(Folder.Path).GetInt("a"), PreviousValue);
    }
    EXPECT_EQ(reports, std::size(damages));

    // Without the file, the previous one is used. Its values are still there at the next start.
    makeStore();
    std::filesystem::remove(File);
    for (int start = 0; start < 2; ++start) {
        DeviceStore store(Folder.Path);
        EXPECT_EQ(store.GetInt("a"), PreviousValue);
        // Makes the destructor save, so the second start reads a file that was written after the
        // fallback.
        store.SetInt("b", start);
    }
}

TEST_F(DeviceStoreTest, AKillAtAnyMomentLeavesTheOldOrTheNewState) {
    // All three values are derived from one number, so a mixture of two states would be noticed.
    // For 12, the text consists of the digit 2 and the secret is "12".
    const auto change = [&](int number) {
        DeviceStore store(Folder.Path);
        store.SetInt("a", number);
        store.SetString("b", std::string(100'000, char('0' + number % 10)));
        store.SetSecret("c", std::to_string(number));
        store.Save();
    };
    int lastNumber = 0;
    const auto killAtEachStep = [&] {
        std::set<int> changes;
        bool wasKilled = true;
        // Each run is killed one step later than the previous one, until a run gets to its end.
        for (int step = 0; wasKilled; ++step) {
            wasKilled = RunAndKillAtStep(step, [&] { change(lastNumber + 1); });
            const DeviceStore store(Folder.Path);
            const int number = store.GetInt("a");
            EXPECT_EQ(store.GetString("b"), number ? std::string(100'000, char('0' + number % 10)) : "") << step;
            EXPECT_EQ(store.GetSecret("c"), number ? std::to_string(number) : "") << step;
            // The difference is 0 if the old state was found and 1 if the new one was. From 3, a
            // run tries to write 4; if that succeeds, the next run tries 5. A lost state would
            // give a negative number.
            changes.insert(number - std::exchange(lastNumber, number));
        }
        EXPECT_EQ(changes, std::set({0, 1}));
    };
    killAtEachStep(); // the very first start
    killAtEachStep(); // and one with existing settings
    std::set<std::string> files;
    for (const auto& entry : std::filesystem::directory_iterator(Folder.Path)) files.insert(entry.path().filename());
    // No temporary or damaged files may be left behind by the kills.
    EXPECT_EQ(files, (std::set<std::string>{"settings", "settings.former", "settings.key", "settings.lock"}));
}

TEST_F(DeviceStoreTest, UnreadableFilesAreKept) {
    DeviceStore(Folder.Path).SetInt("a", 1);
    const std::string hidden = Folder / "hidden";
    std::filesystem::rename(File, hidden);
    std::filesystem::create_directory(File); // a folder can't be read as a file
    {
        DeviceStore store(Folder.Path);
        EXPECT_FALSE(store.HasKey("a"));
        store.SetInt("b", 2);
        store.Save();
        EXPECT_FALSE(store.IsSaved());
        // The real file returns before the store is destroyed. Its destructor then has to add "b"
        // to the file's values instead of replacing them.
        std::filesystem::remove(File);
        std::filesystem::rename(hidden, File);
    }
    const DeviceStore store(Folder.Path);
    EXPECT_EQ(store.GetInt("a"), 1);
    EXPECT_EQ(store.GetInt("b"), 2);
}

TEST_F(DeviceStoreTest, TwoCopiesKeepEachOthersValues) {
    DeviceStore(Folder.Path).SetInt("old", 1);
    {
        // Both stores have loaded "old". When the second one saves, it may write only its own
        // changes, or it would bring back the value that the first has deleted.
        DeviceStore one(Folder.Path), other(Folder.Path);
        one.SetInt("one", 1);
        one.SetSecret("token", "T");
        one.DeleteKey("old");
        other.SetInt("other", 2);
        one.Save();
        other.SaveInBackground();
        other.Save();
        one.SetInt("one", 3);
    }
    const DeviceStore store(Folder.Path);
    EXPECT_EQ(store.GetInt("one"), 3);
    EXPECT_EQ(store.GetInt("other"), 2);
    EXPECT_EQ(store.GetSecret("token"), "T");
    EXPECT_FALSE(store.HasKey("old"));
}

TEST_F(DeviceStoreTest, SeveralProcessesCanShareTheFolder) {
    for (int round = 0; round < 3; ++round) {
        pid_t copies[4];
        for (pid_t& copy : copies) {
            copy = fork();
            // The parent goes on to start the next copy, and only the child runs the rest of the
            // body.
            if (copy != 0) continue;
            DeviceStore store(Folder.Path);
            for (int i = 0; i < 10; ++i) {
                store.SetInt("number", i);
                store.SetString("text", std::string(100'000, char('a' + i)));
                store.Save();
            }
            // Ends the child without running destructors or the rest of the tests, so everything
            // has to be on disk after the last Save.
            _exit(0);
        }
        for (const pid_t copy : copies)
            while (waitpid(copy, nullptr, WNOHANG) == 0) DeviceStore(Folder.Path).GetInt("number");
        EXPECT_EQ(DeviceStore(Folder.Path).GetInt("number"), 9);
        EXPECT_FALSE(std::filesystem::exists(File + ".damaged"));
        // The next round starts without settings and key, so its processes also compete to create
        // them.
        std::filesystem::remove(File);
        std::filesystem::remove(Key);
    }
}

}
}
