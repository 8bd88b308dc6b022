#pragma once

#include "engine/ui/Image.h"
#include "ui/panels/UIBehaviour.h"

namespace BX::Core::Engine::UILegacy {

/// The base class for progress bars. Most of them draw only those pixels of their image whose alpha is at least
/// Value(). A low value then shows a full bar, so m_maxAlphaValue is lower than m_minAlphaValue in their templates.
class UIProgressBarBase : public UIBehaviourBase {
public:
    ActionNative<float> EventValueChanged; ///< the new Value()

    void OnInit() override;

    /// m_minAlphaValue for an empty bar, m_maxAlphaValue for a full one. 0 before the first SetValue.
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
