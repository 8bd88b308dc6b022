/*
 * Deactivates an object on the listed platforms and takes its behaviours out of the panel.
 */
#include "ui/places/UIPlatformDisablerBehaviour.h"

#include "base/Describe.h"
#include "engine/device/Device.h"
#include "ui/panels/Panel.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(UIPlatformDisablerBehaviour, Base<UIBehaviourBase>, m_platforms)

void UIPlatformDisablerBehaviour::OnInit() {
    if (!m_platforms.Contains(engine::Device::Current().Facts.Platform)) return;
    GetObject().SetActive(false);
    Panel()->AddBehaviours(GetObject()); // the panel only removes widgets that it knows already
    // Inactive ones must be included, because the object itself has just been deactivated.
    for (const auto& behaviour : GetObject().GetAllInChildren<UIBehaviourBase>(engine::Inactive::Included))
        Panel()->RemoveBehaviour(*behaviour);
}

}
