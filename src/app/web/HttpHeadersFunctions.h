#pragma once

#include "engine/web/WebRequest.h"

/// Tells the game's servers which version of the client asks, so that they can refuse outdated ones.
struct HttpHeadersFunctions {
    static constexpr const char* ClientVersion = "X-Client-Version";

    static base::HttpHeaders& AddXClientVersionAuthorization(base::HttpHeaders& headers);
    static void AddXClientVersionAuthorization(base::HttpRequest& request) {
        AddXClientVersionAuthorization(request.Headers);
    }
    /// Asks for what is at an address, or for a version of it that may be on the disk.
    static base::Ref<engine::WebRequest> Get(const std::string& url, const std::string& version = {});
};
