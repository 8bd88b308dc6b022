#pragma once

#include "client/presentation/objects/interactives/IBillboard.h"
#include "ui/panels/Panel.h"

/// Turns its object to the battle's camera. Its front then points away from the camera, since the visible side is its
/// back.
class LookToCameraBehaviour final : public UIBehaviourBase, public IBillboard {
public:
    void StartRotation() override { SetInProggres(true); }
    void StopRotation() override { SetInProggres(false); }
    RECORD(LookToCameraBehaviour)

private:
    void OnLate() override;

    bool m_isUseYRotate = true;   // also vertically
    bool m_isUseCameraUp = false; // tilts with the camera
    bool m_alwaysRotate = false;
};
