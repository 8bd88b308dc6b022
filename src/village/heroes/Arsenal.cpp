/*
 * Keeps the player's heroes in one dictionary of all and in three partial ones: premium heroes,
 * those on the ship and those in the raid squad. They share one record per hero, so a change made
 * through one dictionary is visible in all. Methods that change who is where update the
 * dictionaries first and raise their events last, so that listeners see the finished state. Slot
 * checks count hired heroes only, and the equipment checks compare worn items with the recipes of
 * the smithy.
 */
#include "village/heroes/Arsenal.h"

#include "core/events/Collecting.h"
#include "game/balance/BalanceManager.h"
#include "game/effects/formulas/Metascore.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/GreatHall.h"
#include "village/items/InventoryEquip.h"

using ZR_Core::Managers::BalanceManager;

void Arsenal::Init(const VillageBuildingDesc& desc, ::VillageController& controller) {
    VillageBuilding::Init(desc, controller);
    // The cast isn't checked, so the caller must pass an ArsenalDesc.
    const auto& arsenal = static_cast<const ArsenalDesc&>(desc);
    m_additionalThrowDicesAttempts = arsenal.AdditionalThrowDicesAttempts;
    TotalPaidThrowDicesAttempts = arsenal.TotalPaidThrowDicesAttempts;
    // The handler doesn't look for the hero who wore the item but updates the metascore of all
    // heroes. It captures this, so the subscription must not outlive the arsenal.
    m_subscriptions.Add(controller.InventoryEquip->EventItemDestroyed, [this](const EquipmentItemDesc&) {
        // The hero who wore the item has their default item again.
        for (const auto& [id, hero] : m_characters) VillageController().InventoryEquip->UpdateCharacterMetascore(*hero);
    });
}

void Arsenal::Pack(VillageBuildingDesc& desc) const {
    VillageBuilding::Pack(desc);
    auto& arsenal = static_cast<ArsenalDesc&>(desc);
    arsenal.AdditionalThrowDicesAttempts = m_additionalThrowDicesAttempts;
    arsenal.TotalPaidThrowDicesAttempts = TotalPaidThrowDicesAttempts;
}

// ---- The heroes

/// Wraps the hero in an object, so that all dictionaries refer to the same record.
void Arsenal::Add(CharacterDesc character) {
    struct Shared : base::Object {
        explicit Shared(CharacterDesc hero) : Hero(std::move(hero)) {}
        CharacterDesc Hero;
    };
    const auto shared = base::Make<Shared>(std::move(character));
    // Points to the hero inside the shared object and names that object as the owner, so the
    // record lives as long as a dictionary or a caller holds a reference.
    const base::Ref<CharacterDesc> hero(&shared->Hero, shared.Get());
    m_characters.Add(hero->DBID, hero);
    // Being premium is independent of the place: such a hero is here and also in exactly one of
    // the two dictionaries below.
    if (IsPremiumCharacter(hero->Type)) m_premiumCharacters.Add(hero->DBID, hero);
    (hero->OnDrakkar ? m_drakkarCharacters : m_raidCharacters).Add(hero->DBID, hero);
}

// Makes new records for all heroes. References taken earlier still point to the old records and
// don't see later changes. The level-ups are left alone.
void Arsenal::Replace(const BXList<CharacterDesc>& characters) {
    for (Heroes* heroes : {&m_characters, &m_premiumCharacters, &m_drakkarCharacters, &m_raidCharacters})
        heroes->Clear();
    for (const CharacterDesc& character : characters) Add(character);
}
void Arsenal::SyncCharacters(const BXList<CharacterDesc>& characters) {
    Replace(characters);
    EventCharactersChanged.SafeInvoke(m_characters);
}
void Arsenal::EndBattleSyncCharacters(const BXList<CharacterDesc>& characters) {
    Replace(characters);
    // Raises its own event in place of EventCharactersChanged, so a listener that needs both kinds
    // of synchronization must subscribe to both.
    EventEndBattleCharactersSync.SafeInvoke(m_characters);
}

void Arsenal::AddCharacter(const CharacterInfoDesc& info, const Analytics::AddCharacterInfo& addInfo) {
    Add(info.Character);
    // The level-ups come before the events, so that a listener can already ask for the new hero's
    // dice and luck.
    for (const CharacterLevelUpDesc& levelUp : info.CharacterLevelUps) AddCharacterLevelUp(levelUp);
    // Passes the stored record, not the one in info, because changes to that copy wouldn't reach
    // the dictionaries.
    EventCharacterAdded.SafeInvoke(*m_characters[info.Character.DBID], addInfo);
    EventCharactersChanged.SafeInvoke(m_characters);
}

static int32_t CountTrialHeroes(const Arsenal::Heroes& heroes) {
    return static_cast<int32_t>(std::ranges::count_if(heroes, [](auto& hero) { return hero.Value->IsTrial(); }));
}
static int32_t CountHired(const Arsenal::Heroes& heroes) { return heroes.Count() - CountTrialHeroes(heroes); }

bool Arsenal::CanRemoveCharacter(int32_t dbid) const {
    const auto* hero = m_characters.Find(dbid);
    // The negated flag counts as 1 for a hired hero and 0 for one on trial. With a minimum of 4
    // and 4 hired heroes, a hired one gives 3 and must stay, while a trial hero gives 4 and may
    // go. An unknown ID gives false.
    return hero && CountHired(m_characters) - !(*hero)->IsTrial() >= Rules().MinCharactersCountToFire;
}

void Arsenal::RemoveCharacter(int32_t dbid) {
    // This reference keeps the record alive for the event after the dictionaries have dropped it.
    // An unknown ID throws here, before anything has changed.
    const base::Ref<CharacterDesc> hero = m_characters[dbid];
    // Must be calculated before the level-ups are removed below, because the luck comes from their
    // dice.
    const float luck = GetCharacterLuck(dbid);
    for (Heroes* heroes : {&m_characters, &m_premiumCharacters, &m_drakkarCharacters, &m_raidCharacters})
        heroes->Remove(dbid);
    m_levelUps.Remove(dbid);
    EventCharacterRemoved.SafeInvoke(*hero, luck);
    EventCharactersChanged.SafeInvoke(m_characters);
}

bool Arsenal::CanMoveCharacters(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar) const {
    const auto countHired = [this](const BXList<int32_t>& ids) {
        return static_cast<int32_t>(std::ranges::count_if(ids, [this](int32_t id) {
            const auto* hero = m_characters.Find(id);
            // IDs that the player doesn't have are left out of the count, as trial heroes are.
            return hero && !(*hero)->IsTrial();
        }));
    };
    // Only the difference matters, so an even exchange is allowed even when both places are full.
    // With 5 of 5 slots taken on the ship, two on and one off gives 5 + 1 = 6, which is refused. A
    // negative increase is checked against the raid slots instead.
    const int32_t increase = countHired(toDrakkar) - countHired(fromDrakkar); // of heroes on the ship
    return (increase <= 0 || CountHired(m_drakkarCharacters) + increase <= DrakkarCharacterSlotsCount()) &&
           (increase >= 0 || CountHired(m_raidCharacters) - increase <= RaidCharacterSlotsCount());
}

void Arsenal::MoveCharacters(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar) {
    // The moves are collected here first, so that an exception for one hero leaves all of them
    // where they were.
    BXDictionary<int32_t, bool> willBeOnDrakkar; // by the hero's ID
    const auto plan = [&](const BXList<int32_t>& ids, bool onDrakkar) {
        for (const int32_t id : ids) {
            const bool* planned = willBeOnDrakkar.Find(id);
            // A planned place takes precedence over the current one. A hero on the ship may thus
            // be in both lists and ends up on the ship again, but an ID that occurs twice in one
            // list throws.
            if ((planned ? *planned : m_characters[id]->OnDrakkar) == onDrakkar)
                throw base::Exception(
                    base::Format("Character already is {0}on drakkar! dbid = {1}", onDrakkar ? "" : "not ", id));
            willBeOnDrakkar.Set(id, onDrakkar);
        }
    };
    // Must come before the other call, because the plan for leaving the ship is what allows the
    // same hero to board it again.
    plan(fromDrakkar, false);
    plan(toDrakkar, true);
    for (const auto& [id, onDrakkar] : willBeOnDrakkar) {
        const base::Ref<CharacterDesc> hero = m_characters[id];
        hero->OnDrakkar = onDrakkar;
        // Removed from both dictionaries, because a hero who was in both lists may still be in the
        // one that it's about to be added to.
        m_drakkarCharacters.Remove(id);
        m_raidCharacters.Remove(id);
        (onDrakkar ? m_drakkarCharacters : m_raidCharacters).Add(id, hero);
    }
    EventCharactersChanged.SafeInvoke(m_characters);
}

bool Arsenal::HasCharacterOfType(CharacterType type) const {
    return std::ranges::any_of(m_characters, [&](auto& hero) { return hero.Value->Type == ToCharacterViewType(type); });
}
// Only premium types are replaced; other heroes can be owned more than once. A premium hero on
// trial counts as owned here.
bool Arsenal::IsReplacedByMoney(CharacterType type) const { return IsPremium(type) && HasCharacterOfType(type); }
base::Ref<CharacterDesc> Arsenal::GetPremiumCharacterTry(PremiumCharacterType type) const {
    return m_premiumCharacters.FindValue([&](auto& hero) { return hero.Value->Type == ToCharacterViewType(type); });
}
base::Ref<CharacterDesc> Arsenal::GetTrialPremiumCharacterTry(PremiumCharacterType type) const {
    return m_premiumCharacters.FindValue(
        [&](auto& hero) { return hero.Value->Type == ToCharacterViewType(type) && hero.Value->IsTrial(); });
}
int32_t Arsenal::CharactersCountWithMaxLevel() const {
    const int32_t maxLevel = BalanceManager::Instance().MaxCharacterlevel();
    return static_cast<int32_t>(
        std::ranges::count_if(m_characters, [maxLevel](auto& hero) { return hero.Value->Level() >= maxLevel; }));
}

void Arsenal::StartCollection(const Handler<CharacterDesc&, const Analytics::AddCharacterInfo&>& add,
                              const Handler<CharacterDesc&, float>& remove) {
    // Heroes who are already here are reported with an empty AddCharacterInfo, since they aren't
    // being added now. Subscribing comes afterwards, so this first round and the event don't
    // overlap.
    BX::Core::InvokeForAll(m_characters.Values(), add, Analytics::AddCharacterInfo());
    EventCharacterAdded += add;
    EventCharacterRemoved += remove;
}
void Arsenal::StopCollection(const Handler<CharacterDesc&, const Analytics::AddCharacterInfo&>& add,
                             const Handler<CharacterDesc&, float>& remove) {
    // Balances the calls of `add`: each hero still here is reported as leaving, with its present
    // luck, though it stays in the arsenal. Pass the same handlers as to StartCollection, or the
    // unsubscription below won't match them.
    for (const auto& hero : m_characters.Values()) remove.SafeInvoke(*hero, GetCharacterLuck(hero->DBID));
    EventCharacterAdded -= add;
    EventCharacterRemoved -= remove;
}

// ---- Slots

int32_t Arsenal::DrakkarCharacterSlotsCount() const {
    return Rules().BaseDrakkarSlotCount + VillageController().AdditionalDrakkarCharacterSlotCount;
}
int32_t Arsenal::RaidCharacterSlotsCount() const {
    return Rules().BaseRaidSlotCount + VillageController().AdditionalRaidCharacterSlotCount;
}
int32_t Arsenal::DrakkarPlacesCount() const {
    return DrakkarCharacterSlotsCount() + CountTrialHeroes(m_drakkarCharacters);
}
int32_t Arsenal::RaidPlacesCount() const { return RaidCharacterSlotsCount() + CountTrialHeroes(m_raidCharacters); }
int32_t Arsenal::CurrentSlotsCount() const {
    // Before raids are available, the raid slots don't count as usable.
    return VillageController().IsRaidAvalible() ? TotalCharacterSlotsCount() : DrakkarCharacterSlotsCount();
}
bool Arsenal::DrakkarIsFull() const { return CountHired(m_drakkarCharacters) >= DrakkarCharacterSlotsCount(); }
// Counts all hired heroes, wherever they are, against the usable slots, so the result is negative
// if there are more heroes than slots.
int32_t Arsenal::EmptySlotsCount() const { return CurrentSlotsCount() - CountHired(m_characters); }
/// The minimum that players keep when they dismiss heroes is also the minimum on the ship for a battle.
bool Arsenal::IsDrakkarReady() const { return DrakkarCharactersCount() >= Rules().MinCharactersCountToFire; }
bool Arsenal::IsDrakkarReadyWithout(int32_t dbid) const {
    // ContainsKey counts as 1 or 0, so a hero who isn't on the ship changes nothing. Unlike in the
    // slot checks, trial heroes count here.
    return DrakkarCharactersCount() - m_drakkarCharacters.ContainsKey(dbid) >= Rules().MinCharactersCountToFire;
}
bool Arsenal::HasEnoughSlotsForMissingPremiumCharacters() const {
    return EmptySlotsCount() >= VillageController().GreatHall().GetMissingPremiumCharacters().Count();
}

// ---- Equipment

bool Arsenal::IsBestEquipment(const EquipmentItemDesc& item, const CharacterDesc& character) const {
    // Any other material can be surpassed by the same recipe in Brilliant, so the recipes needn't
    // be searched.
    if (item.MainMaterial != MaterialQuality::Brilliant) return false;
    const RecipeDesc& itemRecipe = *BalanceManager::Instance().AllRecipes[item.BalanceID];
    const int32_t score = CharacterMetascoreCalculator::GetRecipeMetascore(itemRecipe, item.MainMaterial);
    // Looks for a recipe that beats the item, among those of the same item type that this kind of
    // hero can use. Finding none makes the item the best.
    return !VillageController().Smithy().Recipes().Exists([&](const auto& recipe) {
        if (!HasAnyFlag(recipe->CharacterViewTypes, ToCharacterViewTypeFlag(character.Type)) ||
            recipe->ItemType != itemRecipe.ItemType)
            return false;
        // Rank decides first and the score only breaks ties: rank 4 beats rank 3 even with a lower
        // score. The comparison is strict, so the item's own recipe doesn't beat it.
        return recipe->Rank > itemRecipe.Rank ||
               (recipe->Rank == itemRecipe.Rank &&
                CharacterMetascoreCalculator::GetRecipeMetascore(*recipe, MaterialQuality::Brilliant) > score);
    });
}

bool Arsenal::HasBestPossibleEquipment(const CharacterDesc& character) const {
    using enum CharacterSlotType;
    const InventoryEquip& inventory = *VillageController().InventoryEquip;
    return std::ranges::all_of(std::initializer_list{RightWeapon, LeftWeapon, Chest, Helmet}, [&](auto slot) {
        // A weapon slot that this type of hero doesn't have can't be improved, so it passes.
        if (IsWeapon(slot) && !BalanceManager::Instance().IsCharacterHasWeaponSlot(character.Type, slot)) return true;
        const int32_t id = inventory.GetCharacterEquipment(character.DBID).GetSlotItemDBID(slot);
        // Only the left hand may be empty. The other slots must hold an item, because the next
        // line dereferences it.
        if (slot == LeftWeapon && !inventory.HasEquippedItem(id)) return true; // this hand may be empty
        return IsBestEquipment(*inventory.GetEquippedItem(character.DBID, slot), character);
    });
}

BXList<base::Ref<CharacterDesc>> Arsenal::GetCharactersWithUpgradableEquipment() const {
    // Trial heroes are included. The list holds references to the shared records, not copies.
    return m_characters.Values().FindAll([this](const auto& hero) { return !HasBestPossibleEquipment(*hero); });
}
