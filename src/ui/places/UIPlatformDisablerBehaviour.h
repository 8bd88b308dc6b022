#pragma once

#include "ui/panels/UIBehaviour.h"

namespace BX::Core::Engine::UILegacy {

/// Takes its object and all below it out of the panel on some platforms.
class UIPlatformDisablerBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(UIPlatformDisablerBehaviour)

private:
    BXList<std::string> m_platforms; // "Linux"
};

}

using BX::Core::Engine::UILegacy::UIPlatformDisablerBehaviour;
