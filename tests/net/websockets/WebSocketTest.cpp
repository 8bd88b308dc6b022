#include "net/websockets/WebSocket.h"

#include "base/Hex.h"
#include "net/websockets/MemoryStream.h"
#include "net/websockets/WebSocketException.h"

#include <gmock/gmock.h>

namespace BX::Network::WebSockets {
namespace {

using namespace std::string_literals;
using testing::ElementsAre;
using testing::HasSubstr;

/// A socket that has already received the bytes `incoming`. Keeps the bytes that it sends.
struct TestSocket {
    explicit TestSocket(std::string_view incoming, WebSocket::Side side = WebSocket::Side::Client,
                        size_t pieceSize = SIZE_MAX)
        : Stream(base::Make<MemoryStream>(base::AsBytes(incoming), pieceSize)),
          Socket(base::Make<WebSocket>(base::Make<BufferedStream>(Stream), side, base::TimeSpan())) {}

    /// Returns all messages as text, followed by the reason for the end.
    std::vector<std::string> ReceiveAll() {
        std::vector<std::string> all;
        std::string message;
        try {
            for (;; Socket->ReceiveMoreAsync().GetResult())
                while (const auto part = Socket->TryReceive()) {
                    message += base::AsText(part->Bytes);
                    if (!part->IsLast) continue;
                    if (part->MessageType == WebSocketPart::Type::Text) message += " as text";
                    if (part->CloseStatus) message += " " + std::to_string(part->CloseStatus);
                    all.push_back(std::exchange(message, ""));
                }
        } catch (const WebSocketException& error) {
            all.push_back(error.Message());
        }
        return all;
    }
    std::string Sent() const { return base::ToHex(Stream->Sent); }

    base::Ref<MemoryStream> Stream;
    base::Ref<WebSocket> Socket;
};

constexpr char ClosedEarlyError[] =
    "The remote party closed the WebSocket connection without completing the close handshake.";

TEST(WebSocket, JoinsFragments) {
    const std::string large(70'000, 'x');
    const std::string frames = "\x02\x03one\x89\x02hi\x00\x00\x80\x04 two"s // a message in three parts, a ping inside
                               "\x82\x00"s                                  // an empty message
                               "\x82\x7F\x00\x00\x00\x00\x00\x01\x11\x70"s +
                               large +               // its length takes 8 bytes
                               "\x81\x02ok\x8A\x00"s // a text, a pong
                               "\x88\x05\x0F\xA0"s +
                               "bye\x88\x00"s; // two close frames; the second has no status, which means 1005
    for (const size_t pieceSize : {size_t(1), size_t(13), SIZE_MAX}) {
        TestSocket socket(frames, WebSocket::Side::Client, pieceSize);
        EXPECT_THAT(socket.ReceiveAll(),
                    ElementsAre("one two", "", large, "ok as text", "bye 4000", " 1005", ClosedEarlyError));
        EXPECT_EQ(socket.Sent().substr(0, 4), "8a82") << "the ping's answer";
    }
}

TEST(WebSocket, SendsFramesOfLimitedSizeAndMasksThoseOfAClient) {
    for (const auto side : {WebSocket::Side::Client, WebSocket::Side::Server}) {
        TestSocket sender("", side);
        const std::string large(10'000, 'x');
        sender.Socket->Send(base::AsBytes(large), /*isLast*/ true);
        sender.Socket->Send({}, /*isLast*/ true);
        sender.Socket->Send(base::AsBytes("a"), /*isLast*/ false);
        sender.Socket->Send(base::AsBytes("b"), /*isLast*/ true);
        sender.Socket->SendClose(1000, "none");
        sender.Socket->FlushAsync().GetResult();
        const bool isClient = side == WebSocket::Side::Client;
        EXPECT_THAT(sender.Sent(), testing::StartsWith(isClient ? "02fe1000" : "027e1000")); // the length is 4,096

        const std::string_view sent = base::AsText(sender.Stream->Sent);
        TestSocket receiver(sent, isClient ? WebSocket::Side::Server : WebSocket::Side::Client);
        EXPECT_THAT(receiver.ReceiveAll(), ElementsAre(large, "", "ab", "none 1000", ClosedEarlyError));
        EXPECT_THAT(TestSocket(sent, side).ReceiveAll(), ElementsAre(HasSubstr("not allowed here")))
            << "only frames from a client may be masked, and they must be";
    }
}

TEST(WebSocket, RejectsProtocolViolations) {
    for (const std::string& frames : {
             "\x83\x00"s,                                 // an unknown opcode
             "\xC2\x00"s,                                 // reserved bits
             "\x80\x00"s,                                 // a continuation without a beginning
             "\x02\x01x\x82\x01y"s,                       // a new message within another one
             "\x09\x00"s,                                 // a fragmented ping
             "\x89\x7E\x00\x80"s,                         // an oversized ping
             "\x82\x7E\x00\x05"s,                         // a short length in the long format
             "\x82\x7F\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF"s, // a negative length
             "\x88\x01\x03"s,                             // half a status code
         }) {
        TestSocket socket(frames);
        const std::vector<std::string> all = socket.ReceiveAll();
        EXPECT_THAT(all.back(), HasSubstr("The remote party")) << base::ToHex(base::AsBytes(frames));
        EXPECT_NE(all.back(), ClosedEarlyError) << base::ToHex(base::AsBytes(frames));
        EXPECT_EQ(socket.Sent().substr(0, 4), "8882") << "a close frame with a status";
    }
    TestSocket socket("\x88\x03\x03\xE8\xFF"s);
    EXPECT_THAT(socket.ReceiveAll().back(), HasSubstr("valid UTF-8"));
}

}
}
