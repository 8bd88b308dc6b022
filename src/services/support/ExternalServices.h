#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "base/HttpMessage.h"
#include "core/collections/BXDictionary.h"
#include "engine/assets/Asset.h"

/// The settings for an external service.
struct ExternalService {
    std::string Address; ///< empty: the game's own servers simulate the service at "outside/NAME"
    std::string Id;      ///< the game's ID at the service
    std::string Key;     ///< the game's key for the service
    RECORD(ExternalService)
};

/// The external services, by name: content/resources/settings/ExternalServices.json. Nothing is sent to them before the
/// player has accepted the privacy policy. Main thread only.
///
/// The paths below are relative to the address of the service. Tokens are sent as "Authorization: Bearer TOKEN".
///
///     facebook, vk, apple     GET  authorize     the page for the player's browser, with response_type=code,
///                                                client_id, redirect_uri, state, code_challenge (S256) and scope
///                             POST token         a form with grant_type=authorization_code, client_id, code,
///                                                redirect_uri and code_verifier. Returns access_token and
///                                                expires_in; apple returns id_token instead
///     facebook                GET  graph/...     such as graph/me?fields=name
///                             GET  dialog/...    pages for the browser as well: share, apprequests
///                             GET  applink       the link that led the player to the game, if any
///     vk                      GET  method/...    such as method/users.get
///     facebook, attribution,
///     analytics               POST events        one event as JSON, with a unique "id"; see EventOutbox
///     adverts                 GET  next          an Advert. The files that it names are at the same address
///     push                    POST devices       returns the token that identifies this device from now on
///                             POST topics        with topic=NAME and wanted=true, or wanted=false to unsubscribe
///                             GET  messages      messages after the time "last", each with Title, Body and Time
class ExternalServices final : public engine::Asset {
public:
    static constexpr const char* Path = "settings/ExternalServices";

    /// An unknown service has empty settings.
    static ExternalService Find(std::string_view name);
    /// The URL of a path of the service. Don't store it: the game's servers may move.
    static std::string UrlOf(std::string_view name, std::string_view path);
    /// True if the player has accepted the privacy policy and the service can be reached.
    static bool CanRequest(std::string_view name);
    /// The request's URL is only a path, relative to the address of the service. If there is no answer, the response
    /// contains the reason.
    static Duskel::Async::Task<base::HttpResponse> RequestAsync(std::string name, base::HttpRequest request,
                                                                base::CancellationToken token = {});
    RECORD(ExternalServices)

private:
    BXDictionary<std::string, ExternalService> _services;
};
