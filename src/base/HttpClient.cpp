#include "base/HttpClient.h"

#include "async/TaskCompletionSource.h"
#include "base/HttpTransfer.h"

namespace base {

Duskel::Async::Task<HttpResponse> HttpClient::SendAsync(HttpRequest request, CancellationToken token) {
    token.ThrowIfCancellationRequested();
    const Duskel::Async::TaskCompletionSource<> done;
    HttpTransfer transfer(std::move(request), [done] { done.SetResult(); });
    const CancellationRegistration cancellation = token.Register([&transfer] { transfer.Cancel(); });
    co_await done.Task();
    token.ThrowIfCancellationRequested();
    co_return std::move(transfer.Response());
}

}
