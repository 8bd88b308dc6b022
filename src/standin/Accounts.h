#pragma once

#include "protocol/login/Authorization.h"

namespace StandIn {

struct Account {
    ZR_Core::AccountDesc Info; ///< with the token for later logins
    ZR_Core::PlayerDesc Player;
    std::string Password;
};

/// The players whom the servers know.
class Accounts : public base::Object {
public:
    explicit Accounts(std::vector<Account> accounts = {}) : m_accounts(std::move(accounts)) {}

    struct Login {
        TextMessage Error{};
        const Account* Player = nullptr; ///< there unless there is an error
    };
    Login Check(const ZR_MultiplayerCore::CmdAuthorizeDesc& login) const;

    // Null unless somebody has it.
    const Account* FindByToken(std::string_view token) const;

private:
    template <class F> const Account* Find(F matches) const {
        const auto found = std::ranges::find_if(m_accounts, matches);
        return found == m_accounts.end() ? nullptr : &*found;
    }
    const std::vector<Account> m_accounts;
};

}
