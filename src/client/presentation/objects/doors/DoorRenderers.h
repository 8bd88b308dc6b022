#pragma once

#include "client/presentation/objects/doors/DoorRenderer.h"
#include "core/events/ViewSubscriptions.h"

/// The doors of all buildings of a battle.
class DoorRenderers final : public base::Object {
public:
    using RobBuilding = ZR_Core::Rob::RobBuilding;
    BXList<engine::Handle<DoorRenderer>> Renderers;
    BXDictionary<base::Ptr<RobBuilding>, engine::Handle<DoorRenderer>> RenderersByBuildings;

    void Init(::BattleController& battleController);
    void DeInit();
    void Tick();
    /// The renderer of a door, or null if there is none of this type.
    template <class M> base::Ptr<M> GetRenderer(const ISceneObject& object) const {
        return dynamic_cast<M*>(Find(object).Get());
    }

private:
    engine::Handle<DoorRenderer> Find(const ISceneObject& object) const;
    void Register(const BXList<base::Ref<RobBuilding>>& buildings);
    void Deregister();
    /// All buildings have been recreated, and none is robbed yet.
    void OnAllBuildingsReset();

    base::Ptr<::BattleController> m_battleController;
    ViewSubscriptions m_subscriptions;
};
