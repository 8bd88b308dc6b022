#include "TempFolder.h"
#include "base/Base64.h"
#include "base/EndSignal.h"
#include "base/File.h"
#include "base/HttpClient.h"
#include "base/OpenSsl.h"
#include "base/Text.h"
#include "battlehost/BattleClient.h"
#include "game/data/web/ZRCryptoUtils.h"
#include "net/connections/MainThread.h"
#include "net/websockets/WebSocketClient.h"
#include "protocol/battle/CourseCommands.h"
#include "protocol/lobby/QueueCommands.h"
#include "protocol/login/Authorization.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/Registration.h"
#include "protocol/metagame/VillageActionCommands.h"
#include "servers/accounts/MasterServer.h"
#include "servers/sites/WebService.h"
#include "servers/village/HostClient.h"

#include <fstream>

#include <gmock/gmock.h>
#include <signal.h>
#include <stdio.h>
#include <sys/wait.h>

namespace GameServers {
namespace {

using namespace ZR_MultiplayerCore;
using testing::HasSubstr;
using testing::StartsWith;

/// The servers' program and its output. A shell starts it, and then runs `nextCommand`.
class ServersProgram {
public:
    explicit ServersProgram(const std::string& arguments, const std::string& nextCommand = "")
        : m_output(popen(("echo $$; " + Path() + " " + arguments + " 2>&1 " + nextCommand).c_str(), "r")) {
        m_shell = std::stoi(ReadLine());
    }
    ServersProgram(const ServersProgram&) = delete;
    ~ServersProgram() { pclose(m_output); }

    std::string ReadLine() {
        char line[300] = "";
        return fgets(line, sizeof line, m_output) ? line : "";
    }
    /// Kills the shell, so that the servers lose their parent process.
    void KillParent() const { kill(m_shell, SIGKILL); }
    /// The servers' process is a child of the shell.
    void SendSignal(int signal) const {
        std::ifstream children("/proc/" + std::to_string(m_shell) + "/task/" + std::to_string(m_shell) + "/children");
        pid_t child = 0;
        children >> child;
        kill(child, signal);
    }

    static std::string Path() {
        return std::filesystem::read_symlink("/proc/self/exe").parent_path() / "rimehold-servers";
    }

private:
    FILE* const m_output;
    pid_t m_shell = 0;
};

struct ProgramTest : testing::Test, BX::Network::test::MainThread {
    base::HttpResponse SendRequest(base::HttpRequest request) {
        request.RedirectLimit = 0;
        const auto answer = base::HttpClient::SendAsync(std::move(request));
        RunUntil([&] { return answer.IsCompleted(); });
        return answer.GetResult();
    }
    int64_t GetStatusCode(const std::string& url, const std::string& token = "") {
        base::HttpRequest request = base::HttpRequest::Get(url);
        if (!token.empty()) request.Headers.Add("Authorization", "Bearer " + token);
        return SendRequest(std::move(request)).Code;
    }
    /// Returns the URL that the browser is sent to after signing in as Astrid, a simulated person.
    std::string SignIn(const std::string& url) {
        const base::HttpForm request{{"response_type", "code"},
                                     {"client_id", Application},
                                     {"redirect_uri", Game},
                                     {"code_challenge", base::ToBase64Url(base::Sha256(base::AsBytes(Verifier)))},
                                     {"code_challenge_method", "S256"}};
        const std::string page = url + "/outside/facebook/authorize?" + base::ToText(request);
        return *SendRequest(base::HttpRequest::Post(page, {{"person", Astrid}})).Headers.Find("Location");
    }
    static base::Bytes Encrypt(std::string_view password) {
        const auto keys = base::Json::Parse(base::ReadTextFile("content/keys.json"), base::JsonSource::HandWritten);
        ZR_Core::ZRCryptoUtils::Init({.PasswordPublicKey = keys["PasswordPublicKey"].Get<std::string>()});
        return *ZR_Core::ZRCryptoUtils::Encrypt(base::AsBytes(password), ZR_Core::DataType::Password);
    }
    Accounts::Login Register(BX::Network::ClientNetworkConnection& master, const std::string& name,
                             const std::string& password) {
        Accounts::Login player;
        master.AddHandler<CmdRegisterAccountAnswerDesc>(
            [&](auto& answer) { player.Info = answer.AccountInfo.value(); });
        auto newPlayer = BX::Network::CmdDesc::Get<CmdRegisterAccountDesc>();
        newPlayer->UserName = name;
        newPlayer->Password = Encrypt(password);
        master.Send(std::move(newPlayer));
        RunUntil([&] { return !player.Info.Token.empty() || !master.Connected(); });
        return player;
    }
    AuthorizeResult LogIn(const std::string& url, const Accounts::Login& player) {
        const auto master = BX::Network::WebSockets::CreateWebSocketClientConnection({.Url = url + MasterServer::Path});
        RunUntil(master->ConnectAsync());
        base::Ref<CmdAuthorizeAnswerDesc> answer;
        master->AddHandler<CmdAuthorizeAnswerDesc>([&](auto& message) { answer = base::Ref(&message); });
        for (int32_t version : {-1, 0}) { // the first answer contains the version
            if (answer) version = answer->Conf.UpdateVersion;
            answer = nullptr;
            auto login = BX::Network::CmdDesc::Get<CmdAuthorizeDesc>();
            login->UpdateVersion = version;
            login->AuthorizeType = AuthorizeType::Token;
            login->ID = player.Info.ID;
            login->Token = player.Info.Token;
            master->Send(std::move(login));
            RunUntil([&] { return answer || !master->Connected(); });
        }
        return answer->Result;
    }
    /// Returns once the battle waits for the player. Calls `onStarting` while its host is starting.
    void StartBattle(const std::string& url, const Accounts::Login& player, const std::function<void()>& onStarting) {
        bool hasBegun = false;
        test::ServerConnection lobby(*this, url, player, Lobby::Path);
        lobby.IgnoreOtherMessages();
        lobby.HandleMessages<CmdTeamsReadyForBattleDesc>([&](auto&) { onStarting(); });
        lobby.HandleMessages<CmdFindBattleHostAnswerDesc>([&](auto&) { hasBegun = true; });
        lobby.SendAndWait<CmdConnectLobbyServerAnswerDesc, CmdCanConnectLobbyServerDesc>([&](auto& request) {
            request.PlayerId = player.Info.ID;
            request.Token = player.Info.Token;
            request.ProtocolVersion = BX::Network::CmdDesc::Version;
        });
        lobby.SendAndWait<CmdStartBattleAnswerDesc, CmdStartBattleDesc>(
            [](auto& request) { request.BattleHostsPings.Set("Local", 5); });
        RunUntil([&] { return hasBegun || !lobby.IsOpen(); });
        EXPECT_TRUE(hasBegun);
    }
    static constexpr char Astrid[] = "100200300400501", Application[] = "1000000000000001", Verifier[] = "ShipOfAnn",
                          Game[] = "http://127.0.0.1:4711/";
    const TempFolder Folder;
};

TEST_F(ProgramTest, RunsUntilASignalOrTheEndOfItsParent) {
    std::string url;
    for (const bool getsSignal : {true, false, true}) {
        ServersProgram servers(Folder.Path, "; echo ended with $?");
        const std::string line = servers.ReadLine();
        ASSERT_THAT(line, StartsWith("http://127.0.0.1:"));
        if (url.empty()) url = line.substr(0, line.size() - 1);
        EXPECT_EQ(line, url + "\n"); // the address stays the same, so that clients find the servers again
        EXPECT_EQ(GetStatusCode(url + "/metagame/countries/"), 200);

        const auto client = BX::Network::WebSockets::CreateWebSocketClientConnection({.Url = url + MasterServer::Path});
        RunUntil(client->ConnectAsync());
        // After this request, the servers know the client.
        RunUntil(client->RequestAsync(BX::Network::CmdDesc::Get<ZR_MultiplayerCore::PingRequest>()));
        getsSignal ? servers.SendSignal(SIGTERM) : servers.KillParent();
        RunUntil([&] { return !client->Connected(); });
        EXPECT_EQ(servers.ReadLine(), getsSignal ? "ended with 0\n" : "");
    }
}

TEST_F(ProgramTest, EndsIfItsParentHadAlreadyEnded) {
    const std::string lock = Folder / "servers.db.lock";
    ASSERT_EQ(std::system(("(" + ServersProgram::Path() + " " + Folder.Path + " &) | true").c_str()), 0);
    const auto hasEnded = [&] {
        base::Thread::Sleep(std::chrono::milliseconds(10));
        try {
            // Opening the file throws while the servers are running. Its size is always 0.
            return exists(std::filesystem::path(lock)) && base::File(lock, base::File::Access::Update).Size() == 0;
        } catch (const base::FileInUseException&) {
            return false;
        }
    };
    WaitUntil(hasEnded);
}

TEST_F(ProgramTest, LeavesNoSecretsInItsFiles) {
    const std::string firstPassword = "LongshipOfAnn", secondPassword = "ShieldOfAnn", wrongPassword = "AxeOfAnn";
    ServersProgram servers(Folder.Path + " --alone", "; echo ended with $?");
    const std::string line = servers.ReadLine(), url = line.substr(0, line.size() - 1);

    // Ann registers, and fails to log in with another version and with a wrong password.
    const auto master = BX::Network::WebSockets::CreateWebSocketClientConnection({.Url = url + MasterServer::Path});
    RunUntil(master->ConnectAsync());
    const Accounts::Login ann = Register(*master, "Annbjorg", firstPassword);
    TextMessage error{};
    int32_t version = -1;
    master->AddHandler<CmdAuthorizeAnswerDesc>([&](auto& answer) {
        error = answer.Error;
        version = answer.Conf.UpdateVersion;
    });
    for (const auto expected : {TextMessage::InvalidUpdateVersion, TextMessage::WrongPassword}) {
        auto login = BX::Network::CmdDesc::Get<CmdAuthorizeDesc>();
        login->UpdateVersion = version;
        login->AuthorizeType = AuthorizeType::PlayerID;
        login->ID = ann.Info.ID;
        login->Password = wrongPassword; // logins don't encrypt it
        login->Token = ann.Info.Token;
        master->Send(std::move(login));
        RunUntil([&] { return error == expected || !master->Connected(); });
    }

    // She changes her password and links a Facebook account. For both, one of two requests is rejected.
    test::ServerConnection village(*this, url, ann);
    EXPECT_TRUE(village.Village);
    for (const auto& oldPassword : {wrongPassword, firstPassword})
        village.SendAndWait<CmdChangePasswordAnswerDesc, CmdChangePasswordDesc>([&](auto& request) {
            request.OldPassword = Encrypt(oldPassword);
            request.NewPassword = request.ConfirmNewPassword = Encrypt(secondPassword);
        });
    const std::string code = ReadParameters(SignIn(url).substr(std::string_view(Game).size() + 1))["code"];
    const auto tokenAnswer =
        SendRequest(base::HttpRequest::Post(url + "/outside/facebook/token", {{"grant_type", "authorization_code"},
                                                                              {"client_id", Application},
                                                                              {"code", code},
                                                                              {"redirect_uri", Game},
                                                                              {"code_verifier", Verifier}}));
    const std::string facebookToken = base::Json::Parse(tokenAnswer.Text())["access_token"].Get<std::string>();
    for (const std::string& token : {facebookToken, code})
        village.SendAndWait<CmdLinkFacebookAnswerDesc, CmdLinkFacebookDesc>([&](auto& link) {
            link.FacebookID = Astrid;
            link.Token = token;
        });

    // Her token is used for web requests, and for an account to which it doesn't belong.
    EXPECT_EQ(GetStatusCode(url + "/metagame/countries/current", ann.Info.Token), 200);
    EXPECT_EQ(GetStatusCode(url + "/metagame/nothing?token=" + ann.Info.Token, ann.Info.Token), 404);
    auto stranger = ann;
    ++stranger.Info.ID;
    EXPECT_FALSE(test::ServerConnection(*this, url, stranger).Village);

    servers.SendSignal(SIGTERM);
    RunUntil([&] { return !master->Connected() && !village.IsOpen(); });
    EXPECT_EQ(servers.ReadLine(), "ended with 0\n");

    std::string writtenText;
    for (const auto& file : std::filesystem::recursive_directory_iterator(Folder.Path))
        if (file.is_regular_file()) writtenText += base::ReadTextFile(file.path());
    EXPECT_THAT(writtenText, HasSubstr("Annbjorg"));
    EXPECT_THAT(writtenText, HasSubstr("Facebook " + std::string(Astrid)));
    EXPECT_THAT(writtenText, HasSubstr("The servers have stopped."));
    for (const std::string& secret :
         {firstPassword, secondPassword, wrongPassword, ann.Info.Token, code, std::string(Verifier), facebookToken})
        EXPECT_EQ(writtenText.find(secret), std::string::npos) << secret;
}

TEST_F(ProgramTest, AllowsSimulatedLoginsOnlyWithoutOtherPlayers) {
    for (const auto& [options, answer] : {std::pair("", "error=access_denied"), {" --alone", "code="}}) {
        ServersProgram servers(Folder.Path + options);
        const std::string line = servers.ReadLine();
        EXPECT_THAT(SignIn(line.substr(0, line.size() - 1)), HasSubstr(answer));
        servers.KillParent();
        servers.ReadLine();
    }
}

TEST_F(ProgramTest, ContinuesWithoutTheShellThatStartedIt) {
    const std::string output = Folder / "output";
    ASSERT_EQ(std::system(("nohup " + ServersProgram::Path() + " " + Folder.Path + " >" + output + " & echo $! >" +
                           output + ".id")
                              .c_str()),
              0);
    WaitUntil([&] { return exists(std::filesystem::path(output)) && base::ReadTextFile(output).ends_with("\n"); });
    const std::string url = base::ReadTextFile(output);
    const pid_t id = std::stoi(base::ReadTextFile(output + ".id"));
    kill(id, SIGHUP); // as when the terminal is closed
    EXPECT_EQ(GetStatusCode(url.substr(0, url.size() - 1) + "/metagame/countries/"), 200);
    base::Thread::Sleep(std::chrono::milliseconds(100)); // the signal would have ended the servers by then
    EXPECT_EQ(GetStatusCode(url.substr(0, url.size() - 1) + "/metagame/countries/"), 200);
    kill(id, SIGTERM);
    WaitUntil([&] { return kill(id, 0) != 0; });
}

TEST_F(ProgramTest, InvitesFriends) {
    const std::string port = std::to_string(10'000 + getpid() % 20'000);
    std::string link;
    for (const bool isLinkDeleted : {true, false, true}) {
        const std::filesystem::path file = Folder / "link";
        if (isLinkDeleted) remove(file);
        ServersProgram servers(Folder.Path + " --listen 127.0.0.2 --port " + port);
        EXPECT_THAT(servers.ReadLine(), StartsWith("http://127.0.0.1:"));
        const std::string line = servers.ReadLine();
        EXPECT_THAT(line, StartsWith("Friends join with: ./run --server https://127.0.0.2:" + port + "/~"));
        const std::string previousLink = std::exchange(link, base::ReadTextFile(file));
        EXPECT_TRUE(line.ends_with(" " + link + "\n"));
        EXPECT_EQ(GetStatusCode(link + "/metagame/countries/"), 200);
        if (!previousLink.empty())
            EXPECT_EQ(GetStatusCode(previousLink + "/metagame/countries/"), isLinkDeleted ? 403 : 200)
                << "after a restart, the previous link must work unless its file was deleted";
        servers.KillParent();
        servers.ReadLine();
    }
    for (const auto& [options, answer] : {std::pair("--listen ::1", "IPv6"),
                                          {"--listen 127.0.0.1", "Other machines can't reach this one"},
                                          {"--listen 192.0.2.1", "doesn't have the address"},
                                          {"--listen here", "isn't an IP address"},
                                          {"--listen 127.0.0.2 --alone", "Usage: "}})
        EXPECT_THAT(ServersProgram(Folder.Path + " " + options).ReadLine(), HasSubstr(answer));
}

#if !__has_feature(thread_sanitizer) // there is no battle host with ThreadSanitizer
/// The game's content without the tutorial, and with short battles.
struct ShortBattleContent : TempFolder {
    explicit ShortBattleContent(const std::string& seconds) {
        namespace fs = std::filesystem;
        const fs::path balance = fs::path(Path) / "balance", server = fs::path(Path) / "server";
        for (const auto& part : fs::directory_iterator("content"))
            if (part.path().filename() != "balance" && part.path().filename() != "server")
                fs::create_symlink(fs::absolute(part.path()), fs::path(Path) / part.path().filename());
        fs::create_directory(server);
        for (const auto& part : fs::directory_iterator("content/server"))
            if (part.path().filename() != "newcomer")
                fs::create_symlink(fs::absolute(part.path()), server / part.path().filename());
        fs::copy("content/balance", balance, fs::copy_options::recursive);
        const std::string rules = base::ReadTextFile(balance / "battle_settings.json");
        base::WriteFile(balance / "battle_settings.json",
                        base::AsBytes(base::Replace(rules, "\"BattleTime\": 210", "\"BattleTime\": " + seconds)));
    }
};

/// The player closes the game, which has started the servers, while a friend's battle is starting. The friend loses the
/// connection for a moment. The second time, the player closes the game during the battle, and starts it again before
/// the battle is over.
TEST_F(ProgramTest, AFriendFinishesTheirBattleAfterTheGameHasEnded) {
    using Clock = std::chrono::steady_clock;
    const ShortBattleContent content("15");
    const std::string port = std::to_string(10'000 + getpid() % 20'000);
    const std::string arguments = Folder.Path + " --content " + content.Path + " --listen 127.0.0.2 --port " + port;
    std::optional<ServersProgram> servers;
    std::string url;
    const auto startServers = [&] {
        servers.emplace(arguments);
        url = servers->ReadLine();
        url.pop_back();
        servers->ReadLine(); // the link
    };
    const auto startNextGame = [&] {
        std::optional<base::File> nextGame;
        while (!nextGame) try {
                nextGame.emplace(Folder / std::string(base::RequestFile), base::File::Access::Update);
            } catch (const base::FileInUseException&) { // the servers are just looking at the file
            }
        while (!servers->ReadLine().empty()) { // until the servers have ended
        }
        startServers();
    };
    startServers();
    const auto master = BX::Network::WebSockets::CreateWebSocketClientConnection({.Url = url + MasterServer::Path});
    RunUntil(master->ConnectAsync());
    const Accounts::Login ann = Register(*master, "Ann", "longship");

    for (const bool hasNextGame : {false, true}) {
        StartBattle(url, ann, [&] {
            if (!hasNextGame) servers->KillParent();
        });
        bool isDecided = false, hasResult = false;
        std::optional<BattleClient> fighter;
        const auto join = [&] {
            const ZR_Core::ClientBattleInfo battle =
                LogIn(url, ann).BattleHostInfo.value_or(ZR_Core::ClientBattleInfo());
            fighter.emplace(
                BX::Network::Rudp::RudpConfiguration{.Url = base::Format("rudp://127.0.0.2:{0}/", battle.Port),
                                                     .Secret = battle.SecretKey},
                ann.Info.ID, battle.SecretKey);
            fighter->Connection->AddHandler<CmdTeamWinDesc>([&](auto&) { isDecided = true; });
            RunUntil([&] { return fighter->IsPlaying() || fighter->IsDisconnected(); });
        };
        join();
        servers->KillParent();
        const auto start = Clock::now();
        RunUntil(fighter->Connection->DisconnectAsync(BX::Network::NetTransportCloseStatus::NormalClosure));
        RunUntil([&] { return Clock::now() - start > std::chrono::seconds(1); });
        if (hasNextGame) startNextGame();
        join();
        RunUntil([&] { return isDecided || fighter->IsDisconnected(); });
        EXPECT_TRUE(isDecided);
        EXPECT_GT(Clock::now() - start, std::chrono::seconds(10)) << "the battle must go on at its normal speed";
        fighter.reset();
        const test::ServerConnection village(*this, url, ann, [&](test::ServerConnection& entering) {
            entering.HandleMessages<CmdProcessVillageActionDesc>([&](auto&) { hasResult = true; });
        });
        RunUntil([&] { return hasResult || !village.IsOpen(); });
        EXPECT_TRUE(hasResult);
        if (!hasNextGame) startNextGame();
    }
    servers->KillParent();
}
#endif

TEST_F(ProgramTest, ReportsWhyItCannotStart) {
    ServersProgram servers(Folder.Path);
    const std::string url = servers.ReadLine(), port = url.substr(url.rfind(':') + 1, 5);
    EXPECT_THAT(ServersProgram(Folder.Path).ReadLine(), StartsWith(std::string(base::FolderInUse)));
    EXPECT_THAT(ServersProgram(Folder / "other --port " + port).ReadLine(), HasSubstr("is using port " + port));
    EXPECT_THAT(ServersProgram(Folder / "other --content /nowhere").ReadLine(), HasSubstr("/nowhere"));
    EXPECT_THAT(ServersProgram("").ReadLine(), StartsWith("Usage: "));
    servers.KillParent();
    EXPECT_EQ(servers.ReadLine(), ""); // the servers have ended, and don't use their folder any more
}

}
}
