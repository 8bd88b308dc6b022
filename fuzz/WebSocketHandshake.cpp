#include "net/websockets/Handshake.h"
#include "net/websockets/MemoryStream.h"
#include "net/websockets/WebSocketException.h"

using namespace BX::Network::WebSockets;

/// Whatever a server answers is a grant, a refusal or a WebSocketException.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const auto stream = base::Make<BufferedStream>(base::Make<MemoryStream>(base::ByteView(data, size)));
    ClientWebSocketOptions options;
    options.AddSubProtocol("bx.network");
    try {
        const base::HttpResponse answer = Handshake::ReadAnswerAsync(stream).GetResult();
        Handshake::ValidateConnectResponse(answer, options, "s3pPLMBiTxaQ9kYGzzhZRbK+xOo=");
    } catch (const WsDeniedException&) {
    } catch (const WebSocketException&) {
    }
    return 0;
}
