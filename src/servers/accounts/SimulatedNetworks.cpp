#include "servers/accounts/SimulatedNetworks.h"

#include "base/Base64.h"
#include "base/Clock.h"
#include "base/Describe.h"
#include "base/Limits.h"
#include "base/OpenSsl.h"
#include "base/SecureRandom.h"
#include "game/data/util/ZRStringUtils.h"
#include "servers/accounts/Secrets.h"

namespace GameServers {

using ZR_MultiplayerCore::AuthorizeType;

DESCRIBE(SimulatedUser, Id, Names, Portrait, IsPlayer)
DESCRIBE(SignInService, Address, AppId, Secret(AppSecret), Publisher, IsClosed, People)

/// An authorization code or an access token, found by its hash.
struct AccessPass {
    int64_t Id = 0;
    AuthorizeType Service{};
    int64_t Person = 0; ///< 0 for one of the game's servers
    std::string Language;
    base::DateTime Expires;
    std::string Redirect, Challenge; ///< only for codes
    RECORD(AccessPass)
};
DESCRIBE(AccessPass, Id, Service, Person, Language, Expires, Redirect, Challenge)

static base::DateTime TimeFromNow(base::TimeSpan time) { return base::Clock::Device().UtcNow() + time; }
static bool HasExpired(const AccessPass& pass) { return pass.Expires <= TimeFromNow({}); }

const std::string& SimulatedUser::NameIn(const std::string& language) const {
    const std::string* const name = Names.Find(language);
    return name ? *name : Names["english"];
}

SimulatedNetworks::SimulatedNetworks(base::Ref<GameServers::Accounts> accounts, SignInServices services)
    : Accounts(std::move(accounts)), Store(Accounts->Store), m_services(std::move(services)),
      m_passes(Store, "outside passes") {}

std::string SimulatedNetworks::PathOf(AuthorizeType type) {
    using enum AuthorizeType;
    return type == Vkontakte ? "/outside/vk" : type == Apple ? "/outside/apple" : "/outside/facebook";
}
std::string SimulatedNetworks::PortraitOf(const SimulatedUser& person) {
    const std::string name = person.Portrait == 0 ? "question" : "default_" + base::ToText(person.Portrait);
    return "/outside/look/portraits/log_avatar_" + name + ".png";
}

const SimulatedUser* SimulatedNetworks::Find(AuthorizeType type, int64_t id) const {
    const std::vector<SimulatedUser>& users = Service(type).People;
    const auto found = std::ranges::find(users, id, &SimulatedUser::Id);
    return found == users.end() ? nullptr : &*found;
}

bool SimulatedNetworks::IsPlayer(AuthorizeType type, const SimulatedUser& person) const {
    return person.IsPlayer || Accounts->FindByNetwork(type, base::ToText(person.Id));
}

std::string SimulatedNetworks::IssuePass(AccessPass pass) {
    size_t count = 0; // the user's passes so far. RemoveIf begins with the newest, so the oldest are removed
    m_passes.RemoveIf([&](const AccessPass& old) {
        const bool isOwn = old.Service == pass.Service && old.Person == pass.Person;
        return HasExpired(old) || (isOwn && ++count >= base::Limits::Logins);
    });
    std::string secret = base::NewSecret();
    pass.Id = m_passes.NewId();
    m_passes.Put(pass.Id, pass, HashSecret(secret));
    return secret;
}

std::string SimulatedNetworks::MakeNewAccountPassword(AuthorizeType type, const SimulatedUser& person) const {
    const bool isMissing = person.IsPlayer && !Accounts->FindByNetwork(type, base::ToText(person.Id));
    return isMissing ? ZR_Core::Utils::ZRStringUtils::RandomPassword() : "";
}

std::string SimulatedNetworks::GrantCode(AuthorizeType type, const SimulatedUser& person,
                                         const Application& application, const HashedPasswords& hashed) {
    const std::string& name = person.Names["english"];
    if (const std::string password = MakeNewAccountPassword(type, person); !password.empty())
        Accounts->Register({.Name = name.substr(0, name.find(' ')),
                            .Password = password, // only hashed and stored if `hashed` has no NewHash
                            .Language = application.Language,
                            .ExternalIdentity = {FindNetwork(type), base::ToText(person.Id)}},
                           hashed);
    return IssuePass({.Service = type,
                      .Person = person.Id,
                      .Language = application.Language,
                      .Expires = TimeFromNow(std::chrono::minutes(10)),
                      .Redirect = application.Redirect,
                      .Challenge = application.Challenge});
}

std::string SimulatedNetworks::ExchangeCode(AuthorizeType type, const std::string& code, const std::string& redirect,
                                            std::string_view verifier) {
    const std::optional<AccessPass> pass = m_passes.FindByKey(HashSecret(code));
    if (!pass || pass->Challenge.empty() || pass->Service != type) return "";
    m_passes.Remove(pass->Id); // a code can be used only once, even if the attempt fails
    const bool isSameProgram =
        pass->Redirect == redirect && pass->Challenge == base::ToBase64Url(base::Sha256(base::AsBytes(verifier)));
    if (!isSameProgram || HasExpired(*pass)) return "";
    return IssuePass(
        {.Service = type, .Person = pass->Person, .Language = pass->Language, .Expires = TimeFromNow(TokenLife)});
}

std::string SimulatedNetworks::RenewToken(AuthorizeType type, const std::string& token) {
    const std::optional<TokenOwner> owner = FindByToken(type, token);
    if (!owner || !owner->Person) return "";
    return IssuePass(
        {.Service = type, .Person = owner->Person->Id, .Language = owner->Language, .Expires = TimeFromNow(TokenLife)});
}

std::string SimulatedNetworks::IssueServerToken(AuthorizeType type) {
    return IssuePass({.Service = type, .Expires = TimeFromNow(TokenLife)});
}

std::optional<SimulatedNetworks::TokenOwner> SimulatedNetworks::FindByToken(AuthorizeType type,
                                                                            const std::string& token) const {
    const std::optional<AccessPass> pass = m_passes.FindByKey(HashSecret(token));
    if (!pass || !pass->Challenge.empty() || pass->Service != type || HasExpired(*pass)) return std::nullopt;
    const SimulatedUser* const person = Find(type, pass->Person);
    if (!person && pass->Person != 0) return std::nullopt; // the user was removed from the service
    return TokenOwner{person, pass->Language};
}

}
