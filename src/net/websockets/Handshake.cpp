#include "net/websockets/Handshake.h"

#include "base/Base64.h"
#include "base/Format.h"
#include "base/Limits.h"
#include "base/Text.h"
#include "net/websockets/WebSocketException.h"

#include <charconv>

#include <openssl/sha.h>

namespace BX::Network::WebSockets {

namespace Handshake {

using Duskel::Async::Task;

namespace {
constexpr size_t MaxHeadSize = base::Limits::RequestHead;
constexpr size_t MaxBodySize = 1 << 20; // servers have no reason to send more, and this stops endless responses

// HTTP headers have one byte per character.

std::string ToLatin1(std::string_view text) {
    std::string bytes;
    while (!text.empty()) {
        const char32_t character = base::PopCharacter(text);
        bytes += character < 256 ? static_cast<char>(character) : '?';
    }
    return bytes;
}

std::string FromLatin1(std::string_view bytes) {
    std::string text;
    for (const char byte : bytes) base::AppendCharacter(text, static_cast<uint8_t>(byte));
    return text;
}

[[noreturn]] void ThrowHeaderError(std::string message, std::exception_ptr inner = nullptr) {
    throw WebSocketException(WebSocketError::HeaderError, std::move(message), std::move(inner));
}

constexpr char CannotConnect[] = "Unable to connect to the remote server";
constexpr char UnsupportedHeaders[] = "The WebSocket request or response contained unsupported header(s).";

/// Reads up to the line break, or to the end of the stream.
Task<std::string> ReadLineAsync(base::Ref<BufferedStream> stream, size_t limit) {
    std::string line;
    while (!line.ends_with("\r\n")) {
        if (stream->Received().empty() && !co_await stream->ReceiveMoreAsync()) break;
        const std::string_view received = base::AsText(stream->Received());
        const size_t size = std::min(received.find('\n'), received.size() - 1) + 1;
        if (size > limit - line.size()) ThrowHeaderError(UnsupportedHeaders);
        line += received.substr(0, size);
        stream->Consume(size);
    }
    if (line.ends_with("\r\n")) line.pop_back();
    if (line.ends_with("\r")) line.pop_back();
    co_return FromLatin1(line);
}

int64_t ReadStatusLine(std::string_view line) {
    if (line.empty()) throw WebSocketException(std::string(CannotConnect));
    constexpr std::string_view Version = "HTTP/1.1";
    const std::string_view rest = line.starts_with(Version) ? line.substr(Version.size()) : "";
    const std::string_view code = base::TrimStart(rest);
    const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    // The code needs a space before it, and three digits.
    if (code.size() == rest.size() || code.size() < 3 || !std::all_of(code.begin(), code.begin() + 3, isDigit))
        ThrowHeaderError(UnsupportedHeaders);
    return base::Parse<int64_t>(code.substr(0, 3));
}

void AddHeader(base::HttpHeaders& headers, const std::string& line) {
    const size_t colon = line.find(':');
    if (colon == line.npos) ThrowHeaderError("'" + line + "' is not valid header.");
    std::string name(base::Trim(std::string_view(line).substr(0, colon)));
    if (headers.Find(name)) ThrowHeaderError("Header '" + name + "' is duplicated.");
    try {
        headers.Add(name, std::string(base::Trim(std::string_view(line).substr(colon + 1))));
    } catch (const base::FormatException&) {
        ThrowHeaderError("Header '" + name + "' is not valid.", std::current_exception());
    }
}

Task<base::HttpHeaders> ReadHeadersAsync(base::Ref<BufferedStream> stream) {
    base::HttpHeaders headers;
    for (size_t limit = MaxHeadSize;;) {
        const std::string line = co_await ReadLineAsync(stream, limit);
        if (line.empty()) co_return headers;
        AddHeader(headers, line);
        limit -= std::min(limit, line.size());
    }
}

// ---- The body

Task<base::Bytes> ReadBytesAsync(base::Ref<BufferedStream> stream, size_t count,
                                 std::function<void(size_t)> onRead = {}) {
    base::Bytes bytes;
    while (bytes.size() < count) {
        if (stream->Received().empty() && !co_await stream->ReceiveMoreAsync())
            throw WebSocketException("Unexpected end of response content.");
        const auto part = stream->Received().first(std::min(stream->Received().size(), count - bytes.size()));
        bytes.insert(bytes.end(), part.begin(), part.end());
        stream->Consume(part.size());
        if (onRead) onRead(bytes.size());
    }
    co_return bytes;
}

struct SizeErrors {
    std::string NotANumber, TooLarge;
};

/// Parses the size of a body or of a single chunk: at most 65535 bytes. MaxBodySize limits all chunks together.
uint16_t ParseSize(std::string_view text, int base, const SizeErrors& errors) {
    text = base::Trim(text);
    uint16_t size = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), size, base);
    if (error == std::errc::invalid_argument || end != text.data() + text.size())
        throw WebSocketException(errors.NotANumber, std::make_exception_ptr(base::FormatException()));
    if (error == std::errc::result_out_of_range)
        throw WebSocketException(errors.TooLarge, std::make_exception_ptr(base::OverflowException()));
    return size;
}

uint16_t ParseContentLength(std::string_view value) {
    const std::string text(value);
    return ParseSize(value.starts_with('+') ? value.substr(1) : value, 10,
                     {"Value '" + text + "' of header 'Content-Length' is not a number or it's negative.",
                      "Response content is to big to read. Content-Length: " + text});
}

Task<> ReadChunkEndAsync(base::Ref<BufferedStream> stream) {
    if ((co_await ReadBytesAsync(stream, 1))[0] != '\r')
        throw WebSocketException(R"(Protocol error: expected '\r' but got continuation of response content chunk.)");
    const uint8_t last = (co_await ReadBytesAsync(stream, 1))[0];
    if (last != '\n')
        throw WebSocketException(R"(Protocol error: expected '\n' after '\r' but got ')" +
                                 FromLatin1(base::AsText({&last, 1})) + "'.");
}

Task<base::Bytes> ReadChunksAsync(base::Ref<BufferedStream> stream) {
    base::Bytes body;
    for (;;) {
        const std::string line = co_await ReadLineAsync(stream, MaxHeadSize);
        const std::string tooLarge = "Content chunk size '" + line + "' is to big to read.";
        const uint16_t size = ParseSize(
            line, 16, {"Failed to read chunk of content. Chunk size '" + line + "' is not a number.", tooLarge});
        if (size == 0) co_return body;
        if (size > MaxBodySize - body.size()) throw WebSocketException(tooLarge);
        const base::Bytes chunk = co_await ReadBytesAsync(stream, size);
        body.insert(body.end(), chunk.begin(), chunk.end());
        co_await ReadChunkEndAsync(stream);
    }
}

Task<base::Bytes> ReadBodyAsync(base::Ref<BufferedStream> stream, base::HttpHeaders headers) {
    const std::string* coding = headers.Find("Transfer-Encoding");
    if (coding && base::EqualsIgnoreCase(*coding, "chunked")) return ReadChunksAsync(stream);
    const std::string* length = headers.Find("Content-Length");
    return ReadBytesAsync(stream, length ? ParseContentLength(*length) : 0);
}

// ---- The headers of a successful response

/// Returns null if there is no such header.
const std::string* MayGetHeaderValue(const base::HttpResponse& response, std::string_view name) {
    const std::string* value = response.Headers.Find(name);
    const bool mustBeSingle = base::EqualsIgnoreCase(name, "Connection") || base::EqualsIgnoreCase(name, "Upgrade");
    if (value && mustBeSingle && value->find(',') != value->npos)
        throw WebSocketException(base::Format("Header '{0}' contains multiply values. {1}", name, TextOf(response)));
    return value;
}

void ValidateHeader(const base::HttpResponse& response, std::string_view name, std::string_view expected) {
    const std::string* value = MayGetHeaderValue(response, name);
    if (!value) ThrowHeaderError(base::Format("Header '{0}' is not found. {1}", name, TextOf(response)));
    if (!base::EqualsIgnoreCase(*value, expected))
        throw WebSocketException(
            base::Format("Header '{0}' is '{1}', but expected {2}. {3}", name, *value, expected, TextOf(response)));
}
}

std::string MakeAcceptValue(std::string_view key) {
    const std::string text = std::string(key) + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
    std::array<uint8_t, SHA_DIGEST_LENGTH> digest;
    SHA1(base::AsBytes(text).data(), text.size(), digest.data());
    return base::ToBase64(digest);
}

namespace {
std::string HostAndPort(const Uri& uri) {
    const bool isIpV6 = uri.Host.find(':') != uri.Host.npos;
    return (isIpV6 ? "[" + uri.Host + "]" : uri.Host) + ":" + std::to_string(uri.Port);
}
}

std::string BuildRequestHeader(const Uri& uri, const ClientWebSocketOptions& options, std::string_view key) {
    const std::string* host = options.RequestHeaders.Find("Host");
    std::string text = "GET " + uri.Target + " HTTP/1.1\r\nHost: ";
    text += host && !host->empty() ? *host : HostAndPort(uri);
    text += "\r\nConnection: Upgrade\r\nUpgrade: websocket\r\nSec-WebSocket-Version: 13\r\nSec-WebSocket-Key: ";
    text.append(key).append("\r\n");
    for (const auto& [name, value] : options.RequestHeaders)
        if (!base::EqualsIgnoreCase(name, "Host")) text += name + ": " + value + "\r\n";
    if (!options.RequestedSubProtocols().empty())
        text += "Sec-WebSocket-Protocol: " + base::Join(", ", options.RequestedSubProtocols()) + "\r\n";
    return ToLatin1(text + "\r\n");
}

Task<base::HttpResponse> ReadAnswerAsync(base::Ref<BufferedStream> stream) {
    const std::string statusLine = co_await ReadLineAsync(stream, MaxHeadSize);
    base::HttpResponse response{.Code = ReadStatusLine(statusLine)};
    response.Headers = co_await ReadHeadersAsync(stream);
    if (response.Code == 101) co_return response;
    response.Error = statusLine;
    response.Body = co_await ReadBodyAsync(stream, response.Headers);
    throw WsDeniedException(std::move(response));
}

std::string ValidateConnectResponse(const base::HttpResponse& response, const ClientWebSocketOptions& options,
                                    std::string_view expectedAccept) {
    ValidateHeader(response, "Connection", "Upgrade");
    ValidateHeader(response, "Upgrade", "websocket");
    ValidateHeader(response, "Sec-WebSocket-Accept", expectedAccept);
    if (const std::string* extensions = response.Headers.Find("Sec-WebSocket-Extensions"))
        throw WebSocketException(
            base::Format("The server uses the extensions '{0}', which weren't requested.", *extensions));
    const std::string* chosen = MayGetHeaderValue(response, "Sec-WebSocket-Protocol");
    if (!chosen || chosen->empty()) return "";
    for (const std::string& requested : options.RequestedSubProtocols())
        if (base::EqualsIgnoreCase(requested, *chosen)) return requested;
    throw WebSocketException(WebSocketError::UnsupportedProtocol,
                             "The WebSocket client request requested '" +
                                 base::Join(", ", options.RequestedSubProtocols()) +
                                 "' protocol(s), but server is only accepting '" + *chosen + "' protocol(s).");
}

// ---- Server side

Task<base::HttpRequest> ReadRequestHeadAsync(base::Ref<BufferedStream> stream) {
    const std::string line = co_await ReadLineAsync(stream, MaxHeadSize);
    const std::vector<std::string_view> words = base::Split(line, " ");
    if (words.size() != 3 || words[2] != "HTTP/1.1") ThrowHeaderError(UnsupportedHeaders);
    base::HttpRequest request{.Method = std::string(words[0]), .Url = std::string(words[1])};
    request.Headers = co_await ReadHeadersAsync(stream);
    if (request.Headers.Find("Transfer-Encoding")) ThrowHeaderError(UnsupportedHeaders);
    BodySizeOf(request); // throws if the size is invalid
    co_return request;
}

size_t BodySizeOf(const base::HttpRequest& head) {
    const std::string* const length = head.Headers.Find("Content-Length");
    const int64_t size = length ? base::TryParse<int64_t>(*length).value_or(-1) : 0;
    if (size < 0) ThrowHeaderError(UnsupportedHeaders);
    return static_cast<size_t>(size);
}

Task<base::HttpRequest> ReadRequestBodyAsync(base::Ref<BufferedStream> stream, base::HttpRequest head,
                                             std::function<void(size_t)> onRead) {
    head.Body = co_await ReadBytesAsync(stream, BodySizeOf(head), std::move(onRead));
    co_return head;
}

bool IsWebSocketRequest(const base::HttpRequest& request) {
    const std::string* upgrade = request.Headers.Find("Upgrade");
    return upgrade && base::EqualsIgnoreCase(*upgrade, "websocket") && request.Headers.Find("Sec-WebSocket-Key");
}

base::Bytes BuildAnswer(base::HttpResponse response) {
    std::string text = "HTTP/1.1 " + std::to_string(response.Code) + " \r\n";
    for (const auto& [name, value] : response.Headers) text += name + ": " + value + "\r\n";
    if (response.Code != 101) text += "Content-Length: " + std::to_string(response.Body.size()) + "\r\n";
    const std::string head = ToLatin1(text + "\r\n");
    response.Body.insert(response.Body.begin(), head.begin(), head.end());
    return std::move(response.Body);
}

base::HttpResponse AcceptWebSocket(const base::HttpRequest& request, const std::string& subprotocol) {
    base::HttpResponse response{.Code = 101};
    response.Headers.Add("Connection", "Upgrade");
    response.Headers.Add("Upgrade", "websocket");
    response.Headers.Add("Sec-WebSocket-Accept", MakeAcceptValue(*request.Headers.Find("Sec-WebSocket-Key")));
    response.Headers.Add("Sec-WebSocket-Protocol", subprotocol);
    return response;
}

}

}
