/*
 * Collects a description of the device and sends it to the analytics service through the game's
 * IClient. Init fills in what is known at once, asks for the push token and the app link, and
 * makes a first attempt to send. When either value arrives, it clears m_sended, and Tick sends
 * again once m_pendingValues is 0 or MaxGatheringTime has passed. The service's answer supplies
 * the device's identity, which is stored in the profile.
 */
#include "services/analytics/DeviceInfoManager.h"

#include "app/device/BXInfoHelperCombo.h"
#include "base/Clock.h"
#include "engine/device/Screen.h"
#include "logging/EngineLog.h"
#include "services/analytics/Client.h"

namespace BX::Analytics::Client {

// Dereferences the registered client, so Client::Init must have been called before anything here
// is used.
static IClient& TheClient() { return *Core::SingletonManual<IClient>::Instance(); }

/// Protects the player's privacy: BXInfoHelperCombo returns empty texts for the machine's IMEI, MAC addresses and
/// serial number, and the engine ID is only used by this game.
static void Describe(DeviceInfoSettings& device) {
    using Device = BXInfoHelperCombo;
    device.Platform = Device::DevicePlatform();
    device.Language = base::EnumText(Device::SystemLanguage());
    device.CPUCount = Device::CPUCount();
    device.CPUFrequency = Device::CPUFrequency();
    device.MemoryTotal = Device::SystemMemory();
    device.GraphicsName = Device::GraphicDeviceName();
    device.DeviceName = Device::DeviceName();
    device.OSVersion = Device::OperationSystem();
    device.Model = Device::DeviceModel();
    device.BuildVersion = Device::BundleVersion();
    device.IMEI = Device::Imei();
    device.WifiMAC = Device::WifiMAC();
    device.BluetoothMAC = Device::BluetoothMAC();
    device.AdvertisingID = Device::AdvertisingIdentifier();
    device.SerialNumber = Device::DeviceSerialNumber();
    device.AndroidID = Device::AndroidID();
    device.Engine3dUniqueID = Device::DeviceUID();
    // Without a screen, the resolution and the DPI keep the values that the settings already had.
    if (const auto screen = Core::SingletonManual<engine::Screen>::Instance()) {
        // Gives a text such as 1920x1080.
        device.DisplayResolution = base::Format("{0}x{1}", screen->NativeSize().X, screen->NativeSize().Y);
        device.DPI = screen->DotsPerInch();
    }
    device.QualityName = TheClient().QualityName();
}

void DeviceInfoManager::Init() {
    m_startTime = base::Clock::Device().UtcNow();
    // Subscribed before the first send, so that its answer finds the handler.
    m_subscriptions.Add(CmdSetDeviceInfoAnswer::EventExecute, Method<&DeviceInfoManager::OnSetDeviceTokenAnswer>(this));
    Describe(TheClient().DeviceInfoSettings());
    // One for the push token and one for the app link. It has to be set before the two requests,
    // because their callbacks can come immediately and count it down.
    m_pendingValues = 2;
    const base::Weak self(this); // the callbacks can come after this object is destroyed
    TheClient().RegisterRemoteNotification([self](const std::string& token) {
        if (const auto manager = self.Lock()) manager->OnPushTokenRecieved(token);
    });
    TheClient().FetchDeferredAppLinkData([self](const std::string& targetUrl, const std::string& rawResult) {
        if (const auto manager = self.Lock()) manager->OnAppLinkRecieved(targetUrl, rawResult);
    });
    // Sends what is known so far without waiting for the two values. If there is no connection
    // yet, nothing is sent and Tick takes over.
    SendDeviceInfo();
}

// Only stops the handling of the service's answers. The callbacks for the token and the link still
// work as long as this object exists.
void DeviceInfoManager::DeInit() { m_subscriptions.Clear(); }

void DeviceInfoManager::Tick() {
    // The time limit is needed because a callback may never come. If only the token arrives,
    // m_pendingValues stays at 1 and the info is sent again when MaxGatheringTime has passed; if
    // the link follows sooner, the count reaches 0 and the next Tick sends both changes in one
    // message.
    const bool isReady = m_pendingValues == 0 || base::Clock::Device().UtcNow() - m_startTime > MaxGatheringTime;
    if (!m_sended && isReady) SendDeviceInfo();
}

void DeviceInfoManager::Log(const std::string& message) {
    Core::Logger::Log("BX.Analytics.DeviceInfoManager", message);
}

/// Leaves out the password and the push token, which authenticate the device or give access to it, and the IMEI, MAC
/// addresses and serial number, which are empty. The service identifies the device by its ID and its engine ID.
static DeviceInfo WithoutSecrets(const DeviceInfoSettings& settings) {
    return {.DeviceID = settings.DeviceID,
            .Platform = settings.Platform,
            .Language = settings.Language,
            .CPUCount = settings.CPUCount,
            .CPUFrequency = settings.CPUFrequency,
            .MemoryTotal = settings.MemoryTotal,
            .GraphicsName = settings.GraphicsName,
            .DeviceName = settings.DeviceName,
            .OSVersion = settings.OSVersion,
            .Model = settings.Model,
            .BuildVersion = settings.BuildVersion,
            .FacebookID = settings.FacebookID,
            .AdvertisingID = settings.AdvertisingID,
            .GameCenterID = settings.GameCenterID,
            .VendorID = settings.VendorID,
            .HardwareID = settings.HardwareID,
            .AndroidID = settings.AndroidID,
            .TimeStamp = settings.TimeStamp,
            .Engine3dUniqueID = settings.Engine3dUniqueID,
            .DisplayResolution = settings.DisplayResolution,
            .QualityName = settings.QualityName,
            .PrivacyPolicyEventId = settings.PrivacyPolicyEventId,
            .DPI = settings.DPI,
            .DeferredAppLinkTargetUrl = settings.DeferredAppLinkTargetUrl,
            .DeferredAppLinkRawResult = settings.DeferredAppLinkRawResult};
}

void DeviceInfoManager::SendDeviceInfo() {
    // Leaves m_sended as it is, so a pending send is tried again by later calls of Tick until
    // there is a connection.
    if (!TheClient().IsConnected()) return;
    auto message = Network::CmdDesc::Get<CmdSetDeviceInfoDesc>();
    message->Info = WithoutSecrets(TheClient().DeviceInfoSettings());
    // Set on the message only; the stored settings don't contain it.
    message->Info.DevInstallationMode = engine::IEngineLog::Current().IsDebugBuild();
    Duskel::Async::Ignore(TheClient().SendAsync(std::move(message)));
    // Means that the message was handed to the client, not that the service has answered. It keeps
    // Tick from sending the same info every time.
    m_sended = true;
}

/// The device info is sent again, but never contains the token.
void DeviceInfoManager::OnPushTokenRecieved(const std::string& token) {
    // Kept in the settings on this device; WithoutSecrets leaves it out of the message.
    TheClient().DeviceInfoSettings().PushToken = token;
    m_sended = false;
    --m_pendingValues;
}

/// Only the first link is ever stored.
void DeviceInfoManager::OnAppLinkRecieved(const std::string& targetUrl, const std::string& rawResult) {
    auto& device = TheClient().DeviceInfoSettings();
    // A link without a target is ignored, and so is a later one, so the target and the raw data
    // always come from the same link. The profile is saved only when something was stored.
    if (!targetUrl.empty() && device.DeferredAppLinkTargetUrl.empty()) {
        device.DeferredAppLinkTargetUrl = targetUrl;
        device.DeferredAppLinkRawResult = rawResult;
        TheClient().SaveProfile();
    }
    // Also done if the link was empty or not stored: the request has been answered, and Tick
    // needn't wait for it any longer.
    m_sended = false;
    --m_pendingValues;
}

// Stores the identity that the service has assigned. WithoutSecrets puts the DeviceID into later
// messages, and saving the profile keeps it for the next start of the game.
void DeviceInfoManager::OnSetDeviceTokenAnswer(const base::Ref<CmdSetDeviceInfoAnswerDesc>& answer) {
    auto& device = TheClient().DeviceInfoSettings();
    device.DeviceID = answer->DeviceID;
    device.Password = answer->Password;
    device.TimeStamp = answer->TimeStamp;
    TheClient().SaveProfile();
}

}
