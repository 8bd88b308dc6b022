#include "Scene.h"
#include "net/core/BuiltInMessages.h"
#include "net/core/HandleFailure.h"
#include "net/core/NetExceptions.h"

namespace BX::Network::test {

using base::Ref;
using Duskel::Async::Task;
using testing::HasSubstr;

namespace {
using Act = void (*)(Scene& scene);

struct Ending {
    const char* Name;
    std::string Reason;         // the reason that both ends see
    Act End;                    // ends the connection, once a request has reached the server
    Act Before = [](Scene&) {}; // called before connecting
    ExceptionHandlePolicy Policy{};
    std::vector<std::string> Events = {"connected", "handlers set", "handlers removed", "disconnected " + Reason};
};

struct FailingListener : INetworkEventsListener {
    void SetNetworkHandlers(NetworkSession&) override { throw base::Exception("set"); }
    void RemoveNetworkHandlers(NetworkSession&) override { throw base::Exception("removed"); }
};

std::string LongText() {
    std::string text = "no";
    while (text.size() < 200) text += "ä";
    return text;
}
void Ping(Scene& scene) { SendMessage(*scene.Server, *CmdDesc::Get<CmdPingDesc>()); }
template <class E> void FailInHandler(Scene& scene, E error) {
    scene.Connection->AddHandler<CmdPingDesc>([error](CmdPingDesc&) { throw error; });
    Ping(scene);
}
void Nothing(Scene&) {}

std::vector<Ending> Endings() {
    using enum NetTransportCloseStatus;
    using enum ExceptionHandlePolicy;
    return {
        {"this side closes", "NormalClosure bye", [](Scene& s) { s.Connection->Disconnect(NormalClosure, "bye"); }},
        {"the server closes", "EndpointUnavailable restart",
         [](Scene& s) { (void)s.Server->TryClose(EndpointUnavailable, "restart"); }},
        {"the network is lost", "aborted", [](Scene& s) { (void)s.Server->DisposeAsync(); }, Nothing, Throw},
        {"the network is lost while a message is handled", "aborted",
         [](Scene& s) {
             s.Connection->UseMiddleware(WaitUntilCancelled);
             Ping(s);
             (void)s.Server->DisposeAsync();
         }},
        {"disposal", "aborted", [](Scene& s) { s.Connection->Dispose(); }},
        {"no message", "ProtocolError MsgTypeNotKnown 65535",
         [](Scene& s) {
             for (int i = 0; i < 200; ++i) SendBytes(*s.Server, base::AsBytes({"\0\0\xFF\xFF\0\0", 6}));
         }},
        {"nobody handles it", "ProtocolError MsgNotHandled CmdPingDesc[1]", Ping, Nothing, Throw},
        {"a handler fails", "InternalError MsgHandleInternalError CmdPingDesc[1]",
         [](Scene& s) { FailInHandler(s, base::Exception("bug")); }},
        {"a handler fails and throws",
         "InternalError MsgHandleInternalError CmdPingDesc[1]",
         [](Scene& s) { FailInHandler(s, base::Exception("bug")); },
         Nothing,
         Throw,
         {"connected", "handlers set", "handlers removed",
          "unhandled: Failed to handle received message CmdPingDesc[1]."}},
        {"a handler rejects", "PolicyViolation " + LongText().substr(0, 122),
         [](Scene& s) { FailInHandler(s, HandleFailure::Rejected(PolicyViolation, LongText())); }},
        {"a handler closes", "NormalClosure own",
         [](Scene& s) {
             s.Connection->AddHandler<CmdPingDesc>([&s](CmdPingDesc&) {
                 EXPECT_TRUE(s.Connection->DisconnectAsync(NormalClosure, "own").IsCompleted()) << "it is waited for";
             });
             Ping(s);
         }},
        {"who is told of the connect fails",
         "InternalError LifetimeInternalError",
         Nothing,
         [](Scene& s) { s.Connection->EventConnected += [](const auto&) { throw base::Exception("bug"); }; },
         Log,
         {"connected", "failed"}},
        {"a listener fails",
         "InternalError LifetimeInternalError",
         Nothing,
         [](Scene& s) {
             static FailingListener listener;
             s.Connection->AddNetworkListener(listener);
         },
         Throw,
         {"connected", "handlers set", "handlers removed", "failed"}},
    };
}

void Test(const Ending& ending, Scene& scene) {
    ClientNetworkConnection& connection = *scene.Connection;
    connection.ExceptionHandlePolicy = ending.Policy;
    std::vector<Task<>> begun;
    connection.EventConnected += [&](const auto&) {
        begun = {connection.RequestAsync(CmdDesc::Get<CmdAskDesc>()), connection.SendAsync(CmdDesc::Get<CmdPingDesc>()),
                 connection.TryExecuteAsync([](auto&) { return Task<>(); })};
    };
    ending.Before(scene);
    scene.Connect();
    if (connection.Connected()) EXPECT_EQ(scene.NextAtServer(), "CmdAskDesc[121]");

    ending.End(scene);
    scene.RunUntil([&] { return !connection.Connected(); });
    const Task<> late = connection.RequestAsync(CmdDesc::Get<CmdAskDesc>());
    const Task<> over = connection.WhenLifetimeCompleted();
    scene.RunUntil(over);
    EXPECT_EQ(FailureOf(over) != nullptr, ending.Events.back() == "failed");
    for (const Task<>& task : begun) scene.RunUntil(task);
    scene.RunUntil(late);
    for (const Task<>& request : {begun[0], late})
        EXPECT_TRUE(base::ErrorAs<NetMessageTransferException>(FailureOf(request)));
    (void)FailureOf(begun[1]); // it may have been sent or not
    scene.RunUntil([&] { return scene.Server->State().IsClosedOrAborted(); });
    EXPECT_EQ(ReasonOf(scene.Server->State()), ending.Reason);
    EXPECT_EQ(scene.Events, ending.Events);
    EXPECT_FALSE(connection.Connected());
    EXPECT_FALSE(connection.TryExecuteAsync([](auto&) { return Task<>(); }).GetResult());
    EXPECT_THAT(ErrorOf(connection.RequestAsync(CmdDesc::Get<CmdAskDesc>())), HasSubstr("It is closed."));
}

/// Returns its transport only after ConnectAsync has returned, however fast the other end is.
class LaterClient : public INetClient {
public:
    explicit LaterClient(Ref<INetClient> client) : m_client(std::move(client)) {}
    const std::string& ConnectUrl() const noexcept override { return m_client->ConnectUrl(); }
    Task<Ref<INetTransport>> ConnectAsync(base::CancellationToken token) override {
        const Ref<INetTransport> transport = co_await m_client->ConnectAsync(std::move(token));
        co_await Duskel::Async::Yield();
        co_return transport;
    }

private:
    const Ref<INetClient> m_client;
};

void TestDisposalWhileConnecting(Scene& scene) {
    const Task<> connecting = scene.Connection->ConnectAsync();
    const Task<> over = scene.Connection->WhenLifetimeCompleted();
    scene.Connection->Dispose();
    scene.RunUntil(connecting);
    scene.RunUntil(over);
    EXPECT_EQ(connecting.GetStatus(), Duskel::Async::TaskCompletionCase::Canceled);
    EXPECT_THAT(scene.Events, testing::ElementsAre("failed"));
}
}

void TestEndings(const std::function<Line()>& makeLine) {
    for (const Ending& ending : Endings()) {
        SCOPED_TRACE(ending.Name);
        Scene scene(makeLine());
        Test(ending, scene);
    }
    SCOPED_TRACE("disposal while it connects");
    Line line = makeLine();
    line.Client = base::Make<LaterClient>(line.Client);
    Scene scene(std::move(line));
    TestDisposalWhileConnecting(scene);
}

}
