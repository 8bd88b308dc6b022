#include "base/Clock.h"
#include "base/Errors.h"
#include "base/File.h"
#include "base/Text.h"
#include "engine/app/Programs.h"
#include "services/reminders/Notice.h"

#include <future>
#include <map>
#include <thread>

#include <poll.h>
#include <sdbus-c++/sdbus-c++.h>
#include <sys/inotify.h>
#include <sys/timerfd.h>
#include <unistd.h>

// rimehold-reminders: shows the notices that the game has stored in a folder, each when it is due, and exits after the
// last one. It sleeps in between, until the folder changes, the next notice is due, or the desktop sends a signal.

namespace {
using namespace std::chrono_literals;
using State = NoticeFolder::State;

// ---- The desktop

/// The desktop interprets texts as markup.
std::string EscapeMarkup(std::string text) {
    for (const auto& [letter, name] : {std::pair("&", "&amp;"), {"<", "&lt;"}, {">", "&gt;"}})
        text = base::Replace(text, letter, name);
    return text;
}

class Desktop {
public:
    /// Waits for the bus, which can take up to a minute. Throws sdbus::Error if there is none.
    Desktop() {
        m_notices->uponSignal("ActionInvoked").onInterface(Name).call([this](uint32_t id, const std::string&) {
            OnClicked(id);
        });
        m_notices->uponSignal("NotificationClosed").onInterface(Name).call([this](uint32_t id, uint32_t) {
            OnClosed(id);
        });
        m_notices->finishRegistration();
    }
    std::function<void(uint32_t)> OnClicked, OnClosed; // called with the ID that the desktop has assigned

    /// Calls `answer` later with the ID of the notice, or nullopt if it can't be shown.
    void Show(const Notice& notice, std::function<void(std::optional<uint32_t>)> answer) {
        constexpr uint8_t Normal = 1, Urgent = 2;
        constexpr int32_t NeverExpires = 0;
        const std::vector<std::string> actions{"default", "Rimehold"}; // the action for a click on the notice itself
        const std::map<std::string, sdbus::Variant> hints{
            {"urgency", sdbus::Variant(notice.IsUrgent ? Urgent : Normal)}};
        m_notices->callMethodAsync("Notify")
            .onInterface(Name)
            .withArguments(notice.Sender, uint32_t(0), notice.Icon, notice.Title, EscapeMarkup(notice.Text), actions,
                           hints, NeverExpires)
            .uponReplyInvoke([answer = std::move(answer)](const sdbus::Error* error, uint32_t id) {
                answer(error ? std::nullopt : std::optional(id));
            });
    }
    void Close(uint32_t id) {
        m_notices->callMethod("CloseNotification").onInterface(Name).withArguments(id).dontExpectReply();
    }

    pollfd PollDescriptor() const {
        const auto pollData = m_bus->getEventLoopPollData();
        return {pollData.fd, pollData.events, 0};
    }
    /// The time until it needs to be polled again, in milliseconds; -1 for no limit.
    int PollTimeout() const { return m_bus->getEventLoopPollData().getPollTimeout(); }
    void ProcessEvents() {
        while (m_bus->processPendingRequest()) {
        }
    }

private:
    static constexpr char Name[] = "org.freedesktop.Notifications";
    const std::unique_ptr<sdbus::IConnection> m_bus = sdbus::createSessionBusConnection();
    const std::unique_ptr<sdbus::IProxy> m_notices = sdbus::createProxy(*m_bus, Name, "/org/freedesktop/Notifications");
};

// ---- Events to wait for

/// Watches the folder for changes.
class FolderWatch {
public:
    explicit FolderWatch(const std::filesystem::path& folder) {
        inotify_add_watch(m_inotify, folder.c_str(), IN_MOVED_TO | IN_MOVED_FROM | IN_DELETE | IN_DELETE_SELF);
    }
    FolderWatch(const FolderWatch&) = delete;
    ~FolderWatch() { close(m_inotify); }
    pollfd PollDescriptor() const { return {m_inotify, POLLIN, 0}; }
    void DiscardEvents() {
        char changes[4096];
        while (read(m_inotify, changes, sizeof changes) > 0) {
        }
    }

private:
    const int m_inotify = inotify_init1(IN_NONBLOCK | IN_CLOEXEC);
};

/// Expires at a time of the system clock, even if the machine was asleep or the clock was changed.
class Alarm {
public:
    Alarm() = default;
    Alarm(const Alarm&) = delete;
    ~Alarm() { close(m_clock); }
    pollfd PollDescriptor() const { return {m_clock, POLLIN, 0}; }
    void Set(base::DateTime time) {
        const int64_t ticks = (time.ToUniversalTime() - base::DateTime::UnixEpoch).Ticks();
        itimerspec timerSpec{};
        timerSpec.it_value.tv_sec =
            std::max<int64_t>(1, ticks / base::TimeSpan::TicksPerSecond); // 0 would disable the timer
        timerSpec.it_value.tv_nsec = std::max<int64_t>(0, ticks % base::TimeSpan::TicksPerSecond * 100);
        timerfd_settime(m_clock, TFD_TIMER_ABSTIME | TFD_TIMER_CANCEL_ON_SET, &timerSpec, nullptr);
    }

private:
    const int m_clock = timerfd_create(CLOCK_REALTIME, TFD_NONBLOCK | TFD_CLOEXEC);
};

// ---- The notices

class Reminders {
public:
    Reminders(const NoticeFolder& folder, std::string game) : m_folder(folder), m_game(std::move(game)) {}

    /// Runs until no notices are left, neither scheduled nor shown.
    void Run() {
        for (FolderWatch folder(m_folder.Path()); RunOnce(folder);) {
        }
    }

private:
    struct Shown {
        std::optional<uint32_t> Number; // the ID that the desktop has assigned; nullopt until it has answered
        base::DateTime End;             // when the notice is removed
    };

    /// In UTC, because local time is ambiguous when summer time ends.
    static base::DateTime Now() { return base::Clock::Device().UtcNow(); }

    bool RunOnce(FolderWatch& folder) {
        try {
            folder.DiscardEvents();
            RemoveExpired();
            base::DateTime next = Now() + MaxAge;
            const auto waiting = m_folder.GetIds(State::Waiting);
            for (const int32_t id : waiting) next = std::min(next, ShowIfDue(id));
            for (const auto& [id, shown] : m_shown) next = std::min(next, shown.End);
            if (waiting.empty() && m_shown.empty()) return false;
            Wait(folder, next);
        } catch (const sdbus::Error&) { // there is no desktop, or it has exited with all its notices
            m_desktop = nullptr;
            m_shown.clear();
            m_nextRetryTime = Now() + Pause;
        }
        return true;
    }

    /// Removes notices that the game has cancelled or that have expired.
    void RemoveExpired() {
        const base::DateTime now = Now();
        std::erase_if(m_shown, [&](const auto& entry) {
            const auto& [id, shown] = entry;
            if (!shown.Number || (now < shown.End && m_folder.Has(id, State::Shown))) return false;
            m_desktop->Close(*shown.Number);
            m_folder.Remove(id, State::Shown);
            return true;
        });
    }

    /// Returns the time for the next check. Damaged notices are removed like expired ones.
    base::DateTime ShowIfDue(int32_t id) {
        const base::DateTime now = Now();
        if (m_shown.contains(id)) return now + MaxAge; // waiting for the answer of the desktop
        const auto notice = m_folder.Read(id, State::Waiting);
        const base::DateTime fireTime = notice ? notice->FireTime.ToUniversalTime() : base::DateTime();
        if (fireTime + MaxAge < now) {
            m_folder.Remove(id, State::Waiting);
            return now;
        }
        const base::DateTime due = std::max(fireTime, m_nextRetryTime);
        if (due > now) return due;
        if (!FindDesktop()) return now + 100ms;
        m_shown[id] = {.End = now + MaxAge};
        m_desktop->Show(*notice, [this, id](std::optional<uint32_t> number) { OnAnswer(id, number); });
        return now + MaxAge;
    }

    void OnAnswer(int32_t id, std::optional<uint32_t> number) {
        if (number) {
            m_shown[id].Number = number;
            m_folder.SetShown(id);
        } else {
            m_shown.erase(id);
            m_nextRetryTime = Now() + Pause;
        }
    }

    /// Connects in another thread, so that this one can keep watching the folder. Throws sdbus::Error if there is no
    /// bus.
    bool FindDesktop() {
        if (m_desktop) return true;
        if (!m_search.valid()) {
            std::packaged_task<std::unique_ptr<Desktop>()> search([] { return std::make_unique<Desktop>(); });
            m_search = search.get_future();
            std::thread(std::move(search)).detach();
        }
        if (m_search.wait_for(0s) != std::future_status::ready) return false;
        m_desktop = m_search.get();
        m_desktop->OnClicked = [this](uint32_t number) { OnClicked(number); };
        m_desktop->OnClosed = [this](uint32_t number) { OnClosed(number); };
        return true;
    }

    auto Find(uint32_t number) {
        return std::ranges::find_if(m_shown, [&](const auto& entry) { return entry.second.Number == number; });
    }
    /// Starts the game, which reads the clicked notice. If the game is already running, that instance reads it and the
    /// new one exits.
    void OnClicked(uint32_t number) {
        const auto shown = Find(number);
        if (shown == m_shown.end()) return;
        m_folder.SetClicked(shown->first);
        engine::StartDetached(m_game, {});
    }
    void OnClosed(uint32_t number) {
        const auto shown = Find(number);
        if (shown == m_shown.end()) return;
        m_folder.Remove(shown->first, State::Shown);
        m_shown.erase(shown);
    }

    void Wait(const FolderWatch& folder, base::DateTime next) {
        m_alarm.Set(next);
        std::vector<pollfd> polled{folder.PollDescriptor(), m_alarm.PollDescriptor(), {STDOUT_FILENO, 0, 0}};
        if (m_desktop) polled.push_back(m_desktop->PollDescriptor());
        poll(polled.data(), polled.size(), m_desktop ? m_desktop->PollTimeout() : -1);
        if (polled[2].revents != 0) std::_Exit(0); // the test that reads the output was killed
        if (m_desktop) m_desktop->ProcessEvents();
    }

    static constexpr base::TimeSpan MaxAge = 24h; // how long a notice is shown
    static constexpr base::TimeSpan Pause = 1min; // before retrying after an error

    const NoticeFolder m_folder;
    const std::string m_game;
    std::map<int32_t, Shown> m_shown;
    std::future<std::unique_ptr<Desktop>> m_search;
    std::unique_ptr<Desktop> m_desktop; // created when the first notice is due
    base::DateTime m_nextRetryTime;
    Alarm m_alarm;
};

/// Only one process watches a folder. If another one has locked it, this one exits; the other checks the folder once
/// more before it exits.
void RunReminders(const NoticeFolder& folder, const std::string& game) {
    do {
        const base::File lockFile(folder.Path() / "followed", base::File::Access::Update,
                                  base::FilePermissions::OwnerOnly);
        Reminders(folder, game).Run();
    } while (!folder.GetIds(State::Waiting).empty());
}
}

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr,
                     "Usage: %s FOLDER GAME\n"
                     "Shows the notices in the folder, and starts the game when the player clicks on one.\n",
                     arguments[0]);
        return 2;
    }
    int result = 0;
    try {
        RunReminders(NoticeFolder(arguments[1]), arguments[2]);
    } catch (const base::FileInUseException&) {
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        result = 1;
    }
    std::_Exit(result); // don't wait for the thread that connects to the bus
}
