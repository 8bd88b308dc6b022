/*
 * Writes messages to bytes and reads them back, to check that nothing is lost or left over, and
 * compares some with the exact bytes or sizes expected. Other checks cover values that can't be
 * written and the comparison of address sets.
 */
#include "base/BinaryReader.h"
#include "base/Hex.h"
#include "base/RecordJson.h"
#include "protocol/core/ValidateException.h"
#include "protocol/lobby/QueueCommands.h"
#include "protocol/metagame/ContainerCommands.h"
#include "protocol/metagame/SerializeMessage.h"
#include "protocol/services/ReportCommands.h"
#include "protocol/services/ServerCommands.h"

#include <gmock/gmock.h>

namespace ZR_MultiplayerCore::test {
namespace {

using base::Json;
using BX::Network::IpAddress;

/// Writes a message, and returns what is read from its bytes.
template <class M> base::Ref<M> Reserialize(const M& message) {
    const base::Bytes bytes = Serialize(message);
    base::BinaryReader reader(bytes);
    auto read = CmdDesc::Get<M>();
    read->ReadFrom(reader);
    // Bytes left over would mean that ReadFrom and WriteTo disagree about the format, even if the
    // fields that were read look right.
    EXPECT_EQ(reader.Remaining(), 0u);
    return read;
}

TEST(RelayedContainers, AreWrittenAfterTheNumberOfTheirClass) {
    const auto state = base::Make<ZR::MetagameService::SessionStateContainer>();
    state->AccountId = 7;
    const auto message = CmdDesc::Get<CmdReceiveContainerDesc>();
    message->Container = state;
    // Numbers are written with the lowest byte first: 1e000000 is 30, the number of the class, and
    // 07000000 is the AccountId set above.
    EXPECT_EQ(base::ToHex(Serialize(*message)), "1e000000"
                                                "07000000"
                                                "00000000");
    EXPECT_EQ(base::As<ZR::MetagameService::SessionStateContainer>(Reserialize(*message)->Container)->AccountId, 7);

    CmdReceiveContainer handler;
    handler.Desc = Reserialize(*CmdDesc::Get<CmdReceiveContainerDesc>());
    EXPECT_THROW(handler.Validate(), ValidateException) << "the message has no container";
    // By default, this message contains four zero bytes, preceded by their number.
    EXPECT_EQ(base::ToHex(Serialize(*CmdDesc::Get<CmdRetranslateDataDesc>())), "0400000000000000");
}

TEST(PushNotification, ContainsNumbersAndTexts) {
    const auto message = CmdDesc::Get<CmdSendPushNotificationDesc>();
    // The numbers include one that fits into 32 bits and one that doesn't, so both must keep their
    // values.
    message->Prms = {"Ann", 5, 1LL << 40, 2.5, true, Json()};
    EXPECT_TRUE(std::ranges::equal(Reserialize(*message)->Prms, message->Prms));
    // A nested array is refused when the message is written, so it never reaches a reader.
    message->Prms = {Json::Array{1}};
    EXPECT_THROW(Serialize(*message), base::NotSupportedException);
}

TEST(Maintenance, IsASetOfAddresses) {
    const IpAddress four = IpAddress::Parse("10.0.0.5"), six = IpAddress::Parse("2001:db8::1");
    // The second list has another order and a duplicate, neither of which may affect equality.
    const MaintenanceDesc a{{four, six}}, b{{six, four, six}};
    // After the first 4 bytes, each address takes 4 bytes plus its own 4 or 16: 4 + 8 + 20 = 32.
    EXPECT_EQ(Serialize(a).size(), 4u + (4 + 4) + (4 + 16));
    EXPECT_EQ(a, b);
    EXPECT_NE(a, MaintenanceDesc{{four}});
    EXPECT_TRUE(a.ShutdownServer(six));
    EXPECT_FALSE(MaintenanceDesc{{four}}.ShutdownServer(six));
    EXPECT_THAT(a.ToString(), testing::HasSubstr("\"10.0.0.5\""));
}

TEST(LogEvent, ArrivesUnchanged) {
    const auto message = CmdDesc::Get<CmdLogEventDesc>();
    // Unlike a push notification, this message may contain a nested array.
    message->LogEventData = {"battle", {"began", 638'000'000'000'000'000, Json::Array{1, "a"}}};
    EXPECT_TRUE(base::AreEqual(*Reserialize(*message), *message));
}

}
}
