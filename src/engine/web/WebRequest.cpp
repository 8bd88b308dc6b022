#include "engine/web/WebRequest.h"

#include "base/Errors.h"
#include "base/File.h"
#include "engine/app/MainThread.h"
#include "engine/device/Folders.h"

namespace engine {

namespace {
constexpr std::string_view FileScheme = "file://";

bool LiesIn(const std::filesystem::path& folder, const std::filesystem::path& file) {
    const auto relative = weakly_canonical(file).lexically_relative(weakly_canonical(folder));
    return !relative.empty() && *relative.begin() != "..";
}
}

WebRequest::WebRequest(base::HttpRequest request) {
    const auto announce = [self = base::Weak<WebRequest>(this)] {
        MainThread::HandOver([self] {
            if (const auto request = self.Lock()) request->Complete();
        });
    };
    if (request.Url.starts_with(FileScheme)) {
        ReadFile(request.Url);
        announce();
    } else {
        request.OnProgress = [share = m_share](float come) { share->Come = come; };
        m_transfer.emplace(std::move(request), announce);
    }
}

void WebRequest::ReadFile(const std::string& url) {
    m_answer.Url = url;
    const std::filesystem::path path = url.substr(FileScheme.size());
    try {
        if (!LiesIn(Folders::Content, path) && !LiesIn(Folders::PersistentData, path))
            throw base::IOException("'" + path.string() + "' isn't a file of the game.");
        m_answer.Body = base::ReadFile(path);
        m_answer.Code = 200;
    } catch (const std::exception& error) {
        m_answer.Error = error.what();
    }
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
