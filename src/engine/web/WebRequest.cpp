/*
 * Serves a URL from the game's folders, the disk cache or the network. The constructor chooses the
 * source, and each path ends in postCompletion, which continues on the main thread to cache the
 * response and then complete the request. m_transfer is only set for the network, and the other
 * methods use that to tell the sources apart. Work that may outlive the request holds
 * m_sharedState instead of the request.
 */
#include "engine/web/WebRequest.h"

#include "base/Errors.h"
#include "base/File.h"
#include "base/Hex.h"
#include "base/OpenSsl.h"
#include "base/ThreadPool.h"
#include "base/Zip.h"
#include "engine/device/Folders.h"
#include "engine/routine/MainThread.h"
#include "logging/Debug.h"

namespace engine {

namespace {
constexpr std::string_view FileScheme = "file://";

bool IsInside(const std::filesystem::path& folder, const std::filesystem::path& file) {
    // Compares whole path elements after resolving ".." and links: seen from "/data", "/data2/x"
    // is "../data2/x" and is refused.
    const auto relative = weakly_canonical(file).lexically_relative(weakly_canonical(folder));
    return !relative.empty() && *relative.begin() != "..";
}

/// True if the headers define where the response ends. Otherwise, a response that was cut off looks complete.
bool HasKnownEnd(const base::HttpResponse& answer) {
    return answer.Headers.Find("Content-Length") || answer.Headers.Find("Transfer-Encoding");
}

/// Responses cached on disk, with one version per URL.
struct ResponseCache {
    static std::filesystem::path FileOf(const std::string& url, const std::string& version) {
        // Hashes give names of a fixed length without slashes, whatever the URL contains.
        return Folders::PersistentData / "downloads" / NameFor(url) / NameFor(version);
    }
    static void Replace(const std::filesystem::path& file, const base::Bytes& content) {
        try {
            // The parent folder belongs to the URL, so this drops its older versions.
            remove_all(file.parent_path());
            create_directories(file.parent_path());
            base::WriteFile(file, content);
        } catch (const std::exception& error) {
            Debug::LogWarning(std::string("Failed to store a download. ") + error.what());
        }
    }

private:
    static std::string NameFor(std::string_view text) { return base::ToHex(base::Sha256(base::AsBytes(text))); }
};
}

WebRequest::WebRequest(base::HttpRequest request, const std::string& version) {
    // A weak reference, so that a pending callback doesn't keep a released request alive.
    const auto postCompletion = [self = base::Weak<WebRequest>(this)] {
        MainThread::Post([self] {
            const auto request = self.Lock();
            if (!request) return;
            request->CacheResponse();
            request->Complete();
        });
    };
    m_fileResponse.Url = request.Url;
    // The URL is needed here, before `request` is moved into the transfer.
    if (!version.empty()) m_cacheFile = ResponseCache::FileOf(request.Url, version);
    if (request.Url.starts_with(FileScheme)) {
        ReadFile(request.Url.substr(FileScheme.size()));
        postCompletion();
    } else if (!m_cacheFile.empty() && exists(m_cacheFile)) {
        ReadFile(m_cacheFile);
        postCompletion();
    } else {
        request.OnProgress = [share = m_sharedState](float progress) { share->Progress = progress; };
        m_transfer.emplace(std::move(request), postCompletion);
    }
}

void WebRequest::ReadFile(const std::filesystem::path& path) {
    try {
        if (!IsInside(Folders::Content, path) && !IsInside(Folders::PersistentData, path))
            throw base::IOException("'" + path.string() + "' isn't in a folder of the game.");
        m_fileResponse.Body = is_directory(path) ? base::WriteZip(base::ReadFolder(path)) : base::ReadFile(path);
        m_fileResponse.Code = 200;
    } catch (const std::exception& error) {
        m_fileResponse.Error = error.what();
    }
}

void WebRequest::CacheResponse() const {
    // Without m_transfer, the response came from disk already. A response without a known end may
    // be cut off and would stay in the cache.
    if (m_cacheFile.empty() || !m_transfer || Response().Code != 200 || !HasKnownEnd(Response())) return;
    base::ThreadPool::Post([file = m_cacheFile, body = Response().Body, share = m_sharedState] {
        // Held during the write, so that RejectResponse either sets its flag before the check or
        // waits and then deletes the finished file.
        const std::lock_guard lock(share->CacheMutex);
        if (!share->IsRejected) ResponseCache::Replace(file, body);
    });
}

void WebRequest::RejectResponse() const {
    const std::lock_guard lock(m_sharedState->CacheMutex);
    m_sharedState->IsRejected = true;
    std::error_code ignored;
    if (!m_cacheFile.empty()) remove(m_cacheFile, ignored);
}

float WebRequest::Progress() const { return IsDone() ? 1 : m_sharedState->Progress.load(); }

const base::HttpResponse& WebRequest::Response() const {
    // Never freed, so the reference stays valid even while the program exits.
    static const base::HttpResponse& none = *new base::HttpResponse;
    if (!m_transfer) return m_fileResponse;
    return m_transfer->IsDone() ? m_transfer->Response() : none;
}

void WebRequest::Cancel() noexcept {
    if (m_transfer) m_transfer->Cancel();
}

void WebRequest::Wait() const {
    if (m_transfer) m_transfer->Wait();
}

}
