/*
 * Runs a master server and a village server behind one gateway, with one registered player in a
 * temporary store, and logs in through WebSocket connections. A login greets the master server,
 * authorizes, looks for a host, and takes the token it got to the village server, where it syncs
 * the time and asks for the village. Outcomes are returned as texts, so a test compares a whole
 * login with one word. Messages to both servers pass through a shared middleware that can cut the
 * connection at a chosen message.
 */
#include "TempFolder.h"
#include "async/TaskFunctions.h"
#include "base/Clock.h"
#include "base/File.h"
#include "base/Json.h"
#include "game/data/web/ZRCryptoUtils.h"
#include "logging/AotLog.h"
#include "logging/LogSinks.h"
#include "net/connections/MainThread.h"
#include "net/core/NetworkThread.h"
#include "net/websockets/WebSocketClient.h"
#include "protocol/core/CmdValidator.h"
#include "protocol/metagame/Registration.h"
#include "protocol/metagame/VillageData.h"
#include "servers/Gateway.h"
#include "servers/accounts/MasterServer.h"
#include "servers/village/VillageServer.h"

#include <gmock/gmock.h>

namespace ZR_MultiplayerCore::test {
namespace {

using namespace BX::MasterServer;
using namespace BX::Network;
using base::Ref;

/// Logs a player in over real connections: first to the master server, and then to the village host.
class VillageLoginTest : public testing::Test, protected BX::Network::test::MainThread {
protected:
    VillageLoginTest() {
        HostInfo host;
        host.PlayersLimit = 1;
        m_master->AddHost(host);
        // Both servers share one countdown, so it runs on from the master server's messages to
        // those of the village server.
        for (const auto& server : {m_master->Connection, m_host->Connection})
            server->UseMiddleware([this](Ref<CmdDesc> message, const HandleNetMessage& next) {
                return Handle(std::move(message), next);
            });
    }

    // The defaults make a valid login, so a test sets just the values that should be wrong.
    struct Login {
        ZR_MultiplayerCore::AuthorizeType Type = AuthorizeType::PlayerEmail;
        std::string Password = "ravensong";
        // If empty, LogIn sends the player's own token. A login with an empty token therefore
        // can't be tested through this field.
        std::string Token = {};
        int32_t UpdateVersion = -1; // of the player's balance; -1 is also the version on this test's servers
        int32_t ProtocolVersion = CmdDesc::Version;
    };
    /// Returns "village" if the login succeeds, and otherwise the error.
    std::string LogInToVillage(const Login& login) {
        // A refusal comes back as the text of its error, while a lost connection is thrown by Open
        // or SendRequest at whatever step it happens.
        try {
            const auto [error, token] = LogIn(login);
            return error.empty() ? EnterVillage(token) : error;
        } catch (const NetworkConnectException&) {
            return "cut off";
        }
    }

    // An empty Error means success, and then Token is the one to enter the village with.
    struct Result {
        std::string Error;
        std::string Token = {};
    };
    Result LogIn(const Login& login) {
        const auto master = Open(GameServers::MasterServer::Path, NetworkNodeType::MasterServer);
        const auto request = CmdDesc::Get<CmdConnectToMasterServerDesc>();
        request->ClientProtocolVersion = login.ProtocolVersion;
        const auto greeting = SendRequest<CmdConnectedToMasterServerDesc>(master, request);
        if (greeting->Result != CmdConnectedToMasterServerDesc::ResultType::Success)
            return {base::EnumText(greeting->Result)};

        // The ID, mail, password and token are filled in whatever the type is, so the server has
        // to check the one that AuthorizeType selects. With the type Token, a false token is
        // refused although the password is right.
        const auto credentials = CmdDesc::Get<CmdAuthorizeDesc>();
        credentials->AuthorizeType = login.Type;
        credentials->ID = m_ann.Info.ID;
        credentials->Mail = "Ann@mail"; // registered as "ann@mail"
        credentials->Password = login.Password;
        credentials->Token = login.Token.empty() ? m_ann.Info.Token : login.Token;
        credentials->UpdateVersion = login.UpdateVersion;
        const auto answer = SendRequest<CmdAuthorizeAnswerDesc>(master, credentials);
        if (answer->Error != TextMessage::None) return {base::EnumText(answer->Error)};
        EXPECT_EQ(answer->Result.PlayerInfo.Name, "Ann");
        // A failed search is reported but doesn't end the login, so the messages that follow keep
        // their places in the count of DisconnectAfter.
        EXPECT_EQ(SendRequest<CmdHostsFoundDesc>(master, CmdDesc::Get<CmdFindGameDesc>())->FindResult,
                  FindHostsResult::Success);
        return {"", answer->Result.AccountInfo.Token};
    }

    std::string EnterVillage(const std::string& token, int32_t protocolVersion = CmdDesc::Version) {
        // The handshake carries the player's own token even if `token` is false. The connection
        // thus opens, and the refusal comes from the answer to the request below.
        const auto host = Open(GameServers::VillageServer::Path, NetworkNodeType::Host, m_ann.Info.Token);
        const auto request = CmdDesc::Get<CmdCanConnectHostDesc>();
        request->ProtocolVersion = protocolVersion;
        request->AccountID = m_ann.Info.ID;
        request->Token = token.empty() ? m_ann.Info.Token : token;
        const auto answer = SendRequest<CmdConnectHostAnswerDesc>(host, request);
        if (answer->CanConnect != CanConnectResult::Allow) return base::EnumText(answer->CanConnect);
        for (int i = 0; i < 4; ++i) { // as often as the game does
            const auto timeRequest = CmdDesc::Get<CmdSyncGameTimeDesc>();
            // Each request has its own time, from 0 to 3 ticks, and the answer must repeat it. An
            // answer to an earlier request would be noticed.
            timeRequest->ClientTime = base::DateTime(i, base::DateTimeKind::Utc);
            const auto time = SendRequest<CmdSyncGameTimeHostDesc>(host, timeRequest);
            EXPECT_EQ(time->ClientTime.Ticks(), i);
            EXPECT_LT(std::abs((time->HostTime - base::Clock::Device().UtcNow()).TotalSeconds()), 10);
        }
        const auto village = SendRequest<CmdGetVillageAnswerDesc>(host, CmdDesc::Get<CmdGetVillageDesc>());
        // If the village belongs to somebody else, the returned name appears in the message of the
        // failed test.
        return village->PlayerInfo.Name == "Ann" ? "village" : village->PlayerInfo.Name;
    }

    // The default token is no real one. The master server accepts such a connection, since the
    // player authorizes later by a message, but the village server refuses it.
    Ref<ClientNetworkConnection> Open(const char* path, NetworkNodeType server, const std::string& token = "none") {
        WebSockets::WebSocketClientConfiguration configuration{.Url = m_gateway.Url() + path};
        WebSockets::HttpHeadersFunctions::AddBearerAuthorization(configuration.RequestHeaders, token);
        const auto connection = WebSockets::CreateWebSocketClientConnection(std::move(configuration));
        // Added before connecting, so that it is in place when the first message arrives.
        CmdValidator::UseSourceValidationMiddleware(*connection, server);
        const Duskel::Async::Task<> connecting = connection->ConnectAsync();
        RunUntil(connecting);
        // RunUntil waits for the end of the attempt, and GetResult passes its error on to the
        // caller.
        connecting.GetResult();
        return connection;
    }

    /// Throws NetworkConnectException if the connection ends before the answer arrives.
    template <class T> Ref<T> SendRequest(const Ref<ClientNetworkConnection>& server, Ref<CmdDesc> request) {
        Ref<T> answer;
        // The handler is added before the request is sent, or a quick answer could be missed.
        // Being one-off, it doesn't stay for the next request of the same kind.
        server->DoAddHandler<T>(
            {}, [&](T& message) { answer = Ref(&message); }, /*oneOff*/ true);
        server->Send(std::move(request));
        RunUntil([&] { return answer || !server->Connected(); });
        // The answer is tested rather than the connection, so an answer that arrived just before
        // the cut still counts.
        if (!answer) throw NetworkConnectException();
        return answer;
    }

    /// Cuts the connection when the servers have received this many more messages. With `isLastHandled`, they still
    /// handle the last one.
    void DisconnectAfter(int messages, bool isLastHandled) {
        // Set before the count, because the count is what triggers the cut: a message that brings
        // it to zero must find the new flag.
        m_isLastHandled = isLastHandled;
        m_messagesUntilCut = messages;
    }

    // Declared before the accounts, whose database lies in it, so that it is destroyed after them.
    const TempFolder Folder;

private:
    Duskel::Async::Task<NetMessageHandleResult> Handle(Ref<CmdDesc> message, const HandleNetMessage& next) {
        // The count starts at 0, so the first message makes it -1 and nothing is cut. After
        // DisconnectAfter(3), two messages pass at 2 and 1, and the third reaches 0 and is cut.
        // Later ones are below zero and pass again, which lets the next login succeed.
        if (--m_messagesUntilCut != 0) return next(std::move(message));
        // The message is passed as a copy of the reference, because it is still needed below to
        // find its connection. The result is dropped, as the connection is closed in either case.
        if (m_isLastHandled) (void)next(message);
        const auto connection = message->ReceiveInfo().Connection.Lock();
        Duskel::Async::Ignore(dynamic_cast<ClientNetworkConnection&>(*connection).DisposeAsync());
        return Duskel::Async::Task<NetMessageHandleResult>(NetMessageHandleResult::Handled);
    }

    const Ref<GameServers::Accounts> m_accounts = base::Make<GameServers::Accounts>(
        base::Make<GameServers::Store>(Folder / "servers.db"), GameServers::Accounts::Settings{.HashIterations = 1});
    // Initialized from m_accounts, and used by tests as the known player, so it must be declared
    // after the accounts.
    const GameServers::Accounts::Login m_ann = [this] {
        GameServers::Accounts::Login ann;
        // The lambda writes to a local variable by reference, so this relies on Send returning
        // after the lambda has run.
        NetworkThread::Instance()->Send([&] { // the store saves on this thread a second later
            ann = m_accounts->Register({.Name = "Ann", .Password = "ravensong", .Mail = "ann@mail"});
        });
        return ann;
    }();
    const Ref<GameServers::MasterServer> m_master = base::Make<GameServers::MasterServer>(m_accounts);
    const Ref<GameServers::VillageServer> m_host = base::Make<GameServers::VillageServer>(m_accounts);
    // Atomic, because the test sets it while the servers' middleware counts it down.
    std::atomic<int> m_messagesUntilCut = 0;
    std::atomic<bool> m_isLastHandled = false;
    // Declared last and so destroyed first, before the servers to which it passes connections.
    const GameServers::Gateway m_gateway{
        {{GameServers::MasterServer::Path, m_master}, {GameServers::VillageServer::Path, m_host}}};
};

TEST_F(VillageLoginTest, AcceptsAuthenticatedPlayers) {
    using enum AuthorizeType;
    EXPECT_EQ(LogInToVillage({PlayerID}), "village");
    EXPECT_EQ(LogInToVillage({PlayerEmail}), "village");
    EXPECT_EQ(LogInToVillage({Token}), "village");
    // The password differs from the right one just in its first letter, so case matters here,
    // unlike in the mail address.
    EXPECT_EQ(LogInToVillage({PlayerID, "Ravensong"}), "WrongPassword");
    EXPECT_EQ(LogInToVillage({PlayerEmail, ""}), "WrongPassword");
    EXPECT_EQ(LogInToVillage({Token, "ravensong", "token of Bob"}), "TokenIsNotValid");
    // The handshake is valid here and the message is refused. In the next line it is the handshake
    // that fails, before a message can be sent.
    EXPECT_EQ(EnterVillage("token of Bob"), "InvalidToken");
    EXPECT_THROW(Open(GameServers::VillageServer::Path, NetworkNodeType::Host), NetworkConnectException);
}

TEST_F(VillageLoginTest, WorksWithANewAccount) {
    const auto readKey = [](const char* file, const char* name) {
        const std::string text = base::ReadTextFile(std::string("content/") + file);
        return base::Json::Parse(text, base::JsonSource::HandWritten)[name].Get<std::string>();
    };
    using ZR_Core::ZRCryptoUtils;
    // The client's side of the test encrypts with the public key and the server decrypts with the
    // private one. Both run in this process, so one call sets up the two keys.
    ZRCryptoUtils::Init({.PasswordPublicKey = readKey("keys.json", "PasswordPublicKey"),
                         .PasswordPrivateKey = readKey("server/keys.json", "PasswordPrivateKey")});
    const auto master = Open(GameServers::MasterServer::Path, NetworkNodeType::MasterServer);
    const auto registration = CmdDesc::Get<CmdRegisterAccountDesc>();
    registration->UserName = "Bob";
    registration->Password = *ZRCryptoUtils::Encrypt(base::AsBytes("longships"), ZR_Core::DataType::Password);
    const auto answer = SendRequest<CmdRegisterAccountAnswerDesc>(master, registration);
    ASSERT_EQ(answer->Error, TextMessage::None);

    const auto login = CmdDesc::Get<CmdAuthorizeDesc>();
    login->AuthorizeType = AuthorizeType::PlayerID;
    login->ID = answer->AccountInfo->ID;
    login->Password = "longships"; // not encrypted, unlike in the other two messages
    EXPECT_EQ(SendRequest<CmdAuthorizeAnswerDesc>(master, login)->Result.PlayerInfo.Name, "Bob");

    // This message names no account. It works because it is sent over the connection on which Bob
    // has just been authorized.
    const auto change = CmdDesc::Get<CmdChangeEmailDesc>();
    change->Mail = "bob@mail";
    change->Password = registration->Password;
    EXPECT_EQ(SendRequest<CmdChangeEmailAnswerDesc>(master, change)->Error, TextMessage::None);
}

TEST_F(VillageLoginTest, SavesNoSecrets) {
    using namespace Aldermoor::Logging;
    // The lowest level and a template with the properties and exceptions let as much as possible
    // reach the file, which lies in the same folder as the database.
    AotLog::SetLogger(AotLogger({MakeFileSink({.Folder = Folder.Path,
                                               .Name = "log",
                                               .MinimumLevel = LogEventLevel::Verbose,
                                               .OutputTemplate = "{Message:lj} {Properties} {Exception}{NewLine}"})},
                                {}));
    const std::string token = LogIn({}).Token;
    LogInToVillage({});
    LogInToVillage({AuthorizeType::PlayerID, "Ravensong"});
    // The false token contains the true one, so the search below would also find a rejected token
    // that was logged.
    LogInToVillage({AuthorizeType::Token, "", token + "x"});
    // The global logger is replaced before this one is disposed, so that no later event goes to a
    // disposed logger. Disposing comes before the files are read, so that pending lines are
    // written.
    const AotLogger log = AotLog::Logger();
    AotLog::SetLogger(AotLogger::None);
    log.Dispose();

    std::string savedTexts;
    for (const auto& file : std::filesystem::recursive_directory_iterator(Folder.Path))
        savedTexts += base::ReadTextFile(file);
    // Proves that the files were really read and contain the logins. Without this, the search for
    // secrets would also succeed on empty files.
    EXPECT_THAT(savedTexts, testing::AllOf(testing::HasSubstr("CmdAuthorizeDesc"), testing::HasSubstr("ann@mail")));
    for (const std::string& secret : {std::string("avensong"), token}) // the first letter may be large or small
        EXPECT_THAT(savedTexts, testing::Not(testing::HasSubstr(secret)));
}

TEST_F(VillageLoginTest, RejectsOldClients) {
    // The master server refuses this version in its greeting, before the client sends its
    // credentials.
    EXPECT_EQ(LogInToVillage({.ProtocolVersion = 759}), "NeedUpdate");
    EXPECT_EQ(LogInToVillage({.UpdateVersion = 1}), "InvalidUpdateVersion");
    // The empty token stands for the player's own, so the version is the one thing wrong. The
    // village server checks it too, as a client could reach it without greeting the master server.
    EXPECT_EQ(EnterVillage({}, 759), "OldVersion");
}

TEST_F(VillageLoginTest, CanBeRepeatedWhereverTheConnectionWasLost) {
    // Three go to the master server (greeting, authorization, search) and six to the village
    // server: one to connect, four for the time and one for the village. A new step in LogIn or
    // EnterVillage changes this number.
    constexpr int Messages = 9; // in a whole login
    for (const bool isHandled : {false, true})
        for (int message = 1; message <= Messages; ++message) {
            SCOPED_TRACE(message);
            DisconnectAfter(message, isHandled);
            const std::string result = LogInToVillage({});
            if (!isHandled) EXPECT_EQ(result, "cut off"); // otherwise, the answer may arrive first
            // The count is below zero by now, so this login isn't cut. It must succeed even if the
            // servers had already acted on the last message of the lost one.
            EXPECT_EQ(LogInToVillage({}), "village");
        }
}

}
}
