#pragma once

#include "engine/device/Device.h"

namespace BX::Analytics::Client {

/// Information about the device and this build. Thread-safe.
struct BXInfoHelperCombo {
    static constexpr const char* GameName = "Rimehold";
    static constexpr const char* BundleIdentifier = "rimehold"; ///< the program's name for the operating system
    static const std::string& BundleVersion() { return Facts().ApplicationVersion; }
    /// Returns the last number of the version: 381 for "1.24.381". Throws FormatException if there is none.
    static int32_t GetBuildVersion();

    static const std::string& DevicePlatform() { return Facts().Platform; }
    static engine::SystemLanguage SystemLanguage() { return Facts().Language; }
    static const std::string& DeviceModel() { return Facts().Model; }
    static const std::string& DeviceManufacturer() { return Facts().Manufacturer; }
    static const std::string& DeviceUID() { return Facts().UniqueId; }
    static const std::string& DeviceName() { return Facts().Name; }
    static const std::string& GraphicDeviceName() { return Facts().Graphics; }
    static const std::string& OperationSystem() { return Facts().System; }
    static const std::string& CPU() { return Facts().Processor; }
    static int32_t CPUCount() { return Facts().ProcessorCount; }
    static int32_t CPUFrequency() { return Facts().ProcessorMhz; }
    static int32_t SystemMemory() { return Facts().MemoryMb; }
    static int64_t FreeSystemMemorySize() { return engine::Device::Current().FreeMemory(); }
    static int64_t FreeInternalMemory() { return engine::Device::Current().FreeStorage(); }
    /// The name of the device in the network.
    static const std::string& MachineName() { return Facts().Name; }

    // Hardware and advertising identifiers. Phones have them; here they are always empty.
    static std::string Imei() { return {}; }
    static std::string DeviceID() { return {}; }
    static std::string WifiMAC() { return {}; }
    static std::string BluetoothMAC() { return {}; }
    static std::string DeviceSerialNumber() { return {}; }
    static std::string AdvertisingIdentifier() { return {}; }
    static std::string AndroidID() { return {}; }
    static std::string VendorId() { return {}; }

private:
    static const engine::DeviceFacts& Facts() { return engine::Device::Current().Facts; }
};

}

using BX::Analytics::Client::BXInfoHelperCombo;
