#pragma once

#include "base/HttpMessage.h"
#include "game/data/kinds/TextMessage.h"
#include "game/data/records/AccountRecords.h"
#include "game/data/records/PlayerRecords.h"
#include "protocol/core/Allowance.h"
#include "protocol/login/Authorization.h"
#include "standin/HostTime.h"
#include "standin/accounts/Letters.h"
#include "standin/accounts/Networks.h"

#include <map>
#include <set>

namespace StandIn {

/// What is kept of a player. Passwords and tokens are kept as hashes alone.
struct Account {
    ZR_Core::AccountDesc Info; ///< without a token
    ZR_Core::AccountPasswordDesc Password;
    ZR_Core::PlayerDesc Player;
    std::string CountryCode; ///< empty until somebody knows it
    int32_t VillageLevel = 1;
    int32_t Metascore = 0;
    int32_t CharactersCount = 0;
    int32_t LastTrophies = 0;    ///< at the end of the last season
    int32_t Season = 0;          ///< the number of the one in which the village was last; 0 in older files
    base::DateTime InactiveTime; ///< when rankings leave the player out, unless there is another battle until then
    RECORD(Account)

    /// What the player had when the season before this one ended. A player who was away for all of it had no more than
    /// it began with.
    int32_t TrophiesBefore(int32_t season) const;
};

/// What all players have: their battles know finishing moves, as each BattleOrder says. Who has others can neither see
/// their battles again nor invite them.
inline const ZR_Core::AccountExtra ExtraOfAll{.FatalityEnabled = true};

/// One as it travels. What can't be read is none, which no account has.
std::string DecryptedPassword(base::ByteView password);

/// Passwords that a client has written, in the clear.
struct WrittenPasswords {
    std::optional<ZR_Core::AccountPasswordDesc> Kept = {}; ///< which Tried has to match
    std::string Tried = {};
    std::string Next = {}; ///< the one that he chooses
};
/// What hashing them has told.
struct HashedPasswords {
    std::string Salt = {};                                 ///< of the kept one
    bool IsRight = false;                                  ///< whether it was tried
    std::optional<ZR_Core::AccountPasswordDesc> Next = {}; ///< none where that doesn't matter
};

struct Link;
struct LoginToken;
struct LetterKey;

/// The players whom the servers know, and how they prove who they are.
///
/// A login gives a token, which is good for an hour and can be renewed. The one before stays good as long as it was, so
/// a client that never gets the new one doesn't lose its place. Whoever shows one, also an old one, gets the next for
/// the same device. When the password changes, all that others have opened ends: other devices have to log in anew, and
/// what they have linked is linked no more.
class Accounts : public base::Object {
public:
    struct Settings {
        int32_t HashIterations = 100'000; ///< of passwords: what trying one costs
        base::TimeSpan TokenLife = std::chrono::hours(1);
        /// The countries where new players are at home, by their languages.
        std::map<std::string, std::string> Countries = {};
        /// Where there are none, players get no letters, and each mail address counts as confirmed.
        base::Ref<StandIn::Letters> Letters = {};
        /// Other services whose accounts players can't log in with any more.
        std::set<ZR_MultiplayerCore::AuthorizeType> ClosedNetworks = {};
    };
    explicit Accounts(base::Ref<StandIn::Store> store = base::Make<StandIn::Store>())
        : Accounts(std::move(store), Settings()) {}
    Accounts(base::Ref<StandIn::Store> store, const Settings& settings);

    const base::Ref<StandIn::Store> Store;
    const base::Ref<HostTime> Time = base::Make<HostTime>(Store); ///< by which players grow old
    const base::Ref<StandIn::Letters> Letters;                    ///< or none

    /// What a client is told.
    struct Login {
        TextMessage Error{};
        ZR_Core::AccountDesc Info; ///< with the token
        ZR_Core::PlayerDesc Player;
    };
    struct Newcomer {
        std::string Name;     ///< one is made up for who has none
        std::string Password; ///< in the clear
        std::string Mail;     ///< may be empty
        std::string Language = "english";
        Identity Who = {};           ///< he can log in with that too
        std::string PictureUrl = {}; ///< he shows that one
    };
    Login Register(const Newcomer& newcomer, const HashedPasswords& hashed = {});
    Login LogIn(const ZR_MultiplayerCore::CmdAuthorizeDesc& proof, const HashedPasswords& hashed = {});

    /// Logs a player in with his account at another service.
    Login LogIn(const Identity& who);

    /// To hash a password takes long on purpose, and the rules of all servers have one thread. So those in a message
    /// are hashed on another one, and `then` goes on in a turn of its own. It hands the hashes over to what follows
    /// here: what isn't among them is hashed when it is needed. Nothing goes on when the sender has gone, or `turn`
    /// says no.
    void HashFirst(const base::Ref<BX::Network::CmdDesc>& message, WrittenPasswords written,
                   std::function<void(const HashedPasswords&)> then, Duskel::Async::Task<bool> turn = true);
    /// The same for a page of the web. `written` has a turn too, in which it says what is worth hashing.
    Duskel::Async::Task<base::HttpResponse> HashFirst(std::function<WrittenPasswords()> written,
                                                      std::function<base::HttpResponse(const HashedPasswords&)> answer);
    /// None when there is no such account any more.
    std::optional<ZR_Core::AccountPasswordDesc> PasswordOf(int32_t id) const;
    /// The one that this login has to match. None when it proves the account in another way, or there is none.
    std::optional<ZR_Core::AccountPasswordDesc> HashFor(const ZR_MultiplayerCore::CmdAuthorizeDesc& proof) const;

    /// The player whose token it is, as long as that is good.
    std::optional<int32_t> FindByToken(std::string_view token) const;
    /// Gives the account a new token, for the device that has this one.
    Login Renew(int32_t id, std::string_view token = {});
    /// The number of the device to which the account has given this token, whether that is still good or not. Never 0.
    std::optional<int64_t> DeviceOf(int32_t account, std::string_view token) const;
    /// All devices have to log in to this account anew, but the one with that number. From now on nothing counts that
    /// they say.
    ActionNative<int32_t, int64_t> EventLoggedOut;
    ActionNative<int32_t> EventMailConfirmed; ///< the account whose mail address is known to be right now
    /// What an account may still say, whatever it says it over.
    base::Ref<ZR_MultiplayerCore::Allowance> AllowanceOf(int32_t account);

    std::optional<Account> Find(int32_t id) const { return m_accounts.Find(id); }
    std::vector<Account> All() const { return m_accounts.All(); }
    /// Changes and keeps it. False when there is none.
    template <class F> bool Change(int32_t id, F change) {
        std::optional<Account> account = Find(id);
        if (!account) return false;
        change(*account);
        Put(*account);
        return true;
    }

    // ---- What players change themselves. Passwords come in the clear; each gives None or what is wrong. The device on
    // which a player chooses another password stays logged in.

    TextMessage ChangeName(int32_t id, const std::string& name);
    TextMessage ChangePassword(int32_t id, std::string_view old, std::string_view next, std::string_view confirmation,
                               const HashedPasswords& hashed = {}, int64_t device = 0);
    TextMessage ChangeMail(int32_t id, const std::string& mail, std::string_view password,
                           const HashedPasswords& hashed = {});
    /// Gives an account that has none a mail address, and a password of the player's own choice.
    TextMessage LinkMail(int32_t id, const std::string& mail, std::string_view newPassword,
                         const HashedPasswords& hashed = {}, int64_t device = 0);
    /// Lets the player log in with his account at another service from now on.
    TextMessage LinkNetwork(int32_t id, const Identity& who, int64_t device = 0);
    std::optional<int32_t> FindByNetwork(ZR_MultiplayerCore::AuthorizeType type, const std::string& id) const;
    /// Writes the player a letter, with whose secret he gets another password. Who asks again, and may be a stranger,
    /// changes nothing about the one that he has.
    TextMessage ForgotPassword(const std::string& mail);
    /// The letter to confirm his address comes once more.
    void ResendMail(int32_t id);
    /// Nobody can log in any more, mail address and accounts at other services are free for another account, and of the
    /// player only his number stays.
    void Delete(int32_t id);
    ActionNative<int32_t> EventDeleted;

    // ---- What letters lead to. Their secrets are good for a day.

    /// The player who has got the letter, as long as its secret is good.
    std::optional<Account> ReaderOf(LetterKind kind, std::string_view secret) const;
    void ConfirmAddress(std::string_view secret);
    /// The secret is good no longer then.
    TextMessage ReplacePassword(std::string_view secret, std::string_view next, std::string_view confirmation,
                                const HashedPasswords& hashed = {});

    /// Others read since when he is away.
    void NoteLeft(int32_t id);
    /// The players who are in their villages now.
    std::set<int32_t> Online;
    /// Who fights, and where.
    std::map<int32_t, ArenaType> Fighting;
    /// The number of the current season, which players begin when they come.
    int32_t Season = 0;

private:
    Login Fail(TextMessage error) const { return {.Error = error}; }
    Login CheckPassword(std::optional<Account> account, TextMessage unknown,
                        const ZR_MultiplayerCore::CmdAuthorizeDesc& proof, const HashedPasswords& hashed);
    std::optional<Account> FindByMail(const std::string& mail) const;
    bool HasExpired(const LoginToken& token) const;
    Login CheckToken(int32_t id, std::string_view token);
    void ForgetOldTokens(int32_t account);
    void LogOut(int32_t account, int64_t exceptDevice);
    // The device is 0 when nobody knows it yet.
    Login Enter(int32_t id, int64_t device);
    Login Welcome(Account account, int64_t device = 0);
    ZR_Core::AccountPasswordDesc HashOf(std::string_view password) const;
    HashedPasswords HashesOf(const WrittenPasswords& written) const;
    Duskel::Async::FireAndForget HashAsync(base::CancellationToken hasGone, WrittenPasswords written,
                                           std::function<void(const HashedPasswords&)> then,
                                           Duskel::Async::Task<bool> turn);
    void SetPassword(Account& account, std::string_view password, const HashedPasswords& hashed = {}) const;
    /// The address as it is kept, or what is wrong with it.
    TextMessage TakeMail(const std::string& mail, std::string& address) const;
    TextMessage ErrorOf(const Identity& who) const;
    std::optional<Link> FindLink(ZR_MultiplayerCore::AuthorizeType type, const std::string& id) const;
    /// The account isn't kept yet.
    void AddLink(Account& account, const Identity& who, int64_t device);
    void RemoveLinks(int32_t account, int64_t exceptDevice);
    bool SendLetter(LetterKind kind, const Account& account);
    /// The address has changed. False when nobody can write to it.
    bool AskToConfirm(Account& account);
    void ForgetLetters(int32_t account, LetterKind kind);
    void Put(const Account& account) { m_accounts.Put(account.Info.ID, account, account.Info.Mail); }

    const Settings m_settings;
    Records<Account> m_accounts;
    Records<LoginToken> m_tokens;
    std::map<int64_t, base::TimeSpan> m_sessions; // when tokens end that these servers have given, whatever the date is
    Records<LetterKey> m_letters;
    Records<Link> m_links;
    std::map<int32_t, base::Ref<ZR_MultiplayerCore::Allowance>> m_allowances; // by accounts
};

}
