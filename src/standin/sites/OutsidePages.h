#pragma once

#include "standin/Gateway.h"
#include "standin/accounts/Outsiders.h"

namespace StandIn {

/// The texts of the pages in one language. Edited by hand in content/server/outside_pages.json.
struct OutsidePageTexts {
    std::string Code; ///< the language code that browsers use
    BXDictionary<ZR_MultiplayerCore::AuthorizeType, std::string> SignInTitles;
    std::string Choose, IsPlayer, IsNew; ///< for choosing a user
    std::string ShareTitle, Share;
    std::string InviteTitle, Invite, NobodyToInvite;
    std::string NotNow, Wrong, Closed;
    RECORD(OutsidePageTexts)
};
using OutsidePageLanguages = BXDictionary<std::string, OutsidePageTexts>;

/// The web pages of the external services that the servers simulate. Players sign in there (OAuth 2 with PKCE), share
/// something or invite friends. Then the browser returns to the game with the answer.
class OutsidePages {
public:
    OutsidePages(base::Ref<Outsiders> people, OutsidePageLanguages texts)
        : m_people(std::move(people)), m_texts(std::move(texts)) {}

    /// Adds the pages to the sites of a Gateway.
    void AddTo(Gateway::Sites& sites) const;

    using AuthorizeType = ZR_MultiplayerCore::AuthorizeType;
    using Fields = std::map<std::string, std::string>;
    /// The parameters of the game's request, and the player's choice on the page.
    struct Visit {
        Outsiders& People;
        const AuthorizeType Service;
        const OutsidePageTexts& Texts;
        const std::string& Language;
        Fields &Wish, &Choice;
        const HashedPasswords& Hashed;
    };

private:
    struct Page;
    static const Page Pages[];
    WrittenPasswords PasswordFor(AuthorizeType service, const base::HttpRequest& request) const;
    base::HttpResponse Answer(AuthorizeType service, const Page& page, const base::HttpRequest& request,
                              const HashedPasswords& hashed) const;
    std::string LanguageFor(const base::HttpRequest& request, const std::string& wanted) const;

    base::Ref<Outsiders> m_people;
    OutsidePageLanguages m_texts;
};

}
