#include "servers/accounts/Accounts.h"

#include "async/TaskFunctions.h"
#include "base/Clock.h"
#include "base/Describe.h"
#include "base/Limits.h"
#include "base/SecureRandom.h"
#include "game/balance/BalanceManager.h"
#include "game/data/kinds/PlayerLooks.h"
#include "game/data/util/ZRStringUtils.h"
#include "game/data/web/ZRCryptoUtils.h"
#include "protocol/core/MessageRateLimit.h"
#include "servers/accounts/Secrets.h"

namespace GameServers {

using ZR_Core::ZRCryptoUtils;
using ZR_Core::Utils::ZRStringUtils;
using ZR_MultiplayerCore::AuthorizeType;
using enum TextMessage;

DESCRIBE(Account, Info, Password, Player, CountryCode, VillageLevel, Metascore, CharactersCount, LastTrophies, Season,
         InactiveTime)

/// A login token, found by its hash.
struct LoginToken {
    int64_t ID = 0;
    int32_t AccountID = 0;
    base::DateTime Expires;
    int64_t Device = 0; ///< the number of the device that has the token; 0 in tokens of earlier versions
    RECORD(LoginToken)
};
DESCRIBE(LoginToken, ID, AccountID, Expires, Device)

/// If the device is unknown, the token counts as a device of its own, with the token's ID as its number. This number is
/// unique, since devices and tokens are numbered together.
static int64_t DeviceOf(const LoginToken& token) { return token.Device ? token.Device : token.ID; }

/// The secret in a letter, found by its hash.
struct EmailSecret {
    int64_t ID = 0;
    LetterKind Kind{};
    int32_t AccountID = 0;
    std::string Mail; ///< the address to which the letter was sent
    base::DateTime Expires;
    RECORD(EmailSecret)
};
DESCRIBE(EmailSecret, ID, Kind, AccountID, Mail, Expires)

/// Links an account at an external service to a player's account.
struct Link {
    int64_t ID = 0;
    int32_t AccountID = 0;
    AuthorizeType Network{};
    int64_t Device = 0; ///< the device that created the link; 0 in links of earlier versions
    RECORD(Link)
};
DESCRIBE(Link, ID, AccountID, Network, Device)

/// A login through a link counts as coming from the device that created the link. If that is unknown, the link counts
/// as a device of its own.
static int64_t DeviceOf(const Link& link) { return link.Device ? link.Device : -link.ID; }

constexpr std::chrono::hours LetterLife{24};

/// The machine's time. In this file, only the creation dates of accounts use Accounts::Time instead.
static base::DateTime Now() { return base::Clock::Device().UtcNow(); }

Accounts::Accounts(base::Ref<GameServers::Store> store, const Settings& settings)
    : Store(std::move(store)), Letters(settings.Letters), m_settings(settings), m_accounts(Store, "accounts"),
      m_tokens(Store, "tokens"), m_letters(Store, "letters"), m_links(Store, "links") {}

// ---- Passwords

std::string DecryptPassword(base::ByteView password) {
    try {
        const auto plainText = ZRCryptoUtils::Decrypt(password, ZR_Core::DataType::Password);
        return plainText ? std::string(base::AsText(*plainText)) : "";
    } catch (const base::Exception&) {
        return "";
    }
}

ZR_Core::AccountPasswordDesc Accounts::HashOf(std::string_view password) const {
    auto [hash, salt] = ZRCryptoUtils::GetPasswordHash(password, m_settings.HashIterations);
    return {0, std::move(hash), std::move(salt), m_settings.HashIterations};
}

static bool MatchesPassword(std::string_view password, const ZR_Core::AccountPasswordDesc& stored) {
    return ZRCryptoUtils::VerifyPassword(password, stored.HashIterations, {stored.PasswordHash, stored.Salt});
}
/// Uses the result in `hashed`, unless there is none or the account's password has changed since then.
static bool MatchesPassword(std::string_view password, const Account& account, const HashedPasswords& hashed) {
    const ZR_Core::AccountPasswordDesc& stored = account.Password;
    return !stored.Salt.empty() && hashed.Salt == stored.Salt ? hashed.IsRight : MatchesPassword(password, stored);
}

void Accounts::SetPassword(Account& account, std::string_view password, const HashedPasswords& hashed) const {
    account.Password = hashed.NewHash ? *hashed.NewHash : HashOf(password);
    account.Password.ID = account.Info.ID;
}

HashedPasswords Accounts::HashesOf(const PlainPasswords& passwords) const {
    HashedPasswords hashed;
    if (passwords.StoredHash) {
        hashed.Salt = passwords.StoredHash->Salt;
        hashed.IsRight = MatchesPassword(passwords.Entered, *passwords.StoredHash);
    }
    if (!passwords.NewPassword.empty() && (!passwords.StoredHash || hashed.IsRight))
        hashed.NewHash = HashOf(passwords.NewPassword);
    return hashed;
}

void Accounts::HashPasswords(const base::Ref<BX::Network::CmdDesc>& message, PlainPasswords passwords,
                             std::function<void(const HashedPasswords&)> then, Duskel::Async::Task<bool> turn) {
    ZR_MultiplayerCore::CheckMessageRate(*message, base::Limits::PasswordCost);
    HashAsync(message->ReceiveInfo().OnAborted, std::move(passwords), std::move(then), std::move(turn));
}

Duskel::Async::FireAndForget Accounts::HashAsync(base::CancellationToken token, PlainPasswords passwords,
                                                 std::function<void(const HashedPasswords&)> then,
                                                 Duskel::Async::Task<bool> turn) {
    if (!co_await std::move(turn)) co_return;
    co_await Duskel::Async::OnThreadPool(Duskel::Async::Yield());
    if (token.IsCancellationRequested()) co_return;
    const auto proceed = [=, hashed = HashesOf(passwords)] {
        if (!token.IsCancellationRequested()) then(hashed);
        return true;
    };
    co_await Store->RunTransactionAsync(proceed);
}

Duskel::Async::Task<base::HttpResponse>
Accounts::HashPasswords(std::function<PlainPasswords()> readPasswords,
                        std::function<base::HttpResponse(const HashedPasswords&)> answer) {
    const PlainPasswords passwords =
        co_await Duskel::Async::OnThreadPool(Store->RunTransactionAsync(std::move(readPasswords)));
    const auto proceed = [answer = std::move(answer), hashed = HashesOf(passwords)] { return answer(hashed); };
    co_return co_await Store->RunTransactionAsync(proceed);
}

// ---- Logins

Accounts::Login Accounts::Register(const NewAccount& newAccount, const HashedPasswords& hashed) {
    const bool isNameless = newAccount.Name.empty() || newAccount.Name == "Player"; // the game's default name
    if (!isNameless && !ZRStringUtils::IsGoodAccountName(newAccount.Name, Rules())) return Fail(WrongPlayerName);
    if (!ZRStringUtils::IsGoodPassword(newAccount.Password)) return Fail(WrongPasswordFormat);
    if (const Identity& identity = newAccount.ExternalIdentity; identity.Network) {
        if (const TextMessage error = ErrorOf(identity); error != None) return Fail(error);
        if (FindByNetwork(identity.Network->Type, identity.Id)) return Fail(identity.Network->AlreadyLinked);
    }
    Account account;
    if (!newAccount.Mail.empty())
        if (const TextMessage error = SetMail(account, newAccount.Mail); error != None) return Fail(error);

    constexpr int32_t FirstId = 20'001; // bots have lower IDs
    account.Info.ID = static_cast<int32_t>(m_accounts.NewId(FirstId));
    account.Info.CreateDate = Time->UtcNow();
    account.Player.AccountID = account.Info.ID;
    // Includes the ID so that others can tell nameless players apart.
    account.Player.Name = isNameless ? "Player" + base::ToText(account.Info.ID) : newAccount.Name;
    constexpr int32_t Portraits = 25; // the number of portraits in AvatarType
    account.Player.Avatar = static_cast<AvatarType>(1 + account.Info.ID % Portraits);
    account.Player.Language = newAccount.Language;
    if (const auto country = m_settings.Countries.find(newAccount.Language); country != m_settings.Countries.end())
        account.CountryCode = country->second;
    SetPassword(account, newAccount.Password, hashed);
    if (!account.Info.Mail.empty() && !RequestConfirmation(account)) return Fail(CannotSendEmail);
    if (ZRStringUtils::IsUrl(newAccount.PictureUrl) && newAccount.PictureUrl.size() <= base::Limits::PictureUrl) {
        account.Player.Avatar = AvatarType::Facebook;
        account.Player.AvatarUrl = newAccount.PictureUrl;
    }
    const int64_t device = m_tokens.NewId();
    if (newAccount.ExternalIdentity.Network) AddLink(account, newAccount.ExternalIdentity, device);
    return CompleteLogin(std::move(account), device);
}

std::optional<Account> Accounts::FindByMail(const std::string& mail) const {
    const auto address = ZRStringUtils::MayGetFormattedEmail(mail);
    return address ? m_accounts.FindByKey(*address) : std::nullopt;
}

static std::optional<ZR_Core::AccountPasswordDesc> ActivePasswordHash(std::optional<Account> account) {
    return account && !account->Info.IsCleared ? std::optional(std::move(account->Password)) : std::nullopt;
}
std::optional<ZR_Core::AccountPasswordDesc> Accounts::GetPasswordHash(int32_t id) const {
    return ActivePasswordHash(Find(id));
}
std::optional<ZR_Core::AccountPasswordDesc>
Accounts::FindPasswordHash(const ZR_MultiplayerCore::CmdAuthorizeDesc& request) const {
    using enum ZR_MultiplayerCore::AuthorizeType;
    if (request.AuthorizeType == PlayerID) return GetPasswordHash(request.ID);
    return request.AuthorizeType == PlayerEmail ? ActivePasswordHash(FindByMail(request.Mail)) : std::nullopt;
}

Accounts::Login Accounts::LogIn(const ZR_MultiplayerCore::CmdAuthorizeDesc& request, const HashedPasswords& hashed) {
    switch (request.AuthorizeType) {
        using enum ZR_MultiplayerCore::AuthorizeType;
    case PlayerID: return CheckPassword(Find(request.ID), NoSuchPlayerID, request, hashed);
    case PlayerEmail: return CheckPassword(FindByMail(request.Mail), EmailNotRegistered, request, hashed);
    case Token: return CheckToken(request.ID, request.Token);
    case Zelmora: return Fail(NoSuchZlID); // clients don't offer this service
    default: return Fail(InternalServerError);
    }
}

Accounts::Login Accounts::CheckPassword(std::optional<Account> account, TextMessage unknown,
                                        const ZR_MultiplayerCore::CmdAuthorizeDesc& request,
                                        const HashedPasswords& hashed) {
    if (!account) return Fail(unknown);
    if (account->Info.IsCleared) return Fail(AccountDeleted); // its password was deleted too
    if (!MatchesPassword(request.Password, *account, hashed)) return Fail(WrongPassword);
    const int64_t device = DeviceOf(account->Info.ID, request.Token).value_or(0);
    return CompleteLogin(*std::move(account), device);
}

/// Also checks a clock that stops while the machine sleeps and ignores changes of the date. So players stay logged in
/// after either.
bool Accounts::HasExpired(const LoginToken& token) const {
    const auto session = m_sessions.find(token.ID);
    return token.Expires <= Now() &&
           (session == m_sessions.end() || session->second <= base::Clock::Device().Elapsed());
}

Accounts::Login Accounts::CheckToken(int32_t id, std::string_view token) {
    const std::optional<LoginToken> loginToken = m_tokens.FindByKey(HashSecret(token));
    if (!loginToken || loginToken->AccountID != id) return Fail(TokenIsNotValid);
    return HasExpired(*loginToken) ? Fail(TokenIsExpired) : Renew(id, token);
}

Accounts::Login Accounts::LogInToAccount(int32_t id, int64_t device) {
    std::optional<Account> account = Find(id);
    return account ? CompleteLogin(*std::move(account), device) : Fail(NoSuchPlayerID);
}
Accounts::Login Accounts::Renew(int32_t id, std::string_view token) {
    return LogInToAccount(id, DeviceOf(id, token).value_or(0));
}

std::optional<int64_t> Accounts::DeviceOf(int32_t account, std::string_view token) const {
    const std::optional<LoginToken> loginToken = m_tokens.FindByKey(HashSecret(token));
    return loginToken && loginToken->AccountID == account ? std::optional(GameServers::DeviceOf(*loginToken))
                                                          : std::nullopt;
}

void Accounts::LogOut(int32_t account, int64_t exceptDevice) {
    const auto isFromOtherDevice = [&](const LoginToken& token) {
        return token.AccountID == account && GameServers::DeviceOf(token) != exceptDevice;
    };
    for (const int64_t id : m_tokens.RemoveIf(isFromOtherDevice)) m_sessions.erase(id);
    RemoveLinks(account, exceptDevice);
    DeleteLetters(account, LetterKind::NewPassword);
    EventLoggedOut.SafeInvoke(account, exceptDevice);
}

base::Ref<ZR_MultiplayerCore::MessageRateLimit> Accounts::GetRateLimit(int32_t account) {
    auto& rateLimit = m_rateLimits[account];
    if (!rateLimit) rateLimit = base::Make<ZR_MultiplayerCore::MessageRateLimit>();
    return rateLimit;
}

/// Expired tokens are kept for a while, so that the player gets the right error message. If there are too many tokens,
/// the oldest are deleted: RemoveIf starts with the newest.
void Accounts::DeleteOldTokens(int32_t account) {
    constexpr auto RetentionTime = std::chrono::days(30);
    size_t count = 0;
    const auto isOld = [&](const LoginToken& token) {
        return token.AccountID == account && (++count >= base::Limits::Logins || token.Expires + RetentionTime < Now());
    };
    for (const int64_t id : m_tokens.RemoveIf(isOld)) m_sessions.erase(id);
}

Accounts::Login Accounts::CompleteLogin(Account account, int64_t device) {
    if (account.Info.IsCleared) return Fail(AccountDeleted);
    if (account.Info.LoginBanned > Now()) return Fail(YouAccountBanned);
    // New players have no old tokens; skipping the search keeps the servers fast if many register at once.
    const bool isNewcomer = account.Info.LastLogin == base::DateTime();
    if (!isNewcomer) DeleteOldTokens(account.Info.ID);
    account.Info.LastLogin = Now();
    // The date is in the future if the clock was wrong when the account was created.
    account.Info.CreateDate = std::min(account.Info.CreateDate, Time->UtcNow());
    Put(account);
    account.Info.Token = base::NewSecret();
    account.Info.Expires = Now() + m_settings.TokenLife;
    const int64_t id = m_tokens.NewId();
    m_tokens.Put(id, {id, account.Info.ID, account.Info.Expires, device ? device : id}, HashSecret(account.Info.Token));
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    std::erase_if(m_sessions, [=](const auto& session) { return session.second <= now; });
    m_sessions[id] = now + m_settings.TokenLife;
    return {None, std::move(account.Info), std::move(account.Player)};
}

void Accounts::RecordLogout(int32_t id) {
    Change(id, [](Account& account) {
        if (!account.Info.IsCleared) account.Info.LastLogin = Now();
    });
}

std::optional<int32_t> Accounts::FindByToken(std::string_view token) const {
    const std::optional<LoginToken> loginToken = m_tokens.FindByKey(HashSecret(token));
    if (!loginToken || HasExpired(*loginToken)) return {};
    const std::optional<Account> account = Find(loginToken->AccountID);
    return account && account->Info.LoginBanned <= Now() ? std::optional(loginToken->AccountID) : std::nullopt;
}

// ---- Accounts at external services

static std::string KeyOf(AuthorizeType network, const std::string& id) { return base::EnumText(network) + " " + id; }

std::optional<Link> Accounts::FindLink(AuthorizeType type, const std::string& id) const {
    return m_links.FindByKey(KeyOf(type, id));
}
std::optional<int32_t> Accounts::FindByNetwork(AuthorizeType type, const std::string& id) const {
    const std::optional<Link> link = FindLink(type, id);
    return link ? std::optional(link->AccountID) : std::nullopt;
}

TextMessage Accounts::ErrorOf(const Identity& identity) const {
    if (!identity.Network) return InternalServerError;
    return m_settings.ClosedNetworks.contains(identity.Network->Type) ? identity.Network->Closed : identity.Error;
}

Accounts::Login Accounts::LogIn(const Identity& identity) {
    if (const TextMessage error = ErrorOf(identity); error != None) return Fail(error);
    const std::optional<Link> link = FindLink(identity.Network->Type, identity.Id);
    return link ? LogInToAccount(link->AccountID, GameServers::DeviceOf(*link)) : Fail(identity.Network->NotLinked);
}

TextMessage Accounts::LinkNetwork(int32_t id, const Identity& identity, int64_t device) {
    if (const TextMessage error = ErrorOf(identity); error != None) return error;
    std::optional<Account> account = Find(id);
    if (!account) return NoSuchPlayerID;
    const AuthorizeType network = identity.Network->Type;
    if (const auto owner = FindByNetwork(network, identity.Id))
        return *owner == id ? None : identity.Network->LinkedElsewhere;
    for (const Link& link : m_links.All())
        if (link.AccountID == id && link.Network == network) return identity.Network->HasAnother;
    AddLink(*account, identity, device);
    Put(*account);
    return None;
}

void Accounts::AddLink(Account& account, const Identity& identity, int64_t device) {
    if (identity.Network->Id) account.Info.*identity.Network->Id = identity.Id;
    const int64_t id = m_links.NewId();
    m_links.Put(id, {id, account.Info.ID, identity.Network->Type, device}, KeyOf(identity.Network->Type, identity.Id));
}

/// Removes the account's links, except those that `exceptDevice` created. Links whose device is unknown are kept too,
/// since it may have been this device. If `exceptDevice` is 0, removes all links.
void Accounts::RemoveLinks(int32_t account, int64_t exceptDevice) {
    for (const Link& link : m_links.All()) {
        const bool isKept = exceptDevice != 0 && (link.Device == 0 || link.Device == exceptDevice);
        if (link.AccountID != account || isKept) continue;
        m_links.Remove(link.ID);
        if (const auto id = FindNetwork(link.Network)->Id)
            Change(account, [=](Account& owner) { (owner.Info.*id).clear(); });
    }
}

// ---- Changes

TextMessage Accounts::SetMail(Account& account, const std::string& mail) const {
    const std::optional<std::string> formatted = ZRStringUtils::MayGetFormattedEmail(mail);
    if (!formatted) return WrongEmailFormat;
    if (m_accounts.FindByKey(*formatted)) return EmailAlreadyRegistered;
    account.Info.Mail = *formatted;
    return None;
}

TextMessage Accounts::ChangeName(int32_t id, const std::string& name) {
    if (!ZRStringUtils::IsGoodAccountName(name, Rules())) return WrongPlayerName;
    return Change(id, [&](Account& account) { account.Player.Name = name; }) ? None : NoSuchPlayerID;
}

TextMessage Accounts::ChangePassword(int32_t id, std::string_view old, std::string_view next,
                                     std::string_view confirmation, const HashedPasswords& hashed, int64_t device) {
    std::optional<Account> account = Find(id);
    if (!account) return NoSuchPlayerID;
    if (!MatchesPassword(old, *account, hashed)) return WrongOldPassword;
    if (!ZRStringUtils::IsGoodPassword(next)) return WrongPasswordFormat;
    if (next != confirmation) return PasswordConfirmFailed;
    SetPassword(*account, next, hashed);
    Put(*account);
    LogOut(id, device);
    return None;
}

TextMessage Accounts::ChangeMail(int32_t id, const std::string& mail, std::string_view password,
                                 const HashedPasswords& hashed) {
    std::optional<Account> account = Find(id);
    if (!account) return NoSuchPlayerID;
    if (!MatchesPassword(password, *account, hashed)) return WrongPassword;
    if (const TextMessage error = SetMail(*account, mail); error != None) return error;
    if (!RequestConfirmation(*account)) return CannotSendEmail;
    Put(*account);
    return None;
}

TextMessage Accounts::LinkMail(int32_t id, const std::string& mail, std::string_view newPassword,
                               const HashedPasswords& hashed, int64_t device) {
    std::optional<Account> account = Find(id);
    if (!account) return NoSuchPlayerID;
    if (!account->Info.Mail.empty()) return EmailAlreadyRegistered; // ChangeMail replaces it if the password is right
    if (!ZRStringUtils::IsGoodPassword(newPassword)) return WrongPasswordFormat;
    if (const TextMessage error = SetMail(*account, mail); error != None) return error;
    if (!RequestConfirmation(*account)) return CannotSendEmail;
    SetPassword(*account, newPassword, hashed);
    Put(*account);
    LogOut(id, device);
    if (account->Info.Activated) EventMailConfirmed.SafeInvoke(id);
    return None;
}

void Accounts::Delete(int32_t id) {
    Change(id, [](Account& account) {
        account = Account{.Info = {.ID = account.Info.ID, .IsCleared = true}, .Player = {.AccountID = account.Info.ID}};
    });
    m_tokens.RemoveIf([=](const LoginToken& token) { return token.AccountID == id; });
    RemoveLinks(id, /*exceptDevice*/ 0);
    for (const LetterKind kind : base::EnumValues<LetterKind>()) DeleteLetters(id, kind);
    if (Letters) Letters->DeleteLetters(id);
    EventDeleted.SafeInvoke(id);
    Store->PurgeLogOnSave();
}

// ---- Letters

/// Sends nothing if the player still has a valid letter of this kind with more than half of its lifetime left.
bool Accounts::SendLetter(LetterKind kind, const Account& account) {
    m_letters.RemoveIf([](const EmailSecret& letter) { return letter.Expires <= Now(); });
    const std::optional<EmailSecret> last = m_letters.FindByKey(HashSecret(Letters->ReadSecret(kind, account.Info.ID)));
    if (last && last->Mail == account.Info.Mail && last->Expires > Now() + LetterLife / 2) return true;
    const std::string secret = base::NewSecret();
    if (!Letters->Send(kind, account.Info.ID, account.Player.Language, secret)) return false;
    const int64_t id = m_letters.NewId();
    m_letters.Put(id, {id, kind, account.Info.ID, account.Info.Mail, Now() + LetterLife}, HashSecret(secret));
    return true;
}

void Accounts::DeleteLetters(int32_t account, LetterKind kind) {
    for (const EmailSecret& letter : m_letters.All())
        if (letter.AccountID == account && letter.Kind == kind) m_letters.Remove(letter.ID);
}

bool Accounts::RequestConfirmation(Account& account) {
    account.Info.Activated = !Letters;
    return !Letters || SendLetter(LetterKind::ConfirmAddress, account);
}

void Accounts::ResendMail(int32_t id) {
    const std::optional<Account> account = Find(id);
    if (Letters && account && !account->Info.Mail.empty()) SendLetter(LetterKind::ConfirmAddress, *account);
}

TextMessage Accounts::ForgotPassword(const std::string& mail) {
    const auto address = ZRStringUtils::MayGetFormattedEmail(mail);
    if (!address) return WrongEmailFormat;
    const std::optional<Account> account = m_accounts.FindByKey(*address);
    if (!account) return EmailNotRegistered;
    return Letters && SendLetter(LetterKind::NewPassword, *account) ? None : CannotSendEmail;
}

std::optional<Account> Accounts::FindRecipient(LetterKind kind, std::string_view secret) const {
    const std::optional<EmailSecret> letter = m_letters.FindByKey(HashSecret(secret));
    if (!letter || letter->Kind != kind || letter->Expires <= Now()) return std::nullopt;
    std::optional<Account> account = Find(letter->AccountID);
    return account && account->Info.Mail == letter->Mail ? account : std::nullopt; // the address may have changed since
}

void Accounts::ConfirmAddress(std::string_view secret) {
    std::optional<Account> account = FindRecipient(LetterKind::ConfirmAddress, secret);
    if (!account) return;
    account->Info.Activated = true;
    Put(*account);
    EventMailConfirmed.SafeInvoke(account->Info.ID);
}

TextMessage Accounts::ReplacePassword(std::string_view secret, std::string_view next, std::string_view confirmation,
                                      const HashedPasswords& hashed) {
    std::optional<Account> account = FindRecipient(LetterKind::NewPassword, secret);
    if (!account) return NoSuchPlayerID;
    if (!ZRStringUtils::IsGoodPassword(next)) return WrongPasswordFormat;
    if (next != confirmation) return PasswordConfirmFailed;
    SetPassword(*account, next, hashed);
    account->Info.Activated = true; // the player has read a letter at this address
    Put(*account);
    EventMailConfirmed.SafeInvoke(account->Info.ID);
    LogOut(account->Info.ID, /*exceptDevice*/ 0);
    return None;
}

}
