#include "client/connection/ApiGateway.h"

#include "app/profile/Profile.h"
#include "client/connection/LocalServers.h"

using BX::Network::Uri;

static bool IsThisMachine(const std::string& host) {
    const auto address = BX::Network::IpAddress::TryParse(host);
    return host == "localhost" || host == "::1" ||
           (address && address->Bytes()[0] == 127 && address->Bytes().size() == 4);
}

bool ApiGateway::IsFriendServer() {
    return Profile::Instance().AuthenticationSettings.ServerSettings->IsFriendServer();
}

Uri ApiGateway::FriendServerUri() {
    Uri uri = Uri::Parse(Profile::Instance().AuthenticationSettings.ApiGatewayUrl());
    if (uri.Port == 0) uri.Port = 443;
    return uri;
}

bool ApiGateway::IsLocal() {
    const auto& account = Profile::Instance().AuthenticationSettings;
    return !IsFriendServer() && *account.ServerSettings == *account.DefaultServerSettings() &&
           IsThisMachine(Uri::Parse(account.ApiGatewayUrl()).Host);
}

bool ApiGateway::IsAvailable() { return !IsLocal() || !LocalServers::Instance().Url().empty(); }

std::string ApiGateway::Url(std::string_view path) {
    const std::string& local = LocalServers::Instance().Url();
    const std::string& gateway =
        !local.empty() && IsLocal() ? local : Profile::Instance().AuthenticationSettings.ApiGatewayUrl();
    const Uri address = Uri::Parse(gateway);
    const bool isUnencrypted = address.Scheme == "http" || address.Scheme == "ws";
    if (isUnencrypted && !IsThisMachine(address.Host))
        throw base::InvalidOperationException("The address of the server " + gateway + " must use HTTPS.");
    return BX::Network::UriFunctions::Append(gateway, path);
}
