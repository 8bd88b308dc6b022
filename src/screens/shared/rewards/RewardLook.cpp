/*
 * Turns rewards, cards, goods and characters into one common look with a name, an amount, a
 * picture and a quality. A reward enters through the overload for RewardDesc, which switches on
 * its type and passes the matching description to a narrower overload. Most paths end in the
 * overload that takes a name and a picture, and some then add a symbol, an emote or an offer to
 * its result. Nothing is stored here, but the looks of characters and valor depend on the player's
 * arsenal at the time of the call.
 */
#include "screens/shared/rewards/RewardLook.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "game/data/kinds/PlayerLooks.h"
#include "game/data/records/RewardContents.h"
#include "ui/manager/UIManager.h"
#include "village/heroes/Arsenal.h"
#include "village/rewards/RewardTypeInfo.h"
#include "village/trade/CraftingExchange.h"

using namespace ZR_Core;
using ZR_Core::Managers::BalanceManager;
using Paths = AssetPathProvider;

// ---- Quality

ItemQuality Quality::Of(MaterialQuality quality) {
    switch (quality) {
    case MaterialQuality::Trash: return ItemQuality::Grey;
    case MaterialQuality::Ordinary: return ItemQuality::Green;
    case MaterialQuality::Brilliant: return ItemQuality::Gold;
    case MaterialQuality::Any: return ItemQuality::Blue;
    }
    // Reached only for a value outside the cases above; the result is then the zero value of
    // ItemQuality.
    return {};
}
ItemQuality Quality::Of(CardQuality quality) {
    switch (quality) {
    case CardQuality::Ordinary: return ItemQuality::Grey;
    case CardQuality::Special: return ItemQuality::Blue;
    case CardQuality::Legendary: return ItemQuality::Gold;
    }
    return {};
}
ItemQuality Quality::Of(const EquipmentItemDesc& item) {
    // Being unique outranks the material, so a unique item is violet whatever it is made of.
    return item.IsUnique ? ItemQuality::Violet : Of(item.MainMaterial);
}
ItemQuality Quality::Of(VIPRingType ring) {
    using enum ItemQuality;
    // Each title has six rings. Their values are 10 to 15 for the first title, 20 to 25 for the second, and so on.
    static constexpr std::array RingQualities{Grey, Green, Blue, Blue, Violet, Gold};
    // The last digit picks the quality: 10 gives index 0 and Grey, 25 gives index 5 and Gold. The
    // second remainder keeps the index inside the array for last digits 6 to 9, so 16 would wrap
    // to Grey. Rings from BrynhildrRing upwards skip the table.
    return ring < VIPRingType::BrynhildrRing ? RingQualities[size_t(ring) % 10 % RingQualities.size()] : Violet;
}

std::string Quality::Colored(const std::string& text, CardQuality quality) {
    return ZR_Client::Utils::StringUtils::GetRichTextColored(
        text, UIManager::Instance().ColorSettings().GetCardColor(quality));
}

static ItemQuality QualityOf(ResourceType money) {
    return money == ResourceType::Premium ? ItemQuality::Gold : ItemQuality::Blue;
}

// ---- Rewards

RewardLook RewardLook::Of(std::string name, Amount amount, const std::string& picture, ItemQuality quality) {
    constexpr std::string_view Folder = "gui/"; // ItemView adds this prefix
    RewardLook look;
    look.Name = std::move(name);
    look.Count = std::move(amount.Text);
    // Callers may pass paths with or without the prefix: "gui/icons/up" becomes "icons/up", and
    // other paths, including an empty one, stay as they are. Without this step the prefix would
    // appear twice.
    look.Picture = picture.starts_with(Folder) ? picture.substr(Folder.size()) : picture;
    look.Quality = quality;
    return look;
}

// Casting to a reference throws std::bad_cast if the description has another type, so each case in
// the switch below must name the class that belongs to its reward type.
template <class T> static const T& DescriptionOf(const RewardDesc& reward) {
    return dynamic_cast<const T&>(*reward.BalanceDesc);
}

RewardLook RewardLook::Of(const RewardDesc& reward) {
    const int32_t count = reward.RewardCount();
    // The count becomes an Amount through its implicit constructor. Rings, characters, chests,
    // choices and emotes don't receive it, because their overloads set the amount themselves.
    switch (reward.Type()) {
    case RewardType::ChangeResourceCount:
        return Of(DescriptionOf<ChangeResourceCountRewardDesc>(reward).ResourceType, count);
    case RewardType::Materials: return Of(DescriptionOf<MaterialsRewardDesc>(reward).MaterialDesc, count);
    case RewardType::Runes: return Of(DescriptionOf<RunesRewardDesc>(reward).RuneDesc, count);
    // An episode has no name here and always shows 1, whatever the reward's count is.
    case RewardType::ComicsEpisode: return Of("", 1, PictureOf(reward.Type()));
    case RewardType::Valor: return Of(DescriptionOf<ValorRewardDesc>(reward), count);
    case RewardType::Blessing: return OfBlessing(count);
    case RewardType::Glyphs: return Of(DescriptionOf<GlyphsRewardDesc>(reward).GlyphDesc, count);
    case RewardType::Cards: {
        const auto& cards = DescriptionOf<CardsRewardDesc>(reward);
        return Of(cards.SettingsID, cards.Quality, count);
    }
    case RewardType::Ring: return Of(DescriptionOf<RingRewardDesc>(reward).RingType);
    case RewardType::RandomCards: return Of(DescriptionOf<RandomCardsRewardDesc>(reward).Quality, count);
    case RewardType::Character: return Of(DescriptionOf<CharacterRewardDesc>(reward));
    case RewardType::Chest: return Of(DescriptionOf<ChestRewardDesc>(reward));
    case RewardType::Choice: return Of(DescriptionOf<ChoiceRewardDesc>(reward));
    case RewardType::Smiley: return Of(DescriptionOf<SmileyRewardDesc>(reward).SmileyType);
    // Types without a case need no description: their name and picture come from the type alone,
    // and their quality is Green.
    default: return Of(reward.Type(), count);
    }
}

// Types without a picture of their own here fall through to the path that AssetPathProvider builds
// from the type. A new reward type therefore needs a case only if that path doesn't suit it.
std::string RewardLook::PictureOf(RewardType type) {
    switch (type) {
    case RewardType::Trophies: return Paths::TropheisIcon();
    case RewardType::Valor: return Paths::ValorIcon();
    case RewardType::VillageValor: return "gui/icons/house"; // village fame, as in the battle results
    case RewardType::IncreaseLevel: return "gui/icons/up";
    case RewardType::ComicsEpisode: return "gui/icons/scroll";
    case RewardType::ThrowDicesAttempt: return "gui/icons/dice";
    case RewardType::Streak: return "gui/icons/flame";
    case RewardType::VIPPoints: return "gui/icons/ring";
    case RewardType::Medal: return "gui/icons/medal";
    case RewardType::MoreTasks: return "gui/icons/list";
    case RewardType::GlyphQueue: return "gui/icons/rune";
    case RewardType::Lottery: return "gui/icons/gift";
    case RewardType::FastExpirience: return Paths::Artefact(CardType::FastExpirience);
    default: return Paths::RewardIcon(type);
    }
}

// ---- Resources

RewardLook RewardLook::Of(ResourceType type, Amount amount) {
    return Of(TextProvider::GetRewardName(type), std::move(amount), Paths::ReturnedMoneyIcon(type), QualityOf(type));
}
RewardLook RewardLook::Of(RewardType type, Amount amount) {
    return Of(TextProvider::GetRewardName(type), std::move(amount), PictureOf(type), ItemQuality::Green);
}

RewardLook RewardLook::Of(CraftingCurrencyType goods, Amount amount) {
    // Runes must be tested first. The dereferences below rely on all remaining goods having both a
    // material type and a material quality.
    if (const auto rune = CraftingCurrencyToRuneType(goods)) return Of(RuneDesc{*rune}, std::move(amount));
    return Of(MaterialDesc{*CraftingCurrencyToMaterialType(goods), *CraftingCurrencyToMaterialQuality(goods)},
              std::move(amount));
}
RewardLook RewardLook::Of(const MaterialDesc& material) { return Of(material, material.Count); }
RewardLook RewardLook::Of(const MaterialDesc& material, Amount amount) {
    return Of(TextProvider::Get(material.Type, material.Quality), std::move(amount),
              Paths::Material(material.Type, material.Quality), Quality::Of(material.Quality));
}
RewardLook RewardLook::Of(MaterialQuality quality, Amount amount) {
    return Of(StringExt::Translate("lbl_materials"), std::move(amount), Paths::MaterialsIcon(quality),
              Quality::Of(quality));
}

RewardLook RewardLook::Of(const RuneDesc& rune) { return Of(rune, rune.Count); }
RewardLook RewardLook::Of(const RuneDesc& rune, Amount amount) {
    RewardLook look =
        Of(TextProvider::Get(rune.Type), std::move(amount), Paths::RuneStone(rune.Type), Quality::Of(rune.Type));
    // The stone is the main picture and the icon of the rune lies in Symbol, so a view that
    // ignores Symbol shows only the stone. The common overload has no parameter for it, hence the
    // separate step.
    look.Symbol = Paths::RuneIcon(rune.Type);
    return look;
}
RewardLook RewardLook::Of(RuneType type, Amount amount) {
    return Of(StringExt::Translate("lbl_runes"), std::move(amount), Paths::RunesIcon(type), Quality::Of(type));
}

RewardLook RewardLook::Of(const GlyphDesc& glyph) { return Of(glyph, glyph.Count); }
RewardLook RewardLook::Of(const GlyphDesc& glyph, Amount amount) {
    const GlyphActivity activity =
        IsPassiveGlyph(glyph.CharacterEffectType()) ? GlyphActivity::Passive : GlyphActivity::Active;
    // The roles are the reverse of those for runes: the glyph's own icon is the picture, and the
    // stone, which differs for active and passive glyphs, is the symbol. The name stays empty.
    RewardLook look = Of("", std::move(amount), Paths::GlyphIcon(glyph.BalanceID), ItemQuality::Blue);
    look.Symbol = Paths::GlyphStone(activity);
    return look;
}
RewardLook RewardLook::Of(const ChestRewardDesc& chest) {
    // The level of the chest changes only the picture; name, amount and quality are the same for
    // all chests.
    return Of(TextProvider::GetRewardName(RewardType::Chest), 1, Paths::ChestIcon(chest.ChestLevel),
              ItemQuality::Violet);
}

// ---- Cards

RewardLook RewardLook::Of(int32_t cardSettingsID, CardQuality quality, Amount amount) {
    // The ID must belong to existing card settings, because the result is dereferenced at once.
    return Of(*BalanceManager::Instance().GetCardSettings(cardSettingsID), quality, std::move(amount));
}
RewardLook RewardLook::Of(const CardSettingsDesc& card, CardQuality quality, Amount amount) {
    RewardLook look = Of(card.Type(), std::move(amount), CardsHelper::GetArgs(card, quality));
    // The name and quality are replaced after the general look is built. This matters for material
    // cards, whose look comes back with the quality of the material: a Legendary card for Trash
    // material has to be Gold, not Grey.
    look.Name = Quality::Colored(look.Name, quality);
    look.Quality = Quality::Of(quality);
    return look;
}
RewardLook RewardLook::Of(CardType type, Amount amount, const CardsHelper::Args& arguments) {
    // A material card looks like the material itself. It needs the material type and the material
    // quality as its first two arguments, in this order, so callers can't pass an empty list for
    // this card type.
    if (type == CardType::Material)
        return Of({std::get<MaterialType>(arguments.at(0)), std::get<MaterialQuality>(arguments.at(1))},
                  std::move(amount));
    return Of(TextProvider::GetCardName(type, arguments), std::move(amount), Paths::Artefact(type));
}
RewardLook RewardLook::Of(CardQuality quality, Amount amount) {
    return Of(StringExt::Translate("lbl_random_card_" + base::EnumText(quality)), std::move(amount),
              Paths::ArtefactBack(quality), Quality::Of(quality));
}
RewardLook RewardLook::Of(const InventoryCardBase& card) {
    // The pointer form of the cast gives null for settings of another kind, which the next line
    // turns into the documented exception.
    const auto* settings = dynamic_cast<const MaterialCardSettings*>(&CardsHelper::GetQualitySettings(card));
    if (!settings) throw base::NotSupportedException("Only cards for materials define their reward.");
    // A card with a minimum of 3 and a maximum of 5 shows the amount as a range, "3-5", since the
    // exact number isn't fixed.
    return Of({settings->MaterialType, settings->MaterialQuality}, Range(settings->MinCount, settings->MaxCount));
}
RewardLook RewardLook::Of(CardType type, Amount amount, const EquipmentItemDesc& item) {
    // The icon depends on the recipe and not on the item, so the item's BalanceID must have an
    // entry in AllRecipes.
    const RecipeDesc& recipe = *BalanceManager::Instance().AllRecipes[item.BalanceID];
    return Of(TextProvider::GetCardName(type, {}), std::move(amount),
              Paths::EquipmentItemIcon(recipe.ResourceItemType, recipe.ViewType), Quality::Of(item));
}
RewardLook RewardLook::Of(CardType type, Amount amount, ResourceType money) {
    return Of(TextProvider::GetCardName(type, {}), std::move(amount), Paths::ReturnedMoneyIcon(money),
              QualityOf(money));
}
RewardLook RewardLook::Of(const ChoiceRewardDesc& choice) {
    // Only the first choice decides the picture, so the list must not be empty. If it starts with
    // cards, the picture is built from the whole choice; otherwise it is a gift.
    const bool hasCards = choice.ChoiceRewards[0].Type() == RewardType::Cards;
    return Of("", 1, hasCards ? Paths::ChoiceRewardIcon(choice) : "gui/icons/gift", ItemQuality::Violet);
}

// ---- Rings, emotes and characters

RewardLook RewardLook::Of(VIPRingType ring) {
    return Of(TextProvider::GetVIPRingName(ring), 1, Paths::RingIcon(ring), Quality::Of(ring));
}
RewardLook RewardLook::Of(SmileyType smiley) {
    RewardLook look = Of(StringExt::Translate("smiley_type"), 1, "gui/icons/face", ItemQuality::Green);
    // The emote is an animated template and not a sprite, so it goes into its own field and the
    // face remains in Picture.
    look.Emote = Paths::Emoji(smiley);
    return look;
}
RewardLook RewardLook::Of(CharacterType hero) {
    // The empty string selects the text constructor of Amount, so no number appears beside a
    // character.
    return Of(TextProvider::GetCharacterName(hero), std::string(), Paths::CharacterBigIcon(hero), ItemQuality::Blue);
}
RewardLook RewardLook::Of(const CharacterRewardDesc& hero) {
    const auto& arsenal = Village().Arsenal();
    // Both conditions are needed: a reward without a resource equivalent shows the character even
    // if the arsenal would replace it. The look for money returns before HeroForSale is set, so it
    // leads to no offer.
    if (hero.UseResourceEquivalent && arsenal.IsReplacedByMoney(hero.CharacterType))
        return Of(hero.ResourceEquivalent.Type, hero.ResourceEquivalent.Count);
    RewardLook look = Of(TextProvider::GetCharacterName(hero.CharacterType), std::string(),
                         Paths::CharacterIcon(hero.CharacterType), ItemQuality::Blue);
    look.HeroForSale = hero.CharacterType;
    return look;
}
RewardLook RewardLook::Of(const ValorRewardDesc& valor, Amount amount) {
    const CharacterDesc* const hero = FindRewardHero(valor, Village().Arsenal());
    // Without a particular hero the look falls back to the general name for valor; otherwise the
    // hero's name stands beside the valor icon.
    if (!hero) return OfValor(std::move(amount));
    return Of(TextProvider::GetCharacterName(*hero), std::move(amount), PictureOf(RewardType::Valor));
}
// The description is unnamed because it only selects this overload; nothing is read from it.
RewardLook RewardLook::Of(const VillageValorRewardDesc&, Amount amount) {
    return Of(StringExt::Translate("reward_village_valor"), std::move(amount), PictureOf(RewardType::VillageValor));
}
RewardLook RewardLook::OfBlessing(int32_t hours) {
    const auto time = base::TimeSpan::FromHours(hours);
    RewardLook look = Of(RewardType::Blessing, ZR_Client::Utils::StringUtils::Duration(time));
    // The suffix selects a picture by length: 167 hours add nothing, 168 hours are 7 days and add
    // "_week", and 720 hours are 30 days and add "_month". The amount shows the duration as text
    // instead of a count.
    if (time.TotalDays() >= 7) look.Picture += time.TotalDays() >= 30 ? "_month" : "_week";
    return look;
}
RewardLook RewardLook::OfTrophies(Amount amount) {
    return Of(StringExt::Translate("lbl_trophies_reward"), std::move(amount), Paths::TropheisIcon());
}
// No quality is passed, so the look gets the zero value of ItemQuality, as for trophies; sacks
// below ask for Green.
RewardLook RewardLook::OfValor(Amount amount) {
    return Of(StringExt::Translate("lbl_valor_reward"), std::move(amount), Paths::ValorIcon());
}
RewardLook RewardLook::OfSacks(Amount amount) {
    return Of(StringExt::Translate("lbl_bags_reward"), std::move(amount), Paths::MaterialAndRuneSacksIcon(),
              ItemQuality::Green);
}
