/*
 * Wraps libcurl's URL parser to split a URL into a Uri and to extend the path of an existing URL.
 * Both functions build a UriParts, whose constructor does the validation, and then read the parts
 * as strings, where a missing part reads as empty.
 */
#include "net/core/Uri.h"

#include "base/Errors.h"
#include "base/HttpMessage.h"

#include <curl/urlapi.h>

namespace BX::Network {

namespace {
class UriParts {
public:
    explicit UriParts(const std::string& text) : m_parts(curl_url(), curl_url_cleanup) {
        // The flag also admits schemes that libcurl can't transfer itself.
        if (curl_url_set(m_parts.get(), CURLUPART_URL, text.c_str(), CURLU_NON_SUPPORT_SCHEME) != CURLUE_OK)
            throw base::FormatException("Invalid URI: '" + text + "'.");
    }
    std::string Get(CURLUPart part) const {
        char* text = nullptr;
        curl_url_get(m_parts.get(), part, &text, 0);
        // libcurl allocates the text, so it has to be released with curl_free after it was copied.
        const std::unique_ptr<char, decltype(&curl_free)> owner(text, curl_free);
        return text ? text : "";
    }
    void Set(CURLUPart part, const std::string& text) { curl_url_set(m_parts.get(), part, text.c_str(), 0); }

private:
    std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> m_parts;
};

std::string NormalizeHost(const std::string& host) {
    // "[::1]" becomes "::1".
    return host.starts_with('[') ? host.substr(1, host.size() - 2) : base::ToAsciiHost(host);
}
}

Uri Uri::Parse(const std::string& text) {
    const UriParts parts(text);
    const std::string port = parts.Get(CURLUPART_PORT), query = parts.Get(CURLUPART_QUERY);
    return {.Scheme = parts.Get(CURLUPART_SCHEME),
            .Host = NormalizeHost(parts.Get(CURLUPART_HOST)),
            .Port = static_cast<uint16_t>(port.empty() ? 0 : std::stoi(port)),
            .Target = parts.Get(CURLUPART_PATH) + (query.empty() ? "" : "?" + query)};
}

std::string UriFunctions::Append(const std::string& uri, std::string_view path) {
    UriParts parts(uri);
    std::string fullPath = parts.Get(CURLUPART_PATH);
    // "/api/" and "/v1" are cut to "/api" and "v1", and joined as "/api/v1". A path of slashes
    // only becomes empty, because npos + 1 is 0.
    fullPath.erase(fullPath.find_last_not_of('/') + 1);
    path.remove_prefix(std::min(path.find_first_not_of('/'), path.size()));
    parts.Set(CURLUPART_PATH, fullPath.append("/").append(path));
    return parts.Get(CURLUPART_URL);
}

}
