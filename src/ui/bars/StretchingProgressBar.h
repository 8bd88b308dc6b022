#pragma once

#include "ui/bars/UIProgressBarBehaviour.h"

/// A bar whose image is stretched with the value, so that its end keeps its shape.
class StretchingProgressBar : public BX::Core::Engine::UILegacy::UIProgressBarBehaviour {
public:
    void UpdateProgress() override;
    RECORD(StretchingProgressBar)
};
