#pragma once

#include "core/collections/BXDictionary.h"
#include "core/utils/IBalanceDesc.h"
#include "game/data/balance/EffectBalance.h"
#include "game/data/records/CardRecords.h"
#include "game/data/records/EquipmentRecords.h"

// The available cards, and what each does at each quality.

namespace ZR_Core {

ENUM(CardCostType, int32_t, Premium, Silver, PremiumOrSilver, PremiumAndSilver)

struct CardCostDesc {
    int32_t SilverCost = 0;
    int32_t PremiumCost = 0;
    CardCostType Mode = CardCostType::Premium;
    RECORD(CardCostDesc)
};

struct CardQualitySettings : SharedRecord {
    CardCostDesc Cost;
    RECORD(CardQualitySettings)
};

struct MaterialCardSettings : CardQualitySettings {
    int32_t MinCount = 0;
    int32_t MaxCount = 0;
    ZR_Core::MaterialType MaterialType{};
    ::MaterialQuality MaterialQuality{};
    RECORD(MaterialCardSettings)
};

struct EquipmentCardSettings : CardQualitySettings {
    int32_t Rank = 0;
    CharacterViewTypeFlag CharacterViewType{};
    ::EquipmentItemType EquipmentItemType{};
    RECORD(EquipmentCardSettings)
};

struct FastExperienceCardSettings : CardQualitySettings {
    FastExperienceCardSettings();

    int32_t DurationInHours = 0;
    base::Ref<EffectBalanceDesc> EffectDesc;
    RECORD(FastExperienceCardSettings)
};

struct ValorCardSettings : CardQualitySettings {
    int32_t Valor = 0;
    RECORD(ValorCardSettings)
};

/// The card type determines the class of the settings.
class CardQualities : public BXDictionary<CardQuality, base::Ref<CardQualitySettings>> {
public:
    explicit CardQualities(CardType type = CardType::None) : m_type(type) {}
    /// Throws NotImplementedException if the type has no settings.
    base::Ref<CardQualitySettings> NewItem() const;

private:
    CardType m_type;
};

class CardSettingsDesc : public BX::Core::IBalanceDesc {
public:
    static constexpr const char* FileBaseName = "cards";

    int32_t ID = -1;
    CardQualities Qualities;

    CardType Type() const { return m_type; }
    /// Changing the type clears the qualities. Throws NotImplementedException if the type has no settings.
    void SetType(CardType type);
    RECORD(CardSettingsDesc)

private:
    CardType m_type = CardType::None;
};

/// A card that a player receives.
struct AddingCardSettings {
    int32_t SettingsID = -1;
    ::CardQuality CardQuality = ::CardQuality::Ordinary;
    WIRE_RECORD(AddingCardSettings)
};

}
