/*
 * Declares registries that tie logic objects of a battle to engine-side objects. The ones for
 * breakables, interactive objects and drakars share the pair bookkeeping of PairBaseController;
 * each supplies its object manager and holder name and overrides the hooks for registering and
 * deregistering. The registry of buildings stands apart: it implements IControllerBase itself and
 * keeps its own dictionary from building to controller, with one lookup that insists on a result
 * and one that tolerates a missing entry.
 */
#pragma once

#include "arena/bridge/PairBaseController.h"
#include "arena/bridge/PhysicObjects.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/world/Drakar.h"

// The engine's counterparts of the breakables, interactive objects, ships and buildings of a battle. Bridge.cpp lets
// the logic call the static functions.

namespace Vevozu::Engine {

class PhysicBreakablesController final : public PairBaseController<engine::Collider, BreakableBase> {
public:
    static void CreateController(BreakableBase& breakable, IBreakablePoint& point);
    static void DestroyController(BreakableBase& breakable);
    /// Null if the collider belongs to no breakable.
    base::Ptr<BreakableBase> GetItemByController(const engine::Collider& collider) const;

protected:
    void OnRuntimeRegistered(BreakableBase& breakable) override;
    void OnRuntimeDeregister(BreakableBase& breakable) override;
    // Dereferences BattleController and its manager without a check, so both must exist before
    // this is called. The same holds for the overrides in the other registries.
    ZR_Core::Managers::ObjectManager<BreakableBase>& GetManager() const override {
        return *BattleController->BreakableManager;
    }
    std::string ControllerHolderName() const override { return "BreakablesController"; }

private:
    void OnBreak(BreakableBase& breakable, const PunchInfo& punch);
};

class PhysicInteractivObjectsController final
    : public PairBaseController<engine::Collider, ZR_Core::Interactive::InteractiveObject> {
public:
    using InteractiveObject = ZR_Core::Interactive::InteractiveObject;
    static void CreateController(InteractiveObject& object, ZR_Core::Interactive::InteractiveObjectRespawnData& point);
    static void DestroyController(InteractiveObject& object);

protected:
    void OnRuntimeRegistered(InteractiveObject& object) override;
    // The pair is found by the object's address. An entry left behind could outlive its object and
    // later match a new one at the same address.
    void OnRuntimeDeregister(InteractiveObject& object) override { Pairs.Remove(&object); }
    ZR_Core::Managers::ObjectManager<InteractiveObject>& GetManager() const override {
        return *BattleController->InteractivObjectManager;
    }
    std::string ControllerHolderName() const override { return "InteractivObjectsController"; }
};

class PhysicDrakarsController final : public PairBaseController<engine::Collider, ZR_Core::World::Drakar> {
public:
    using Drakar = ZR_Core::World::Drakar;
    static void CreateController(Drakar& drakar, ZR_Core::SyncData::DrakarRespawnData& point);
    static void DestroyController(Drakar& drakar);

protected:
    void OnRuntimeRegistered(Drakar& drakar) override;
    void OnRuntimeDeregister(Drakar& drakar) override { Pairs.Remove(&drakar); }
    ZR_Core::Managers::ObjectManager<Drakar>& GetManager() const override { return *BattleController->DrakarManager; }
    std::string ControllerHolderName() const override { return "DrakarsController"; }
};

/// Only buildings with a template have a counterpart.
class PhysicRobBuildingsController final : public ZR_Core::Interfaces::IControllerBase {
public:
    using RobBuilding = ZR_Core::Rob::RobBuilding;
    void Init(::BattleController& battleController) override;
    void DeInit() override;
    /// Throws if the building has no counterpart.
    PhysicRobBuildingController& GetControllerItem(const RobBuilding& building) const {
        // The keys are pointers to non-const buildings, so the const_cast is needed to form one;
        // the building itself is not changed.
        return *m_robControllers[const_cast<RobBuilding*>(&building)];
    }
    /// Null if the building has no counterpart.
    engine::Handle<PhysicRobBuildingController> TryGetControllerItem(const RobBuilding& building) const {
        // Find yields a pointer to the stored handle. The handle is returned by value, so the
        // caller holds no pointer into the dictionary, which may change as buildings come and go.
        const auto* found = m_robControllers.Find(const_cast<RobBuilding*>(&building));
        return found ? *found : nullptr;
    }

private:
    void OnRegisterRobBuilding(RobBuilding& building);
    void OnDeregisterRobBuilding(RobBuilding& building);

    // Keyed by identity: a lookup needs the registered building itself, and an equal copy of it
    // finds nothing.
    BXDictionary<base::Ptr<RobBuilding>, engine::Handle<PhysicRobBuildingController>> m_robControllers;
    engine::Handle<engine::SceneObject> m_holder;
    base::Ptr<::BattleController> m_battleController;
};

}
