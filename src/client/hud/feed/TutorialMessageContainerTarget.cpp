#include "client/hud/feed/TutorialMessageContainerTarget.h"

#include "base/Describe.h"

DESCRIBE(TutorialMessageContainerTarget, Base<TutorialUniqueComponent>, m_container)

const engine::Handle<HUDMessageContainer>& TutorialMessageContainerTarget::Container() {
    if (!m_container) m_container = GetObject().Get<HUDMessageContainer>();
    return m_container;
}
