#pragma once

#include "base/Enum.h"
#include "core/collections/BXList.h"
#include "engine/assets/Asset.h"
#include "engine/render/Quality.h"
#include "engine/scene/Layers.h"
#include "game/data/kinds/Metagame.h"

ENUM(ShaderQuality, int32_t, Low, Hight)
ENUM(ShadowCombinedQuality, int32_t, Disabled, Low, Medium, High, VeryHigh)
/// No outlines, outlines drawn by materials, or also by highlighters.
ENUM(OutlineQuality, int32_t, None, Geometry, PixelAndGeometry)
ENUM(LightmapQuality, int32_t, Low = 1, Middle, High)
ENUM(WaterMode, int32_t, Simple, Reflective, Refractive)
FLAGS(DepthTextureMode, int32_t, Depth = 1, DepthNormals = 2, MotionVectors = 4)

struct ShadowSettings {
    ShadowCombinedQuality CombinedShadowQuality() const noexcept { return m_combinedQuality; }
    /// If the quality is unknown, logs it and changes nothing.
    void SetCombinedShadowQuality(ShadowCombinedQuality quality);
    engine::ShadowQuality ShadowQuality() const noexcept;
    int32_t ShadowResolution() const noexcept;              ///< 0 (low) to 3 (very high)
    int32_t ShadowProjection() const noexcept { return 0; } ///< has no effect

    int32_t BattleShadowDistance = 230, VillageShadowDistance = 70, InteriorShadowDistance = 40;
    bool operator==(const ShadowSettings&) const = default;
    RECORD(ShadowSettings)

private:
    ShadowCombinedQuality m_combinedQuality{};
};

struct BlurQuality {
    bool UseInBattle = false, UseInVillage = false;
    int32_t MaxBlurIteration = 2;
    // "HeaderPanel": the blur behind message boards. UseBlurMainCamera has no effect.
    bool UseBlurHeaderPanel = true, UseBlurMainCamera = true;
    int32_t MaxBlurIterationHeaderPanel = 3;
    bool operator==(const BlurQuality&) const = default;
    RECORD(BlurQuality)
};

struct PostEffectsQuality {
    bool EnableSunshafts = false, EnableEnginePostProcessingStack = false, EnableDecorationEffects = true;
    bool operator==(const PostEffectsQuality&) const = default;
    RECORD(PostEffectsQuality)
};

struct DecalsQuality {
    int32_t DecalPoolSize = 0;
    bool UseAlphaInDecals = true;
    int32_t DecalsLimit = 10; // per hit
    float ChanceGenerationCoef = 1;
    bool operator==(const DecalsQuality&) const = default;
    RECORD(DecalsQuality)
};

/// How far the objects of some layers are drawn.
struct LayerCulling {
    engine::LayerMask Layer;
    float Distance = 100;
    bool operator==(const LayerCulling&) const = default;
    RECORD(LayerCulling)
};

struct BattleLocationQuality {
    float TreeDistance = 80, TreeBillboardDistance = 0, DetailDistance = 50, PixelError = 15;
    bool DisableGrass = false, DisableGrassWaving = false, DisableWind = false;
    float FarClipPlane = 2000;
    ::DepthTextureMode DepthTextureMode{};
    BXList<LayerCulling> CameraCullingSettings; // if a layer has several entries, the last one counts
    float FogStartDistance = 0, FogEndDistance = 0;

    /// The visible distance of each layer; 0: up to the far plane.
    std::array<float, engine::Layers::Count> GetCameraLayerDistances() const;
    bool AreSettingsEquivalent(const BattleLocationQuality& other) const;
    bool operator==(const BattleLocationQuality&) const = default;
    RECORD(BattleLocationQuality)
};

struct BattleLocationQualityPair {
    ::ArenaType ArenaType{}; ///< 0 for all arenas without a variant of their own
    BattleLocationQuality LocationQuality;
    bool operator==(const BattleLocationQualityPair&) const = default;
    RECORD(BattleLocationQualityPair)
};

/// All values of a preset.
struct QualityValues {
    ShaderQuality Shaders{};
    bool HalfResTextures = false, HalfResolution = false;
    bool DisableLoadingScreen = false; // shows it without a picture
    ShadowSettings Shadows;
    BlurQuality Blur;
    PostEffectsQuality PostEffects;
    DecalsQuality Decals;
    BXList<BattleLocationQualityPair> BattleLocationVariants;
    OutlineQuality Outline = OutlineQuality::PixelAndGeometry;
    LightmapQuality Lightmap = LightmapQuality::Middle;
    bool AllowDirectionalLightmapInBattle = true;
    int32_t PixelLightCount = 0;
    int32_t AnisotropicFiltering = 0; // 0: off, 1: low, 2: maximum
    int32_t TargetFramerate = 30;
    bool SoftParticles = false;
    bool RealtimeReflectionProbes = false;
    bool EnablePathDrawer = false;
    bool DisableSomeEffects = false;
    bool DisablePets = false;
    WaterMode WaterQuality = WaterMode::Reflective; // in the village
    int32_t DeadPoolSize = 0;                       // number of bodies that stay
    float DelayToDisappearingDead = 0.1f;           // in seconds
    int32_t TorchDeadTime = 0; // seconds for which thrown javelins stay; torches disappear immediately
    float WeaponDeadTime = 0;  // seconds for which other weapons stay
    bool EnableHeadLookController = false;

    /// The designers' settings for the arena, or else those for all arenas.
    const BattleLocationQuality& LocationQualityOf(ArenaType arena) const;
    /// Values that only differ by a rounding error count as equal.
    bool IsEquivalent(const QualityValues& other) const;
    bool operator==(const QualityValues&) const = default;
};

/// A preset of quality and speed, made by designers.
class ZRQualitySettings : public engine::Asset, public QualityValues {
public:
    static constexpr const char* SoundQuality = "_high"; ///< not used: see SoundManager::ApplyQuality

    int32_t SettingsId() const noexcept { return _settingsId; }
    /// Localisation keys of its title and description.
    const std::string& LocalizationId() const noexcept { return _localizationId; }
    const std::string& DescriptionId() const noexcept { return _descriptionId; }
    /// Only copies the values, not the identity.
    virtual void CopyFrom(const ZRQualitySettings& other) { static_cast<QualityValues&>(*this) = other; }
    RECORD(ZRQualitySettings)

private:
    int32_t _settingsId = 0;
    std::string _localizationId = "default_quality_header", _descriptionId = "default_quality_desc";
};
