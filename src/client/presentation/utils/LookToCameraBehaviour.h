#pragma once

#include "client/presentation/objects/interactives/ILookToCamera.h"
#include "ui/panels/Panel.h"

/// Turns its object to the battle's camera. Its front then looks along the camera's back: what it shows stands with its
/// back to the front.
class LookToCameraBehaviour final : public UIBehaviourBase, public ILookToCamera {
public:
    void StartRotation() override { SetInProggres(true); }
    void StopRotation() override { SetInProggres(false); }
    RECORD(LookToCameraBehaviour)

private:
    void OnLate() override;

    bool m_isUseYRotate = true;   // also up and down
    bool m_isUseCameraUp = false; // leans with the camera
    bool m_alwaysRotate = false;
};
