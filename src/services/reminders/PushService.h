#pragma once

#include "async/TaskCompletionSource.h"
#include "base/Cancellation.h"
#include "base/DateTime.h"
#include "base/Json.h"
#include "core/events/Event.h"

#include <map>

/// Brings messages from outside while the game runs: every half minute it asks the service "push" of OutsideServices,
/// which knows this device by a token and sends what belongs to the topics that it wants. Main thread only.
///
/// A message shows as a notice of the desktop when the player looks at something else.
class PushService : public base::Object {
public:
    /// Soon after the start, and whenever it is another one.
    ActionNative<const std::string&> EventTokenReceived;

    void Start();
    void Stop();

    /// Ends when the service has taken note of it.
    Duskel::Async::Task<> SetTopicAsync(const std::string& topic, bool isWanted);
    /// Desktops show the notices of all programs until their owner tells them otherwise, so nobody is asked.
    Duskel::Async::Task<bool> RequestPermissionAsync() const { return true; }

private:
    struct Topic {
        bool IsWanted = false, IsTold = false;
        Duskel::Async::TaskCompletionSource<> Told;
    };
    Duskel::Async::FireAndForget Run(base::CancellationToken end);
    Duskel::Async::Task<> JoinAsync(base::CancellationToken end);
    Duskel::Async::Task<> TellTopicsAsync(base::CancellationToken end);
    Duskel::Async::Task<> TakeMessagesAsync(base::CancellationToken end);
    Duskel::Async::Task<base::Json> AskAsync(std::string method, std::string path, base::CancellationToken end);

    base::CancellationSource m_life;
    std::string m_token;
    bool m_isKnown = false; ///< there, in this run
    std::map<std::string, Topic> m_topics;
    int64_t m_last = 0; ///< the time of the newest message
    base::TimeSpan m_nextTry, m_nextLook;
};
