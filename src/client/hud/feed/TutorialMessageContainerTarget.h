#pragma once

#include "client/hud/feed/HUDMessageContainer.h"
#include "ui/locks/TutorialUniqueComponent.h"

/// The messages of a battle that the tutorial waits for, or keeps back.
class TutorialMessageContainerTarget final : public TutorialUniqueComponent {
public:
    /// The one of its own object, unless designers chose another.
    const engine::Handle<HUDMessageContainer>& Container();
    RECORD(TutorialMessageContainerTarget)

private:
    engine::Handle<HUDMessageContainer> m_container;
};
