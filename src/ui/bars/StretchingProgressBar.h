#pragma once

#include "ui/bars/UIProgressBarBehaviour.h"

/// A bar whose image grows with its value, and keeps the shape of its end.
class StretchingProgressBar : public BX::Core::Engine::UILegacy::UIProgressBarBehaviour {
public:
    void UpdateProgress() override;
    RECORD(StretchingProgressBar)
};
