/*
 * Drives a client connection against the server's end of a test transport and checks the order of
 * handling, sending, requests, timeouts and endings. Messages that a test sends through Server
 * arrive at the handlers and middlewares of Connection. Handlers note what they see in local
 * variables or in Events, and the test waits with RunUntil for a condition or a task before it
 * compares them. Timeouts are tested with a manual clock, so that no test has to wait for real
 * seconds.
 */
#include "ConnectionFixture.h"
#include "TestTransport.h"
#include "base/Describe.h"
#include "base/ManualClock.h"
#include "base/Wire.h"
#include "net/connections/Requests.h"
#include "net/core/BuiltInMessages.h"
#include "net/core/NetworkThread.h"

namespace BX::Network::test {
namespace {

using base::Ref;
using Duskel::Async::Task;
using testing::ElementsAre;
using testing::HasSubstr;

// X tells the messages apart, so that a test can see which one has survived. With PreserveNewest
// as the default, a newer place makes a waiting older one outdated.
struct CmdPlaceDesc : CmdDesc {
    int32_t X = 0;
    WIRE_RECORD(CmdPlaceDesc)
};
DESCRIBE(CmdPlaceDesc, Base<CmdDesc>, X)
WIRE(CmdPlaceDesc, X)
MESSAGE(CmdPlaceDesc, 120, .DefaultDeliveryMethod = Unreliable, .DefaultSendModes = PreserveNewest)

struct CmdSlowDesc : CmdDesc {
    WIRE_RECORD(CmdSlowDesc)
};
DESCRIBE(CmdSlowDesc, Base<CmdDesc>)
WIRE(CmdSlowDesc, Base<CmdDesc>)
MESSAGE(CmdSlowDesc, 122, .HandleTimeout = 100)

/// Records whether it was read on the network thread, where it would delay all connections.
struct CmdStoryDesc : CmdDesc {
    bool HeldUpOthers = false;
    RECORD(CmdStoryDesc)
    void WriteTo(base::BinaryWriter& writer) const override { writer.Write(true); }
    // Reads the one byte that WriteTo has written, to leave the reader at the end of the message.
    // HeldUpOthers isn't sent: the receiver works it out from the context in which this runs.
    void ReadFrom(base::BinaryReader& reader) override {
        reader.Read<bool>();
        HeldUpOthers = base::SyncContext::Current() == NetworkThread::Instance().Get();
    }
};
DESCRIBE(CmdStoryDesc, Base<CmdDesc>, HeldUpOthers)
MESSAGE(CmdStoryDesc, 124, .DefaultSendModes = Compress)

Ref<CmdPlaceDesc> MakePlaceMessage(int32_t x) {
    auto message = CmdDesc::Get<CmdPlaceDesc>();
    message->X = x;
    return message;
}

// TransportPair must stay before ConnectionFixture. Bases are constructed in the order of this
// list, and the fixture's constructor needs a finished pair.
class ClientNetworkConnectionTest : public testing::Test, protected TransportPair, protected ConnectionFixture {
protected:
    ClientNetworkConnectionTest() : ConnectionFixture(static_cast<TransportPair&>(*this)) {}
    // Sends from the server's end, so the message arrives at Connection.
    void Receive(const CmdDesc& message, const NetMessageSendInfo& sendInfo = {}) {
        SendMessage(*Server, message, sendInfo);
    }
};

TEST(ConnectionTest, BothEndsReportEachEndingOnce) {
    TestEndings([] { return TransportPair(); });
}

struct TrafficCounter : INetTrafficConsumer {
    // Atomic, because the test reads the count while messages may still be arriving.
    void OnMessageReceived(const NetMessageTypeInfo&, int64_t) override { ++Received; }
    std::atomic<int> Received = 0;
};

TEST_F(ClientNetworkConnectionTest, HandlesOneMessageAtATimeAndSkipsOutdatedOnes) {
    auto counter = std::make_unique<TrafficCounter>();
    // The counter is on the heap, so this reference stays valid when the connection takes over the
    // pointer below.
    const std::atomic<int>& received = counter->Received;
    Connection->TrafficConsumer = std::move(counter);
    Connect();
    std::string order;
    Duskel::Async::TaskCompletionSource<> actionEnd; // until then, all messages wait
    const Task<bool> action = Connection->TryExecuteAsync([&](auto&) { return actionEnd.Task(); });
    Connection->AddHandler<CmdPlaceDesc>([&](CmdPlaceDesc& place) { order += std::to_string(place.X); });
    Connection->AddHandler<CmdPingDesc>([&](CmdPingDesc&) { order += "p"; });
    const base::DateTime time(2026, 1, 31, 12, 0, 0, base::DateTimeKind::Utc);
    // The seconds are also the values of X. While the action runs, 3 replaces the waiting 2, and 1
    // is dropped although it arrives last, because its time is older. With the two pings, three of
    // the five messages are handled.
    for (const int second : {2, 3, 1})
        Receive(*MakePlaceMessage(second),
                NetMessageSendInfo(NetMessageSendModes::PreserveNewest, time + base::TimeSpan::FromSeconds(second)));
    for (int i = 0; i < 2; ++i) Receive(*CmdDesc::Get<CmdPingDesc>());
    // If the action ended before this, place 2 could be handled before place 3 has arrived.
    RunUntil([&] { return received == 5; });
    actionEnd.SetResult();
    RunUntil([&] { return order.size() == 3; });
    // The newest place is handled once the queue is empty. The last ping may enter the queue only after that, because
    // messages are counted before they are queued.
    EXPECT_THAT(order, testing::AnyOf("pp3", "p3p"));
    EXPECT_TRUE(action.GetResult());
}

TEST_F(ClientNetworkConnectionTest, DoesNotSendOutdatedOrCancelledMessages) {
    // The task has failed by the time it is returned, so its error can be read without waiting.
    EXPECT_THAT(DescribeError(Connection->SendAsync(MakePlaceMessage(0))), HasSubstr("Not connected."));
    // Holds up sending, so that the messages below are still waiting when one is outdated and
    // another is cancelled.
    Ends.first->SendPause.emplace();
    Connect();
    const Task<> sends[] = {Connection->SendAsync(CmdDesc::Get<CmdPingDesc>()),
                            Connection->SendAsync(MakePlaceMessage(1)), Connection->SendAsync(MakePlaceMessage(2))};
    base::CancellationSource cancellation;
    const Task<> cancelled = Connection->SendAsync(CmdDesc::Get<CmdPingDesc>(), cancellation.Token());
    cancellation.Cancel();
    Ends.first->SendPause->SetResult();
    // Being outdated is no error for the sender: the task of place 1 also ends with "none", though
    // place 1 isn't sent.
    for (const Task<>& send : sends) {
        RunUntil(send);
        EXPECT_EQ(DescribeError(send), "none");
    }
    EXPECT_EQ(cancelled.GetStatus(), Duskel::Async::TaskCompletionCase::Canceled);
    EXPECT_EQ(NextServerMessage(), "CmdPingDesc[1]");
    EXPECT_EQ(dynamic_cast<const CmdPlaceDesc&>(*NextMessage(*Server)).X, 2);
    Ref<NetMessageRaw> more;
    // Neither place 1 nor the cancelled ping has arrived.
    EXPECT_FALSE(Server->ReceivedMessages().TryRead(more));
}

TEST_F(ClientNetworkConnectionTest, ClosesWhenEverythingIsSentOrThePeerStopsReading) {
    base::ManualClock clock;
    // In the first round the ping is held up only for a moment, and still arrives before the
    // connection closes. In the second, sending stays paused while the clock moves on by five
    // seconds; the server must then see the end although the ping is unsent, and must not receive
    // it later.
    for (const bool peerReads : {true, false}) {
        TransportPair transports;
        transports.Ends.first->SendPause.emplace();
        ConnectionFixture fixture(transports);
        fixture.Connect();
        fixture.Connection->Send(CmdDesc::Get<CmdPingDesc>());
        const Task<> closing = fixture.Connection->DisconnectAsync(NetTransportCloseStatus::NormalClosure);
        if (!peerReads) clock.Advance(base::TimeSpan::FromSeconds(5));
        if (!peerReads) fixture.RunUntil([&] { return fixture.Server->State().IsClosedOrAborted(); });
        transports.Ends.first->SendPause->SetResult();
        fixture.RunUntil(closing);
        Ref<NetMessageRaw> message;
        EXPECT_EQ(fixture.Server->ReceivedMessages().TryRead(message), peerReads);
    }
}

TEST_F(ClientNetworkConnectionTest, AnswersFindTheirRequests) {
    Connect();
    const auto sendAnswer = [&](uint32_t id) {
        auto response = CmdDesc::Get<CmdResponseDesc>();
        response->SetRequestID(id);
        Receive(*response);
    };
    const auto request = CmdDesc::Get<CmdAskDesc>();
    const uint32_t id = request->RequestID();
    const auto first = ICmdRequestDescExtensions::SendRequestAsync<CmdResponseDesc>(Connection, request);
    // An id can have one open request at a time, as the answer is matched by the id alone.
    EXPECT_THAT(DescribeError(Connection->RequestAsync(request)), HasSubstr("already has request with id"));
    base::CancellationSource cancellation;
    const auto second = Connection->RequestAsync(CmdDesc::Get<CmdAskDesc>(), cancellation.Token());
    cancellation.Cancel();
    RunUntil(second);
    EXPECT_EQ(second.GetStatus(), Duskel::Async::TaskCompletionCase::Canceled);
    // Relies on the second request having got the id that follows the first one's.
    sendAnswer(id + 1); // for the cancelled request; an unknown answer would end the connection
    sendAnswer(id);
    RunUntil(first);
    EXPECT_EQ(first.GetResult()->RequestID(), id);

    const auto unreliable = CmdDesc::Get<CmdAskDesc>();
    // An unreliable request may get lost, and its answer would then never come.
    unreliable->DeliveryMethod = DeliveryMethod::Unreliable;
    EXPECT_THAT(DescribeError(Connection->RequestAsync(unreliable)), HasSubstr("is not reliable"));

    int calls = 0;
    std::optional<std::string> error;
    // This overload reports through a callback. When the connection ends first, the callback must
    // run once, with an error and a null response.
    ICmdRequestDescExtensions::SendRequestAsync<CmdResponseDesc>(
        Connection, CmdDesc::Get<CmdAskDesc>(),
        [&](const std::optional<std::string>& failure, const Ref<CmdResponseDesc>& response) {
            ++calls;
            error = failure;
            EXPECT_FALSE(response);
        });
    Connection->Disconnect(NetTransportCloseStatus::NormalClosure);
    RunUntil([&] { return calls > 0; });
    EXPECT_EQ(calls, 1);
    EXPECT_THAT(error.value_or(""), HasSubstr("CommandRequestException"));
}

// Adds the id when the awaiting code continues, so the list shows the order in which callers see
// their answers, not the order of arrival. The vector must outlive the coroutine, which the test
// ensures by waiting for all answers.
static Duskel::Async::FireAndForget RecordAnswer(Task<Ref<CmdResponseDesc>> answer, std::vector<uint32_t>* ids) {
    ids->push_back((co_await answer)->RequestID());
}

/// If an older answer were handled last, the player would see outdated data.
TEST_F(ClientNetworkConnectionTest, AnswersStayInTheirOrder) {
    Connect();
    std::vector<uint32_t> requestIds, answerIds;
    // All requests are open before the first answer is sent, so that many answers can arrive in
    // quick succession.
    for (int i = 0; i < 1000; ++i) {
        const auto request = CmdDesc::Get<CmdAskDesc>();
        requestIds.push_back(request->RequestID());
        RecordAnswer(ICmdRequestDescExtensions::SendRequestAsync<CmdResponseDesc>(Connection, request), &answerIds);
    }
    for (const uint32_t id : requestIds) {
        const auto answer = CmdDesc::Get<CmdResponseDesc>();
        answer->SetRequestID(id);
        Receive(*answer);
    }
    RunUntil([&] { return answerIds.size() == requestIds.size(); });
    EXPECT_EQ(answerIds, requestIds);
}

TEST_F(ClientNetworkConnectionTest, ANestedActionMustBeDeclared) {
    Connect();
    std::string log;
    const auto note = [&](auto&) { return log += "inner ", Task<>(); };
    const Task<bool> outer = Connection->TryExecuteAsync([&](ClientNetworkConnection& self) {
        // Without the flag, the inner action would have to wait for the outer one, which is still
        // running. The call throws at once instead, and note isn't run.
        EXPECT_THROW((void)self.TryExecuteAsync(note), base::InvalidOperationException);
        // RunsAtOnce runs note within the call, so the result can be read without waiting and
        // "inner " comes before "outer".
        EXPECT_TRUE(self.TryExecuteAsync(note, ClientNetworkConnection::Nested::RunsAtOnce).GetResult());
        log += "outer";
        return Task<>();
    });
    RunUntil(outer);
    EXPECT_EQ(log, "inner outer");
}

TEST_F(ClientNetworkConnectionTest, ReturnsFalseForAnActionThatCanNoLongerRun) {
    std::optional<Task<bool>> hasRun;
    // The action is requested while the connection is being set up, and the exception then ends
    // the connection before the action has its turn. Its task must still complete, with false
    // rather than an error, or the caller would wait forever.
    Connection->EventConnected += [&](auto&&...) {
        hasRun = Connection->TryExecuteAsync([](auto&) { return Task<>(); });
        throw base::Exception("bug");
    };
    const Task<> connecting = Connection->ConnectAsync();
    RunUntil(connecting);
    RunUntil([&] { return hasRun->IsCompleted(); });
    EXPECT_FALSE(hasRun->GetResult());
}

TEST_F(ClientNetworkConnectionTest, MiddlewaresWrapTheHandlers) {
    std::string order;
    const auto note = [&](char name) {
        // The name is copied because the parameter of note is gone when the middleware runs.
        return [&order, name](Ref<CmdDesc> message, HandleNetMessage next) {
            order += name;
            return next(std::move(message));
        };
    };
    Connection->UseMiddleware(note('a'));
    Connection->UseMiddleware(note('b'));
    Connection->AddHandler<CmdPingDesc>([&](CmdPingDesc&) { order += 'h'; });
    Connect();
    Receive(*CmdDesc::Get<CmdPingDesc>());
    // The middleware that was added last is the outermost: b runs first, passes the message on to
    // a, and a passes it on to the handler h.
    RunUntil([&] { return order == "bah"; });
    // Middlewares can also be added while connected, and apply to the next message. This one isn't
    // a coroutine, so it throws straight from the call instead of returning a failed task.
    Connection->UseMiddleware([](auto, auto) -> Task<NetMessageHandleResult> { throw base::Exception("bug"); });
    Receive(*CmdDesc::Get<CmdPingDesc>());
    RunUntil(Connection->WhenLifetimeCompleted());
    EXPECT_THAT(Events, testing::Contains("disconnected InternalError MsgHandleInternalError CmdPingDesc[1]"));
}

TEST_F(ClientNetworkConnectionTest, HandlersHaveATimeout) {
    base::ManualClock clock;
    bool hasBegun = false;
    Connection->UseMiddleware([&](Ref<CmdDesc> message, HandleNetMessage next) {
        hasBegun = true;
        return WaitUntilCancelled(std::move(message), std::move(next));
    });
    Connect();
    Receive(*CmdDesc::Get<CmdSlowDesc>());
    const Task<> completion = Connection->WhenLifetimeCompleted();
    // The clock may move only once the handling has begun. Otherwise the steps below might not
    // count towards the timeout.
    RunUntil([&] { return hasBegun; });
    // CmdSlowDesc has a HandleTimeout of 100: after 99 milliseconds the connection must still be
    // running, and one more ends it.
    clock.Advance(base::TimeSpan::FromMilliseconds(99));
    EXPECT_FALSE(completion.IsCompleted());
    clock.Advance(base::TimeSpan::FromMilliseconds(1));
    RunUntil(completion);
    EXPECT_EQ(Events.back(), "disconnected InternalError MsgHandleInternalError CmdSlowDesc[122]");
}

TEST_F(ClientNetworkConnectionTest, AFinishedHandlerIsNotCancelled) {
    base::ManualClock clock;
    Ref<CmdSlowDesc> handled;
    // The reference keeps the message after the handler has returned, so that its token can be
    // checked below.
    Connection->AddHandler<CmdSlowDesc>([&](CmdSlowDesc& message) { handled = Ref(&message); });
    Connect();
    Receive(*CmdDesc::Get<CmdSlowDesc>());
    RunUntil([&] { return bool(handled); });
    // One second is far beyond the timeout of 100 milliseconds. The timeout must have been dropped
    // when the handler finished, or it would cancel the token now.
    clock.Advance(std::chrono::seconds(1));
    EXPECT_FALSE(handled->ReceiveInfo().CancellationToken().IsCancellationRequested());
}

TEST_F(ClientNetworkConnectionTest, CompressedMessagesDoNotDelayOthers) {
    Ref<CmdStoryDesc> story;
    Connection->AddHandler<CmdStoryDesc>([&](CmdStoryDesc& message) { story = Ref(&message); });
    Connect();
    Receive(*CmdDesc::Get<CmdStoryDesc>(), NetMessageSendInfo(NetMessageSendModes::Compress));
    RunUntil([&] { return bool(story); });
    EXPECT_FALSE(story->HeldUpOthers);
}

TEST_F(ClientNetworkConnectionTest, EndsWhenItsLifetimeFunctionEnds) {
    // The lifetime function is passed to the constructor, so this needs a connection of its own
    // instead of the fixture's. The result joins three parts: the error of connecting, the error
    // of the completion, and the reason for the end.
    const auto runWithLifetime = [&](ClientNetworkConnection::Lifetime lifetime) {
        const TransportPair transports;
        const auto connection = base::Make<ClientNetworkConnection>(transports.Client, std::move(lifetime));
        const Task<> connecting = connection->ConnectAsync();
        RunUntil(connecting);
        const Task<> completion = connection->WhenLifetimeCompleted();
        RunUntil(completion);
        return DescribeError(connecting) + "; " + DescribeError(completion) + "; " +
               DescribeEnd(*connection->TransportState());
    };
    // Returning without waiting for run ends the connection with InternalError, but neither task
    // reports an error.
    EXPECT_EQ(runWithLifetime([](auto&, auto run) -> Task<> {
                  (void)run();
                  co_return;
              }),
              "none; none; InternalError LifetimeInternalError");
    // An exception from the lifetime function, unlike an early return, does show up as an error of
    // a task.
    EXPECT_THAT(runWithLifetime([](auto&, auto run) -> Task<> {
                    (void)run();
                    throw base::Exception("enough");
                }),
                HasSubstr("NetLifetimeException"));
    // The outcome is the same if run isn't called at all.
    EXPECT_EQ(runWithLifetime([](auto&, auto) -> Task<> { co_return; }),
              "none; none; InternalError LifetimeInternalError");
}

TEST_F(ClientNetworkConnectionTest, ConnectsOnceButCanRetry) {
    // Before the first attempt there is nothing to disconnect, and the call throws instead of
    // returning a failed task.
    EXPECT_THROW((void)Connection->DisconnectAsync(NetTransportCloseStatus::NormalClosure),
                 base::InvalidOperationException);
    Client->IsUnreachable = true;
    const Task<> refused = Connection->ConnectAsync();
    RunUntil(refused);
    EXPECT_THAT(DescribeError(refused), HasSubstr("Refused."));
    Client->IsUnreachable = false;
    Connect();
    // A second attempt doesn't disturb the running connection: Events gets no further entry.
    EXPECT_THAT(DescribeError(Connection->ConnectAsync()), HasSubstr("Already connected."));
    EXPECT_THAT(Events, ElementsAre("failed", "connected", "handlers set"));
}

struct FailingCounter : INetTrafficConsumer {
    void OnMessageSent(const NetMessageTypeInfo&, int64_t) override { throw base::Exception("bug"); }
};

TEST_F(ClientNetworkConnectionTest, AnErrorOfTheTrafficConsumerDoesNotStopSending) {
    Connection->TrafficConsumer = std::make_unique<FailingCounter>();
    Connect();
    // The second send shows that sending goes on after the consumer has thrown for the first
    // message.
    for (int i = 0; i < 2; ++i) RunUntil(Connection->SendAsync(CmdDesc::Get<CmdPingDesc>()));
    RunUntil(Connection->DisconnectAsync(NetTransportCloseStatus::NormalClosure));
}

TEST_F(ClientNetworkConnectionTest, AListenerCanUnsubscribeWhileItIsNotifiedOfTheConnection) {
    struct RemovedListener : INetworkEventsListener {
        void SetNetworkHandlers(NetworkSession& session) override {
            session.RemoveNetworkListener(*this);
            Calls += "set ";
        }
        void RemoveNetworkHandlers(NetworkSession&) override { Calls += "removed"; }
        std::string Calls;
    } listener;
    Connect();
    Connection->AddNetworkListener(listener);
    // The connection already exists, so adding the listener calls SetNetworkHandlers at once. The
    // listener removes itself there before it notes "set ". As "removed" comes second,
    // RemoveNetworkHandlers must wait until SetNetworkHandlers has returned; a direct call would
    // give "removedset ".
    EXPECT_EQ(listener.Calls, "set removed");
    EXPECT_THROW(Connection->RemoveNetworkListener(listener), base::InvalidOperationException);
    EXPECT_THROW(Connection->AddNetworkListener(*this), base::InvalidOperationException); // the fixture has added it
    EXPECT_THROW((void)Connection->DisconnectAsync(NetTransportCloseStatus::NormalClosure, std::string(124, 'x')),
                 base::ArgumentException); // a description can have 123 bytes
}

TEST_F(ClientNetworkConnectionTest, ReportsHowItEnded) {
    using enum NetTransportStatus;
    EXPECT_EQ(NetTransportState().ToString(), R"("NetTransportState.Open")");
    EXPECT_EQ(NetTransportState{.Status = Aborted}.ToString(), R"("Aborted")");
    const NetTransportState closed{.Status = Closed, .CloseStatus = NetTransportCloseStatus::InternalError};
    EXPECT_EQ(closed.ToString(), R"({"Type":"Closed","CloseStatus":"InternalError"})");

    NetworkDisconnectInfo info{.Connection = Connection,
                               .Timestamp = base::DateTime(2026, 1, 31, 12, 0, 0, base::DateTimeKind::Utc) +
                                            base::TimeSpan::FromMilliseconds(250)};
    // The 250 milliseconds are written as .25, without the trailing zero.
    const std::string beginning = "{\n  \"SessionId\": " + std::to_string(Connection->Id) +
                                  ",\n  \"Timestamp\": \"2026-01-31T12:00:00.25+00:00\",\n  \"CloseStatus\": ";
    // Without a close status the text says "Aborted", and descriptions that aren't set are left
    // out.
    EXPECT_EQ(info.ToString(), beginning + "\"Aborted\"\n}");
    info.CloseStatus = NetTransportCloseStatus::NormalClosure;
    info.RemoteDescription = "bye";
    EXPECT_EQ(info.ToString(), beginning + "\"NormalClosure\",\n  \"RemoteDescription\": \"bye\"\n}");
}

}
}
