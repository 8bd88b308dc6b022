/*
 * Serializes crash reports and device information for the analytics service. Most messages are
 * described by their field lists, but CmdSetDeviceInfoDesc is written by hand because a digest
 * follows its info.
 */
#include "protocol/services/AnalyticsCommands.h"

#include "base/DescribeWire.h"
#include "game/data/web/ZRCryptoUtils.h"

namespace BX::Analytics {

DESCRIBE_WIRE(CmdSendCrashLogDesc, Base<CmdDesc>, Message, UtcTime, GameName, ClientVersion, UUID, Language, OSVersion,
              DevicePlatform, FreeDriveSpace, FreeMemory, Sender, As<uint8_t>(State))
MESSAGE(CmdSendCrashLogDesc, 5900)

DESCRIBE_WIRE(CmdSetDeviceInfoAnswerDesc, Base<CmdDesc>, DeviceID, Secret(Password), TimeStamp)
MESSAGE(CmdSetDeviceInfoAnswerDesc, 5901)

DESCRIBE_WIRE(DeviceInfo, DeviceID, Platform, Language, CPUCount, CPUFrequency, MemoryTotal, GraphicsName, DeviceName,
              OSVersion, Model, BuildVersion, FacebookID, IMEI, WifiMAC, BluetoothMAC, Secret(PushToken),
              DevInstallationMode, AdvertisingID, GameCenterID, VendorID, HardwareID, SerialNumber, AndroidID,
              Secret(Password), TimeStamp, Engine3dUniqueID, DisplayResolution, QualityName, PrivacyPolicyEventId, DPI,
              DeferredAppLinkTargetUrl, DeferredAppLinkRawResult)

DESCRIBE(CmdSetDeviceInfoDesc, Base<CmdDesc>, Info)
MESSAGE(CmdSetDeviceInfoDesc, 5902)

static base::Bytes DigestOf(const base::BinaryWriter& info) {
    using namespace ZR_Core;
    // Without a hash the digest is empty, which ReadFrom treats as incorrect.
    return ZRCryptoUtils::GetHash(info.Written(), DataType::DeviceInfo).value_or(base::Bytes());
}

// Serializes Info into a buffer of its own first, so that the digest covers exactly the bytes that
// are sent.
void CmdSetDeviceInfoDesc::WriteTo(base::BinaryWriter& writer) const {
    base::BinaryWriter info;
    info.Write(Info);
    writer.WriteBytes(info.Written());
    writer.Write(DigestOf(info));
}

// Computes the digest from Info written again, not from the received bytes, so reading and writing
// DeviceInfo must reproduce the same bytes. A wrong digest doesn't throw; it leaves IsValid false.
void CmdSetDeviceInfoDesc::ReadFrom(base::BinaryReader& reader) {
    reader.Read(Info);
    base::BinaryWriter info;
    info.Write(Info);
    const auto digest = reader.Read<base::Bytes>();
    // Two empty digests would be equal, hence the separate test.
    IsValid = !digest.empty() && digest == DigestOf(info);
}

}
