#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "base/HttpMessage.h"
#include "core/collections/BXDictionary.h"
#include "engine/assets/Asset.h"

/// A service of others, as the game speaks to it.
struct OutsideService {
    std::string Address; ///< none: the game's own servers have one too, at "outside/NAME"
    std::string Id;      ///< of the game there
    std::string Key;     ///< that the game shows there
    RECORD(OutsideService)
};

/// Services of others, by name: content/resources/settings/OutsideServices.json. No word leaves for them before the
/// player has accepted that data does. Main thread only.
///
/// Below its address, each has what the game asks for. Tokens come as "Authorization: Bearer TOKEN".
///
///     facebook, vk, apple     GET  authorize     the page for the player's browser, with response_type=code,
///                                                client_id, redirect_uri, state, code_challenge (S256) and scope
///                             POST token         a form with grant_type=authorization_code, client_id, code,
///                                                redirect_uri and code_verifier. Gives access_token and expires_in;
///                                                apple id_token in place of them
///     facebook                GET  graph/...     such as graph/me?fields=name
///                             GET  dialog/...    pages for the browser as well: share, apprequests
///                             GET  applink       the link that has brought the player to the game, if any
///     vk                      GET  method/...    such as method/users.get
///     facebook, attribution,
///     analytics               POST events        one event in JSON, with an "id" of its own; see EventOutbox
///     push                    POST devices       gives the token under which it knows this device from now on
///                             POST topics        with topic and wanted
///                             GET  messages      those after the time "last", each with Title, Body and Time
class OutsideServices final : public engine::Asset {
public:
    static constexpr const char* Path = "settings/OutsideServices";

    /// An unknown one has nothing.
    static OutsideService Find(std::string_view name);
    /// The address of something there. Ask anew for each request: the game's servers may have moved.
    static std::string UrlOf(std::string_view name, std::string_view path);
    /// The player has agreed, and whoever answers for the service can be reached.
    static bool MayAsk(std::string_view name);
    /// The request's address is a path there. Without an answer, the response says why.
    static Duskel::Async::Task<base::HttpResponse> AskAsync(std::string name, base::HttpRequest request,
                                                            base::CancellationToken token = {});
    RECORD(OutsideServices)

private:
    BXDictionary<std::string, OutsideService> _services;
};
