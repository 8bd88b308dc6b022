/*
 * Maps the card settings to database columns and picks the settings class that belongs to a card
 * type. A CardSettingsDesc holds the type twice, in itself and in its Qualities, where NewItem
 * reads it; SetType keeps the two copies equal.
 */
#include "game/data/balance/CardBalance.h"

#include "base/DescribeWire.h"
#include "base/Errors.h"
#include "game/data/kinds/EffectTypes.h"

namespace ZR_Core {

DESCRIBE(CardCostDesc, SilverCost, PremiumCost, Mode)
DESCRIBE(CardQualitySettings, Cost)
DESCRIBE(MaterialCardSettings, Base<CardQualitySettings>, MinCount, MaxCount, MaterialType, MaterialQuality)
DESCRIBE(EquipmentCardSettings, Base<CardQualitySettings>, Rank, CharacterViewType, EquipmentItemType)
DESCRIBE(FastExperienceCardSettings, Base<CardQualitySettings>, DurationInHours, EffectDesc)
DESCRIBE(ValorCardSettings, Base<CardQualitySettings>, Valor)

FastExperienceCardSettings::FastExperienceCardSettings()
    : EffectDesc(CreateEffectBalanceDesc(CharacterEffectType::MoreExperience)) {}

base::Ref<CardQualitySettings> CardQualities::NewItem() const {
    switch (m_type) {
    case CardType::Material: return base::Make<MaterialCardSettings>();
    case CardType::SomeEquipment: return base::Make<EquipmentCardSettings>();
    // A RethrowDice card has a cost and no further settings, so the base class is enough.
    case CardType::RethrowDice: return base::Make<CardQualitySettings>();
    case CardType::FastExpirience: return base::Make<FastExperienceCardSettings>();
    case CardType::AddValor: return base::Make<ValorCardSettings>();
    default: throw base::NotImplementedException("This type " + base::EnumText(m_type) + " doesn't implemented!");
    }
}

void CardSettingsDesc::SetType(CardType type) {
    if (type == m_type) return;
    // Works on a local dictionary first: if NewItem throws, both Qualities and m_type still have
    // their old values.
    CardQualities qualities(type);
    if (type != CardType::None) qualities.NewItem(); // throws if the type has no settings
    Qualities = std::move(qualities);
    m_type = type;
}

// SetType replaces the dictionary, so a new Type assigned after Qualities would discard the loaded
// items.
DESCRIBE(CardSettingsDesc, Table("game_settings.cards", "DeleteAll, Insert, SelectAll"), Column(ID, "c_id Integer key"),
         Column(PROPERTY(Type), "c_type Text"), Column(Qualities, "c_qualities Jsonb"))

DESCRIBE_WIRE(AddingCardSettings, SettingsID, CardQuality)

}
