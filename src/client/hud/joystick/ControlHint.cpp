#include "client/hud/joystick/ControlHint.h"

#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/input/InputController.h"
#include "engine/input/Input.h"
#include "engine/routine/Time.h"
#include "engine/scene/SceneObject.h"

DESCRIBE(ControlHint, Base<engine::Component>, _inputs, _seconds)
DESCRIBE(AimHint, Base<ControlHint>)

void ControlHint::OnFrame() {
    if (AreControlsUsed()) m_usedTime += engine::Time::FrameTime();
    if (m_usedTime >= _seconds) GetObject().SetActive(false);
}

bool ControlHint::AreControlsUsed() const {
    return _inputs.Exists([](const std::string& name) { return engine::Input::Current().RawAxis(name) != 0; });
}

bool AimHint::AreControlsUsed() const {
    const auto hero = PlayerInput().Player();
    return hero && hero->Locomotion().ModeNormal->GamepadLockActive && hero->StateIsAttacking();
}
