#include "net/websockets/Handshake.h"

#include "base/Text.h"
#include "net/websockets/MemoryStream.h"
#include "net/websockets/WebSocketException.h"

#include <gmock/gmock.h>

namespace BX::Network::WebSockets {
namespace {

using testing::HasSubstr;

base::HttpResponse Read(std::string_view answer, size_t pieceSize = SIZE_MAX) {
    const auto stream = base::Make<BufferedStream>(base::Make<MemoryStream>(base::AsBytes(answer), pieceSize));
    return Handshake::ReadAnswerAsync(stream).GetResult();
}

ClientWebSocketOptions MakeOptions(std::initializer_list<std::string> subProtocols) {
    ClientWebSocketOptions options;
    for (const std::string& name : subProtocols) options.AddSubProtocol(name);
    return options;
}

/// The example in RFC 6455.
constexpr char Key[] = "dGhlIHNhbXBsZSBub25jZQ==", Accept[] = "s3pPLMBiTxaQ9kYGzzhZRbK+xOo=";

TEST(WebSocketHandshake, SendsAStandardRequest) {
    EXPECT_EQ(Handshake::MakeAcceptValue(Key), Accept);

    Uri uri = Uri::Parse("wss://spüle.example/path?x=1");
    uri.Port = 443; // ClientWebSocket sets the default port
    ClientWebSocketOptions options = MakeOptions({"a", "b"});
    options.RequestHeaders.Add("Authorization", "Bearer x");
    options.RequestHeaders.Add("X-Client-Version", "2117");
    EXPECT_EQ(
        Handshake::BuildRequestHeader(uri, options, "KEY"),
        "GET /path?x=1 HTTP/1.1\r\nHost: xn--sple-1ra.example:443\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n"
        "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: KEY\r\nAuthorization: Bearer x\r\n"
        "X-Client-Version: 2117\r\nSec-WebSocket-Protocol: a, b\r\n\r\n");

    options = {};
    options.RequestHeaders.Add("host", "other");
    EXPECT_EQ(Handshake::BuildRequestHeader(Uri::Parse("ws://[::1]:80/"), options, "KEY").substr(0, 36),
              "GET / HTTP/1.1\r\nHost: other\r\nConnect");
    EXPECT_THROW(options.RequestHeaders.Add("X-Name", "a\r\nX-Other: b"), base::FormatException);
}

TEST(WebSocketHandshake, RejectsInvalidSubprotocolNames) {
    const auto getError = [](const std::string& name) -> std::string {
        try {
            MakeOptions({"a", name});
            return "";
        } catch (const base::ArgumentException& error) {
            return error.Message();
        }
    };
    EXPECT_EQ(getError("bx.network"), "");
    EXPECT_THAT(getError("A"), HasSubstr("Duplicate protocols are not allowed: 'A'."));
    EXPECT_THAT(getError(" "), HasSubstr("Empty string is not a valid subprotocol value."));
    EXPECT_THAT(getError("a,b"), HasSubstr("invalid character ','."));
    EXPECT_THAT(getError("bö"), HasSubstr("invalid character '[246]'."));
}

TEST(WebSocketHandshake, ReadsTheWholeRefusal) {
    struct Case {
        std::string Rest, Body;
    };
    for (const auto& [rest, body] : std::vector<Case>{
             {"Content-Length: 5\r\nContent-Type: text/plain\r\n\r\nhello, ignored", "hello"},
             {"Content-Length: +0\r\n\r\n", ""},
             {"\r\n", ""},
             {"Transfer-Encoding: Chunked\r\n\r\n5\r\nhello\r\n A \r\n0123456789\r\n0\r\n", "hello0123456789"}})
        for (const size_t pieceSize : {size_t(1), size_t(7), SIZE_MAX}) try {
                Read("HTTP/1.1 403 Forbidden\r\nServer:  north  \r\n" + rest, pieceSize);
                ADD_FAILURE() << rest;
            } catch (const WsDeniedException& error) {
                EXPECT_EQ(error.Response.Code, 403);
                EXPECT_EQ(*error.Response.Headers.Find("server"), "north");
                EXPECT_EQ(error.Response.Text(), body);
                EXPECT_THAT(error.Message(), HasSubstr("WebSocket connection request denied. StatusCode: 403"));
            }
}

TEST(WebSocketHandshake, ReportsWhatIsWrongWithAResponse) {
    const std::string head = "HTTP/1.1 101 Switching Protocols\r\n", refusal = "HTTP/1.1 500 \r\n";
    const std::string chunked = refusal + "Transfer-Encoding: chunked\r\n\r\n";
    const std::string endless(1 << 20, 'x');
    std::string manyChunks;
    for (int i = 0; i < 20; ++i) manyChunks += "FFFF\r\n" + endless.substr(0, 0xFFFF) + "\r\n";
    struct Case {
        std::string Answer, Fault;
    };
    for (const auto& [answer, fault] : std::vector<Case>{
             {"", "Unable to connect to the remote server"},
             {"\r\n", "Unable to connect to the remote server"},
             {"HTTP/1.0 101 x\r\n\r\n", "contained unsupported header(s)."},
             {"HTTP/1.1101\r\n\r\n", "contained unsupported header(s)."},
             {endless, "contained unsupported header(s)."},
             {head + "A: " + endless, "contained unsupported header(s)."},
             {head + "no colon\r\n\r\n", "'no colon' is not valid header."},
             {head + "a b: c\r\n\r\n", "Header 'a b' is not valid."},
             {head + "Set-Cookie: a\r\nset-cookie: b\r\n\r\n", "Header 'set-cookie' is duplicated."},
             {refusal + "Content-Length: -1\r\n\r\n", "Value '-1' of header 'Content-Length' is not a number or it's"},
             {refusal + "Content-Length: 70000\r\n\r\n", "Response content is to big to read. Content-Length: 70000"},
             {refusal + "Content-Length: 9\r\n\r\nshort", "Unexpected end of response content."},
             {chunked + "5;ext=1\r\nhello\r\n", "Chunk size '5;ext=1' is not a number."},
             {chunked + "10000\r\n", "Content chunk size '10000' is to big to read."},
             {chunked + manyChunks, "Content chunk size 'FFFF' is to big to read."},
             {chunked + "1\r\nab", "expected '\\r' but got continuation of response content chunk."},
             {chunked + "1\r\na\rb", "expected '\\n' after '\\r' but got 'b'."}})
        try {
            Read(answer);
            ADD_FAILURE() << answer.substr(0, 100);
        } catch (const WebSocketException& error) {
            EXPECT_THAT(error.Message(), HasSubstr(fault));
        }
}

TEST(WebSocketHandshake, ChecksTheAcceptedHandshake) {
    const std::string upgrade = "Connection: upgrade\r\nUpgrade: WebSocket\r\n";
    const std::string accept = "Sec-WebSocket-Accept: " + base::ToUpper(Accept) + "\r\n"; // case doesn't matter
    // Returns the chosen subprotocol, or the error.
    const auto check = [](const std::string& headers) {
        const base::HttpResponse answer = Read("HTTP/1.1 101 x\r\n" + headers + "\r\n");
        try {
            return Handshake::ValidateConnectResponse(answer, MakeOptions({"bx.network"}), Accept);
        } catch (const WebSocketException& error) {
            return error.Message();
        }
    };
    EXPECT_EQ(check(upgrade + accept), "");
    EXPECT_EQ(check(upgrade + accept + "Sec-WebSocket-Protocol: BX.NETWORK\r\n"), "bx.network");
    EXPECT_THAT(check(upgrade + accept + "Sec-WebSocket-Protocol: other\r\n"),
                HasSubstr("requested 'bx.network' protocol(s), but server is only accepting 'other' protocol(s)."));
    EXPECT_EQ(check(upgrade + accept + "Sec-WebSocket-Extensions: permessage-deflate\r\n"),
              "The server uses the extensions 'permessage-deflate', which weren't requested.");
    // Errors list the headers, but hide cookies.
    EXPECT_THAT(check(accept + "Set-Cookie: id=sesame\r\n"), testing::Not(HasSubstr("sesame")));
    EXPECT_THAT(check(accept), HasSubstr("Header 'Connection' is not found. StatusCode: 101"));
    EXPECT_THAT(check("Connection: keep-alive, Upgrade\r\n"), HasSubstr("'Connection' contains multiply values."));
    EXPECT_THAT(check(upgrade + "Sec-WebSocket-Accept: other\r\n"),
                HasSubstr("Header 'Sec-WebSocket-Accept' is 'other', but expected " + std::string(Accept)));
}

}
}
