#pragma once

#include "TempFolder.h"
#include "WaitUntil.h"
#include "base/File.h"

#include <mutex>

#include <sdbus-c++/sdbus-c++.h>

/// The notification service of a desktop, on a separate message bus. Programs that start while this exists use it.
class TestDesktop {
public:
    struct Notification {
        std::string Sender, Icon, Title, Text;
        uint32_t Id = 0;
    };

    TestDesktop() {
        const std::string file = m_folder / "address";
        m_busSession =
            popen(("dbus-run-session -- sh -c 'echo $DBUS_SESSION_BUS_ADDRESS > " + file + "; cat'").c_str(), "w");
        std::string address;
        WaitUntil(
            [&] { return std::filesystem::exists(file) && (address = base::ReadTextFile(file)).ends_with('\n'); });
        setenv("DBUS_SESSION_BUS_ADDRESS", address.substr(0, address.size() - 1).c_str(), 1);
        m_bus = sdbus::createSessionBusConnection(Name);
        m_service = sdbus::createObject(*m_bus, "/org/freedesktop/Notifications");
        m_service->registerMethod("Notify").onInterface(Name).implementedAs(
            [this](const std::string& sender, uint32_t, const std::string& icon, const std::string& title,
                   const std::string& text, const std::vector<std::string>&,
                   const std::map<std::string, sdbus::Variant>&, int32_t) {
                const std::lock_guard lock(m_mutex);
                m_notifications.push_back({sender, icon, title, text, ++m_lastId});
                return m_lastId;
            });
        m_service->registerMethod("CloseNotification").onInterface(Name).implementedAs([this](uint32_t id) {
            const std::lock_guard lock(m_mutex);
            std::erase_if(m_notifications, [&](const Notification& notification) { return notification.Id == id; });
        });
        m_service->registerSignal("ActionInvoked").onInterface(Name).withParameters<uint32_t, std::string>();
        m_service->registerSignal("NotificationClosed").onInterface(Name).withParameters<uint32_t, uint32_t>();
        m_service->finishRegistration();
        m_bus->enterEventLoopAsync();
    }
    TestDesktop(const TestDesktop&) = delete;
    ~TestDesktop() {
        m_bus->leaveEventLoop();
        m_service.reset();
        m_bus.reset();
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
    void Click(const std::string& title) {
        m_service->emitSignal("ActionInvoked")
            .onInterface(Name)
            .withArguments(FindAndRemove(title), std::string("default"));
    }
    void Close(const std::string& title) {
        constexpr uint32_t ByUser = 2;
        m_service->emitSignal("NotificationClosed").onInterface(Name).withArguments(FindAndRemove(title), ByUser);
    }

private:
    uint32_t FindAndRemove(const std::string& title) {
        const std::lock_guard lock(m_mutex);
        const auto notification = std::ranges::find(m_notifications, title, &Notification::Title);
        const uint32_t id = notification == m_notifications.end() ? 0 : notification->Id;
        if (id) m_notifications.erase(notification);
        return id;
    }

    static constexpr char Name[] = "org.freedesktop.Notifications";
    const TempFolder m_folder;
    FILE* m_busSession = nullptr; // ends when this pipe is closed
    mutable std::mutex m_mutex;
    std::vector<Notification> m_notifications;
    uint32_t m_lastId = 0;
    std::unique_ptr<sdbus::IConnection> m_bus;
    std::unique_ptr<sdbus::IObject> m_service;
};
