/*
 * Feeds the same bytes to both sides of the WebSocket handshake, first as a server's answer, then
 * as a client's request. Each side gets a stream of its own, so both read from the first byte.
 * Exceptions that the handshake may throw are caught; another one ends the run.
 */
#include "net/websockets/Handshake.h"
#include "net/websockets/MemoryStream.h"
#include "net/websockets/WebSocketException.h"

using namespace BX::Network::WebSockets;

static base::Ref<BufferedStream> StreamOf(const uint8_t* data, size_t size) {
    return base::Make<BufferedStream>(base::Make<MemoryStream>(base::ByteView(data, size)));
}

/// Any response of a server must be an acceptance, a rejection or a WebSocketException.
static void ReadAnswer(base::Ref<BufferedStream> stream) {
    ClientWebSocketOptions options;
    options.AddSubProtocol("bx.network");
    try {
        const base::HttpResponse answer = Handshake::ReadAnswerAsync(stream).GetResult();
        Handshake::ValidateConnectResponse(answer, options, "s3pPLMBiTxaQ9kYGzzhZRbK+xOo="); // Sec-WebSocket-Accept
    } catch (const WsDeniedException&) {
    } catch (const WebSocketException&) {
    }
}

static void ReadRequest(base::Ref<BufferedStream> stream) {
    try {
        base::HttpRequest request = Handshake::ReadRequestHeadAsync(stream).GetResult();
        // The announced size comes from the input and can be far larger than the data. From 1 MiB
        // on, the body stays unread and the request continues with its head.
        if (Handshake::BodySizeOf(request) < (1 << 20)) // the servers don't read large bodies either
            request = Handshake::ReadRequestBodyAsync(stream, std::move(request)).GetResult();
        if (Handshake::IsWebSocketRequest(request))
            Handshake::BuildAnswer(Handshake::AcceptWebSocket(request, "bx.network"));
    } catch (const WebSocketException&) {
    }
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    ReadAnswer(StreamOf(data, size));
    ReadRequest(StreamOf(data, size));
    return 0;
}
