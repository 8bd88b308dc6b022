#include "base/Clock.h"
#include "base/Errors.h"
#include "base/File.h"
#include "base/Text.h"
#include "engine/app/Programs.h"
#include "services/reminders/Notice.h"

#include <cstring>
#include <map>

#include <poll.h>
#include <sys/inotify.h>
#include <sys/timerfd.h>
#include <systemd/sd-bus.h>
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

/// The message bus can't be reached, or has exited.
BASE_EXCEPTION(BusException, base::Exception, "The message bus doesn't answer.")

/// The functions throw BusException if there is no bus.
class Desktop {
public:
    /// Connects in the background, which can take more than a minute.
    Desktop() {
        sd_bus* bus = nullptr;
        Check(sd_bus_open_user(&bus));
        m_bus.reset(bus);
        Check(sd_bus_match_signal_async(bus, nullptr, Name, Path, Name, nullptr, OnSignal, nullptr, this));
    }
    std::function<void(uint32_t)> OnClicked, OnClosed; // called with the ID that the desktop has assigned

    bool IsConnected() const { return Check(sd_bus_is_ready(m_bus.get())) > 0; }

    /// Receives the ID of the notice, or nullopt if it can't be shown.
    using Answer = std::function<void(std::optional<uint32_t>)>;
    /// Calls `answer` later, even if the desktop exits.
    void Show(const Notice& notice, Answer answer) {
        constexpr int Normal = 1, Urgent = 2, NeverExpires = 0;
        constexpr int ActionTexts = 2, Hints = 1; // their numbers
        Check(sd_bus_call_method_async(m_bus.get(), nullptr, Name, Path, Name, "Notify", OnAnswer,
                                       new Answer(std::move(answer)), "susssasa{sv}i", notice.Sender.c_str(), 0,
                                       notice.Icon.c_str(), notice.Title.c_str(), EscapeMarkup(notice.Text).c_str(),
                                       ActionTexts, "default", "Rimehold", // for a click on the notice itself
                                       Hints, "urgency", "y", notice.IsUrgent ? Urgent : Normal, NeverExpires));
    }
    void Close(uint32_t id) {
        Check(sd_bus_call_method_async(m_bus.get(), nullptr, Name, Path, Name, "CloseNotification", nullptr, nullptr,
                                       "u", id));
        Check(sd_bus_flush(m_bus.get())); // this program may exit now
    }

    pollfd PollDescriptor() const {
        return {Check(sd_bus_get_fd(m_bus.get())), short(Check(sd_bus_get_events(m_bus.get()))), 0};
    }
    /// The time until it needs to be polled again, in milliseconds; -1 for no limit.
    int PollTimeout() const {
        uint64_t end = 0; // in microseconds of the steady clock
        Check(sd_bus_get_timeout(m_bus.get(), &end));
        if (end == UINT64_MAX) return -1;
        const auto left = std::chrono::microseconds(end) - std::chrono::steady_clock::now().time_since_epoch();
        return int(std::max(ceil<std::chrono::milliseconds>(left), 0ms).count());
    }
    void ProcessEvents() {
        while (Check(sd_bus_process(m_bus.get(), nullptr)) > 0) {
        }
    }

private:
    static int Check(int result) {
        if (result < 0) throw BusException(std::strerror(-result));
        return result;
    }
    static int OnSignal(sd_bus_message* signal, void* self, sd_bus_error*) {
        uint32_t id = 0;
        if (sd_bus_message_read(signal, "u", &id) <= 0) return 0;
        if (sd_bus_message_is_signal(signal, Name, "ActionInvoked")) static_cast<Desktop*>(self)->OnClicked(id);
        if (sd_bus_message_is_signal(signal, Name, "NotificationClosed")) static_cast<Desktop*>(self)->OnClosed(id);
        return 0;
    }
    static int OnAnswer(sd_bus_message* message, void* data, sd_bus_error*) {
        const std::unique_ptr<const Answer> answer(static_cast<Answer*>(data));
        uint32_t id = 0;
        const bool isShown = !sd_bus_message_is_method_error(message, nullptr);
        if (isShown) sd_bus_message_read(message, "u", &id);
        (*answer)(isShown ? std::optional(id) : std::nullopt);
        return 0;
    }

    static constexpr char Name[] = "org.freedesktop.Notifications", Path[] = "/org/freedesktop/Notifications";
    struct CloseBus {
        void operator()(sd_bus* bus) const { sd_bus_close_unref(bus); }
    };
    std::unique_ptr<sd_bus, CloseBus> m_bus;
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
        } catch (const BusException&) { // there is no desktop, or it has exited with all its notices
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
        if (!FindDesktop()) return now + MaxAge;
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

    /// Returns false while connecting. Throws BusException if there is no bus.
    bool FindDesktop() {
        if (!m_desktop) {
            m_desktop = std::make_unique<Desktop>();
            m_desktop->OnClicked = [this](uint32_t number) { OnClicked(number); };
            m_desktop->OnClosed = [this](uint32_t number) { OnClosed(number); };
        }
        return m_desktop->IsConnected();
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
    return result;
}
