/*
 * Runs the players' ships: their health and fire, the figurehead's bonus and the queue of
 * characters. The manager creates and registers a ship, Init sets it up from a respawn record, and
 * only then can the queue be filled, because each character's stats take in the figurehead. Hits
 * start a fire or take health, and a death is announced by an event, while OnBreak does the actual
 * destruction. The same respawn record describes a ship to joining players, where ApplyRespawnData
 * puts earlier damage on top of what Init has set.
 */
#include "game/battle/world/Drakar.h"

#include "base/DescribeWire.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/ThrowingManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterHuman.h"
#include "game/data/balance/EffectDescs.h"
#include "game/effects/CharacterEffectManager.h"
#include "game/effects/formulas/CharacterDescCalculators.h"
#include "game/effects/formulas/Metascore.h"
#include "logging/Logger.h"

using ZR_Core::Managers::BalanceManager;

void DrakkarHead::Init(Drakar& owner, int32_t level) {
    Owner = &owner;
    Level = level;
    // The default figurehead has no balance entry, so Desc stays null and its users must check for
    // that. The lookup is by type alone; Level plays no part in it.
    if (DrakarHeadType != DrakkarHeadType::Default)
        Desc = BalanceManager::Instance().GetDrakarHeadMinLevel(ToCharacterEffect(DrakarHeadType));
}

void DrakkarHead::DeInit() {
    Owner = nullptr;
    Desc = nullptr;
}

void DrakkarHead::Log(const std::string& message) const {
    BX::Core::Logger::Log("DrakarHead." + base::EnumText(DrakarHeadType) + ". " + message);
}

namespace ZR_Core::SyncData {

DESCRIBE_WIRE(DrakarRespawnData, UID, CurrHealth, Position, Rotation, AccountID, DrakkarHeadType, DrakkarHeadLevel)

}

namespace ZR_Core::World {

constexpr float DrakarHealth = 500; // regardless of its figurehead or owner

// ---- Characters in the ship's queue

DrakarCharacter::DrakarCharacter(const CharacterDesc& desc, const CharacterEquipmentDesc& equipment,
                                 const CharacterDefaultEquipmentDesc& defaultEquipment, const Items& equipmentItems,
                                 base::Ref<const DrakkarHeadBalanceDesc> drakkarHead)
    : Desc(desc), BaseHealth(BalanceManager::Instance().GetCharacterBalance(desc.Type)->BaseHealth),
      BaseDamage(BalanceManager::Instance().GetCharacterBalance(desc.Type)->BaseDamage),
      Helmet(equipmentItems[equipment.HelmetID]), Chest(equipmentItems[equipment.ChestID]),
      RightWeapon(equipmentItems[equipment.RightWeaponID]), LeftWeapon(equipmentItems[equipment.LeftWeaponID]),
      m_equipmentItems(equipmentItems), m_equipment(equipment), m_defaultEquipment(defaultEquipment) {
    // The calculators are built as concrete types, because Refresh is called on those, and are
    // moved into the interface members afterwards. Damage must be refreshed before abilities,
    // whose Refresh takes it as an input. Moving a unique_ptr doesn't move the object, so its
    // address stays the same.
    auto health = std::make_unique<CharacterDescHealthCalculator>();
    health->Refresh(Desc, m_equipment, m_equipmentItems, drakkarHead);
    auto damage = std::make_unique<CharacterDescDamageCalculator>();
    damage->Refresh(Desc, m_equipment, m_equipmentItems, drakkarHead);
    auto abilities = std::make_unique<CharacterDescAbilitiesCalculator>();
    abilities->Refresh(Desc, m_equipment, m_equipmentItems, *damage, drakkarHead);
    HealthCalculator = std::move(health);
    DamageCalculator = std::move(damage);
    AbilitiesCalculator = std::move(abilities);
    MetascoreCalculator =
        std::make_unique<CharacterMetascoreCalculator>(Desc, m_equipment, m_defaultEquipment, m_equipmentItems);
}

// Defined here because the header only forward-declares two of the calculator types, and
// unique_ptr needs the complete type to delete its object.
DrakarCharacter::~DrakarCharacter() = default;

int32_t DrakarCharacter::Level() const { return Desc.Level(); }

// Listeners run only on a real change, and State() already returns the new value by then. Setting
// the same state twice is silent.
void DrakarCharacter::SetState(DrakarCharacterState state) {
    if (std::exchange(m_state, state) != state) EventStateChanged.SafeInvoke(state);
}

/// The bonus of the equipment that is worn. Default equipment is among the items too, but doesn't count once it has
/// been replaced.
int32_t DrakarCharacter::GetTotalBonus(EquipmentItemBonusType type) const {
    const auto equippedItems = m_equipment.GetEquipmentItemsIDs();
    int32_t bonus = 0;
    // For example, worn items with bonuses of 5 and 3 and a replaced default item with 4 give 8,
    // not 12.
    for (const auto& [id, item] : m_equipmentItems)
        if (equippedItems.Contains(id)) bonus += BalanceManager::Instance().GetBonus(item, type);
    return bonus;
}

// ---- Ships

Drakar::Drakar() : HealthController(base::Make<DrakarHealthController>(*this)) {}

void Drakar::Init(IConfigurationPoint& configPoint) {
    auto& point = PointAs<DrakarRespawnData>(configPoint);
    AccountID = point.AccountID;
    TeamType = GameProgram().Session()->GetTeamByAccount(AccountID).TeamUID;
    // The hook runs before position, health and figurehead are set below. It can rely on AccountID
    // and TeamType, and must take the rest from the respawn point.
    CreateControllerFunc.Invoke(*this, point);
    m_position = point.Position;
    m_rotation = point.Rotation;
    HealthController->Init();
    HealthController->SetInitialValue(DrakarHealth, DrakarHealth);
    DrakkarHead = base::Make<::DrakkarHead>(point.DrakkarHeadType);
    DrakkarHead->Init(*this, point.DrakkarHeadLevel);
    // A null effect is fine here: dynamic_cast turns it into null again, and both modifiers get
    // their neutral value of 1. An effect of another type does the same. A range fraction of 0.2
    // gives a modifier of 1.2.
    const EffectBalanceDesc* effect = DrakkarHead->Desc ? DrakkarHead->Desc->Effect.Get() : nullptr;
    const auto* range = dynamic_cast<const DetectionRangeEffectDesc*>(effect);
    const auto* respawn = dynamic_cast<const AdrenalinEffectDesc*>(effect);
    DetectionRangeModifier = range ? 1 + range->DetectionRangeFraction() : 1;
    RespawnTimeMultiplier = respawn ? respawn->RespawnTimeMultiplier() : 1;

    ThrowingManager& throws = *GameProgram().BattleController()->ThrowingManager;
    // These three keep m_torchAttackers up to date, which IsUnderAttack reads. DeInit must drop
    // them, or the throwing manager would go on calling a ship that is gone.
    m_subscriptions.Add(throws.EventCharacterThrowStart, Method<&Drakar::OnThrowStart>(this));
    m_subscriptions.Add(throws.EventCharacterThrowBreak, Method<&Drakar::OnThrowBreak>(this));
    m_subscriptions.Add(throws.EventThrowEnd, Method<&Drakar::OnThrowEnd>(this));
}

void Drakar::DeInit() {
    ClearCharacters();
    m_subscriptions.Clear();
    DrakkarHead->DeInit();
    HealthController->DeInit();
    DestroyControllerFunc.Invoke(*this);
}

void Drakar::OnThrowStart(CharacterHuman& human) {
    // The event reports throws at other targets too, so the target has to be compared.
    if (human.Target().Get() == this) m_torchAttackers.Add(&human);
}
// The target isn't checked here, so this also runs for throwers who were never added to this
// ship's list.
void Drakar::OnThrowBreak(CharacterHuman& human) { m_torchAttackers.Remove(base::Ptr<CharacterHuman>(&human)); }
void Drakar::OnThrowEnd(Weapons::ThrowingInfo& info) {
    if (info.Owner) OnThrowBreak(*info.Owner);
}

/// A torch does no damage itself, but starts a fire (bleeding). The fire then hits the ship every second. Ships
/// can't burn down once the battle is decided, because they wouldn't count any more.
void Drakar::OnTakeHit() {
    if (IsDestroyed || IsAnyFinish(GameProgram().Session()->SessionState())) return;
    // A ship that already burns isn't set on fire again, so further torches neither restart the
    // fire nor repeat the event.
    if (ReceivePunch.m_bleedingPower > 0 && !HealthController->IsBleeding()) {
        HealthController->StartBleeding(ReceivePunch);
        EventStartBleeding.SafeInvoke(*this);
    }
    // A hit that only carries fire ends here, without touching health.
    if (ReceivePunch.m_damageDone <= 0) return;
    HealthController->DecreaseHealth(ReceivePunch.m_damageDone, &ReceivePunch);
    // This only announces the death. IsDestroyed is set in OnBreak, which this method doesn't call
    // itself.
    if (HealthController->IsDead()) EventMpBreak.SafeInvoke(*this, ReceivePunch);
}

void Drakar::OnBreak(const PunchInfo& punchInfo, bool sync) {
    IsDestroyed = true;
    DetectionRangeModifier = 1;
    // Loops over a copy, so that an effect which leaves the manager's list on Finish can't upset
    // the iteration. Category and account must match what AddEffectToCharacter has filled in; the
    // effects of other ships' crews carry another account and stay.
    for (const auto& effect : BXList(GameProgram().BattleController()->CharacterEffectManager->Objects))
        if (effect->CharacterEffectCategory() == CharacterEffectCategory::DrakkarHead &&
            effect->CurActivateDesc().OwnerAccountID == AccountID)
            effect->Finish(FinishMode::DrakkarBreaked);
    EventBreak.SafeInvoke(*this, punchInfo, sync);
    EventBreakLate.SafeInvoke();
}

void Drakar::ApplyRespawnData(const DrakarRespawnData& data) {
    if (data.CurrHealth == -1) return; // full health, which Init has set
    // The maximum is the one from Init, so Init has to run first. A record with 350 gives a ship
    // with 350 of 500.
    HealthController->SetInitialValue(data.CurrHealth, HealthController->MaxHealth());
    // A ship that was lost earlier goes through the same steps as one lost in play, and the sync
    // flag lets listeners tell the two apart.
    if (HealthController->IsDead()) OnBreak(ReceivePunch, /*sync*/ true);
}

DrakarRespawnData Drakar::ToRespawnData() const {
    DrakarRespawnData data;
    data.UID = m_uid;
    // Sends the actual value even for an undamaged ship, which goes out as 500 and not as -1.
    data.CurrHealth = HealthController->CurrentHealth();
    data.Position = m_position;
    data.Rotation = m_rotation;
    data.AccountID = AccountID;
    data.DrakkarHeadType = DrakkarHead->DrakarHeadType;
    data.DrakkarHeadLevel = DrakkarHead->Level;
    return data;
}

bool Drakar::IsPossibleToInteractBy(const Character& character) const {
    return character.TeamUID() != TeamType && character.HasTorch() && !IsDestroyed;
}

std::string Drakar::ToString() const { return base::TypeName(typeid(*this)) + "_" + base::ToText(m_uid); }

// ---- The ship's characters

void Drakar::ClearCharacters() {
    // Characters are reference-counted and may outlive the queue. Without this step, a later state
    // change would still call into this ship.
    for (const auto& character : Characters)
        character->EventStateChanged -= Method<&Drakar::OnCharacterStateChanged>(this);
    Characters.Clear();
}

// Replaces the whole queue, and the new characters start in the Wait state. The sort key negates
// the level to put high levels first, and DBID settles ties: level 5 with DBID 7, level 5 with
// DBID 3 and level 9 with DBID 20 end up as 20, 3, 7.
void Drakar::SetCharactersQueue(const AccountGameplayInfo& account) {
    ClearCharacters();
    for (const CharacterDesc& desc : account.Characters) {
        const int32_t id = desc.DBID;
        const auto character =
            base::Make<DrakarCharacter>(desc, account.CharactersEquipment[id], account.CharactersDefaultEquipment[id],
                                        account.CharactersEquippedItems[id], DrakkarHead->Desc);
        character->EventStateChanged += Method<&Drakar::OnCharacterStateChanged>(this);
        Characters.Add(character);
    }
    // The order must be the same on all machines, even for characters of the same level.
    std::ranges::sort(Characters, {},
                      [](const auto& character) { return std::pair(-character->Level(), character->DBID()); });
}

DrakarCharacter& Drakar::GetCharacter(int32_t dbid) const {
    if (const auto* found = Characters.Find([&](const auto& character) { return character->DBID() == dbid; }))
        return **found;
    throw base::Exception(base::Format("Character with DBID = {0} has not been found among drakkar characters.", dbid));
}

// Counts everyone who isn't dead, including those in battle. Waiting, in battle and dead gives 2.
int32_t Drakar::AliveCharacterCount() const {
    return static_cast<int32_t>(std::ranges::count_if(
        Characters, [](const auto& character) { return character->State() != DrakarCharacterState::Dead; }));
}

// Also true for an empty queue, before SetCharactersQueue has been called.
bool Drakar::IsAllCharactersDead() const { return AliveCharacterCount() == 0; }

// Stricter than being alive: when the last living character is in battle, AliveCharacterCount is
// 1, but nobody is left to respawn.
bool Drakar::CanRespawn() const {
    return std::ranges::any_of(Characters, [](const auto& character) {
        return character->State() == DrakarCharacterState::Wait ||
               character->State() == DrakarCharacterState::PreparingToSpawn;
    });
}

void Drakar::AddEffectToCharacter(CharacterHuman& human) {
    // The default figurehead has to leave here, because its Desc is null and is dereferenced next.
    if (IsDestroyed || DrakkarHead->DrakarHeadType == DrakkarHeadType::Default) return;
    // This effect doesn't change characters. It shortens the player's respawn time.
    if (dynamic_cast<const AdrenalinEffectDesc*>(DrakkarHead->Desc->Effect.Get())) return;
    const auto desc = base::Make<EffectActivateDesc>();
    desc->ManualCategory = CharacterEffectCategory::DrakkarHead;
    desc->EffectType = ToCharacterEffect(DrakkarHead->DrakarHeadType);
    desc->EffectLevel = DrakkarHead->Level;
    // The character is both source and target of the effect. The link to the ship is
    // OwnerAccountID, by which OnBreak finds the effect again.
    desc->OwnerUID = desc->TargetUID = human.UID();
    desc->OwnerAccountID = AccountID;
    desc->ActivateTime = TimeManager::BattleHostTime();
    GameProgram().BattleController()->CharacterEffectManager->Create(*desc);
}

}

namespace ZR_Core::Managers {

void DrakarManager::Tick() {
    TargetManager::Tick();
    // Goes by index and reads the count on each pass, so a list that changes during a ship's Tick
    // leaves no invalid iterator behind.
    for (int32_t i = 0; i < Objects.Count(); i++) Objects[i]->Tick();
}

base::Ptr<Drakar> DrakarManager::Create(IConfigurationPoint& config) {
    const auto drakar = base::Make<Drakar>();
    Register(drakar, config);
    // The local reference ends with this call. The result is a plain pointer that doesn't keep the
    // ship alive, so the registration has to.
    return drakar.Get();
}

base::Ptr<Drakar> DrakarManager::GetCharacterDrakar(int32_t accountID) const {
    const auto* found = Objects.Find([&](const auto& drakar) { return drakar->AccountID == accountID; });
    return found ? found->Get() : nullptr;
}

base::Ptr<Drakar> DrakarManager::GetCharacterDrakar(const Character& character) const {
    // Null can mean that the character has no session info, or that its account has no ship.
    return character.SessionInfo ? GetCharacterDrakar(character.SessionInfo->AccountID) : nullptr;
}

// Neutral ships are left out even when Neutral is asked for, so that query gives an empty list.
BXList<base::Ptr<Drakar>> DrakarManager::GetTeamDrakars(TeamType teamUid) const {
    BXList<base::Ptr<Drakar>> drakars;
    for (const auto& drakar : Objects)
        if (drakar->TeamType != TeamType::Neutral && drakar->TeamType == teamUid) drakars.Add(drakar.Get());
    return drakars;
}

// Neutral ships are nobody's enemy. Asking for Neutral returns the ships of all the other teams.
BXList<base::Ptr<Drakar>> DrakarManager::GetEnemyDrakars(TeamType teamUid) const {
    BXList<base::Ptr<Drakar>> drakars;
    for (const auto& drakar : Objects)
        if (drakar->TeamType != TeamType::Neutral && drakar->TeamType != teamUid) drakars.Add(drakar.Get());
    return drakars;
}

// The state isn't looked at, so a dead character still leads to its ship.
base::Ptr<Drakar> DrakarManager::GetDrakarByCharacterDBID(int32_t dbid) const {
    for (const auto& drakar : Objects)
        if (drakar->Characters.Find([&](const auto& character) { return character->DBID() == dbid; }))
            return drakar.Get();
    return nullptr;
}

BXList<SyncData::DrakarRespawnData> DrakarManager::GetDrakarInfo() const {
    BXList<SyncData::DrakarRespawnData> infos;
    // Destroyed ships aren't filtered out, so a joining player learns of them too.
    for (const auto& drakar : Objects) infos.Add(drakar->ToRespawnData());
    return infos;
}

}
