/*
 * Implements a bag of loot that one human can pick up. Init fills the bag from its spawn record,
 * BeginProcessInteract narrows the locks to one human, and a successful EndProcessInteract settles
 * the amounts, tells the listeners and removes the bag. GetSyncData and ApplySyncData mirror each
 * other and carry position, rotation, look and contents between copies of the bag.
 */
#include "game/battle/loot/LootObject.h"

#include "base/DescribeWire.h"
#include "game/battle/IMainManager.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/targeting/LockManager.h"
#include "game/characters/CharacterHuman.h"

namespace ZR_Core::Interactive {

DESCRIBE_WIRE(LootObjectInfo, Base<InteractiveObjectInfo>, Position, Rotation, LootType, SilverCount, GoldCount,
              Materials, Runes)
DESCRIBE_WIRE(LootRespawnData, Base<InteractiveObjectRespawnData>, LootType, SilverCount, GoldCount, Materials, Runes)

void LootObject::Init(IConfigurationPoint& configPoint) {
    InteractiveObject::Init(configPoint);
    const auto& point = PointAs<LootRespawnData>(configPoint);
    LootType = point.LootType;
    // Assigning through the base copies the silver, gold, materials and runes in one step, so a
    // field added to ILootContainer is carried along here.
    static_cast<ILootContainer&>(*this) = point;
}

void LootObject::BeginProcessInteract(CharacterHuman& human) {
    InteractiveObject::BeginProcessInteract(human);
    GameProgram().BattleController()->LockManager->UnLockFromExcept(*this, human); // only one can pick it up
}

int32_t LootObject::GetInteractTask(const CharacterHuman&, const CharacterTaskIDsHuman& id) const {
    return id.PickUpLoot;
}

void LootObject::EndProcessInteract(CharacterHuman& character, bool isSuccess) {
    // A failed attempt, or one by a character who isn't interacting with this bag, only gets the
    // base handling: the bag stays registered and no event is raised.
    if (!isSuccess || !IsInteracting(character)) return InteractiveObject::EndProcessInteract(character, isSuccess);
    // The modified amounts are stored in the bag before the events are raised, so that the
    // handlers read what the character really gets.
    SilverCount = LootController::AddSilverLootModifier(character, SilverCount);
    GoldCount = LootController::AddGoldLootModifier(character, GoldCount);
    EventCollected.SafeInvoke(*this, character);
    character.EventLootObjectCollected.SafeInvoke(character, *this);
    InteractiveObject::EndProcessInteract(character, /*isSuccess*/ true);
    BattleController& battle = *GameProgram().BattleController();
    battle.LockManager->UnLockFromExcept(*this, character);
    // This comes last because the calls above still pass the bag to handlers and to the lock
    // manager.
    battle.InteractivObjectManager->DeregisterImmediate(*this);
}

base::Ref<InteractiveObjectInfo> LootObject::GetSyncData() const {
    auto info = InteractiveObject::GetSyncData();
    auto& loot = static_cast<LootObjectInfo&>(*info);
    loot.Position = m_position;
    loot.Rotation = m_rotation;
    loot.LootType = LootType;
    static_cast<ILootContainer&>(loot) = *this;
    return info;
}

void LootObject::ApplySyncData(const InteractiveObjectInfo& info) {
    InteractiveObject::ApplySyncData(info);
    // A record of another kind makes this cast throw std::bad_cast, after the base part has
    // already been applied.
    const auto& loot = dynamic_cast<const LootObjectInfo&>(info);
    m_position = loot.Position;
    m_rotation = loot.Rotation;
    LootType = loot.LootType;
    static_cast<ILootContainer&>(*this) = loot;
}

}
