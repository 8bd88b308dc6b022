#pragma once

#include "client/connection/ApiGateway.h"
#include "client/connection/WebRequestControllerBase.h"

namespace ZR_Client::Accounts {

struct RefreshTokenResponse {
    int32_t AccountId = 0;
    std::string Token;
    base::DateTime Expires;
    RECORD(RefreshTokenResponse)
};

/// The player's account.
class AccountController final : public WebRequestControllerBase {
public:
    std::string Url() const override { return ApiGateway::Url("master/accounts"); }
    bool LogResponses() const override { return false; }

    /// The account's current token authorises the request for the next one.
    Task<RefreshTokenResponse> RefreshToken(base::CancellationToken token);
};

/// Renews the token of the player's account for as long as they play.
class ExpiredTokensUpdater final : public base::Object {
public:
    /// The token is renewed this long before it expires.
    static constexpr base::TimeSpan TimeReserve = std::chrono::seconds(60);
    /// The minimum time between two renewals, even if the servers return tokens that expire sooner.
    static constexpr base::TimeSpan MinInterval = std::chrono::seconds(10);

    Duskel::Async::FireAndForget UpdateExpiredTokensAsync();
    /// Stops renewing.
    void Reset();

private:
    const base::Ref<AccountController> m_accountController = base::Make<AccountController>();
    base::CancellationSource m_cancellation;
};

}

namespace ZR_Client {

/// Functions of the master server for developers.
class MasterServerController final : public WebRequestControllerBase {
public:
    std::string Url() const override { return ApiGateway::Url("master"); }
    bool LogResponses() const override { return false; }
    Duskel::Async::Task<> ChangeChallengesFinishTime(int64_t ticks, base::CancellationToken token);
};

}
