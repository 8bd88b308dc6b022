/*
 * Gives each supported type of card its behavior: the values it displays, how its bonus is made,
 * and what happens when it is used. Each section defines overloads of ArgsOf, Generate and Apply
 * for its own data types, plus HeroIdOf if the player picks a hero. MakeCardTypeInfo wraps them in
 * functions with one common signature, which cast the general data to the types of the row.
 * FindCardTypeInfo hands out the rows, and the controller calls Apply through them.
 */
#include "village/cards/CardTypeInfo.h"

#include "game/balance/BalanceManager.h"
#include "game/data/balance/EffectDescs.h"
#include "game/data/util/ZRRandomUtils.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryJunk.h"
#include "village/session/GameTime.h"
#include "village/session/VillageSessionBase.h"

using ZR_Core::Managers::BalanceManager;
using ZR_Core::Utils::ZRRandomUtils;

namespace {
using Args = CardsHelper::Args; // the values in a card's texts and picture

/// Stands for the bonus or choice of cards that have none.
struct NoData {};

// What an Apply overload gets to work with, built anew for each use of a card. Cards has to stay
// declared before Village, whose initializer reads it.
struct CardUse {
    CardsControllerBase& Cards;
    InventoryCardBase& Card;
    VillageController& Village = *Cards.Session().VillageController;
    base::Ref<CharacterDesc> Hero; ///< chosen by the player; null for cards that need no hero

    // Only for cards with a choice of hero, because Hero is dereferenced without a check.
    void NotifyActivated(CardType type, int32_t level) const {
        Cards.EventCardActivatedOnCharacter.SafeInvoke(type, *Hero, level);
    }
};

// ---- Materials

Args ArgsOf(const MaterialCardSettings& settings) {
    return {settings.MaterialType, settings.MaterialQuality, settings.MinCount, settings.MaxCount};
}
void Generate(const MaterialCardSettings& settings, CardQuality, MaterialCardBonusData& bonus) {
    bonus.Count = ZRRandomUtils::DrawBetween(settings.MinCount, settings.MaxCount);
}
void Apply(const CardUse& use, const MaterialCardSettings& settings, const MaterialCardBonusData& bonus, NoData) {
    use.Village.InventoryJunk->AddMaterials(settings.MaterialType, settings.MaterialQuality, bonus.Count);
}

// ---- An item, which the host sends later

Args ArgsOf(const EquipmentCardSettings& settings) {
    return {settings.Rank, base::EnumText(settings.CharacterViewType), base::EnumText(settings.EquipmentItemType)};
}
void Generate(const EquipmentCardSettings& settings, CardQuality quality, EquipmentCardBonusData& bonus) {
    bonus.EquipmentItemDesc = CardsHelper::GetEquipmentItemDesc(settings, quality);
}
// The bonus already holds the finished item, so what was generated earlier is exactly what the
// player gets. The reserved slot keeps room for it until it arrives.
void Apply(const CardUse& use, const EquipmentCardSettings&, const EquipmentCardBonusData& bonus, NoData) {
    use.Village.CreateItem(bonus.EquipmentItemDesc, /*reservesSlot*/ true);
}

// ---- New dice for a level that a hero has reached

Args ArgsOf(const CardQualitySettings&) { return {}; }
/// Does nothing: CardsHelper::ThrowDice throws the dice that the player has chosen.
void Generate(const CardQualitySettings&, CardQuality, RethrowDiceCardBonusData&) {}
int32_t HeroIdOf(const RethrowDiceCardDataForApply& choice) { return choice.CharacterID; }
void Apply(const CardUse& use, const CardQualitySettings&, const RethrowDiceCardBonusData& bonus,
           const RethrowDiceCardDataForApply& choice) {
    use.Village.Arsenal().RethrowDice(choice.CharacterID, choice.Level, bonus.HealthDiceValue, bonus.DamageDiceValue,
                                      bonus.Ability1DiceValue, bonus.Ability2DiceValue);
    // Reports the hero's current level, not choice.Level, the level whose dice were replaced.
    use.NotifyActivated(CardType::RethrowDice, use.Hero->Level());
}

// ---- More valor from battles for some hours

Args ArgsOf(const FastExperienceCardSettings& settings) {
    // The cast to a reference throws std::bad_cast if the balance links this card to another kind
    // of effect.
    const auto& effect = dynamic_cast<const FastExperienceEffectDesc&>(*settings.EffectDesc);
    return {effect.ExperiencePercentage / 100, settings.DurationInHours};
}
// NoData is taken by value, because CastData returns a temporary for it, and the non-const
// reference of the other overloads couldn't bind to that.
void Generate(const FastExperienceCardSettings&, CardQuality, NoData) {}
int32_t HeroIdOf(const FastExpirienceCardDataForApply& choice) { return choice.CharacterDBID; }
void Apply(const CardUse& use, const FastExperienceCardSettings& settings, NoData,
           const FastExpirienceCardDataForApply& choice) {
    // The same card object moves from the player's hand to the active cards, now with its hero and
    // finish time. Both have to be set before Activate, which compares the heroes.
    const base::Ref card(&dynamic_cast<CardFastExpirience&>(use.Card));
    card->ApplyData.CharacterDBID = choice.CharacterDBID;
    card->FinishTime = GameTime().AddHours(settings.DurationInHours);
    use.Cards.Activate(card);
    use.NotifyActivated(CardType::FastExpirience, use.Hero->Level());
}

// ---- Valor, up to the maximum hero level of the ship

Args ArgsOf(const ValorCardSettings& settings) { return {settings.Valor}; }
void Generate(const ValorCardSettings& settings, CardQuality, ValorCardBonusData& bonus) {
    bonus.Valor = settings.Valor;
}
int32_t HeroIdOf(const ValorCardDataForApply& choice) { return choice.CharacterID; }
void Apply(const CardUse& use, const ValorCardSettings&, const ValorCardBonusData& bonus,
           const ValorCardDataForApply&) {
    const CharacterDesc& hero = *use.Hero;
    // Read before AddValor, which can raise the level: the event reports the level at which the
    // card was used.
    const int32_t levelBefore = hero.Level();
    const int32_t maximum = BalanceManager::Instance().GetCharacterMaxValorByDrakar(use.Village.Drakkar().Level());
    // With a maximum of 1000 and a bonus of 300, a hero with 900 valor gets 100. At or above the
    // maximum the hero gets 0, and the card is used up all the same. The bonus must not be
    // negative, because std::clamp needs its lower bound to be no greater than the upper one.
    use.Village.Arsenal().AddValor(hero.DBID, std::clamp(maximum - hero.Valor, 0, bonus.Valor));
    use.NotifyActivated(CardType::AddValor, levelBefore);
}

// ---- The table

/// Throws ArgumentException for data of other card types, and for missing data.
template <class T, class Data> decltype(auto) CastData(Data* data) {
    // Whatever was passed is ignored here, even null, so a card without a bonus or choice accepts
    // any.
    if constexpr (std::is_same_v<std::remove_const_t<T>, NoData>)
        return NoData{};
    else {
        // A dynamic_cast of null gives null, so missing data and data of a wrong type both reach
        // the throw.
        if (auto* typed = dynamic_cast<T*>(data)) return (*typed);
        throw base::ArgumentException("The data is missing or belongs to another card type.");
    }
}

// The lambdas capture nothing, so they convert to the plain function pointers of CardTypeInfo.
// Overloads for a new type of card have to be declared above this template. A settings type
// without its own ArgsOf falls back to the one for CardQualitySettings, which returns no values.
template <class Settings, class Bonus, class Choice> constexpr CardTypeInfo MakeCardTypeInfo(CardType type) {
    return {type, [](const CardQualitySettings& settings) { return ArgsOf(CastData<const Settings>(&settings)); },
            [](const CardQualitySettings& settings, CardQuality quality, CardBonusData& bonus) {
                Generate(CastData<const Settings>(&settings), quality, CastData<Bonus>(&bonus));
            },
            [](CardsControllerBase& cards, const base::Ref<InventoryCardBase>& card, const CardBonusData* bonus,
               const CardDataForApply* choice) {
                // Everything that checks the input, from here to the hero lookup, comes before
                // RemovePlayerCard. If one of these steps throws, the player still has the card.
                const auto& settings = CastData<const Settings>(&CardsHelper::GetQualitySettings(*card));
                const auto& typedBonus = CastData<const Bonus>(bonus);
                const auto& typedChoice = CastData<const Choice>(choice);
                CardUse use{cards, *card};
                if constexpr (!std::is_same_v<Choice, NoData>)
                    use.Hero = use.Village.Arsenal().Characters()[HeroIdOf(typedChoice)];
                cards.RemovePlayerCard(card->ID);
                Apply(use, settings, typedBonus, typedChoice);
            }};
}

// Each row ties a type to its settings, bonus and choice. A type needs just one row, because the
// search stops at the first match.
constexpr CardTypeInfo CardTypeInfos[] = {
    MakeCardTypeInfo<MaterialCardSettings, MaterialCardBonusData, NoData>(CardType::Material),
    MakeCardTypeInfo<EquipmentCardSettings, EquipmentCardBonusData, NoData>(CardType::SomeEquipment),
    MakeCardTypeInfo<CardQualitySettings, RethrowDiceCardBonusData, RethrowDiceCardDataForApply>(CardType::RethrowDice),
    MakeCardTypeInfo<FastExperienceCardSettings, NoData, FastExpirienceCardDataForApply>(CardType::FastExpirience),
    MakeCardTypeInfo<ValorCardSettings, ValorCardBonusData, ValorCardDataForApply>(CardType::AddValor),
};

}

const CardTypeInfo* FindCardTypeInfo(CardType type) {
    const auto* info = std::ranges::find(CardTypeInfos, type, &CardTypeInfo::Type);
    return info == std::end(CardTypeInfos) ? nullptr : info;
}
