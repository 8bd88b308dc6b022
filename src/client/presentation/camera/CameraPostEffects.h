#pragma once

#include "client/presentation/camera/CameraStage.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/render/PictureEffect.h"

// What lies over the finished pictures of a battle's cameras, where the player's quality settings allow it.

/// On the follow camera: darker edges, which flash when its fighter is hit, and another look of the world while he is
/// unseen.
class CameraPostEffects final : public engine::Component, public engine::IPictureEffect, public ICameraPostEffects {
public:
    struct EffectsSettings {
        /// With the shader "Screen".
        struct Materials {
            base::Ref<engine::Material> StrongDamageMaterial, MediumDamageMaterial, WeakDamageMaterial;
            base::Ref<engine::Material> InvisEffectMaterial, VignetteMaterial;
            RECORD(Materials)
        };
        Materials UsedMaterials;
        float EffectDamageLifeTime = 0.3f; // seconds
        RECORD(EffectsSettings)
    };

    float Strength = 1; ///< of the flash, which the clips "camera_hit_weak", "..._medium" and "..._strong" fade

    void Init(CharacterHuman& character) override;
    void DeInit() override;
    void Tick() override;
    /// Follows another one from now on.
    void SetCharacter(CharacterHuman& character);
    RECORD(CameraPostEffects)

private:
    void OnEnabled() override;
    void OnPicture(engine::FinishedPicture& picture) override;
    void OnCharacterPunched(Character& target, Character& attacker, PunchInfo& punchInfo);
    void Flash(const base::Ref<engine::Material>& material, std::string_view clip);

    EffectsSettings m_effectsSettings;
    float m_lifePercent = 0.25f; // of his health: who loses that much was hit hard

    base::Weak<Character> m_player;
    base::Ref<engine::Material> m_currentMaterial; // of the last hit
    base::Ref<engine::Material> m_flash;           // it, as strong as it is now
    float m_currentEffectLifeTime = 0;
    ViewSubscriptions m_punches;
};

/// On other cameras: darker edges.
class CameraVignettePostEffect final : public engine::Component, public engine::IPictureEffect {
public:
    RECORD(CameraVignettePostEffect)

private:
    void OnEnabled() override;
    void OnPicture(engine::FinishedPicture& picture) override { picture.Through(*m_vignetteMaterial); }

    base::Ref<engine::Material> m_vignetteMaterial;
};
