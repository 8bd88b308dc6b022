#pragma once

#include "ui/bars/UIProgressBarBehaviour.h"

/// A bar whose image gets wider with the value instead of being cut off, so that its end keeps its shape.
class StretchingProgressBar : public BX::Core::Engine::UILegacy::UIProgressBarBehaviour {
public:
    void UpdateProgress() override;
    RECORD(StretchingProgressBar)
};
