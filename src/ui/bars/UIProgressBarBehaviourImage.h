#pragma once

#include "engine/ui/Image.h"
#include "ui/panels/UIBehaviour.h"

/// The same as UIProgressBarBehaviour for an image on a canvas. All images that share its material show its value.
class UIProgressBarBehaviourImage : public UIBehaviourBase {
public:
    BX::Core::ActionNative<float> EventValueChanged;

    using UIBehaviourBase::Init;
    void Init(BX::Core::Engine::UILegacy::Panel& owner) override;

    virtual float Value() const { return m_value; }
    /// From 0 to 1.
    virtual void SetValue(float share);
    virtual void UpdateProgress();
    RECORD(UIProgressBarBehaviourImage)

protected:
    engine::Handle<engine::Image> _image;
    float m_minAlphaValue = 0, m_maxAlphaValue = 1;
    bool _invert = false;

private:
    void Apply(float value);

    float m_value = 0;
};
