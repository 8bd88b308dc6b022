#include "net/websockets/ClientWebSocket.h"

#include "base/Base64.h"
#include "base/Guid.h"
#include "net/websockets/Handshake.h"
#include "net/websockets/TlsStream.h"
#include "net/websockets/WebSocketException.h"

namespace BX::Network::WebSockets {

using Duskel::Async::Task;

namespace {
Uri ParseWebSocketUrl(const std::string& url) {
    Uri uri = Uri::Parse(url);
    if (uri.Scheme != "ws" && uri.Scheme != "wss")
        throw base::ArgumentException("Only Uris starting with 'ws://' or 'wss://' are supported.", "uri");
    if (uri.Port == 0) uri.Port = uri.Scheme == "ws" ? 80 : 443;
    return uri;
}

Task<base::Ref<WebSocket>> HandshakeAsync(base::Ref<ByteStream> connection, Uri uri, ClientWebSocketOptions options) {
    const auto stream = base::Make<BufferedStream>(std::move(connection));
    const std::string key = base::ToBase64(base::Guid::NewGuid().Bytes);
    stream->Outgoing = base::ToBytes(base::AsBytes(Handshake::BuildRequestHeader(uri, options, key)));
    co_await stream->FlushAsync();
    const base::HttpResponse answer = co_await Handshake::ReadAnswerAsync(stream);
    Handshake::ValidateConnectResponse(answer, options, Handshake::MakeAcceptValue(key));
    co_return base::Make<WebSocket>(stream, WebSocket::Side::Client, options.KeepAliveInterval);
}

Task<base::Ref<WebSocket>> OpenAsync(Uri uri, ClientWebSocketOptions options, base::CancellationToken token) {
    const auto tcp = co_await TcpStream::ConnectAsync(uri.Host, uri.Port, token);
    const auto cancellation = token.Register([tcp] { tcp->Abort(); });
    base::Ref<ByteStream> connection = tcp;
    if (uri.Scheme == "wss")
        connection = co_await TlsStream::ConnectAsync(tcp, uri.Host, options.ClientCertificates,
                                                      base::InviteKey::FindIn(uri.Target));
    co_return co_await HandshakeAsync(connection, uri, options);
}

Task<base::Ref<WebSocket>> ConnectAsync(Uri uri, ClientWebSocketOptions options, base::CancellationToken token) {
    co_await NetworkThread::Enter();
    try {
        co_return co_await OpenAsync(std::move(uri), std::move(options), token);
    } catch (const WsDeniedException&) {
        throw;
    } catch (const WrongServerException& error) { // for 403, the player reads that the friend's link has expired
        throw WsDeniedException({.Code = 403, .Error = error.Message()});
    } catch (...) {
        std::exception_ptr error = std::current_exception();
        if (token.IsCancellationRequested())
            error = std::make_exception_ptr(base::OperationCanceledException(token)); // clearer than the original error
        else if (base::ErrorAs<WebSocketException>(error))
            throw;
        throw WebSocketException("Unable to connect to the remote server", error);
    }
}
}

Task<base::Ref<WebSocket>> ClientWebSocket::ConnectAsync(std::string url, ClientWebSocketOptions options,
                                                         base::CancellationToken token) {
    return WebSockets::ConnectAsync(ParseWebSocketUrl(url), std::move(options), std::move(token));
}

}
