#pragma once

#include "net/core/Uri.h"
#include "net/websockets/ByteStream.h"
#include "net/websockets/ClientWebSocketOptions.h"

// The start of a WebSocket connection: an HTTP request for an upgrade, and the response 101.

namespace BX::Network::WebSockets::Handshake {

/// Returns the value that a valid response to a request with this key has to contain.
std::string MakeAcceptValue(std::string_view key);

std::string BuildRequestHeader(const Uri& uri, const ClientWebSocketOptions& options, std::string_view key);

/// Reads the response. If it accepts the connection, reads only the headers: what follows belongs to the connection.
/// Otherwise reads the response completely and fails with a WsDeniedException, or with a WebSocketException if it isn't
/// valid.
Duskel::Async::Task<base::HttpResponse> ReadAnswerAsync(base::Ref<BufferedStream> stream);

/// Validates a successful response. Returns the subprotocol that the server has chosen, spelled as in the request, or
/// an empty string.
std::string ValidateConnectResponse(const base::HttpResponse& response, const ClientWebSocketOptions& options,
                                    std::string_view expectedAccept);

// ---- Server side

/// Reads any HTTP request without its body. Its Url contains path and query. Fails with a WebSocketException if it
/// isn't valid.
Duskel::Async::Task<base::HttpRequest> ReadRequestHeadAsync(base::Ref<BufferedStream> stream);
/// Returns the size of the body according to the headers. Check whether it is acceptable before you read the body.
size_t BodySizeOf(const base::HttpRequest& head);
/// Reads the body and returns the complete request. `onRead` is called with the number of bytes read so far.
Duskel::Async::Task<base::HttpRequest> ReadRequestBodyAsync(base::Ref<BufferedStream> stream, base::HttpRequest head,
                                                            std::function<void(size_t)> onRead = {});

bool IsWebSocketRequest(const base::HttpRequest& request);
/// Returns the response that accepts a WebSocket connection.
base::HttpResponse AcceptWebSocket(const base::HttpRequest& request, const std::string& subprotocol);

/// Serialises the response.
base::Bytes BuildAnswer(base::HttpResponse response);

}
