/*
 * Installs small versions of a balance into a temporary folder and checks that it holds one
 * complete version at any time, even if an update is refused, runs out of space or is killed
 * halfway. The tests reopen the folder for nearly every call, so what they see comes from the disk
 * and not from the memory of an earlier object.
 */
#include "game/balance/BalanceFolder.h"

#include "KillAtEachStep.h"
#include "TempFolder.h"
#include "base/File.h"
#include "core/serialization/JsonSerializer.h"
#include "core/utils/CryptoUtils.h"
#include "core/utils/DefaultCrypter.h"

#include <gtest/gtest.h>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/syscall.h>

namespace ZR_Core {
namespace {

constexpr char List[] = "update_info.json";

/// A version of the balance that differs from the previous one in a single file.
struct BalanceUpdate {
    // The list is serialized last, because it contains the hashes that Add() collects. The order
    // of Files is therefore ranks, recipes, list, and the tests pick them by index.
    explicit BalanceUpdate(int32_t version) {
        Info.Version = version;
        Add("ranks.json", "[]");
        Add("recipes.json", "[" + std::to_string(version) + "]");
        Files.push_back({List, base::ToBytes(base::AsBytes(JsonSerializer::ToJson(Info)))});
    }
    // When called after the constructor, this extends Info and Files, but not the list that has
    // already been serialized.
    void Add(const std::string& name, const std::string& content) {
        Info.HashesByFileName.Add(name, BX::Core::CryptoUtils::GetMD5Hash(content));
        Files.push_back({name, base::ToBytes(base::AsBytes(content))});
    }
    GameSettingsUpdateInfo Info;
    std::vector<base::PackedFile> Files;
};

struct BalanceFolderTest : testing::Test {
    // Runs before the first fixture is constructed, and so before First and Second compute their
    // hashes.
    static void SetUpTestSuite() { BX::Core::DefaultCrypter::Install(); }

    /// Opens the folder as at the start of the program.
    BalanceFolder Open() const {
        // Repair() comes before any other use, so leftovers of an interrupted update are dealt
        // with first.
        const BalanceFolder folder(Temp / "Json", List);
        folder.Repair();
        return folder;
    }
    std::string Read(const std::string& name) const { return base::ReadTextFile(Temp / "Json/" + name); }

    const TempFolder Temp;
    const BalanceUpdate First{1}, Second{2};
};

TEST_F(BalanceFolderTest, ContainsTheInstalledVersion) {
    EXPECT_EQ(Open().Version(), std::nullopt);
    EXPECT_EQ(Open().FindOutdated(First.Info), (BXList<std::string>{"ranks.json", "recipes.json"}));
    Open().Install(First.Info, First.Files);
    base::WriteFile(Temp / "Json/notes.txt", base::AsBytes("mine"));
    EXPECT_EQ(Open().Version(), 1);
    // "ranks.json" is "[]" in both versions, so its hash still matches. "recipes.json" changes
    // from "[1]" to "[2]".
    EXPECT_EQ(Open().FindOutdated(Second.Info), BXList<std::string>{"recipes.json"});
    // Passes just the changed file and the list; the unchanged one has to be taken over from the
    // installed version.
    Open().Install(Second.Info, {Second.Files[1], Second.Files[2]});
    EXPECT_EQ(Open().Version(), 2);
    EXPECT_EQ(Read("recipes.json"), "[2]");
    // Files that aren't part of the balance survive an update.
    EXPECT_EQ(Read("notes.txt"), "mine");

    // A list that can't be parsed counts as no installed version rather than as an error.
    base::WriteFile(Temp / "Json/" + List, base::AsBytes("{"));
    EXPECT_EQ(Open().Version(), std::nullopt);
}

TEST_F(BalanceFolderTest, IsUnchangedAfterAFailedUpdate) {
    Open().Install(First.Info, First.Files);
    const auto expectRefusal = [&](const BalanceUpdate& update, const std::vector<base::PackedFile>& files) {
        EXPECT_THROW(Open().Install(update.Info, files), base::IOException);
        EXPECT_EQ(Open().Version(), 1);
        EXPECT_TRUE(Open().FindOutdated(First.Info).empty());
        // A refused update mustn't leave a half-filled folder behind next to the real one.
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(Temp.Path), {}), 1); // only the folder "Json"
    };
    expectRefusal(Second, {Second.Files[0], Second.Files[2]}); // a file is missing
    BalanceUpdate wrong(2);
    // The file is present, but its content no longer matches the hash in Info.
    wrong.Files[1].Content = {'!'};
    expectRefusal(wrong, wrong.Files);
    // Names have to denote a file directly in the folder, so paths upwards, absolute ones,
    // subfolders and empty names are refused.
    for (const std::string name : {"../recipes.json", "/tmp/recipes.json", "a/recipes.json", "..", ""}) {
        BalanceUpdate unsafe(2);
        unsafe.Add(name, "[]");
        expectRefusal(unsafe, unsafe.Files);
        EXPECT_THROW(Open().FindOutdated(unsafe.Info), base::IOException) << name;
    }

    // Writing beyond the size limit raises this signal, which would end the process. If it's
    // ignored, the write fails with an error instead.
    signal(SIGXFSZ, SIG_IGN);
    // The limit of zero is just the soft one. Lowering the hard limit too would prevent an
    // unprivileged process from raising it again.
    const rlimit noSpace{0, RLIM_INFINITY}, unlimited{RLIM_INFINITY, RLIM_INFINITY};
    setrlimit(RLIMIT_FSIZE, &noSpace); // like a full disk
    EXPECT_THROW(Open().Install(Second.Info, Second.Files), base::IOException);
    setrlimit(RLIMIT_FSIZE, &unlimited);
    EXPECT_EQ(Open().Version(), 1);
}

/// Simulates a file system without links and without an atomic exchange of folders. This can't be undone, so call it in
/// a child process.
void UsePlainFileSystem() {
    // The jumps count the instructions to skip: renameat2 lands on the EINVAL line, link on the
    // EPERM line, and other calls fall through to ALLOW. These are the errors that Linux reports
    // where a file system lacks the feature.
    sock_filter filter[]{BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
                         BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_renameat2, 2, 0),
                         BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_link, 2, 0),
                         BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW),
                         BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EINVAL),
                         BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EPERM)};
    const sock_fprog program{std::size(filter), filter};
    // Without this, an unprivileged process may not install a filter.
    prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0);
    prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program);
}

TEST_F(BalanceFolderTest, IsOldOrNewAfterAnInterruptedUpdate) {
    for (const bool isPlain : {false, true}) {
        Open().Install(First.Info, First.Files);
        int kills = 0;
        const auto update = [&] {
            if (isPlain) UsePlainFileSystem();
            Open().Install(Second.Info, Second.Files);
        };
        // Each round interrupts the update one step later, until a run gets through without being
        // killed and the loop ends.
        while (RunAndKillAtStep(kills, update)) {
            ++kills;
            const std::optional<int32_t> version = Open().Version();
            // If there's no readable version, this picks First, and the assertion below fails.
            const BalanceUpdate& installed = version == 2 ? Second : First;
            ASSERT_EQ(version, installed.Info.Version);
            ASSERT_TRUE(Open().FindOutdated(installed.Info).empty());
            // The next round has to interrupt a real change from 1 to 2, so a completed update is
            // reverted first.
            if (version == 2) Open().Install(First.Info, First.Files);
        }
        // Guards against a loop that ends at once and would have tested nothing.
        EXPECT_GT(kills, 10);
        EXPECT_EQ(Open().Version(), 2);
    }
}

}
}
