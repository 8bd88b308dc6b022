#include "servers/Gateway.h"

#include "TempFolder.h"
#include "WaitUntil.h"
#include "async/TaskCompletionSource.h"
#include "base/HttpClient.h"
#include "base/Limits.h"
#include "base/ManualClock.h"
#include "net/connections/EchoHost.h"
#include "net/core/Uri.h"
#include "net/websockets/TlsStream.h"
#include "net/websockets/WebSocketClient.h"

#include <gmock/gmock.h>
#include <sys/socket.h>

namespace GameServers {
namespace {

using namespace BX::Network;
using Duskel::Async::Task;

template <class T> T WaitForResult(Task<T> task) {
    Duskel::Async::Wait(task);
    return task.GetResult();
}

Gateway::Site MakeSite(const std::string& name) {
    return [name](const base::HttpRequest& request) {
        const std::string text =
            name + " has " + request.Method + " " + request.Url + " " + std::string(base::AsText(request.Body));
        return base::HttpResponse{.Code = 200, .Body = base::ToBytes(base::AsBytes(text))};
    };
}

TEST(Gateway, ForwardsRequestsToTheSiteOfThePath) {
    const Gateway gateway({},
                          {{"/clans/", MakeSite("clans")},
                           {"/clans/chat", MakeSite("chat")},
                           {"/broken", [](const auto&) -> base::HttpResponse { throw base::IOException("Out."); }}});
    const auto ask = [&](base::HttpRequest request) {
        request.Url = gateway.Url() + request.Url;
        const base::HttpResponse answer = WaitForResult(base::HttpClient::SendAsync(std::move(request)));
        return std::to_string(answer.Code) + " " + std::string(answer.Text());
    };
    EXPECT_EQ(ask(base::HttpRequest::Get("/clans/7?full=1")), "200 clans has GET /clans/7?full=1 ");
    EXPECT_EQ(ask(base::HttpRequest::Post("/clans/chat", {{"text", "hi"}})), "200 chat has POST /clans/chat text=hi");
    EXPECT_EQ(ask(base::HttpRequest::Get("/clan")), "404 ");
    EXPECT_THAT(ask(base::HttpRequest::Get("/broken")),
                testing::AllOf(testing::StartsWith("500 "), testing::HasSubstr("Out.")));
}

/// Returns everything that the gateway sends until it closes the connection.
Task<std::string> TalkAsync(base::Ref<WebSockets::BufferedStream> stream, std::string text) {
    co_await NetworkThread::Enter();
    stream->Outgoing = base::ToBytes(base::AsBytes(text));
    co_await stream->FlushAsync();
    std::string answer;
    while (co_await stream->ReceiveMoreAsync()) {
        answer += base::AsText(stream->Received());
        stream->Consume(stream->Received().size());
    }
    co_return answer;
}
Task<std::string> TalkAsync(std::string url, std::string text) {
    const auto connection = co_await WebSockets::TcpStream::ConnectAsync("127.0.0.1", Uri::Parse(url).Port, {});
    co_return co_await TalkAsync(base::Make<WebSockets::BufferedStream>(connection), std::move(text));
}

TEST(Gateway, KeepsAConnectionOpenForItsClient) {
    const Gateway gateway({}, {{"/", MakeSite("all")}});
    const auto talk = [&](const std::string& text) { return WaitForResult(TalkAsync(gateway.Url(), text)); };
    EXPECT_EQ(talk("GET /a HTTP/1.1\r\n\r\n"
                   "POST /b HTTP/1.1\r\nContent-Length: 2\r\nConnection: close\r\n\r\nhi"),
              "HTTP/1.1 200 \r\nContent-Length: 15\r\n\r\nall has GET /a "
              "HTTP/1.1 200 \r\nConnection: close\r\nContent-Length: 18\r\n\r\nall has POST /b hi");
    // A request with a mistake ends the connection.
    for (const std::string mistake :
         {"Content-Length: -1", "Content-Length: x", "Transfer-Encoding: chunked", "no header"})
        EXPECT_EQ(talk("POST /a HTTP/1.1\r\n" + mistake + "\r\n\r\n"), "") << mistake;
}

/// The gateway disconnects silent clients. If a request gets no answer because of this, the client repeats the request,
/// and the gateway must not handle it twice.
TEST(Gateway, HandlesARequestOnlyOnceAfterALongSilence) {
    base::ManualClock clock;
    std::atomic<int> calls = 0;
    const Gateway gateway({}, {{"/deed", [&](const auto&) {
                                    ++calls;
                                    return base::HttpResponse{.Code = 200};
                                }}});
    for (int i = 1; i <= 3; ++i) {
        EXPECT_EQ(WaitForResult(base::HttpClient::SendAsync({.Method = "PUT", .Url = gateway.Url() + "/deed"})).Code,
                  200);
        EXPECT_EQ(calls, i);
        clock.Advance(2 * base::Limits::HttpClientTimeout);
    }
}

/// A client that waits for an answer stays connected, however many others connect and whatever they send.
TEST(Gateway, DoesNotDisconnectClientsWithARequestInProgress) {
    std::atomic<int> calls = 0;
    const Duskel::Async::TaskCompletionSource<base::HttpResponse> pendingAnswer;
    const Gateway gateway({}, {{"/deed", [&](const auto&) {
                                    ++calls;
                                    return pendingAnswer.Task();
                                }}});
    const auto answer = base::HttpClient::SendAsync({.Method = "PUT", .Url = gateway.Url() + "/deed"});
    WaitUntil([&] { return calls == 1; });
    std::vector<base::Ref<WebSockets::TcpStream>> otherClients;
    const std::string requestHead =
        "POST /support/a HTTP/1.1\r\nContent-Length: " + std::to_string(base::Limits::LogRequest) + "\r\n\r\n";
    for (size_t i = 0; i < base::Limits::HttpClients + 50; ++i) {
        otherClients.push_back(
            WaitForResult(WebSockets::TcpStream::ConnectAsync("127.0.0.1", Uri::Parse(gateway.Url()).Port, {})));
        ASSERT_GT(send(otherClients.back()->Handle(), requestHead.data(), requestHead.size(), MSG_NOSIGNAL), 0);
    }
    uint8_t byte = 0;
    WaitUntil([&] { return recv(otherClients.front()->Handle(), &byte, 1, 0) == 0; });
    EXPECT_EQ(recv(otherClients[otherClients.size() / 2]->Handle(), &byte, 1, 0), -1)
        << "still connected: the announced bodies take no memory before they arrive";
    pendingAnswer.SetResult(base::HttpResponse{.Code = 200});
    EXPECT_EQ(WaitForResult(answer).Code, 200);
    EXPECT_EQ(calls, 1);
    NetworkThread::Instance()->Send([&] { otherClients.clear(); });
}

TEST(Gateway, RejectsRequestsOfForeignWebPages) {
    const Gateway gateway({{"/echo", base::Make<test::EchoHost>()}}, {{"/", MakeSite("all")}});
    const auto ask = [&](const std::string& request, const std::string& page) {
        const std::string text = request + "Connection: close\r\nOrigin: " + page + "\r\n\r\n";
        return WaitForResult(TalkAsync(gateway.Url(), text)).substr(0, 12);
    };
    const std::string webSocketRequest = "GET /echo HTTP/1.1\r\nUpgrade: websocket\r\nSec-WebSocket-Key: a\r\n";
    EXPECT_EQ(ask(webSocketRequest, "https://example.org"), "HTTP/1.1 403");
    EXPECT_EQ(ask("POST /a HTTP/1.1\r\n", "https://example.org"), "HTTP/1.1 403");
    EXPECT_EQ(ask("POST /a HTTP/1.1\r\n", gateway.Url()), "HTTP/1.1 200") << "the gateway's own pages may send forms";
}

/// A gateway that friends on other machines can use, too.
struct FriendsGateway {
    std::string MakeLink(const base::InviteKey& key) const { return FriendsUrl + key.ToPath(); }

    const TempFolder Folder;
    const base::Ref<WebSockets::ServerKey> Key = base::Make<WebSockets::ServerKey>(Folder / "key.pem");
    GameServers::Gateway Gateway{{{"/echo", base::Make<test::EchoHost>()}}, {{"/", MakeSite("all")}}};
    const std::string FriendsUrl = (Gateway.OpenToFriends("127.0.0.2", 0, Key), Gateway.UrlForFriends());
};

TEST(Gateway, OnlyFriendsCanPlayFromOtherMachines) {
    const FriendsGateway gateway;
    const auto ask = [](base::HttpRequest request) {
        return WaitForResult(base::HttpClient::SendAsync(std::move(request))).Code;
    };
    const auto connect = [](const std::string& link) -> int64_t {
        const auto client =
            base::Make<WebSockets::WebSocketClient>(WebSockets::WebSocketClientConfiguration{.Url = link + "/echo"});
        try {
            WaitForResult(
                WaitForResult(client->ConnectAsync({}))->TryClose(NetTransportCloseStatus::NormalClosure, {}));
            return 101;
        } catch (const WebSockets::WsNetworkConnectException& error) {
            return error.Response ? error.Response->Code : 0;
        }
    };
    setenv("https_proxy", "http://127.0.0.1:9", 1); // the player's own proxy, which can't reach this machine
    base::InviteKey key = gateway.Key->Invite();
    EXPECT_EQ(ask(base::HttpRequest::Get(gateway.MakeLink(key) + "/clans")), 200);
    EXPECT_EQ(connect(gateway.MakeLink(key)), 101);
    key.Secret[0] ^= 1; // the link is older than the server's key
    EXPECT_EQ(ask(base::HttpRequest::Get(gateway.MakeLink(key) + "/clans")), 403);
    EXPECT_EQ(connect(gateway.MakeLink(key)), 403);
    key = gateway.Key->Invite();
    key.Server[0] ^= 1; // another server uses the address
    EXPECT_EQ(ask(base::HttpRequest::Get(gateway.MakeLink(key) + "/clans")), 0);
    EXPECT_EQ(connect(gateway.MakeLink(key)), 403); // the client reports it like a link that is no longer accepted
    unsetenv("https_proxy");

    const auto askAsStranger = [&](base::HttpRequest request, const char* page = nullptr) {
        request.Url = gateway.FriendsUrl + request.Url;
        request.CheckCertificate = [](const auto&) { return true; };
        request.Headers.Add("Host", "ann.example:8470");
        if (page) request.Headers.Add("Origin", page);
        return ask(std::move(request));
    };
    EXPECT_EQ(askAsStranger(base::HttpRequest::Get("/clans")), 403);
    EXPECT_EQ(askAsStranger(base::HttpRequest::Get("/~/clans")), 403); // a link with an empty key
    // E-mails link to this page, so strangers reach it, too.
    EXPECT_EQ(askAsStranger(base::HttpRequest::Post("/account/password", {}), "https://ann.example:8470"), 200);
    EXPECT_EQ(askAsStranger(base::HttpRequest::Post("/account/password", {}), "https://eve.example"), 403);
}

TEST(Gateway, AClosedEncryptedConnectionAcceptsNoMoreData) {
    const FriendsGateway gateway;
    const auto tcp =
        WaitForResult(WebSockets::TcpStream::ConnectAsync("127.0.0.2", Uri::Parse(gateway.FriendsUrl).Port, {}));
    const auto stream = base::Make<WebSockets::BufferedStream>(
        WaitForResult(WebSockets::TlsStream::ConnectAsync(tcp, "127.0.0.2", {}, gateway.Key->Invite())));
    EXPECT_THAT(WaitForResult(TalkAsync(stream, "GET / HTTP/1.1\r\n\r\n")), testing::StartsWith("HTTP/1.1 403"));
    // Not always at the first attempt: the operating system may still accept the data.
    EXPECT_THROW(for (;;) WaitForResult(TalkAsync(stream, "Are you there?")), base::IOException);
}

TEST(Gateway, LimitsTheConnectionsOfAMachine) {
    const FriendsGateway gateway;
    auto request = base::HttpRequest::Get(gateway.FriendsUrl + "/account/password");
    request.CheckCertificate = [](const auto&) { return true; };
    const base::HttpResponse page = WaitForResult(base::HttpClient::SendAsync(std::move(request)));
    ASSERT_TRUE(page.Headers.Find("Connection")) << "otherwise unknown clients could send requests forever";
    EXPECT_EQ(*page.Headers.Find("Connection"), "close");
    std::vector<base::Ref<WebSockets::TcpStream>> clients;
    for (int i = 0; i < 2 * base::Limits::ConnectionBurst; ++i)
        clients.push_back(
            WaitForResult(WebSockets::TcpStream::ConnectAsync("127.0.0.2", Uri::Parse(gateway.FriendsUrl).Port, {})));
    uint8_t byte = 0;
    WaitUntil([&] { return recv(clients.back()->Handle(), &byte, 1, 0) == 0; });
    EXPECT_EQ(recv(clients.front()->Handle(), &byte, 1, 0), -1) << "the first client is still connected";
    EXPECT_EQ(WaitForResult(base::HttpClient::SendAsync(base::HttpRequest::Get(gateway.Gateway.Url() + "/a"))).Code,
              200)
        << "the limit is only for other machines";
    NetworkThread::Instance()->Send([&] { clients.clear(); });
}

/// The test sends only the headers: the gateway must answer before the body of a long request arrives.
TEST(Gateway, RejectsLongRequestsBeforeTheyAreSent) {
    const Gateway gateway({}, {{"/", MakeSite("all")}});
    const auto ask = [&](const std::string& path, size_t size, const std::string& header = "") {
        return WaitForResult(TalkAsync(gateway.Url(), "POST " + path + " HTTP/1.1\r\nContent-Length: " +
                                                          std::to_string(size) + "\r\n" + header + "\r\n"))
            .substr(0, 12);
    };
    EXPECT_EQ(ask("/outside/analytics/events", 1 << 20), "HTTP/1.1 413");
    EXPECT_EQ(ask("/support/service/send_player_log", 99'999'999'999), "HTTP/1.1 413");
    EXPECT_EQ(ask("/support/service/send_player_log", 1 << 20, "Origin: https://example.org\r\n"), "HTTP/1.1 403");
}

/// Clients that don't read their answers are disconnected before these take too much memory.
TEST(Gateway, LimitsItsMemory) {
    constexpr size_t Size = base::Limits::HttpClientMemory / 4;
    const Gateway gateway(
        {}, {{"/large", [](const auto&) { return base::HttpResponse{.Code = 200, .Body = base::Bytes(Size)}; }}});
    std::vector<base::Ref<WebSockets::TcpStream>> clients;
    for (int i = 0; i < 6; ++i) {
        clients.push_back(
            WaitForResult(WebSockets::TcpStream::ConnectAsync("127.0.0.1", Uri::Parse(gateway.Url()).Port, {})));
        constexpr std::string_view RequestText = "GET /large HTTP/1.1\r\n\r\n";
        ASSERT_EQ(send(clients.back()->Handle(), RequestText.data(), RequestText.size(), 0),
                  ssize_t(RequestText.size()));
        WaitUntil([&] { // the first part of the answer arrives
            uint8_t byte = 0;
            return recv(clients.back()->Handle(), &byte, 1, MSG_PEEK) == 1;
        });
    }
    const auto isOpen = [](const auto& client) {
        std::vector<uint8_t> bytes(1 << 20);
        ssize_t size = 0;
        while ((size = recv(client->Handle(), bytes.data(), bytes.size(), 0)) > 0) {
        }
        return size < 0 && errno == EAGAIN;
    };
    WaitUntil([&] { return !isOpen(clients[0]); });
    EXPECT_TRUE(isOpen(clients.back()));
    NetworkThread::Instance()->Send([&] { clients.clear(); });
}

TEST(Gateway, AcceptsClientsDespiteManySilentConnections) {
    const Gateway gateway({}, {{"/", MakeSite("all")}});
    std::vector<base::Ref<WebSockets::TcpStream>> silentClients;
    for (int i = 0; i < 300; ++i)
        silentClients.push_back(
            WaitForResult(WebSockets::TcpStream::ConnectAsync("127.0.0.1", Uri::Parse(gateway.Url()).Port, {})));
    EXPECT_THAT(WaitForResult(TalkAsync(gateway.Url(), "GET /a HTTP/1.1\r\nConnection: close\r\n\r\n")),
                testing::StartsWith("HTTP/1.1 200"));
    uint8_t byte = 0;
    EXPECT_EQ(recv(silentClients.front()->Handle(), &byte, 1, 0), 0) << "the oldest connection is closed";
    EXPECT_EQ(recv(silentClients.back()->Handle(), &byte, 1, 0), -1) << "the newest one is still open";
    NetworkThread::Instance()->Send([&] { silentClients.clear(); });
}

}
}
