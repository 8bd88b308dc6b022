#pragma once

#include "async/Task.h"
#include "core/collections/BXDictionary.h"
#include "services/reminders/INotification.h"
#include "services/reminders/Notice.h"

namespace ZR_Client::Common {

/// Shows notices on the player's desktop, even after the game has ended: a separate program, rimehold-reminders, waits
/// until they are due. When the game runs without a visible window, as in tests, it doesn't start that program:
/// players couldn't tell where the notices come from. Main thread only.
class DesktopNotices final : public base::Object {
public:
    DesktopNotices();

    void Register(NotificationChannel channel);

    /// Schedules a notice and returns its ID. If an ID is given, the notice with that ID is replaced.
    int32_t Send(Notice notice, std::optional<int32_t> id = {});
    /// Returns an ID that is unique, even across runs.
    static int32_t NewId();
    /// Starts the reminder program immediately. Usually it starts within a second, but the game may end before that.
    void StartReminders();

    void CancelScheduled(int32_t id) { m_folder.Remove(id, NoticeFolder::State::Waiting); }
    void CancelDisplayed(int32_t id) { m_folder.Remove(id, NoticeFolder::State::Shown); }
    void CancelAllScheduled() { m_folder.RemoveAll(NoticeFolder::State::Waiting); }
    void CancelAllDisplayed() { m_folder.RemoveAll(NoticeFolder::State::Shown); }

    /// Returns the notice that the player has clicked, only once.
    std::optional<Notice> PopClicked() { return m_folder.PopClicked(); }
    /// Raised when a notice is shown while the game runs. Passes its ID first.
    ActionNative<int32_t, const Notice&> EventReceived;

    /// Stops watching the notices, but leaves them on the desktop.
    void Dispose() { m_cancellation.Cancel(); }

private:
    Duskel::Async::FireAndForget Watch(base::CancellationToken token);
    void CheckFolder();

    const NoticeFolder m_folder;
    BXDictionary<std::string, NotificationChannel> m_channels;
    std::vector<int32_t> m_shown;
    bool m_hasClicked = false;    // the player has clicked a notice, and the window was raised
    bool m_hasNewNotices = false; // the reminder program has to be started for them
    base::CancellationSource m_cancellation;
};

}
