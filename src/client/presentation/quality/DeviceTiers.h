#pragma once

#include "client/presentation/quality/ZRQualitySettings.h"

// Selects the preset that a device uses until its player chooses one.

/// Known speeds of graphics chips.
class GraphicCardsPerformance final : public engine::Asset {
public:
    struct GraphicCardInfo {
        std::string Name;
        float Fps = 0;
        RECORD(GraphicCardInfo)
    };
    BXList<GraphicCardInfo> GraphicCardInfos;

    /// 0 for an unknown chip. Names can be written as people or as drivers write them: "Adreno 630", "Adreno (TM) 630".
    float GetFps(std::string_view graphicsDeviceName) const;
    static std::string GetUnifiedGraphicsDeviceName(std::string_view name);
    RECORD(GraphicCardsPerformance)
};

/// What a device offers, or the minimum for a tier. Values that a device doesn't report count as sufficient.
struct DeviceParams {
    int32_t CPUFrequency = 0; // in megahertz
    int32_t MemorySize = 0;   // in megabytes
    float Fps = 0;
    RECORD(DeviceParams)
};

struct Resolution {
    int32_t Width = 0, Height = 0;
    int32_t PixelsCount() const noexcept { return Width * Height; }
    RECORD(Resolution)
};

struct ScreenParams {
    ::Resolution Resolution;
    int32_t DPI = 0;
    RECORD(ScreenParams)
};

struct ScreenParamsQualityPair {
    ::ScreenParams ScreenParams;
    base::Ref<ZRQualitySettings> QualitySettings;
    RECORD(ScreenParamsQualityPair)
};

struct AndroidQualityTier {
    DeviceParams Params;
    BXList<ScreenParamsQualityPair> ScreenParamsQualityPairs; // largest screen first
    RECORD(AndroidQualityTier)
};

/// How the devices of a platform are distinguished.
template <class T> struct PlatformQualityMapping {
    BXList<base::Ref<ZRQualitySettings>> AvailableSettings; // that players can choose
    BXList<T> QualityPairs;                                 // fastest first
};

/// Also used on Linux.
struct AndroidQualityMapping : PlatformQualityMapping<AndroidQualityTier> {
    base::Ref<ZRQualitySettings> FallbackSettings;

    const base::Ref<ZRQualitySettings>& GetQualitySettings(DeviceParams device, const ScreenParams& screen) const;
    RECORD(AndroidQualityMapping)
};

/// Identifies devices by their generation. The game runs on none of them.
struct IOSQualityPair {
    int32_t DeviceGeneration = 0;
    base::Ref<ZRQualitySettings> QualitySettings;
    RECORD(IOSQualityPair)
};
struct IOSQualityMapping : PlatformQualityMapping<IOSQualityPair> {
    static base::Ref<ZRQualitySettings> GetQualitySettings() { return nullptr; }
    RECORD(IOSQualityMapping)
};
