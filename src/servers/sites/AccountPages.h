#pragma once

#include "base/HttpMessage.h"
#include "servers/accounts/Accounts.h"

namespace GameServers {

/// The pages behind the links in e-mails, where players confirm their address or choose a new password.
class AccountPages {
public:
    static constexpr char Path[] = "/account/";

    explicit AccountPages(base::Ref<Accounts> accounts) : m_accounts(std::move(accounts)) {}

    /// Answers a request to a Gateway.
    Duskel::Async::Task<base::HttpResponse> operator()(const base::HttpRequest& request) const;
    /// Answers the request immediately. Must be called on the thread of the accounts' Store. If the request sets a new
    /// password and `hashed` doesn't contain its hash, the function calculates the hash itself.
    base::HttpResponse Answer(const base::HttpRequest& request, const HashedPasswords& hashed = {}) const;

private:
    PlainPasswords ReadNewPassword(const base::HttpRequest& request) const;
    std::string MakePage(const base::HttpRequest& request, const HashedPasswords& hashed) const;

    base::Ref<Accounts> m_accounts;
};

}
