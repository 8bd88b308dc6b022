/*
 * Creates GET requests that carry the client's version from the profile in a header.
 */
#include "app/web/HttpHeadersFunctions.h"

#include "app/profile/Profile.h"

base::HttpHeaders& HttpHeadersFunctions::AddXClientVersionAuthorization(base::HttpHeaders& headers) {
    headers.Set(ClientVersion, std::to_string(Profile::Instance().AuthenticationSettings.ClientVersion));
    return headers;
}

base::Ref<engine::WebRequest> HttpHeadersFunctions::Get(const std::string& url, const std::string& contentVersion) {
    auto request = base::HttpRequest::Get(url);
    // Has to happen before the request is moved into the WebRequest, since the local one is no
    // longer usable afterwards.
    AddXClientVersionAuthorization(request);
    return base::Make<engine::WebRequest>(std::move(request), contentVersion);
}
