/*
 * Runs one loop that registers the device with the external service "push", then sends changed
 * topics, then polls for messages. SetTopicAsync sends nothing itself: it records the wanted state
 * in m_topics, and the loop delivers it in a later step and completes the task. The steps are tied
 * together by m_isRegistered, which a 401 answer clears, so that the steps after it are skipped
 * until registration succeeds again. A failed request sets a retry time, which is checked at the
 * start of each pass. Stop ends the loop through the cancellation token.
 */
#include "services/reminders/PushService.h"

#include "app/profile/Profile.h"
#include "async/TaskFunctions.h"
#include "base/Clock.h"
#include "services/reminders/LocalNotificationManager.h"
#include "services/support/ExternalServices.h"

using namespace std::chrono_literals;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;

/// Shows a push message like a phone does while another app is open.
static void ShowPush(const std::string& title, const std::string& body) {
    using ZR_Client::Notifications::LocalNotificationManager;
    // FetchMessagesAsync has already advanced m_lastMessageTime for this message, so one that
    // arrives in the foreground is dropped here, not kept for later.
    if (!LocalNotificationManager::Inited() || LocalNotificationManager::Instance().IsInForeground()) return;
    auto& notices = *LocalNotificationManager::Instance().PlatformManager();
    const auto notice = notices.CreateNotification();
    if (!notice) return;
    notice->SetTitle(title);
    notice->SetBody(body);
    notice->SetLargeIcon("gui/icons/raven");
    notice->SetDeliveryTime(base::Clock::Device().Now());
    notices.ScheduleNotification(notice);
}

void PushService::Start() {
    // Stop leaves the old source cancelled, so each run needs a new one.
    m_cancellation = base::CancellationSource();
    if (const Profile* const profile = Profile::TryInstance()) m_token = profile->DeviceInfoSettings.PushToken;
    Run(m_cancellation.Token());
}

void PushService::Stop() {
    m_cancellation.Cancel();
    // The map is emptied before the tasks are cancelled, so code that reacts to a cancellation can
    // call SetTopicAsync without changing the map in this loop. Topics don't survive a stop and
    // must be set again.
    for (const auto& [name, topic] : std::exchange(m_topics, {})) topic.Completion.TrySetCanceled();
    m_isRegistered = false;
}

Task<> PushService::SetTopicAsync(const std::string& name, bool isWanted) {
    // The new entry starts with IsSent = false and its own completion. If a topic is set to true
    // and then to false before the loop gets to it, the first task is cancelled and only false is
    // sent.
    const auto previous = std::exchange(m_topics[name], {.IsWanted = isWanted}).Completion;
    previous.TrySetCanceled(); // no effect if it has completed
    return m_topics[name].Completion.Task();
}

// ---- Requests, one after the other

FireAndForget PushService::Run(base::CancellationToken token) {
    try {
        // The delay is in the loop header, so it also follows each "continue", while the first
        // pass starts at once. Cancelling the token ends the loop from here by an exception.
        for (;; co_await Duskel::Async::Delay(1s, token)) {
            if (!ExternalServices::CanRequest("push") || base::Clock::Device().Elapsed() < m_nextRetryTime) continue;
            if (!m_isRegistered) co_await RegisterDeviceAsync(token);
            // The flag is tested again before each step, because the request before it may have
            // cleared it.
            if (m_isRegistered) co_await SendTopicsAsync(token);
            if (m_isRegistered) co_await FetchMessagesAsync(token);
        }
    } catch (const base::OperationCanceledException&) {
    }
}

/// If there is no valid response, returns null and delays the next request.
Task<base::Json> PushService::RequestAsync(std::string method, std::string path, base::CancellationToken token) {
    base::HttpRequest request{.Method = std::move(method), .Url = std::move(path)};
    if (!m_token.empty()) request.Headers.Set("Authorization", "Bearer " + m_token);
    const base::HttpResponse answer = co_await ExternalServices::RequestAsync("push", std::move(request), token);
    // Stop may have run during the request and emptied m_topics, over which SendTopicsAsync
    // iterates. Throwing here leaves that loop before it uses an entry that no longer exists.
    token.ThrowIfCancellationRequested();
    if (answer.Code == 401) m_isRegistered = false;
    if (answer.Code == 200) try {
            // Callers take null for a failure, so a successful answer without text becomes true.
            co_return answer.Text().empty() ? base::Json(true) : base::Json::Parse(answer.Text());
        } catch (const base::FormatException&) { // not a response of our service
        }
    // Reached for codes other than 200 and for text that isn't JSON. After a failure at 100 s, the
    // passes before 110 s send nothing.
    m_nextRetryTime = base::Clock::Device().Elapsed() + 10s;
    co_return base::Json();
}

/// Registers the device, which keeps its previous token if that is still valid.
Task<> PushService::RegisterDeviceAsync(base::CancellationToken token) {
    const base::Json device = co_await RequestAsync("POST", "devices", token);
    const auto deviceToken = device["token"].Get<std::string>("");
    if (deviceToken.empty()) co_return;
    m_isRegistered = true;
    // The service knows topics by device token, so a new token means that all of them must be sent
    // again.
    if (std::exchange(m_token, deviceToken) != deviceToken)
        for (auto& [name, topic] : m_topics) topic.IsSent = false;
    // Also raised if the token is the same as before, so handlers must accept repeated values.
    EventTokenReceived.SafeInvoke(deviceToken);
}

Task<> PushService::SendTopicsAsync(base::CancellationToken token) {
    // SetTopicAsync can add topics while a request is awaited. The loop relies on std::map here,
    // whose iterators and references stay valid after insertions.
    for (auto& [name, topic] : m_topics) {
        if (topic.IsSent) continue;
        // Remembers what is being sent, since SetTopicAsync can replace the entry during the
        // request. If true was sent but false is wanted by then, the answer doesn't count, and a
        // later pass sends false.
        const bool isWanted = topic.IsWanted;
        const base::HttpForm change{{"topic", name}, {"wanted", isWanted ? "true" : "false"}};
        const base::Json answer = co_await RequestAsync("POST", "topics?" + base::ToText(change), token);
        // The remaining topics keep IsSent = false, so a later pass continues with them.
        if (answer.IsNull()) co_return;
        if (topic.IsWanted != isWanted) continue; // changed in the meantime
        topic.IsSent = true;
        topic.Completion.TrySetResult();
    }
}

Task<> PushService::FetchMessagesAsync(base::CancellationToken token) {
    if (base::Clock::Device().Elapsed() < m_nextPollTime) co_return;
    const base::Json answer = co_await RequestAsync("GET", "messages?last=" + base::ToText(m_lastMessageTime), token);
    const auto* const messages = answer.As<base::Json::Array>();
    if (!messages) co_return;
    if (messages->empty()) m_nextPollTime = base::Clock::Device().Elapsed() + 30s; // otherwise checks again in a second
    for (const base::Json& message : *messages) {
        // The maximum keeps the time from going back if messages are unordered or lack a time: 50,
        // 70 and 0 result in 70, which the next request passes as "last".
        m_lastMessageTime = std::max(m_lastMessageTime, message["Time"].Get<int64_t>(0));
        ShowPush(message["Title"].Get<std::string>(""), message["Body"].Get<std::string>(""));
    }
}
