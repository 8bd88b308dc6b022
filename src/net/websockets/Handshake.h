#pragma once

#include "net/core/Uri.h"
#include "net/websockets/ByteStream.h"
#include "net/websockets/ClientWebSocketOptions.h"

// How a WebSocket connection begins: as an HTTP request that asks for it, and the answer 101.

namespace BX::Network::WebSockets::Handshake {

/// What only the right answer to a request holds.
std::string AcceptOf(std::string_view key);

std::string BuildRequestHeader(const Uri& uri, const ClientWebSocketOptions& options, std::string_view key);

/// The answer, whole only if it grants the connection: what follows belongs to the connection. An answer that denies it
/// is read to its end and fails with a WsDeniedException, and what is no answer with a WebSocketException.
Duskel::Async::Task<base::HttpResponse> ReadAnswerAsync(base::Ref<BufferedStream> stream);

/// Checks a granting answer. Gives the subprotocol that the server chose, as it was asked for, or an empty text.
std::string ValidateConnectResponse(const base::HttpResponse& response, const ClientWebSocketOptions& options,
                                    std::string_view expectedAccept);

// ---- The server's side

/// What a client asks for, for a connection or any other thing, without its body. Its Url is path and query. What is no
/// request fails with a WebSocketException.
Duskel::Async::Task<base::HttpRequest> ReadRequestHeadAsync(base::Ref<BufferedStream> stream);
/// How much follows the head, by its own word. Whoever reads it has to want so much.
size_t BodySizeOf(const base::HttpRequest& head);
/// The whole request. `onRead` hears how much of the body has come.
Duskel::Async::Task<base::HttpRequest> ReadRequestBodyAsync(base::Ref<BufferedStream> stream, base::HttpRequest head,
                                                            std::function<void(size_t)> onRead = {});

bool AsksForWebSocket(const base::HttpRequest& request);
/// The answer to a request that asks for it.
base::HttpResponse Grant(const base::HttpRequest& request, const std::string& subprotocol);

/// The answer as it goes over the line.
base::Bytes BuildAnswer(base::HttpResponse response);

}
