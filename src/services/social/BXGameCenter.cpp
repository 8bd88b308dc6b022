/*
 * Lets several callers share one authentication of the local user. Their handlers wait in
 * m_pendingLogins until the system's answer or the timeout ends the attempt, whichever is first,
 * and are then all called with the same result.
 */
#include "services/social/BXGameCenter.h"

#include "async/TaskFunctions.h"
#include "logging/AotLog.h"

void BXGameCenter::LoginAndGenerateSignature() {
    throw base::NotImplementedException("Platform doesn't support GameCenter");
}

SocialNetwork::Player BXGameCenter::CurrentPlayer() const {
    if (!CurPlayerInfo) return {};
    return {.ID = CurPlayerInfo->ID, .GameCenter = *CurPlayerInfo};
}

void BXGameCenter::InvokeWithAuthentification(Handler<> onSuccess, Handler<> onFailure) {
    const auto user = BX::Core::SingletonManual<ILocalUser>::Instance();
    if (user && user->IsAuthenticated()) return onSuccess.SafeInvoke();
    m_pendingLogins.push_back({std::move(onSuccess), std::move(onFailure)});
    // An earlier entry means that an attempt is in progress, whose end will also serve this
    // caller.
    if (m_pendingLogins.size() > 1) return;
    const int32_t attempt = ++m_attempt;
    // Goes through FinishAuthentication to empty the list. Otherwise, later calls would wait for
    // an attempt that never started.
    if (!user) return FinishAuthentication(attempt, /*isSuccess*/ false);
    BeginTimeout(attempt);
    user->Authenticate([self = base::Ref(this), user, attempt](bool isSuccess) {
        Aldermoor::Logging::AotLog::Information("Finished GameCenter auth with callback succesfully: {0}", isSuccess);
        self->FinishAuthentication(attempt, isSuccess && user->IsAuthenticated());
    });
}

Duskel::Async::FireAndForget BXGameCenter::BeginTimeout(int32_t attempt) {
    co_await Duskel::Async::Delay(AuthenticationTimeout);
    FinishAuthentication(attempt, /*isSuccess*/ false);
}

void BXGameCenter::FinishAuthentication(int32_t attempt, bool isSuccess) {
    // If attempt 1 timed out and attempt 2 is running, a late answer to 1 is dropped here. Without
    // a newer attempt, it finds an empty list and does nothing.
    if (attempt != m_attempt) return;
    // The list is emptied first, so a handler that asks for authentication again starts a new
    // attempt and doesn't change the list in this loop.
    for (const PendingLogin& login : std::exchange(m_pendingLogins, {}))
        (isSuccess ? login.OnSuccess : login.OnFailure).SafeInvoke();
}
