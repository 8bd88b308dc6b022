/*
 * Supplies the calculated parts of a graphics preset: values derived from the stored ones, the
 * choice of battle settings for an arena, and a comparison that tolerates rounding errors. The
 * derived values are worked out on each call, so nothing needs refreshing after a preset changes.
 * IsEquivalent compares the arena variants through AreSettingsEquivalent first, and both leave the
 * remaining fields to the default equality operator.
 */
#include "client/presentation/quality/ZRQualitySettings.h"

#include "base/Describe.h"
#include "logging/Logger.h"

DESCRIBE(ShadowSettings, PROPERTY(CombinedShadowQuality), BattleShadowDistance, VillageShadowDistance,
         InteriorShadowDistance)
DESCRIBE(BlurQuality, UseInBattle, UseInVillage, MaxBlurIteration, UseBlurHeaderPanel, UseBlurMainCamera,
         MaxBlurIterationHeaderPanel)
DESCRIBE(PostEffectsQuality, EnableSunshafts, EnableEnginePostProcessingStack, EnableDecorationEffects)
DESCRIBE(DecalsQuality, DecalPoolSize, UseAlphaInDecals, DecalsLimit, ChanceGenerationCoef)
DESCRIBE(LayerCulling, Layer, Distance)
DESCRIBE(BattleLocationQuality, TreeDistance, TreeBillboardDistance, DetailDistance, PixelError, DisableGrass,
         DisableGrassWaving, DisableWind, FarClipPlane, DepthTextureMode, CameraCullingSettings, FogStartDistance,
         FogEndDistance)
DESCRIBE(BattleLocationQualityPair, ArenaType, LocationQuality)
DESCRIBE(ZRQualitySettings, Base<engine::Asset>, _settingsId, _localizationId, _descriptionId, Shaders, HalfResTextures,
         HalfResolution, DisableLoadingScreen, Shadows, Blur, PostEffects, Decals, BattleLocationVariants, Outline,
         Lightmap, AllowDirectionalLightmapInBattle, PixelLightCount, AnisotropicFiltering, TargetFramerate,
         SoftParticles, RealtimeReflectionProbes, EnablePathDrawer, DisableSomeEffects, DisablePets, WaterQuality,
         DeadPoolSize, DelayToDisappearingDead, TorchDeadTime, WeaponDeadTime, EnableHeadLookController)

void ShadowSettings::SetCombinedShadowQuality(ShadowCombinedQuality quality) {
    // A number cast to the enum may match none of its values and then has no name. It must not be
    // stored, because ShadowResolution calculates with the number.
    if (base::EnumName(quality).empty())
        BX::Core::Logger::LogError("Unknown shadow quality: " + base::EnumText(quality));
    else
        m_combinedQuality = quality;
}

engine::ShadowQuality ShadowSettings::ShadowQuality() const noexcept {
    return m_combinedQuality == ShadowCombinedQuality::Disabled ? engine::ShadowQuality::Off
                                                                : engine::ShadowQuality::Soft;
}
// Disabled (0) would give -1 and is raised to 0, the same as Low (1); VeryHigh (4) gives 3.
int32_t ShadowSettings::ShadowResolution() const noexcept { return std::max(int32_t(m_combinedQuality) - 1, 0); }

std::array<float, engine::Layers::Count> BattleLocationQuality::GetCameraLayerDistances() const {
    std::array<float, engine::Layers::Count> distances{};
    for (const LayerCulling& culling : CameraCullingSettings)
        for (int32_t layer = 0; layer < engine::Layers::Count; layer++)
            if (culling.Layer.Has(layer)) distances[size_t(layer)] = culling.Distance;
    return distances;
}

const BattleLocationQuality& QualityValues::LocationQualityOf(ArenaType arena) const {
    // The first pass looks for the arena itself and the second for the general variant, so a
    // specific one wins wherever it stands in the list. Among duplicates the first counts.
    for (const ArenaType candidate : {arena, ArenaType{}})
        for (const auto& [type, quality] : BattleLocationVariants)
            if (type == candidate) return quality;
    // Created on first use and never destroyed, so the returned reference stays valid until the
    // program ends.
    static const BattleLocationQuality& defaultQuality = *new BattleLocationQuality;
    return defaultQuality;
}

// ---- Comparing

/// Copies the other value if it only differs by a rounding error.
static void RemoveRoundingError(float& value, float other) {
    // The tolerance is a millionth of the larger magnitude: at 80 it is 0.00008, so 80.00005
    // counts as 80 but 80.001 does not. The tiny lower limit keeps it above zero when both values
    // are 0.
    const float tolerance =
        std::max(0.000001f * std::max(std::abs(value), std::abs(other)), std::numeric_limits<float>::denorm_min() * 8);
    if (std::abs(value - other) < tolerance) value = other;
}

bool BattleLocationQuality::AreSettingsEquivalent(const BattleLocationQuality& other) const {
    // Only the copy is adjusted. A float member that is missing from this list is compared
    // exactly, as are the distances in CameraCullingSettings.
    BattleLocationQuality adjusted = *this;
    for (float BattleLocationQuality::*member :
         {&BattleLocationQuality::TreeDistance, &BattleLocationQuality::TreeBillboardDistance,
          &BattleLocationQuality::DetailDistance, &BattleLocationQuality::PixelError,
          &BattleLocationQuality::FarClipPlane, &BattleLocationQuality::FogStartDistance,
          &BattleLocationQuality::FogEndDistance})
        RemoveRoundingError(adjusted.*member, other.*member);
    return adjusted == other;
}

bool QualityValues::IsEquivalent(const QualityValues& other) const {
    const auto isEquivalentVariant = [](const BattleLocationQualityPair& a, const BattleLocationQualityPair& b) {
        return a.ArenaType == b.ArenaType && a.LocationQuality.AreSettingsEquivalent(b.LocationQuality);
    };
    // The variants must also agree in number and order.
    if (!std::ranges::equal(BattleLocationVariants, other.BattleLocationVariants, isEquivalentVariant)) return false;
    QualityValues adjusted = *this;
    // The variants have already passed. Without this copy, the exact comparison below would reject
    // their rounding errors.
    adjusted.BattleLocationVariants = other.BattleLocationVariants;
    RemoveRoundingError(adjusted.DelayToDisappearingDead, other.DelayToDisappearingDead);
    RemoveRoundingError(adjusted.WeaponDeadTime, other.WeaponDeadTime);
    RemoveRoundingError(adjusted.Decals.ChanceGenerationCoef, other.Decals.ChanceGenerationCoef);
    return adjusted == other;
}
