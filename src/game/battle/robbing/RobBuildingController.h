#pragma once

#include "game/battle/robbing/RobBuilding.h"

namespace ZR_Core::Controllers {

/// The houses of a battle: those that can still be robbed, those that are being robbed, and those that have been
/// robbed.
class RobBuildingController : public base::Object {
public:
    ActionNative<RobBuilding&> EventRobBuildingRegistered;
    ActionNative<RobBuilding&> EventRobBuildingDeregistered;
    ActionNative<> EventAllBuildingsReset; ///< all houses have been recreated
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
    /// If `cancelRobbing` is set, characters that are robbing a house are put back in front of its door.
    void DeregisterAllBuildings(bool cancelRobbing);
    void FinishRobbingBuilding(RobBuilding& building);
    // The first two are for all houses, the others for those with a robber inside: see core/events/Collecting.h.
    void StartCollection(const Handler<RobBuilding&>& add, const Handler<RobBuilding&>& remove);
    void StopCollection(const Handler<RobBuilding&>& add, const Handler<RobBuilding&>& remove);
    void StartRobbingCollection(const Handler<RobBuilding&>& add, const Handler<RobBuilding&>& remove);
    void StopRobbingCollection(const Handler<RobBuilding&>& add, const Handler<RobBuilding&>& remove);

    base::Ptr<RobBuilding> GetRobBuildingByIDTry(int32_t id) const;
    /// Throws for an unknown ID.
    base::Ptr<RobBuilding> GetRobBuildingByID(int32_t id) const;
    /// The house that the character is coming out of, or else one that it robbed before; null if there is none.
    base::Ptr<RobBuilding> GetLastRobbedBuildingByCharacter(const Character& character) const;
    bool IsRobbing(const Character& character) const;
    bool IsCanRobBuilding(const CharacterHuman& character, const RobBuilding& building) const;
    static bool InRobBuildingDistance(Vector3f characterPosition, Vector3f doorPosition);

    // The contents of the houses (see BuildingContents.h). They are assigned before the battle. When a robbery
    // begins, GenerateDelayedObjects and DistributeExtraRobbingLoot add the rest.
    void RandomizeLootAndGameEvents(const LevelGoodsDesc& goods, float silverMultiplier, float goldMultiplier,
                                    float materialMultiplier, float runeMultiplier);
    void GenerateDelayedObjects(RobBuilding& building, CharacterViewType robber);
    void DistributeExtraRobbingLoot(const Character& character, RobBuilding& building);
    BXList<RobBuildingInfo> ToSyncInfos() const;
    void ApplySyncInfos(const BXList<RobBuildingInfo>& infos);

private:
    void OnRobbingHouseEnter(RobBuilding& building);
    void CancelRobbing(RobBuilding& building);
    /// All houses, whether robbed or not.
    BXList<base::Ref<RobBuilding>> AllBuildings() const;

    base::Ptr<BattleController> m_battleController;
    BXList<base::Ptr<RobBuilding>> m_robbingBuildings; // with a robber inside; also in m_robBuildings
    BXList<base::Ref<RobBuilding>> m_robBuildings;     // not robbed yet
    BXList<base::Ref<RobBuilding>> m_robbedBuildings;
    BXList<base::Ref<RobBuilding>> m_removedBuildings; // other objects can still refer to them
};

}
