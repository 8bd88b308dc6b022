#include "net/udp/RudpTransport.h"

#include "LossyRelay.h"
#include "RudpListener.h"
#include "base/BinaryReader.h"
#include "base/ManualClock.h"
#include "net/connections/AcceptingService.h"
#include "net/connections/ConnectionFixture.h"
#include "net/connections/EchoHost.h"
#include "net/connections/ManyConnections.h"
#include "net/core/NetExceptions.h"
#include "net/udp/RudpClient.h"
#include "net/udp/RudpDisconnectReason.h"

namespace BX::Network::test {
namespace {

using base::Ref;
using Duskel::Async::Task;
using Duskel::Async::Wait;
using Rudp::RudpClient;
using testing::HasSubstr;
using enum NetTransportCloseStatus;

/// The round trip takes about 100 ms.
constexpr Rudp::SimulationOptions BadNetwork{
    .Loss = 0.05f,
    .DuplicatesChance = 0.05f,
    .MinimumLatency = std::chrono::milliseconds(45),
    .RandomLatency = std::chrono::milliseconds(10),
};

void TestEndingsOver(const Rudp::SimulationOptions& network) {
    TestEndings([&] {
        const auto service = base::Make<AcceptingService>();
        const auto listener = std::make_shared<RudpListener>(service);
        return TestConnection{
            base::Make<RudpClient>(Rudp::RudpConfiguration{.Url = listener->Url(), .SimulationOptions = network}),
            [service, listener] { return service->Client(); }};
    });
}
TEST(RudpTransport, EndsLikeOtherTransports) { TestEndingsOver({}); }
TEST(RudpTransport, EndsLikeOtherTransportsOverABadNetwork) { TestEndingsOver(BadNetwork); }

TEST(RudpTransport, CarriesManyConnectionsAtOnce) {
    const auto server = base::Make<CountingServer>();
    const RudpListener listener(server, {.MaximumConnections = 1000});
    TestManyConnections(*server,
                        [&] { return base::Make<RudpClient>(Rudp::RudpConfiguration{.Url = listener.Url()}); });
}

// ---- Over a bad network

/// A connection through a relay of its own.
struct LossyConnection {
    explicit LossyConnection(uint32_t lostPercent, uint32_t seed = 1) : Relay(Listener.Url(), lostPercent, seed) {}
    ~LossyConnection() { Wait(Client->DisposeAsync()); }

    void FinishConnecting() {
        Wait(Connecting);
        Client = Connecting.GetResult();
        Server = Service->Client();
    }
    static std::string FinalStateOf(INetTransport& end) {
        while (Wait(end.ReceivedMessages().WaitToReadAsync()), !end.State().IsClosedOrAborted())
            ;
        return DescribeEnd(end.State());
    }

    const Ref<test::AcceptingService> Service = base::Make<test::AcceptingService>();
    const RudpListener Listener{Service};
    LossyRelay Relay;
    const Task<Ref<INetTransport>> Connecting =
        base::Make<RudpClient>(Rudp::RudpConfiguration{.Url = Relay.Url})->ConnectAsync({});
    Ref<INetTransport> Client, Server;
};

/// Returns the received numbers, without the final -1.
std::vector<int32_t> ReceiveNumbers(INetTransport& end, DeliveryMethod method) {
    std::vector<int32_t> numbers;
    while (numbers.empty() || numbers.back() >= 0) {
        const Task<bool> more = end.ReceivedMessages().WaitToReadAsync();
        Wait(more);
        if (!more.GetResult()) return numbers;
        for (Ref<NetMessageRaw> message; end.ReceivedMessages().TryRead(message);) {
            const int32_t number = base::BinaryReader(message->Bytes.Written()).Read<int32_t>();
            if (message->DeliveryMethod == method) numbers.push_back(number);
        }
    }
    numbers.pop_back();
    return numbers;
}

/// Sends the numbers from 0 on, and then -1.
void SendNumbers(INetTransport& end, int32_t count, DeliveryMethod method) {
    for (int32_t i = 0; i <= count; ++i) {
        const int32_t number = i < count ? i : -1;
        base::Bytes bytes(i % 10 == 0 ? 5000 : sizeof number); // some need several datagrams
        std::memcpy(bytes.data(), &number, sizeof number);
        SendBytes(end, bytes, method);
    }
}

TEST(RudpTransport, DeliversOverALossyConnection) {
    std::deque<LossyConnection> connections;
    for (uint32_t seed = 0; seed < 4; ++seed) connections.emplace_back(/*lostPercent*/ 10, seed);
    for (LossyConnection& connection : connections) connection.FinishConnecting();
    // Once both ends know the round-trip time, they resend lost datagrams earlier.
    for (LossyConnection& connection : connections) {
        SendNumbers(*connection.Client, 0, DeliveryMethod::ReliableOrdered);
        ReceiveNumbers(*connection.Server, DeliveryMethod::ReliableOrdered);
        SendNumbers(*connection.Server, 0, DeliveryMethod::ReliableOrdered);
        ReceiveNumbers(*connection.Client, DeliveryMethod::ReliableOrdered);
    }
    for (LossyConnection& connection : connections) {
        SendNumbers(*connection.Client, 60, DeliveryMethod::ReliableOrdered);
        Ignore(connection.Client->TryClose(NormalClosure, "bye"));
    }
    std::vector<int32_t> all(60);
    std::iota(all.begin(), all.end(), 0);
    for (LossyConnection& connection : connections) {
        EXPECT_EQ(ReceiveNumbers(*connection.Server, DeliveryMethod::ReliableOrdered), all);
        EXPECT_EQ(LossyConnection::FinalStateOf(*connection.Server), "NormalClosure bye");
        EXPECT_EQ(LossyConnection::FinalStateOf(*connection.Client), "NormalClosure bye");
    }
}

Ref<INetTransport> Connect(const Rudp::RudpConfiguration& configuration) {
    const auto connecting = base::Make<RudpClient>(configuration)->ConnectAsync({});
    Wait(connecting);
    return connecting.GetResult();
}

TEST(RudpTransport, KeepsTheOrderOverABadNetwork) {
    const RudpListener listener(base::Make<EchoHost>());
    const auto client = Connect({.Url = listener.Url(), .SimulationOptions = BadNetwork});
    SendNumbers(*client, 50, DeliveryMethod::ReliableOrdered);
    std::vector<int32_t> all(50);
    std::iota(all.begin(), all.end(), 0);
    EXPECT_EQ(ReceiveNumbers(*client, DeliveryMethod::ReliableOrdered), all);
    Wait(client->TryClose(NormalClosure, {}));
}

TEST(RudpTransport, SendsMoreThanThePeerCanReceiveAtOnce) {
    const RudpListener listener(base::Make<EchoHost>());
    const auto client = Connect({.Url = listener.Url()});
    SendNumbers(*client, 3000, DeliveryMethod::ReliableOrdered); // no answer is read yet
    EXPECT_EQ(ReceiveNumbers(*client, DeliveryMethod::ReliableOrdered).size(), 3000u);
    Wait(client->DisposeAsync());
}

TEST(RudpTransport, ConnectsToIPv6Addresses) {
    const RudpListener listener(base::Make<EchoHost>());
    const LossyRelay relay(listener.Url(), /*lostPercent*/ 0, /*seed*/ 1, AF_INET6);
    const auto client = Connect({.Url = relay.Url});
    EXPECT_EQ(client->Url(), relay.Url);
    SendNumbers(*client, 20, DeliveryMethod::ReliableOrdered);
    EXPECT_EQ(ReceiveNumbers(*client, DeliveryMethod::ReliableOrdered).size(), 20u);
    Wait(client->TryClose(NormalClosure, {}));
}

TEST(RudpTransport, SaysGoodbyeToIPv6Addresses) {
    const auto service = base::Make<AcceptingService>();
    const RudpListener listener(service);
    for (int i = 0; i < 10; ++i) { // several times, because a fault might lose only some of the goodbyes
        const LossyRelay relay(listener.Url(), /*lostPercent*/ 0, /*seed*/ 1, AF_INET6);
        Wait(Connect({.Url = relay.Url})->DisposeAsync());
        const Ref<INetTransport> server = service->Client();
        EXPECT_EQ(LossyConnection::FinalStateOf(*server), "aborted");
        EXPECT_EQ(base::ErrorMessage(server->State().Exception), "Remote endpoint aborted connection.");
    }
}

TEST(RudpTransport, LosesNoMessagesOnAPerfectNetwork) {
    LossyConnection connection(/*lostPercent*/ 0);
    connection.FinishConnecting();
    for (int i = 0; i < 20; ++i) {
        SendNumbers(*connection.Client, 30, DeliveryMethod::Unreliable);
        EXPECT_EQ(ReceiveNumbers(*connection.Server, DeliveryMethod::Unreliable).size(), 30u);
    }
}

/// Advances the clock in steps, and waits for the network thread after each one. Otherwise, the clock could run ahead
/// on a busy machine. If it jumps by 10 s or more, the thread restarts the timeouts, as it does after the process was
/// suspended.
template <class F> void AdvanceTimeUntil(base::ManualClock& clock, base::TimeSpan step, F isDone) {
    for (; !isDone(); std::this_thread::sleep_for(std::chrono::milliseconds(1))) {
        clock.Advance(step);
        NetworkThread::Instance()->Send([] {});
    }
}

/// A connection whose clock the test advances in steps.
struct ManualTimeConnection {
    ManualTimeConnection() {
        AdvanceTimeUntil(base::TimeSpan::FromMilliseconds(1), [&] { return Connection.Connecting.IsCompleted(); });
        Connection.FinishConnecting();
    }
    void AdvanceTime(double seconds) {
        const base::TimeSpan end = Clock.Elapsed() + base::TimeSpan::FromSeconds(seconds);
        AdvanceTimeUntil(base::TimeSpan::FromMilliseconds(5), [&] { return Clock.Elapsed() > end; });
    }
    template <class F> void AdvanceTimeUntil(base::TimeSpan step, F isDone) {
        test::AdvanceTimeUntil(Clock, step, isDone);
    }
    base::ManualClock Clock;
    LossyConnection Connection{/*lostPercent*/ 0};
};

TEST(RudpTransport, ContinuesSoonAfterAGap) {
    ManualTimeConnection timed;
    const auto now = [&] { return timed.Clock.Elapsed().TotalSeconds(); };
    timed.Connection.Relay.SetLostPercent(100);
    SendNumbers(*timed.Connection.Client, 1, DeliveryMethod::ReliableOrdered);
    const double gapStart = now();
    timed.AdvanceTimeUntil(base::TimeSpan::FromMilliseconds(20), [&] { return now() > gapStart + 7; });
    timed.Connection.Relay.SetLostPercent(0);
    const Task<bool> arrival = timed.Connection.Server->ReceivedMessages().WaitToReadAsync();
    timed.AdvanceTimeUntil(base::TimeSpan::FromMilliseconds(1), [&] { return arrival.IsCompleted(); });
    EXPECT_LT(now(), gapStart + 7 + 2);
}

TEST(RudpTransport, TheTimeoutStartsWithTheLastReceivedPacket) {
    ManualTimeConnection timed;
    for (int i = 0; i < 45; ++i) { // the client only receives
        SendNumbers(*timed.Connection.Server, 1, DeliveryMethod::Unreliable);
        timed.AdvanceTime(0.1);
    }
    timed.Connection.Relay.SetLostPercent(100);
    timed.AdvanceTime(8); // the timeout is 10 s
    EXPECT_EQ(timed.Connection.Client->State().Status, NetTransportStatus::Open);
}

TEST(RudpTransport, EndsWhenNothingIsReceivedAnyMore) {
    ManualTimeConnection timed;
    LossyConnection& connection = timed.Connection;
    connection.Relay.SetLostPercent(100);
    timed.Clock.Advance(base::TimeSpan::FromSeconds(9)); // so the connection times out before TryClose does
    const Task<bool> closing = connection.Server->TryClose(NormalClosure, {});
    timed.AdvanceTimeUntil(base::TimeSpan::FromMilliseconds(100),
                           [&] { return closing.IsCompleted() && connection.Client->State().IsClosedOrAborted(); });
    EXPECT_FALSE(closing.GetResult());
    EXPECT_EQ(base::ErrorMessage(connection.Client->State().Exception),
              "Remote endpoint disconnected with unknown reason: 'Connection timed out'.");
}

/// The server frees the slot of a connection even if the connection's last datagrams are lost.
TEST(RudpTransport, FreesAllSlotsOfAServer) {
    constexpr int MaxConnections = 4;
    base::ManualClock clock;
    const auto advanceTimeUntil = [&](auto&& isDone) {
        AdvanceTimeUntil(clock, base::TimeSpan::FromMilliseconds(20), isDone);
    };
    const auto service = base::Make<AcceptingService>();
    const RudpListener listener(service, {.MaximumConnections = MaxConnections});
    const auto connect = [&](const std::string& url) {
        const auto connecting = base::Make<RudpClient>(Rudp::RudpConfiguration{.Url = url})->ConnectAsync({});
        advanceTimeUntil([&] { return connecting.IsCompleted(); });
        return connecting.GetResult();
    };
    for (uint32_t seed = 0; seed < 2 * MaxConnections; ++seed) {
        LossyRelay relay(listener.Url(), /*lostPercent*/ 0, seed);
        const auto client = connect(relay.Url);
        const Ref<INetTransport> server = service->Client();
        relay.SetLostPercent(25);
        const Task<bool> closing = server->TryClose(NormalClosure, {});
        advanceTimeUntil([&] { return closing.IsCompleted(); });
        relay.SetLostPercent(100);
        const Task<> ending = client->DisposeAsync();
        advanceTimeUntil([&] { return ending.IsCompleted(); });
        const base::TimeSpan end = clock.Elapsed() + std::chrono::seconds(25); // well after the timeout of 10 s
        advanceTimeUntil([&] { return clock.Elapsed() > end; });
    }
    std::vector<Ref<INetTransport>> clients;
    for (int i = 0; i < MaxConnections; ++i) clients.push_back(connect(listener.Url()));
    for (const auto& client : clients) {
        const Task<> ending = client->DisposeAsync();
        advanceTimeUntil([&] { return ending.IsCompleted(); });
    }
}

/// Returns the result of sending an empty message.
std::string SendEmptyMessage(INetTransport& end, DeliveryMethod method, int32_t channel) {
    auto task = SendMessageTask::Rent(CmdDesc::Get<CmdAskDesc>(), {});
    task->Bytes = NetMessageRaw::Rent(method, channel);
    Wait(end.PushSendMessageTaskAsync(task));
    Wait(task->AsValueTask());
    return DescribeError(task->AsValueTask());
}

TEST(RudpTransport, ReportsHowAMessageWasSent) {
    const RudpListener listener(base::Make<EchoHost>());
    const auto connecting = base::Make<RudpClient>(Rudp::RudpConfiguration{.Url = listener.Url()})->ConnectAsync({});
    Wait(connecting);
    const Ref<INetTransport> client = connecting.GetResult();
    for (const DeliveryMethod method : base::EnumValues<DeliveryMethod>())
        for (const int32_t channel : {0, 31}) {
            EXPECT_EQ(SendEmptyMessage(*client, method, channel), "none");
            Wait(client->ReceivedMessages().WaitToReadAsync());
            Ref<NetMessageRaw> answer;
            ASSERT_TRUE(client->ReceivedMessages().TryRead(answer));
            EXPECT_EQ(answer->DeliveryMethod, method);
            EXPECT_EQ(answer->SequenceChannel, channel);
        }
    Wait(client->DisposeAsync());
}

TEST(RudpTransport, FailsAMessageThatCantBeSent) {
    LossyConnection connection(/*lostPercent*/ 0);
    connection.FinishConnecting();
    const auto send = [&](int32_t channel) {
        return SendEmptyMessage(*connection.Client, DeliveryMethod::ReliableOrdered, channel);
    };
    EXPECT_EQ(send(31), "none");
    EXPECT_EQ(send(32),
              "BX.Network.NetMessageSendException: Failed to send 'CmdAskDesc' to channel 32. There is no such "
              "channel, or the message is too big.");
    EXPECT_EQ(send(0), "none");
    Wait(connection.Server->DisposeAsync());
    EXPECT_EQ(LossyConnection::FinalStateOf(*connection.Client), "aborted");
    EXPECT_EQ(base::ErrorMessage(connection.Client->State().Exception), "Remote endpoint aborted connection.");
}

// ---- Connecting

std::string GetConnectError(const std::string& url, base::CancellationToken token = {}) {
    try {
        const Task<Ref<INetTransport>> connecting =
            base::Make<RudpClient>(Rudp::RudpConfiguration{.Url = url})->ConnectAsync(token);
        Wait(connecting);
        Wait(connecting.GetResult()->DisposeAsync());
        return "none";
    } catch (const NetworkConnectException& error) {
        const auto* causes = base::ErrorAs<AggregateException>(error.Inner());
        return causes ? causes->Message() : error.Message();
    } catch (const base::Exception& error) {
        return error.Message();
    }
}

TEST(RudpClient, ReportsWhyItCannotConnect) {
    EXPECT_EQ(GetConnectError("udp://10.0.0.5:7777"),
              "Url 'udp://10.0.0.5:7777': scheme is not rudp. (Parameter 'url')");
    EXPECT_EQ(GetConnectError("rudp://10.0.0.5:7777/battle"),
              "Url 'rudp://10.0.0.5:7777/battle': path and query is not supported. (Parameter 'url')");
    EXPECT_EQ(GetConnectError("rudp://10.0.0.5:7777?a=b"),
              "Url 'rudp://10.0.0.5:7777?a=b': path and query is not supported. (Parameter 'url')");
    EXPECT_EQ(GetConnectError("rudp://nowhere.invalid:1"),
              "Failed to resolve host name 'nowhere.invalid': network error 'Name or service not known' occurred.");
}

TEST(RudpClient, TriesAllAddressesOfAHostName) {
    const auto service = base::Make<AcceptingService>();
    const RudpListener listener(service, {.MaximumConnections = 1});
    const std::string port = std::to_string(Uri::Parse(listener.Url()).Port);
    const auto first =
        base::Make<RudpClient>(Rudp::RudpConfiguration{.Url = "rudp://localhost:" + port})->ConnectAsync({});
    Wait(first);
    EXPECT_EQ(first.GetResult()->Url(), listener.Url());
    EXPECT_EQ(GetConnectError(listener.Url()),
              "One or more errors occurred. (Failed to connect to " + listener.Url() + ". The server is full.)");
    Wait(first.GetResult()->DisposeAsync());
}

TEST(RudpClient, FreesItsSlotWhenItGivesUp) {
    const RudpListener listener(base::Make<EchoHost>(), {.MaximumConnections = 4});
    for (int i = 0; i < 40; ++i) {
        base::CancellationSource source;
        const auto connecting =
            base::Make<RudpClient>(Rudp::RudpConfiguration{.Url = listener.Url()})->ConnectAsync(source.Token());
        for (int steps = i % 4; steps > 0; --steps) NetworkThread::Instance()->Send([] {});
        source.Cancel();
        Wait(connecting);
        if (connecting.GetStatus() == Duskel::Async::TaskCompletionCase::Succeeded) // connected before it was cancelled
            Wait(connecting.GetResult()->DisposeAsync());
    }
    const auto begin = std::chrono::steady_clock::now();
    while (GetConnectError(listener.Url()) != "none") // the server needs a moment to notice that the client is gone
        ASSERT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(60));
}

TEST(RudpClient, GivesUpInTime) {
    base::ManualClock clock;
    const Ref<INetClient> client = base::Make<RudpClient>(Rudp::RudpConfiguration{.Url = "rudp://127.0.0.1:1"});
    const Task<> connecting = client->ConnectAsync({});
    NetworkThread::Instance()->Send([] {}); // connecting has started
    AdvanceTimeUntil(clock, base::TimeSpan::FromMilliseconds(100),
                     [&] { return clock.Elapsed() >= base::TimeSpan::FromSeconds(9); });
    EXPECT_FALSE(connecting.IsCompleted());
    clock.Advance(base::TimeSpan::FromSeconds(2));
    Wait(connecting);
    EXPECT_THAT(DescribeError(connecting), HasSubstr("Failed to connect to rudp://127.0.0.1:1."));

    base::CancellationSource source;
    const Task<> cancelled = client->ConnectAsync(source.Token());
    source.Cancel();
    Wait(cancelled);
    EXPECT_EQ(cancelled.GetStatus(), Duskel::Async::TaskCompletionCase::Canceled);
    clock.RestoreDeviceClock();
    NetworkThread::Instance()->Send([] {}); // the thread has stopped using the clock
}

TEST(RudpTransport, ReadsWhyThePeerCloses) {
    EXPECT_EQ(Rudp::ToRudpDisconnectReason(NormalClosure, {}), "NormalClosure");
    EXPECT_EQ(Rudp::ToRudpDisconnectReason(NetTransportCloseStatus(9), "x"), "9:x");
    const auto read = [](std::string_view reason) {
        const auto state = Rudp::TryParseRudpDisconnectReason(reason);
        return state ? base::EnumText(state->CloseStatus) + "|" + state->RemoteDescription.value_or("none") : "broken";
    };
    EXPECT_EQ(read("EndpointUnavailable"), "EndpointUnavailable|none");
    EXPECT_EQ(read("NormalClosure:a:b"), "NormalClosure|a:b");
    EXPECT_EQ(read("9:"), "9|");
    for (const char* broken : {":x", "", "Aborted", "normalclosure", "NormalClosure,ProtocolError", " 1"})
        EXPECT_EQ(read(broken), "broken") << broken;
}

}
}
