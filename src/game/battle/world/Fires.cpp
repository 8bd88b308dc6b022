/*
 * Handles the two sources of torches: fireplaces, which stay in place and can be lit or used again
 * after a cooldown, and torches on the ground, which are gone once picked up. Both separate what a
 * character could do in principle from what it can do now, with the cooldown as the difference. A
 * finished interaction changes a fireplace directly, while a ground torch only notifies the
 * scenario's listener, and PickUp does the rest.
 */
#include "game/battle/world/Fires.h"

#include "base/DescribeWire.h"
#include "core/diagnostics/Assert.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/WeaponManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/SceneServices.h"
#include "game/characters/CharacterHuman.h"

namespace ZR_Core::Interactive {

DESCRIBE_WIRE(FireplaceInfo, Base<InteractiveObjectInfo>, IsBurning, CurrRespawnTime)
DESCRIBE_WIRE(TorchRespawnData, Base<InteractiveObjectRespawnData>, CooldownTime, AliveTime)
DESCRIBE_WIRE(TorchSyncData, Base<InteractiveObjectInfo>, Position, Rotation, CooldownTime)

base::Ptr<Weapon> GiveTorch(CharacterHuman& human) {
    WeaponInfo info;
    info.WeaponType = WeaponType::Torch;
    const auto torch = GameProgram().BattleController()->WeaponManager->CreateWeapon(EquipmentItemType::AnyHandWeapon,
                                                                                     info, human.ViewType);
    human.AttachTorch(*torch);
    return torch;
}

// ---- Fireplaces

void Fireplace::Init(IConfigurationPoint& configPoint) {
    InteractiveObject::Init(configPoint);
    const auto& point = PointAs<FireplaceRespawnData>(configPoint);
    IsBurning = point.IsBurning;
    // m_respawnTime keeps the configured value, while m_cooldownTimeTotal follows the length of
    // cooldowns begun through StartCooldown. The fireplace itself starts without a cooldown.
    m_respawnTime = m_cooldownTimeTotal = point.RespawnTime;
    CurrRespawnTime = 0;
}

void Fireplace::Tick() {
    // Makes sure that the end of a cooldown is reported once. With 0.05 left and a step of 0.1,
    // the timer drops to -0.05 and the event fires; the next tick returns here. The timer can rest
    // below zero, so it is compared with <= 0.
    if (CurrRespawnTime <= 0) return;
    CurrRespawnTime -= TimeManager::DeltaTime;
    if (CurrRespawnTime <= 0) EventChangeRespawnState.SafeInvoke(false);
}

bool Fireplace::IsPossibleToInteractBy(const Character& character) const {
    // A burning fireplace needs a character without a torch, to take one, and an unlit one needs a
    // character with a torch, to light it. The other two combinations do nothing.
    return InteractiveObject::IsPossibleToInteractBy(character) && character.HasTorch() != IsBurning;
}

bool Fireplace::IsInteractableBy(const Character& character) const {
    return IsPossibleToInteractBy(character) && CurrRespawnTime <= 0;
}

// Ask only when the interaction is allowed. A torch carrier at a burning fireplace, for example,
// matches neither task and ends in the assert.
int32_t Fireplace::GetInteractTask(const CharacterHuman& character, const CharacterTaskIDsHuman& id) const {
    if (!IsBurning && character.HasTorch()) return id.BurnFire;
    if (IsBurning && CurrRespawnTime <= 0 && !character.HasTorch()) return id.PickUpFire;
    BX::Core::Assert::Throw(base::Format("Wrong logic IsBurning={0}; CurrRespawnTime={1}", IsBurning, CurrRespawnTime));
    return -1;
}

void Fireplace::EndProcessInteract(CharacterHuman& character, bool isSuccess) {
    // The result goes to the character registered as interacting, not to the argument. It is
    // applied before the base class closes the interaction.
    if (isSuccess && InteractingCharacter) {
        CharacterHuman& user = *InteractingCharacter;
        IsBurning ? CreateFire(user) : IgniteFireplace(user); // lights a torch, or the fireplace
    }
    InteractiveObject::EndProcessInteract(character, isSuccess);
}

void Fireplace::CreateFire(CharacterHuman& human) {
    const auto torch = GiveTorch(human);
    // Keeps a longer cooldown that is already running. With a respawn time of 10, a fireplace with
    // 25 left stays at 25, and one with 0 left goes to 10.
    if (CurrRespawnTime < m_respawnTime) StartCooldown(m_respawnTime);
    EventChangeRespawnState.SafeInvoke(true);
    EventTorchFired.SafeInvoke(*torch, human, *this);
}

void Fireplace::IgniteFireplace(CharacterHuman& human) {
    human.TryDropFire(/*createTorch*/ false); // leaves no torch on the ground
    // A fireplace that has just been lit gives no torch until this time has passed.
    CurrRespawnTime = m_respawnTime;
    EventFireplaceIgnited.SafeInvoke(human);
    EventChangeRespawnState.SafeInvoke(true);
    // Comes last, so listeners of the two events above still see IsBurning as false.
    ChangeBurningState(true);
}

// The given time replaces what is left and isn't added: 4 left and 10 given makes 10. The event is
// raised only if no cooldown was running. IsBurning doesn't change.
void Fireplace::SuppressFire(float extraRespawnTime, CharacterHuman&) {
    if (CurrRespawnTime <= 0) EventChangeRespawnState.SafeInvoke(true);
    StartCooldown(extraRespawnTime);
}

void Fireplace::StartCooldown(float cooldownTime) { CurrRespawnTime = m_cooldownTimeTotal = cooldownTime; }

void Fireplace::ChangeBurningState(bool isBurning) {
    if (std::exchange(IsBurning, isBurning) != isBurning) EventChangeBurningState.SafeInvoke(*this, isBurning);
}

base::Ref<InteractiveObjectInfo> Fireplace::GetSyncData() const {
    auto info = InteractiveObject::GetSyncData();
    // The cast is unchecked and relies on the base class returning a FireplaceInfo for this
    // object.
    auto& fireplace = static_cast<FireplaceInfo&>(*info);
    fireplace.IsBurning = IsBurning;
    fireplace.CurrRespawnTime = CurrRespawnTime;
    return info;
}

void Fireplace::ApplySyncData(const InteractiveObjectInfo& info) {
    InteractiveObject::ApplySyncData(info);
    const auto& fireplace = dynamic_cast<const FireplaceInfo&>(info);
    // Set before the burning state, so listeners of that change already see the received cooldown.
    // A finished cooldown raises no event here.
    CurrRespawnTime = fireplace.CurrRespawnTime;
    ChangeBurningState(fireplace.IsBurning);
    if (CurrRespawnTime > 0) EventChangeRespawnState.SafeInvoke(true);
}

// ---- Torches on the ground

void Torch::Init(IConfigurationPoint& configPoint) {
    InteractiveObject::Init(configPoint);
    const auto& point = PointAs<TorchRespawnData>(configPoint);
    const auto& settings = Rules();
    // The totals come from the rules, but the time left comes from the spawn data, so a torch can
    // start partly used up.
    m_cooldownTimeTotal = settings.TorchCooldownTime;
    AliveTimeTotal = settings.TorchAliveTime;
    AliveTimeLeft = point.AliveTime;
    m_cooldownTimeLeft = point.CooldownTime;
}

void Torch::Tick() {
    // The two timers run independently, and neither raises an event here when it ends.
    if (m_cooldownTimeLeft > 0) m_cooldownTimeLeft -= TimeManager::DeltaTime;
    if (AliveTimeLeft > 0) AliveTimeLeft -= TimeManager::DeltaTime;
}

bool Torch::IsPossibleToInteractBy(const Character& character) const {
    return InteractiveObject::IsPossibleToInteractBy(character) && !character.HasTorch();
}

bool Torch::IsInteractableBy(const Character& character) const {
    return IsPossibleToInteractBy(character) && m_cooldownTimeLeft <= 0;
}

int32_t Torch::GetInteractTask(const CharacterHuman&, const CharacterTaskIDsHuman& id) const { return id.PickUpLoot; }

void Torch::EndProcessInteract(CharacterHuman& character, bool isSuccess) {
    const auto listener = GameProgram().SceneController()->ScenarioManager()->Listener;
    // Has to come before the base call, while the character still counts as interacting. Without a
    // listener, the torch stays where it is.
    if (isSuccess && IsInteracting(character) && listener) listener->OnTorchPickedUp(character, *this);
    InteractiveObject::EndProcessInteract(character, isSuccess);
}

void Torch::PickUp(CharacterHuman& target) {
    GiveTorch(target);
    EventPickedUp.SafeInvoke(target);
    // Must stay the last step, because removal may destroy this torch, and its members can't be
    // used after that.
    GameProgram().BattleController()->InteractivObjectManager->DeregisterImmediate(*this);
}

base::Ref<InteractiveObjectInfo> Torch::GetSyncData() const {
    auto info = InteractiveObject::GetSyncData();
    auto& torch = static_cast<TorchSyncData&>(*info);
    torch.Position = m_position;
    torch.Rotation = m_rotation;
    // The remaining lifetime isn't part of this record, so ApplySyncData leaves AliveTimeLeft as
    // it was.
    torch.CooldownTime = m_cooldownTimeLeft;
    return info;
}

void Torch::ApplySyncData(const InteractiveObjectInfo& info) {
    InteractiveObject::ApplySyncData(info);
    const auto& torch = dynamic_cast<const TorchSyncData&>(info);
    m_position = torch.Position;
    m_rotation = torch.Rotation;
    m_cooldownTimeLeft = torch.CooldownTime;
}

}
