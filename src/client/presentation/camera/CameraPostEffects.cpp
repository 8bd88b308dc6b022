/*
 * Chooses one full-screen material per frame for the follow camera. A hit on the watched character
 * picks a material and a clip, and unless it is blocked it also starts a countdown. Tick runs the
 * countdown down, and OnPostProcess reads it to decide between the invisibility look, a flash
 * mixed over the vignette, and the plain vignette. OnEnabled checks the materials beforehand, so
 * drawing dereferences them without a test. The vignette component at the end makes the same check
 * once and then draws a single material.
 */
#include "client/presentation/camera/CameraPostEffects.h"

#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "client/presentation/battle/RendererObject.h"
#include "core/utils/Singleton.h"
#include "engine/animation/Animation.h"
#include "engine/routine/Time.h"
#include "game/battle/combat/PunchInfo.h"
#include "logging/Logger.h"

using BX::Core::Logger;
using BX::Core::SingletonManual;
using BX::Core::Engine::InitUtils;

DESCRIBE(CameraPostEffects::EffectsSettings::Materials, StrongDamageMaterial, MediumDamageMaterial, WeakDamageMaterial,
         InvisEffectMaterial, VignetteMaterial)
DESCRIBE(CameraPostEffects::EffectsSettings, UsedMaterials, EffectDamageLifeTime)
DESCRIBE(CameraPostEffects, Base<engine::Component>, m_effectsSettings, m_lifePercent, Strength)
DESCRIBE(CameraVignettePostEffect, Base<engine::Component>, m_vignetteMaterial)

static bool IsUsable(const base::Ref<engine::Material>& material) {
    // The reference is tested first, so an unset material counts as unusable and is not
    // dereferenced.
    return material && material->GetShader().Kind == engine::ShaderKind::Screen;
}

// ---- On the follow camera

void CameraPostEffects::OnEnabled() {
    m_currentEffectLifeTime = 0;
    const auto quality = SingletonManual<ICameraQuality>::Instance();
    // The names bind by position, so a material added to the struct must be added here too.
    const auto& [strong, medium, weak, invisible, vignette] = m_effectsSettings.UsedMaterials;
    // In spite of its name, UseBlurInBattle is the setting for all full-screen effects in battles.
    if ((quality && !quality->UseBlurInBattle()) || !IsUsable(strong) || !IsUsable(medium) || !IsUsable(weak) ||
        !IsUsable(invisible) || !IsUsable(vignette))
        SetOn(false);
}

void CameraPostEffects::Init(CharacterHuman& character) {
    InitUtils::ValidateInit(*this);
    SetCharacter(character);
}
void CameraPostEffects::DeInit() {
    InitUtils::ValidateDeInit(*this);
    m_punches.Clear();
    m_player = nullptr;
}
void CameraPostEffects::SetCharacter(CharacterHuman& character) {
    m_punches.Clear();
    // Held weakly, so the effects don't keep a character alive that the battle has dropped.
    m_player = base::Weak<Character>(&character);
    m_punches.Add(character.EventCharacterPunched, Method<&CameraPostEffects::OnCharacterPunched>(this));
}

// May run below zero, as only the sign matters. At 50 frames per second, 0.3 seconds last about 15
// frames.
void CameraPostEffects::Tick() { m_currentEffectLifeTime -= engine::Time::FrameTime(); }

/// A blocked hit doesn't start a new flash. It only changes the colour and strength of one that is still visible.
void CameraPostEffects::OnCharacterPunched(Character& target, Character&, PunchInfo& punchInfo) {
    const auto& materials = m_effectsSettings.UsedMaterials;
    if (punchInfo.m_beBlocked) return ShowHit(materials.WeakDamageMaterial, "camera_hit_weak");
    // Restarts the full time; quick hits don't add up.
    m_currentEffectLifeTime = m_effectsSettings.EffectDamageLifeTime;
    // With a maximum of 4000 and a fraction of 0.25, 1000 damage is strong and 999 is medium.
    if (punchInfo.m_damageDone >= target.HealthController->MaxHealth() * m_lifePercent)
        ShowHit(materials.StrongDamageMaterial, "camera_hit_strong");
    else
        ShowHit(materials.MediumDamageMaterial, "camera_hit_medium");
}

void CameraPostEffects::ShowHit(const base::Ref<engine::Material>& material, std::string_view clip) {
    // Stored before the animation is looked up, so the colour also changes on an object that has
    // none.
    m_currentMaterial = material;
    const auto animation = GetObject().Get<engine::Animation>();
    if (!animation) return;
    animation->Rewind(clip);
    animation->Play(clip);
}

static void Mix(engine::Material& result, const engine::Material& from, const engine::Material& to, float part) {
    using Key = engine::PropertyBlock::Key;
    static const Key numbers[] = {"_Vignette", "_Desaturation"}, color = "_VignetteColor";
    for (const Key& number : numbers) result.SetNumber(number, std::lerp(from.Number(number), to.Number(number), part));
    result.SetColor(color, RendererUtils::Mix(from.ColorOf(color), to.ColorOf(color), part));
}

void CameraPostEffects::OnPostProcess(engine::PostEffectTarget& picture) {
    const auto& materials = m_effectsSettings.UsedMaterials;
    const auto player = m_player.Lock();
    // Tested before the countdown, so invisibility hides a flash that is still running.
    if (player && player->InvisibilityState() == InvisibilityState::Invisible)
        return picture.Apply(*materials.InvisEffectMaterial);
    if (!player || m_currentEffectLifeTime <= 0) return picture.Apply(*materials.VignetteMaterial);
    // Made at the first flash and then reused. Mixing into a separate material leaves the
    // configured ones unchanged.
    if (!m_flash) m_flash = base::Make<engine::Material>("Screen");
    Mix(*m_flash, *materials.VignetteMaterial, *m_currentMaterial, Strength);
    picture.Apply(*m_flash);
}

// ---- On other cameras

void CameraVignettePostEffect::OnEnabled() {
    const auto quality = SingletonManual<ICameraQuality>::Instance();
    // Either setting is enough, because the component serves battle and village cameras alike.
    if (IsUsable(m_vignetteMaterial) && (!quality || quality->UseBlurInBattle() || quality->UseBlurInVillage())) return;
    if (IsUsable(m_vignetteMaterial))
        Logger::Log("VignettePostEffects: Disabled in quality Manager");
    else
        Logger::LogWarning("VignettePostEffects: Some of the shaders on ImageEffects is not supported");
    SetOn(false);
}
