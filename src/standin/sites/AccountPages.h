#pragma once

#include "base/HttpMessage.h"
#include "standin/accounts/Accounts.h"

namespace StandIn {

/// The pages to which letters to players lead: there he confirms his address, or chooses a new password.
class AccountPages {
public:
    static constexpr char Path[] = "/account/";

    explicit AccountPages(base::Ref<Accounts> accounts) : m_accounts(std::move(accounts)) {}

    /// Answers a request that comes to a Gateway.
    Duskel::Async::Task<base::HttpResponse> operator()(const base::HttpRequest& request) const;
    /// The same at once, on the thread of the store.
    base::HttpResponse Answer(const base::HttpRequest& request, const HashedPasswords& hashed = {}) const;

private:
    WrittenPasswords PasswordIn(const base::HttpRequest& request) const;
    std::string Show(const base::HttpRequest& request, const HashedPasswords& hashed) const;

    base::Ref<Accounts> m_accounts;
};

}
