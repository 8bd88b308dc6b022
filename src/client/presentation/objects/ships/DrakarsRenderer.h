/*
 * Adapts the general renderer collection to ships: it supplies the manager to watch, the template
 * for each ship and the name of the holder, and decides at registration which ships get a
 * renderer. The public members mostly forward to the base class under ship-specific names.
 */
#pragma once

#include "client/presentation/battle/SceneObjectsRenderer.h"
#include "client/presentation/objects/ships/DrakarRenderer.h"

/// Renders the players' ships in a battle.
class DrakarsRenderer final : public SceneObjectsRenderer<DrakarRenderer, ZR_Core::World::Drakar> {
public:
    using Drakar = ZR_Core::World::Drakar;

    // Other names for members of the base class.
    ActionNative<DrakarRenderer&>& EventDrakarRendererRegistered = EventRendererRegistered;
    // A reference, so subscribing here is the same as subscribing to the event of the base class.
    ActionNative<DrakarRenderer&>& EventDrakarRendererDeregistered = EventRendererDeregister;
    // Contains only ships that have a renderer, so it can be empty although the battle has ships.
    const auto& Drakkars() const { return Pairs; }
    void StartCollection(const Handler<DrakarRenderer&>& add, const Handler<DrakarRenderer&>& remove) {
        StartRenderersCollection(add, remove);
    }
    void StopCollection(const Handler<DrakarRenderer&>& add, const Handler<DrakarRenderer&>& remove) {
        StopRenderersCollection(add, remove);
    }

    /// Returns the path of the template, which depends on the ship's level.
    static std::string GetRendererPath(const Drakar& drakar);

protected:
    void OnRuntimeRegistered(Drakar& drakar) override;
    void OnRuntimeDeregister(Drakar& drakar) override;
    void OnRendererRegister(DrakarRenderer& renderer, Drakar& drakar) override;
    // Forwards to the static method, which gives other code the same path without an instance.
    std::string GetTemplatePath(const Drakar& drakar) const override { return GetRendererPath(drakar); }
    ZR_Core::Managers::ObjectManager<Drakar>& GetManager() const override { return *BattleController->DrakarManager; }
    std::string ControllerHolderName() const override { return "Drakkars"; }
};
