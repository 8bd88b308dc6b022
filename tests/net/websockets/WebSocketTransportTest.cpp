#include "net/websockets/WebSocketTransport.h"

#include "base/ManualClock.h"
#include "net/connections/AcceptingService.h"
#include "net/connections/ConnectionFixture.h"
#include "net/connections/ManyConnections.h"
#include "net/websockets/TcpStream.h"
#include "net/websockets/WebSocketClient.h"
#include "servers/Gateway.h"

#include <fcntl.h>
#include <sys/socket.h>
#include <unistd.h>

namespace BX::Network::test {
namespace {

using base::Ref;
using Duskel::Async::Task;
using Duskel::Async::Wait;
using testing::HasSubstr;

// ---- What all transports have in common

TEST(WebSocketTransport, EndsLikeOtherTransports) {
    TestEndings([] {
        const auto service = base::Make<AcceptingService>();
        const auto listener = std::make_shared<GameServers::Gateway>(GameServers::Gateway::Services{{"/", service}});
        return TestConnection{
            base::Make<WebSockets::WebSocketClient>(WebSockets::WebSocketClientConfiguration{.Url = listener->Url()}),
            [service, listener] { return service->Client(); }};
    });
}

TEST(WebSocketTransport, CarriesManyConnectionsAtOnce) {
    const auto server = base::Make<CountingServer>();
    const GameServers::Gateway gateway({{"/", server}});
    TestManyConnections(*server, [&] {
        return base::Make<WebSockets::WebSocketClient>(WebSockets::WebSocketClientConfiguration{.Url = gateway.Url()});
    });
}

// ---- Bytes on the wire

/// The server's end of a connection, which reads and writes raw bytes. `Transport` is the client's end.
class Peer {
public:
    explicit Peer(base::TimeSpan closeTimeout = base::TimeSpan::FromSeconds(5)) {
        int sockets[2];
        socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, sockets);
        fcntl(sockets[0], F_SETFL, O_NONBLOCK);
        m_socket = sockets[1];
        using namespace WebSockets;
        const auto stream = base::Make<BufferedStream>(base::Make<TcpStream>(sockets[0]));
        Transport = WebSocketTransport::Open(
            base::Make<WebSocket>(stream, WebSocket::Side::Client, base::TimeSpan::Zero), "ws://peer/", closeTimeout);
    }
    ~Peer() {
        Wait(Transport->DisposeAsync());
        Close();
    }
    void Close() {
        if (m_socket >= 0) close(std::exchange(m_socket, -1));
    }

    /// Sends a short frame with the given first byte.
    void Send(uint8_t head, std::string_view payload) {
        const std::string frame = std::string{char(head), char(payload.size())}.append(payload);
        ASSERT_EQ(write(m_socket, frame.data(), frame.size()), ssize_t(frame.size()));
    }
    void SendClose(uint16_t code, std::string_view reason) {
        Send(0x88, std::string{char(code >> 8), char(code)}.append(reason));
    }
    /// Returns "1000 bye", for example. The next frame must be a close frame.
    std::string ReadCloseFrame() {
        const std::string head = Read(2);
        if (head.size() < 2) return "end";
        EXPECT_EQ(uint8_t(head[0]), 0x88);
        const std::string mask = Read(4);
        std::string payload = Read(head[1] & 0x7F);
        for (size_t i = 0; i < payload.size(); ++i) payload[i] ^= mask[i % 4];
        return std::to_string(uint8_t(payload[0]) << 8 | uint8_t(payload[1])) + " " + payload.substr(2);
    }
    /// Waits until the transport receives no more, and returns its state.
    std::string FinalState() {
        Wait(Transport->ReceivedMessages().WaitToReadAsync());
        return Transport->State().ToString();
    }

    std::string Read(size_t size) {
        std::string bytes(size, 0);
        const ssize_t count = recv(m_socket, bytes.data(), size, MSG_WAITALL);
        return bytes.substr(0, std::max<ssize_t>(count, 0));
    }

    Ref<INetTransport> Transport;

private:
    int m_socket;
};

TEST(WebSocketTransport, ReportsTheServersReason) {
    struct Case {
        uint16_t Code;
        // Both sides send "none" if they have no reason.
        const char *Reason, *Answer, *State;
    };
    for (
        const auto& [code, reason, answer, state] : {
            Case{1000, "none", "1000 none", R"({"Type":"Closed","CloseStatus":"NormalClosure"})"},
            Case{1001, "restart", "1001 none",
                 R"({"Type":"Closed","CloseStatus":"EndpointUnavailable","RemoteDescription":"restart"})"},
            Case{
                4000, "bye",
                "1002 WebSocketTransport received close status '4000' which is not allowed in subprotocol "
                "'bx.network'.",
                R"({"Type":"Closed","CloseStatus":"ProtocolError","LocalDescription":"WebSocketTransport received close )"
                R"(status '4000' which is not allowed in subprotocol 'bx.network'.","RemoteDescription":"bye"})"},
        }) {
        Peer peer;
        peer.SendClose(code, reason);
        EXPECT_EQ(peer.ReadCloseFrame(), answer);
        EXPECT_EQ(peer.FinalState(), state);
        EXPECT_FALSE(peer.Transport->TryClose(NetTransportCloseStatus::NormalClosure, {}).GetResult());
    }
    Peer peer;
    peer.Send(0x88, "");
    EXPECT_THAT(peer.ReadCloseFrame(), HasSubstr("1002 WebSocketTransport received close status 'Empty'"));
}

TEST(WebSocketTransport, TellsTheServerWhyItCloses) {
    Peer peer;
    peer.Send(0x81, "text");
    EXPECT_EQ(peer.ReadCloseFrame(), "1002 WsMsgNotSupported Text");
    EXPECT_FALSE(peer.Transport->TryClose(NetTransportCloseStatus::NormalClosure, {}).GetResult());
    peer.SendClose(1000, "fine");
    EXPECT_EQ(peer.FinalState(),
              R"({"Type":"Closed","CloseStatus":"ProtocolError","LocalDescription":"WsMsgNotSupported Text"})");

    base::ManualClock clock;
    Peer silent;
    const Task<bool> closing = silent.Transport->TryClose(NetTransportCloseStatus::NormalClosure, {});
    EXPECT_EQ(silent.ReadCloseFrame(), "1000 none");
    for (; !closing.IsCompleted(); std::this_thread::yield()) clock.Advance(std::chrono::seconds(1));
    EXPECT_FALSE(closing.GetResult());
    EXPECT_THAT(silent.FinalState(),
                HasSubstr("Failed to close transport -- close handshake timed out in '00:00:05'."));
    EXPECT_TRUE(silent.Transport->OnAborted().IsCancellationRequested());
}

/// True if the transport can't send more, even after the network has taken all it can.
bool IsStuck(const Task<bool>& pushed) {
    for (int i = 0; i < 10 && !pushed.IsCompleted(); ++i) NetworkThread::Instance()->Send([] {});
    return !pushed.IsCompleted();
}

TEST(WebSocketTransport, WaitsForASlowPeerWhenItCloses) {
    base::ManualClock clock;
    Peer peer;
    constexpr size_t Size = 2 << 20;
    const auto message = SendMessageTask::Rent(CmdDesc::Get<CmdAskDesc>(), {});
    message->Bytes = NetMessageRaw::Rent(DeliveryMethod::ReliableOrdered, 0);
    message->Bytes->Bytes.WriteBytes(base::Bytes(Size));
    Wait(peer.Transport->PushSendMessageTaskAsync(message));
    const Task<bool> closing = peer.Transport->TryClose(NetTransportCloseStatus::NormalClosure, "bye");
    // Exceeds all system buffers, so the transport has to send more for each piece.
    constexpr size_t PieceSize = 500'000;
    for (size_t readSize = 0; readSize + PieceSize < Size; readSize += PieceSize) {
        EXPECT_EQ(peer.Read(PieceSize).size(), PieceSize);
        clock.Advance(std::chrono::seconds(4)); // closing may take longer than the timeout if there is progress
    }
    EXPECT_FALSE(closing.IsCompleted());
    peer.Close();
    Wait(closing);
}

TEST(WebSocketTransport, FailsUnsentMessagesAfterAnAbort) {
    Peer peer; // doesn't read anything
    std::vector<Ref<SendMessageTask>> sends;
    base::CancellationSource cancellation;
    for (Task<bool> pushed = true; !IsStuck(pushed);) {
        sends.push_back(SendMessageTask::Rent(CmdDesc::Get<CmdAskDesc>(), cancellation.Token()));
        sends.back()->Bytes = NetMessageRaw::Rent(DeliveryMethod::ReliableOrdered, 0);
        sends.back()->Bytes->Bytes.WriteBytes(base::Bytes(100'000));
        sends.back()->RegisterCancellation();
        pushed = peer.Transport->PushSendMessageTaskAsync(sends.back());
    }
    cancellation.Cancel();        // only affects messages that the transport hasn't begun to send
    ASSERT_GT(sends.size(), 64u); // the size of the transport's queue
    EXPECT_THAT(DescribeError(sends.back()->AsValueTask()), HasSubstr("OperationCanceled"));
    peer.Close();
    std::string errors;
    for (const auto& send : sends) {
        Wait(send->AsValueTask());
        errors += DescribeError(send->AsValueTask()) + "\n";
    }
    EXPECT_THAT(errors, HasSubstr("BX.Network.NetMessageSendException: Transport is aborted."));
    EXPECT_FALSE(peer.Transport->PushSendMessageTaskAsync(sends.back()).GetResult());
}

TEST(WebSocketTransport, EndsWhenAMessageIsTooBig) {
    const size_t previousLimit = NetMessageRaw::MaxReceivedSize.exchange(200);
    Peer peer;
    // Two parts of one message.
    peer.Send(0x02, std::string(120, 'a'));
    peer.Send(0x00, std::string(120, 'a'));
    EXPECT_EQ(peer.ReadCloseFrame(), "1009 ");
    EXPECT_THAT(peer.FinalState(), HasSubstr("The remote party sent a message that is too big."));
    NetMessageRaw::MaxReceivedSize = previousLimit;
}

}
}
