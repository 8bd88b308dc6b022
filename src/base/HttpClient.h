#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "base/HttpMessage.h"

namespace base {

/// Asynchronous HTTP requests. Use HttpTransfer to monitor a request while it is running.
class HttpClient {
public:
    /// Returns a response even if the request failed: check its Code or Error. Cancelling closes the connection and
    /// throws OperationCanceledException.
    static Duskel::Async::Task<HttpResponse> SendAsync(HttpRequest request, CancellationToken token = {});
};

}
