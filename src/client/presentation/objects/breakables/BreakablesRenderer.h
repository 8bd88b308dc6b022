/*
 * Connects the shared renderer code to the breakables of a battle: it supplies the manager that
 * holds them, the template path for each one and the name of the holder, while the base class
 * handles their colliders.
 */
#pragma once

#include "client/presentation/objects/SolidObjectsRenderer.h"
#include "client/presentation/objects/breakables/BreakableRenderer.h"

/// Renders the barrels, boxes and gates of a battle.
class BreakablesRenderer final : public SolidObjectsRenderer<BreakableRenderer, ZR_Core::World::BreakableBase> {
public:
    using BreakableBase = ZR_Core::World::BreakableBase;
    // Static, so that a path can be built without a breakable.
    static std::string RendererPath(BreakableViewType type, const std::string& name);

protected:
    std::string GetTemplatePath(const BreakableBase& breakable) const override {
        return RendererPath(breakable.Desc->BreakableType(), breakable.Desc->Name());
    }
    ZR_Core::Managers::ObjectManager<BreakableBase>& GetManager() const override {
        return *BattleController->BreakableManager;
    }
    std::string ControllerHolderName() const override { return "Breakables"; }
};
