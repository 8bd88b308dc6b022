#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "base/HttpMessage.h"

namespace base {

/// HTTP for asynchronous code. Who wants to watch a request on its way takes an HttpTransfer.
class HttpClient {
public:
    /// The answer, also when none came: look at its Code or Error. Cancelling closes the connection and fails with an
    /// OperationCanceledException.
    static Duskel::Async::Task<HttpResponse> SendAsync(HttpRequest request, CancellationToken token = {});
};

}
