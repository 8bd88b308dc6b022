#pragma once

#include "client/presentation/battle/IBlinkableRenderer.h"
#include "engine/scene/Handle.h"

/// Makes one object at a time flash: while it does, it has a glowing material.
class BlinkEffectController {
public:
    void Init(const std::string& selectMaterialPath);
    void DeInit();

    /// Ends the current flash. Starts a single new one, unless a part of the object has no material.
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
        bool HasPicture; // in its own property block
    };
    void ApplyMaterial(const engine::Handle<engine::Renderer>& renderer);
    static void RestoreMaterial(const Part& part);

    base::Ref<engine::Material> m_selectMaterial;
    engine::Handle<IBlinkableRenderer> m_blinkableRenderer;
    BXList<Part> m_parts;
    float m_currentBlinkTime = 0; // from 0 to 1
};
