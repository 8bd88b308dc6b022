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

    /// The present token pays for the next.
    Task<RefreshTokenResponse> RefreshToken(base::CancellationToken token);
};

/// Renews the token that proves the player's account, as long as he plays.
class ExpiredTokensUpdater final : public base::Object {
public:
    static constexpr base::TimeSpan TimeReserve = std::chrono::seconds(60); ///< before it runs out
    static constexpr base::TimeSpan LeastPause = std::chrono::seconds(10);  ///< whatever the servers say

    Duskel::Async::FireAndForget UpdateExpiredTokensAsync();
    void Reset();

private:
    const base::Ref<AccountController> m_accountController = base::Make<AccountController>();
    base::CancellationSource m_run;
};

}

namespace ZR_Client {

/// What the master server does for developers.
class MasterServerController final : public WebRequestControllerBase {
public:
    std::string Url() const override { return ApiGateway::Url("master"); }
    bool LogResponses() const override { return false; }
    Duskel::Async::Task<> ChangeChallengesFinishTime(int64_t ticks, base::CancellationToken token);
};

}
