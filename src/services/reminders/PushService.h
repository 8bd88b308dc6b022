#pragma once

#include "async/TaskCompletionSource.h"
#include "base/Cancellation.h"
#include "base/DateTime.h"
#include "base/Json.h"
#include "core/events/Event.h"

#include <map>

/// Receives push messages while the game runs: every 30 seconds it polls the external service "push", which identifies
/// this device by a token and returns messages for its topics. Main thread only.
///
/// Messages are shown as desktop notices if the game is in the background.
class PushService : public base::Object {
public:
    /// Raised soon after the start, and whenever the token changes.
    ActionNative<const std::string&> EventTokenReceived;

    void Start();
    void Stop();

    /// Completes when the service has confirmed the change.
    Duskel::Async::Task<> SetTopicAsync(const std::string& topic, bool isWanted);
    /// Always true: desktops show notices of all programs unless the user disables them.
    Duskel::Async::Task<bool> RequestPermissionAsync() const { return true; }

private:
    struct Topic {
        bool IsWanted = false, IsSent = false;
        Duskel::Async::TaskCompletionSource<> Completion;
    };
    Duskel::Async::FireAndForget Run(base::CancellationToken token);
    Duskel::Async::Task<> RegisterDeviceAsync(base::CancellationToken token);
    Duskel::Async::Task<> SendTopicsAsync(base::CancellationToken token);
    Duskel::Async::Task<> FetchMessagesAsync(base::CancellationToken token);
    Duskel::Async::Task<base::Json> RequestAsync(std::string method, std::string path, base::CancellationToken token);

    base::CancellationSource m_cancellation;
    std::string m_token;
    bool m_isRegistered = false; ///< in this run
    std::map<std::string, Topic> m_topics;
    int64_t m_lastMessageTime = 0;
    base::TimeSpan m_nextRetryTime, m_nextPollTime;
};
