#pragma once

#include "base/Action.h"
#include "base/HttpMessage.h"
#include "base/Object.h"

namespace base {

class HttpExchange;

/// One HTTP request on its way. All transfers run on a thread of their own, so nothing here waits for the network but
/// Wait. Dropping the transfer closes its connection.
class HttpTransfer {
public:
    /// Starts at once. `onDone` runs once on the transfer thread, whatever comes of the request, and may do so after
    /// this object has gone.
    explicit HttpTransfer(HttpRequest request, Action onDone = {});
    HttpTransfer(HttpTransfer&&) noexcept = default;
    HttpTransfer& operator=(HttpTransfer&& other) noexcept;
    ~HttpTransfer() { Cancel(); }

    /// Ends the request without an answer; does nothing once it is done.
    void Cancel() noexcept;
    bool IsDone() const noexcept;
    /// Blocks the calling thread until the request is done. Interruptible.
    void Wait() const;
    /// The answer of a request that is done; it may be moved out.
    HttpResponse& Response() const;

    /// Decides on servers for all requests that bring no check of their own. Set it before the first request.
    static void SetCertificateCheck(CertificateCheck check);

private:
    Ref<HttpExchange> m_exchange;
};

}
