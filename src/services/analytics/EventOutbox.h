#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "base/Json.h"
#include "services/analytics/IAnalytics.h"

#include <deque>

/// What players do, on its way to the services that count it: one event after the other, each service's in their order.
/// They wait until the player has accepted that data leaves his machine and somebody can take them, also over the next
/// starts of the game. Main thread only.
///
///     { "id": "5d1f...-12", "name": "levelup_5", "time": "2026-05-01T12:00:00Z", "parameters": { "level": 5 } }
///
/// One whose answer is lost goes out again, with the same id. One that is refused is dropped.
class EventOutbox final : public BX::Core::Singleton<EventOutbox> {
public:
    static constexpr size_t Most = 200; ///< that wait. Later ones are dropped.

    /// Nobody hears secrets that stand in a text.
    static base::Json Describe(const std::string& name, const EventParams& params);
    /// `service` is a name that OutsideServices knows; `event` has all but id and time.
    void Add(const std::string& service, base::Json event);
    size_t Waiting() const noexcept { return m_events.size(); }

private:
    struct Event {
        std::string Service;
        base::Json Content;
    };
    void Init() override;
    void DeInit() override { m_life.Cancel(); }
    void Keep() const;
    void Begin();
    Duskel::Async::FireAndForget Run(base::CancellationToken end);
    Duskel::Async::Task<> SendAllAsync(base::CancellationToken end);
    Duskel::Async::Task<bool> SendAsync(Event event, base::CancellationToken end);

    std::deque<Event> m_events;
    bool m_isSending = false;
    base::CancellationSource m_life;
};
