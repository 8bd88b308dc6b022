/*
 * Turns dice throws into permanent hero strength, one level at a time. A throw goes through SetDie
 * into the hero's current dice. IncreaseLevel then adds those dice to the hero's strengths, keeps
 * them as a record in m_levelUps and sets them back to 0. RethrowDice can later improve such a
 * record, and ResetProgress drops the records together with the strength they gave. The Dice table
 * lets one loop or helper handle health, damage and both abilities alike. Throwing doesn't use up
 * an attempt here: this code only prices, checks and refills the attempts.
 */
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"

// The levels of heroes, and their dice.

using BX::Core::RandomUtils;
using ZR_Core::Managers::BalanceManager;

/// The values that a die changes.
struct Arsenal::Die {
    int32_t CharacterDesc::*Current;
    // A lower limit for the next throw. It is only read here, so whoever takes it over from an
    // earlier throw must do so before calling SetDie.
    int32_t CharacterDesc::*Previous;
    // Grows by the value of the die at each level, so it holds a sum over levels and not a single
    // throw.
    int32_t CharacterDesc::*Strength;
    // The same die in the record of a level, which RethrowDice and GetCharacterLuck need after the
    // current value is back at 0.
    int32_t CharacterLevelUpDesc::*Recorded;
    ActionNative<CharacterDesc&> Arsenal::*EventChanged;
};
// The setters and throwing methods below pick their die by its index here, so the order must stay
// health, damage, ability 1, ability 2.
constexpr Arsenal::Die Arsenal::Dice[] = {
    {&CharacterDesc::CurrentHealthDiceValue, &CharacterDesc::PreviousHealthDiceValue, &CharacterDesc::HealthIncrement,
     &CharacterLevelUpDesc::HealthDiceValue, &Arsenal::EventHealthDiceValueChanged},
    {&CharacterDesc::CurrentDamageDiceValue, &CharacterDesc::PreviousDamageDiceValue, &CharacterDesc::DamageIncrement,
     &CharacterLevelUpDesc::DamageDiceValue, &Arsenal::EventDamageDiceValueChanged},
    {&CharacterDesc::CurrentAbility1DiceValue, &CharacterDesc::PreviousAbility1DiceValue, &CharacterDesc::Ability1Level,
     &CharacterLevelUpDesc::Ability1DiceValue, &Arsenal::EventAbility1DiceValueChanged},
    {&CharacterDesc::CurrentAbility2DiceValue, &CharacterDesc::PreviousAbility2DiceValue, &CharacterDesc::Ability2Level,
     &CharacterLevelUpDesc::Ability2DiceValue, &Arsenal::EventAbility2DiceValueChanged},
};

// GetCharacterLuck takes six as the best face, so a change of this range needs a change of its
// factor too.
static int32_t RollDie() { return RandomUtils::GetRandomNumber(1, 7); }

/// 0 stands for a die that hasn't been thrown. Otherwise, the previous throw counts if it was better.
void Arsenal::SetDie(const Die& die, int32_t dbid, int32_t value) {
    CharacterDesc& hero = *m_characters[dbid];
    // Setting the same value again raises no event. This compares the value as passed, before the
    // previous throw is considered.
    if (hero.*die.Current == value) return;
    // With a previous throw of 4, a 2 is stored as 4 and a 5 as 5. The 0 must bypass the maximum,
    // or a die with a previous throw could never be cleared.
    hero.*die.Current = value == 0 ? 0 : std::max(value, hero.*die.Previous);
    (this->*die.EventChanged).SafeInvoke(hero);
}
// Returns the face that was thrown, which can be lower than the value stored: a 2 after a previous
// 4 returns 2 but leaves 4 in the hero.
int32_t Arsenal::ThrowDie(const Die& die, int32_t dbid) {
    // Clearing first makes sure that the second SetDie sees a change, so listeners hear of the
    // throw even if it repeats the old value.
    SetDie(die, dbid, 0);
    const int32_t value = RollDie();
    SetDie(die, dbid, value);
    return value;
}
void Arsenal::SetHealthDiceValue(int32_t dbid, int32_t value) { SetDie(Dice[0], dbid, value); }
void Arsenal::SetDamageDiceValue(int32_t dbid, int32_t value) { SetDie(Dice[1], dbid, value); }
void Arsenal::SetAbility1DiceValue(int32_t dbid, int32_t value) { SetDie(Dice[2], dbid, value); }
void Arsenal::SetAbility2DiceValue(int32_t dbid, int32_t value) { SetDie(Dice[3], dbid, value); }
int32_t Arsenal::ResetHealthDiceValue(int32_t dbid) { return ThrowDie(Dice[0], dbid); }
int32_t Arsenal::ResetDamageDiceValue(int32_t dbid) { return ThrowDie(Dice[1], dbid); }
int32_t Arsenal::ResetAbility1DiceValue(int32_t dbid) { return ThrowDie(Dice[2], dbid); }
int32_t Arsenal::ResetAbility2DiceValue(int32_t dbid) { return ThrowDie(Dice[3], dbid); }

// ---- Attempts

int32_t Arsenal::PaidThrowsCount(const CharacterDesc& hero) const {
    // The last attempts are the paid ones, and this is how many there are. Attempts from VIP
    // points belong to them.
    const auto& balance = BalanceManager::Instance();
    return balance.GetMaxThrowDicesAttemptsPaidCount(hero.Type) +
           balance.GetRethrowDicesByVIPPoints(VillageController().VIPPoints());
}
int32_t Arsenal::ThrowDicesCost(const CharacterDesc& hero) const {
    const int32_t attemptsLeft = hero.CurThrowDicesAttemptsCount;
    // With 3 paid attempts out of 7, a hero with 7 to 4 left throws for free and one with 3 or
    // fewer pays. Dice that haven't been thrown yet cost nothing, whatever the count.
    if (!hero.IsDicesThrown() || attemptsLeft > PaidThrowsCount(hero)) return 0; // the free throws come first
    return BalanceManager::Instance().GetThrowDicesCost(attemptsLeft, hero.Type, Rules().ReThrowDiceCost,
                                                        VillageController().VIPPoints());
}
bool Arsenal::CanThrowDices(const CharacterDesc& hero) const {
    if (hero.CanIncreaseParamsCount <= 0 || hero.CurThrowDicesAttemptsCount <= 0) return false;
    const int32_t cost = ThrowDicesCost(hero);
    // A negative cost means that no throw is possible, so it must be ruled out before the
    // resources are compared with it.
    return cost >= 0 && VillageController().HasResourceCount(Rules().ReThrowDiceCostResourceType, cost);
}

int32_t Arsenal::GetMaxThrowDicesAttemptsCount(CharacterViewType type) const {
    const auto& balance = BalanceManager::Instance();
    // VIP attempts count both here and in PaidThrowsCount, while the additional ones count only
    // here and so lengthen the free part. With a base of 5, of which 2 are paid, 1 from VIP and 1
    // additional, there are 7 attempts, 3 of them paid.
    return balance.GetMaxThrowDicesAttemptsCount(type) +
           balance.GetRethrowDicesByVIPPoints(VillageController().VIPPoints()) + m_additionalThrowDicesAttempts;
}

void Arsenal::IncreaseAdditionalThrowDicesAttempts(int32_t addCount) {
    // Must come before the loop, because GetMaxThrowDicesAttemptsCount reads the new total. Heroes
    // with thrown dice keep their count and get the higher maximum at their next level.
    m_additionalThrowDicesAttempts += addCount;
    for (const auto& [id, hero] : m_characters)
        if (!hero->IsDicesThrown()) hero->CurThrowDicesAttemptsCount = GetMaxThrowDicesAttemptsCount(hero->Type);
    EventAdditionalThrowDicesAttemptsIncreased.SafeInvoke();
}

void Arsenal::IncreaseCurrentCharactersThrowDicesAttempts(int32_t addCount) {
    // Unlike the method above, this leaves the maximum alone, so the gift lasts only until the
    // hero's attempts are next refilled.
    for (const auto& [id, hero] : m_characters) hero->CurThrowDicesAttemptsCount += addCount;
    EventAdditionalThrowDicesAttemptsIncreased.SafeInvoke();
}

// ---- Levels

void Arsenal::SyncCharacterLevelUps(const BXList<CharacterLevelUpDesc>& levelUps) {
    // The new list replaces the old records. Without this, a repeated sync would store each level
    // twice and distort the average in GetCharacterLuck.
    m_levelUps.Clear();
    for (const CharacterLevelUpDesc& levelUp : levelUps) AddCharacterLevelUp(levelUp);
}
void Arsenal::AddCharacterLevelUp(const CharacterLevelUpDesc& levelUp) {
    m_levelUps.GetOrAdd(levelUp.CharacterID).Add(levelUp);
}

int32_t Arsenal::GetCharacterLevelUpLevel(int32_t characterID) const {
    // The records needn't be in order, as the highest level wins. A hero without records is at 0,
    // so its first record becomes level 1.
    int32_t level = 0;
    if (const auto* levelUps = m_levelUps.Find(characterID))
        for (const CharacterLevelUpDesc& levelUp : *levelUps) level = std::max(level, levelUp.Level);
    return level;
}
// The result points into the stored records and is null if the level has none. Don't keep it while
// records are added or cleared.
const CharacterLevelUpDesc* Arsenal::TryGetCharacterLevelUp(int32_t characterID, int32_t level) const {
    const auto* levelUps = m_levelUps.Find(characterID);
    return levelUps ? levelUps->Find([level](const auto& levelUp) { return levelUp.Level == level; }) : nullptr;
}
bool Arsenal::HasCharactersWithLevelUp() const {
    return std::ranges::any_of(m_characters, [](auto& hero) { return hero.Value->CanIncreaseParamsCount != 0; });
}

float Arsenal::GetCharacterLuck(int32_t dbid) const {
    const auto* levelUps = m_levelUps.Find(dbid);
    // ResetProgress leaves an empty list behind, so finding a list isn't enough to avoid a
    // division by zero.
    if (!levelUps || levelUps->empty()) return 0;
    int32_t sum = 0;
    for (const CharacterLevelUpDesc& levelUp : *levelUps)
        for (const Die& die : Dice) sum += levelUp.*die.Recorded - 1;
    // A one counts 0 and a six counts 5, so four dice give at most 20 per level, and the factor 5
    // turns that into percent. A single level with 6, 4, 1 and 3 gives 5 + 3 + 0 + 2 = 10, a luck
    // of 50.
    return static_cast<float>(sum) * 5 / static_cast<float>(levelUps->Count()); // 100 if all dice are sixes
}

void Arsenal::AddValor(int32_t dbid, int32_t delta) {
    CharacterDesc& hero = *m_characters[dbid];
    hero.AddValor(delta);
    EventCharacterValorChanged.SafeInvoke(hero);
}

// Takes the level with the dice as they are. The caller must have made sure that
// CanIncreaseParamsCount is above 0, since it is lowered without a check.
void Arsenal::IncreaseLevel(int32_t dbid) {
    CharacterDesc& hero = *m_characters[dbid];
    CharacterLevelUpDesc levelUp{.CharacterID = dbid, .Level = GetCharacterLevelUpLevel(dbid) + 1};
    for (const Die& die : Dice) {
        // Dice that the player didn't throw are rolled now, so the record has no zeros. This
        // bypasses SetDie: no event is raised and the previous throw doesn't count.
        if (hero.*die.Current == 0) hero.*die.Current = RollDie();
        levelUp.*die.Recorded = hero.*die.Current;
        hero.*die.Strength += hero.*die.Current;
    }
    hero.CanIncreaseParamsCount--;
    // Needs the increased strengths, so it comes after the loop.
    VillageController().InventoryEquip->UpdateCharacterMetascore(hero);
    hero.CurThrowDicesAttemptsCount = GetMaxThrowDicesAttemptsCount(hero.Type);
    AddCharacterLevelUp(levelUp);
    // The values are already in the record and in the strengths, so the dice can be cleared for
    // the next level. Listeners of the dice hear of it before the level event.
    for (const Die& die : Dice) SetDie(die, dbid, 0);
    EventCharacterLevelIncreased.SafeInvoke(hero, levelUp);
}

void Arsenal::RethrowDice(int32_t characterID, int32_t level, int32_t health, int32_t damage, int32_t ability1,
                          int32_t ability2) {
    CharacterDesc& hero = *m_characters[characterID];
    // The record belongs to this object's own m_levelUps, which isn't const here, so writing
    // through the pointer is allowed.
    auto* recorded = const_cast<CharacterLevelUpDesc*>(TryGetCharacterLevelUp(characterID, level));
    if (!recorded)
        throw base::InvalidOperationException(
            base::Format("Character {0} has no recorded dice for level {1}.", characterID, level));
    // Holds the dice as thrown, including those that turn out worse and aren't used.
    RethrowDiceResult result{.RethrowLevelUp = {characterID, level, health, damage, ability1, ability2}};
    for (const Die& die : Dice) {
        // Each die is judged on its own. A recorded 3 and a new 5 add 2 to both record and
        // strength, while a recorded 4 and a new 2 change nothing. Raising both by the same gain
        // keeps the strength in step with the records.
        const int32_t gain = result.RethrowLevelUp.*die.Recorded - recorded->*die.Recorded;
        if (gain <= 0) continue;
        recorded->*die.Recorded += gain;
        hero.*die.Strength += gain;
        result.SuccessfulRethrow = true;
    }
    VillageController().InventoryEquip->UpdateCharacterMetascore(hero);
    // Raised even if no die improved. Listeners must look at SuccessfulRethrow.
    EventCharacterLevelRethrowDice.SafeInvoke(result);
}

void Arsenal::ResetProgress(int32_t dbid) {
    CharacterDesc& hero = *m_characters[dbid];
    // Has to be read before the progress is reset, as the event reports the level that was lost.
    const int32_t previousLevel = hero.Level();
    // Supplies the starting values, so they are defined in CharacterDesc alone.
    const CharacterDesc newHero;
    hero.Valor = newHero.Valor;
    for (const Die& die : Dice) hero.*die.Strength = newHero.*die.Strength;
    VillageController().InventoryEquip->UpdateCharacterMetascore(hero);
    EventCharacterResetProgress.SafeInvoke(hero, previousLevel);
    // Cleared only after the event, so its listeners can still read the old records.
    if (auto* levelUps = m_levelUps.Find(dbid)) levelUps->Clear();
}
