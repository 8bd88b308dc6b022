#pragma once

#include "ui/panels/UIBehaviour.h"

namespace BX::Core::Engine {

/// Shows its object only on screens that are wide enough for it. Not used by any template yet.
class UIAspectDependentBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;
    void Tick() override;
    RECORD(UIAspectDependentBehaviour)

private:
    float _minAspectRatioToEnable = 0; // width / height; the screen must be wider
    float _currentAspectRatio = -1;
};

}

using BX::Core::Engine::UIAspectDependentBehaviour;
