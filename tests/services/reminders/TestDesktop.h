/*
 * Simulates the notification service of a desktop in tests. The constructor starts a private
 * message bus, puts its address in the environment, claims the service's name and starts a thread
 * that answers calls. That thread stores and removes notifications, while the test reads copies of
 * them or clicks and closes them, which sends signals back to the program. One mutex guards both
 * the list and the bus connection.
 */
#pragma once

#include "TempFolder.h"
#include "WaitUntil.h"
#include "base/File.h"

#include <mutex>
#include <thread>

#include <gtest/gtest.h>
#include <systemd/sd-bus.h>

/// The notification service of a desktop, on a separate message bus. Programs that start while this exists use it.
class TestDesktop {
public:
    struct Notification {
        std::string Sender, Icon, Title, Text;
        uint32_t Id = 0;
    };

    TestDesktop() {
        const std::string file = m_folder / "address";
        // The shell writes the address to the file, then cat keeps the session alive by reading
        // the pipe until it is closed.
        m_busSession =
            popen(("dbus-run-session -- sh -c 'echo $DBUS_SESSION_BUS_ADDRESS > " + file + "; cat'").c_str(), "w");
        std::string address;
        // The file can exist before its text is complete. The line break is written last, so it
        // marks the end of the address and is cut off below.
        WaitUntil(
            [&] { return std::filesystem::exists(file) && (address = base::ReadTextFile(file)).ends_with('\n'); });
        // Must precede sd_bus_open_user, which takes the address from this variable.
        setenv("DBUS_SESSION_BUS_ADDRESS", address.substr(0, address.size() - 1).c_str(), 1);
        EXPECT_GE(sd_bus_open_user(&m_bus), 0);
        EXPECT_GE(sd_bus_request_name(m_bus, Name, 0), 0);
        m_thread = std::jthread([this](const std::stop_token& end) {
            for (; !end.stop_requested(); std::this_thread::sleep_for(std::chrono::milliseconds(1))) AnswerCalls();
        });
    }
    TestDesktop(const TestDesktop&) = delete;
    ~TestDesktop() {
        // Assigning an empty thread asks the running one to stop and joins it. This comes first,
        // since the thread uses the bus that is closed next.
        m_thread = {};
        sd_bus_flush_close_unref(m_bus);
        pclose(m_busSession);
        unsetenv("DBUS_SESSION_BUS_ADDRESS");
    }

    std::vector<Notification> GetNotifications() const {
        const std::lock_guard lock(m_mutex);
        return m_notifications;
    }
    std::vector<std::string> Titles() const {
        std::vector<std::string> titles;
        for (const Notification& notification : GetNotifications()) titles.push_back(notification.Title);
        return titles;
    }
    /// Clicks on a notification as the player would.
    void Click(const std::string& title) { Remove(title, "ActionInvoked", "us", "default"); }
    void Close(const std::string& title) {
        constexpr uint32_t ByUser = 2;
        Remove(title, "NotificationClosed", "uu", ByUser);
    }

private:
    void AnswerCalls() {
        const std::lock_guard lock(m_mutex);
        // A positive result may come without a message. Then call stays null, neither comparison
        // holds and the loop goes on.
        for (sd_bus_message* call = nullptr; sd_bus_process(m_bus, &call) > 0; call = sd_bus_message_unref(call)) {
            uint32_t id = 0;
            if (sd_bus_message_is_method_call(call, Name, "Notify") > 0) {
                const char *sender = "", *icon = "", *title = "", *text = "";
                // Reads only the leading arguments, in their order in the call. The strings belong
                // to the message, so they are copied into the list before it is released.
                sd_bus_message_read(call, "susss", &sender, &id, &icon, &title, &text);
                // IDs start at 1, as 0 isn't a valid ID for a notification.
                m_notifications.push_back({sender, icon, title, text, ++m_lastId});
                sd_bus_reply_method_return(call, "u", m_lastId);
            } else if (sd_bus_message_is_method_call(call, Name, "CloseNotification") > 0) {
                sd_bus_message_read(call, "u", &id);
                std::erase_if(m_notifications, [&](const Notification& notification) { return notification.Id == id; });
                sd_bus_reply_method_return(call, "");
            }
        }
    }
    /// Removes the notification and emits the signal, with the ID and a detail.
    void Remove(const std::string& title, const char* signal, const char* types, auto detail) {
        // The bus connection isn't made for use by two threads at once, so the signal is sent
        // under the lock that AnswerCalls takes.
        const std::lock_guard lock(m_mutex);
        const auto notification = std::ranges::find(m_notifications, title, &Notification::Title);
        ASSERT_NE(notification, m_notifications.end()) << title;
        // The types describe the ID and the detail: "us" for a number and a text, "uu" for two
        // numbers. The signal needs the ID, so the notification is erased afterwards.
        sd_bus_emit_signal(m_bus, "/org/freedesktop/Notifications", Name, signal, types, notification->Id, detail);
        m_notifications.erase(notification);
    }

    static constexpr char Name[] = "org.freedesktop.Notifications";
    const TempFolder m_folder;
    FILE* m_busSession = nullptr; // ends when this pipe is closed
    mutable std::mutex m_mutex;
    std::vector<Notification> m_notifications;
    uint32_t m_lastId = 0;
    sd_bus* m_bus = nullptr;
    std::jthread m_thread;
};
