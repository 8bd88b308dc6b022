/*
 * Tests what messages keep, show and reset during their life. Get takes a message from its class's
 * pool, and letting go of the last reference gives it back. The two message classes differ on
 * purpose: CmdLoginDesc is a request with a secret and a timeout, while CmdTickDesc has unusual
 * delivery settings and a pool for a single message. The tests use them to check reuse, IDs, text
 * output and cancellation.
 */
#include "base/Describe.h"
#include "base/Json.h"
#include "base/Wire.h"
#include "core/collections/BXList.h"
#include "net/core/BuiltInMessages.h"
#include "net/core/NetMessageEnricher.h"
#include "net/core/NetMessagePool.h"

#include <gmock/gmock.h>

namespace BX::Network::test {
namespace {

using base::Json;
using testing::HasSubstr;
using testing::Not;

struct CmdLoginDesc : CmdRequestDesc<CmdResponseDesc> {
    std::string Name = "nobody";
    std::string Password;
    BXList<int32_t> Services;
    WIRE_RECORD(CmdLoginDesc)
};
// Secret keeps the password out of texts. The wire description below still contains it, so it is
// sent.
DESCRIBE(CmdLoginDesc, Base<CmdRequestDesc<>>, Name, Secret(Password), Services)
WIRE(CmdLoginDesc, Base<CmdRequestDesc<>>, Name, Password, Services)
MESSAGE(CmdLoginDesc, 100, .LogDetailed = true, .HandleTimeout = 5000)

struct CmdTickDesc : CmdDesc {
    WIRE_RECORD(CmdTickDesc)
};
DESCRIBE(CmdTickDesc, Base<CmdDesc>)
WIRE(CmdTickDesc)
MESSAGE(CmdTickDesc, 101, .DefaultDeliveryMethod = Unreliable, .DefaultSequenceChannel = 6, .PoolSize = 1)

TEST(NetMessagePool, ReusesMessagesWithTheValuesOfNewOnes) {
    auto message = CmdDesc::Get<CmdLoginDesc>();
    // Kept as a plain address for comparison; a reference would keep the message from returning to
    // the pool.
    const CmdDesc* const address = message.Get();
    message->Name = "Ulf";
    message->Services = {1, 2};
    message->SequenceChannel = 3;
    message->InitializeReceiveInfo({});
    message->InitializeSendInfo(NetMessageSendInfo(NetMessageSendModes::Compress));
    // Lets go of the last reference, which returns the message to the pool.
    message = nullptr;

    message = CmdDesc::Get<CmdLoginDesc>();
    // The same address proves that the message was reused, so the checks below are about resetting
    // and not about a new object.
    EXPECT_EQ(message.Get(), address);
    EXPECT_EQ(message->Name, "nobody");
    EXPECT_EQ(message->Services.size(), 0);
    EXPECT_EQ(message->SequenceChannel, 0);
    EXPECT_FALSE(message->IsReceived());
    EXPECT_THROW(message->SendInfo(), base::InvalidOperationException);
}

TEST(NetMessagePool, KeepsAsManyMessagesAsTheClassAllows) {
    // Starts the statistics afresh, since other tests use the same pools.
    NetMessageModule::ResetNetMessagePool();
    // Both are alive at once, so the pool has to create two.
    auto first = CmdDesc::Get<CmdTickDesc>(), second = CmdDesc::Get<CmdTickDesc>();
    const base::Weak<CmdTickDesc> old = first;
    const NetMessagePool& pool = *first->TypeInfo().Pool;
    // Two messages come back but there is room for one, so the other is denied.
    first = second = nullptr;
    EXPECT_FALSE(old.IsAlive()) << "old references must not see the reused message";
    EXPECT_EQ(pool.Stats().CreatedCount, 2);
    EXPECT_EQ(pool.Stats().DeniedCount, 1); // the class has a PoolSize of 1

    first = CmdDesc::Get<CmdTickDesc>();
    // Still 2: this message came out of the pool.
    EXPECT_EQ(pool.Stats().CreatedCount, 2);
    NetMessageModule::ResetNetMessagePool();
    // This message was created before the reset. The pool is empty again, so it has room, and the
    // denied count stays at 0.
    first = nullptr;
    EXPECT_EQ(pool.Stats().DeniedCount, 0) << "the pool must also accept messages from before the reset";
}

TEST(CmdDesc, RequestsAndAnswersHaveIds) {
    const uint32_t first = CmdDesc::Get<CmdLoginDesc>()->RequestID();
    // Requests and answers draw from the same counter, so the next ID goes to the answer although
    // it is of another class.
    EXPECT_EQ(CmdDesc::Get<CmdResponseDesc>()->RequestID(), first + 1); // servers replace it with the request's ID
    // A plain message is neither a request nor an answer.
    EXPECT_EQ(CmdDesc::Get<CmdTickDesc>()->AsRequestOrAnswer(), nullptr);
    base::BinaryWriter writer;
    EXPECT_THROW(CmdLoginDesc().WriteTo(writer), base::InvalidOperationException); // without Get, it has no ID
}

TEST(CmdDesc, SendInfoNeedsUniversalTime) {
    const base::DateTime local(2026, 1, 31, 12, 0, 0, base::DateTimeKind::Local);
    EXPECT_THROW(NetMessageSendInfo(NetMessageSendModes::None, local), base::ArgumentException);
    // This mode compares messages by time, so it can't be used without one.
    EXPECT_THROW(NetMessageSendInfo{NetMessageSendModes::PreserveNewest}, base::ArgumentException); // needs a time
}

TEST(CmdDesc, NoTextShowsSecrets) {
    auto message = CmdDesc::Get<CmdLoginDesc>();
    message->Name = "Ulf";
    message->Password = "hunter2";
    message->SetRequestID(7);
    EXPECT_EQ(message->ToString(), "CmdLoginDesc[100]");
    // The password's field is missing altogether, not masked. The delivery method is missing too,
    // because this class uses the usual one.
    EXPECT_EQ(Json::Parse(base::Format("{0:json}", *message)).ToString(),
              R"({"Type":"CmdLoginDesc","TypeId":100,"Content":{"Name":"Ulf","Services":[],"RequestID":7}})");
    EXPECT_THROW(message->ToString("xml"), base::ArgumentException);

    // Fills in both infos, so that the log entry has to include them as well.
    message->InitializeReceiveInfo({.ConnectionId = 5, .IsLoopback = true});
    message->InitializeSendInfo(NetMessageSendInfo(NetMessageSendModes::Compress));
    Aldermoor::Logging::LogEvent event;
    NetMessageEnricher(message).Enrich(event);
    const Json logged = event.FindProperty("NetMessage")->ToJson();
    EXPECT_EQ(logged["Name"], "Ulf");
    EXPECT_EQ(logged["RequestId"].Get<int32_t>(), 7);
    EXPECT_EQ(logged["ReceiveInfo"]["IsLoopback"], true);
    EXPECT_EQ(logged["SendInfo"]["Modes"], "Compress");
    // Searches the whole text, so the password is found wherever it might turn up, not just in its
    // own field.
    for (const std::string& text : {logged.ToString(), message->ToString("json")})
        EXPECT_THAT(text, Not(HasSubstr("hunter2")));
}

TEST(CmdDesc, TheTextShowsAnUnusualDeliveryMethod) {
    const Json json = Json::Parse(CmdDesc::Get<CmdTickDesc>()->ToString("json"));
    // Both values come from the defaults in the class's MESSAGE line; nothing is set on the
    // message itself.
    EXPECT_EQ(json["DeliveryMethod"], "Unreliable");
    EXPECT_EQ(json["SequenceChannel"], 6);
}

TEST(CmdDesc, OnlyMessagesWithATimeoutHaveTheirOwnCancellation) {
    base::CancellationSource connection;
    auto login = CmdDesc::Get<CmdLoginDesc>();
    auto tick = CmdDesc::Get<CmdTickDesc>();
    login->InitializeReceiveInfo({.OnAborted = connection.Token()});
    tick->InitializeReceiveInfo({.OnAborted = connection.Token()});
    // CmdLoginDesc has a HandleTimeout, so its token must also be able to fire without the
    // connection's. CmdTickDesc has none and simply passes on the connection's token.
    EXPECT_NE(login->ReceiveInfo().CancellationToken(), connection.Token());
    EXPECT_EQ(tick->ReceiveInfo().CancellationToken(), connection.Token());
}

}
}
