#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "base/Json.h"
#include "services/analytics/IAnalytics.h"

#include <deque>

/// Sends events about the player to analytics services, one at a time and in order for each service. Events wait until
/// the player has accepted the privacy policy and the service can be reached, even across restarts of the game. Main
/// thread only.
///
///     { "id": "5d1f...-12", "name": "levelup_5", "time": "2026-05-01T12:00:00Z", "parameters": { "level": 5 } }
///
/// If the response is lost, the event is sent again with the same ID. Events that a service rejects are dropped.
class EventOutbox final : public BX::Core::Singleton<EventOutbox> {
public:
    static constexpr size_t MaxEvents = 200; ///< waiting events; further ones are dropped

    /// Creates an event for Add. Removes secrets from text parameters.
    static base::Json Describe(const std::string& name, const EventParams& params);
    /// `service` is a name in the settings of external services. `event` needs no ID and no time.
    void Add(const std::string& service, base::Json event);
    size_t WaitingCount() const noexcept { return m_events.size(); }

private:
    struct Event {
        std::string Service;
        base::Json Content;
    };
    void Init() override;
    void DeInit() override { m_cancellation.Cancel(); }
    void SaveEvents() const;
    void StartSending();
    Duskel::Async::FireAndForget Run(base::CancellationToken token);
    Duskel::Async::Task<> SendAllAsync(base::CancellationToken token);
    Duskel::Async::Task<bool> SendAsync(Event event, base::CancellationToken token);

    std::deque<Event> m_events;
    bool m_isSending = false;
    base::CancellationSource m_cancellation;
};
