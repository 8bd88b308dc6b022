#include "net/websockets/MemoryStream.h"
#include "net/websockets/WebSocket.h"
#include "net/websockets/WebSocketException.h"

using namespace BX::Network::WebSockets;

/// Whatever a server sends, reading must end with a WebSocketException, at the latest when there is no more data. It
/// must not return more bytes than were sent.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const size_t pieceSize = size ? 1 + data[0] : 1; // how many bytes arrive at once
    const auto stream = base::Make<BufferedStream>(base::Make<MemoryStream>(base::ByteView(data, size), pieceSize));
    const auto socket = base::Make<WebSocket>(stream, WebSocket::Side::Client, base::TimeSpan());
    size_t received = 0;
    try {
        for (;; socket->ReceiveMoreAsync().GetResult())
            while (const auto part = socket->TryReceive()) received += part->Bytes.size();
    } catch (const WebSocketException&) {
    }
    if (received > size) std::abort();
    return 0;
}
