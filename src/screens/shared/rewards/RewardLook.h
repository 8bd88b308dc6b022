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

/// The quality in whose colour an ItemView shows something.
struct Quality {
    static ItemQuality Of(MaterialQuality quality);
    static ItemQuality Of(RuneType type) { return Of(CardQuality(type)); } // both have the same values
    static ItemQuality Of(CardQuality quality);
    static ItemQuality Of(const ZR_Core::EquipmentItemDesc& item);
    static ItemQuality Of(VIPRingType ring);
    static std::string Colored(const std::string& text, CardQuality quality);
};

/// The appearance of any kind of reward. Any ItemView can show it.
///
///     slot->Show(RewardLook::Of(reward));
///     slot->Show(RewardLook::Of(ResourceType::Silver, 150));
struct RewardLook : ItemLook {
    /// A number, a range such as "3-5", or any other text.
    struct Amount {
        Amount(int32_t number) : Text(ZR_Client::Utils::StringUtils::FormatNumberByDigitNumber3(number)) {}
        Amount(ZR_Core::Range range) : Text(range.ToString()) {}
        Amount(std::string text) : Text(std::move(text)) {}
        std::string Text;
    };

    std::string Symbol;                       ///< the path of an additional picture, for views that can show one
    std::string Emote;                        ///< the path of an animated template that replaces the picture
    std::optional<CharacterType> HeroForSale; ///< an info button opens this hero's offer in the great hall

    static RewardLook Of(const ZR_Core::RewardDesc& reward);
    /// `picture` is the path of a sprite. If it is empty, a UIRewardItem keeps its picture, and an ItemView hides it.
    static RewardLook Of(std::string name, Amount amount, const std::string& picture, ItemQuality quality = {});

    /// Returns the picture for a type of reward.
    static std::string PictureOf(RewardType type);

    // ---- Resources

    static RewardLook Of(ResourceType type, Amount amount);
    static RewardLook Of(RewardType type, Amount amount);
    static RewardLook Of(const ZR_Core::MaterialDesc& material);
    static RewardLook Of(const ZR_Core::MaterialDesc& material, Amount amount);
    /// Any materials of this quality.
    static RewardLook Of(MaterialQuality quality, Amount amount);
    static RewardLook Of(const ZR_Core::RuneDesc& rune);
    static RewardLook Of(const ZR_Core::RuneDesc& rune, Amount amount);
    /// Shows the name "Runes" instead of the name of the type.
    static RewardLook Of(RuneType type, Amount amount);
    static RewardLook Of(const ZR_Core::GlyphDesc& glyph);
    static RewardLook Of(const ZR_Core::GlyphDesc& glyph, Amount amount);
    static RewardLook Of(ZR_Core::CraftingCurrencyType goods, Amount amount);
    static RewardLook Of(const ZR_Core::ChestRewardDesc& chest);

    // ---- Cards

    static RewardLook Of(int32_t cardSettingsID, CardQuality quality, Amount amount);
    static RewardLook Of(const ZR_Core::CardSettingsDesc& card, CardQuality quality, Amount amount);
    static RewardLook Of(CardType type, Amount amount, const CardsHelper::Args& arguments);
    /// Any card of this quality.
    static RewardLook Of(CardQuality quality, Amount amount);
    /// The contents of a card with materials. Throws NotSupportedException for other cards.
    static RewardLook Of(const ZR_Core::InventoryCardBase& card);
    /// An item or money from a card.
    static RewardLook Of(CardType type, Amount amount, const ZR_Core::EquipmentItemDesc& item);
    static RewardLook Of(CardType type, Amount amount, ResourceType money);
    static RewardLook Of(const ZR_Core::ChoiceRewardDesc& choice);

    // ---- Rings, emotes and characters

    static RewardLook Of(VIPRingType ring);
    static RewardLook Of(SmileyType smiley);
    static RewardLook Of(CharacterType hero);
    /// Shows the money instead if the player already has this character.
    static RewardLook Of(const ZR_Core::CharacterRewardDesc& hero);
    static RewardLook Of(const ZR_Core::ValorRewardDesc& valor, Amount amount);
    static RewardLook Of(const ZR_Core::VillageValorRewardDesc& valor, Amount amount);
    static RewardLook OfBlessing(int32_t hours);
    static RewardLook OfTrophies(Amount amount);
    static RewardLook OfValor(Amount amount);
    static RewardLook OfSacks(Amount amount);
};
