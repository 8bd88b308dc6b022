#include "services/analytics/EventOutbox.h"

#include "async/TaskFunctions.h"
#include "base/Clock.h"
#include "base/Guid.h"
#include "logging/AotLog.h"
#include "services/support/OutsideServices.h"

using Aldermoor::Logging::AotLog;
using Duskel::Async::FireAndForget;

/// Between two looks whether somebody can take the events.
static constexpr base::TimeSpan Pause = std::chrono::seconds(1);

base::Json EventOutbox::Describe(const std::string& name, const EventParams& params) {
    base::Json parameters = base::Json::Object();
    for (const EventParam& param : params)
        parameters.Set(param.Name, std::visit([](const auto& value) { return base::Json(value); }, param.Value));
    return base::Json::Object{{"name", name}, {"parameters", std::move(parameters)}};
}

void EventOutbox::Add(const std::string& service, base::Json event) {
    static const std::string run = base::Guid::NewGuid().ToString() + "-";
    static int64_t count = 0;
    if (m_events.size() == Most) return AotLog::Warning("The event {Name} is lost: too many wait.", event["name"]);
    event.Set("id", run + base::ToText(++count));
    event.Set("time", base::Clock::Device().UtcNow().ToString(base::DateTime::Iso8601));
    m_events.push_back({service, std::move(event)});
    if (!std::exchange(m_isSending, true)) BeginSending();
}

FireAndForget EventOutbox::BeginSending() {
    while (!m_events.empty()) {
        const Event event = m_events.front();
        if (OutsideServices::MayAsk(event.Service)) {
            base::HttpRequest request{.Method = "POST", .Url = "events"};
            request.Headers.Set("Content-Type", "application/json");
            if (const std::string key = OutsideServices::Find(event.Service).Key; !key.empty())
                request.Headers.Set("Authorization", "Bearer " + key);
            request.Body = base::ToBytes(base::AsBytes(event.Content.ToString()));
            const auto answer = co_await OutsideServices::AskAsync(event.Service, std::move(request));
            if (answer.Code >= 400 && answer.Code < 500)
                AotLog::Warning("{Service} refuses {Name}: {Error}", event.Service, event.Content["name"],
                                answer.Error);
            if (answer.Code > 0 && answer.Code < 500) {
                m_events.pop_front();
                continue;
            }
        }
        co_await Duskel::Async::Delay(Pause);
    }
    m_isSending = false;
}
