/*
 * Checks what the player sees when a login fails, and what remains of a stored battle that can't
 * be reached. The first test ends logins with different results and expects a matching board for
 * each; the second starts networking with a bad battle address and expects a login instead.
 */
#include "client/connection/ServersTest.h"

namespace {

struct LoginTest : ServersTest {};

TEST_F(LoginTest, ReportsWhyItFailed) {
    using enum MultiPlayerAsync::NetworkConnectionResult;
    for (const auto& [result, board] :
         std::initializer_list<std::pair<MultiPlayerAsync::NetworkConnectionResult, UIMessageBoardType>>{
             {HostsNotFound, UIMessageBoardType::MainHostNotFound},
             {HostsBusy, UIMessageBoardType::MainHostBusy},
             {PingedHostsEmpty, UIMessageBoardType::PingedMainHostEmpty},
             {PingedHostsNotFound, UIMessageBoardType::PingedMainHostsNotFound},
             {WaitForServerUpdate, UIMessageBoardType::WaitForServerUpdate}}) {
        LogIn(result);
        ExpectFailureBoard(board, base::EnumText(result), 0); // 0: no session had begun, so none ends
        EXPECT_FALSE(Servers().FindHostController());
        Restart();
    }
    // Some errors are reported while the login is still running.
    Servers().StartNetworking();
    const auto search = Servers().FindHostController();
    // The Unauthorized event comes before the login ends with ConnectFailed. The board must show
    // the type of the first and mention the second.
    search->EventErrorStartingMasterServerClient.SafeInvoke(Unauthorized, "");
    search->GameFound = ConnectFailed;
    search->Complete = true;
    ExpectFailureBoard(UIMessageBoardType::Unauthorized, "ConnectFailed", 0);
}

TEST_F(LoginTest, ABattleThatCantBeReachedIsForgotten) {
    auto& account = Profile::Instance().AuthenticationSettings;
    BattleHost::MakeSession = [](auto, auto&) { return nullptr; }; // unless this is set, the client has no BattleHost
    Restart();
    account.BattlePort = 70'000; // not a valid port
    account.BattleIP = "127.0.0.1";
    account.BattleEndTime = Environment->UtcNow().AddHours(1);
    // With no attempts counted and an end time an hour ahead, only the port prevents the return to
    // the battle.
    account.BattleConnectAttempsCount = 0;
    Servers().StartNetworking();
    EXPECT_TRUE(Servers().FindHostController());
    EXPECT_EQ(account.BattlePort, -1);
    BattleHost::MakeSession = nullptr;
}

}
