/*
 * Tracks the loot of each account in a battle and decides what dying characters drop. Each player
 * who joins the session gets an AccountLootItem, whose events are forwarded to the controller's
 * own, so listeners subscribe once for all accounts. A death leads through OnCharacterDead to one
 * of the Create...Loot methods, and the finished bag goes out as an event. NPC silver is
 * different: RandomizeNPCLoot fills a queue in advance, and each NPC death takes one amount from
 * it.
 */
#include "game/battle/loot/LootController.h"

#include "base/Rounding.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/ThorHammer.h"
#include "game/characters/CharacterManager.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/data/util/ZRRandomUtils.h"
#include "game/effects/formulas/CalculateModifier.h"

namespace ZR_Core::Controllers {

using BX::Core::RandomUtils;

namespace {

const LevelGoodsDesc& Goods(ArenaType arena, int32_t battleLevel) {
    return *Managers::BalanceManager::Instance().LevelGoods[arena][battleLevel];
}

const LevelGoodsDesc& Goods() {
    const BattleSessionBase& session = *GameProgram().Session();
    return Goods(session.ArenaType(), session.BattleLevel);
}

// The division is done in float, so small percentages aren't lost: 12 percent of 60 is 7.2, which
// gives 7.
int32_t PercentOf(int32_t count, int32_t percent) {
    return base::Rounded(static_cast<float>(percent) / 100 * static_cast<float>(count));
}

int32_t Scaled(float coefficient, int32_t count) { return base::Rounded(coefficient * static_cast<float>(count)); }

/// Succeeds in `percent` + 1 of a hundred cases. So even 0 percent can succeed.
bool Succeeds(int32_t percent) { return RandomUtils::GetRandomNumber(0, 100) <= percent; }

int32_t CountBots() {
    return static_cast<int32_t>(std::ranges::count_if(GameProgram().Session()->SessionInfoPlayers,
                                                      [](const auto& player) { return player->IsBot(); }));
}

// Fills in what all drops share and reserves a target UID. The caller adds the contents and raises
// the event. Call it only once a drop is certain, as the loot methods do after their checks, or a
// UID is reserved for nothing.
template <class T> base::Ref<T> CreateDrop(const Character& character, const char* name) {
    auto drop = base::Make<T>();
    drop->UID = GameProgram().BattleController()->TargetController->ReserveTargetUID();
    drop->Position = character.DropLootPosition();
    drop->Rotation = character.Rotation();
    drop->ScenarioInteractivePointId = NoUID;
    drop->Name = name;
    return drop;
}

int32_t WithModifiers(const Character& character, int32_t amount,
                      float (ICharacterEffectLootModifier::*percentageOf)() const) {
    const float percentage =
        effects::CalculateModifier<ICharacterEffectLootModifier>(character, effects::OfAnyCategory, percentageOf);
    const auto base = static_cast<float>(amount);
    // The cast cuts off the fraction instead of rounding: 50 with a bonus of 15 percent is 57.5,
    // which gives 57.
    return static_cast<int32_t>(base * percentage / 100 + base);
}

}

void LootController::Init(BattleController& battleController) {
    m_battleController = &battleController;
    DropLootAfterDead = true;
    // Accounts are collected before deaths are observed, because the death handler looks up the
    // account's loot and the lookup throws for an unknown one.
    GameProgram().Session()->StartCollectionSessionInfoPlayer(
        Method<&LootController::OnSessionInfoPlayerAdded>(this),
        Method<&LootController::OnSessionInfoPlayerRemoved>(this));
    m_characters.Start(*battleController.CharacterManager,
                       [this](CharacterHuman& character, Subscriptions& subscriptions) {
                           subscriptions.Add(character.EventDead, Method<&LootController::OnCharacterDead>(this));
                       });
}

void LootController::DeInit() {
    GameProgram().Session()->StopCollectionSessionInfoPlayer(Method<&LootController::OnSessionInfoPlayerAdded>(this),
                                                             Method<&LootController::OnSessionInfoPlayerRemoved>(this));
    m_characters.Stop();
    for (const auto& [account, loot] : m_lootByAccount) loot->DeInit();
    m_lootByAccount.Clear();
    m_battleController = nullptr;
}

void LootController::OnSessionInfoPlayerAdded(SessionInfoPlayer& player) {
    const auto loot = m_lootByAccount.Add(player.AccountID, base::Make<AccountLootItem>(player));
    // The lambda holds a reference to the controller's event, so the controller has to outlive the
    // events of the item.
    const auto forward = [](auto& from, auto& to) { from += [&to](auto&&... args) { to.SafeInvoke(args...); }; };
    forward(loot->EventGoldCountChanged, EventGoldCountChanged);
    forward(loot->EventSilverCountChanged, EventSilverCountChanged);
    forward(loot->EventLootedMaterialsChanged, EventLootedMaterialsChanged);
    forward(loot->EventLootedRunesChanged, EventLootedRunesChanged);
    forward(loot->EventLootObjectCollected, EventLootObjectCollected);
    // Subscribes to the characters only after the forwarding is in place, so no change is missed
    // by the controller's listeners.
    loot->Init();
}

// The account's loot is gone after this, and the getters throw for it.
void LootController::OnSessionInfoPlayerRemoved(SessionInfoPlayer& player) {
    m_lootByAccount[player.AccountID]->DeInit();
    m_lootByAccount.Remove(player.AccountID);
}

// ---- The loot of an account

BXList<MaterialDesc> LootController::GetCollectedMaterials(int32_t accountID) const {
    BXList<MaterialDesc> materials;
    for (const auto& [type, stacks] : GetAccountLootItem(accountID).LootedMaterials)
        materials.AddRange(stacks.Values());
    return materials;
}

BXList<RuneDesc> LootController::GetCollectedRunes(int32_t accountID) const {
    return GetAccountLootItem(accountID).LootedRunes.Values();
}

int32_t LootController::GetTotalCollectedMaterialsCount(int32_t accountID) const {
    return SumOf(GetCollectedMaterials(accountID));
}

int32_t LootController::GetTotalCollectedMaterialsCount(int32_t accountID, MaterialType type) const {
    auto materials = GetCollectedMaterials(accountID);
    // This filters a copy, so the account's own stacks stay as they are.
    materials.RemoveAll([&](const MaterialDesc& material) { return material.Type != type; });
    return SumOf(materials);
}

int32_t LootController::GetTotalCollectedRunesCount(int32_t accountID) const {
    return SumOf(GetCollectedRunes(accountID));
}

// Includes robbed silver, and silver lost on death is already deducted.
int32_t LootController::GetTotalLootedSilverByTeam(const Team& team) const {
    int32_t sum = 0;
    for (const auto& [account, player] : team.Players) sum += GetCountTotalSilver(account);
    return sum;
}

void LootController::PickUpKey(int32_t accountID, Key& key, bool isInvokedOnSync) {
    // The key is stored first, so handlers of the event already find it in GetCollectedKeys.
    GetAccountLootItem(accountID).Keys.Add(&key);
    EventPickUpKey.SafeInvoke(accountID, key, isInvokedOnSync);
}

int32_t LootController::AddSilverLootModifier(const Character& character, int32_t baseSilverAmount) {
    return WithModifiers(character, baseSilverAmount, &ICharacterEffectLootModifier::ExtraSilverPercentage);
}

int32_t LootController::AddGoldLootModifier(const Character& character, int32_t baseGoldAmount) {
    return WithModifiers(character, baseGoldAmount, &ICharacterEffectLootModifier::ExtraGoldPercentage);
}

// ---- Loot that dying characters drop

void LootController::OnCharacterDead(Character& character, const PunchInfo& punch) {
    // Local battle logic creates the drops. EventCharacterDroppedSilverOnDead is raised only
    // outside the host and only for players and companions, with 0 if nothing was lost. The hammer
    // ignores the conditions for loot, so it also drops when loot is disabled or the battle is
    // decided.
    const bool isLocalLogic = GameProgram().IsLocalBattleLogic();
    const bool isPlayerOrCompanion = character.IsPlayerOrCompanion();
    // When the battle finishes, the loot has already been paid out.
    const bool canDropLoot = DropLootAfterDead && !GameProgram().BattleSettings()->LootDropsDisabled &&
                             !IsAnyFinish(GameProgram().Session()->SessionState());
    if (isLocalLogic) DropThorHammer(character);
    int32_t lostSilver = isLocalLogic && canDropLoot ? DropLootIfNeeded(character) : 0;
    if (GameProgram().IsHost() || !isPlayerOrCompanion) return;
    if (!isLocalLogic && canDropLoot) { // the host creates the bag; only the loss is counted here
        lostSilver = GetPlayerDroppedSilverCount(character.AccountID());
        // Applies the same minimum as CreatePlayerLoot. With a minimum of 10, a share of 7 counts
        // as 0, and a change of 0 raises no event.
        if (lostSilver < Goods().PlayerMinDroppedSilverCount) lostSilver = 0;
        GetAccountLootItem(character.AccountID()).ChangeLootSilverCount(-lostSilver);
    }
    EventCharacterDroppedSilverOnDead.SafeInvoke(character, punch, lostSilver);
}

// The share is taken from the looted and robbed silver together and then capped: 25 percent of 200
// is 50, but a maximum of 40 makes it 40.
int32_t LootController::GetPlayerDroppedSilverCount(int32_t accountID) const {
    const LevelGoodsDesc& goods = Goods();
    return std::min(PercentOf(GetCountTotalSilver(accountID), goods.PlayerDroppedSilverPercent),
                    goods.PlayerMaxDroppedSilverCount);
}

int32_t LootController::DropLootIfNeeded(Character& character) {
    const bool isPlayer = character.IsPlayerOrCompanion();
    // The order matters. Lancelots are NPCs too, so they have to be tested first, or they would
    // take an amount from the NPC queue.
    const auto loot = isPlayer                         ? CreatePlayerLoot(character, Goods())
                      : IsLancelot(character.ViewType) ? CreateLancelotLoot(character, Goods())
                      : IsNPC(character.ViewType)      ? CreateNPCLoot(character)
                                                       : nullptr;
    if (!loot) return 0;
    EventLootObjectDropped.SafeInvoke(*loot);
    // Only a player's bag is a loss to report; NPC silver belongs to no account.
    return isPlayer ? loot->SilverCount : 0;
}

base::Ref<LootRespawnData> LootController::CreatePlayerLoot(const Character& character, const LevelGoodsDesc& goods) {
    if (!Succeeds(goods.PlayerDropLootProbability)) return nullptr;
    const int32_t silver = GetPlayerDroppedSilverCount(character.AccountID());
    if (silver < goods.PlayerMinDroppedSilverCount) return nullptr;
    auto loot = CreateDrop<LootRespawnData>(character, "loot");
    // The amount was computed above from the undiminished total. The deduction comes before the
    // drop event, so its handlers see the reduced total.
    GetAccountLootItem(character.AccountID()).ChangeLootSilverCount(-silver);
    loot->SilverCount = silver;
    return loot;
}

/// If the knight's gold is below the maximum, the difference is paid in silver. There is always some gold in the bag.
base::Ref<LootRespawnData> LootController::CreateLancelotLoot(const Character& character,
                                                              const LevelGoodsDesc& goods) const {
    const auto& balance = Managers::BalanceManager::Instance();
    const int32_t bots = CountBots();
    const float silverCoefficient = balance.GetSilverLootCoefficient(bots);
    const float goldCoefficient = balance.GetGoldLootCoefficient(bots);
    if (!Succeeds(goods.LancelotDropLootProbability)) return nullptr;
    auto loot = CreateDrop<LootRespawnData>(character, "loot_gold");
    const int32_t gold =
        Utils::ZRRandomUtils::DrawBetween(goods.LancelotMinDroppedGoldCount, goods.LancelotMaxDroppedGoldCount);
    // Scaling can round down to 0, for example 2 gold with a coefficient of 0.2, hence the minimum
    // of 1.
    loot->GoldCount = std::max(1, Scaled(goldCoefficient, gold));
    // Uses the gold as drawn, before scaling. With a maximum of 6, a draw of 4 and a conversion
    // rate of 10, the silver is 10 * 2 = 20 times the coefficient. A draw of the maximum gives no
    // silver.
    loot->SilverCount =
        Scaled(silverCoefficient, goods.LancelotConvertCourseGoldToSilver * (goods.LancelotMaxDroppedGoldCount - gold));
    loot->LootType = LootType::Rich;
    return loot;
}

base::Ref<LootRespawnData> LootController::CreateNPCLoot(const Character& character) {
    // Empty if no amounts were prepared or all have been handed out. Then the NPC drops nothing.
    if (m_npcLootQueue.empty()) return nullptr;
    const int32_t silver = m_npcLootQueue.front();
    // Taken out even if it is 0, since a zero is this NPC's share. Amounts go out in the order of
    // death and aren't tied to particular NPCs.
    m_npcLootQueue.pop_front();
    if (silver == 0) return nullptr;
    auto loot = CreateDrop<LootRespawnData>(character, "loot");
    loot->SilverCount = silver;
    return loot;
}

void LootController::DropThorHammer(Character& character) {
    const auto* aura = character.CharacterEffects.Find(
        [](const auto& effect) { return effect->CharacterEffectType() == CharacterEffectType::ThorHammerAura; });
    if (!aura) return;
    const auto hammer = CreateDrop<ThorHammerRespawnData>(character, "thor_hammer");
    // The hammer carries the effect description from the aura's current activation.
    hammer->CharacterEffects.Add((*aura)->CurActivateDesc().DirectBalanceDesc());
    hammer->CooldownTime = Rules().ThorHammerCooldownTime;
    hammer->DroppedByAccountId = character.AccountID();
    EventThorHammerDropped.SafeInvoke(*hammer);
}

// Counts respawn points, not living characters, plus the guards waiting in buildings. Needs Init
// first, for the battle controller.
int32_t LootController::GetTotalNPCCount() const {
    int32_t count = GameProgram().SceneController()->ScenarioManager()->Respawn().NpcRespawnPointCount();
    for (const auto& building : m_battleController->RobBuildingController->RobBuildings())
        if (const auto* guards = dynamic_cast<const Rob::GuardsRobbingEvent*>(building->RobbingEvent.Get()))
            count += guards->Guards.Count();
    return count;
}

// Splits a silver pool into one amount per NPC. With 100 silver, 3 carriers and a tolerance of 10
// percent, the share is 33 and the spread 3, so amounts are drawn around 33. If the first three
// draws are 33, the fourth NPC gets the last 1 and the rest get 0.
void LootController::RandomizeNPCLoot(ArenaType arena, int32_t battleLevel, int32_t botsCount) {
    const LevelGoodsDesc& goods = Goods(arena, battleLevel);
    const float coefficient = Managers::BalanceManager::Instance().GetSilverLootCoefficient(botsCount);
    int32_t left = Utils::RandomLootUtils::GetTotalCount(goods.SilverInNpcsCount, coefficient);
    const int32_t npcCount = GetTotalNPCCount();
    const int32_t carriers = PercentOf(npcCount, goods.NPCsWithSilverPercent);
    // With no carriers the share is 0, which avoids a division by zero.
    const int32_t share = carriers == 0 ? 0 : base::Rounded(static_cast<float>(left) / static_cast<float>(carriers));
    const int32_t spread = PercentOf(share, goods.NPCSilverRandomizationTolerance);
    BXList<int32_t> amounts;
    for (int32_t i = 0; i < npcCount; i++) {
        const int32_t amount = RandomUtils::GetRandomNumber(share - spread, share + spread);
        // Capped by what is left, so the amounts together never exceed the pool.
        amounts.Add(std::min(amount, left));
        left = std::max(left - amount, 0); // 0 after about `carriers` NPCs: the others get nothing
    }
    // A repeated call replaces the earlier amounts.
    m_npcLootQueue.clear();
    while (!amounts.empty()) {
        // The amounts with silver come first in the list, so they are moved to the queue in random
        // order. Otherwise the first NPCs to die would have all the silver. The upper bound is
        // excluded, which keeps the index valid.
        const int32_t index = RandomUtils::GetRandomNumber(0, amounts.Count());
        m_npcLootQueue.push_back(amounts[index]);
        amounts.RemoveAt(index);
    }
}

// ---- For players who join the battle

LootInfo LootController::GetLootInfo() const {
    // The values are assigned by position and must follow the field order of AccountLootInfo.
    // Swapping two of the integer totals would still compile.
    LootInfo info;
    for (const auto& [account, loot] : m_lootByAccount)
        info.AccountLootInfos.Add({account, loot->TotalLootGoldCount, loot->TotalLootSilverCount,
                                   loot->TotalRobbedGoldCount, loot->TotalRobbedSilverCount, loot->LootedMaterials,
                                   loot->LootedRunes});
    return info;
}

// Overwrites the values directly instead of using the Change... methods, so no events are raised
// and a second call with the same data changes nothing. The accounts must already be registered,
// or the lookup throws.
void LootController::SyncLoot(const LootInfo& lootInfo) {
    for (const Loot::AccountLootInfo& info : lootInfo.AccountLootInfos) {
        AccountLootItem& loot = GetAccountLootItem(info.AccountID);
        loot.TotalLootGoldCount = info.TotalLootGoldCount;
        loot.TotalLootSilverCount = info.TotalLootSilverCount;
        loot.TotalRobbedGoldCount = info.TotalRobbedGoldCount;
        loot.TotalRobbedSilverCount = info.TotalRobbedSilverCount;
        loot.LootedMaterials = info.LootedMaterials;
        loot.LootedRunes = info.LootedRunes;
    }
}

}
