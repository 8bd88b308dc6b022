#include "base/HttpTransfer.h"

#include "base/Base64.h"
#include "base/Errors.h"
#include "base/InviteKey.h"
#include "base/PublicAddress.h"
#include "base/Text.h"
#include "base/Thread.h"
#include "base/Unhandled.h"

#include <curl/curl.h>
#include <sys/socket.h>

namespace base {

namespace {
constexpr long MinRate = 1000; // bytes per second
constexpr size_t MaxHeaderSize = 256 << 10;

template <auto Free> struct FreeWith {
    void operator()(auto* object) const noexcept { Free(object); }
};

/// Returns a part of a URL, or all of it, as it is sent. Empty if the URL is invalid.
std::string UrlPart(const std::string& url, CURLUPart part) {
    const std::unique_ptr<CURLU, FreeWith<curl_url_cleanup>> parts(curl_url());
    const auto get = [&](CURLUPart wanted) {
        char* text = nullptr;
        curl_url_get(parts.get(), wanted, &text, 0);
        const std::unique_ptr<char, FreeWith<curl_free>> owner(text);
        return std::string(text ? text : "");
    };
    curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), CURLU_URLENCODE | CURLU_ALLOW_SPACE);
    // Otherwise the library would convert international names itself, in the encoding of the locale.
    curl_url_set(parts.get(), CURLUPART_HOST, ToAsciiHost(get(CURLUPART_HOST)).c_str(), 0);
    return get(part);
}

/// Respects the same environment variables as other programs. "*" means all hosts, but only if it is the whole value.
std::string HostsWithoutProxy() {
    std::string hosts = "localhost,127.0.0.1,::1";
    for (const char* name : {"no_proxy", "NO_PROXY"}) {
        const char* value = std::getenv(name);
        if (value && Trim(value) == "*") return "*";
        if (value) hosts.append(",").append(value);
    }
    return hosts;
}

struct DefaultCheck {
    std::mutex Mutex;
    CertificateCheck Check;
};
DefaultCheck& GetDefaultCheck() {
    static DefaultCheck& check = *new DefaultCheck;
    return check;
}
}

/// A request and its response. They belong to the transfer thread until IsDone is set, and then to the caller.
class HttpExchange : public Object {
public:
    HttpExchange(HttpRequest request, Action onDone);

    HttpResponse Response;
    std::atomic<bool> IsCanceled = false;
    std::atomic<bool> IsDone = false;
    ManualResetEvent Done;

    CURL* Open();
    CURL* Handle() const noexcept { return m_handle.get(); }
    void Close(CURLcode result) noexcept;

private:
    template <class T> void Set(CURLoption option, T value) { curl_easy_setopt(m_handle.get(), option, value); }
    void SetMethodAndBody();
    void SetHeaders();
    void SetLimits();
    void SetCallbacks();
    void IsolateConnections();
    void PinServerKey(const InviteKey& key);
    std::string ErrorText(CURLcode result) const;

    static size_t OnHeader(const char* data, size_t, size_t size, HttpExchange* self) noexcept;
    static size_t OnBody(const uint8_t* data, size_t, size_t size, HttpExchange* self) noexcept;
    static int OnProgress(HttpExchange* self, curl_off_t total, curl_off_t received, curl_off_t, curl_off_t) noexcept;
    static curl_socket_t OpenPublicSocket(void*, curlsocktype, curl_sockaddr* address) noexcept;
    static CURLcode OnSecureContext(CURL* handle, void* context, HttpExchange* self) noexcept;

    HttpRequest m_request;
    Action m_onDone;
    CertificateCheck m_check;
    std::unique_ptr<CURLSH, FreeWith<curl_share_cleanup>> m_ownConnections; // for a request with its own connections
    std::unique_ptr<CURL, FreeWith<curl_easy_cleanup>> m_handle;
    std::unique_ptr<curl_slist, FreeWith<curl_slist_free_all>> m_headers;
    std::string m_statusLine;
    size_t m_headerSize = 0;
    curl_off_t m_received = 0;
    char m_error[CURL_ERROR_SIZE] = "";
};

HttpExchange::HttpExchange(HttpRequest request, Action onDone)
    : m_request(std::move(request)), m_onDone(std::move(onDone)), m_check(m_request.CheckCertificate) {
    if (!std::ranges::all_of(m_request.Method, [](char c) { return c >= 'A' && c <= 'Z'; }))
        throw ArgumentException("The method '" + m_request.Method + "' is not valid.");
    Response.Url = m_request.Url;
    if (m_check) return;
    DefaultCheck& defaultCheck = GetDefaultCheck();
    std::lock_guard guard(defaultCheck.Mutex);
    m_check = defaultCheck.Check;
}

CURL* HttpExchange::Open() {
    m_handle.reset(curl_easy_init());
    Set(CURLOPT_URL, UrlPart(m_request.Url, CURLUPART_URL).c_str());
    SetMethodAndBody();
    SetHeaders();
    SetLimits();
    SetCallbacks();
    return Handle();
}

void HttpExchange::SetMethodAndBody() {
    const std::string& method = m_request.Method;
    if (method == "HEAD") return Set(CURLOPT_NOBODY, 1L);
    if (method == "POST" || method == "PUT" || method == "PATCH" || !m_request.Body.empty()) {
        Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(m_request.Body.size()));
        Set(CURLOPT_POSTFIELDS, m_request.Body.empty() ? "" : AsText(m_request.Body).data());
        if (method == "POST") return; // leave the method to the library, since a redirect may change it to GET
    }
    if (method != "GET" || !m_request.Body.empty()) Set(CURLOPT_CUSTOMREQUEST, method.c_str());
}

void HttpExchange::SetHeaders() {
    const auto add = [this](const std::string& line) {
        m_headers.reset(curl_slist_append(m_headers.release(), line.c_str()));
    };
    // By default the library waits for permission to send a long body, and declares every body as a form.
    // "Name:" removes such a header, and "Name;" adds one without a value.
    for (const char* name : {"Expect", "Content-Type"})
        if (!m_request.Headers.Find(name)) add(std::string(name) + ":");
    for (const auto& [name, value] : m_request.Headers) add(name + (value.empty() ? ";" : ": " + value));
    Set(CURLOPT_HTTPHEADER, m_headers.get());
}

void HttpExchange::SetLimits() {
    Set(CURLOPT_PROTOCOLS_STR, "http,https");
    const bool isSecure = UrlPart(m_request.Url, CURLUPART_SCHEME) == "https";
    Set(CURLOPT_REDIR_PROTOCOLS_STR, isSecure ? "https" : "http,https"); // never from a secure URL to an insecure one
    Set(CURLOPT_SSLVERSION, CURL_SSLVERSION_TLSv1_2);
    Set(CURLOPT_SSL_SESSIONID_CACHE, 0L); // the certificate isn't checked when a session is resumed
    Set(CURLOPT_NOPROXY, HostsWithoutProxy().c_str());
    Set(CURLOPT_FOLLOWLOCATION, m_request.RedirectLimit > 0 ? 1L : 0L);
    Set(CURLOPT_MAXREDIRS, static_cast<long>(m_request.RedirectLimit));
    Set(CURLOPT_TIMEOUT_MS, static_cast<long>(m_request.Timeout.count()));
    Set(CURLOPT_CONNECTTIMEOUT, static_cast<long>(m_request.StallTimeout.count()));
    Set(CURLOPT_LOW_SPEED_TIME, static_cast<long>(m_request.StallTimeout.count()));
    Set(CURLOPT_LOW_SPEED_LIMIT, MinRate);
    Set(CURLOPT_NOSIGNAL, 1L);
    Set(CURLOPT_QUICK_EXIT, 1L); // don't wait for the DNS lookup of a cancelled request
    // Other programs respect this variable too; the library doesn't by itself.
    if (const char* authorities = std::getenv("SSL_CERT_FILE")) Set(CURLOPT_CAINFO, authorities);
}

void HttpExchange::SetCallbacks() {
    Set(CURLOPT_ERRORBUFFER, m_error);
    Set(CURLOPT_HEADERFUNCTION, OnHeader);
    Set(CURLOPT_HEADERDATA, this);
    Set(CURLOPT_WRITEFUNCTION, OnBody);
    Set(CURLOPT_WRITEDATA, this);
    Set(CURLOPT_XFERINFOFUNCTION, OnProgress);
    Set(CURLOPT_XFERINFODATA, this);
    Set(CURLOPT_NOPROGRESS, m_request.OnProgress ? 0L : 1L);
    Set(CURLOPT_PRIVATE, this);
    if (m_request.PublicAddressOnly) {
        Set(CURLOPT_PROXY, "");
        Set(CURLOPT_OPENSOCKETFUNCTION, OpenPublicSocket);
        IsolateConnections();
    }
    if (const auto key = InviteKey::FindIn(m_request.Url)) return PinServerKey(*key);
    if (!m_check) return;
    Set(CURLOPT_SSL_CTX_FUNCTION, OnSecureContext);
    Set(CURLOPT_SSL_CTX_DATA, this);
    Set(CURLOPT_SSL_VERIFYHOST, 0L); // done by the certificate check
    if (m_request.CheckCertificate) IsolateConnections();
}

/// Prevents this request from sharing connections with others. A connection is only checked when it is opened, and
/// other requests may have different checks.
void HttpExchange::IsolateConnections() {
    if (m_ownConnections) return;
    m_ownConnections.reset(curl_share_init());
    curl_share_setopt(m_ownConnections.get(), CURLSHOPT_SHARE, CURL_LOCK_DATA_CONNECT);
    Set(CURLOPT_SHARE, m_ownConnections.get());
    Set(CURLOPT_FORBID_REUSE, 1L);
}

/// A friend's server is authenticated by its key, not by a certificate authority. No proxy is used, just as for
/// WebSockets.
void HttpExchange::PinServerKey(const InviteKey& key) {
    Set(CURLOPT_PROXY, "");
    Set(CURLOPT_PINNEDPUBLICKEY, ("sha256//" + ToBase64(key.Server)).c_str());
    Set(CURLOPT_SSL_VERIFYPEER, 0L);
    Set(CURLOPT_SSL_VERIFYHOST, 0L);
}

size_t HttpExchange::OnHeader(const char* data, size_t, size_t size, HttpExchange* self) noexcept {
    const std::string_view line(data, size);
    self->m_headerSize += size;
    if (self->m_headerSize > MaxHeaderSize) return 0;
    if (line.starts_with("HTTP/")) { // every response starts with this line, including redirects
        self->m_statusLine = Trim(line);
        self->Response.Headers.Clear();
    } else if (const size_t colon = line.find(':'); colon != line.npos) {
        try {
            self->Response.Headers.Add(std::string(line.substr(0, colon)), std::string(Trim(line.substr(colon + 1))));
        } catch (const FormatException&) { // a field with an invalid name couldn't be looked up anyway
        }
    }
    return size;
}

size_t HttpExchange::OnBody(const uint8_t* data, size_t, size_t size, HttpExchange* self) noexcept {
    Bytes& body = self->Response.Body;
    if (size > self->m_request.MaxResponseSize - body.size()) return 0;
    body.insert(body.end(), data, data + size);
    return size;
}

int HttpExchange::OnProgress(HttpExchange* self, curl_off_t total, curl_off_t received, curl_off_t,
                             curl_off_t) noexcept {
    if (total > 0 && std::exchange(self->m_received, received) != received)
        Unhandled::Run(UnhandledKind::Thread,
                       [&] { self->m_request.OnProgress(static_cast<float>(received) / static_cast<float>(total)); });
    return 0;
}

/// Called after the host name has been resolved.
curl_socket_t HttpExchange::OpenPublicSocket(void*, curlsocktype, curl_sockaddr* address) noexcept {
    if (!IsPublicAddress(address->addr)) return CURL_SOCKET_BAD;
    return socket(address->family, address->socktype | SOCK_CLOEXEC, address->protocol);
}

CURLcode HttpExchange::OnSecureContext(CURL* handle, void* context, HttpExchange* self) noexcept {
    const char* url = "";
    curl_easy_getinfo(handle, CURLINFO_EFFECTIVE_URL, &url);
    std::string host = UrlPart(url, CURLUPART_HOST);
    if (host.starts_with('[')) host = host.substr(1, host.size() - 2);
    if (host.empty()) return CURLE_URL_MALFORMAT; // otherwise any certificate name would match
    UseCertificateCheck(static_cast<ssl_ctx_st*>(context), host, self->m_check);
    return CURLE_OK;
}

std::string HttpExchange::ErrorText(CURLcode result) const {
    if (IsCanceled) return "The request was canceled.";
    if (result == CURLE_WRITE_ERROR) return "The answer is too large.";
    return *m_error ? m_error : curl_easy_strerror(result);
}

void HttpExchange::Close(CURLcode result) noexcept {
    if (result == CURLE_OK) {
        long code = 0;
        const char* url = "";
        curl_easy_getinfo(Handle(), CURLINFO_RESPONSE_CODE, &code);
        curl_easy_getinfo(Handle(), CURLINFO_EFFECTIVE_URL, &url);
        Response.Code = code;
        Response.Url = url;
        if (Response.IsHttpError()) Response.Error = m_statusLine;
    } else {
        Response = {.Url = m_request.Url, .Error = ErrorText(result)}; // discard a partial response
    }
    m_handle.reset();
    Action onDone = std::move(m_onDone);
    IsDone = true;
    Done.Set();
    if (onDone) Unhandled::Run(UnhandledKind::Thread, onDone);
}

namespace {
/// The thread that runs all transfers.
class HttpLoop {
public:
    static HttpLoop& Instance();

    /// Reports a new or cancelled exchange. Returns false if the program is exiting and nothing more is sent.
    bool Notify(Ref<HttpExchange> exchange);

private:
    HttpLoop();
    void End() noexcept;

    void Run();
    /// Returns false if the program is exiting.
    bool HandleNotifications();
    void FinishEnded();
    void Finish(HttpExchange& exchange, CURLcode result);

    CURLM* const m_multi;
    std::mutex m_mutex;
    std::vector<Ref<HttpExchange>> m_notifications;
    bool m_isEnding = false;
    ManualResetEvent m_hasEnded;
    std::vector<Ref<HttpExchange>> m_openExchanges; // used only by the transfer thread
};

HttpLoop& HttpLoop::Instance() {
    static HttpLoop& loop = *new HttpLoop; // never destroyed, since transfers may be released while the program exits
    static const struct StopAtExit {
        ~StopAtExit() { loop.End(); }
    } stopAtExit;
    return loop;
}

HttpLoop::HttpLoop() : m_multi((curl_global_init(CURL_GLOBAL_DEFAULT), curl_multi_init())) {
    Thread::Start("HTTP", [this] { Run(); });
}

void HttpLoop::End() noexcept {
    {
        std::lock_guard guard(m_mutex);
        m_isEnding = true;
    }
    curl_multi_wakeup(m_multi);
    m_hasEnded.WaitUninterrupted();
}

bool HttpLoop::Notify(Ref<HttpExchange> exchange) {
    std::lock_guard guard(m_mutex);
    if (m_isEnding) return false;
    m_notifications.push_back(std::move(exchange));
    curl_multi_wakeup(m_multi);
    return true;
}

void HttpLoop::Run() {
    constexpr int MaxWaitMs = 60'000; // the library wakes up earlier for its own timers
    while (HandleNotifications()) {
        int running = 0;
        curl_multi_perform(m_multi, &running);
        FinishEnded();
        curl_multi_poll(m_multi, nullptr, 0, MaxWaitMs, nullptr);
    }
    while (!m_openExchanges.empty()) Finish(*m_openExchanges.back(), CURLE_ABORTED_BY_CALLBACK);
    m_hasEnded.Set();
}

bool HttpLoop::HandleNotifications() {
    std::vector<Ref<HttpExchange>> notifications;
    std::unique_lock guard(m_mutex);
    notifications.swap(m_notifications);
    const bool continues = !m_isEnding;
    guard.unlock();
    for (const Ref<HttpExchange>& exchange : notifications) {
        if (exchange->IsDone) continue;
        if (!exchange->Handle()) {
            m_openExchanges.push_back(exchange);
            curl_multi_add_handle(m_multi, exchange->Open());
        }
        if (exchange->IsCanceled) Finish(*exchange, CURLE_ABORTED_BY_CALLBACK);
    }
    return continues;
}

void HttpLoop::FinishEnded() {
    int left = 0;
    while (const CURLMsg* message = curl_multi_info_read(m_multi, &left)) {
        HttpExchange* exchange = nullptr;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &exchange);
        Finish(*exchange, message->data.result);
    }
}

void HttpLoop::Finish(HttpExchange& exchange, CURLcode result) {
    const auto found = std::ranges::find(m_openExchanges, &exchange, &Ref<HttpExchange>::Get);
    const Ref<HttpExchange> keptAlive = std::exchange(*found, m_openExchanges.back());
    m_openExchanges.pop_back();
    curl_multi_remove_handle(m_multi, exchange.Handle());
    exchange.Close(result);
}
}

HttpTransfer::HttpTransfer(HttpRequest request, Action onDone)
    : m_exchange(Make<HttpExchange>(std::move(request), std::move(onDone))) {
    if (!HttpLoop::Instance().Notify(m_exchange)) m_exchange->Close(CURLE_ABORTED_BY_CALLBACK);
}

HttpTransfer& HttpTransfer::operator=(HttpTransfer&& other) noexcept {
    if (this == &other) return *this;
    Cancel();
    m_exchange = std::move(other.m_exchange);
    return *this;
}

void HttpTransfer::Cancel() noexcept {
    if (!m_exchange || m_exchange->IsDone || m_exchange->IsCanceled.exchange(true)) return;
    HttpLoop::Instance().Notify(m_exchange);
}

bool HttpTransfer::IsDone() const noexcept { return m_exchange->IsDone; }

void HttpTransfer::Wait() const { m_exchange->Done.Wait(); }

HttpResponse& HttpTransfer::Response() const { return m_exchange->Response; }

void HttpTransfer::SetCertificateCheck(CertificateCheck check) {
    DefaultCheck& defaultCheck = GetDefaultCheck();
    std::lock_guard guard(defaultCheck.Mutex);
    defaultCheck.Check = std::move(check);
}

}
