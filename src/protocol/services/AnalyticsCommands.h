#pragma once

#include "base/Guid.h"
#include "net/core/CmdDesc.h"

// What the analytics service is told. It listens at the host of the village.

namespace BX::Analytics {

using Network::CmdDesc;

ENUM(ReportState, uint8_t, NotProcessed = 1, TaskCreated = 2, Resolved = 4)

/// A report of something that went wrong at a player's. It has no answer: what is asked after it on the same
/// connection is answered when the service has it.
struct CmdSendCrashLogDesc : CmdDesc {
    std::string Message;
    base::DateTime UtcTime;
    std::string GameName, ClientVersion, UUID, Language, OSVersion, DevicePlatform;
    int64_t FreeDriveSpace = 0, FreeMemory = 0; ///< the other way round: the service has always had them so
    std::string Sender;
    ReportState State = ReportState::NotProcessed;
    WIRE_RECORD(CmdSendCrashLogDesc)
};

/// The device that the player plays on.
struct DeviceInfo {
    int32_t DeviceID = -1; ///< as the service calls it
    std::string Platform, Language;
    int32_t CPUCount = 0, CPUFrequency = 0, MemoryTotal = 0;
    std::string GraphicsName, DeviceName, OSVersion, Model, BuildVersion, FacebookID, IMEI, WifiMAC, BluetoothMAC,
        PushToken;
    bool DevInstallationMode = false;
    std::string AdvertisingID, GameCenterID, VendorID, HardwareID, SerialNumber, AndroidID;
    std::string Password; ///< that the service has given to this device
    uint64_t TimeStamp = 0;
    std::string Engine3dUniqueID, DisplayResolution, QualityName;
    base::Guid PrivacyPolicyEventId;
    float DPI = 0;
    std::string DeferredAppLinkTargetUrl, DeferredAppLinkRawResult;
    WIRE_RECORD(DeviceInfo)
};

/// On its way it has a digest with it, which only holders of the key can make.
struct CmdSetDeviceInfoDesc : CmdDesc {
    DeviceInfo Info;
    bool IsValid = false; ///< of a received one: it came as it was sent
    WIRE_RECORD(CmdSetDeviceInfoDesc)
};

struct CmdSetDeviceInfoAnswerDesc : CmdDesc {
    int32_t DeviceID = 0;
    std::string Password;
    uint64_t TimeStamp = 0;
    WIRE_RECORD(CmdSetDeviceInfoAnswerDesc)
};

}
