#pragma once

#include "engine/ui/Image.h"
#include "ui/panels/UIBehaviour.h"

namespace BX::Core::Engine::UILegacy {

/// Shows how full something is: its picture is cut off where that is clearer than the value.
class UIProgressBarBase : public UIBehaviourBase {
public:
    ActionNative<float> EventValueChanged;

    void OnInit() override;

    /// Between the values of an empty and a full bar.
    virtual float Value() const { return m_value; }
    /// The share goes from 0 to 1.
    virtual void SetValue(float share);
    virtual void UpdateProgress() = 0;
    RECORD(UIProgressBarBase)

protected:
    /// All images that share its material are cut off too.
    static void CutOff(engine::Image& image, float value);

    float m_minAlphaValue = 0, m_maxAlphaValue = 1;

private:
    void Apply(float value);

    float m_value = 0;
};

}
