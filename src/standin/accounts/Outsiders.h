#pragma once

#include "standin/accounts/Accounts.h"

namespace StandIn {

/// Somebody with an account at another service. Players sign in there as him.
struct Outsider {
    int64_t Id = 0;
    BXDictionary<std::string, std::string> Names; ///< by language, the first name first
    int32_t Portrait = 0;                         ///< one of the game's; 0 for none
    bool IsPlayer = false;                        ///< he has an account of the game from the start
    RECORD(Outsider)

    const std::string& NameIn(const std::string& language) const;
};

/// Another service with whose accounts players log in.
struct OutsideService {
    std::string Address; ///< whom the servers ask about its tokens; without one they play the service themselves
    std::string AppId, AppSecret; ///< the game's
    std::string Publisher;        ///< whose certificates count, where it has some
    bool IsClosed = false;        ///< nobody logs in with it any more
    std::vector<Outsider> People; ///< where the servers play it
    RECORD(OutsideService)
};
using OutsideServices = BXDictionary<ZR_MultiplayerCore::AuthorizeType, OutsideService>;

struct OutsidePass;

/// Plays other services: it knows who has signed in there as whom, and gives what proves that. Codes are good for ten
/// minutes, and once.
class Outsiders : public base::Object {
public:
    Outsiders(base::Ref<StandIn::Accounts> accounts, OutsideServices services);

    using AuthorizeType = ZR_MultiplayerCore::AuthorizeType;
    static constexpr AuthorizeType Played[] = {AuthorizeType::Facebook, AuthorizeType::Vkontakte, AuthorizeType::Apple};
    const base::Ref<StandIn::Accounts> Accounts;
    const base::Ref<StandIn::Store> Store;
    /// Where the servers listen, "http://127.0.0.1:40123".
    std::string ServerUrl;
    /// Where its pages and methods are, "/outside/facebook".
    static std::string PathOf(AuthorizeType type);
    /// The picture of somebody.
    static std::string PortraitOf(const Outsider& person);
    const OutsideService& Service(AuthorizeType type) const { return m_services[type]; }
    const Outsider* Find(AuthorizeType type, int64_t id) const;
    /// Whether there is an account of the game that goes with his.
    bool IsPlayer(AuthorizeType type, const Outsider& person) const;
    /// It is made when he signs in for the first time, with a password that nobody knows. Empty when he has it.
    std::string PasswordToJoin(AuthorizeType type, const Outsider& person) const;

    /// The program that asks for a code, and what else must come with it.
    struct Application {
        std::string Redirect;  ///< where the code goes
        std::string Challenge; ///< the hash of what only the asker knows
        std::string Language;
    };
    std::string GrantCode(AuthorizeType type, const Outsider& person, const Application& application,
                          const HashedPasswords& hashed);
    /// Gives a token for a code. Empty when something is wrong with it.
    std::string Exchange(AuthorizeType type, const std::string& code, const std::string& redirect,
                         std::string_view verifier);
    /// The same for a token, which lives as long again.
    std::string Renew(AuthorizeType type, const std::string& token);
    /// A token for programs that ask in the name of the game.
    std::string TokenForServers(AuthorizeType type);
    static constexpr std::chrono::seconds TokenLife = std::chrono::days(60);

    struct Visitor {
        const Outsider* Person; ///< null for a server of the game
        std::string Language;
    };
    /// The visitor whose token it is, as long as that is good.
    std::optional<Visitor> FindByToken(AuthorizeType type, const std::string& token) const;

private:
    std::string Give(OutsidePass pass);

    const OutsideServices m_services;
    Records<OutsidePass> m_passes;
};

}
