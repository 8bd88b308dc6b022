#pragma once

#include "engine/ui/Image.h"
#include "ui/panels/UIBehaviour.h"

namespace BX::Core::Engine::UILegacy {

/// The base class for progress bars. Most of them draw their image only where its alpha reaches the value, so their
/// templates set a low value for a full bar.
class UIProgressBarBase : public UIBehaviourBase {
public:
    ActionNative<float> EventValueChanged;

    void OnInit() override;

    /// Between m_minAlphaValue for an empty bar and m_maxAlphaValue for a full one; 0 before the first SetValue.
    virtual float Value() const { return m_value; }
    /// `fraction` is between 0 and 1.
    virtual void SetValue(float fraction);
    virtual void UpdateProgress() = 0;
    RECORD(UIProgressBarBase)

protected:
    /// Affects all images that share the material.
    static void SetCutoff(engine::Image& image, float value);

    float m_minAlphaValue = 0, m_maxAlphaValue = 1;

private:
    void Apply(float value);

    float m_value = 0;
};

}
