#pragma once

#include "app/texts/StringUtils.h"
#include "game/data/kinds/CardTypes.h"
#include "game/data/kinds/CharacterKinds.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/kinds/States.h"
#include "game/data/util/Range.h"
#include "ui/kit/ItemView.h"
#include "village/cards/CardsHelper.h"

namespace ZR_Core {
class RewardDesc;
struct CharacterRewardDesc;
struct ChestRewardDesc;
struct ChoiceRewardDesc;
struct EquipmentItemDesc;
struct GlyphDesc;
struct InventoryCardBase;
struct MaterialDesc;
struct RuneDesc;
struct ValorRewardDesc;
struct VillageValorRewardDesc;
enum class CraftingCurrencyType : int32_t;
}

/// How good something is, by what it is made of.
struct Quality {
    static ItemQuality Of(MaterialQuality quality);
    static ItemQuality Of(RuneType type) { return Of(CardQuality(type)); }
    static ItemQuality Of(CardQuality quality);
    static ItemQuality Of(const ZR_Core::EquipmentItemDesc& item);
    static ItemQuality Of(VIPRingType ring);
};

/// How a reward looks, whatever it is: any piece of the kit with an ItemView can show it.
///
///     slot->Show(RewardLook::Of(reward));
///     slot->Show(RewardLook::Of(ResourceType::Silver, 150));
struct RewardLook : ItemLook {
    /// A number, a range such as "3-5", or what else the caller wants to say.
    struct Amount {
        Amount(int32_t number) : Text(ZR_Client::Utils::StringUtils::FormatNumberByDigitNumber3(number)) {}
        Amount(ZR_Core::Range range) : Text(range.ToString()) {}
        Amount(std::string text) : Text(std::move(text)) {}
        std::string Text;
    };

    std::string Symbol;                       ///< the path of a second picture, for who has a place for it
    std::string Emote;                        ///< the path of a template that moves, in place of the picture
    std::optional<CharacterType> HeroForSale; ///< the great hall tells more of him

    static RewardLook Of(const ZR_Core::RewardDesc& reward);
    /// `picture` is the path of a sprite. Without one the widget keeps what it shows.
    static RewardLook Of(std::string name, Amount amount, const std::string& picture, ItemQuality quality = {});

    /// What stands for all rewards of a type.
    static std::string PictureOf(RewardType type);

    // ---- Money and goods

    static RewardLook Of(ResourceType type, Amount amount);
    static RewardLook Of(RewardType type, Amount amount);
    static RewardLook Of(const ZR_Core::MaterialDesc& material);
    static RewardLook Of(const ZR_Core::MaterialDesc& material, Amount amount);
    static RewardLook Of(MaterialQuality quality, Amount amount);
    static RewardLook Of(const ZR_Core::RuneDesc& rune);
    static RewardLook Of(const ZR_Core::RuneDesc& rune, Amount amount);
    static RewardLook Of(RuneType type, Amount amount);
    static RewardLook Of(const ZR_Core::GlyphDesc& glyph);
    static RewardLook Of(const ZR_Core::GlyphDesc& glyph, Amount amount);
    static RewardLook Of(ZR_Core::CraftingCurrencyType goods, Amount amount);
    static RewardLook Of(const ZR_Core::ChestRewardDesc& chest);

    // ---- Cards

    static RewardLook Of(int32_t cardSettingsID, CardQuality quality, Amount amount);
    static RewardLook Of(const ZR_Core::CardSettingsDesc& card, CardQuality quality, Amount amount);
    static RewardLook Of(CardType type, Amount amount, const CardsHelper::Args& arguments);
    /// Any card of that quality.
    static RewardLook Of(CardQuality quality, Amount amount);
    /// What a card for materials brings. Throws NotSupportedException for all others.
    static RewardLook Of(const ZR_Core::InventoryCardBase& card);
    /// What has come out of a card.
    static RewardLook Of(CardType type, Amount amount, const ZR_Core::EquipmentItemDesc& item);
    static RewardLook Of(CardType type, Amount amount, ResourceType money);
    static RewardLook Of(const ZR_Core::ChoiceRewardDesc& choice);

    // ---- For the player himself, and his heroes

    static RewardLook Of(VIPRingType ring);
    static RewardLook Of(SmileyType smiley);
    static RewardLook Of(CharacterType hero);
    /// The money in his place, for who has him already.
    static RewardLook Of(const ZR_Core::CharacterRewardDesc& hero);
    static RewardLook Of(const ZR_Core::ValorRewardDesc& valor, Amount amount);
    static RewardLook Of(const ZR_Core::VillageValorRewardDesc& valor, Amount amount);
    static RewardLook OfBlessing(int32_t hours);
    static RewardLook OfTrophies(Amount amount);
    static RewardLook OfValor(Amount amount);
    static RewardLook OfSacks(Amount amount);
};
