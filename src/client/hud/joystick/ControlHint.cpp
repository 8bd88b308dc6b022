#include "client/hud/joystick/ControlHint.h"

#include "base/Describe.h"
#include "engine/input/Input.h"
#include "engine/routine/Time.h"
#include "engine/scene/SceneObject.h"

DESCRIBE(ControlHint, Base<engine::Component>, _inputs, _seconds)

void ControlHint::OnFrame() {
    const auto isUsed = [](const std::string& name) { return engine::Input::Current().RawAxis(name) != 0; };
    if (_inputs.Exists(isUsed)) m_done += engine::Time::FrameTime();
    if (m_done >= _seconds) GetObject().SetActive(false);
}
