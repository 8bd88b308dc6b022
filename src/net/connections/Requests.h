#pragma once

#include "net/connections/ClientNetworkConnection.h"

namespace BX::Network {

/// How game code sends requests.
struct ICmdRequestDescExtensions {
    /// Fails with CommandRequestException when the request or its answer got lost.
    template <class TResponse>
    static Duskel::Async::Task<base::Ref<TResponse>> SendRequestAsync(base::Ref<NetworkSession> connection,
                                                                      base::Ref<CmdRequestDesc<>> request,
                                                                      base::CancellationToken token = {}) {
        try {
            co_return co_await Duskel::Async::Anywhere(
                connection->RequestAsync<TResponse>(std::move(request), std::move(token)));
        } catch (...) {
            ThrowRequestFailure();
        }
    }

    /// Calls back once on the current context, with the text of an error or with the response; not at all when it was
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
    // What catch blocks call: the error as game code sees it.
    [[noreturn]] static void ThrowRequestFailure();
    static std::string RequestFailureText();
};

}
