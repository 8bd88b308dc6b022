#include "app/web/HttpHeadersFunctions.h"

#include "app/profile/Profile.h"

base::HttpHeaders& HttpHeadersFunctions::AddXClientVersionAuthorization(base::HttpHeaders& headers) {
    headers.Set(ClientVersion, std::to_string(Profile::Instance().AuthenticationSettings.ClientVersion));
    return headers;
}
