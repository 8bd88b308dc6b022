#pragma once

#include "engine/scene/Component.h"

namespace ZR_Client::UI::Common {

/// Hangs the canvas of its object on a camera of the UIManager, since templates can't refer to those.
class SetUICameraBehaviour final : public engine::Component {
public:
    RECORD(SetUICameraBehaviour)

private:
    void OnCreated() override;

    std::string m_cameraName = "UICamera";
    std::string m_sortingLayerName; // empty: as it is
};

}
