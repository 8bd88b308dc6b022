#include "client/connection/AccountController.h"

#include "app/profile/Profile.h"
#include "app/web/ConnectionException.h"
#include "async/TaskFunctions.h"
#include "base/Describe.h"
#include "base/Format.h"
#include "game/data/util/ITimeController.h"

namespace ZR_Client::Accounts {

using Duskel::Async::Delay;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;

DESCRIBE(RefreshTokenResponse, AccountId, Secret(Token), Expires)

Task<RefreshTokenResponse> AccountController::RefreshToken(base::CancellationToken token) {
    co_return GetFromRequest<RefreshTokenResponse>(co_await Request("/tokens", PostMethod, {}, std::move(token)));
}

void ExpiredTokensUpdater::Reset() { std::exchange(m_cancellation, {}).Cancel(); }

FireAndForget ExpiredTokensUpdater::UpdateExpiredTokensAsync() {
    Reset();
    const base::CancellationToken token = m_cancellation.Token();
    const auto account = []() -> auto& { return Profile::Instance().AuthenticationSettings; };
    try {
        for (;;) {
            const base::DateTime now = BX::Core::SingletonManual<ITimeController>::Instance()->UtcNow();
            const base::TimeSpan timeToRenewal = account().TokenExpires - now - TimeReserve;
            if (timeToRenewal > base::TimeSpan()) {
                co_await Delay(timeToRenewal, token);
                continue;
            }
            const RefreshTokenResponse next = co_await m_accountController->RefreshToken(token);
            account().PlayerToken = next.Token;
            account().TokenExpires = next.Expires;
            co_await Delay(MinInterval, token);
        }
    } catch (const base::OperationCanceledException&) {
    } catch (const ConnectionException&) { // already reported
    } catch (const ResponseCodeException& error) {
        if (error.ResponseCode() != 422) throw; // 422: the service refuses to renew the token
        WebRequestControllerBase::HandleWebRequestFailure(error.Response);
    }
}

}

namespace ZR_Client {

Duskel::Async::Task<> MasterServerController::ChangeChallengesFinishTime(int64_t ticks, base::CancellationToken token) {
    co_await Request(base::Format("/master-server/change-challenges-finish-time/{0}", ticks), PostMethod, {},
                     std::move(token));
}

}
