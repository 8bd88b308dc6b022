#pragma once

#include "client/presentation/camera/CameraStage.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/render/PictureEffect.h"

// Full-screen effects of cameras, where the player's quality settings allow them.

/// On the follow camera: a vignette, which flashes when the character is hit, and another look of the whole image while
/// the character is invisible.
class CameraPostEffects final : public engine::Component, public engine::IPostEffect, public ICameraPostEffects {
public:
    struct EffectsSettings {
        /// They use the shader "Screen".
        struct Materials {
            base::Ref<engine::Material> StrongDamageMaterial, MediumDamageMaterial, WeakDamageMaterial;
            base::Ref<engine::Material> InvisEffectMaterial, VignetteMaterial;
            RECORD(Materials)
        };
        Materials UsedMaterials;
        float EffectDamageLifeTime = 0.3f; // seconds
        RECORD(EffectsSettings)
    };

    float Strength = 1; ///< of the flash; the clips "camera_hit_weak", "..._medium" and "..._strong" fade it

    void Init(CharacterHuman& character) override;
    void DeInit() override;
    void Tick() override;
    /// Switches to another character.
    void SetCharacter(CharacterHuman& character);
    RECORD(CameraPostEffects)

private:
    void OnEnabled() override;
    void OnPostProcess(engine::PostEffectTarget& picture) override;
    void OnCharacterPunched(Character& target, Character& attacker, PunchInfo& punchInfo);
    void ShowHit(const base::Ref<engine::Material>& material, std::string_view clip);

    EffectsSettings m_effectsSettings;
    float m_lifePercent = 0.25f; // fraction of the health; a hit that takes at least this much is a strong one

    base::Weak<Character> m_player;
    base::Ref<engine::Material> m_currentMaterial; // of the last hit
    base::Ref<engine::Material> m_flash;           // the same, at its current strength
    float m_currentEffectLifeTime = 0;
    ViewSubscriptions m_punches;
};

/// On a battle's other cameras, and on the flight over the village: a vignette.
class CameraVignettePostEffect final : public engine::Component, public engine::IPostEffect {
public:
    RECORD(CameraVignettePostEffect)

private:
    void OnEnabled() override;
    void OnPostProcess(engine::PostEffectTarget& picture) override { picture.Apply(*m_vignetteMaterial); }

    base::Ref<engine::Material> m_vignetteMaterial;
};
