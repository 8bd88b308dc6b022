#pragma once

#include "client/presentation/quality/ZRQualitySettings.h"

// Which preset a device gets until its player chooses one.

/// How fast graphics chips are known to be.
class GraphicCardsPerformance final : public engine::Asset {
public:
    struct GraphicCardInfo {
        std::string Name;
        float Fps = 0;
        RECORD(GraphicCardInfo)
    };
    BXList<GraphicCardInfo> GraphicCardInfos;

    /// 0 for an unknown one. Names may be written as people or as drivers do: "Adreno 630", "Adreno (TM) 630".
    float GetFps(std::string_view graphicsDeviceName) const;
    static std::string GetUnifiedGraphicsDeviceName(std::string_view name);
    RECORD(GraphicCardsPerformance)
};

/// What a device must have at least. What one doesn't tell, it has.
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
    BXList<ScreenParamsQualityPair> ScreenParamsQualityPairs; // the largest screen first
    RECORD(AndroidQualityTier)
};

/// What the devices of a platform are told apart by.
template <class T> struct PlatformQualityMapping {
    BXList<base::Ref<ZRQualitySettings>> AvailableSettings; // that players can choose
    BXList<T> QualityPairs;                                 // the fastest first
};

struct AndroidQualityMapping : PlatformQualityMapping<AndroidQualityTier> {
    base::Ref<ZRQualitySettings> FallbackSettings;

    const base::Ref<ZRQualitySettings>& GetQualitySettings(DeviceParams device, const ScreenParams& screen) const;
    RECORD(AndroidQualityMapping)
};

/// Devices that are known by their generation. The game runs on none.
struct IOSQualityPair {
    int32_t DeviceGeneration = 0;
    base::Ref<ZRQualitySettings> QualitySettings;
    RECORD(IOSQualityPair)
};
struct IOSQualityMapping : PlatformQualityMapping<IOSQualityPair> {
    static base::Ref<ZRQualitySettings> GetQualitySettings() { return nullptr; }
    RECORD(IOSQualityMapping)
};
