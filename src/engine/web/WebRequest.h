#pragma once

#include "base/HttpTransfer.h"
#include "engine/routine/Request.h"

#include <atomic>
#include <filesystem>
#include <mutex>
#include <optional>

namespace engine {

/// A web request by game code. It starts when the object is created:
///
///     const auto request = base::Make<engine::WebRequest>(base::HttpRequest::Get(url));
///     co_await request;                                                         // in a routine
///     if (request->Response().IsNetworkError() || request->Response().IsHttpError()) ...
///
/// A "file://..." URL reads a file from the game's own folders. A folder is returned as a ZIP file. Releasing the
/// request closes its connection.
class WebRequest final : public Request {
public:
    /// If a version is given, the response is cached on disk for later requests for the same version of the URL.
    explicit WebRequest(base::HttpRequest request, const std::string& version = {});

    /// The received fraction of the response.
    float Progress() const override;
    /// Empty until the response has been received.
    const base::HttpResponse& Response() const;
    /// Ends the request without a response, unless it has already been received.
    void Cancel() noexcept;
    /// Blocks the main thread until the response has been received. The request is only marked as done later, in the
    /// step of the frame that completes requests.
    void Wait() const;
    /// Removes the response from the cache. Call it if the response is unusable, such as the login page of a hotel's
    /// network.
    void RejectResponse() const;

private:
    struct SharedState : base::Object {
        std::atomic<float> Progress = 0;
        std::mutex CacheMutex;
        bool IsRejected = false;
    };

    void ReadFile(const std::filesystem::path& path);
    void CacheResponse() const;

    // The transfer may briefly outlive this object.
    const base::Ref<SharedState> m_sharedState = base::Make<SharedState>();
    base::HttpResponse m_fileResponse; // for a file, or from the cache
    std::optional<base::HttpTransfer> m_transfer;
    std::filesystem::path m_cacheFile; // empty: the response isn't cached
};

}
