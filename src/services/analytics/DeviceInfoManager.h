#pragma once

#include "app/singletons/SingletonTickable.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/services/AnalyticsCommands.h"

namespace BX::Analytics::Client {

struct CmdSetDeviceInfoAnswer : ZR_MultiplayerCore::CmdEventHandler<CmdSetDeviceInfoAnswerDesc> {};

/// Sends information about the player's device to the analytics service: immediately, and again when slower values have
/// arrived. The service answers with an ID for the device. Created as soon as the host's time is known.
class DeviceInfoManager final : public Core::Engine::SingletonTickable<DeviceInfoManager>, public Core::ITickable {
public:
    /// The longest time to wait for slower values.
    static constexpr base::TimeSpan MaxGatheringTime = std::chrono::seconds(30);
    /// True if the current information has been sent.
    bool Sended() const noexcept { return m_sended; }

    void Init() override;
    void DeInit() override;
    void Tick() override;
    static void Log(const std::string& message);

private:
    void SendDeviceInfo();
    void OnPushTokenRecieved(const std::string& token);
    void OnAppLinkRecieved(const std::string& targetUrl, const std::string& rawResult);
    void OnSetDeviceTokenAnswer(const base::Ref<CmdSetDeviceInfoAnswerDesc>& answer);

    bool m_sended = false;
    int32_t m_pendingValues = 0; // the number of values still to come
    base::DateTime m_startTime;
    Core::Subscriptions m_subscriptions;
};

}
