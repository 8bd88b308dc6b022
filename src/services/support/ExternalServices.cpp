/*
 * Resolves the name of a service to its settings and URL, and sends requests there. RequestAsync
 * first asks CanRequest and then UrlOf, and both look the name up with Find.
 */
#include "services/support/ExternalServices.h"

#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "base/HttpClient.h"
#include "engine/resources/Resources.h"
#include "net/core/Uri.h"
#include "services/support/HTTPUtils.h"

using Duskel::Async::Task;

DESCRIBE(ExternalService, Address, Id, Secret(Key))
DESCRIBE(ExternalServices, Base<engine::Asset>, _services)

ExternalService ExternalServices::Find(std::string_view name) {
    // Loaded by the first call and then kept. If loading fails, every name gets empty settings.
    static const auto all = engine::Resources::Load<ExternalServices>(Path);
    const auto* const found = all ? all->_services.Find(std::string(name)) : nullptr;
    return found ? *found : ExternalService();
}

std::string ExternalServices::UrlOf(std::string_view name, std::string_view path) {
    const std::string address = Find(name).Address;
    return BX::Network::UriFunctions::Append(
        address.empty() ? HTTPUtils::Gateway("outside/" + std::string(name)) : address, path);
}

bool ExternalServices::CanRequest(std::string_view name) {
    const Profile* profile = Profile::TryInstance();
    // Without a profile there is no consent yet, so nothing may be sent.
    return profile && profile->AuthenticationSettings.IsPrivacyPolicyAccepted &&
           (!Find(name).Address.empty() || HTTPUtils::IsGatewayOpen());
}

Task<base::HttpResponse> ExternalServices::RequestAsync(std::string name, base::HttpRequest request,
                                                        base::CancellationToken token) {
    if (!CanRequest(name)) return base::HttpResponse{.Error = "The service isn't available."};
    request.Url = UrlOf(name, request.Url);
    // 0 means that the caller chose no timeout; the 5 seconds that NetworkSession sets for GET are
    // kept.
    if (request.Timeout.count() == 0) request.Timeout = std::chrono::seconds(20);
    request.RedirectLimit = 0; // only the configured server may answer
    return base::HttpClient::SendAsync(std::move(request), std::move(token));
}
