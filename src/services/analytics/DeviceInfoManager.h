#pragma once

#include "app/singletons/SingletonTickable.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/services/AnalyticsCommands.h"

namespace BX::Analytics::Client {

struct CmdSetDeviceInfoAnswer : ZR_MultiplayerCore::CmdEventHandler<CmdSetDeviceInfoAnswerDesc> {};

/// Tells the analytics service on which device the player plays, at once and again when what takes its time has come.
/// The service answers how it calls the device. Lives from the moment when the host's time is known.
class DeviceInfoManager final : public Core::Engine::SingletonTickable<DeviceInfoManager>, public Core::ITickable {
public:
    /// Longest wait for what comes late.
    static constexpr base::TimeSpan MaxGatheringTime = std::chrono::seconds(30);
    /// The present information is on its way.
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
    int32_t m_unfinishedIDs = 0; // what is still to come
    base::DateTime m_startTime;
    Core::Subscriptions m_subscriptions;
};

}
