#pragma once

#include "client/presentation/battle/IBlinkableRenderer.h"
#include "engine/scene/Handle.h"

/// Makes objects flash once, with a glowing material. Only one object flashes at a time.
class BlinkEffectController {
public:
    void Init(const std::string& selectMaterialPath);
    void DeInit();

    /// Ends the current flash, and starts a new one unless a part of the object has no material.
    void StartBlink(engine::Handle<IBlinkableRenderer> blinkableRenderer);
    void StopBlink();
    void Tick();

    // Both are true while an object flashes.
    bool IsSelected() const noexcept { return bool(m_blinkableRenderer); }
    bool Blink() const noexcept { return IsSelected(); }
    static bool IsBlinkableRendererValid(const IBlinkableRenderer& blinkableRenderer);

private:
    struct Part {
        engine::Handle<engine::Renderer> Renderer;
        base::Ref<engine::Material> OwnMaterial;
        bool HasPicture; // true if the renderer's property block had a picture before the flash
    };
    void ApplyMaterial(const engine::Handle<engine::Renderer>& renderer);
    static void RestoreMaterial(const Part& part);

    base::Ref<engine::Material> m_selectMaterial;
    engine::Handle<IBlinkableRenderer> m_blinkableRenderer;
    BXList<Part> m_parts;
    float m_currentBlinkTime = 0; // from 0 to 1
};
