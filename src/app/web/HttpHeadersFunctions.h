#pragma once

#include "base/HttpMessage.h"

/// Tells the game's servers which version of the client asks, so that they can refuse outdated ones.
struct HttpHeadersFunctions {
    static constexpr const char* ClientVersion = "X-Client-Version";

    static base::HttpHeaders& AddXClientVersionAuthorization(base::HttpHeaders& headers);
    static void AddXClientVersionAuthorization(base::HttpRequest& request) {
        AddXClientVersionAuthorization(request.Headers);
    }
};
