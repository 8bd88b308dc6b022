#pragma once

#include "ui/touch/Clickers.h"

/// Beside a step that waits for a press on something in a battle's scene: from Init to DeInit the player can press the
/// controls there.
class Tutorial3dClikerBehaviour final : public engine::Component {
public:
    void Init();
    void DeInit();
    RECORD(Tutorial3dClikerBehaviour)

private:
    void OnDestroyed() override { DeInit(); }

    BX::Core::Engine::UILegacy::RaycastClicker::Desc m_clickerDesc;
    base::Ref<BX::Core::Engine::UILegacy::Raycast3DClicker> m_clicker;
};
