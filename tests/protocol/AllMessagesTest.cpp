#include "base/BinaryReader.h"
#include "base/RandomValue.h"
#include "net/core/CmdDesc.h"
#include "protocol/CountAllocations.h"

namespace ZR_MultiplayerCore::test {
namespace {

using BX::Network::CmdDesc;

base::Bytes Serialize(const CmdDesc& message) {
    base::BinaryWriter writer;
    message.WriteTo(writer);
    return base::ToBytes(writer.Written());
}

/// Rare messages, parts of which are converted to texts or numbers.
const std::set<std::string_view> AllocatingMessages = {"CmdGetAdditionalInfoFriendAnswerDesc",
                                                       "CmdGetBlackListAnswerDesc",
                                                       "CmdNewsNotificationDesc",
                                                       "CmdRetranslateDataAnswerDesc",
                                                       "CmdRetranslateDataDesc",
                                                       "CmdSendPushNotificationDesc",
                                                       "CmdSetDeviceInfoDesc"};

/// Only non-empty texts and lists allocate memory, and only when they are read.
TEST(AllMessages, NeedNoAllocations) {
    for (const auto& type : BX::Network::NetMessageModule::EnumerateNetMessageTypeInfos()) {
        SCOPED_TRACE(type->ToString());
        if (AllocatingMessages.contains(type->Name())) continue;
        const auto message = BX::Network::NetMessageModule::RentNetMessage(*type);
        const base::Bytes bytes = Serialize(*message);
        // JSON is a text, and CmdPlayerAddedDesc writes to the log while it is read.
        if (std::ranges::count(bytes, '{') || type->Name() == "CmdPlayerAddedDesc") continue;
        EXPECT_EQ(CountAllocations([&] {
                      base::BinaryReader reader(bytes);
                      message->ReadFrom(reader);
                  }),
                  0);

        const auto [record, object] = message->AsRecord();
        base::tests::RandomFiller(1).Fill(record, const_cast<void*>(object));
        if (auto* request = message->AsRequestOrAnswer()) request->SetRequestID(1); // needed for writing
        base::BinaryWriter writer;
        message->WriteTo(writer);
        if (std::ranges::count(writer.Written(), '{')) continue; // contains records as JSON
        writer.Clear();
        EXPECT_EQ(CountAllocations([&] { message->WriteTo(writer); }), 0);
    }
}

}
}
