#pragma once

#include "client/hud/feed/HUDMessageContainer.h"
#include "ui/locks/TutorialUniqueComponent.h"

/// Lets the tutorial wait for messages of a battle, or hold them back.
class TutorialMessageContainerTarget final : public TutorialUniqueComponent {
public:
    /// The container on the same object, unless designers chose another one.
    const engine::Handle<HUDMessageContainer>& Container();
    RECORD(TutorialMessageContainerTarget)

private:
    engine::Handle<HUDMessageContainer> m_container;
};
