#pragma once

#include "base/Guid.h"
#include "net/core/CmdDesc.h"

// Messages for the analytics service, which has the same address as the village host.

namespace BX::Analytics {

using Network::CmdDesc;

ENUM(ReportState, uint8_t, NotProcessed = 1, TaskCreated = 2, Resolved = 4)

/// A client's crash or error report. It has no answer, but a later request on the same connection is only answered
/// after the service has received the report.
struct CmdSendCrashLogDesc : CmdDesc {
    std::string Message;
    base::DateTime UtcTime;
    std::string GameName, ClientVersion, UUID, Language, OSVersion, DevicePlatform;
    /// Each contains the value of the other one, as the service has always expected.
    int64_t FreeDriveSpace = 0, FreeMemory = 0;
    std::string Sender;
    ReportState State = ReportState::NotProcessed;
    WIRE_RECORD(CmdSendCrashLogDesc)
};

/// The player's device.
struct DeviceInfo {
    int32_t DeviceID = -1; ///< assigned by the service
    std::string Platform, Language;
    int32_t CPUCount = 0, CPUFrequency = 0, MemoryTotal = 0;
    std::string GraphicsName, DeviceName, OSVersion, Model, BuildVersion, FacebookID, IMEI, WifiMAC, BluetoothMAC,
        PushToken;
    bool DevInstallationMode = false;
    std::string AdvertisingID, GameCenterID, VendorID, HardwareID, SerialNumber, AndroidID;
    std::string Password; ///< assigned to this device by the service
    uint64_t TimeStamp = 0;
    std::string Engine3dUniqueID, DisplayResolution, QualityName;
    base::Guid PrivacyPolicyEventId;
    float DPI = 0;
    std::string DeferredAppLinkTargetUrl, DeferredAppLinkRawResult;
    WIRE_RECORD(DeviceInfo)
};

/// Sent with a digest that can only be created with the game's key.
struct CmdSetDeviceInfoDesc : CmdDesc {
    DeviceInfo Info;
    bool IsValid = false; ///< for received messages: the digest is correct
    WIRE_RECORD(CmdSetDeviceInfoDesc)
};

struct CmdSetDeviceInfoAnswerDesc : CmdDesc {
    int32_t DeviceID = 0;
    std::string Password;
    uint64_t TimeStamp = 0;
    WIRE_RECORD(CmdSetDeviceInfoAnswerDesc)
};

}
