#pragma once

#include "base/DateTime.h"
#include "base/Json.h"
#include "game/data/balance/EffectBalance.h"
#include "game/data/kinds/CharacterKinds.h"
#include "game/data/records/VillageRecords.h"

// Characters, their abilities and levels, and their costs.

namespace ZR_Core {

/// An ability at one level. Only levels 1 and 2 are stored; AbilityCalculator calculates the others.
class AbilityDesc : public BX::Core::IBalanceDesc {
public:
    static constexpr const char* FileBaseName = "abilities";

    explicit AbilityDesc(CharacterEffectType type = {}) : Effect(CreateEffectBalanceDesc(type)), m_abilityType(type) {}

    int32_t Level = 0;
    float Cooldown = 0; // seconds
    base::Ref<EffectBalanceDesc> Effect;

    CharacterEffectType AbilityType() const { return m_abilityType; }
    /// Changing the type creates a new effect.
    void SetAbilityType(CharacterEffectType type);
    RECORD(AbilityDesc)

private:
    CharacterEffectType m_abilityType;
};

/// An effect that a character always has.
class PassiveAbilityDesc {
public:
    base::Ref<EffectBalanceDesc> EffectDesc; // null by default

    CharacterEffectType Type() const { return m_type; }
    /// Changing the type creates a new effect.
    void SetType(CharacterEffectType type);
    RECORD(PassiveAbilityDesc)

    void OnDeserialization();

private:
    CharacterEffectType m_type = NoEffect;
};

struct CharacterBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "characters";
    CharacterViewType CharacterType{};
    CharacterEffectType Ability1{};
    CharacterEffectType Ability2{};
    CharacterEffectType Fatality = NoEffect;
    BXList<PassiveAbilityDesc> Passives;
    WeaponCountType WeaponsCount{};
    WeaponType RightWeaponType{};
    WeaponType LeftWeaponType{};
    base::Json CharacterHuman = base::Json::Object(); // the members of the character in battle, read by the battle code
    int32_t HealthIncrementStep = 15;                 // health per point of the character's health increment
    int32_t DamageIncrementStep = 3;
    int32_t BaseHealth = 0;
    int32_t BaseDamage = 0;
    PersonalOfferType OfferType = PersonalOfferType::None; // the offer that sells this character
    RECORD(CharacterBalanceDesc)

    /// Throws KeyNotFoundException if the slot isn't for weapons.
    WeaponType WeaponIn(CharacterSlotType slot) const;
    std::string CharacterHumanJson() const { return CharacterHuman.ToString(); }
};

/// A character that the player has in a tutorial's village.
struct BalanceCharacterDesc {
    CharacterViewType Type = CharacterViewType::Axefighter;
    int32_t Valor = 0;
    RECORD(BalanceCharacterDesc)
};

/// The valor that a character level requires. The balance keeps the levels in order, so the next level is the next
/// entry in its table.
struct CharacterLevelDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "character_levels";
    int32_t Level = 1;
    int32_t NeededValor = 0;
    RECORD(CharacterLevelDesc)
};

/// Extra valor for one character type. Both dates are inclusive.
struct CharacterExtraValorDesc {
    base::DateTime ExtraValorStartDate;
    base::DateTime ExtraValorEndDate;
    int32_t ExtraValorCoefficient = 1;
    RECORD(CharacterExtraValorDesc)
};

/// A name for generated characters.
struct CharacterNameDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "character_names";
    std::string Name;
    RECORD(CharacterNameDesc)
};

/// An episode of the comics, and the character whose story it tells.
struct CharacterEpisodeBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "character_episodes";
    int32_t EpisodeID = 0;
    PremiumCharacterType CharacterType = PremiumCharacterType::Rurik;
    RECORD(CharacterEpisodeBalanceDesc)
};

struct LevelCostElement {
    int32_t Level = 0;
    int32_t Cost = 0;
    RECORD(LevelCostElement)
};

struct PremiumCharacterCostDesc {
    BXList<LevelCostElement> CostByLevel;
    RECORD(PremiumCharacterCostDesc)
};

/// Discounts on characters, in percent.
struct CharactersDiscountDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "characters_discounts";
    int32_t ID = 0;
    base::DateTime StartDate;
    base::DateTime EndDate;
    int32_t RepeatDays = 0; // days from one start to the next; 0 for no repetition
    BXDictionary<PremiumCharacterType, int32_t> Characters;
    RECORD(CharactersDiscountDesc)
};

/// The price of a character in the great hall, by the level of the character.
struct TavernCharacterLevelCostBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "tavern_character_level_cost";
    int32_t Level = 1;
    ResourceType ResourceCostType = ResourceType::Premium;
    int32_t Cost = 0;
    RECORD(TavernCharacterLevelCostBalanceDesc)
};

/// The equipment of the characters that a great hall offers.
struct GreatHallCharacterGenerationBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "great_hall_character_settings";
    int32_t GreatHallLevel = 1;
    int32_t MinItemRank = 1;
    int32_t MaxItemRank = 1;
    BXDictionary<MaterialQuality, int32_t> MaterialQualityWeights;
    RECORD(GreatHallCharacterGenerationBalanceDesc)
};

/// How many characters of a type a new player starts with.
struct StartCharactersBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "start_characters";
    CharacterViewType CharacterType{};
    int32_t Count = 0;
    RECORD(StartCharactersBalanceDesc)
};

/// A character that players can try out.
struct TrialCharacterSettingsDesc {
    ::PremiumCharacterType PremiumCharacterType{};
    int32_t PremiumCharacterMaxLevel = 0;
    MaterialQuality EquipmentMaterialQuality = MaterialQuality::Trash;
    BXList<CharacterEffectType> EquipmentAvailableGlyphEffects;
    RECORD(TrialCharacterSettingsDesc)
};

/// A promotion: characters that players can try out for a limited time.
struct TrialCharactersShareDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "trial_characters_shares";
    int32_t ID = 0;
    base::DateTime StartDate;
    base::DateTime EndDate;
    int32_t RepeatDays = 0; // days from one start to the next; 0 for no repetition
    BXList<TrialCharacterSettingsDesc> PremiumCharactersSettings;
    RECORD(TrialCharactersShareDesc)
};

}
