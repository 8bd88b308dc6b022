/*
 * Checks the exact bytes of the basic kinds of commands: plain ones, requests with an ID, and
 * commands whose content is JSON. Two small commands with the same member, one marked JsonObject
 * and one not, show what the mark changes. Most expectations are hex texts, since the other end
 * relies on this format.
 */
#include "protocol/core/CommandBases.h"

#include "base/BinaryReader.h"
#include "base/Describe.h"
#include "base/Hex.h"
#include "protocol/metagame/Account.h"

#include <gmock/gmock.h>

namespace {

using namespace ZR_MultiplayerCore;

// The values have a gap, but the JSON contains the name of a value and not its number.
ENUM(Smiley, int32_t, Happy, Sad, Evil = 3)

struct CmdLaughDesc : CmdJsonRequestDesc<> {
    ::Smiley Smiley{};
    RECORD(CmdLaughDesc)
};
struct CmdWinkDesc : CmdJsonRequestDesc<> {
    ::Smiley Smiley{};
    RECORD(CmdWinkDesc)
};
DESCRIBE(CmdLaughDesc, Base<CmdJsonRequestDesc<>>, JsonObject, Smiley)
DESCRIBE(CmdWinkDesc, Base<CmdJsonRequestDesc<>>, NotInJson(Smiley))

base::Bytes SerializeCommand(const CmdDesc& command) {
    base::BinaryWriter writer;
    command.WriteTo(writer);
    return base::ToBytes(writer.Written());
}

TEST(CommandBases, AreSentInAFixedFormat) {
    EXPECT_EQ(base::ToHex(SerializeCommand(*base::Make<CmdTimeDesc>())), "0000000000000000");
    const auto ping = CmdDesc::Get<PingRequest>();
    ping->SetRequestID(0x01020304);
    // Numbers are written with the low byte first, so the ID appears reversed.
    EXPECT_EQ(base::ToHex(SerializeCommand(*ping)), "04030201");

    const auto deletion = CmdDesc::Get<CmdDeleteAccountDesc>();
    deletion->AccountDeletionReason = AccountDeletionReason::WantToFreeEmail;
    // "+" is the length of the text, 43.
    EXPECT_EQ(base::AsText(SerializeCommand(*deletion)), "+{\"AccountDeletionReason\":\"WantToFreeEmail\"}");
}

TEST(CommandBases, AJsonObjectRepeatsTheRequestId) {
    const auto laugh = base::Make<CmdLaughDesc>(), read = base::Make<CmdLaughDesc>();
    laugh->SetRequestID(17);
    laugh->Smiley = Smiley::Evil;
    const base::Bytes bytes = SerializeCommand(*laugh);
    // The ID 17 is 0x11. It comes before the JSON, which contains it a second time.
    EXPECT_EQ(base::ToHex(base::ByteView(bytes).first(4)), "11000000");
    EXPECT_THAT(std::string(base::AsText(bytes)),
                testing::AllOf(testing::HasSubstr("\"Smiley\":\"Evil\""), testing::HasSubstr("\"RequestID\":17")));
    base::BinaryReader reader(bytes);
    read->ReadFrom(reader);
    EXPECT_TRUE(base::AreEqual(*read, *laugh));

    const auto wink = base::Make<CmdWinkDesc>(); // not marked JsonObject
    wink->SetRequestID(17);
    // Without the mark, the ID is written only in front, and the JSON stays empty.
    EXPECT_EQ(base::ToHex(SerializeCommand(*wink)), "11000000"
                                                    "027b7d"); // "{}" and its length
}

}
