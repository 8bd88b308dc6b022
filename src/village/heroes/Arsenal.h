#pragma once

#include "game/data/kinds/Metagame.h"
#include "game/data/kinds/VillageTypes.h"
#include "game/data/records/CharacterRecords.h"
#include "village/buildings/VillageBuilding.h"

/// The result of a card that throws the four dice of an earlier level-up again.
struct RethrowDiceResult {
    CharacterLevelUpDesc RethrowLevelUp; ///< with the new values, better or not
    bool SuccessfulRethrow = false;      ///< true if at least one die is better than before
};

/// The hired heroes, on the ship or in the raid squad, and the dice of their levels.
///
/// For each level that a hero reaches, the player throws four dice, and can throw them again while attempts are left.
/// IncreaseLevel then makes the hero stronger. Throwing again never makes a hero weaker. Operations on a hero throw
/// KeyNotFoundException if the player doesn't have it.
class Arsenal : public VillageBuilding {
public:
    using Heroes = BXDictionary<int32_t, base::Ref<CharacterDesc>>; ///< by DBID

    Arsenal() : VillageBuilding(VillageBuildingType::Arsenal) {}

    void Init(const VillageBuildingDesc& desc, ::VillageController& controller) override;
    void Pack(VillageBuildingDesc& desc) const override;

    // ---- The heroes

    ActionNative<const Heroes&> EventCharactersChanged;
    ActionNative<const Heroes&> EventEndBattleCharactersSync;
    ActionNative<CharacterDesc&, const Analytics::AddCharacterInfo&> EventCharacterAdded;
    ActionNative<CharacterDesc&, float> EventCharacterRemoved; ///< the hero and its luck with dice

    // The other dictionaries contain some of the heroes in Characters.
    const Heroes& Characters() const { return m_characters; }
    const Heroes& PremiumCharacters() const { return m_premiumCharacters; } ///< including those on trial
    const Heroes& DrakkarCharacters() const { return m_drakkarCharacters; }
    const Heroes& RaidCharacters() const { return m_raidCharacters; }

    void SyncCharacters(const BXList<CharacterDesc>& characters);
    void EndBattleSyncCharacters(const BXList<CharacterDesc>& characters);
    void AddCharacter(const CharacterInfoDesc& info, const Analytics::AddCharacterInfo& addInfo);
    /// True if enough heroes remain. Trial heroes don't count, because they leave by themselves.
    bool CanRemoveCharacter(int32_t dbid) const;
    void RemoveCharacter(int32_t dbid);
    /// True if there are enough slots, or if the number of heroes on the ship stays the same. Trial heroes don't count.
    bool CanMoveCharacters(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar) const;
    /// First moves heroes off the ship, then others onto it. Throws Exception and moves no hero if one of them is
    /// already in the right place.
    void MoveCharacters(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar);

    bool IsMyCharacter(int32_t dbid) const { return m_characters.ContainsKey(dbid); }
    bool HasCharacterOfType(CharacterType type) const;
    /// True if rewards give money instead of this hero, because the player already has it.
    bool IsReplacedByMoney(CharacterType type) const;
    /// Returns the first hero of the type, which may be on trial, or null.
    base::Ref<CharacterDesc> GetPremiumCharacterTry(PremiumCharacterType type) const;
    base::Ref<CharacterDesc> GetTrialPremiumCharacterTry(PremiumCharacterType type) const;
    int32_t CharactersCountWithMaxLevel() const;
    /// Calls `add` for all heroes and for each new one, and `remove` for each one that leaves.
    void StartCollection(const Handler<CharacterDesc&, const Analytics::AddCharacterInfo&>& add,
                         const Handler<CharacterDesc&, float>& remove);
    /// Stops these calls, and calls `remove` for all remaining heroes.
    void StopCollection(const Handler<CharacterDesc&, const Analytics::AddCharacterInfo&>& add,
                        const Handler<CharacterDesc&, float>& remove);

    // ---- Slots. Trial heroes need none.

    int32_t DrakkarCharacterSlotsCount() const;
    int32_t RaidCharacterSlotsCount() const;
    // The number of places that lists show: the slots, and one more for each trial hero.
    int32_t DrakkarPlacesCount() const;
    int32_t RaidPlacesCount() const;
    int32_t TotalCharacterSlotsCount() const { return DrakkarCharacterSlotsCount() + RaidCharacterSlotsCount(); }
    /// The slots that the player can already use: until raids are available, only those on the ship.
    int32_t CurrentSlotsCount() const;
    int32_t DrakkarCharactersCount() const { return m_drakkarCharacters.Count(); }
    int32_t RaidCharactersCount() const { return m_raidCharacters.Count(); }
    int32_t TotalCharactersCount() const { return DrakkarCharactersCount() + RaidCharactersCount(); }
    int32_t EmptySlotsCount() const;
    bool HasEmptySlot() const { return EmptySlotsCount() > 0; }
    bool DrakkarIsFull() const;
    /// True if enough heroes are on the ship for a battle.
    bool IsDrakkarReady() const;
    /// Like IsDrakkarReady, as if the hero had left the ship.
    bool IsDrakkarReadyWithout(int32_t dbid) const;
    /// True if there are slots for all premium heroes that the player can still buy.
    bool HasEnoughSlotsForMissingPremiumCharacters() const;

    // ---- Levels

    ActionNative<CharacterDesc&> EventCharacterValorChanged;
    ActionNative<CharacterDesc&, const CharacterLevelUpDesc&> EventCharacterLevelIncreased;
    ActionNative<const RethrowDiceResult&> EventCharacterLevelRethrowDice;
    ActionNative<CharacterDesc&, int32_t> EventCharacterResetProgress; ///< the hero and its previous level

    /// By hero, oldest first.
    const BXDictionary<int32_t, BXList<CharacterLevelUpDesc>>& CharacterLevelUps() const { return m_levelUps; }
    void SyncCharacterLevelUps(const BXList<CharacterLevelUpDesc>& levelUps);
    void AddCharacterLevelUp(const CharacterLevelUpDesc& levelUp);
    /// The level of the hero's last level-up, or 0.
    int32_t GetCharacterLevelUpLevel(int32_t characterID) const;
    /// Returns null if the hero hasn't reached that level.
    const CharacterLevelUpDesc* TryGetCharacterLevelUp(int32_t characterID, int32_t level) const;
    /// True if a hero has dice to throw.
    bool HasCharactersWithLevelUp() const;
    /// From 0 (only ones) to 100 (only sixes).
    float GetCharacterLuck(int32_t dbid) const;

    void AddValor(int32_t dbid, int32_t delta);
    /// True if the dice of a level have been thrown but not applied yet.
    static bool CanIncreaseLevel(const CharacterDesc& hero) {
        return hero.CanIncreaseParamsCount > 0 && hero.IsDicesThrown();
    }
    /// Doesn't check CanIncreaseLevel: dice that haven't been thrown yet are thrown now.
    void IncreaseLevel(int32_t dbid);
    /// Only dice that are better than before count. Throws InvalidOperationException if the hero hasn't reached the
    /// level.
    void RethrowDice(int32_t characterID, int32_t level, int32_t health, int32_t damage, int32_t ability1,
                     int32_t ability2);
    void ResetProgress(int32_t dbid);

    // ---- The dice of the current level-up; 0 for a die that hasn't been thrown

    ActionNative<CharacterDesc&> EventHealthDiceValueChanged;
    ActionNative<CharacterDesc&> EventDamageDiceValueChanged;
    ActionNative<CharacterDesc&> EventAbility1DiceValueChanged;
    ActionNative<CharacterDesc&> EventAbility2DiceValueChanged;

    static bool IsValidateDiceValue(int32_t value) { return 1 <= value && value <= 6; }
    // The previous throw counts if it was better.
    void SetHealthDiceValue(int32_t dbid, int32_t value);
    void SetDamageDiceValue(int32_t dbid, int32_t value);
    void SetAbility1DiceValue(int32_t dbid, int32_t value);
    void SetAbility2DiceValue(int32_t dbid, int32_t value);
    // Throw a die and return what it shows, even if the previous throw counts.
    int32_t ResetHealthDiceValue(int32_t dbid);
    int32_t ResetDamageDiceValue(int32_t dbid);
    int32_t ResetAbility1DiceValue(int32_t dbid);
    int32_t ResetAbility2DiceValue(int32_t dbid);

    // ---- Attempts

    ActionNative<> EventAdditionalThrowDicesAttemptsIncreased;

    /// True if the hero has an attempt left and the player can pay for it.
    bool CanThrowDices(const CharacterDesc& hero) const;
    /// The price of the next throw: 0 until the free ones are used up.
    int32_t ThrowDicesCost(const CharacterDesc& hero) const;
    /// How many of the attempts for each level cost something. The free ones come first.
    int32_t PaidThrowsCount(const CharacterDesc& hero) const;

    int32_t TotalPaidThrowDicesAttempts = 0; ///< how many throws the player has ever paid for
    int32_t AdditionalThrowDicesAttempts() const { return m_additionalThrowDicesAttempts; } ///< for each level-up
    int32_t GetMaxThrowDicesAttemptsCount(CharacterViewType type) const;
    /// Doesn't change the attempts of heroes whose dice have already been thrown.
    void IncreaseAdditionalThrowDicesAttempts(int32_t addCount);
    /// Gives each hero more attempts for the current level-up only.
    void IncreaseCurrentCharactersThrowDicesAttempts(int32_t addCount);

    // ---- Equipment. An item is the best if the smithy can't make a better one.

    bool IsBestEquipment(const EquipmentItemDesc& item, const CharacterDesc& character) const;
    bool HasBestPossibleEquipment(const CharacterDesc& character) const;
    BXList<base::Ref<CharacterDesc>> GetCharactersWithUpgradableEquipment() const;

private:
    struct Die;
    static const Die Dice[4];

    void Add(CharacterDesc character);
    void Replace(const BXList<CharacterDesc>& characters);
    void SetDie(const Die& die, int32_t dbid, int32_t value);
    int32_t ThrowDie(const Die& die, int32_t dbid);

    Heroes m_characters;
    Heroes m_premiumCharacters;
    Heroes m_drakkarCharacters;
    Heroes m_raidCharacters;
    BXDictionary<int32_t, BXList<CharacterLevelUpDesc>> m_levelUps;
    int32_t m_additionalThrowDicesAttempts = 0;
    Subscriptions m_subscriptions;
};
