#pragma once

#include "ui/panels/UIBehaviour.h"

/// Something in a ScrollView that gamepads choose: the view shows it then.
class ScrolledIntoView final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(ScrolledIntoView)
};
