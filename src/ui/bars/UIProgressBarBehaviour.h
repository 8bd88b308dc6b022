#pragma once

#include "engine/render/SpriteRenderer.h"
#include "ui/panels/UIBehaviour.h"

namespace BX::Core::Engine::UILegacy {

/// Shows how full something is: its sprite is cut off where its picture is clearer than the value.
class UIProgressBarBehaviour : public UIBehaviourBase {
public:
    ActionNative<float> EventValueChanged;

    using UIBehaviourBase::Init;
    /// Throws AssertionException when there is no sprite.
    void Init(UILegacy::Panel& owner) override;

    /// Between the values of an empty and a full bar.
    virtual float Value() const { return m_value; }
    /// From 0 to 1.
    virtual void SetValue(float share);
    virtual void UpdateProgress();
    RECORD(UIProgressBarBehaviour)

protected:
    engine::SpriteRenderer& Renderer();

    engine::Handle<engine::SpriteRenderer> m_progressBar; // that of its own object, unless designers chose another
    float m_minAlphaValue = 0, m_maxAlphaValue = 1;

private:
    void Apply(float value);

    float m_value = 0;
    engine::Handle<engine::SpriteRenderer> m_renderer;
};

}

using BX::Core::Engine::UILegacy::UIProgressBarBehaviour;
