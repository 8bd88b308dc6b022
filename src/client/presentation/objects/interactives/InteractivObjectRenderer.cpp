/*
 * Sets up what usable objects share: the flag position, the interaction zone and the release of
 * event subscriptions. Derived renderers call this Init before their own setup and this DeInit
 * after their own cleanup.
 */
#include "client/presentation/objects/interactives/InteractivObjectRenderer.h"

#include "base/Describe.h"

DESCRIBE(InteractivObjectRenderer, Base<ArenaObjectRenderer>, m_TagFlag, m_interactiveZone)

void InteractivObjectRenderer::Init(ISceneObject& sceneObject) {
    ArenaObjectRenderer::Init(sceneObject);
    TagFlag = m_TagFlag; // the template sets m_TagFlag
    SetActiveInteractZone(true);
}
void InteractivObjectRenderer::DeInit() {
    m_subscriptions.Clear();
    ArenaObjectRenderer::DeInit();
}

void InteractivObjectRenderer::SetActiveInteractZone(bool isActive) {
    if (m_interactiveZone) m_interactiveZone->GetObject().SetActive(isActive);
}
bool InteractivObjectRenderer::IsInteractZoneEnabled() const {
    // An object without a zone counts as disabled.
    return m_interactiveZone && m_interactiveZone->GetObject().IsActiveInHierarchy();
}
