#pragma once

#include "standin/Gateway.h"
#include "standin/accounts/Outsiders.h"

namespace StandIn {

/// What the pages say in a language. People write it in content/server/outside_pages.json.
struct OutsidePageTexts {
    std::string Code; ///< of the language, as browsers name it
    BXDictionary<ZR_MultiplayerCore::AuthorizeType, std::string> SignInTitles;
    std::string Choose, IsPlayer, IsNew; ///< who he is
    std::string ShareTitle, Share;
    std::string InviteTitle, Invite, NobodyToInvite;
    std::string NotNow, Wrong, Closed;
    RECORD(OutsidePageTexts)
};
using OutsidePageLanguages = BXDictionary<std::string, OutsidePageTexts>;

/// The pages that services have for the player's browser, where these servers play them: he signs in (OAuth 2 with
/// PKCE), shares something or invites friends. Then the browser goes back to the game with the answer.
class OutsidePages {
public:
    OutsidePages(base::Ref<Outsiders> people, OutsidePageLanguages texts)
        : m_people(std::move(people)), m_texts(std::move(texts)) {}

    /// Adds the pages to those of a Gateway.
    void AddTo(Gateway::Sites& sites) const;

    using AuthorizeType = ZR_MultiplayerCore::AuthorizeType;
    using Fields = std::map<std::string, std::string>;
    /// What the game asks for, and the player's choice on the page.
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
