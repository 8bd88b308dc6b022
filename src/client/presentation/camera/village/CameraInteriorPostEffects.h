#pragma once

#include "engine/render/PictureEffect.h"

/// On a camera of the village: the look of its pictures, and a blur that comes while something lies above them.
class CameraInteriorPostEffects final : public engine::Component, public engine::IPictureEffect {
public:
    struct EffectsSettings {
        struct Materials {
            base::Ref<engine::Material> InteriorMaterial; ///< with the shader "Screen"
            RECORD(Materials)
        };
        struct BlurSettings {
            float LerpTime = 0.25f; ///< in which it comes and goes, in seconds
            RECORD(BlurSettings)
        };
        Materials UsedMaterials;
        BlurSettings CurrentBlurSettings;
        RECORD(EffectsSettings)
    };

    void Init();
    void DeInit();
    void Tick();
    /// The blur comes or goes from now on.
    void ActivePostEffects(bool isActive);
    /// Ends the blur at once.
    void DisableBlur();
    RECORD(CameraInteriorPostEffects)

private:
    void OnEnabled() override;
    void OnDisabled() override { DisableBlur(); }
    void OnPicture(engine::FinishedPicture& picture) override;

    EffectsSettings m_effectsSettings;
    engine::Handle<engine::BlurEffect> m_blur; // on while it is seen
    float m_iteration = 5;                     // how strong it gets
    bool m_blurActivated = false;
    float m_currentBlurTime = 0; // how far it has come or gone, from 0 to 1
};
