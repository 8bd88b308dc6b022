/*
 * Connects the generic renderer of solid objects to the interactive objects of a battle, by
 * supplying their manager, their template paths and the name of the holder.
 */
#pragma once

#include "client/presentation/objects/SolidObjectsRenderer.h"
#include "client/presentation/objects/interactives/InteractivObjectRenderer.h"

/// Renders the interactive objects of a battle.
class InteractivObjectsRenderer final
    : public SolidObjectsRenderer<InteractivObjectRenderer, ZR_Core::Interactive::InteractiveObject> {
public:
    using InteractiveObject = ZR_Core::Interactive::InteractiveObject;
    // If the type converts to "key_gate" and the name is "gold", the path is
    // "entity/renderers/interactive/key_gate/gold".
    static std::string RendererPath(InteractiveType type, const std::string& name);

protected:
    std::string GetTemplatePath(const InteractiveObject& object) const override {
        return RendererPath(object.InteractiveType, object.Name);
    }
    ZR_Core::Managers::ObjectManager<InteractiveObject>& GetManager() const override {
        return *BattleController->InteractivObjectManager;
    }
    std::string ControllerHolderName() const override { return "Interactivs"; }
};
