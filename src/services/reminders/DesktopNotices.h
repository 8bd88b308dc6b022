#pragma once

#include "async/Task.h"
#include "core/collections/BXDictionary.h"
#include "services/reminders/INotification.h"
#include "services/reminders/Notice.h"

namespace ZR_Client::Common {

/// Has notices shown by the player's desktop, also when the game has ended: another program, rimehold-reminders, waits
/// for their time. Without a window nobody would see where they come from, so it isn't started. Main thread.
class DesktopNotices final : public base::Object {
public:
    DesktopNotices();

    void Register(NotificationChannel channel);

    /// Shows it at its time, and returns its number. A number that is given replaces the notice that has it.
    int32_t Send(Notice notice, std::optional<int32_t> id = {});
    /// Nobody has had it yet, in this run or another.
    static int32_t NewId();
    /// The other program takes over now, and not a second later, when the game may have ended.
    void HandOver();

    void CancelScheduled(int32_t id) { m_folder.Remove(id, NoticeFolder::State::Waiting); }
    void CancelDisplayed(int32_t id) { m_folder.Remove(id, NoticeFolder::State::Shown); }
    void CancelAllScheduled() { m_folder.RemoveAll(NoticeFolder::State::Waiting); }
    void CancelAllDisplayed() { m_folder.RemoveAll(NoticeFolder::State::Shown); }

    /// The one that the player has clicked on, once.
    std::optional<Notice> TakeClicked() { return m_folder.TakeClicked(); }
    /// One was shown while the game runs. Its number comes first.
    ActionNative<int32_t, const Notice&> EventReceived;

    /// Notices stay. Nobody looks after them any more.
    void Dispose() { m_life.Cancel(); }

private:
    Duskel::Async::FireAndForget Watch(base::CancellationToken token);
    void Look();

    const NoticeFolder m_folder;
    BXDictionary<std::string, NotificationChannel> m_channels;
    std::vector<int32_t> m_shown;
    bool m_hasClicked = false; // and the window was raised for it
    bool m_isNew = false;      // nobody may be waiting for their time
    base::CancellationSource m_life;
};

}
