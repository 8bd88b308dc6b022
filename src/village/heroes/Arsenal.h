#pragma once

#include "game/data/kinds/Metagame.h"
#include "game/data/kinds/VillageTypes.h"
#include "game/data/records/CharacterRecords.h"
#include "village/buildings/VillageBuilding.h"

/// The four dice that a card has thrown anew for a level-up.
struct RethrowDiceResult {
    CharacterLevelUpDesc RethrowLevelUp; ///< with what was thrown now, better or not
    bool SuccessfulRethrow = false;      ///< some die is better than before
};

/// The hired heroes, on the drakkar or in the raid, and the dice of their levels.
///
/// Each level that a hero reaches lets his owner throw four dice, and throw them again while he has attempts. They make
/// the hero stronger with IncreaseLevel. A later throw never makes him weaker. Operations that name a hero throw
/// KeyNotFoundException for one who isn't here.
class Arsenal : public VillageBuilding {
public:
    using Heroes = BXDictionary<int32_t, base::Ref<CharacterDesc>>; ///< by their DBID

    Arsenal() : VillageBuilding(VillageBuildingType::Arsenal) {}

    void Init(const VillageBuildingDesc& desc, ::VillageController& controller) override;
    void Pack(VillageBuildingDesc& desc) const override;

    // ---- Who is here

    ActionNative<const Heroes&> EventCharactersChanged;
    ActionNative<const Heroes&> EventEndBattleCharactersSync;
    ActionNative<CharacterDesc&, const Analytics::AddCharacterInfo&> EventCharacterAdded;
    ActionNative<CharacterDesc&, float> EventCharacterRemoved; ///< his luck with dice

    // The same heroes in each.
    const Heroes& Characters() const { return m_characters; }
    const Heroes& PremiumCharacters() const { return m_premiumCharacters; } ///< also those on trial
    const Heroes& DrakkarCharacters() const { return m_drakkarCharacters; }
    const Heroes& RaidCharacters() const { return m_raidCharacters; }

    void SyncCharacters(const BXList<CharacterDesc>& characters);
    void EndBattleSyncCharacters(const BXList<CharacterDesc>& characters);
    void AddCharacter(const CharacterInfoDesc& info, const Analytics::AddCharacterInfo& addInfo);
    /// Whether enough heroes stay. Heroes who only visit don't count, since they leave by themselves.
    bool CanRemoveCharacter(int32_t dbid) const;
    void RemoveCharacter(int32_t dbid);
    /// Whether there is room for them. Heroes for whom there is none already can be exchanged for others.
    bool CanMoveCharacters(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar) const;
    /// First all that leave the drakkar, then all that go aboard. Throws Exception for one who is there already, and
    /// then nobody has moved.
    void MoveCharacters(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar);

    bool IsMyCharacter(int32_t dbid) const { return m_characters.ContainsKey(dbid); }
    bool HasCharacterOfType(CharacterType type) const;
    /// Whether rewards pay money in place of this hero, since the player has them already.
    bool IsPaidInMoney(CharacterType type) const;
    /// The first of the type, also one on trial; or none.
    base::Ref<CharacterDesc> GetPremiumCharacterTry(PremiumCharacterType type) const;
    base::Ref<CharacterDesc> GetTrialPremiumCharacterTry(PremiumCharacterType type) const;
    int32_t CharactersCountWithMaxLevel() const;
    // Calls `add` for all, and then for each that comes; `remove` for each that goes.
    void StartCollection(const Handler<CharacterDesc&, const Analytics::AddCharacterInfo&>& add,
                         const Handler<CharacterDesc&, float>& remove);
    void StopCollection(const Handler<CharacterDesc&, const Analytics::AddCharacterInfo&>& add,
                        const Handler<CharacterDesc&, float>& remove);

    // ---- Room. Without raids only the places on the drakkar count. Heroes who only visit need no place.

    static int32_t VisitorsAmong(const Heroes& heroes);
    int32_t DrakkarCharacterSlotsCount() const;
    int32_t RaidCharacterSlotsCount() const;
    int32_t TotalCharacterSlotsCount() const { return DrakkarCharacterSlotsCount() + RaidCharacterSlotsCount(); }
    int32_t CurrentSlotsCount() const;
    int32_t DrakkarCharactersCount() const { return m_drakkarCharacters.Count(); }
    int32_t RaidCharactersCount() const { return m_raidCharacters.Count(); }
    int32_t TotalCharactersCount() const { return DrakkarCharactersCount() + RaidCharactersCount(); }
    int32_t EmptySlotsCount() const;
    bool HasEmptySlot() const { return EmptySlotsCount() > 0; }
    bool DrakkarIsFull() const;
    /// Whether enough heroes are aboard for a battle.
    bool IsDrakkarReady() const;
    /// The same once the hero has left it.
    bool IsDrakkarReadyWithout(int32_t dbid) const;
    /// Whether there is room for all heroes that the great hall sells and the player lacks.
    bool HasEnoughSlotsForMissingPremiumCharacters() const;

    // ---- Levels

    ActionNative<CharacterDesc&> EventCharacterValorChanged;
    ActionNative<CharacterDesc&, const CharacterLevelUpDesc&> EventCharacterLevelIncreased;
    ActionNative<const RethrowDiceResult&> EventCharacterLevelRethrowDice;
    ActionNative<CharacterDesc&, int32_t> EventCharacterResetProgress; ///< the level that he had

    /// By hero, oldest first.
    const BXDictionary<int32_t, BXList<CharacterLevelUpDesc>>& CharacterLevelUps() const { return m_levelUps; }
    void SyncCharacterLevelUps(const BXList<CharacterLevelUpDesc>& levelUps);
    void AddCharacterLevelUp(const CharacterLevelUpDesc& levelUp);
    /// The last one's number, or 0.
    int32_t GetCharacterLevelUpLevel(int32_t characterID) const;
    /// Null when he hasn't risen to that level.
    const CharacterLevelUpDesc* TryGetCharacterLevelUp(int32_t characterID, int32_t level) const;
    /// Somebody has dice to throw.
    bool HasCharactersWithLevelUp() const;
    /// From 0 for ones to 100 for sixes.
    float GetCharacterLuck(int32_t dbid) const;

    void AddValor(int32_t dbid, int32_t delta);
    /// Whether the dice of a level are thrown and not applied yet.
    static bool CanIncreaseLevel(const CharacterDesc& hero) {
        return hero.CanIncreaseParamsCount > 0 && hero.IsDicesThrown();
    }
    /// Throws the dice that aren't thrown yet.
    void IncreaseLevel(int32_t dbid);
    /// Each die counts that is better than that of the earlier level-up. Throws InvalidOperationException when there
    /// was none.
    void RethrowDice(int32_t characterID, int32_t level, int32_t health, int32_t damage, int32_t ability1,
                     int32_t ability2);
    void ResetProgress(int32_t dbid);

    // ---- The dice of the present level-up; 0 for one that isn't thrown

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
    // Throw one and return what it shows.
    int32_t ResetHealthDiceValue(int32_t dbid);
    int32_t ResetDamageDiceValue(int32_t dbid);
    int32_t ResetAbility1DiceValue(int32_t dbid);
    int32_t ResetAbility2DiceValue(int32_t dbid);

    // ---- Attempts to throw

    ActionNative<> EventAdditionalThrowDicesAttemptsIncreased;

    /// Whether the hero has a throw left, and the player can pay for it.
    bool CanThrowDices(const CharacterDesc& hero) const;
    /// The price of the next throw: 0 until the free ones are used up.
    int32_t ThrowDicesCost(const CharacterDesc& hero) const;
    /// How many of the throws for a level cost something: the last ones.
    int32_t PaidThrowsCount(const CharacterDesc& hero) const;

    int32_t TotalPaidThrowDicesAttempts = 0;
    int32_t AdditionalThrowDicesAttempts() const { return m_additionalThrowDicesAttempts; } ///< for each level-up
    int32_t GetMaxThrowDicesAttemptsCount(CharacterViewType type) const;
    /// A hero whose dice are being thrown keeps his count.
    void IncreaseAdditionalThrowDicesAttempts(int32_t addCount);
    void IncreaseCurrentCharactersThrowDicesAttempts(int32_t addCount);

    // ---- Equipment: whether the smithy could make a better one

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
};
