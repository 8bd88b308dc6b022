#pragma once

#include "client/presentation/objects/interactives/IBillboard.h"
#include "ui/panels/Panel.h"

/// Turns the front of its object to the battle's camera. Pictures face backwards, so templates put them on a child that
/// is turned around.
class LookToCameraBehaviour final : public UIBehaviourBase, public IBillboard {
public:
    void StartRotation() override { SetInProggres(true); }
    void StopRotation() override { SetInProggres(false); }
    RECORD(LookToCameraBehaviour)

private:
    void OnLate() override;

    bool m_isUseYRotate = true;   // also up and down, not only sideways
    bool m_isUseCameraUp = false; // rolls with the camera
    bool m_alwaysRotate = false;
};
