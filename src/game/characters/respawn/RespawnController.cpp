/*
 * Keeps a list of slots for each account, which link heroes to characters in the battle and time
 * their return after death. ReserveCharacterSlot assigns a hero; on the server, Tick waits for the
 * slot's RespawnTime, and RespawnPlayer builds the character's data and passes it on through
 * EventStartRespawn. When the character is registered, its slot gets the UID, by which its death
 * and removal are later matched to the slot. The server also answers requests from buildings for
 * neutral guardians, which use no slots. Init subscribes to all these events, and DeInit must undo
 * it.
 */
#include "game/characters/respawn/RespawnController.h"

#include "base/DescribeWire.h"
#include "base/RecordJson.h"
#include "base/Rounding.h"
#include "base/Text.h"
#include "core/diagnostics/Guards.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterManager.h"

using ZR_Core::BattleLevelDesc;
using ZR_Core::Managers::BalanceManager;

// The reference to the hero isn't in this list. ApplySyncData restores it from
// DrakarCharacterDBID.
DESCRIBE_WIRE(RespawnControllerBase::SlotInfo, Index, DeadTime, CharacterUID, RespawnTime, DrakarCharacterDBID,
              SelectedAIMode)
DESCRIBE_WIRE(RespawnControllerBase::SyncData, AccountID, Slots)

std::string RespawnControllerBase::SlotInfo::ToString() const { return base::ToJson(*this); }

// ---- Slots and their timing

void RespawnControllerBase::Init(BattleSessionBase& session, BattleController& battleController,
                                 const ZR_Core::BattleSettingsDesc& battleSettings) {
    // Only the addresses are kept, so both objects must outlive their use here.
    m_battleController = &battleController;
    m_battleSettings = &battleSettings;
    session.StartCollectionSessionInfoPlayer(Method<&RespawnControllerBase::OnSessionInfoPlayerAdded>(this),
                                             Method<&RespawnControllerBase::OnSessionInfoPlayerRemoved>(this));
    battleController.CharacterManager->StartObjectCollection(
        Method<&RespawnControllerBase::OnCharacterRegistered>(this),
        Method<&RespawnControllerBase::OnCharacterDeregistered>(this));
}

void RespawnControllerBase::DeInit() {
    m_battleController->CharacterManager->StopObjectCollection(
        Method<&RespawnControllerBase::OnCharacterRegistered>(this),
        Method<&RespawnControllerBase::OnCharacterDeregistered>(this));
    GameProgram().Session()->StopCollectionSessionInfoPlayer(
        Method<&RespawnControllerBase::OnSessionInfoPlayerAdded>(this),
        Method<&RespawnControllerBase::OnSessionInfoPlayerRemoved>(this));
    m_slots.Clear();
    // Cleared last, since unsubscribing above still needs it.
    m_battleController = nullptr;
}

void RespawnControllerBase::OnSessionInfoPlayerAdded(SessionInfoPlayer& player) {
    // Accounts that fail this test get no entry in `m_slots`. The handlers for characters make the
    // same test before they look an account up.
    if (!NeedProcess(player.AccountID)) return;
    Slots& slots = m_slots.Add(player.AccountID, {});
    // Index equals the position in the list, and ApplySyncData keeps it so.
    for (int32_t i = 0; i < player.CharacterSlotCount(); i++) slots.Add({.Index = i});
}

void RespawnControllerBase::OnSessionInfoPlayerRemoved(SessionInfoPlayer& player) { m_slots.Remove(player.AccountID); }

void RespawnControllerBase::OnCharacterRegistered(CharacterHuman& character) {
    if (!NeedProcess(character.AccountID())) return;
    character.EventDead += Method<&RespawnControllerBase::OnCharacterDead>(this);
    // The UID is new to the slot at this point, so the hero's DBID makes the link. The slot must
    // have been reserved before the character is registered.
    SlotInfo* slot = m_slots[character.AccountID()].Find(
        [&](const SlotInfo& info) { return info.DrakarCharacterDBID == character.DBID; });
    BX::Core::ReferenceTypeGuard::ShouldNotBeNull(slot, "slot");
    slot->CharacterUID = character.UID();
}

void RespawnControllerBase::OnCharacterDead(Character& character, const PunchInfo&) {
    // The handler removes itself, so one registration records at most one death.
    character.EventDead -= Method<&RespawnControllerBase::OnCharacterDead>(this);
    FindSlot(character).DeadTime = m_battleController->CurrBattleTime();
}

/// The slot becomes free when the body is removed. The time since the death keeps running.
void RespawnControllerBase::OnCharacterDeregistered(CharacterHuman& character) {
    if (!NeedProcess(character.AccountID())) return;
    // Matters for a character that is removed while still alive, as OnCharacterDead hasn't
    // unsubscribed then.
    character.EventDead -= Method<&RespawnControllerBase::OnCharacterDead>(this);
    SlotInfo& slot = FindSlot(character);
    // From here on the slot counts as unoccupied, but its DeadTime still decides when it becomes
    // available.
    slot.DrakarCharacter = nullptr;
    slot.CharacterUID = NoUID;
    slot.DrakarCharacterDBID = -1;
}

// Searches by UID, so it finds a character only between its registration and its removal.
// Otherwise it throws.
const RespawnControllerBase::SlotInfo& RespawnControllerBase::FindSlot(const Character& character) const {
    const SlotInfo* slot =
        m_slots[character.AccountID()].Find([&](const SlotInfo& info) { return info.CharacterUID == character.UID(); });
    if (slot) return *slot;
    throw base::Exception(
        base::Format("Character not found in respawn container, AccountID = {0}, ViewType = {1}, UID = {2}",
                     character.AccountID(), character.ViewType, character.UID()));
}

void RespawnControllerBase::ReserveCharacterSlot(int32_t accountID, DrakarCharacter& character, int32_t slotIndex) {
    SlotInfo& slot = Slot(accountID, slotIndex);
    // Must come before DeadTime is reset, because it is calculated from it. After a death at 100
    // with a total of 30 seconds, RespawnTime is 130, even if the slot is reserved at 110.
    slot.RespawnTime = GetRespawnTime(accountID, slotIndex);
    slot.DeadTime = NoTime;
    slot.DrakarCharacter = &character;
    slot.DrakarCharacterDBID = character.DBID();
    slot.SelectedAIMode = CompanionMode::Aggressive;
    // Takes the hero out of the Wait state, so that GetRandomDrakarCharacter can't choose it
    // again.
    character.SetState(DrakarCharacterState::PreparingToSpawn);
    // Called once the slot is complete, so that overrides and handlers can read all of it.
    OnSlotReserved(accountID, slotIndex);
    EventSlotReserved.SafeInvoke(character, slotIndex);
}

// A destroyed drakar has a fixed time, without the multiplier. Otherwise, 20 seconds with a
// multiplier of 0.5 give 10, and a negative product gives 0.
float RespawnControllerBase::GetTotalRespawnTime(int32_t accountID) const {
    const auto drakar = m_battleController->DrakarManager->GetCharacterDrakar(accountID);
    if (drakar->IsDestroyed) return m_battleSettings->RespawnTimeWithoutDrakar;
    return Mathf::Max(0, m_battleSettings->RespawnTime * drakar->RespawnTimeMultiplier);
}

// A negative DeadTime means that no death is being timed, and the slot is ready now. Otherwise the
// result may lie in the past: a death at 100 with a total of 20 gives 120, even at 150.
float RespawnControllerBase::GetRespawnTime(int32_t accountID, int32_t slotIndex) const {
    const float deadTime = Slot(accountID, slotIndex).DeadTime;
    return deadTime < 0 ? m_battleController->CurrBattleTime() : deadTime + GetTotalRespawnTime(accountID);
}

float RespawnControllerBase::GetRemainingRespawnTime(int32_t accountID, int32_t slotIndex) const {
    const float left = GetRespawnTime(accountID, slotIndex) - m_battleController->CurrBattleTime();
    // Snaps tiny differences to 0, so that the tests for `<= 0` accept a slot with 0.005 seconds
    // left. Overdue slots keep their negative value, such as -30.
    return std::abs(left) < 0.01f ? 0 : left;
}

// Makes the unoccupied slots available at once. Slots that are already reserved keep the
// RespawnTime that was calculated for them.
void RespawnControllerBase::ResetRespawnTime(int32_t accountID) {
    for (SlotInfo& slot : m_slots[accountID]) slot.DeadTime = NoTime;
}

// Uses the same condition as GetFreeRespawnSlot, which throws if no slot meets it, so this can be
// asked first.
bool RespawnControllerBase::IsAnyRespawnSlotAvailable(int32_t accountID) const {
    return std::ranges::any_of(m_slots[accountID], [&](const SlotInfo& slot) {
        return !slot.DrakarCharacter && GetRemainingRespawnTime(accountID, slot.Index) <= 0;
    });
}

int32_t RespawnControllerBase::GetFreeRespawnSlot(int32_t accountID) const {
    // The lowest index wins if several slots are ready.
    for (const SlotInfo& slot : m_slots[accountID])
        if (!slot.DrakarCharacter && GetRemainingRespawnTime(accountID, slot.Index) <= 0) return slot.Index;
    throw base::Exception(base::Format("Free respawn slot has not been found for accoundID = {0}", accountID));
}

// Looks only at unoccupied slots. Remaining times of 5 and -2 give -2, as overdue slots count with
// their negative value. The result is also 0 if every slot is occupied, so 0 alone doesn't prove
// that a slot is available.
float RespawnControllerBase::GetMinRemainingRespawnTimerTime(int32_t accountID) const {
    std::optional<float> shortest;
    for (const SlotInfo& slot : m_slots[accountID]) {
        if (slot.DrakarCharacter) continue;
        const float left = GetRemainingRespawnTime(accountID, slot.Index);
        shortest = shortest ? std::min(*shortest, left) : left;
    }
    return shortest.value_or(0);
}

// Accepts any account and index, including unknown accounts and negative indexes, so it can check
// input before the other methods use it.
bool RespawnControllerBase::HasValidSlot(int32_t accountID, int32_t slotIndex) const {
    const Slots* slots = m_slots.Find(accountID);
    return slots && slotIndex >= 0 && slotIndex < slots->Count();
}

bool RespawnControllerBase::IsSlotOccupied(int32_t accountID, int32_t slotIndex) const {
    // A slot is occupied from its reservation until the body is removed, so also while its
    // character is waiting to spawn or lies dead.
    return static_cast<bool>(Slot(accountID, slotIndex).DrakarCharacter);
}

bool RespawnControllerBase::IsPlayerSetToSpawn(int32_t accountID, const DrakarCharacter& character) const {
    // Compares addresses: the argument must be the hero object itself, not a copy.
    return std::ranges::any_of(m_slots[accountID],
                               [&](const SlotInfo& slot) { return slot.DrakarCharacter.Get() == &character; });
}

void RespawnControllerBase::ModifySlotPlayerAIMode(int32_t accountID, int32_t slotIndex, CompanionMode mode) {
    SlotInfo& slot = Slot(accountID, slotIndex);
    // Stored in the slot as well, because RespawnPlayer gives this mode to a character that has
    // yet to spawn. One that already exists is changed directly below.
    slot.SelectedAIMode = mode;
    if (const auto character = m_battleController->TargetController->TryGetUidTarget<CharacterHuman>(slot.CharacterUID))
        character->CompanionMode = mode;
}

base::Ptr<CharacterHuman> RespawnControllerBase::GetCharacterTry(int32_t accountID, int32_t slotIndex) const {
    const uint32_t uid = Slot(accountID, slotIndex).CharacterUID;
    // A reserved slot has no UID until its character is registered, so null is a normal result
    // here.
    return uid == NoUID ? nullptr : m_battleController->TargetController->GetUidTarget<CharacterHuman>(uid);
}

void RespawnControllerBase::ApplySyncData(const SyncData& syncData) {
    Slots& slots = m_slots[syncData.AccountID];
    // Both sides must have made the same number of slots for this account, since the whole list is
    // replaced below.
    BX::Core::Guard::ShouldEqual(slots.Count(), syncData.Slots.Count());
    const auto drakar = m_battleController->DrakarManager->GetCharacterDrakar(syncData.AccountID);
    slots = syncData.Slots;
    for (int32_t i = 0; i < slots.Count(); i++) {
        SlotInfo& slot = slots[i];
        slot.Index = i; // ignore the received index
        // A DBID of -1 marks a slot without a hero. Others are looked up among the heroes of this
        // account's drakar.
        slot.DrakarCharacter =
            slot.DrakarCharacterDBID == -1 ? nullptr : &drakar->GetCharacter(slot.DrakarCharacterDBID);
        // A bot may have filled slots for the player, who was still joining. These slots count as reserved by the
        // player, even if the character has died since.
        if (slot.DrakarCharacter || HasDeathTimer(syncData.AccountID, i)) OnSlotReserved(syncData.AccountID, i);
    }
}

// ---- RespawnControllerServer: new characters

namespace {

/// The data that all new characters have in common.
CharacterRespawnData NewCharacter(CharacterViewType viewType, TeamType team, const char* namePrefix) {
    CharacterRespawnData data;
    data.Alive = true;
    data.CurrentHealth = std::numeric_limits<float>::max();
    data.TargetDir = Vector3f::forward;
    data.TeamUID = team;
    data.ViewType = viewType;
    // For example, a view type with the text "Priest" and the prefix "character_npc_" give
    // "character_npc_priest".
    data.Name = namePrefix + base::ToLower(base::EnumText(viewType));
    data.TargetType = TargetType::Character;
    data.TargetUID = NoUID;
    data.SessionInfoIndex = INT32_MAX;
    // One entry for each of the two abilities, in the order of AbilityLevels.
    data.AbilityLastActivateTimes = {RespawnControllerBase::NoTime, RespawnControllerBase::NoTime};
    data.SelectedAIMode = CompanionMode::Aggressive;
    return data;
}

const BattleLevelDesc& BattleLevel() {
    return *BalanceManager::Instance().GetBattleLevel(GameProgram().Session()->BattleLevel);
}

}

void RespawnControllerServer::Init(BattleController& battleController,
                                   const ZR_Core::BattleSettingsDesc& battleSettings) {
    Team1Modificators = Team2Modificators = {};
    RespawnControllerBase::Init(*GameProgram().Session(), battleController, battleSettings);
    battleController.RobBuildingController->StartCollection(
        Method<&RespawnControllerServer::OnBuildingRegistered>(this),
        Method<&RespawnControllerServer::OnBuildingDeregistered>(this));
}

// The base class comes last, because it clears the `m_battleController` that is needed here to
// unsubscribe.
void RespawnControllerServer::DeInit() {
    m_battleController->RobBuildingController->StopCollection(
        Method<&RespawnControllerServer::OnBuildingRegistered>(this),
        Method<&RespawnControllerServer::OnBuildingDeregistered>(this));
    m_queue.clear();
    RespawnControllerBase::DeInit();
}

void RespawnControllerServer::Tick() {
    // Going backwards lets the loop erase entry `i` without skipping another one.
    for (size_t i = m_queue.size(); i-- > 0;) { // latest reservation first
        // A copy, because the entry is erased before its values are used.
        const Reservation reservation = m_queue[i];
        const SlotInfo& slot = Slot(reservation.AccountID, reservation.SlotIndex);
        if (slot.RespawnTime > m_battleController->CurrBattleTime()) continue;
        // Erased before the spawn, so a reservation isn't tried again in the next tick if
        // RespawnPlayer throws.
        m_queue.erase(m_queue.begin() + static_cast<ptrdiff_t>(i));
        RespawnPlayer(reservation.AccountID, slot);
    }
}

void RespawnControllerServer::OnSessionInfoPlayerRemoved(SessionInfoPlayer& player) {
    // Reservations go before the slots do, since Tick looks up the slot of every reservation in
    // the queue.
    std::erase_if(m_queue, [&](const Reservation& reservation) { return reservation.AccountID == player.AccountID; });
    RespawnControllerBase::OnSessionInfoPlayerRemoved(player);
}

/// The player controls their first character. Those that join it are companions.
static void ChooseController(CharacterRespawnData& data, const SessionInfoPlayer& player) {
    // NoUID means that the player has no character of their own at the moment, so this one becomes
    // theirs.
    if (player.CharacterUID() == NoUID) {
        data.ControlType = player.IsBot() ? CharacterControlType::Bot : CharacterControlType::RemotePlayer;
        return;
    }
    data.ControlType = CharacterControlType::PlayerAI;
    const auto* companion = player.AIs().Find([](const auto& ai) { // a body keeps its slot until it is removed
        return ai->CurrentGameState == ZR_Core::SessionInfo::GameState::Equip && !ai->CharacterExist();
    });
    // Without a free companion, the character is still a PlayerAI, but keeps the INT32_MAX from
    // NewCharacter as its index. A companion that is found changes to the Respawn state, so that
    // the next spawn doesn't choose it too.
    if (!companion) return;
    (*companion)->CurrentGameState = ZR_Core::SessionInfo::GameState::Respawn;
    data.SessionInfoIndex = (*companion)->SessionInfoIndex;
}

static void SetEquipment(CharacterRespawnData& data, const DrakarCharacter& hero,
                         const ZR_Core::CharacterBalanceDesc& balance) {
    // The balance data determines the type of weapon for each hand, and the hero supplies the
    // item.
    data.RightWeaponInfo.Populate(balance.RightWeaponType, hero.RightWeapon);
    data.LeftWeaponInfo.Populate(balance.LeftWeaponType, hero.LeftWeapon);
    data.Helmet.GlyphSlots = hero.Helmet.GlyphSlots;
    data.Chest.GlyphSlots = hero.Chest.GlyphSlots;
    data.HasUniqueWeapon = hero.LeftWeapon.IsUnique || hero.RightWeapon.IsUnique;
}

static void SetStrength(CharacterRespawnData& data, const DrakarCharacter& hero,
                        const ZR_Core::CharacterBalanceDesc& balance,
                        const RespawnControllerServer::CharacterRespawnModificator& factors) {
    const IHealthCalculator& health = *hero.HealthCalculator;
    const auto baseHealth = static_cast<float>(hero.BaseHealth);
    data.BaseHealth = factors.BaseHealth * baseHealth;
    // CharacterRPGHealth includes the base health, which is sent separately and so is subtracted
    // here. With a base of 100 and a total of 130, RPGHealth is 30 before its factor.
    data.RPGHealth = factors.RPGHealth * (health.CharacterRPGHealth() - baseHealth);
    data.ChestHealth = factors.ChestHealth * health.ChestHealth();
    data.HelmetHealth = factors.HelmetHealth * health.HelmetHealth();
    data.ShieldHealth = factors.ShieldHealth * health.ShieldHealth();
    data.TotalDamage = factors.TotalDamage * static_cast<float>(hero.GetTotalBonus(EquipmentItemBonusType::Damage));
    // The increments are counted in steps: a base of 10 with 3 increments of 2 gives 16.
    data.RPGDamage = factors.RPGDamage *
                     static_cast<float>(hero.BaseDamage + hero.Desc.DamageIncrement * balance.DamageIncrementStep);
    data.AbilityLevels = {hero.Desc.Ability1Level, hero.Desc.Ability2Level};
}

// The slot must hold a hero, and the account must still be in the session.
void RespawnControllerServer::RespawnPlayer(int32_t accountID, const SlotInfo& slot) {
    const BattleSessionBase& session = *GameProgram().Session();
    const SessionInfoPlayer& player = *session.GetSessionInfoPlayerByAccount(accountID);
    const DrakarCharacter& hero = *slot.DrakarCharacter;
    const auto balance = BalanceManager::Instance().GetCharacterBalance(hero.Type());
    const TeamType team = session.GetTeamByAccount(accountID).TeamUID;
    // Works on a copy, so that a bot's difficulty doesn't end up in the factors that the whole
    // team shares.
    auto modificator = (IsTeam1(team) ? Team1Modificators : Team2Modificators).Clone();
    // Must precede the Clone below, which multiplies the difficulty in. A damage factor of 1.5 at
    // a difficulty of 80 percent becomes 1.2.
    if (player.IsBot()) modificator.SetupDifficultyModificator(BattleLevel(), AverageTotalBattles());

    CharacterRespawnData data = NewCharacter(hero.Type(), team, "character_player_");
    data.DBID = hero.DBID();
    data.AccountID = accountID;
    data.SelectedAIMode = slot.SelectedAIMode;
    ChooseController(data, player);
    SetEquipment(data, hero, *balance);
    SetStrength(data, hero, *balance, modificator.Clone()); // Clone applies the bots' difficulty to all factors
    // Position is still at its default here.
    EventStartRespawn.SafeInvoke(data);
}

// Not a plain copy: the session factor is multiplied into every other factor. The result doesn't
// take over SessionFactor itself, so cloning it again doesn't apply the same factor twice.
RespawnControllerServer::CharacterRespawnModificator
RespawnControllerServer::CharacterRespawnModificator::Clone() const {
    return {.TotalDamage = TotalDamage * SessionFactor,
            .RPGDamage = RPGDamage * SessionFactor,
            .BaseHealth = BaseHealth * SessionFactor,
            .RPGHealth = RPGHealth * SessionFactor,
            .ChestHealth = ChestHealth * SessionFactor,
            .HelmetHealth = HelmetHealth * SessionFactor,
            .ShieldHealth = ShieldHealth * SessionFactor};
}
void RespawnControllerServer::CharacterRespawnModificator::SetupDifficultyModificator(
    const ZR_Core::BattleLevelDesc& level, int32_t averageTotalBattles) {
    const auto& percentages = level.BotDifficulty;
    // The average number of battles is the index, and averages past the end use the last entry.
    // With the five entries 60, 70, 80, 90 and 100, an average of 12 uses index 4 and gives 1.0.
    // The list needs at least one entry.
    SessionFactor = static_cast<float>(percentages[std::min(averageTotalBattles, percentages.Count() - 1)]) / 100;
}

int32_t RespawnControllerServer::AverageTotalBattles() {
    // Calculated on first use and then kept. A negative value means that this hasn't happened yet.
    if (m_averageTotalBattles >= 0) return m_averageTotalBattles;
    int64_t sum = 0;
    int32_t players = 0;
    for (const auto& [account, info] : GameProgram().Session()->PlayersGameplayInfo) {
        // Players without battles don't lower the average: counts of 0, 10 and 20 give 15, not 10.
        if (info->PlayerTotalBattles < 1) continue;
        const auto league = BalanceManager::Instance().GetLeagueSettingsByBattlesCount(info->PlayerTotalBattles);
        // A player counts with at most the MaxCount of their league, or without a limit if no
        // league is found.
        const int64_t maximum = league ? league->Value.MaxCount : INT64_MAX;
        sum += std::min(info->PlayerTotalBattles, maximum);
        players++;
    }
    // With nobody to count, the average is 0, which selects the first entry of the difficulty
    // list.
    return m_averageTotalBattles = players == 0 ? 0 : base::Rounded(static_cast<double>(sum) / players);
}

// Considers only heroes in the Wait state, and throws if there are none. The result refers to the
// drakar's own object, which ReserveCharacterSlot can then store in a slot.
DrakarCharacter& RespawnControllerServer::GetRandomDrakarCharacter(const SessionInfoPlayer& player) {
    const auto drakar = GameProgram().BattleController()->DrakarManager->GetCharacterDrakar(player.AccountID);
    BXList<DrakarCharacter*> waiting;
    for (const auto& hero : drakar->Characters)
        if (hero->State() == DrakarCharacterState::Wait) waiting.Add(hero.Get());
    if (waiting.empty()) throw base::Exception("no available characters for " + base::ToText(player.AccountID));
    return *BX::Core::RandomUtils::GetRandomElement(waiting);
}

// ---- Guards of houses

void RespawnControllerServer::OnBuildingRegistered(RobBuilding& building) {
    building.EventRequestSpawnGuardian += Method<&RespawnControllerServer::OnRequestSpawnGuardian>(this);
}

void RespawnControllerServer::OnBuildingDeregistered(RobBuilding& building) {
    // Mirrors the subscription above, so that a building that has left the collection can't
    // request guardians any more.
    building.EventRequestSpawnGuardian -= Method<&RespawnControllerServer::OnRequestSpawnGuardian>(this);
}

CharacterRespawnData RespawnControllerServer::NewNPC(CharacterViewType viewType) {
    const auto& balanceManager = BalanceManager::Instance();
    const auto balance = balanceManager.GetCharacterBalance(viewType);
    const auto generated = balanceManager.GenerateNPCCharacter(viewType);
    // View types that aren't NPCs can be guardians too. They share the Guardian settings, and get
    // ability levels further below.
    const auto& settings =
        BattleLevel().NPCSetup[IsNPC(viewType) ? ToNPCCharacterType(viewType) : NPCCharacterType::Guardian];

    CharacterRespawnData data = NewCharacter(viewType, TeamType::Neutral, "character_npc_");
    data.ControlType = CharacterControlType::NPC;
    // No hero stands behind an NPC. The same value marks slots without a hero.
    data.DBID = -1;
    data.NPCLevel = generated.Level();
    data.RightWeaponInfo.Populate(balance->RightWeaponType);
    data.LeftWeaponInfo.Populate(balance->LeftWeaponType);
    // Damage and health come straight from the settings of the battle level. The factors of the
    // teams don't apply to neutral characters.
    data.TotalDamage = static_cast<float>(settings.Damage);
    data.BaseHealth = static_cast<float>(settings.Health);
    data.HaveGrail = viewType == CharacterViewType::Priest;
    if (!IsNPC(viewType)) data.AbilityLevels = {generated.Ability1Level, generated.Ability2Level};
    return data;
}

void RespawnControllerServer::OnRequestSpawnGuardian(RobBuilding& building, CharacterViewType viewType) {
    CharacterRespawnData data = NewNPC(viewType);
    data.Position = building.Desc->SpawnNpcPosition();
    // Turns the rotation into the direction that the record expects.
    data.TargetDir = building.Desc->SpawnNpcRotation() * Vector3f::forward;
    // Without this flag, MoveTargetPoint would be left out when the record is written.
    data.NeedMoveToPointAfterSpawn = true;
    data.MoveTargetPoint = building.Desc->WayPointPosition();
    // NPCConfig is written only for neutral characters, which NewNPC has made this one.
    data.NPCConfig.MaxPatrolRadius = 10;
    data.NPCConfig.CountPatrolPoints = 3;
    data.NPCConfig.MinDistBetweenPatrolPoints = 1;
    if (IsLancelot(viewType)) data.NPCConfig.UniqueBehaviourType = UniqueBehaviourType::Knight;
    // Comes last, when the position, target point and patrol settings are all filled in.
    RespawnNPC(data);
}
