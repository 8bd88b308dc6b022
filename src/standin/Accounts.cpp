#include "standin/Accounts.h"

namespace StandIn {

const Account* Accounts::FindByToken(std::string_view token) const {
    if (token.empty()) return nullptr; // an account may have none
    return Find([&](const Account& account) { return account.Info.Token == token; });
}

static Accounts::Login CheckPassword(const Account* account, TextMessage unknown, const std::string& password) {
    if (!account) return {unknown};
    return account->Password == password ? Accounts::Login{.Player = account}
                                         : Accounts::Login{TextMessage::WrongPassword};
}

Accounts::Login Accounts::Check(const ZR_MultiplayerCore::CmdAuthorizeDesc& login) const {
    const auto hasId = [&](const Account& account) { return account.Info.ID == login.ID; };
    const auto hasMail = [&](const Account& account) { return account.Info.Mail == login.Mail; };
    switch (login.AuthorizeType) {
        using enum ZR_MultiplayerCore::AuthorizeType;
    case PlayerID: return CheckPassword(Find(hasId), TextMessage::NoSuchPlayerID, login.Password);
    case PlayerEmail: return CheckPassword(Find(hasMail), TextMessage::EmailNotRegistered, login.Password);
    case Token:
        if (const Account* account = FindByToken(login.Token); account && hasId(*account)) return {.Player = account};
        return {TextMessage::TokenIsNotValid};
    default: return {TextMessage::InternalServerError}; // other services can't be asked here
    }
}

}
