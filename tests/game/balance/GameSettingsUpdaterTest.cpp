/*
 * Runs the balance updater against a local web server and checks what ends up in a local folder.
 * The fixture installs version 1 and then publishes version 2, so a test starts with the server
 * one version ahead. Publish writes the files, the list of their hashes and the archive; Update
 * runs one download to its end and turns a failure into text; GetInstalledVersion reads the folder
 * back. The server's address is a global setting, which the constructor sets anew for each test.
 */
#include "game/balance/GameSettingsUpdater.h"

#include "WaitUntil.h"
#include "WebServer.h"
#include "async/TaskFunctions.h"
#include "base/File.h"
#include "base/ManualClock.h"
#include "core/utils/CryptoUtils.h"
#include "game/balance/BalanceFolder.h"
#include "game/data/web/HttpUtils.h"
#include "game/data/web/StaticSettings.h"

#include <gmock/gmock.h>

namespace ZR_Core {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

/// A web server with version 2 of a balance of three files, and a local folder with version 1.
struct GameSettingsUpdaterTest : testing::Test {
    static void SetUpTestSuite() { Utils::StaticSettings::Init({}); }

    // The order matters: the address and the server's folder have to be there before the first
    // Publish, and version 1 has to be installed before version 2 replaces it on the server.
    GameSettingsUpdaterTest() {
        HTTP::Utils::UpdateServerUrl = Server.Url("/support/");
        std::filesystem::create_directories(ServerFolder);
        Publish(1);
        Update(1);
        Publish(2);
    }

    /// Publishes a version on the server. Each file contains the version's number.
    void Publish(int32_t version) {
        std::vector<base::PackedFile> files;
        std::string list;
        for (const std::string name : {"drakkars.json", "ranks.json", "recipes.json"}) {
            const std::string content = "[" + std::to_string(version) + "]";
            // Adds an entry such as "ranks.json":"<MD5 of [2]>", with a comma before it unless it
            // is the first. The three files of a version have equal contents and therefore equal
            // hashes.
            list +=
                (list.empty() ? "" : ",") + ("\"" + name + "\":\"" + BX::Core::CryptoUtils::GetMD5Hash(content)) + "\"";
            // The archive gets the same bytes as the separate files, so both formats must lead to
            // the same installed version.
            files.push_back({name, base::ToBytes(base::AsBytes(content))});
            AddServerFile(name, content);
        }
        AddServerFile("update_info.json",
                      "{\"Version\":" + std::to_string(version) + ",\"HashesByFileName\":{" + list + "}}");
        AddServerFile("update_compressed.zip", base::AsText(base::WriteZip(files)));
    }
    void AddServerFile(const std::string& name, std::string_view content) const {
        base::WriteFile(ServerFolder + "/" + name, base::AsBytes(content));
    }

    enum class Form { Files, Archive };
    /// Returns the error message, or an empty text.
    std::string Update(int32_t version, Form form = Form::Files, std::function<void(float)> onProgress = {}) const {
        const auto update = GameSettingsUpdater::DownloadUpdateAsync(
            {.Version = version, .UpdatePath = LocalFolder / "Json", .Compressed = form == Form::Archive}, {},
            onProgress);
        // The download is asynchronous. GetResult then rethrows its error, which becomes the
        // returned text if it is a base::Exception; other exceptions escape and fail the test.
        Duskel::Async::Wait(update);
        try {
            update.GetResult();
            return "";
        } catch (const base::Exception& error) {
            return error.ToString();
        }
    }
    /// Returns the version of the local files, or -1 if they are inconsistent.
    int32_t GetInstalledVersion() const {
        const std::optional<int32_t> version = BalanceFolder(LocalFolder / "Json", "update_info.json").Version();
        // A mixture is caught here: with version 2 in update_info.json and "[1]" still in
        // ranks.json, the result is -1.
        for (const std::string name : {"drakkars.json", "ranks.json", "recipes.json"})
            if (base::ReadTextFile(LocalFolder / "Json/" + name) != "[" + std::to_string(*version) + "]") return -1;
        return *version;
    }

    const WebServer Server{"location ~ stops { return 444; }"}; // the connection breaks off at "stops.json"
    const TempFolder LocalFolder;
    // This must stay declared below Server, because members are initialized in the order of their
    // declaration and this one reads Server.Folder.
    const std::string ServerFolder = Server.Folder / "support/static/balance_json";
};

TEST_F(GameSettingsUpdaterTest, InstallsAVersionInEitherFormat) {
    std::vector<float> progress;
    const auto recordProgress = [&](float fraction) { progress.push_back(fraction); };
    EXPECT_EQ(Update(2, Form::Files, recordProgress), "");
    EXPECT_EQ(GetInstalledVersion(), 2);
    // Separate files report progress after each of the three, while the archive below is a single
    // step and reports just 1.
    EXPECT_THAT(progress, ElementsAre(1.0f / 3, 2.0f / 3, 1));
    progress.clear();
    Publish(3);
    EXPECT_EQ(Update(3, Form::Archive, recordProgress), "");
    EXPECT_EQ(GetInstalledVersion(), 3);
    EXPECT_THAT(progress, ElementsAre(1));
}

TEST_F(GameSettingsUpdaterTest, DownloadsOnlyChangedFiles) {
    // The server can't deliver ranks.json any more, but the local copy already has the content of
    // version 2. The update succeeds because a file with the listed hash isn't requested.
    std::filesystem::remove(ServerFolder + "/ranks.json");
    base::WriteFile(LocalFolder / "Json/ranks.json", base::AsBytes("[2]"));
    EXPECT_EQ(Update(2), "");
    EXPECT_EQ(GetInstalledVersion(), 2);
    // With version 2 installed, a repeated update succeeds even without a server folder.
    std::filesystem::remove_all(ServerFolder);
    EXPECT_EQ(Update(2), "");
}

TEST_F(GameSettingsUpdaterTest, KeepsTheOldBalanceWhenTheServerFails) {
    EXPECT_THAT(Update(12), HasSubstr("Required update file version 12, downloaded version: 2"));
    // The list still has the hash of "[2]", so this content doesn't match it.
    AddServerFile("ranks.json", "[5]");
    EXPECT_THAT(Update(2), HasSubstr("Invalid hash for downloaded file: ranks.json! Downloaded file hash: "));
    // ranks.json still has the wrong content at this point, yet the missing file is the error that
    // gets reported.
    std::filesystem::remove(ServerFolder + "/recipes.json");
    EXPECT_THAT(Update(2),
                testing::AllOf(HasSubstr("Failed to download game balance file 'recipes.json'."), HasSubstr("404")));
    for (const std::string& archive : {std::string("PK!"), std::string()}) {
        AddServerFile("update_compressed.zip", archive);
        EXPECT_THAT(Update(2, Form::Archive), HasSubstr("Can't extract files from zip archive."));
    }
    for (const std::string name : {"../ranks.json", "drakkars.json"}) { // an unsafe path, and only one of the files
        AddServerFile("update_compressed.zip", base::AsText(base::WriteZip({{name, {'[', '2', ']'}}})));
        EXPECT_NE(Update(2, Form::Archive), "");
    }
    // These lists replace the one whose hashes the cases above rely on, so they come last. The
    // third one names a path outside the folder.
    for (const std::string list : {"null", "{}", R"({"Version":2,"HashesByFileName":{"../../key":"0"}})",
                                   R"({"Version":2,"HashesByFileName":{"drakkars.json":"0","stops.json":"0"}})"}) {
        AddServerFile("update_info.json", list);
        EXPECT_NE(Update(2), "") << list;
    }
    // One check covers all the failures above: a partly installed version would give -1 here, and
    // a complete one 2.
    EXPECT_EQ(GetInstalledVersion(), 1);
}

TEST_F(GameSettingsUpdaterTest, TrustsOnlyTheRequestedServer) {
    // OpenSSL reads its root certificates from the file named by this variable. With the server's
    // certificate accepted, the host name is what makes the first update fail.
    setenv("SSL_CERT_FILE", Server.Certificate().c_str(), 1);
    HTTP::Utils::UpdateServerUrl = Server.SecureUrl("/support", "127.0.0.1"); // the certificate is for "localhost"
    EXPECT_NE(Update(2), "");
    EXPECT_EQ(GetInstalledVersion(), 1);
    HTTP::Utils::UpdateServerUrl = Server.SecureUrl("/support");
    EXPECT_EQ(Update(2), "");
    // The environment belongs to the whole process, so the variable would otherwise affect the
    // tests that run later.
    unsetenv("SSL_CERT_FILE");
}

TEST_F(GameSettingsUpdaterTest, WaitsSomeTimeForAnotherUpdateOfTheFolder) {
    base::ManualClock clock;
    const base::File otherUpdatesLock(LocalFolder / "Json.lock", base::File::Access::Update);
    std::filesystem::rename(LocalFolder / "Json", LocalFolder / "Json.old"); // the other update is between two steps
    const auto update = GameSettingsUpdater::DownloadUpdateAsync({.Version = 2, .UpdatePath = LocalFolder / "Json"});
    // Each round of waiting moves the manual clock by a second, so the retries pass without real
    // delays. Fifteen tries have 14 pauses between them, hence the bound below.
    WaitUntil([&] { return update.IsCompleted(); }, [&] { clock.Advance(std::chrono::seconds(1)); });
    EXPECT_GE(clock.Elapsed(), base::TimeSpan(std::chrono::seconds(14))); // 15 tries, a second apart
    EXPECT_THROW(update.GetResult(), base::IOException);
    EXPECT_FALSE(std::filesystem::exists(LocalFolder / "Json"));
}

TEST_F(GameSettingsUpdaterTest, ReportsTheServersVersion) {
    const auto latest = [] {
        const auto version = GameSettingsUpdater::ReadLatestVersionAsync();
        Duskel::Async::Wait(version);
        return version.GetResult();
    };
    EXPECT_EQ(latest(), 2);
    std::filesystem::remove_all(ServerFolder);
    // An unreachable version is reported as -1, not as an exception.
    EXPECT_EQ(latest(), -1);
}

}
}
