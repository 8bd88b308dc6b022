#include "net/websockets/ClientWebSocket.h"

#include "async/TaskFunctions.h"
#include "base/File.h"
#include "net/websockets/PeerServer.h"
#include "net/websockets/WebSocketException.h"

#include <cstring>

#include <gmock/gmock.h>
#include <netdb.h>
#include <openssl/x509_vfy.h>

namespace BX::Network::WebSockets {
namespace {

using Duskel::Async::Task;
using testing::HasSubstr;

class ClientWebSocketTest : public testing::Test {
protected:
    static void SetUpTestSuite() { s_server = std::make_unique<PeerServer>(); }
    static void TearDownTestSuite() { s_server.reset(); }

    /// Blocks the thread until the task has finished, and returns its result.
    template <class T> static T Wait(Task<T> task) {
        Duskel::Async::Wait(task);
        return std::move(task).GetResult();
    }
    static Task<std::string> ReceiveAsync(base::Ref<WebSocket> socket) {
        co_await NetworkThread::Enter();
        for (std::string message;;) {
            while (const auto part = socket->TryReceive()) {
                message += base::AsText(part->Bytes);
                if (part->IsLast) co_return message;
            }
            co_await socket->ReceiveMoreAsync();
        }
    }
    /// Returns the first message that the server sends, or the text of an IOException.
    static std::string ConnectAndReceive(const std::string& url, ClientWebSocketOptions options = {}) {
        base::CancellationSource limit;
        limit.CancelAfter(std::chrono::seconds(60));
        try {
            return Wait(ReceiveAsync(Wait(ClientWebSocket::ConnectAsync(url, options, limit.Token()))));
        } catch (const base::IOException& error) {
            return error.Message() + (error.Inner() ? ": " + base::ErrorMessage(error.Inner()) : "");
        }
    }

    static inline std::unique_ptr<PeerServer> s_server;
};

constexpr char CannotConnect[] = "Unable to connect to the remote server: ";

TEST_F(ClientWebSocketTest, ConnectsWithTheGivenOptions) {
    ClientWebSocketOptions options;
    options.AddSubProtocol("bx.network");
    options.RequestHeaders.Add("X-Client-Version", "2117");
    EXPECT_THAT(
        ConnectAndReceive(s_server->Url("/headers"), options),
        testing::AllOf(HasSubstr("X-Client-Version: 2117\n"), HasSubstr("Sec-WebSocket-Protocol: bx.network\n")));
    EXPECT_EQ(ConnectAndReceive(s_server->Url("/parts")), "one two three");
    EXPECT_THROW(ConnectAndReceive("ftp://localhost/"), base::ArgumentException);
    try {
        ConnectAndReceive(s_server->Url("/refused"));
        FAIL();
    } catch (const WsDeniedException& error) {
        EXPECT_EQ(error.Response.Code, 426);
        EXPECT_EQ(error.Response.Text(), "too old");
    }
}

TEST_F(ClientWebSocketTest, TrustsOnlyCertificatesForTheHostFromAKnownAuthority) {
    const auto secureError = [](int fault) {
        return std::string(CannotConnect) + "The secure connection failed: " + X509_verify_cert_error_string(fault) +
               ".";
    };
    EXPECT_EQ(ConnectAndReceive(s_server->SecureUrl("/parts")), secureError(X509_V_ERR_DEPTH_ZERO_SELF_SIGNED_CERT));
    setenv("SSL_CERT_FILE", (s_server->Folder / "certificate.pem").c_str(), 1);
    EXPECT_EQ(ConnectAndReceive(s_server->SecureUrl("/parts")), "one two three");
    // The server answers with the client's certificate.
    EXPECT_EQ(ConnectAndReceive(s_server->SecureUrl("/certificate")), "None");
    ClientWebSocketOptions withCertificate;
    withCertificate.ClientCertificates.push_back(base::ReadTextFile(s_server->Folder / "certificate.pem") +
                                                 base::ReadTextFile(s_server->Folder / "key.pem"));
    EXPECT_THAT(ConnectAndReceive(s_server->SecureUrl("/certificate"), withCertificate), HasSubstr("localhost"));
    EXPECT_EQ(ConnectAndReceive(s_server->SecureUrl("/parts", "127.0.0.1")),
              secureError(X509_V_ERR_IP_ADDRESS_MISMATCH));
    unsetenv("SSL_CERT_FILE");
    // This port doesn't use TLS.
    EXPECT_THAT(ConnectAndReceive("wss" + s_server->Url("/").substr(2)), HasSubstr("The secure connection failed:"));
}

TEST_F(ClientWebSocketTest, ReportsWhyItCannotConnect) {
    const std::string closedPort = Listener().Port;
    EXPECT_EQ(ConnectAndReceive("ws://localhost:" + closedPort),
              std::string(CannotConnect) + std::strerror(ECONNREFUSED));
    EXPECT_EQ(ConnectAndReceive("ws://nowhere.invalid"), std::string(CannotConnect) + gai_strerror(EAI_NONAME));
}

TEST_F(ClientWebSocketTest, CanBeCancelledAtAnyMoment) {
    const Listener server; // never answers
    for (const std::string scheme : {"ws", "wss"})
        for (const int delay : {0, 1, 50}) {
            base::CancellationSource source;
            source.CancelAfter(std::chrono::milliseconds(delay));
            if (delay == 0) source.Cancel();
            const auto task = ClientWebSocket::ConnectAsync(scheme + "://127.0.0.1:" + server.Port, {}, source.Token());
            EXPECT_THROW(Wait(task), WebSocketException);
        }
}

}
}
