#pragma once

#include "ui/touch/Clickers.h"

/// Lets the player press controls in the scene of a battle, from Init to DeInit. Steps call both if their object has
/// this component.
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
