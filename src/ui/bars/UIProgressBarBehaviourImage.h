#pragma once

#include "engine/ui/Image.h"
#include "ui/bars/UIProgressBarBase.h"

/// A progress bar with an image on a canvas. All images that share the material show the same value.
class UIProgressBarBehaviourImage : public BX::Core::Engine::UILegacy::UIProgressBarBase {
public:
    void UpdateProgress() override;
    RECORD(UIProgressBarBehaviourImage)

protected:
    engine::Handle<engine::Image> _image;
    bool _invert = false;
};
