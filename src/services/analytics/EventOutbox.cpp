/*
 * Keeps a queue of events in memory, with a copy in LocalPrefs, and sends them over HTTP in the
 * background. Add and Init fill the queue and start Run, which goes through it again and again,
 * with a pause between passes, until it is empty. An event leaves the queue only when SendAsync
 * reports it as settled, and each change is saved at once, so a restart continues where the last
 * run ended.
 */
#include "services/analytics/EventOutbox.h"

#include "app/profile/Secrets.h"
#include "async/TaskFunctions.h"
#include "base/Clock.h"
#include "base/Guid.h"
#include "core/storage/ILocalPrefs.h"
#include "logging/AotLog.h"
#include "services/support/ExternalServices.h"

using Aldermoor::Logging::AotLog;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;

/// The time between attempts to send events.
static constexpr base::TimeSpan Pause = std::chrono::seconds(1);
/// The key in LocalPrefs() under which unsent events are stored.
static constexpr const char* StorageKey = "EventOutbox";

// Text passes through WithoutSecrets before it can reach the storage or the network; numbers are
// taken as they are.
base::Json EventOutbox::Describe(const std::string& name, const EventParams& params) {
    base::Json parameters = base::Json::Object();
    for (const EventParam& param : params) {
        const auto* const text = std::get_if<std::string>(&param.Value);
        parameters.Set(param.Name, text ? base::Json(WithoutSecrets(*text))
                                        : std::visit([](const auto& value) { return base::Json(value); }, param.Value));
    }
    return base::Json::Object{{"name", name}, {"parameters", std::move(parameters)}};
}

void EventOutbox::Add(const std::string& service, base::Json event) {
    // Unique for each run, so the counter can begin at 1 every time without repeating the ID of an
    // event stored earlier.
    static const std::string runId = base::Guid::NewGuid().ToString() + "-";
    static int64_t count = 0;
    if (m_events.size() == MaxEvents)
        return AotLog::Warning("Dropped the event {Name}: too many are waiting.", event["name"]);
    // Set here and stored with the event, so that every attempt to send it carries the same ID and
    // the time when it happened, not when it was sent.
    event.Set("id", runId + base::ToText(++count));
    event.Set("time", base::Clock::Device().UtcNow().ToString(base::DateTime::Iso8601));
    m_events.push_back({service, std::move(event)});
    SaveEvents();
    StartSending();
}

// ---- Storage. Each event is stored under the name of its service: { "attribution": { ... } }

void EventOutbox::Init() {
    const std::string stored = BX::Core::Engine::LocalPrefs().GetString(StorageKey);
    if (stored.empty()) return;
    const base::Json events = base::Json::Parse(stored);
    for (const base::Json& event : events.Items())
        for (const auto& [service, content] : event.Members()) m_events.push_back({service, content});
    StartSending();
}

// Rewrites the whole queue. An empty queue is stored as an empty string, which Init takes as
// nothing to load.
void EventOutbox::SaveEvents() const {
    base::Json::Array events;
    for (const auto& [service, content] : m_events) events.push_back(base::Json::Object{{service, content}});
    BX::Core::Engine::LocalPrefs().SetString(StorageKey,
                                             events.empty() ? "" : base::Json(std::move(events)).ToString());
}

// ---- Sending

void EventOutbox::StartSending() {
    if (!std::exchange(m_isSending, true)) Run(m_cancellation.Token());
}

// At most one Run is active, guarded by m_isSending. Nothing is awaited between the last check for
// an empty queue and the reset of the flag, so an event added on the main thread is either seen by
// the loop or starts a new Run.
FireAndForget EventOutbox::Run(base::CancellationToken token) {
    try {
        for (co_await SendAllAsync(token); !m_events.empty(); co_await SendAllAsync(token))
            co_await Duskel::Async::Delay(Pause, token);
        m_isSending = false;
    } catch (const base::OperationCanceledException&) {
    }
}

/// A service that doesn't respond holds up only its own events.
Task<> EventOutbox::SendAllAsync(base::CancellationToken token) {
    // Once an event has failed, later ones for the same service are skipped in this pass, which
    // keeps their order. With A1, B1, A2 and A unreachable, only B1 is sent.
    std::set<std::string> unreachable;
    for (size_t i = 0; i < m_events.size();) {
        // A copy, because Add can append to the queue during the wait. Appending doesn't move the
        // index, so i still refers to this event afterwards.
        const Event event = m_events[i];
        if (unreachable.contains(event.Service)) {
            ++i;
        } else if (co_await SendAsync(event, token)) {
            m_events.erase(m_events.begin() + ptrdiff_t(i));
            SaveEvents();
        } else {
            unreachable.insert(event.Service);
        }
    }
}

/// Returns false if the event must be sent again later.
Task<bool> EventOutbox::SendAsync(Event event, base::CancellationToken token) {
    if (!ExternalServices::CanRequest(event.Service)) co_return false;
    base::HttpRequest request{.Method = "POST", .Url = "events"};
    request.Headers.Set("Content-Type", "application/json");
    if (const std::string key = ExternalServices::Find(event.Service).Key; !key.empty())
        request.Headers.Set("Authorization", "Bearer " + key);
    request.Body = base::ToBytes(base::AsBytes(event.Content.ToString()));
    const auto answer = co_await ExternalServices::RequestAsync(event.Service, std::move(request), token);
    if (answer.Code >= 400 && answer.Code < 500)
        AotLog::Warning("{Service} has rejected {Name}: {Error}", event.Service, event.Content["name"], answer.Error);
    // Settled means any answer below 500: 200 and 404 both remove the event, while 503 or a code
    // of 0 keeps it for the next pass.
    co_return answer.Code > 0 && answer.Code < 500;
}
