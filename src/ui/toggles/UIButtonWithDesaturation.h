#pragma once

#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"

namespace ZR_Client::UI::Common {

/// A button that is desaturated while it is disabled.
class UIButtonWithDesaturation final : public engine::Component {
public:
    void SetButtonState(bool isEnabled);
    RECORD(UIButtonWithDesaturation)

private:
    void OnCreated() override { CreateMaterials(); }
    void CreateMaterials();

    engine::Handle<engine::SceneObject> m_control; // the object that receives touches
    engine::Handle<engine::Button> m_button;
    BXList<engine::Handle<engine::Renderer>> m_renderers;
    BXList<engine::Handle<engine::Widget>> m_graphics;
    bool _materialsCreated = false; // true if the widgets have their own materials
};

}
