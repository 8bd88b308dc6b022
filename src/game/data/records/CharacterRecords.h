#pragma once

#include "core/events/Event.h"
#include "game/data/records/EquipmentRecords.h"

#include <string>

namespace ZR_Core {

/// A character that a player has hired.
struct CharacterDesc {
    int32_t DBID = 0;
    int32_t Valor = 0;
    std::string Name;
    CharacterViewType Type = CharacterViewType::Swordsman;
    int32_t HealthIncrement = 0;
    int32_t DamageIncrement = 0;
    int32_t Ability1Level = 1;
    int32_t Ability2Level = 1;
    int32_t CurrentHealthDiceValue = 0;
    int32_t PreviousHealthDiceValue = 0;
    int32_t CurrentDamageDiceValue = 0;
    int32_t PreviousDamageDiceValue = 0;
    int32_t CurrentAbility1DiceValue = 0;
    int32_t PreviousAbility1DiceValue = 0;
    int32_t CurrentAbility2DiceValue = 0;
    int32_t PreviousAbility2DiceValue = 0;
    int32_t CanIncreaseParamsCount = 0;     // new levels for which the player hasn't accepted the dice yet
    int32_t CurThrowDicesAttemptsCount = 0; // attempts left for the next of these levels
    bool UseCustomName = false;             // the player has chosen the name
    int32_t Metascore = 0;
    int32_t TrialInitialValor = 0;
    std::optional<int32_t> InternalTrialSharedID;
    bool OnDrakkar = false;
    bool NameOverridden = false;               // the servers have renamed the character
    ActionNative<int32_t> EventLevelIncreased; // the number of levels gained
    WIRE_RECORD(CharacterDesc)

    /// The ID of the promotion that lends the character to the player. 0 if the character isn't on trial.
    int32_t TrialShareID() const { return InternalTrialSharedID.value_or(0); }
    void SetTrialShareID(int32_t id) { InternalTrialSharedID = id > 0 ? std::optional(id) : std::nullopt; }
    bool IsTrial() const { return TrialShareID() > 0; }
    bool IsDicesThrown() const { return CurrentAbility1DiceValue != 0; }
    ::CharacterType CharacterType() const { return ToCharacterType(Type); }

    // The balance determines the level from the valor.

    int32_t Level() const;
    /// For each new level, the owner can accept one more throw of the dice.
    void AddValor(int32_t valor);
};

/// A level-up of a character, with the dice thrown for it.
struct CharacterLevelUpDesc {
    int32_t CharacterID = 0;
    int32_t Level = 0;
    int32_t HealthDiceValue = 0;
    int32_t DamageDiceValue = 0;
    int32_t Ability1DiceValue = 0;
    int32_t Ability2DiceValue = 0;
    WIRE_RECORD(CharacterLevelUpDesc)
};

/// A character with everything that belongs to it.
struct CharacterInfoDesc {
    CharacterDesc Character;
    CharacterDefaultEquipmentDesc DefaultEquipment;
    CharacterEquipmentDesc Equipment;
    BXList<base::Ref<EquipmentItemDesc>> EquipmentsItems;
    BXList<CharacterLevelUpDesc> CharacterLevelUps;
    WIRE_RECORD(CharacterInfoDesc)
};

/// A character that can be hired.
struct StoreCharacterInfo {
    ::CharacterType CharacterType{};
    std::string Name;
    ::ResourceType ResourceType{};
    int32_t Price = 0;
    int32_t Level = 0;
    bool OnDrakkar = false; // whether it joins the ship's crew when it is hired
    WIRE_RECORD(StoreCharacterInfo)
};

/// A hired character or one for hire, as displayed on screens. The record must outlive this object.
class ICharacterInfo {
public:
    ICharacterInfo(const CharacterDesc& character) : Character(&character) {}
    ICharacterInfo(const StoreCharacterInfo& character) : StoreCharacter(&character) {}

    const CharacterDesc* const Character = nullptr;           ///< null for a character for hire
    const StoreCharacterInfo* const StoreCharacter = nullptr; ///< null for a hired character

    ::CharacterType CharacterType() const {
        return Character ? Character->CharacterType() : StoreCharacter->CharacterType;
    }
    const std::string& Name() const { return Character ? Character->Name : StoreCharacter->Name; }
    int32_t Level() const { return Character ? Character->Level() : StoreCharacter->Level; }
    bool OnDrakkar() const { return Character ? Character->OnDrakkar : StoreCharacter->OnDrakkar; }
};

/// The change of a character's valor in a battle.
struct CharacterValorChangeData {
    int32_t BaseValor = 0;
    int32_t BonusValor = 0;
    RECORD(CharacterValorChangeData)

    int32_t TotalValor() const { return BaseValor + BonusValor; }
    CharacterValorChangeData operator+(const CharacterValorChangeData& other) const {
        return {BaseValor + other.BaseValor, BonusValor + other.BonusValor};
    }
    std::string ToString() const;
};

}
