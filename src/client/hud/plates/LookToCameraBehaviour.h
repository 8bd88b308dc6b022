#pragma once

#include "ui/panels/Panel.h"

/// Turns its object to the battle's camera. Its front then looks along the camera's back: what it shows stands with its
/// back to the front.
class LookToCameraBehaviour final : public UIBehaviourBase {
public:
    void StartRotation() { SetInProggres(true); }
    void StopRotation() { SetInProggres(false); }
    RECORD(LookToCameraBehaviour)

private:
    void OnLate() override;

    bool m_isUseYRotate = true;   // also up and down
    bool m_isUseCameraUp = false; // leans with the camera
    bool m_alwaysRotate = false;
};
