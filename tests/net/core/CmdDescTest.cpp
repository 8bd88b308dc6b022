#include "net/core/CmdDesc.h"

#include "base/Describe.h"
#include "base/Json.h"
#include "base/Wire.h"
#include "core/collections/BXList.h"
#include "net/core/BuiltInMessages.h"
#include "net/core/NetMessagePool.h"

#include <gmock/gmock.h>

namespace BX::Network::test {
namespace {

struct CmdLoginDesc : CmdRequestDesc<CmdResponseDesc> {
    std::string Name = "nobody";
    std::string Password;
    BXList<int32_t> Services;
    WIRE_RECORD(CmdLoginDesc)
};
DESCRIBE(CmdLoginDesc, Base<CmdRequestDesc<>>, Name, Secret(Password), Services)
WIRE(CmdLoginDesc, Base<CmdRequestDesc<>>, Name, Password, Services)
MESSAGE(CmdLoginDesc, 100)

TEST(CmdDesc, ReturnsToItsPoolLikeANewOne) {
    auto message = CmdDesc::Get<CmdLoginDesc>();
    const CmdDesc* const place = message.Get();
    NetMessagePool& pool = *message->TypeInfo().Pool;
    const int64_t created = pool.Stats().CreatedCount;
    message->Name = "Ulf";
    message->Services = {1, 2};
    message->SequenceChannel = 3;
    message->InitializeSendInfo(NetMessageSendInfo(NetMessageSendModes::Compress));
    message = nullptr;

    message = CmdDesc::Get<CmdLoginDesc>();
    EXPECT_EQ(message.Get(), place);
    EXPECT_EQ(pool.Stats().CreatedCount, created);
    EXPECT_EQ(message->Name, "nobody");
    EXPECT_EQ(message->Services.size(), 0);
    EXPECT_EQ(message->SequenceChannel, 0);
    EXPECT_THROW(message->SendInfo(), base::InvalidOperationException);
}

}
}
