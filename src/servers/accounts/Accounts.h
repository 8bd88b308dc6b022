#pragma once

#include "base/HttpMessage.h"
#include "game/data/kinds/TextMessage.h"
#include "game/data/records/AccountRecords.h"
#include "game/data/records/PlayerRecords.h"
#include "protocol/core/MessageRateLimit.h"
#include "protocol/login/Authorization.h"
#include "servers/HostTime.h"
#include "servers/accounts/Letters.h"
#include "servers/accounts/Networks.h"

#include <map>
#include <set>

namespace GameServers {

/// The stored data of a player. Passwords and tokens are stored only as hashes.
struct Account {
    ZR_Core::AccountDesc Info; ///< without a token
    ZR_Core::AccountPasswordDesc Password;
    ZR_Core::PlayerDesc Player;
    std::string CountryCode; ///< empty if unknown
    int32_t VillageLevel = 1;
    int32_t Metascore = 0; ///< the strength of the heroes on the ship
    int32_t CharactersCount = 0;
    int32_t LastTrophies = 0;    ///< at the end of the season with the number Season - 1
    int32_t Season = 0;          ///< the number of the last season in which the village was open; 0 in older files
    base::DateTime InactiveTime; ///< when the player leaves the rankings, unless they fight another battle before that
    RECORD(Account)

    /// Returns Season. For accounts of older files, finds it by the season's battle pass, which is used once a year.
    int32_t LastSeason(int32_t currentSeason) const;
    /// Returns the trophies that the player had at the end of the season before `season`. A player who was away for
    /// that whole season still had as many as at its start.
    int32_t TrophiesBefore(int32_t season) const;
};

/// The settings of all accounts and battles: finishing moves are enabled. If accounts had different settings, players
/// could neither watch each other's replays nor invite each other.
inline const ZR_Core::AccountExtra CommonAccountExtra{.FatalityEnabled = true};

/// Decrypts a password from a message. Returns an empty string, which no account has as its password, if it can't be
/// decrypted.
std::string DecryptPassword(base::ByteView password);

/// Passwords that a client has sent, in plain text.
struct PlainPasswords {
    std::optional<ZR_Core::AccountPasswordDesc> StoredHash = {}; ///< the hash that Entered has to match
    std::string Entered = {};
    std::string NewPassword = {};
};
/// The result of hashing PlainPasswords.
struct HashedPasswords {
    std::string Salt = {};                                    ///< the salt of the stored hash
    bool IsRight = false;                                     ///< whether Entered matches
    std::optional<ZR_Core::AccountPasswordDesc> NewHash = {}; ///< not set if it isn't needed
};

struct Link;
struct LoginToken;
struct EmailSecret;

/// The players' accounts, and how players prove that an account is theirs.
///
/// A login returns a token that is valid for an hour and can be renewed. The previous token stays valid until it
/// expires, so a client that never receives the new one stays logged in. Any token, even an expired one, identifies its
/// device, and the next one belongs to the same device. A password change logs out all other devices, and removes the
/// links to external services that they created.
class Accounts : public base::Object {
public:
    struct Settings {
        int32_t HashIterations = 100'000; ///< of the password hash: the cost of each guess
        base::TimeSpan TokenLife = std::chrono::hours(1);
        /// The countries assigned to new players, by language.
        std::map<std::string, std::string> Countries = {};
        /// If not set, players get no letters, and every e-mail address counts as confirmed.
        base::Ref<GameServers::Letters> Letters = {};
        /// External services that can no longer be used to log in.
        std::set<ZR_MultiplayerCore::AuthorizeType> ClosedNetworks = {};
    };
    explicit Accounts(base::Ref<GameServers::Store> store = base::Make<GameServers::Store>())
        : Accounts(std::move(store), Settings()) {}
    Accounts(base::Ref<GameServers::Store> store, const Settings& settings);

    const base::Ref<GameServers::Store> Store;
    const base::Ref<HostTime> Time = base::Make<HostTime>(Store); ///< the clock for the age of accounts
    const base::Ref<GameServers::Letters> Letters;                ///< may be null

    /// The result that is sent to the client.
    struct Login {
        TextMessage Error{};
        ZR_Core::AccountDesc Info; ///< including the token
        ZR_Core::PlayerDesc Player;
    };
    struct NewAccount {
        std::string Name;     ///< if empty, a name is generated
        std::string Password; ///< in plain text
        std::string Mail;     ///< may be empty
        std::string Language = "english";
        Identity ExternalIdentity = {}; ///< an account at an external service, which can be used to log in too
        std::string PictureUrl = {};    ///< shown as the player's portrait
    };
    Login Register(const NewAccount& newAccount, const HashedPasswords& hashed = {});
    Login LogIn(const ZR_MultiplayerCore::CmdAuthorizeDesc& request, const HashedPasswords& hashed = {});

    /// Logs a player in with their account at an external service.
    Login LogIn(const Identity& identity);

    /// Hashes the passwords of a message on another thread, then calls `then` with the hashes in a new transaction.
    /// Hashing is slow on purpose, and would block the thread that all servers share.
    ///
    /// `then` passes the hashes to a function with the parameter `hashed`, which would otherwise hash the passwords
    /// itself. Hashing waits for `turn`. `then` isn't called if `turn` returns false or the sender has disconnected.
    void HashPasswords(const base::Ref<BX::Network::CmdDesc>& message, PlainPasswords passwords,
                       std::function<void(const HashedPasswords&)> then, Duskel::Async::Task<bool> turn = true);
    /// Like the function above, but for a web page. `readPasswords` returns the passwords to hash, and `answer` the
    /// response. Each runs in its own transaction.
    Duskel::Async::Task<base::HttpResponse>
    HashPasswords(std::function<PlainPasswords()> readPasswords,
                  std::function<base::HttpResponse(const HashedPasswords&)> answer);
    /// Returns nullopt if the account doesn't exist any more.
    std::optional<ZR_Core::AccountPasswordDesc> GetPasswordHash(int32_t id) const;
    /// Returns the hash that the password of this login has to match, or nullopt if the login uses no password or the
    /// account doesn't exist.
    std::optional<ZR_Core::AccountPasswordDesc>
    FindPasswordHash(const ZR_MultiplayerCore::CmdAuthorizeDesc& request) const;

    /// Returns the account to which this token belongs, if it is still valid.
    std::optional<int32_t> FindByToken(std::string_view token) const;
    /// Issues a new token to the device that has this one or, without a token, to a new device.
    Login Renew(int32_t id, std::string_view token = {});
    /// Returns the number of the device to which the account has issued this token, even if the token has expired.
    /// Never 0.
    std::optional<int64_t> DeviceOf(int32_t account, std::string_view token) const;
    /// Raised after a password change. The arguments are the account and the number of the only device that is still
    /// logged in, or 0 if there is none.
    ActionNative<int32_t, int64_t> EventLoggedOut;
    ActionNative<int32_t> EventMailConfirmed; ///< raised for an account whose e-mail address is confirmed
    /// Limits the messages of an account, across all of its connections.
    base::Ref<ZR_MultiplayerCore::MessageRateLimit> GetRateLimit(int32_t account);

    std::optional<Account> Find(int32_t id) const { return m_accounts.Find(id); }
    std::vector<Account> All() const { return m_accounts.All(); }
    /// Changes and saves the account. Returns false if it doesn't exist.
    template <class F> bool Change(int32_t id, F change) {
        std::optional<Account> account = Find(id);
        if (!account) return false;
        change(*account);
        Put(*account);
        return true;
    }

    // ---- Changes by players. Passwords come in plain text, and TextMessage::None means success. The device on which a
    // player chooses a new password stays logged in.

    TextMessage ChangeName(int32_t id, const std::string& name);
    TextMessage ChangePassword(int32_t id, std::string_view old, std::string_view next, std::string_view confirmation,
                               const HashedPasswords& hashed = {}, int64_t device = 0);
    TextMessage ChangeMail(int32_t id, const std::string& mail, std::string_view password,
                           const HashedPasswords& hashed = {});
    /// Adds an e-mail address and a chosen password to an account that has no address yet.
    TextMessage LinkMail(int32_t id, const std::string& mail, std::string_view newPassword,
                         const HashedPasswords& hashed = {}, int64_t device = 0);
    /// Allows the player to log in with this account at an external service from now on.
    TextMessage LinkNetwork(int32_t id, const Identity& identity, int64_t device = 0);
    std::optional<int32_t> FindByNetwork(ZR_MultiplayerCore::AuthorizeType type, const std::string& id) const;
    /// Sends the player a letter with a secret for choosing a new password. Anybody can request it, so the current
    /// password stays valid.
    TextMessage ForgotPassword(const std::string& mail);
    /// Resends the letter for confirming the address.
    void ResendMail(int32_t id);
    /// Deletes all of the player's data except the ID. The e-mail address and the accounts at external services can be
    /// used for another account.
    void Delete(int32_t id);
    ActionNative<int32_t> EventDeleted;

    // ---- Actions behind the links in letters. Their secrets are valid for a day.

    /// Returns the player who received the letter, if its secret is still valid.
    std::optional<Account> FindRecipient(LetterKind kind, std::string_view secret) const;
    void ConfirmAddress(std::string_view secret);
    /// Also invalidates the secret.
    TextMessage ReplacePassword(std::string_view secret, std::string_view next, std::string_view confirmation,
                                const HashedPasswords& hashed = {});

    /// Sets the time that others see as the player's last visit.
    void RecordLogout(int32_t id);
    /// The players who are in their villages.
    std::set<int32_t> Online;
    /// The players who are in a battle, and their arenas.
    std::map<int32_t, ArenaType> PlayersInBattle;
    /// The number of the current season. Account::Season stays behind while a player is away.
    int32_t Season = 0;

private:
    Login Fail(TextMessage error) const { return {.Error = error}; }
    Login CheckPassword(std::optional<Account> account, TextMessage unknown,
                        const ZR_MultiplayerCore::CmdAuthorizeDesc& request, const HashedPasswords& hashed);
    std::optional<Account> FindByMail(const std::string& mail) const;
    bool HasExpired(const LoginToken& token) const;
    Login CheckToken(int32_t id, std::string_view token);
    void DeleteOldTokens(int32_t account);
    void LogOut(int32_t account, int64_t exceptDevice);
    // `device` is 0 if it isn't known yet.
    Login LogInToAccount(int32_t id, int64_t device);
    Login CompleteLogin(Account account, int64_t device = 0);
    ZR_Core::AccountPasswordDesc HashOf(std::string_view password) const;
    HashedPasswords HashesOf(const PlainPasswords& passwords) const;
    Duskel::Async::FireAndForget HashAsync(base::CancellationToken token, PlainPasswords passwords,
                                           std::function<void(const HashedPasswords&)> then,
                                           Duskel::Async::Task<bool> turn);
    void SetPassword(Account& account, std::string_view password, const HashedPasswords& hashed = {}) const;
    /// Changes nothing if the address is invalid or belongs to another account.
    TextMessage SetMail(Account& account, const std::string& mail) const;
    TextMessage ErrorOf(const Identity& identity) const;
    std::optional<Link> FindLink(ZR_MultiplayerCore::AuthorizeType type, const std::string& id) const;
    /// Doesn't save the account.
    void AddLink(Account& account, const Identity& identity, int64_t device);
    void RemoveLinks(int32_t account, int64_t exceptDevice);
    bool SendLetter(LetterKind kind, const Account& account);
    /// Called after the address has changed. Returns false if no letter can be sent.
    bool RequestConfirmation(Account& account);
    void DeleteLetters(int32_t account, LetterKind kind);
    void Put(const Account& account) { m_accounts.Put(account.Info.ID, account, account.Info.Mail); }

    const Settings m_settings;
    Records<Account> m_accounts;
    Records<LoginToken> m_tokens;
    std::map<int64_t, base::TimeSpan> m_sessions; // when this run's tokens expire, by Clock::Elapsed, not by date
    Records<EmailSecret> m_letters;
    Records<Link> m_links;
    std::map<int32_t, base::Ref<ZR_MultiplayerCore::MessageRateLimit>> m_rateLimits; // by account
};

}
