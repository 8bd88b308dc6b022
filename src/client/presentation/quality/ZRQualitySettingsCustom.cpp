/*
 * Keeps the player's own preset in two sets of values, the current ones inherited from
 * QualityValues and the pending ones in m_pending, and stores the current ones on the device.
 * Tables link each stored key to its field, and the same tables serve editing, saving and loading.
 * An edit changes m_pending, ApplyPending copies that over the current values, and Save writes the
 * current values out. PopulateSettings has to come first, because it fills both sets from a
 * complete preset and Load only replaces the values that have a key.
 */
#include "client/presentation/quality/ZRQualitySettingsCustom.h"

#include "base/Describe.h"
#include "core/storage/ILocalPrefs.h"

using BX::Core::Engine::LocalPrefs;

DESCRIBE(ZRQualitySettingsCustom, Base<ZRQualitySettings>)

// ---- The values that the player can change, and the keys under which they are stored on the device

namespace {

// The references let one table entry work on either the pending or the current values. Both uses
// share the single m_sharedSettings.
struct EditedSettings {
    QualityValues& Values;
    ZRQualitySettingsCustom::BattleLocationSharedSettings& Shared;
};

// A setting that is reached through a reference to its field. Key is both the name that callers
// pass in and the name in the device's storage.
template <class T> struct Choice {
    std::string_view Key;
    T& (*Field)(EditedSettings edited);
    T BattleLocationQuality::*ArenaField = nullptr; // also receives the value

    // With ArenaField, the value goes into the variant of every arena as well as the shared field,
    // so that LocationQualityOf returns it whichever variant it picks.
    void Set(EditedSettings edited, T value) const {
        Field(edited) = value;
        if (!ArenaField) return;
        for (BattleLocationQualityPair& variant : edited.Values.BattleLocationVariants)
            variant.LocationQuality.*ArenaField = value;
    }
};

// Uses a getter and a setter instead of a reference, because some of these values are enums and
// the shadow quality can only be changed through its checked setter. Both limits are inclusive.
struct NumberChoice {
    std::string_view Key;
    int32_t Lowest, Highest;
    int32_t (*Get)(const QualityValues& values);
    void (*Set)(QualityValues& values, int32_t value);
};

// The keys are names in the device's storage: if one is renamed, the value that was stored under
// the old name is no longer found.
const Choice<bool> Switches[] = {
    {"HalfResTexturesSettingsString", [](EditedSettings e) -> bool& { return e.Values.HalfResTextures; }},
    {"HalfResolutionSettingsString", [](EditedSettings e) -> bool& { return e.Values.HalfResolution; }},
    {"BlurUseInVillageSettingsString", [](EditedSettings e) -> bool& { return e.Values.Blur.UseInVillage; }},
    {"PostEffectsEnableSunshaftsSettingsString",
     [](EditedSettings e) -> bool& { return e.Values.PostEffects.EnableSunshafts; }},
    {"PostEffectsEnableEnginePostProcessingStack",
     [](EditedSettings e) -> bool& { return e.Values.PostEffects.EnableEnginePostProcessingStack; }},
    {"PostEffectsEnableDecorationEffectsSettingsString",
     [](EditedSettings e) -> bool& { return e.Values.PostEffects.EnableDecorationEffects; }},
    {"EnableHeadLookControllerSettingsString",
     [](EditedSettings e) -> bool& { return e.Values.EnableHeadLookController; }},
    {"DisableGrassSettingsString", [](EditedSettings e) -> bool& { return e.Shared.DisableGrass; },
     &BattleLocationQuality::DisableGrass},
    {"DisableWindSettingsString", [](EditedSettings e) -> bool& { return e.Shared.DisableWind; },
     &BattleLocationQuality::DisableWind},
};

// The limits of the enum entries are their first and last values, so a new enum value also needs a
// new limit here. The lightmap quality starts at 1.
const NumberChoice Numbers[] = {
    {"VillageWaterSettingsString", 0, 2, [](const QualityValues& q) { return int32_t(q.WaterQuality); },
     [](QualityValues& q, int32_t value) { q.WaterQuality = WaterMode(value); }},
    {"AnisotropicFilteringSettingsString", 0, 2, [](const QualityValues& q) { return q.AnisotropicFiltering; },
     [](QualityValues& q, int32_t value) { q.AnisotropicFiltering = value; }},
    {"ShadowQualitySettingsString", 0, 4,
     [](const QualityValues& q) { return int32_t(q.Shadows.CombinedShadowQuality()); },
     [](QualityValues& q, int32_t value) { q.Shadows.SetCombinedShadowQuality(ShadowCombinedQuality(value)); }},
    {"LightmapQualitySettingsString", 1, 3, [](const QualityValues& q) { return int32_t(q.Lightmap); },
     [](QualityValues& q, int32_t value) { q.Lightmap = LightmapQuality(value); }},
    {"TargetFramerate", 30, 60, [](const QualityValues& q) { return q.TargetFramerate; },
     [](QualityValues& q, int32_t value) { q.TargetFramerate = value; }},
};

const Choice<float> DetailDistance{"DetailDistanceSettingsString",
                                   [](EditedSettings e) -> float& { return e.Shared.DetailDistance; },
                                   &BattleLocationQuality::DetailDistance};
// Has no table entry because it is edited as a float but kept and stored as an integer.
constexpr std::string_view ShadowDistanceKey = "ShadowDistanceSettingsString";

/// The error mentions benchmarks because players test these settings in a benchmark battle.
template <class Choices> const auto& FindChoice(const Choices& choices, std::string_view key, const char* kind) {
    for (const auto& choice : choices)
        if (choice.Key == key) return choice;
    throw base::ArgumentException("Unknown " + std::string(kind) + " benchmark quality parameter: " + std::string(key));
}

}

void ZRQualitySettingsCustom::UpdatePendingSettings(std::string_view paramName, bool value) {
    // An unknown name throws here, before anything has changed and before the event is raised.
    FindChoice(Switches, paramName, "boolean").Set({m_pending, m_sharedSettings}, value);
    EventPendingStateChanged.SafeInvoke();
}

void ZRQualitySettingsCustom::UpdatePendingSettings(std::string_view paramName, int32_t value) {
    const NumberChoice& choice = FindChoice(Numbers, paramName, "integer");
    // A value outside the limits leaves the old one in place: 90 for TargetFramerate, whose limit
    // is 60, changes nothing.
    if (value >= choice.Lowest && value <= choice.Highest) choice.Set(m_pending, value);
    EventPendingStateChanged.SafeInvoke();
}

void ZRQualitySettingsCustom::UpdatePendingSettings(std::string_view paramName, float value) {
    // The cast drops the fraction, so 99.9 becomes 99.
    if (paramName == ShadowDistanceKey)
        m_pending.Shadows.BattleShadowDistance = int32_t(value);
    else
        FindChoice(std::span(&DetailDistance, 1), paramName, "float").Set({m_pending, m_sharedSettings}, value);
    EventPendingStateChanged.SafeInvoke();
}

// Writes the current values, not the pending ones, which is why SavePending applies those first.
// Switches are stored as 1 or 0.
void ZRQualitySettingsCustom::Save() {
    auto& prefs = LocalPrefs();
    for (const auto& choice : Switches) prefs.SetInt(choice.Key, choice.Field({*this, m_sharedSettings}));
    for (const auto& choice : Numbers) prefs.SetInt(choice.Key, choice.Get(*this));
    prefs.SetFloat(DetailDistance.Key, m_sharedSettings.DetailDistance);
    prefs.SetInt(ShadowDistanceKey, Shadows.BattleShadowDistance);
}

// Passes each present value as the fallback for its key, so the fields must already hold sensible
// values. Settings without a key, such as the size of the decal pool, are left alone.
void ZRQualitySettingsCustom::Load() {
    const auto& prefs = LocalPrefs();
    const EditedSettings edited{*this, m_sharedSettings};
    for (const auto& choice : Switches) choice.Set(edited, prefs.GetInt(choice.Key, choice.Field(edited)) == 1);
    for (const auto& choice : Numbers) choice.Set(*this, prefs.GetInt(choice.Key, choice.Get(*this)));
    // Set, unlike a plain assignment, also updates the variant of each arena.
    DetailDistance.Set(edited, prefs.GetFloat(DetailDistance.Key, m_sharedSettings.DetailDistance));
    Shadows.BattleShadowDistance = prefs.GetInt(ShadowDistanceKey, Shadows.BattleShadowDistance);
}

// ---- Current and pending values

void ZRQualitySettingsCustom::CopyFrom(const ZRQualitySettings& other) { CopyValues(other, other.SettingsId()); }

// Replaces the values but not the preset's own ID and texts; the ID of the source is only
// remembered as the base.
void ZRQualitySettingsCustom::CopyValues(const QualityValues& values, int32_t baseId) {
    static_cast<QualityValues&>(*this) = values;
    m_baseSettingsId = baseId;
    // Takes the shared values from the general variant, so that they match the new preset. If the
    // preset has none, they stay as they were.
    for (const auto& [arena, quality] : BattleLocationVariants)
        if (arena == ::ArenaType{}) // for all arenas without a variant of their own
            m_sharedSettings = {quality.DetailDistance, quality.DisableGrass, quality.DisableWind};
}

// The order matters: the default preset supplies the fallbacks for Load, and the pending values
// are copied last so that they start out equal to the result.
void ZRQualitySettingsCustom::PopulateSettings(bool loadSettings, const ZRQualitySettings& defaultSettings) {
    CopyFrom(defaultSettings);
    if (loadSettings) Load();
    m_pending = *this;
    m_pendingBaseId = m_baseSettingsId;
}

void ZRQualitySettingsCustom::UpdatePendingSettings(const ZRQualitySettings& settings) {
    // Copies only the QualityValues part. The current values stay in use until ApplyPending.
    m_pending = settings;
    m_pendingBaseId = settings.SettingsId();
}

// The pending values carry no ID, so the base ID is kept beside them and passed separately.
void ZRQualitySettingsCustom::ApplyPending() { CopyValues(m_pending, m_pendingBaseId); }

void ZRQualitySettingsCustom::SavePending() {
    ApplyPending();
    LocalPrefs().SetInt(CustomQualityBaseIdSettingsString, m_baseSettingsId);
    Save();
}

// Load overwrites the current values too, so a change that was applied but not saved is undone
// wherever a stored value exists.
void ZRQualitySettingsCustom::RevertPending() {
    Load();
    m_pending = *this;
    m_pendingBaseId = m_baseSettingsId;
}
