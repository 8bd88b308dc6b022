/*
 * Plays the sign-in of other services with two kinds of passes, codes and tokens, both kept in one
 * set of records and found by the hash of their secret. GrantCode makes a code for a person,
 * Exchange swaps it for a token, and FindByToken turns a token back into its person, which Renew
 * relies on too. Every new pass goes through Give, which first clears out old ones. Exchange and
 * Renew answer with an empty string when they refuse.
 */
#include "standin/accounts/Outsiders.h"

#include "base/Base64.h"
#include "base/Clock.h"
#include "base/Describe.h"
#include "base/Limits.h"
#include "base/OpenSsl.h"
#include "base/SecureRandom.h"
#include "game/data/util/ZRStringUtils.h"
#include "standin/accounts/Secrets.h"

namespace StandIn {

using ZR_MultiplayerCore::AuthorizeType;

DESCRIBE(Outsider, Id, Names, Portrait, IsPlayer)
DESCRIBE(OutsideService, Address, AppId, Secret(AppSecret), Publisher, IsClosed, People)

/// An authorization code or an access token, found by its hash.
struct OutsidePass {
    int64_t Id = 0;
    AuthorizeType Service{};
    int64_t Person = 0; ///< 0 for one of the game's servers
    std::string Language;
    base::DateTime Expires;
    std::string Redirect, Challenge; ///< only for codes
    RECORD(OutsidePass)
};
DESCRIBE(OutsidePass, Id, Service, Person, Language, Expires, Redirect, Challenge)

static base::DateTime After(base::TimeSpan time) { return base::Clock::Device().UtcNow() + time; }
// After({}) is the present moment, so a pass is void from the very instant in Expires.
static bool HasExpired(const OutsidePass& pass) { return pass.Expires <= After({}); }

const std::string& Outsider::NameIn(const std::string& language) const {
    const std::string* const name = Names.Find(language);
    return name ? *name : Names["english"];
}

// The parameter is moved from first, so Store is taken from the member Accounts. Members are set
// up in the order of their declaration: Accounts has to stay before Store, and Store before
// m_passes.
Outsiders::Outsiders(base::Ref<StandIn::Accounts> accounts, OutsideServices services)
    : Accounts(std::move(accounts)), Store(Accounts->Store), m_services(std::move(services)),
      m_passes(Store, "outside passes") {}

std::string Outsiders::PathOf(AuthorizeType type) {
    using enum AuthorizeType;
    // Any type but Vkontakte and Apple gets the path of Facebook, so one more service needs a case
    // of its own.
    return type == Vkontakte ? "/outside/vk" : type == Apple ? "/outside/apple" : "/outside/facebook";
}
std::string Outsiders::PortraitOf(const Outsider& person) {
    // Portrait 3 gives "log_avatar_default_3.png", and 0 gives "log_avatar_question.png".
    const std::string name = person.Portrait == 0 ? "question" : "default_" + base::ToText(person.Portrait);
    return "/outside/look/portraits/log_avatar_" + name + ".png";
}

const Outsider* Outsiders::Find(AuthorizeType type, int64_t id) const {
    const std::vector<Outsider>& people = Service(type).People;
    const auto found = std::ranges::find(people, id, &Outsider::Id);
    return found == people.end() ? nullptr : &*found;
}

bool Outsiders::IsPlayer(AuthorizeType type, const Outsider& person) const {
    return person.IsPlayer || Accounts->FindByNetwork(type, base::ToText(person.Id));
}

std::string Outsiders::Give(OutsidePass pass) {
    size_t count = 0;
    // Codes and tokens of one person at one service count together; expired ones go without being
    // counted. The new pass isn't stored yet and takes the last place: with a limit of 5, four old
    // ones stay and it is the fifth.
    m_passes.RemoveOld([&](const OutsidePass& old) {
        const bool isHis = old.Service == pass.Service && old.Person == pass.Person;
        return HasExpired(old) || (isHis && ++count >= base::Limits::Logins);
    });
    std::string secret = base::NewSecret();
    pass.Id = m_passes.NewId();
    m_passes.Put(pass.Id, pass, HashOfSecret(secret));
    return secret;
}

std::string Outsiders::PasswordToJoin(AuthorizeType type, const Outsider& person) const {
    const bool isMissing = person.IsPlayer && !Accounts->FindByNetwork(type, base::ToText(person.Id));
    return isMissing ? ZR_Core::Utils::ZRStringUtils::RandomPassword() : "";
}

std::string Outsiders::GrantCode(AuthorizeType type, const Outsider& person, const Application& application,
                                 const HashedPasswords& hashed) {
    const std::string& name = person.Names["english"];
    // Only somebody marked as a player who has no account yet gets one here; others just get their
    // code. The account is named by the first word: "Anna Bell" becomes "Anna", and a name without
    // a space stays whole, as substr then takes everything.
    if (const std::string password = PasswordToJoin(type, person); !password.empty())
        Accounts->Register({.Name = name.substr(0, name.find(' ')),
                            .Password = password,
                            .Language = application.Language,
                            .Who = {FindNetwork(type), base::ToText(person.Id)}},
                           hashed);
    return Give({.Service = type,
                 .Person = person.Id,
                 .Language = application.Language,
                 .Expires = After(std::chrono::minutes(10)),
                 .Redirect = application.Redirect,
                 .Challenge = application.Challenge});
}

std::string Outsiders::Exchange(AuthorizeType type, const std::string& code, const std::string& redirect,
                                std::string_view verifier) {
    const std::optional<OutsidePass> pass = m_passes.FindByKey(HashOfSecret(code));
    // A token, which has no challenge, or a code of another service is turned away before the
    // removal below, so it stays usable.
    if (!pass || pass->Challenge.empty() || pass->Service != type) return "";
    m_passes.Remove(pass->Id); // a code can be used only once, even if the attempt fails
    // The code is tied to the hash of a verifier. Whoever brings a verifier with that hash is the
    // program that asked for the code.
    const bool isHis =
        pass->Redirect == redirect && pass->Challenge == base::ToBase64Url(base::Sha256(base::AsBytes(verifier)));
    if (!isHis || HasExpired(*pass)) return "";
    return Give({.Service = type, .Person = pass->Person, .Language = pass->Language, .Expires = After(TokenLife)});
}

std::string Outsiders::Renew(AuthorizeType type, const std::string& token) {
    const std::optional<Visitor> visitor = FindByToken(type, token);
    // Tokens of servers have no person and can't be renewed. The old token isn't removed: it works
    // until it expires or Give drops it.
    if (!visitor || !visitor->Person) return "";
    return Give(
        {.Service = type, .Person = visitor->Person->Id, .Language = visitor->Language, .Expires = After(TokenLife)});
}

std::string Outsiders::TokenForServers(AuthorizeType type) {
    // Person stays 0, which FindByToken accepts without looking for somebody in the service's
    // list.
    return Give({.Service = type, .Expires = After(TokenLife)});
}

std::optional<Outsiders::Visitor> Outsiders::FindByToken(AuthorizeType type, const std::string& token) const {
    const std::optional<OutsidePass> pass = m_passes.FindByKey(HashOfSecret(token));
    if (!pass || !pass->Challenge.empty() || pass->Service != type || HasExpired(*pass)) return std::nullopt;
    const Outsider* const person = Find(type, pass->Person);
    if (!person && pass->Person != 0) return std::nullopt; // the user was removed from the service
    return Visitor{person, pass->Language};
}

}
