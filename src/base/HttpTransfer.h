#pragma once

#include "base/Action.h"
#include "base/HttpMessage.h"
#include "base/Object.h"

namespace base {

class HttpExchange;

/// A running HTTP request. All transfers share a background thread, so only Wait blocks. Destroying the transfer
/// cancels the request.
class HttpTransfer {
public:
    /// Starts immediately. `onDone` runs exactly once on the transfer thread, whatever the outcome, possibly after this
    /// object was destroyed.
    explicit HttpTransfer(HttpRequest request, Action onDone = {});
    HttpTransfer(HttpTransfer&&) noexcept = default;
    HttpTransfer& operator=(HttpTransfer&& other) noexcept;
    ~HttpTransfer() { Cancel(); }

    /// Ends the request without a response. Has no effect if it is already done.
    void Cancel() noexcept;
    bool IsDone() const noexcept;
    /// Blocks the calling thread until the request is done. Interruptible.
    void Wait() const;
    /// The response of a completed request; it may be moved from.
    HttpResponse& Response() const;

    /// Sets the certificate check for all requests that don't have their own. Call it before the first request.
    static void SetCertificateCheck(CertificateCheck check);

private:
    Ref<HttpExchange> m_exchange;
};

}
