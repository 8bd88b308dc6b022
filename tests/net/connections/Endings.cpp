/*
 * Takes a connection through a table of endings and checks that both ends see the same reason and
 * that open work is completed. TestEndings gets a function that makes connections, so the table
 * can be run with different transports. For each row, TestOneEnding prepares the fixture,
 * connects, waits for a request to reach the server, ends the connection and compares the results.
 * A last check disposes of a connection that is still being set up.
 */
#include "ConnectionFixture.h"
#include "net/core/BuiltInMessages.h"
#include "net/core/HandleFailure.h"
#include "net/core/NetExceptions.h"

namespace BX::Network::test {

using base::Ref;
using Duskel::Async::Task;
using testing::HasSubstr;

namespace {
using FixtureAction = void (*)(ConnectionFixture& fixture);

// Rows leave out the last fields if the defaults fit. The default of Events uses Reason, which
// must therefore be declared before it.
struct ConnectionEnding {
    const char* Name;
    std::string Reason;                                // the reason that both ends see
    FixtureAction End;                                 // ends the connection, once a request has reached the server
    FixtureAction Prepare = [](ConnectionFixture&) {}; // called before connecting
    ExceptionHandlePolicy Policy{};
    std::vector<std::string> Events = {"connected", "handlers set", "handlers removed", "disconnected " + Reason};
};

struct FailingListener : INetworkEventsListener {
    void SetNetworkHandlers(NetworkSession&) override { throw base::Exception("set"); }
    void RemoveNetworkHandlers(NetworkSession&) override { throw base::Exception("removed"); }
};

/// A reason may have up to 123 bytes, and mustn't be cut within a letter.
std::string LongText() {
    // In UTF-8, each added letter has two bytes, and after the "no" they start at even offsets. A
    // cut after 123 bytes would split the letter that starts at offset 122, so 122 bytes remain,
    // as the row for the rejected message expects.
    std::string text = "no";
    while (text.size() < 200) text += "ä";
    return text;
}
void Ping(ConnectionFixture& fixture) { SendMessage(*fixture.Server, *CmdDesc::Get<CmdPingDesc>()); }
// The handler runs after this function has returned, so it holds a copy of the error. The template
// keeps the error's own type, which would be lost if it were copied as a base class.
template <class E> void FailInHandler(ConnectionFixture& fixture, E error) {
    fixture.Connection->AddHandler<CmdPingDesc>([error](CmdPingDesc&) { throw error; });
    Ping(fixture);
}
void DoNothing(ConnectionFixture&) {}

// The lambdas in the table become plain function pointers, so they can't capture anything and work
// on the fixture that they are given.
std::vector<ConnectionEnding> Endings() {
    using enum NetTransportCloseStatus;
    using enum ExceptionHandlePolicy;
    return {
        {"this side closes", "NormalClosure bye",
         [](ConnectionFixture& fixture) { fixture.Connection->Disconnect(NormalClosure, "bye"); }},
        {"the server closes", "EndpointUnavailable restart",
         [](ConnectionFixture& fixture) { (void)fixture.Server->TryClose(EndpointUnavailable, "restart"); }},
        {"the network is lost", "aborted", [](ConnectionFixture& fixture) { (void)fixture.Server->DisposeAsync(); },
         DoNothing, Throw},
        {"the network is lost while a message is handled", "aborted",
         [](ConnectionFixture& fixture) {
             // The middleware keeps the ping unfinished while the network is lost. The end of the
             // connection must cancel it, or the test would wait for an hour.
             fixture.Connection->UseMiddleware(WaitUntilCancelled);
             Ping(fixture);
             (void)fixture.Server->DisposeAsync();
         }},
        {"this side is disposed", "aborted", [](ConnectionFixture& fixture) { fixture.Connection->Dispose(); }},
        {"an unknown message", "ProtocolError MsgTypeNotKnown 65535",
         [](ConnectionFixture& fixture) {
             // More messages than the queue of received messages can hold.
             for (int i = 0; i < 200; ++i) SendBytes(*fixture.Server, base::AsBytes({"\0\0\xFF\xFF\0\0", 6}));
         }},
        {"a message without a handler", "ProtocolError MsgNotHandled CmdPingDesc[1]", Ping, DoNothing, Throw},
        {"a handler fails", "InternalError MsgHandleInternalError CmdPingDesc[1]",
         [](ConnectionFixture& fixture) { FailInHandler(fixture, base::Exception("bug")); }},
        {"a handler fails, with the policy Throw",
         "InternalError MsgHandleInternalError CmdPingDesc[1]",
         [](ConnectionFixture& fixture) { FailInHandler(fixture, base::Exception("bug")); },
         DoNothing,
         Throw,
         {"connected", "handlers set", "handlers removed",
          "unhandled: Failed to handle received message CmdPingDesc[1]."}},
        {"a handler rejects the message", "PolicyViolation " + LongText().substr(0, 122),
         [](ConnectionFixture& fixture) {
             FailInHandler(fixture, HandleFailure::Rejected(PolicyViolation, LongText()));
         }},
        {"a handler closes the connection", "NormalClosure own",
         [](ConnectionFixture& fixture) {
             fixture.Connection->AddHandler<CmdPingDesc>([&fixture](CmdPingDesc&) {
                 // The task must already be completed when it is returned, because the connection
                 // can't finish before this handler does.
                 EXPECT_TRUE(fixture.Connection->DisconnectAsync(NormalClosure, "own").IsCompleted())
                     << "a handler mustn't wait for its own end";
             });
             Ping(fixture);
         }},
        {"a subscriber of EventConnected fails",
         "InternalError LifetimeInternalError",
         DoNothing,
         [](ConnectionFixture& fixture) {
             // The connection fails while it is being set up, so "handlers set" is missing from
             // the events and "failed" replaces "disconnected".
             fixture.Connection->EventConnected += [](const auto&) { throw base::Exception("bug"); };
         },
         Log,
         {"connected", "failed"}},
        {"a listener fails",
         "InternalError LifetimeInternalError",
         DoNothing,
         [](ConnectionFixture& fixture) {
             // Static, because the connection still uses the listener after this function has
             // returned.
             static FailingListener listener;
             fixture.Connection->AddNetworkListener(listener);
         },
         Throw,
         {"connected", "handlers set", "handlers removed", "failed"}},
    };
}

void TestOneEnding(const ConnectionEnding& ending, ConnectionFixture& fixture) {
    ClientNetworkConnection& connection = *fixture.Connection;
    connection.ExceptionHandlePolicy = ending.Policy;
    std::vector<Task<>> openRequests;
    // Starts a request, a message and an action as soon as the connection exists, so that all
    // three may be open when it ends. This must be subscribed before Prepare is called: a row may
    // add a subscriber that throws, and the tasks have to exist by then.
    connection.EventConnected += [&](const auto&) {
        openRequests = {connection.RequestAsync(CmdDesc::Get<CmdAskDesc>()),
                        connection.SendAsync(CmdDesc::Get<CmdPingDesc>()),
                        connection.TryExecuteAsync([](auto&) { return Task<>(); })};
    };
    ending.Prepare(fixture);
    fixture.Connect();
    // In the rows that fail while connecting, the connection may have ended already, and then the
    // request can't be expected to arrive.
    if (connection.Connected()) EXPECT_EQ(fixture.NextServerMessage(), "CmdAskDesc[121]");

    ending.End(fixture);
    // End may only begin the ending, so the test waits until the connection no longer counts as
    // connected.
    fixture.RunUntil([&] { return !connection.Connected(); });
    // This request comes after the connection has been lost but possibly before its lifetime is
    // over. It must fail in the same way as the one that was open.
    const Task<> lateRequest = connection.RequestAsync(CmdDesc::Get<CmdAskDesc>());
    const Task<> completion = connection.WhenLifetimeCompleted();
    fixture.RunUntil(completion);
    // The completion has an error only in the rows where setting up the connection fails, which
    // are those whose last event is "failed".
    EXPECT_EQ(GetError(completion) != nullptr, ending.Events.back() == "failed");
    // Each task must complete, whatever its result. One that is forgotten would keep its caller
    // waiting.
    for (const Task<>& task : openRequests) fixture.RunUntil(task);
    fixture.RunUntil(lateRequest);
    for (const Task<>& request : {openRequests[0], lateRequest})
        EXPECT_TRUE(base::ErrorAs<NetMessageTransferException>(GetError(request)));
    (void)GetError(openRequests[1]); // reads the error if there is one, because unread errors are reported
    fixture.RunUntil([&] { return fixture.Server->State().IsClosedOrAborted(); });
    EXPECT_EQ(DescribeEnd(fixture.Server->State()), ending.Reason);
    // Comparing the whole list also shows that no notification came twice.
    EXPECT_EQ(fixture.Events, ending.Events);
    EXPECT_FALSE(connection.Connected());
    // After the end, an action isn't run, and the result is there at once.
    EXPECT_FALSE(connection.TryExecuteAsync([](auto&) { return Task<>(); }).GetResult());
    EXPECT_THAT(DescribeError(connection.RequestAsync(CmdDesc::Get<CmdAskDesc>())), HasSubstr("It is closed."));
}

/// Connects a moment later, so that a test can close the connection before that, however fast the other end is.
class DelayedClient : public INetClient {
public:
    explicit DelayedClient(Ref<INetClient> client) : m_client(std::move(client)) {}
    const std::string& ConnectUrl() const noexcept override { return m_client->ConnectUrl(); }
    Task<Ref<INetTransport>> ConnectAsync(base::CancellationToken token) override {
        const Ref<INetTransport> transport = co_await m_client->ConnectAsync(std::move(token));
        // Gives control back once even if the inner client connects immediately, so the caller can
        // go on before the transport is returned.
        co_await Duskel::Async::Yield();
        co_return transport;
    }

private:
    const Ref<INetClient> m_client;
};

void TestDisposalWhileConnecting(ConnectionFixture& fixture) {
    const Task<> connecting = fixture.Connection->ConnectAsync();
    // Taken before the disposal, to check that a task that is already being awaited completes as
    // well.
    const Task<> completion = fixture.Connection->WhenLifetimeCompleted();
    fixture.Connection->Dispose();
    fixture.RunUntil(connecting);
    fixture.RunUntil(completion);
    // Disposal counts as a cancellation, not as an error. The connection never existed for its
    // subscribers, so they hear of "failed" but not of "connected" or "disconnected".
    EXPECT_EQ(connecting.GetStatus(), Duskel::Async::TaskCompletionCase::Canceled);
    EXPECT_THAT(fixture.Events, testing::ElementsAre("failed"));
}
}

void TestEndings(const std::function<TestConnection()>& makeConnection) {
    for (const ConnectionEnding& ending : Endings()) {
        SCOPED_TRACE(ending.Name);
        // Each ending uses up its connection, so each row gets a new one.
        ConnectionFixture fixture(makeConnection());
        TestOneEnding(ending, fixture);
    }
    SCOPED_TRACE("disposal while connecting");
    TestConnection ends = makeConnection();
    ends.Client = base::Make<DelayedClient>(ends.Client);
    // Connect isn't called for this fixture, so its Server stays null and the destructor has only
    // the client's end to dispose of.
    ConnectionFixture fixture(std::move(ends));
    TestDisposalWhileConnecting(fixture);
}

}
