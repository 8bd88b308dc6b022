#pragma once

#include "game/battle/robbing/RobBuilding.h"

namespace ZR_Core::Controllers {

/// Has the houses of a battle: those that can still be robbed, those that somebody is in, and the robbed ones.
class RobBuildingController : public base::Object {
public:
    ActionNative<RobBuilding&> EventRobBuildingRegistered;
    ActionNative<RobBuilding&> EventRobBuildingDeregistered;
    ActionNative<> EventAllBuildingsReset; ///< all have come anew
    ActionNative<RobBuilding&> EventRobbingHouseEnter;
    ActionNative<RobBuilding&> EventMPStartFinishingRobbingBuilding;
    ActionNative<RobBuilding&> EventStartFinishingRobbingBuilding;

    const BXList<base::Ptr<RobBuilding>>& RobbingBuildings() const { return m_robbingBuildings; }
    const BXList<base::Ref<RobBuilding>>& RobBuildings() const { return m_robBuildings; }
    const BXList<base::Ref<RobBuilding>>& RobbedBuildings() const { return m_robbedBuildings; }

    void Init(BattleController& battleController);
    void DeInit();
    void Tick();
    void RegisterRobBuilding(IRobBuildingPoint& point);
    void DeRegisterRobBuilding(RobBuilding& building);
    /// Whoever is robbing stands before the door again when `cancelRobbing` is set.
    void DeregisterAllBuildings(bool cancelRobbing);
    void FinishRobbingBuilding(RobBuilding& building);
    void StartCollection(const Handler<RobBuilding&>& add, const Handler<RobBuilding&>& remove);
    void StopCollection(const Handler<RobBuilding&>& add, const Handler<RobBuilding&>& remove);
    void StartRobbingCollection(const Handler<RobBuilding&>& add, const Handler<RobBuilding&>& remove);
    void StopRobbingCollection(const Handler<RobBuilding&>& add, const Handler<RobBuilding&>& remove);

    base::Ptr<RobBuilding> GetRobBuildingByIDTry(int32_t id) const;
    /// Throws for an unknown one.
    base::Ptr<RobBuilding> GetRobBuildingByID(int32_t id) const;
    base::Ptr<RobBuilding> GetLastRobbedBuildingByCharacter(const Character& character) const;
    bool IsRobbing(const Character& character) const;
    bool IsCanRobBuilding(const CharacterHuman& character, const RobBuilding& building) const;
    static bool InRobBuildingDistance(Vector3f characterPosition, Vector3f doorPosition);

    // What the houses hold: BuildingContents.h. All of it before the battle, the rest when somebody begins to rob.
    void RandomizeLootAndGameEvents(const LevelGoodsDesc& goods, float silverMultiplier, float goldMultiplier,
                                    float materialMultiplier, float runeMultiplier);
    void GenerateDelayedObjects(RobBuilding& building, CharacterViewType robber);
    void DistributeExtraRobbingLoot(const Character& character, RobBuilding& building);
    BXList<RobBuildingInfo> ToSyncInfos() const;
    void ApplySyncInfos(const BXList<RobBuildingInfo>& infos);

private:
    void OnRobbingHouseEnter(RobBuilding& building);
    void CancelRobbing(RobBuilding& building);
    /// Robbed or not.
    BXList<base::Ref<RobBuilding>> Everything() const;

    base::Ptr<BattleController> m_battleController;
    BXList<base::Ptr<RobBuilding>> m_robbingBuildings;
    BXList<base::Ref<RobBuilding>> m_robBuildings;
    BXList<base::Ref<RobBuilding>> m_robbedBuildings;
    BXList<base::Ref<RobBuilding>> m_left; // others may still refer to them
};

}
