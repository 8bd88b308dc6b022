#pragma once

#include "engine/scene/Component.h"

namespace ZR_Client::UI::Common {

/// Lets a camera of UIManager render the canvas on the same object. Templates can't refer to these cameras directly.
class SetUICameraBehaviour final : public engine::Component {
public:
    RECORD(SetUICameraBehaviour)

private:
    void OnCreated() override;

    std::string m_cameraName = "UICamera";
    std::string m_sortingLayerName; // empty: unchanged
};

}
