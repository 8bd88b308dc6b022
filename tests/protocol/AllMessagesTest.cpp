#include "base/BinaryReader.h"
#include "base/RandomValue.h"
#include "net/core/CmdDesc.h"
#include "protocol/Allocations.h"

// Every message is tested here as soon as it has a class.

namespace ZR_MultiplayerCore::test {
namespace {

using BX::Network::CmdDesc;

base::Bytes Written(const CmdDesc& message) {
    base::BinaryWriter writer;
    message.WriteTo(writer);
    return base::ToBytes(writer.Written());
}

/// Rare ones, of which parts are turned into texts or numbers on their way.
const std::set<std::string_view> WithMemory = {"CmdGetAdditionalInfoFriendAnswerDesc",
                                               "CmdGetBlackListAnswerDesc",
                                               "CmdNewsNotificationDesc",
                                               "CmdRetranslateDataAnswerDesc",
                                               "CmdRetranslateDataDesc",
                                               "CmdSendPushNotificationDesc",
                                               "CmdSetDeviceInfoDesc"};

/// Only texts and lists that have something in them take memory, and only when they are read.
TEST(AllMessages, TakeNoMemoryOfTheirOwn) {
    for (const auto& type : BX::Network::NetMessageModule::EnumerateNetMessageTypeInfos()) {
        SCOPED_TRACE(type->ToString());
        if (WithMemory.contains(type->Name())) continue;
        const auto message = BX::Network::NetMessageModule::RentNetMessage(*type);
        const base::Bytes bytes = Written(*message);
        // JSON is a text, and who takes part in a battle writes to the log.
        if (std::ranges::count(bytes, '{') || type->Name() == "CmdPlayerAddedDesc") continue;
        EXPECT_EQ(Allocations([&] {
                      base::BinaryReader reader(bytes);
                      message->ReadFrom(reader);
                  }),
                  0);

        const auto [record, object] = message->AsRecord();
        base::tests::RandomFiller(1).Fill(record, const_cast<void*>(object));
        if (auto* request = message->AsRequest()) request->SetRequestID(1);
        base::BinaryWriter writer;
        message->WriteTo(writer);
        if (std::ranges::count(writer.Written(), '{')) continue; // its records have JSON in them
        writer.Clear();
        EXPECT_EQ(Allocations([&] { message->WriteTo(writer); }), 0);
    }
}

}
}
