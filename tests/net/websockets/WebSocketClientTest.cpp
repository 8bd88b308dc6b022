#include "net/websockets/WebSocketClient.h"

#include "net/connections/TestConnection.h"
#include "net/websockets/PeerServer.h"

#include <gmock/gmock.h>

namespace BX::Network::WebSockets {
namespace {

using base::Ref;
using Duskel::Async::Task;
using Duskel::Async::Wait;
using testing::HasSubstr;

Ref<INetTransport> Connect(WebSocketClientConfiguration configuration, base::CancellationToken token = {}) {
    const auto connecting = base::Make<WebSocketClient>(std::move(configuration))->ConnectAsync(token);
    Wait(connecting);
    return connecting.GetResult();
}

std::string Receive(INetTransport& transport) {
    Wait(transport.ReceivedMessages().WaitToReadAsync());
    Ref<NetMessageRaw> message;
    transport.ReceivedMessages().TryRead(message);
    return std::string(base::AsText(message->Bytes.Written()));
}

TEST(WebSocketClient, TalksToAThirdPartyServer) {
    const PeerServer server;
    WebSocketClientConfiguration configuration{.Url = "http" + server.Url("/headers").substr(2)}; // not "ws://"
    configuration.RequestHeaders.Add("X-A", "1");
    HttpHeadersFunctions::AddBearerAuthorization(configuration.RequestHeaders, "token");
    configuration.RequestHeaders.Add("X-A", "2");
    const auto transport = Connect(configuration);
    EXPECT_THAT(Receive(*transport), testing::AllOf(HasSubstr("X-A: 1, 2\nAuthorization: Bearer token\n"),
                                                    HasSubstr("Sec-WebSocket-Protocol: bx.network\n")));
    for (const size_t size : {0, 10'000, 1'000'000}) {
        const std::string message(size, 'm');
        test::SendBytes(*transport, base::AsBytes(message));
        EXPECT_EQ(Receive(*transport), message);
    }
    const Task<bool> closing = transport->TryClose(NetTransportCloseStatus::NormalClosure, "bye");
    Wait(closing);
    EXPECT_TRUE(closing.GetResult());
    Wait(transport->DisposeAsync());
    try {
        Connect({.Url = server.Url("/lastend")}); // is refused with the reason why the previous connection ended
        FAIL();
    } catch (const WsNetworkConnectException& refusal) {
        EXPECT_EQ(refusal.Response->Text(), "1000 bye");
    }
}

TEST(WebSocketClient, ReportsWhyItDoesNotConnect) {
    const Listener silent;
    const std::string url = "ws://127.0.0.1:" + silent.Port + "/";
    try {
        Connect({.Url = url, .ConnectionTimeout = base::TimeSpan::FromMilliseconds(20)});
        FAIL();
    } catch (const WsNetworkConnectException& error) {
        EXPECT_EQ(error.Message(), "WebSocket error occurred while connecting to '" + url + "'.");
        EXPECT_THAT(error.ToString(), HasSubstr("The operation was canceled."));
    }
    base::CancellationSource source;
    source.CancelAfter(std::chrono::milliseconds(20));
    EXPECT_THROW(Connect({.Url = url}, source.Token()), base::OperationCanceledException);
}

TEST(WebSocketClient, RejectsUnsupportedConfigurations) {
    const auto getUrlOrError = [](WebSocketClientConfiguration configuration) -> std::string {
        try {
            return WebSocketClient(std::move(configuration)).ConnectUrl();
        } catch (const base::ArgumentException& error) {
            return error.Message();
        }
    };
    EXPECT_EQ(getUrlOrError({.Url = "https://host:8443/path?a=b"}), "wss://host:8443/path?a=b");
    EXPECT_THAT(getUrlOrError({.Url = "ftp://host/"}),
                HasSubstr("Url scheme must be ws/wss/http/https, but found 'ftp'."));
    EXPECT_THAT(getUrlOrError({.Url = "/path"}), HasSubstr("Url '/path' is not absolute."));
    EXPECT_THAT(getUrlOrError({.Url = "ws://host", .CloseTimeout = {}}),
                HasSubstr("closeTimeout = 00:00:00 is not positive."));
}

}
}
