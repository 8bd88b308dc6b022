#pragma once

#include "servers/Gateway.h"
#include "servers/accounts/SimulatedNetworks.h"

namespace GameServers {

/// The texts of the pages in one language. Edited by hand in content/server/outside_pages.json.
struct SimulatedNetworkTexts {
    std::string Code; ///< the language code that browsers use
    BXDictionary<ZR_MultiplayerCore::AuthorizeType, std::string> SignInTitles;
    std::string Choose, IsPlayer, IsNew; ///< "Who are you?"; notes for users with and without a village
    std::string ShareTitle, Share;
    std::string InviteTitle, Invite, NobodyToInvite;
    std::string NotNow, Wrong, Closed; ///< the button that declines; the errors: invalid request, closed service
    RECORD(SimulatedNetworkTexts)
};
using SimulatedNetworkLanguages = BXDictionary<std::string, SimulatedNetworkTexts>;

/// The web pages of the external services that the servers simulate. Players sign in there (OAuth 2 with PKCE), share
/// something or invite friends. Then the browser returns to the game with the answer.
class SimulatedNetworkPages {
public:
    SimulatedNetworkPages(base::Ref<SimulatedNetworks> networks, SimulatedNetworkLanguages texts)
        : m_networks(std::move(networks)), m_texts(std::move(texts)) {}

    /// Adds the pages to the sites of a Gateway.
    void AddTo(Gateway::Sites& sites) const;

    using AuthorizeType = ZR_MultiplayerCore::AuthorizeType;
    using Fields = std::map<std::string, std::string>;
    /// The parameters of the game's request, and the player's choice on the page.
    struct PageRequest {
        SimulatedNetworks& Networks;
        const AuthorizeType Service;
        const SimulatedNetworkTexts& Texts;
        const std::string& Language;
        Fields &Parameters, &Choice;
        const HashedPasswords& Hashed; ///< for the game account that a first sign-in can create
    };

private:
    struct Page;
    static const Page Pages[];
    PlainPasswords GetNewPassword(AuthorizeType service, const base::HttpRequest& request) const;
    base::HttpResponse Answer(AuthorizeType service, const Page& page, const base::HttpRequest& request,
                              const HashedPasswords& hashed) const;

    base::Ref<SimulatedNetworks> m_networks;
    SimulatedNetworkLanguages m_texts;
};

}
