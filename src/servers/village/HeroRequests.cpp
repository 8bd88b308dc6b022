#include "game/balance/BalanceManager.h"
#include "game/data/util/ZRStringUtils.h"
#include "protocol/metagame/CharacterCommands.h"
#include "protocol/metagame/ItemCommands.h"
#include "protocol/metagame/RaidCommands.h"
#include "protocol/metagame/SquadCommands.h"
#include "servers/village/AllVillageRequests.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/GreatHall.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/session/GameTime.h"
#include "village/session/RaidController.h"
#include "village/session/TutorialController.h"
#include "village/session/VillageStatisticsController.h"

// Heroes, their equipment and raids, and the player's glyphs.

namespace GameServers {
namespace {

using ZR_Core::Utils::ZRStringUtils;

/// Throws if the player doesn't have this hero.
CharacterDesc& HeroOf(const VillageRequest& context, int32_t id) { return *context.Owner.Arsenal().Characters()[id]; }

// ---- Hiring

void AddBoughtHero(const VillageRequest& context, const HostVillage::NewHero& hero) {
    if (IsPremium(hero.Type))
        if (const auto trial = context.Owner.Arsenal().GetTrialPremiumCharacterTry(ToPremiumCharacterType(hero.Type)))
            context.Village.RemoveCharacter(trial->DBID);
    const CharacterInfoDesc info = context.Village.AddHero(hero);
    context.Owner.VillageStatisticsController->HireCharacter();
    context.Answer<CmdBuyCharacterAnswerDesc>([&](auto& answer) { answer.CharacterInfo = info; });
}

void Hire(const VillageRequest& context, const CmdBuyCharacterDesc& request) {
    const StoreCharacterInfo& hero = request.StoreCharacterInfo;
    GreatHall::NotAllowedToBuyCharacterReason reason{};
    const bool isAllowed = context.Owner.GreatHall().IsBuyCharacterAllowed(hero, reason);
    context.Require(isAllowed, base::EnumText(reason));
    context.Owner.ChangeResourceCount(hero.ResourceType, -hero.Price, ResourceChangeReason::BuyCharacter);
    const bool isNamed = ZRStringUtils::IsGoodCharacterName(hero.Name, *Balance().GeneralSettings);
    AddBoughtHero(context, {hero.CharacterType, hero.Level, isNamed ? hero.Name : "", hero.OnDrakkar});
}

/// Hires all premium heroes that the player doesn't have yet.
void HireAll(const VillageRequest& context, const CmdBuyAllCharactersBundleDesc&) {
    const GreatHall& hall = context.Owner.GreatHall();
    GreatHall::NotAllowedToBuyCharacterReason reason{};
    const bool isAllowed = hall.IsBuyAllCharactersAllowed(reason);
    context.Require(isAllowed, base::EnumText(reason));
    const auto missing = hall.GetMissingPremiumCharacters();
    context.Owner.ChangeResourceCount(Balance().GeneralSettings->PremiumCharacterCostResourceType,
                                      -hall.GetAllCharactersBundlePrice(), ResourceChangeReason::BuyCharacter);
    for (const PremiumCharacterType type : missing)
        AddBoughtHero(context, {.Type = ToCharacterType(type), .OnDrakkar = !context.Owner.Arsenal().DrakkarIsFull()});
}

void BuyHeroSlot(const VillageRequest& context, const CmdBuyCharactersCountDesc& request) {
    context.Require(context.Owner.CanBuyCharacterSlot(request.IsDrakkarSlot),
                    "not enough gold, no more slots, or no raids yet");
    context.Owner.BuyAdditionalCharacterSlot(request.IsDrakkarSlot);
}

// ---- Dismissing, moving and naming

void Dismiss(const VillageRequest& context, const CmdDeleteCharacterDesc& request) {
    const Arsenal& arsenal = context.Owner.Arsenal();
    context.Require(arsenal.CanRemoveCharacter(request.CharacterDBID), "the player would have too few heroes");
    context.Village.RemoveCharacter(request.CharacterDBID);
    context.Owner.VillageStatisticsController->FireCharacter();
    context.Answer<CmdDeleteCharacterAnswerDesc>([&](auto& answer) {
        answer.Deleted = true;
        answer.DeletedCharacterID = request.CharacterDBID;
        for (const auto& [id, hero] : arsenal.Characters()) answer.CurrentCharacters.Add(*hero);
    });
}

void Move(const VillageRequest& context, const CmdMoveCharactersDesc& request) {
    context.Require(
        context.Owner.Arsenal().CanMoveCharacters(request.CharactersToDrakkar, request.CharactersFromDrakkar),
        "not enough slots");
    context.Village.MoveCharacters(request.CharactersToDrakkar, request.CharactersFromDrakkar);
}

void ChooseRaid(const VillageRequest& context, const CmdSetRaidProgressDesc& request) {
    context.Require(RaidController::CanSetCurrentRaidProgress(request.RaidBalanceID), "unknown raid");
    context.Village.SetCurrentRaidProgress(request.RaidBalanceID);
    // At midnight and after battles, the client may have received new raids after it sent this message, and they have
    // reset its choice. So it gets the raids again.
    context.Village.SendRaids();
}

void RenameHero(const VillageRequest& context, const CmdRenameCharacterDesc& request) {
    CharacterDesc& hero = HeroOf(context, request.CharacterDBID);
    const bool isGood = ZRStringUtils::IsGoodCharacterName(request.NewCharacterName, *Balance().GeneralSettings);
    if (isGood) {
        hero.UseCustomName = true;
        hero.Name = request.NewCharacterName;
    }
    context.Answer<CmdRenameCharacterAnswerDesc>([&](auto& answer) {
        answer.CharacterDBID = request.CharacterDBID;
        answer.NewCharacterName = request.NewCharacterName;
        answer.Error = isGood ? TextMessage::None : TextMessage::WrongCharacterName;
    });
}

// ---- Dice and levels

struct Die {
    ThrowMode Mode;
    int32_t (Arsenal::*Throw)(int32_t dbid);
    void (Arsenal::*Set)(int32_t dbid, int32_t value);
    int32_t LessonDice::*Lesson;
    int32_t CharacterDesc::*Current;
    int32_t CharacterDesc::*Previous;
    int32_t CmdThrowDiceAnswerDesc::*AnswerValue;
    int32_t CmdThrowDiceAnswerDesc::*AnswerPrevious;
};
constexpr Die Dice[] = {
    {ThrowMode::Health, &Arsenal::ResetHealthDiceValue, &Arsenal::SetHealthDiceValue, &LessonDice::Health,
     &CharacterDesc::CurrentHealthDiceValue, &CharacterDesc::PreviousHealthDiceValue,
     &CmdThrowDiceAnswerDesc::HealthDice, &CmdThrowDiceAnswerDesc::HealthPrev},
    {ThrowMode::Damage, &Arsenal::ResetDamageDiceValue, &Arsenal::SetDamageDiceValue, &LessonDice::Damage,
     &CharacterDesc::CurrentDamageDiceValue, &CharacterDesc::PreviousDamageDiceValue,
     &CmdThrowDiceAnswerDesc::DamageDice, &CmdThrowDiceAnswerDesc::DamagePrev},
    {ThrowMode::Ability1, &Arsenal::ResetAbility1DiceValue, &Arsenal::SetAbility1DiceValue, &LessonDice::Ability1,
     &CharacterDesc::CurrentAbility1DiceValue, &CharacterDesc::PreviousAbility1DiceValue,
     &CmdThrowDiceAnswerDesc::Ability1Dice, &CmdThrowDiceAnswerDesc::Ability1Prev},
    {ThrowMode::Ability2, &Arsenal::ResetAbility2DiceValue, &Arsenal::SetAbility2DiceValue, &LessonDice::Ability2,
     &CharacterDesc::CurrentAbility2DiceValue, &CharacterDesc::PreviousAbility2DiceValue,
     &CmdThrowDiceAnswerDesc::Ability2Dice, &CmdThrowDiceAnswerDesc::Ability2Prev},
};

/// A hero has a limited number of attempts; CurThrowDicesAttemptsCount is how many are left. The last PaidThrowsCount
/// attempts cost something, each one more than the one before. Returns false for a free attempt.
bool PayForThrow(const VillageRequest& context, const CharacterDesc& hero) {
    Arsenal& arsenal = context.Owner.Arsenal();
    if (arsenal.PaidThrowsCount(hero) < hero.CurThrowDicesAttemptsCount) return false;
    context.Owner.ChangeResourceCount(Balance().GeneralSettings->ReThrowDiceCostResourceType,
                                      -arsenal.ThrowDicesCost(hero), ResourceChangeReason::ReThrowDice);
    ++arsenal.TotalPaidThrowDicesAttempts;
    return true;
}

/// Returns true if this throw gets the fixed values of the great hall's lesson, which works only once. The client knows
/// these values, so this is the only throw after which it doesn't wait for an answer.
bool ClaimLessonDice(const VillageRequest& context, const CharacterDesc& hero) {
    const TutorialController& tutorial = *context.Village.TutorialController;
    return !hero.IsDicesThrown() && tutorial.CurrentPackageID() == TutorialController::GreatHallPackageID &&
           tutorial.CurrentScreenID() == tutorial.CurrentTutorialPackageDesc().StartScreenID &&
           context.Village.ClaimLessonGift();
}

/// The first throw is free, and rolls all dice.
void ThrowDice(const VillageRequest& context, const CmdThrowDiceDesc& request) {
    CharacterDesc& hero = HeroOf(context, request.CharacterDBID);
    context.Require(context.Owner.Arsenal().CanThrowDices(hero), "no throws left, or not enough gold");
    context.Require(!base::EnumName(request.Mode).empty(), "unknown dice mode");
    const bool isFirst = !hero.IsDicesThrown(), isLesson = ClaimLessonDice(context, hero);
    if (isFirst) context.Village.ResetPreviousDiceValues(hero.DBID);
    const bool isPaid = !isFirst && PayForThrow(context, hero);
    --hero.CurThrowDicesAttemptsCount;
    int32_t thrownCount = 0;
    for (const Die& die : Dice) {
        if (!isFirst && request.Mode != die.Mode && request.Mode != ThrowMode::All) continue;
        if (!isFirst) hero.*die.Previous = hero.*die.Current;
        if (isLesson)
            (context.Owner.Arsenal().*die.Set)(hero.DBID, context.Realm.LessonDice.*die.Lesson);
        else
            (context.Owner.Arsenal().*die.Throw)(hero.DBID);
        if (hero.*die.Current == 6) context.Owner.VillageStatisticsController->DroppedSix();
        ++thrownCount;
    }
    context.Owner.VillageStatisticsController->ThrowDice(thrownCount);
    if (isLesson) return;
    context.Answer<CmdThrowDiceAnswerDesc>([&](auto& answer) {
        answer.CharacterDBID = hero.DBID;
        for (const Die& die : Dice) {
            answer.*die.AnswerValue = hero.*die.Current;
            answer.*die.AnswerPrevious = hero.*die.Previous;
        }
        answer.PaidRethrow = isPaid;
        answer.Mode = request.Mode;
    });
}

void IncreaseLevel(const VillageRequest& context, const CmdIncreaseLevelDesc& request) {
    const CharacterDesc& hero = HeroOf(context, request.CharacterDBID);
    context.Require(Arsenal::CanIncreaseLevel(hero), "the dice haven't been thrown");
    const CharacterDesc previous = hero;
    context.Owner.Arsenal().IncreaseLevel(hero.DBID);
    context.Answer<CmdIncreaseLevelAnswerDesc>([&](auto& answer) {
        answer.CharacterDBID = hero.DBID;
        answer.LevelIncrease = 1;
        answer.HealthIncrease = hero.HealthIncrement - previous.HealthIncrement;
        answer.DamageIncrease = hero.DamageIncrement - previous.DamageIncrement;
        answer.Ability1Increase = hero.Ability1Level - previous.Ability1Level;
        answer.Ability2Increase = hero.Ability2Level - previous.Ability2Level;
    });
}

void ResetProgress(const VillageRequest& context, const CmdWipeCharacterDesc& request) {
    context.Owner.Arsenal().ResetProgress(HeroOf(context, request.CharacterDBID).DBID);
}

// ---- Equipment

void Equip(const VillageRequest& context, const CmdEquipItemDesc& request) {
    InventoryEquip& items = *context.Owner.InventoryEquip;
    CharacterDesc& hero = HeroOf(context, request.CharacterDBID);
    const base::Ref<EquipmentItemDesc> item = items.GetItem(request.ItemDBID);
    context.Require(items.CanEquipItem(hero, *item, request.Slot), "this hero can't use the item");
    items.EquipItem(hero, *item, request.Slot, /*needSave*/ true);
}

void Swap(const VillageRequest& context, const CmdSwapItemsDesc& request) {
    InventoryEquip& items = *context.Owner.InventoryEquip;
    CharacterDesc &first = HeroOf(context, request.CharacterDBID),
                  &second = HeroOf(context, request.SecondCharacterDBID);
    context.Require(items.CanSwapItems(first, second, request.FirstSlot, request.SecondSlot),
                    "these heroes can't swap the items");
    items.SwapItems(first, second, request.FirstSlot, request.SecondSlot, /*needSave*/ true);
}

void ScrapItem(const VillageRequest& context, const CmdDestroyEquipmentItemDesc& request) {
    InventoryEquip& items = *context.Owner.InventoryEquip;
    const base::Ref<EquipmentItemDesc> item = items.GetItem(request.ItemDBID);
    context.Require(items.CanDestroyItem(item->DBID), "the hero's default items can't be scrapped");
    const Scrap scrap = Scrap::Of(*Balance().AllRecipes[item->BalanceID], item->MainMaterial);
    context.Village.DestroyItem(item->DBID);
    context.Owner.InventoryJunk->AddMaterials(scrap.Materials);
    context.Owner.ChangeResourceCount(ResourceType::Silver, scrap.Silver, ResourceChangeReason::DestroyEquipment);
    context.Owner.VillageStatisticsController->ItemDestroyed();
    context.Answer<CmdDestroyEquipmentItemAnswerDesc>([&](auto& answer) {
        answer.ReturnedMaterials = scrap.Materials;
        answer.ReturnedResourceCount = scrap.Silver;
        answer.ItemBalanceID = item->BalanceID;
        answer.IsUnique = item->IsUnique;
    });
}

// ---- Glyphs

void ScrapGlyph(const VillageRequest& context, const CmdDestroyGlyphDesc& request) {
    InventoryJunk& junk = *context.Owner.InventoryJunk;
    context.Require(junk.HasAtLeastOneGlyph(request.GlyphBalanceID), "the player doesn't have this glyph");
    const auto runes = Balance().GetReturnedRunesFromGlyph(ToGlyphActivity(request.GlyphBalanceID));
    junk.RemoveGlyphs(request.GlyphBalanceID, 1);
    junk.AddRunes(runes);
    context.Owner.VillageStatisticsController->GlyphDestroyed();
    context.Answer<CmdDestroyGlyphAnswerDesc>([&](auto& answer) {
        answer.ReturnedRunes = runes;
        answer.GlyphID = request.GlyphBalanceID;
    });
}

void PutIntoLocket(const VillageRequest& context, const CmdSetGlyphDesc& request) {
    base::Ref<VillageGlyph> glyph;
    if (request.GlyphType != NoEffect) {
        glyph = context.Owner.InventoryJunk->Glyphs()[request.GlyphType];
        context.Require(context.Owner.InventoryEquip->CanPutIntoLocket(*glyph),
                        "not a battle glyph, or already in the locket");
    }
    context.Owner.InventoryEquip->SetLocketGlyph(request.SlotID, glyph);
}

constexpr VillageRequestHandler AllHeroRequests[] = {
    HandlerFor<Hire>,          HandlerFor<HireAll>,       HandlerFor<BuyHeroSlot>,   HandlerFor<Dismiss>,
    HandlerFor<Move>,          HandlerFor<ChooseRaid>,    HandlerFor<RenameHero>,    HandlerFor<ThrowDice>,
    HandlerFor<IncreaseLevel>, HandlerFor<ResetProgress>, HandlerFor<Equip>,         HandlerFor<Swap>,
    HandlerFor<ScrapItem>,     HandlerFor<ScrapGlyph>,    HandlerFor<PutIntoLocket>,
};

}

Scrap Scrap::Of(const RecipeDesc& recipe, MaterialQuality mainMaterial) {
    const GeneralSettingsDesc& rules = *Balance().GeneralSettings;
    return {Balance().GetReturnedMaterialsFromEquipmentItem(recipe, mainMaterial, rules.ReturningMaterialsPercent),
            Balance().GetCraftingCost(recipe, /*reforging*/ false) * rules.ReturningSilverPercent / 100};
}

std::span<const VillageRequestHandler> HeroRequests() { return AllHeroRequests; }

}
