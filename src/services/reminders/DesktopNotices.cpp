/*
 * Passes notices to the reminder program through a folder, and looks into that folder every second
 * to learn what became of them. Send only stores a notice and marks that there is something new;
 * the next CheckFolder, or a direct StartReminders, then starts the program. What already lies
 * there as shown at the start is remembered first, so that EventReceived tells only of later ones.
 */
#include "services/reminders/DesktopNotices.h"

#include "async/TaskFunctions.h"
#include "base/Clock.h"
#include "base/Errors.h"
#include "engine/app/Programs.h"
#include "engine/app/Window.h"
#include "engine/device/Folders.h"
#include "logging/AotLog.h"

namespace ZR_Client::Common {

using namespace std::chrono_literals;
using State = NoticeFolder::State;

DesktopNotices::DesktopNotices()
    : m_folder(engine::Folders::PersistentData / "reminders"), m_shown(m_folder.GetIds(State::Shown)) {
    Watch(m_cancellation.Token());
}

void DesktopNotices::Register(NotificationChannel channel) {
    std::string id = channel.Id;
    m_channels.Set(std::move(id), std::move(channel));
}

int32_t DesktopNotices::NewId() {
    // Counting on from the seconds since 1970 puts a later run above the IDs of an earlier one, as
    // long as that one used fewer IDs than it lasted seconds. Started at 1700000000, the first ID
    // is 1700000001.
    static uint32_t last = uint32_t((base::Clock::Device().UtcNow() - base::DateTime::UnixEpoch).TotalSeconds());
    return int32_t(++last & INT32_MAX);
}

int32_t DesktopNotices::Send(Notice notice, std::optional<int32_t> id) {
    // The channel has to be registered before this; otherwise the notice keeps the sender and
    // urgency it came with.
    if (const NotificationChannel* channel = m_channels.Find(notice.Channel)) {
        notice.Sender = channel->Name;
        notice.IsUrgent = channel->HighPriority;
    }
    const int32_t number = id ? *id : NewId();
    try {
        m_folder.Add(number, notice);
        m_hasNewNotices = true;
    } catch (const base::IOException& error) {
        Aldermoor::Logging::AotLog::Warning("Failed to save a reminder: {Error}", std::string(error.what()));
    }
    return number;
}

void DesktopNotices::StartReminders() {
    if (!std::exchange(m_hasNewNotices, false) || !engine::Window::IsOnDisplay()) return;
    const std::filesystem::path game = std::filesystem::read_symlink("/proc/self/exe");
    engine::StartDetached(game.parent_path() / "rimehold-reminders", {m_folder.Path(), game});
}

Duskel::Async::FireAndForget DesktopNotices::Watch(base::CancellationToken token) {
    try {
        for (;;) {
            co_await Duskel::Async::Delay(1s, token);
            CheckFolder();
        }
    } catch (const base::OperationCanceledException&) {
    }
}

void DesktopNotices::CheckFolder() {
    StartReminders();
    const bool hasClicked = m_folder.HasClicked();
    // Only the change from no click to a click raises the window. Otherwise a click that nobody
    // has fetched yet would raise it again every second.
    if (hasClicked && !m_hasClicked) engine::Window::Raise();
    m_hasClicked = hasClicked;
    const auto shown = m_folder.GetIds(State::Shown);
    // m_shown is replaced before the handlers run. If 5 was shown before and now 5 and 8 are, only
    // 8 is reported.
    const auto previouslyShown = std::exchange(m_shown, shown);
    for (const int32_t id : shown) {
        if (std::ranges::count(previouslyShown, id) > 0) continue;
        if (const auto notice = m_folder.Read(id, State::Shown)) EventReceived.SafeInvoke(id, *notice);
    }
}

}
