#pragma once

#include "game/data/kinds/Village.h"
#include "game/data/records/CharacterRecords.h"
#include "village/buildings/VillageBuilding.h"

/// The hired heroes, on the drakkar or in the raid, and the dice of their levels.
class Arsenal : public VillageBuilding {
public:
    using Heroes = BXDictionary<int32_t, base::Ref<CharacterDesc>>; ///< by their DBID

    Arsenal() : VillageBuilding(VillageBuildingType::Arsenal) {}

    ActionNative<CharacterDesc&, const CharacterLevelUpDesc&> EventCharacterLevelIncreased;
    ActionNative<const Heroes&> EventCharactersChanged;
    ActionNative<CharacterDesc&> EventCharacterValorChanged;
    ActionNative<CharacterDesc&, const Analytics::AddCharacterInfo&> EventCharacterAdded;
    ActionNative<CharacterDesc&, float> EventCharacterRemoved; ///< his luck with dice

    // The same heroes in each.
    const Heroes& Characters() const { return m_characters; }
    const Heroes& PremiumCharacters() const { return m_premiumCharacters; }
    const Heroes& DrakkarCharacters() const { return m_drakkarCharacters; }
    const Heroes& RaidCharacters() const { return m_raidCharacters; }
    const BXDictionary<int32_t, BXList<CharacterLevelUpDesc>>& CharacterLevelUps() const { return m_levelUps; }

    void SyncCharacters(const BXList<CharacterDesc>& characters);
    void SyncCharacterLevelUps(const BXList<CharacterLevelUpDesc>& levelUps);
    void AddCharacter(const CharacterInfoDesc& info, const Analytics::AddCharacterInfo& addInfo);
    void RemoveCharacter(int32_t dbid);
    void MoveCharacters(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar);

    bool HasCharacterOfType(CharacterType type) const;
    int32_t CharactersCountWithMaxLevel() const;
    // Calls `add` for all, and then for each that comes; `remove` for each that goes.
    void StartCollection(const Handler<CharacterDesc&, const Analytics::AddCharacterInfo&>& add,
                         const Handler<CharacterDesc&, float>& remove);
    void StopCollection(const Handler<CharacterDesc&, const Analytics::AddCharacterInfo&>& add,
                        const Handler<CharacterDesc&, float>& remove);

    void AddValor(int32_t dbid, int32_t delta);
    void SetHealthDiceValue(int32_t dbid, int32_t value);
    void SetDamageDiceValue(int32_t dbid, int32_t value);
    void SetAbility1DiceValue(int32_t dbid, int32_t value);
    void SetAbility2DiceValue(int32_t dbid, int32_t value);
    void IncreaseLevel(int32_t dbid);
    void RethrowDice(int32_t characterID, int32_t level, int32_t health, int32_t damage, int32_t ability1,
                     int32_t ability2);
    void IncreaseAdditionalThrowDicesAttempts(int32_t addCount);
    void IncreaseCurrentCharactersThrowDicesAttempts(int32_t addCount);

private:
    void Add(CharacterDesc character);

    Heroes m_characters;
    Heroes m_premiumCharacters;
    Heroes m_drakkarCharacters;
    Heroes m_raidCharacters;
    BXDictionary<int32_t, BXList<CharacterLevelUpDesc>> m_levelUps; // by hero, oldest first
};
