/*
 * Lets two players become friends, group up and chat across real processes: Ann plays in the first
 * test, Bob in a child process running the disabled test, and both connect to a separate server
 * process. The first test starts the servers, registers both accounts and passes Bob his
 * credentials in an environment variable. After that the two sides meet only through what the
 * servers deliver, each waiting for the other's last step, so the calls in one test must match the
 * waits in the other. Finally, Ann logs in again to check what outlives a session.
 */
#include "AnotherProcess.h"
#include "base/ChildProcess.h"
#include "base/File.h"
#include "client/clans/ClanController.h"
#include "client/connection/ServersTest.h"
#include "client/village/CommunicationControllerClient.h"
#include "client/village/LeaderboardControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/actions/ChatActions.h"
#include "client/village/actions/FriendActions.h"
#include "client/village/actions/GroupActions.h"
#include "game/data/kinds/ChatChannels.h"
#include "game/data/web/ZRCryptoUtils.h"
#include "net/websockets/WebSocketClient.h"
#include "protocol/login/Authorization.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/Registration.h"
#include "servers/accounts/MasterServer.h"

#include <sstream>

#include <sys/wait.h>

// Two players meet. Each runs the game's own client in a separate process, and the servers run in a third one.

namespace {

using namespace std::chrono_literals;
using namespace ZR_MultiplayerCore;
using BX::Network::CmdDesc;

// An environment variable with the servers' address, the player and the other player.
constexpr char BobVariable[] = "TWO_CLIENTS";

// Both processes use this fixture, each with its own instance, so ReadMessages holds what this
// process's player has received.
struct TwoClientsTest : ServersTest {
    struct Player {
        int32_t ID = 0;
        std::string Token;
    };
    ~TwoClientsTest() override { Restart(); } // also checks that nothing still receives messages

    // Talks to the master server over a connection of its own, without a village session.
    // ZRCryptoUtils must have its public key by now, because the password is encrypted here.
    Player Register(const std::string& url, const std::string& name) {
        const auto master =
            BX::Network::WebSockets::CreateWebSocketClientConnection({.Url = url + GameServers::MasterServer::Path});
        Await(master->ConnectAsync());
        std::optional<Player> player;
        // The handler is added before the request is sent, so the answer can't arrive unhandled.
        // It fills the local variable that the wait below polls, and value() throws if the answer
        // has no account.
        master->AddHandler<CmdRegisterAccountAnswerDesc>([&](auto& answer) {
            player = Player{answer.AccountInfo.value().ID, answer.AccountInfo.value().Token};
        });
        auto registration = CmdDesc::Get<CmdRegisterAccountDesc>();
        registration->UserName = name;
        registration->Password =
            *ZR_Core::ZRCryptoUtils::Encrypt(base::AsBytes("longship"), ZR_Core::DataType::Password);
        master->Send(std::move(registration));
        RunUntil([&] { return player.has_value(); });
        master->Dispose();
        return *player;
    }
    // The address and the credentials go into the profile before the village is entered. The chat
    // handler is attached to the current session's controller, so it can only be added afterwards,
    // and again after each new login.
    void LogInToVillage(const std::string& url, const Player& player) {
        auto& account = Profile::Instance().AuthenticationSettings;
        account.ServerSettings->ApiGatewayUrl = url;
        account.PlayerID = player.ID;
        account.PlayerToken = player.Token;
        EnterVillage();
        GetSession().CommunicationController->EventChannelMessageReceived +=
            [this](const auto& message) { ReadMessages.insert(message.Text.value_or("")); };
    }
    static VillageSessionClient& GetSession() { return *VillageSessionClient::Current(); }
    /// Finds the other player in the ranking.
    ZR_Core::ExtendedPlayerInfo FindInRanking(int32_t player) {
        // A missing player is recorded as a failure and yields an empty info, so the test goes on
        // instead of stopping here.
        for (const auto& entry :
             WaitForResult(LeaderboardControllerClient::GetLeaderboardAsync(/*isGlobal*/ true, /*isTrophy*/ true, {})))
            if (entry.BaseInfo.AccountId == player) return entry.BaseInfo;
        ADD_FAILURE() << player << " isn't in the ranking";
        return {};
    }
    // True once this client knows of both the friendship and the shared group, whichever it learns
    // first.
    static bool AreTogether(int32_t friendID) {
        return GetSession().HasFriend(friendID) && GetSession().BattleGroup.Players.ContainsKey(friendID);
    }
    static void SendChatText(const std::string& text) {
        PlayerActions::SendChatMessage(ChatChannelType::BattleGroup, GetSession().BattleGroup.ChannelID, text);
    }
    void WaitForMessage(const std::string& text) {
        RunUntil([&] { return ReadMessages.contains(text); });
    }
    // Keeps texts across logins and counts repeated ones once, so waiting for a text that has
    // already come ends immediately. The player's own messages are expected here too.
    std::set<std::string> ReadMessages;
};

TEST_F(TwoClientsTest, BecomeFriendsFormAGroupAndChat) {
    const auto keys = base::Json::Parse(base::ReadTextFile("content/keys.json"), base::JsonSource::HandWritten);
    ZR_Core::ZRCryptoUtils::Init({.PasswordPublicKey = keys["PasswordPublicKey"].Get<std::string>()});
    // Derives a port from 10000 to 29999 from the process ID, so that simultaneous runs rarely
    // collide: process 34567 gets 10000 + 14567 = 24567.
    const std::string port = std::to_string(10'000 + getpid() % 20'000);
    const base::Ref servers = base::Make<base::ChildProcess>(
        "rimehold-servers", std::vector<std::string>{Folder / "servers", "--listen", "127.0.0.2", "--port", port});
    // The first line that the servers print is their address, so reading it also waits until they
    // have got that far.
    const std::string url = WaitForResult(servers->ReadLineAsync(60s));
    ASSERT_TRUE(url.starts_with("http://")) << url;
    const std::string link = base::ReadTextFile(Folder / "servers/link"); // for players on other machines
    const Player ann = Register(url, "Ann"), bob = Register(link, "Bob");

    std::ostringstream variables;
    // Bob's test extracts these fields in the same order, separated by spaces: address, his ID,
    // his token, Ann's ID.
    variables << BobVariable << '=' << link << ' ' << bob.ID << ' ' << bob.Token << ' ' << ann.ID;
    const pid_t bobProcess = StartTestProcess("TwoClientsTest.DISABLED_Bob", {variables.str()});

    LogInToVillage(url, ann);
    EXPECT_TRUE(ServersTest::Servers().CommunicationServerAvailable) << "otherwise the screens would block the chat";
    const auto bobInfo = FindInRanking(bob.ID);
    EXPECT_TRUE(PlayerActions::CanAddFriend(bobInfo));
    PlayerActions::InviteFriend(bob.ID);
    RunUntil([&] { return GetSession().HasFriend(bob.ID); });
    EXPECT_FALSE(PlayerActions::CanAddFriend(bobInfo));
    EXPECT_TRUE(FindInRanking(bob.ID).CanBeInvited) << "friends can be invited to a group";
    PlayerActions::CreateNewBattleGroup();
    // The new group holds just its creator before Bob is invited.
    RunUntil([] { return GetSession().BattleGroup.Players.Count() == 1; });
    PlayerActions::InviteToBattleGroup(bob.ID, "Bob");
    RunUntil([&] { return AreTogether(bob.ID); });
    SendChatText("To the ships!");
    WaitForMessage("I am there.");
    // If waitpid fails, it leaves the status alone, and -1 then fails the check below instead of
    // passing as a clean exit.
    int status = -1;
    waitpid(bobProcess, &status, 0);
    EXPECT_EQ(status, 0);
    // Bob stays a friend and a group member after his process has ended; just the online count
    // drops to 1, which is Ann.
    const auto isBobOffline = [&] { return AreTogether(bob.ID) && PlayerActions::OnlineGroupSize() == 1; };
    RunUntil(isBobOffline);
    Restart();
    // The token comes from the profile rather than from the registration, so one that the client
    // has stored since then is used.
    LogInToVillage(url, {ann.ID, Profile::Instance().AuthenticationSettings.PlayerToken});
    PlayerActions::GetFriendInfoByIDs({bob.ID}, FriendListType::BattleGroup); // as the screen of the group does
    RunUntil(isBobOffline);

    Await(GetSession().ClanController->JoinClan({.ClanId = 1}, {})); // to use the clan's chat
    Await(GetSession().ClanController->GetCurrentClanChat({}));
    PlayerActions::SendChatMessage(ChatChannelType::Clan, *GetSession().ClanChannelId(), "Hail!");
    WaitForMessage("Hail!");
    EXPECT_EQ(SessionEnds, 0);
}

/// Bob's process, which the test above starts.
TEST_F(TwoClientsTest, DISABLED_Bob) {
    // Runs only with the variable set, since getenv returns null without it.
    std::istringstream variables(std::getenv(BobVariable));
    std::string url;
    Player bob;
    int32_t ann = 0;
    variables >> url >> bob.ID >> bob.Token >> ann;
    LogInToVillage(url, bob);
    RunUntil([&] { return GetSession().Invites.Invites.ContainsKey(ann); });
    PlayerActions::AddFriendFromClient(ann);
    // Ann creates the group after she sees Bob as a friend, so subscribing right after the answer
    // to her invite, before the next wait, is early enough.
    GetSession().EventInviteInBattleGroup += [](int32_t inviter, int32_t group, const std::string&) {
        PlayerActions::AcceptInviteInBattleGroup(inviter, group);
    };
    RunUntil([&] { return AreTogether(ann); });
    WaitForMessage("To the ships!");
    SendChatText("I am there.");
    // Waits for his own message to come back, so that the process doesn't exit before the servers
    // have passed it on.
    WaitForMessage("I am there.");
}

}
