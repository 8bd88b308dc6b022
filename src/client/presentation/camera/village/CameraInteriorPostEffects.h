#pragma once

#include "engine/render/PictureEffect.h"

/// On a camera of the village: the look of its image, and a blur that fades in while another screen covers the village.
class CameraInteriorPostEffects final : public engine::Component, public engine::IPostEffect {
public:
    struct EffectsSettings {
        struct Materials {
            base::Ref<engine::Material> InteriorMaterial; ///< with the shader "Screen"
            RECORD(Materials)
        };
        struct BlurSettings {
            float LerpTime = 0.25f; ///< seconds that the blur takes to fade in or out
            RECORD(BlurSettings)
        };
        Materials UsedMaterials;
        BlurSettings CurrentBlurSettings;
        RECORD(EffectsSettings)
    };

    void Init();
    void DeInit();
    void Tick();
    /// Starts to fade the blur in or out.
    void ActivePostEffects(bool isActive);
    /// Ends the blur immediately.
    void DisableBlur();
    RECORD(CameraInteriorPostEffects)

private:
    void OnEnabled() override;
    void OnDisabled() override { DisableBlur(); }
    void OnPostProcess(engine::PostEffectTarget& picture) override;

    EffectsSettings m_effectsSettings;
    engine::Handle<engine::BlurEffect> m_blur; // enabled while it is visible
    float m_iteration = 5;                     // the full strength
    bool m_blurActivated = false;
    float m_currentBlurTime = 0; // 0 when it starts to fade in or out, 1 when it has finished
};
