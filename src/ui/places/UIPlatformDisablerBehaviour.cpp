#include "ui/places/UIPlatformDisablerBehaviour.h"

#include "base/Describe.h"
#include "engine/device/Device.h"
#include "ui/panels/Panel.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(UIPlatformDisablerBehaviour, Base<UIBehaviourBase>, m_platforms)

void UIPlatformDisablerBehaviour::Init(UILegacy::Panel& owner) {
    UIBehaviourBase::Init(owner);
    if (!m_platforms.Contains(engine::Device::Current().Facts.Platform)) return;
    GetObject().SetActive(false);
    owner.AddBehaviours(GetObject()); // the panel may not have come to them yet, and removes only those that it has
    for (const auto& behaviour : GetObject().GetAllBelow<UIBehaviourBase>(engine::Inactive::Included))
        owner.RemoveBehaviour(*behaviour);
}

}
