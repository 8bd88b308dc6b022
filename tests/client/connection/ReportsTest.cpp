#include "standin/Reports.h"

#include "app/crashes/ZRCrashReporter.h"
#include "base/File.h"
#include "client/connection/ServersTest.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
namespace files = std::filesystem;

/// A player whose game has crashed, and the folder where his reports should lie.
struct ReportsTest : ServersTest {
    ReportsTest() {
        base::Make<StandIn::Reports>(Accounts->Store, Taken)->AddTo(*Host->Host);
        Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted = true;
    }
    void Crash(const std::string& name, const std::string& report) {
        files::create_directories(Waiting);
        base::WriteFile(Waiting / ("crash_report_" + name + ".log"), base::AsBytes(report));
    }
    static std::vector<std::string> In(const files::path& folder) {
        std::vector<std::string> texts;
        std::error_code none;
        for (const auto& file : files::directory_iterator(folder, none))
            if (file.is_regular_file()) texts.push_back(base::ReadTextFile(file.path()));
        return texts;
    }
    void RunFrames(int count = 200) {
        for (int i = 0; i < count; ++i) Frame();
    }
    const files::path Waiting = Folder / "Crashes", Taken = Folder / "server";
};

TEST_F(ReportsTest, NothingLeavesBeforeThePlayerHasAgreed) {
    Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted = false;
    Crash("1", "Oh no");
    EnterVillage();
    RunFrames();
    EXPECT_FALSE(files::exists(Taken));
    EXPECT_EQ(In(Waiting).size(), 1u);
}

TEST_F(ReportsTest, EachCrashReportArrivesOnceWithoutSecrets) {
    const std::string token = Profile::Instance().AuthenticationSettings.PlayerToken;
    Crash("1", "Asked with " + token + " and Password = \"open sesame\"\n" +
                   "------------------------------------------------------------------------------\n\nDeviceInfo:\n"
                   "UTC Time: 03/02/2026 15:04:05\nBuildVersion: 1.2.3\n");
    Crash("2", std::string("\xFF\xFE\0 damaged", 11));
    Crash("3", "");
    files::create_directories(Waiting / "crash_report_4.log" / "no file");
    Crash("5", "The last one");
    EnterVillage();
    RunUntil([&] { return In(Waiting).empty(); });
    const auto taken = In(Taken / "crashes");
    EXPECT_THAT(taken, testing::UnorderedElementsAre(AllOf(HasSubstr("Version: 1.2.3\nTime: 2026-03-02 15.04.05\n"),
                                                           HasSubstr("Asked with ***"), Not(HasSubstr(token)),
                                                           Not(HasSubstr("sesame"))),
                                                     HasSubstr("damaged"), HasSubstr("The last one")));
}

TEST_F(ReportsTest, AReportSurvivesTheEndOfItsConnection) {
    Crash("1", "Oh no");
    bool isCut = false;
    Host->Host->Connection->UseMiddleware([&](const auto& message, const BX::Network::HandleNetMessage& next) {
        if (!isCut && base::As<BX::Analytics::CmdSendCrashLogDesc>(message)) {
            isCut = true;
            auto result = next(message).GetResult();
            (void)Host->Client().DisposeAsync(); // he has it, and nobody hears so
            return Duskel::Async::Task<BX::Network::NetMessageHandleResult>(std::move(result));
        }
        return next(message);
    });
    LogIn();
    RunUntil([&] { return Ends > 0; });
    EXPECT_EQ(In(Waiting).size(), 1u);
    Restart();
    EnterVillage();
    RunUntil([&] { return In(Waiting).empty(); });
    EXPECT_TRUE(isCut);
    EXPECT_THAT(In(Taken / "crashes"), ElementsAre(HasSubstr("Oh no")));
}

TEST_F(ReportsTest, TheServiceKnowsTheDeviceAgain) {
    EnterVillage();
    auto& device = Profile::Instance().DeviceInfoSettings;
    RunUntil([&] { return device.DeviceID > 0; });
    EXPECT_FALSE(device.Password.empty());
    const int32_t id = std::exchange(device.DeviceID, -1);
    const auto told = In(Taken / "devices");
    ASSERT_EQ(told.size(), 1u);
    EXPECT_THAT(told[0], Not(HasSubstr(device.Password)));
    Restart();
    EnterVillage();
    RunUntil([&] { return device.DeviceID == id; });
    EXPECT_EQ(In(Taken / "devices").size(), 1u);
}

}
