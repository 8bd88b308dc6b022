#pragma once

#include "base/HttpMessage.h"
#include "standin/accounts/Outsiders.h"

#include <map>

namespace StandIn {

/// What the pages say in a language. People write it in content/server/sign_in.json.
struct SignInTexts {
    std::string Code; ///< of the language, as browsers name it
    BXDictionary<ZR_MultiplayerCore::AuthorizeType, std::string> Titles;
    std::string Choose, IsPlayer, IsNew, NotNow, Wrong;
    RECORD(SignInTexts)
};
using SignInLanguages = BXDictionary<std::string, SignInTexts>;

/// Where players sign in at a service that these servers play: each chooses a name. Then the browser goes back to the
/// game with a code (OAuth 2 with PKCE).
class SignInPages {
public:
    using AuthorizeType = ZR_MultiplayerCore::AuthorizeType;
    SignInPages(AuthorizeType service, base::Ref<Outsiders> people, SignInLanguages texts)
        : m_service(service), m_people(std::move(people)), m_texts(std::move(texts)) {}

    /// For a Gateway.
    static std::string PathOf(AuthorizeType service) { return Outsiders::PathOf(service) + "/authorize"; }
    Duskel::Async::Task<base::HttpResponse> operator()(const base::HttpRequest& request) const;
    /// The same at once, on the thread of the store.
    base::HttpResponse Answer(const base::HttpRequest& request) const;

private:
    using Fields = std::map<std::string, std::string>;
    std::string LanguageFor(const base::HttpRequest& request, const std::string& wanted) const;
    std::string Form(const std::string& language) const;
    base::HttpResponse SignIn(Fields& wish, const std::string& language, const std::string& person) const;

    AuthorizeType m_service;
    base::Ref<Outsiders> m_people;
    SignInLanguages m_texts;
};

}
