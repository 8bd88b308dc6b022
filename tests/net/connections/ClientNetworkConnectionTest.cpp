#include "net/connections/ClientNetworkConnection.h"

#include "../../async/TestContext.h"
#include "TestTransport.h"
#include "base/Describe.h"
#include "base/Unhandled.h"
#include "base/Wire.h"
#include "net/connections/Requests.h"
#include "net/core/BuiltInMessages.h"
#include "net/core/HandleFailure.h"

#include <gmock/gmock.h>

namespace BX::Network::test {
namespace {

using base::Ref;
using Duskel::Async::Task;
using testing::ElementsAre;
using testing::HasSubstr;

struct CmdPlaceDesc : CmdDesc {
    int32_t X = 0;
    WIRE_RECORD(CmdPlaceDesc)
};
DESCRIBE(CmdPlaceDesc, Base<CmdDesc>, X)
WIRE(CmdPlaceDesc, X)
MESSAGE(CmdPlaceDesc, 120, .DefaultDeliveryMethod = Unreliable, .DefaultSendModes = PreserveNewest)

struct CmdAskDesc : CmdRequestDesc<CmdResponseDesc> {
    WIRE_RECORD(CmdAskDesc)
};
DESCRIBE(CmdAskDesc, Base<CmdRequestDesc<>>)
WIRE(CmdAskDesc, Base<CmdRequestDesc<>>)
MESSAGE(CmdAskDesc, 121)

Ref<CmdPlaceDesc> Place(int32_t x) {
    auto message = CmdDesc::Get<CmdPlaceDesc>();
    message->X = x;
    return message;
}

std::string ErrorOf(const Task<>& task) {
    try {
        task.GetResult();
    } catch (...) {
        return base::ErrorTypeName(std::current_exception()) + ": " + base::ErrorMessage(std::current_exception());
    }
    return "none";
}

std::string TextOf(const NetworkDisconnectInfo& info) {
    return "disconnected " + (info.CloseStatus ? base::EnumText(*info.CloseStatus) : "by error") + " " +
           info.LocalDescription.value_or("") + info.RemoteDescription.value_or("") +
           (info.Exception ? base::ErrorMessage(info.Exception) : "");
}

class ClientNetworkConnectionTest : public testing::Test, public INetworkEventsListener {
protected:
    ClientNetworkConnectionTest() { MakeConnection(); }
    void MakeConnection() {
        client = base::Make<TestClient>();
        transport = client->Transport;
        connection = base::Make<ClientNetworkConnection>(client);
        connection->AddNetworkListener(*this);
        connection->EventConnected += [this](const NetworkConnectInfo&) { events.push_back("connected"); };
        connection->EventFailedToConnect += [this](const auto&) { events.push_back("failed"); };
        connection->EventDisconnected += [this](const auto& info) { events.push_back(TextOf(info)); };
    }
    void SetNetworkHandlers(NetworkSession&) override { events.push_back("handlers set"); }
    void RemoveNetworkHandlers(NetworkSession&) override { events.push_back("handlers removed"); }

    /// The context stands for the main thread, and the loops of the connection run on others.
    template <std::predicate F> void RunUntil(F done) {
        const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!done()) {
            ASSERT_LT(std::chrono::steady_clock::now(), limit);
            context.Run();
            std::this_thread::yield();
        }
    }
    void RunUntil(const Task<>& task) {
        RunUntil([&] { return task.IsCompleted(); });
    }
    void Connect() {
        connection->Connect();
        ASSERT_TRUE(connection->Connected());
        events.clear();
    }
    void End() { RunUntil(connection->DisconnectAsync(NetTransportCloseStatus::NormalClosure)); }

    Duskel::Async::TestContext context;
    std::vector<std::string> events;
    Ref<TestClient> client;
    Ref<TestTransport> transport;
    Ref<ClientNetworkConnection> connection;
};

/// However a connection ends, everybody is told once and nothing of it is left.
TEST_F(ClientNetworkConnectionTest, AllEndings) {
    struct Ending {
        const char* Name;
        ExceptionHandlePolicy Policy;
        std::function<void(ClientNetworkConnection&, TestTransport&)> End;
        const char* Event; // none: an unhandled error takes its place
    };
    const auto failing = [](ClientNetworkConnection& connection, TestTransport& transport, auto error) {
        connection.AddHandler<CmdPingDesc>([error](CmdPingDesc&) { throw error; });
        transport.Deliver(*CmdDesc::Get<CmdPingDesc>());
    };
    std::string tooLong = "no";
    while (tooLong.size() < 200) tooLong += "ä";
    const HandleFailure::Rejected rejection(NetTransportCloseStatus::PolicyViolation, tooLong);
    const std::string rejected = "disconnected PolicyViolation " + tooLong.substr(0, 122);
    using enum NetTransportCloseStatus;
    using enum ExceptionHandlePolicy;
    const Ending endings[] = {
        {"disconnect", Log, [](auto& connection, auto&) { connection.Disconnect(NormalClosure, "bye"); },
         "disconnected NormalClosure bye"},
        {"by the peer", Log, [](auto&, auto& transport) { transport.Close(EndpointUnavailable, "restart"); },
         "disconnected EndpointUnavailable restart"},
        {"lost network", Throw,
         [](auto&, auto& transport) { transport.Abort(std::make_exception_ptr(base::IOException("cut"))); },
         "disconnected by error cut"},
        {"disposal", Log, [](auto& connection, auto&) { connection.Dispose(); }, "disconnected by error "},
        {"no message", Log,
         [](auto&, auto& transport) {
             transport.DeliverBytes(base::AsBytes({"\0\0\xFF\xFF\0\0", 6}));
             transport.DeliverBytes({});
         },
         "disconnected ProtocolError MsgTypeNotKnown 65535"},
        {"nobody handles it", Throw, [](auto&, auto& transport) { transport.Deliver(*CmdDesc::Get<CmdPingDesc>()); },
         "disconnected ProtocolError MsgNotHandled CmdPingDesc[1]"},
        {"failing handler", Log, [&](auto& c, auto& t) { failing(c, t, base::Exception("bug")); },
         "disconnected InternalError MsgHandleInternalError CmdPingDesc[1]"},
        {"failing handler, thrown", Throw, [&](auto& c, auto& t) { failing(c, t, base::Exception("bug")); }, nullptr},
        {"in a handler", Log,
         [](auto& connection, auto& transport) {
             connection.template AddHandler<CmdPingDesc>([&connection](CmdPingDesc&) {
                 EXPECT_TRUE(connection.DisconnectAsync(NormalClosure, "own").IsCompleted());
             });
             transport.Deliver(*CmdDesc::Get<CmdPingDesc>());
         },
         "disconnected NormalClosure own"},
        {"rejection", Log, [&](auto& c, auto& t) { failing(c, t, rejection); }, rejected.c_str()},
    };
    for (const Ending& ending : endings) {
        SCOPED_TRACE(ending.Name);
        MakeConnection();
        connection->ExceptionHandlePolicy = ending.Policy;
        Connect();
        const auto request = connection->RequestAsync(CmdDesc::Get<CmdAskDesc>());
        RunUntil([&] { return !transport->Sent().empty(); });

        ending.End(*connection, *transport);
        const Task<> over = connection->WhenLifetimeCompleted();
        try {
            RunUntil(over);
        } catch (const NetMessageHandleException&) {
            EXPECT_FALSE(ending.Event);
            RunUntil(over);
        }
        EXPECT_EQ(ErrorOf(over), "none");
        RunUntil(request);
        EXPECT_THAT(ErrorOf(request), HasSubstr("NetMessageReceiveException"));
        if (ending.Event)
            EXPECT_THAT(events, ElementsAre("handlers removed", ending.Event));
        else
            EXPECT_THAT(events, ElementsAre("handlers removed"));
        EXPECT_EQ(transport->Disposals, 1);
        EXPECT_FALSE(connection->Connected());
        EXPECT_FALSE(connection->TryExecuteAsync([](auto&) { return Task<>(); }).GetResult());
    }
}

struct TrafficCounter : INetTrafficConsumer {
    void OnMessageReceived(const NetMessageTypeInfo&, int64_t) override { ++Received; }
    std::atomic<int> Received = 0;
};

TEST_F(ClientNetworkConnectionTest, HandlesOneAfterTheOtherAndTheNewestOnly) {
    auto counter = std::make_unique<TrafficCounter>();
    const std::atomic<int>& received = counter->Received;
    connection->TrafficConsumer = std::move(counter);
    Connect();
    std::string order;
    Duskel::Async::TaskCompletionSource<> mayGoOn;
    const Task<bool> first = connection->TryExecuteAsync([&](auto&) { return mayGoOn.Task(); });
    connection->AddHandler<CmdPlaceDesc>([&](CmdPlaceDesc& place) { order += std::to_string(place.X); });
    connection->AddHandler<CmdPingDesc>([&](CmdPingDesc&) { order += "p"; });
    const base::DateTime time(2026, 1, 31, 12, 0, 0, base::DateTimeKind::Utc);
    for (const int second : {2, 3, 1})
        transport->Deliver(*Place(second), NetMessageSendInfo(NetMessageSendModes::PreserveNewest,
                                                              time + base::TimeSpan::FromSeconds(second)));
    for (int i = 0; i < 2; ++i) transport->Deliver(*CmdDesc::Get<CmdPingDesc>());
    RunUntil([&] { return received == 5; }); // the last one may still be on its way into the queue
    mayGoOn.SetResult();
    RunUntil([&] { return order.size() == 3; });
    EXPECT_THAT(order, testing::AnyOf("pp3", "p3p"));
    EXPECT_TRUE(first.GetResult());
    End();
}

TEST_F(ClientNetworkConnectionTest, SendsOnlyTheNewestWhileItWaits) {
    EXPECT_THAT(ErrorOf(connection->SendAsync(Place(0))), HasSubstr("Not connected."));
    transport->Room.emplace();
    Connect();
    const Task<> sends[] = {connection->SendAsync(CmdDesc::Get<CmdPingDesc>()), connection->SendAsync(Place(1)),
                            connection->SendAsync(Place(2))};
    base::CancellationSource cancellation;
    const Task<> cancelled = connection->SendAsync(CmdDesc::Get<CmdPingDesc>(), cancellation.Token());
    cancellation.Cancel();
    transport->Room->SetResult();
    for (const Task<>& send : sends) {
        RunUntil(send);
        EXPECT_EQ(ErrorOf(send), "none");
    }
    EXPECT_EQ(cancelled.GetStatus(), Duskel::Async::TaskCompletionCase::Canceled);
    EXPECT_THAT(transport->Sent(), ElementsAre("CmdPingDesc[1]", "CmdPlaceDesc[120]"));
    End();
    EXPECT_THAT(ErrorOf(connection->SendAsync(Place(3))), HasSubstr("It is closed."));
}

TEST_F(ClientNetworkConnectionTest, AnswersFindTheirRequests) {
    Connect();
    const auto answer = [&](uint32_t id) {
        auto response = CmdDesc::Get<CmdResponseDesc>();
        response->SetRequestID(id);
        transport->Deliver(*response);
    };
    const auto ask = CmdDesc::Get<CmdAskDesc>();
    const uint32_t id = ask->RequestID();
    const auto first = ICmdRequestDescExtensions::SendRequestAsync<CmdResponseDesc>(connection, ask);
    EXPECT_THAT(ErrorOf(connection->RequestAsync(ask)), HasSubstr("already has request with id"));
    base::CancellationSource cancellation;
    const auto second = connection->RequestAsync(CmdDesc::Get<CmdAskDesc>(), cancellation.Token());
    cancellation.Cancel();
    RunUntil(second);
    EXPECT_EQ(second.GetStatus(), Duskel::Async::TaskCompletionCase::Canceled);
    answer(id + 1); // known all the same, or else it would end the connection
    answer(id);
    RunUntil(first);
    EXPECT_EQ(first.GetResult()->RequestID(), id);

    const auto unreliable = CmdDesc::Get<CmdAskDesc>();
    unreliable->DeliveryMethod = DeliveryMethod::Unreliable;
    EXPECT_THAT(ErrorOf(connection->RequestAsync(unreliable)), HasSubstr("is not reliable"));

    int calls = 0;
    std::optional<std::string> error;
    ICmdRequestDescExtensions::SendRequestAsync<CmdResponseDesc>(
        connection, CmdDesc::Get<CmdAskDesc>(),
        [&](const std::optional<std::string>& failure, const Ref<CmdResponseDesc>& response) {
            ++calls;
            error = failure;
            EXPECT_FALSE(response);
        });
    End();
    RunUntil([&] { return calls > 0; });
    EXPECT_EQ(calls, 1);
    EXPECT_THAT(error.value_or(""), HasSubstr("CommandRequestException"));
}

TEST_F(ClientNetworkConnectionTest, AnActionInsideAnActionMustSaySo) {
    Connect();
    std::string done;
    const auto note = [&](auto&) { return done += "inner ", Task<>(); };
    const Task<bool> outer = connection->TryExecuteAsync([&](ClientNetworkConnection& self) {
        EXPECT_THROW((void)self.TryExecuteAsync(note), base::InvalidOperationException);
        EXPECT_TRUE(self.TryExecuteAsync(note, ClientNetworkConnection::Nested::RunsAtOnce).GetResult());
        done += "outer";
        return Task<>();
    });
    RunUntil(outer);
    EXPECT_EQ(done, "inner outer");
    End();
}

TEST_F(ClientNetworkConnectionTest, MiddlewaresStandAroundTheHandlers) {
    std::string order;
    const auto note = [&](char name) {
        return [&order, name](Ref<CmdDesc> message, HandleNetMessage next) {
            order += name;
            return next(std::move(message));
        };
    };
    connection->UseMiddleware(note('a'));
    connection->UseMiddleware(note('b'));
    connection->AddHandler<CmdPingDesc>([&](CmdPingDesc&) { order += 'h'; });
    Connect();
    transport->Deliver(*CmdDesc::Get<CmdPingDesc>());
    RunUntil([&] { return order == "bah"; });
    connection->UseMiddleware([](auto, auto) -> Task<NetMessageHandleResult> { throw base::Exception("bug"); });
    transport->Deliver(*CmdDesc::Get<CmdPingDesc>());
    RunUntil(connection->WhenLifetimeCompleted());
    EXPECT_THAT(events, testing::Contains("disconnected InternalError MsgHandleInternalError CmdPingDesc[1]"));
}

TEST_F(ClientNetworkConnectionTest, AConnectThatFails) {
    client->Connecting.emplace();
    const Task<> refused = connection->ConnectAsync();
    client->Connecting->SetException(NetworkConnectException("Refused."));
    RunUntil(refused);
    EXPECT_THAT(ErrorOf(refused), HasSubstr("Refused."));

    client->Connecting.emplace();
    const Task<> late = connection->ConnectAsync();
    connection->Dispose();
    client->Connecting->SetResult();
    RunUntil(late);
    EXPECT_EQ(late.GetStatus(), Duskel::Async::TaskCompletionCase::Canceled);
    EXPECT_EQ(transport->Disposals, 1) << "nobody wants it any more";
    EXPECT_THAT(events, ElementsAre("failed", "failed"));
}

TEST_F(ClientNetworkConnectionTest, AListenerThatFailsEndsTheConnection) {
    struct Failing : INetworkEventsListener {
        void SetNetworkHandlers(NetworkSession&) override { throw base::Exception("bug"); }
        void RemoveNetworkHandlers(NetworkSession&) override {}
    } failing;
    connection->ExceptionHandlePolicy = ExceptionHandlePolicy::Throw;
    connection->AddNetworkListener(failing);
    EXPECT_THAT(ErrorOf(connection->ConnectAsync()), HasSubstr("bug"));
    const Task<> over = connection->DisconnectAsync(NetTransportCloseStatus::NormalClosure);
    RunUntil(over);
    EXPECT_THAT(ErrorOf(over), HasSubstr("NetLifetimeException"));
    EXPECT_THAT(events, ElementsAre("connected", "handlers set", "handlers removed", "failed"));
    connection->RemoveNetworkListener(failing);
}

TEST_F(ClientNetworkConnectionTest, AListenerMayGoWhileItIsToldOfTheConnect) {
    struct Leaving : INetworkEventsListener {
        void SetNetworkHandlers(NetworkSession& session) override {
            session.RemoveNetworkListener(*this);
            Calls += "set ";
        }
        void RemoveNetworkHandlers(NetworkSession&) override { Calls += "removed"; }
        std::string Calls;
    } leaving;
    Connect();
    connection->AddNetworkListener(leaving);
    EXPECT_EQ(leaving.Calls, "set removed");
    EXPECT_THROW(connection->RemoveNetworkListener(leaving), base::InvalidOperationException);
    EXPECT_THROW(connection->AddNetworkListener(*this), base::InvalidOperationException);
    EXPECT_THROW((void)connection->DisconnectAsync(NetTransportCloseStatus::NormalClosure, std::string(124, 'x')),
                 base::ArgumentException);
    End();
}

}
}
