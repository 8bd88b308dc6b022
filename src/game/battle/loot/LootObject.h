/*
 * Declares the loot bag and the two records that describe it: one to spawn it from and one to
 * synchronise it. All three inherit ILootContainer, so contents pass between them by assigning
 * that base.
 */
#pragma once

#include "game/battle/loot/RandomLoot.h"
#include "game/battle/world/InteractiveObject.h"

namespace ZR_Core::Interactive {

using Interfaces::ILootContainer;

struct LootObjectInfo : InteractiveObjectInfo, ILootContainer {
    Vector3f Position;
    Quaternion Rotation;
    ZR_Core::LootType LootType{};
    WIRE_RECORD(LootObjectInfo)
};
struct LootRespawnData : InteractiveObjectRespawnData, ILootContainer {
    // Sets the inherited kind, so that a default record already says it describes loot.
    LootRespawnData() { InteractiveType = ::InteractiveType::Loot; }
    ZR_Core::LootType LootType{};
    WIRE_RECORD(LootRespawnData)
};

/// A bag of loot. It disappears once it has been picked up.
class LootObject : public InteractiveObject, public ILootContainer {
public:
    // Raised after a successful pickup with the final amounts, while the bag is still registered.
    ActionNative<LootObject&, Character&> EventCollected;
    ZR_Core::LootType LootType{}; ///< determines how it looks

    void Init(IConfigurationPoint& configPoint) override;
    void BeginProcessInteract(CharacterHuman& human) override;
    void EndProcessInteract(CharacterHuman& character, bool isSuccess) override;
    int32_t GetInteractTask(const CharacterHuman& character, const CharacterTaskIDsHuman& id) const override;
    base::Ref<InteractiveObjectInfo> GetSyncData() const override;
    void ApplySyncData(const InteractiveObjectInfo& info) override;
};

}

using ZR_Core::Interactive::LootRespawnData;
