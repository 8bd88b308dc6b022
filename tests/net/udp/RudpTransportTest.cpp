#include "net/udp/RudpTransport.h"

#include "net/connections/Guest.h"
#include "net/connections/Scene.h"
#include "net/udp/RudpClient.h"
#include "net/udp/RudpDisconnectReason.h"
#include "standin/RudpListener.h"

namespace BX::Network::test {
namespace {

using base::Ref;
using enum NetTransportCloseStatus;

TEST(RudpTransport, EndsLikeEveryOther) {
    TestEndings([] {
        const auto guest = base::Make<Guest>();
        const auto listener = std::make_shared<StandIn::RudpListener>(guest);
        return Line{base::Make<Rudp::RudpClient>(Rudp::RudpConfiguration{.Url = listener->Url()}),
                    [guest, listener] { return guest->Client(); }};
    });
}

TEST(RudpTransport, ReadsWhyTheOtherEndCloses) {
    EXPECT_EQ(Rudp::ToRudpDisconnectReason(NormalClosure, {}), "NormalClosure");
    EXPECT_EQ(Rudp::ToRudpDisconnectReason(NetTransportCloseStatus(9), "x"), "9:x");
    const auto read = [](std::string_view reason) {
        const auto state = Rudp::TryParseRudpDisconnectReason(reason);
        return state ? base::EnumText(state->CloseStatus) + "|" + state->RemoteDescription.value_or("none") : "broken";
    };
    EXPECT_EQ(read("EndpointUnavailable"), "EndpointUnavailable|none");
    EXPECT_EQ(read("NormalClosure:a:b"), "NormalClosure|a:b");
    EXPECT_EQ(read("9:"), "9|");
    for (const char* broken : {":x", "", "Aborted", "normalclosure"}) EXPECT_EQ(read(broken), "broken") << broken;
}

}
}
