#pragma once

#include "engine/web/WebRequest.h"

/// Adds the client's version to requests.
struct HttpHeadersFunctions {
    static constexpr const char* ClientVersion = "X-Client-Version";

    static base::HttpHeaders& AddXClientVersionAuthorization(base::HttpHeaders& headers);
    static void AddXClientVersionAuthorization(base::HttpRequest& request) {
        AddXClientVersionAuthorization(request.Headers);
    }
    /// Requests a URL. If `contentVersion` is given, the content is cached on disk.
    static base::Ref<engine::WebRequest> Get(const std::string& url, const std::string& contentVersion = {});
};
