#pragma once

#include "base/Enum.h"
#include "base/ServerCertificate.h"

#include <chrono>
#include <string>
#include <utility>
#include <vector>

namespace base {

/// The header fields of a request or an answer, in their order. Names compare without regard to case.
class HttpHeaders {
public:
    struct Field {
        std::string Name;
        std::string Value;
    };

    /// Throws FormatException for a name or value that would not stay one line of its own.
    void Add(std::string name, std::string value);
    /// The same, in the place of an earlier field of that name.
    void Set(std::string name, std::string value);
    /// The first value of that name, or null.
    const std::string* Find(std::string_view name) const;
    void Clear() noexcept { m_fields.clear(); }

    size_t size() const noexcept { return m_fields.size(); }
    auto begin() const noexcept { return m_fields.begin(); }
    auto end() const noexcept { return m_fields.end(); }

private:
    std::vector<Field> m_fields;
};

/// A host's name as the network knows it: "xn--bcher-kva.example" for "bücher.example".
std::string ToAsciiHost(const std::string& host);

/// Texts by name, sent in their order.
using HttpForm = std::vector<std::pair<std::string, std::string>>;
/// "name=value&other=value", as it stands in a body or behind the "?" of an address. No value can add to it.
std::string ToText(const HttpForm& form);

struct HttpRequest {
    static HttpRequest Get(std::string url);
    /// Sends the form as a page in a browser would, in UTF-8.
    static HttpRequest Post(std::string url, const HttpForm& form);

    std::string Method = "GET";
    std::string Url; ///< http or https; blanks and other letters than ASCII may stand as they are
    HttpHeaders Headers;
    Bytes Body;
    int32_t RedirectLimit = 32; ///< 0: a redirect is the answer itself
    /// How long the whole request may take. Zero: as long as data comes.
    std::chrono::milliseconds Timeout{0};
    /// With a server that doesn't answer, or sends less than a kilobyte a second.
    std::chrono::seconds Patience{100};
    size_t MaxAnswerSize = 256 << 20;
    /// For an address that strangers name: it may not lead to this machine or its network, by whatever name or
    /// redirect. No proxy is asked, which would know other machines.
    bool StaysOutside = false;
    CertificateCheck CheckCertificate; ///< none: the one of the process, see HttpTransfer
    /// Told the share of the answer that has come, from 0 to 1, on the transfer thread.
    std::function<void(float)> OnProgress;
};

/// What servers say with the number of an answer.
ENUM(HttpStatusCode, int32_t, Continue = 100, SwitchingProtocols, OK = 200, Created, Accepted,
     NonAuthoritativeInformation, NoContent, ResetContent, PartialContent, Ambiguous = 300, Moved, Found, SeeOther,
     NotModified, UseProxy, TemporaryRedirect = 307, PermanentRedirect, BadRequest = 400, Unauthorized, PaymentRequired,
     Forbidden, NotFound, MethodNotAllowed, NotAcceptable, ProxyAuthenticationRequired, RequestTimeout, Conflict, Gone,
     LengthRequired, PreconditionFailed, RequestEntityTooLarge, RequestUriTooLong, UnsupportedMediaType,
     RequestedRangeNotSatisfiable, ExpectationFailed, UpgradeRequired = 426, TooManyRequests = 429,
     InternalServerError = 500, NotImplemented, BadGateway, ServiceUnavailable, GatewayTimeout, HttpVersionNotSupported)

struct HttpResponse {
    std::string Url;  ///< who answered, after all redirects
    int64_t Code = 0; ///< 0: no whole answer came
    HttpHeaders Headers;
    Bytes Body;
    std::string Error; ///< why no answer came, or the status line of an answer of 400 and above

    bool IsNetworkError() const noexcept { return Code == 0; }
    bool IsHttpError() const noexcept { return Code >= 400; }
    std::string_view Text() const noexcept { return AsText(Body); }
};

}
