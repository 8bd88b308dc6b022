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

bool LiesIn(const std::filesystem::path& folder, const std::filesystem::path& file) {
    const auto relative = weakly_canonical(file).lexically_relative(weakly_canonical(folder));
    return !relative.empty() && *relative.begin() != "..";
}

/// True if the response declares its length. Otherwise it ends when the connection is closed, even if that is too
/// early.
bool HasKnownEnd(const base::HttpResponse& answer) {
    return answer.Headers.Find("Content-Length") || answer.Headers.Find("Transfer-Encoding");
}

/// Responses cached on disk, with one version per URL.
struct Kept {
    static std::filesystem::path FileOf(const std::string& url, const std::string& version) {
        return Folders::PersistentData / "downloads" / NameFor(url) / NameFor(version);
    }
    static void Replace(const std::filesystem::path& file, const base::Bytes& content) {
        try {
            remove_all(file.parent_path());
            create_directories(file.parent_path());
            base::WriteFile(file, content);
        } catch (const std::exception& error) {
            Debug::LogWarning(std::string("A download can't be kept. ") + error.what());
        }
    }

private:
    static std::string NameFor(std::string_view text) { return base::ToHex(base::Sha256(base::AsBytes(text))); }
};
}

WebRequest::WebRequest(base::HttpRequest request, const std::string& version) {
    const auto announce = [self = base::Weak<WebRequest>(this)] {
        MainThread::HandOver([self] {
            const auto request = self.Lock();
            if (!request) return;
            request->KeepAnswer();
            request->Complete();
        });
    };
    m_answer.Url = request.Url;
    if (!version.empty()) m_keptFile = Kept::FileOf(request.Url, version);
    if (request.Url.starts_with(FileScheme)) {
        ReadFile(request.Url.substr(FileScheme.size()));
        announce();
    } else if (!m_keptFile.empty() && exists(m_keptFile)) {
        ReadFile(m_keptFile);
        announce();
    } else {
        request.OnProgress = [share = m_share](float come) { share->Come = come; };
        m_transfer.emplace(std::move(request), announce);
    }
}

void WebRequest::ReadFile(const std::filesystem::path& path) {
    try {
        if (!LiesIn(Folders::Content, path) && !LiesIn(Folders::PersistentData, path))
            throw base::IOException("'" + path.string() + "' isn't a file of the game.");
        m_answer.Body = is_directory(path) ? base::WriteZip(base::ReadFolder(path)) : base::ReadFile(path);
        m_answer.Code = 200;
    } catch (const std::exception& error) {
        m_answer.Error = error.what();
    }
}

void WebRequest::KeepAnswer() const {
    if (m_keptFile.empty() || !m_transfer || Answer().Code != 200 || !HasKnownEnd(Answer())) return;
    base::ThreadPool::Post([file = m_keptFile, body = Answer().Body, share = m_share] {
        const std::lock_guard lock(share->Keeping);
        if (!share->IsRefused) Kept::Replace(file, body);
    });
}

void WebRequest::RefuseAnswer() const {
    const std::lock_guard lock(m_share->Keeping);
    m_share->IsRefused = true;
    std::error_code isMissing;
    if (!m_keptFile.empty()) remove(m_keptFile, isMissing);
}

float WebRequest::Progress() const { return IsDone() ? 1 : m_share->Come.load(); }

const base::HttpResponse& WebRequest::Answer() const {
    static const base::HttpResponse& none = *new base::HttpResponse;
    if (!m_transfer) return m_answer;
    return m_transfer->IsDone() ? m_transfer->Response() : none;
}

void WebRequest::Cancel() noexcept {
    if (m_transfer) m_transfer->Cancel();
}

void WebRequest::Wait() const {
    if (m_transfer) m_transfer->Wait();
}

}
