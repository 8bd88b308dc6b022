#pragma once

#include "servers/accounts/Accounts.h"

namespace GameServers {

/// A simulated user of an external service. Players can sign in there as this user.
struct SimulatedUser {
    int64_t Id = 0;
    BXDictionary<std::string, std::string> Names; ///< by language; each begins with the first name
    int32_t Portrait = 0;                         ///< one of the game's portraits; 0 for none
    bool IsPlayer = false;                        ///< a player even before their account is created
    RECORD(SimulatedUser)

    const std::string& NameIn(const std::string& language) const;
};

/// An external service whose accounts can be used to log in.
struct SignInService {
    std::string Address; ///< where the servers verify its tokens; if empty, they simulate the service themselves
    std::string AppId, AppSecret;      ///< the game's credentials there
    std::string Publisher;             ///< the publisher of the certificates to accept, if the service uses them
    bool IsClosed = false;             ///< can no longer be used to log in
    std::vector<SimulatedUser> People; ///< the simulated users
    RECORD(SignInService)
};
using SignInServices = BXDictionary<ZR_MultiplayerCore::AuthorizeType, SignInService>;

struct AccessPass;

/// Simulates external services: knows who has signed in there as which user, and issues the codes and tokens that prove
/// it. A code is valid for ten minutes and can be used once.
class SimulatedNetworks : public base::Object {
public:
    SimulatedNetworks(base::Ref<GameServers::Accounts> accounts, SignInServices services);

    using AuthorizeType = ZR_MultiplayerCore::AuthorizeType;
    static constexpr AuthorizeType SimulatedTypes[] = {AuthorizeType::Facebook, AuthorizeType::Vkontakte,
                                                       AuthorizeType::Apple};
    const base::Ref<GameServers::Accounts> Accounts;
    const base::Ref<GameServers::Store> Store;
    /// The address of the servers, such as "http://127.0.0.1:40123".
    std::string ServerUrl;
    /// The path of the service's pages and API methods, such as "/outside/facebook".
    static std::string PathOf(AuthorizeType type);
    /// The path of the user's portrait.
    static std::string PortraitOf(const SimulatedUser& person);
    const SignInService& Service(AuthorizeType type) const { return m_services[type]; }
    const SimulatedUser* Find(AuthorizeType type, int64_t id) const;
    /// Returns whether this user plays the game.
    bool IsPlayer(AuthorizeType type, const SimulatedUser& person) const;
    /// If GrantCode will create an account for this user, returns a random password for it. Otherwise, returns an empty
    /// string.
    std::string MakeNewAccountPassword(AuthorizeType type, const SimulatedUser& person) const;

    /// The program that requests a code, with the parameters that it sends.
    struct Application {
        std::string Redirect;  ///< where the code is sent
        std::string Challenge; ///< the hash of a secret that only the requesting program knows
        std::string Language;
    };
    /// If the user is a player whose account doesn't exist yet, creates it. `hashed` has the hash of its password.
    std::string GrantCode(AuthorizeType type, const SimulatedUser& person, const Application& application,
                          const HashedPasswords& hashed);
    /// Exchanges a code for a token. Returns an empty string if anything about it is wrong.
    std::string ExchangeCode(AuthorizeType type, const std::string& code, const std::string& redirect,
                             std::string_view verifier);
    /// Exchanges a token for a new one with a full lifetime.
    std::string RenewToken(AuthorizeType type, const std::string& token);
    /// Issues a token for servers that make requests on behalf of the game.
    std::string IssueServerToken(AuthorizeType type);
    static constexpr std::chrono::seconds TokenLife = std::chrono::days(60);

    struct TokenOwner {
        const SimulatedUser* Person; ///< null for one of the game's servers
        std::string Language;
    };
    /// Returns the owner of the token, if it is still valid.
    std::optional<TokenOwner> FindByToken(AuthorizeType type, const std::string& token) const;

private:
    std::string IssuePass(AccessPass pass);

    const SignInServices m_services;
    Records<AccessPass> m_passes;
};

}
