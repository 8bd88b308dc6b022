#pragma once

#include "net/connections/ClientNetworkConnection.h"

namespace BX::Network {

/// For sending requests from game code.
struct ICmdRequestDescExtensions {
    /// Fails with CommandRequestException if the request or its answer was lost.
    template <class TResponse>
    static Duskel::Async::Task<base::Ref<TResponse>> SendRequestAsync(base::Ref<NetworkSession> session,
                                                                      base::Ref<CmdRequestDesc<>> request,
                                                                      base::CancellationToken token = {}) {
        try {
            co_return co_await Duskel::Async::OnThreadPool(
                session->RequestAsync<TResponse>(std::move(request), std::move(token)));
        } catch (...) {
            ThrowRequestFailure();
        }
    }

    /// Calls back once on the current context, with the response or an error text, but not if the request was
    /// cancelled.
    template <class TResponse>
    static Duskel::Async::FireAndForget
    SendRequestAsync(base::Ref<NetworkSession> session, base::Ref<CmdRequestDesc<>> request,
                     std::type_identity_t<Handler<std::optional<std::string>, base::Ref<TResponse>>> callback,
                     base::CancellationToken token = {}) {
        base::Ref<TResponse> response;
        std::optional<std::string> error;
        try {
            response = co_await session->RequestAsync<TResponse>(std::move(request), std::move(token));
        } catch (const base::OperationCanceledException&) {
            co_return;
        } catch (...) {
            error = RequestFailureText();
        }
        callback.SafeInvoke(error, response);
    }

private:
    // Called in catch blocks: converts the error to the one that game code gets.
    [[noreturn]] static void ThrowRequestFailure();
    static std::string RequestFailureText();
};

}
