#include "client/presentation/quality/DeviceTiers.h"

#include "base/Describe.h"
#include "base/Text.h"

DESCRIBE(GraphicCardsPerformance::GraphicCardInfo, Name, Fps)
DESCRIBE(GraphicCardsPerformance, Base<engine::Asset>, GraphicCardInfos)
DESCRIBE(DeviceParams, CPUFrequency, MemorySize, Fps)
DESCRIBE(Resolution, Width, Height)
DESCRIBE(ScreenParams, Resolution, DPI)
DESCRIBE(ScreenParamsQualityPair, ScreenParams, QualitySettings)
DESCRIBE(AndroidQualityTier, Params, ScreenParamsQualityPairs)
DESCRIBE(AndroidQualityMapping, AvailableSettings, QualityPairs, FallbackSettings)
DESCRIBE(IOSQualityPair, DeviceGeneration, QualitySettings)
DESCRIBE(IOSQualityMapping, AvailableSettings, QualityPairs)

std::string GraphicCardsPerformance::GetUnifiedGraphicsDeviceName(std::string_view name) {
    std::string unified = base::ToLower(name);
    for (const std::string_view noise : {" (tm)", " / chainfire3d", " ", "-"})
        unified = base::Replace(unified, noise, "");
    return unified;
}

float GraphicCardsPerformance::GetFps(std::string_view graphicsDeviceName) const {
    const std::string unifiedName = GetUnifiedGraphicsDeviceName(graphicsDeviceName);
    for (const GraphicCardInfo& card : GraphicCardInfos)
        if (GetUnifiedGraphicsDeviceName(card.Name) == unifiedName) return card.Fps;
    return 0;
}

const base::Ref<ZRQualitySettings>& AndroidQualityMapping::GetQualitySettings(DeviceParams device,
                                                                              const ScreenParams& screen) const {
    // Unknown values count as sufficient.
    if (device.Fps <= 0) device.Fps = std::numeric_limits<float>::max();
    if (device.CPUFrequency < 1) device.CPUFrequency = std::numeric_limits<int32_t>::max();
    if (device.MemorySize < 1) device.MemorySize = std::numeric_limits<int32_t>::max();
    for (const auto& [minimum, pairs] : QualityPairs) {
        if (device.Fps < minimum.Fps || device.CPUFrequency < minimum.CPUFrequency ||
            device.MemorySize < minimum.MemorySize)
            continue;
        for (const auto& [minScreen, settings] : pairs)
            if (screen.Resolution.PixelsCount() >= minScreen.Resolution.PixelsCount() && screen.DPI >= minScreen.DPI)
                return settings;
    }
    return FallbackSettings;
}
