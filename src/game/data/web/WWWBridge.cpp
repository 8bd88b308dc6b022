/*
 * Reads the content of URLs and files for the game logic and repeats failed attempts. The public
 * functions own the retries and the choice between several URLs, while ReadBytesAsync makes one
 * attempt and reports failure by throwing. The blocking functions wait for the task that the
 * asynchronous one would await. Cancellation passes through both without another attempt.
 */
#include "game/data/web/WWWBridge.h"

#include "async/TaskFunctions.h"
#include "base/Errors.h"
#include "base/File.h"
#include "base/HttpClient.h"
#include "logging/Logger.h"

namespace ZR_Core::Utils {

using base::Bytes;
using Duskel::Async::Task;

namespace {
constexpr int32_t DefaultAttemtsCount = 3;

void LogWarning(const std::string& message) { BX::Core::Logger::LogWarning("WWWBridgeImplementationBase: " + message); }
}

Bytes IWWWBridge::ReadAllBytes(const std::string& url, base::CancellationToken token) const {
    // Counts 2, 1, 0: the first two failures are logged and retried at once, the third is thrown
    // with its cause.
    for (int32_t attemptsLeft = DefaultAttemtsCount - 1;; --attemptsLeft) {
        try {
            const Duskel::Async::NoAsyncContexts noContexts; // continuations can't run on this thread while it waits
            const Task<Bytes> bytes = ReadBytesAsync(url, token, {});
            Duskel::Async::Wait(bytes);
            return bytes.GetResult();
        } catch (const base::ThreadInterruptedException&) {
            // Interruption means that the thread should stop, so it isn't retried; the same goes
            // for cancellation below.
            throw;
        } catch (const base::OperationCanceledException&) {
            throw;
        } catch (...) {
            const std::string message = "Read to " + url;
            if (attemptsLeft == 0)
                throw base::IOException(message + " is failed. Exception: ", std::current_exception());
            LogWarning(message + " new attempt " + std::to_string(attemptsLeft) +
                       ". Exception: " + base::ErrorText(std::current_exception()));
        }
    }
}

std::string IWWWBridge::ReadAllText(const std::string& url) const {
    return std::string(base::AsText(ReadAllBytes(url)));
}

Bytes IWWWBridge::ReadAllBytes(const std::vector<std::string>& urls) const {
    std::string tried;
    for (const std::string& url : urls) {
        tried += url + ";";
        // An IOException, thrown when a URL has used up its three attempts, leads to the next URL;
        // cancellation and interruption leave the loop.
        try {
            return ReadAllBytes(url);
        } catch (const base::IOException& failure) {
            LogWarning(failure.ToString());
        }
    }
    throw base::IOException("ReadAllBytes to " + tried + " is failed.");
}

Task<Bytes> IWWWBridge::ReadAllBytesAsync(std::vector<std::string> urls, base::CancellationToken token,
                                          OnProgress onProgress) const {
    // Kept outside the loops for the final exception, which reports just the last failure, or no
    // text if the list is empty.
    std::string error;
    for (const std::string& url : urls)
        for (int32_t attemptsLeft = DefaultAttemtsCount; attemptsLeft-- > 0;) {
            try {
                co_return co_await ReadBytesAsync(url, token, onProgress);
            } catch (const base::OperationCanceledException&) {
                throw;
            } catch (...) {
                error = base::ErrorText(std::current_exception());
            }
            LogWarning("Can't get [" + url + "], attempts left: " + std::to_string(attemptsLeft) + ", error: \n" +
                       error);
        }
    throw base::IOException("ReadAsync failed. Error: " + error);
}

Task<Bytes> WWWBridgeImplementation::ReadBytesAsync(std::string url, base::CancellationToken token,
                                                    OnProgress onProgress) const {
    // A path such as "Data/a.bin" has no scheme and is read at once, without using the token or
    // onProgress.
    if (url.find("://") == url.npos) co_return base::ReadFile(url);
    base::HttpRequest request = base::HttpRequest::Get(url);
    request.OnProgress = std::move(onProgress);
    if (GetClientVersion) request.Headers.Set("X-Client-Version", std::to_string(GetClientVersion()));
    base::HttpResponse response = co_await base::HttpClient::SendAsync(std::move(request), token);
    // Turned into an exception because the callers retry only on exceptions.
    if (!response.Error.empty()) throw base::IOException(response.Error);
    co_return std::move(response.Body);
}

}
