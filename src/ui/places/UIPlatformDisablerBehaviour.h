#pragma once

#include "ui/panels/UIBehaviour.h"

namespace BX::Core::Engine::UILegacy {

/// Removes its object and everything below it from the panel on some platforms.
class UIPlatformDisablerBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(UIPlatformDisablerBehaviour)

private:
    BXList<std::string> m_platforms; // such as "Linux"
};

}

using BX::Core::Engine::UILegacy::UIPlatformDisablerBehaviour;
