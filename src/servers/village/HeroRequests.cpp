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

// Heroes, their equipment, and the glyphs for battles.

namespace GameServers {
namespace {

using ZR_Core::Utils::ZRStringUtils;

/// Throws if the player doesn't have this hero.
CharacterDesc& HeroOf(const VillageRequest& at, int32_t id) { return *at.Owner.Arsenal().Characters()[id]; }

// ---- Hiring

void AddBoughtHero(const VillageRequest& at, const HostVillage::NewHero& hero) {
    if (IsPremium(hero.Type))
        if (const auto trial = at.Owner.Arsenal().GetTrialPremiumCharacterTry(ToPremiumCharacterType(hero.Type)))
            at.Village.RemoveCharacter(trial->DBID);
    const CharacterInfoDesc info = at.Village.AddHero(hero);
    at.Owner.VillageStatisticsController->HireCharacter();
    at.Answer<CmdBuyCharacterAnswerDesc>([&](auto& answer) { answer.CharacterInfo = info; });
}

void Hire(const VillageRequest& at, const CmdBuyCharacterDesc& wish) {
    const StoreCharacterInfo& hero = wish.StoreCharacterInfo;
    GreatHall::NotAllowedToBuyCharacterReason reason{};
    at.Require(at.Owner.GreatHall().IsBuyCharacterAllowed(hero, reason), base::EnumText(reason));
    at.Owner.ChangeResourceCount(hero.ResourceType, -hero.Price, ResourceChangeReason::BuyCharacter);
    const bool isNamed = ZRStringUtils::IsGoodCharacterName(hero.Name, *Balance().GeneralSettings);
    AddBoughtHero(at, {hero.CharacterType, hero.Level, isNamed ? hero.Name : "", hero.OnDrakkar});
}

/// Hires all premium heroes that the player doesn't have yet.
void HireAll(const VillageRequest& at, const CmdBuyAllCharactersBundleDesc&) {
    const GreatHall& hall = at.Owner.GreatHall();
    GreatHall::NotAllowedToBuyCharacterReason reason{};
    at.Require(hall.IsBuyAllCharactersAllowed(reason), base::EnumText(reason));
    const auto missing = hall.GetMissingPremiumCharacters();
    at.Owner.ChangeResourceCount(Balance().GeneralSettings->PremiumCharacterCostResourceType,
                                 -hall.GetAllCharactersBundlePrice(), ResourceChangeReason::BuyCharacter);
    for (const PremiumCharacterType type : missing)
        AddBoughtHero(at, {.Type = ToCharacterType(type), .OnDrakkar = !at.Owner.Arsenal().DrakkarIsFull()});
}

void BuyHeroSlot(const VillageRequest& at, const CmdBuyCharactersCountDesc& wish) {
    at.Require(at.Owner.CanBuyCharacterSlot(wish.IsDrakkarSlot), "not enough gold, no more places, or no raids yet");
    at.Owner.BuyAdditionalCharacterSlot(wish.IsDrakkarSlot);
}

// ---- Dismissing, moving and naming

void Dismiss(const VillageRequest& at, const CmdDeleteCharacterDesc& wish) {
    const Arsenal& arsenal = at.Owner.Arsenal();
    at.Require(arsenal.CanRemoveCharacter(wish.CharacterDBID), "one of the last");
    at.Village.RemoveCharacter(wish.CharacterDBID);
    at.Owner.VillageStatisticsController->FireCharacter();
    at.Answer<CmdDeleteCharacterAnswerDesc>([&](auto& answer) {
        answer.Deleted = true;
        answer.DeletedCharacterID = wish.CharacterDBID;
        for (const auto& [id, hero] : arsenal.Characters()) answer.CurrentCharacters.Add(*hero);
    });
}

void Move(const VillageRequest& at, const CmdMoveCharactersDesc& wish) {
    at.Require(at.Owner.Arsenal().CanMoveCharacters(wish.CharactersToDrakkar, wish.CharactersFromDrakkar), "no room");
    at.Village.MoveCharacters(wish.CharactersToDrakkar, wish.CharactersFromDrakkar);
}

void ChooseRaid(const VillageRequest& at, const CmdSetRaidProgressDesc& wish) {
    at.Require(RaidController::CanSetCurrentRaidProgress(wish.RaidBalanceID), "no such raid");
    at.Village.SetCurrentRaidProgress(wish.RaidBalanceID);
    // The day's new raids may have been sent while this message was on its way, and may have reset the client's choice.
    // The message is valid on either day, so the check by the client's clock doesn't cover this case.
    if (GameTime().TimeOfDay() < MaxMessageDelay) at.Village.SendRaids();
}

void RenameHero(const VillageRequest& at, const CmdRenameCharacterDesc& wish) {
    CharacterDesc& hero = HeroOf(at, wish.CharacterDBID);
    const bool isGood = ZRStringUtils::IsGoodCharacterName(wish.NewCharacterName, *Balance().GeneralSettings);
    if (isGood) {
        hero.UseCustomName = true;
        hero.Name = wish.NewCharacterName;
    }
    at.Answer<CmdRenameCharacterAnswerDesc>([&](auto& answer) {
        answer.CharacterDBID = wish.CharacterDBID;
        answer.NewCharacterName = wish.NewCharacterName;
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

/// After the free attempts, each one costs more than the last.
bool PayForThrow(const VillageRequest& at, const CharacterDesc& hero) {
    Arsenal& arsenal = at.Owner.Arsenal();
    if (arsenal.PaidThrowsCount(hero) < hero.CurThrowDicesAttemptsCount) return false;
    at.Owner.ChangeResourceCount(Balance().GeneralSettings->ReThrowDiceCostResourceType, -arsenal.ThrowDicesCost(hero),
                                 ResourceChangeReason::ReThrowDice);
    ++arsenal.TotalPaidThrowDicesAttempts;
    return true;
}

/// Returns whether the values are those of the great hall's lesson. Its first screen rolls the dice without waiting for
/// an answer. Any other throw waits for one.
bool UseLessonDice(const VillageRequest& at, const CharacterDesc& hero) {
    const TutorialController& tutorial = *at.Village.TutorialController;
    return !hero.IsDicesThrown() && tutorial.CurrentPackageID() == TutorialController::GreatHallPackageID &&
           tutorial.CurrentScreenID() == tutorial.CurrentTutorialPackageDesc().StartScreenID &&
           at.Village.ClaimLessonGift();
}

/// The first throw is free, and rolls all dice.
void ThrowDice(const VillageRequest& at, const CmdThrowDiceDesc& wish) {
    CharacterDesc& hero = HeroOf(at, wish.CharacterDBID);
    at.Require(at.Owner.Arsenal().CanThrowDices(hero), "no throw left, or not enough gold");
    at.Require(!base::EnumName(wish.Mode).empty(), "no such die");
    const bool isFirst = !hero.IsDicesThrown(), isLesson = UseLessonDice(at, hero);
    if (isFirst) at.Village.ResetPreviousDiceValues(hero.DBID);
    const bool isPaid = !isFirst && PayForThrow(at, hero);
    --hero.CurThrowDicesAttemptsCount;
    int32_t thrown = 0;
    for (const Die& die : Dice) {
        if (!isFirst && wish.Mode != die.Mode && wish.Mode != ThrowMode::All) continue;
        if (!isFirst) hero.*die.Previous = hero.*die.Current;
        if (isLesson)
            (at.Owner.Arsenal().*die.Set)(hero.DBID, at.Realm.LessonDice.*die.Lesson);
        else
            (at.Owner.Arsenal().*die.Throw)(hero.DBID);
        if (hero.*die.Current == 6) at.Owner.VillageStatisticsController->DroppedSix();
        ++thrown;
    }
    at.Owner.VillageStatisticsController->ThrowDice(thrown);
    if (isLesson) return;
    at.Answer<CmdThrowDiceAnswerDesc>([&](auto& answer) {
        answer.CharacterDBID = hero.DBID;
        for (const Die& die : Dice) {
            answer.*die.AnswerValue = hero.*die.Current;
            answer.*die.AnswerPrevious = hero.*die.Previous;
        }
        answer.PaidRethrow = isPaid;
        answer.Mode = wish.Mode;
    });
}

void Raise(const VillageRequest& at, const CmdIncreaseLevelDesc& wish) {
    const CharacterDesc& hero = HeroOf(at, wish.CharacterDBID);
    at.Require(Arsenal::CanIncreaseLevel(hero), "no dice thrown");
    const CharacterDesc before = hero;
    at.Owner.Arsenal().IncreaseLevel(hero.DBID);
    at.Answer<CmdIncreaseLevelAnswerDesc>([&](auto& answer) {
        answer.CharacterDBID = hero.DBID;
        answer.LevelIncrease = 1;
        answer.HealthIncrease = hero.HealthIncrement - before.HealthIncrement;
        answer.DamageIncrease = hero.DamageIncrement - before.DamageIncrement;
        answer.Ability1Increase = hero.Ability1Level - before.Ability1Level;
        answer.Ability2Increase = hero.Ability2Level - before.Ability2Level;
    });
}

void ResetProgress(const VillageRequest& at, const CmdWipeCharacterDesc& wish) {
    at.Owner.Arsenal().ResetProgress(HeroOf(at, wish.CharacterDBID).DBID);
}

// ---- Equipment

void Equip(const VillageRequest& at, const CmdEquipItemDesc& wish) {
    InventoryEquip& items = *at.Owner.InventoryEquip;
    CharacterDesc& hero = HeroOf(at, wish.CharacterDBID);
    const base::Ref<EquipmentItemDesc> item = items.GetItem(wish.ItemDBID);
    at.Require(items.CanEquipItem(hero, *item, wish.Slot), "not for this hero");
    items.EquipItem(hero, *item, wish.Slot, true);
}

void Swap(const VillageRequest& at, const CmdSwapItemsDesc& wish) {
    InventoryEquip& items = *at.Owner.InventoryEquip;
    CharacterDesc &first = HeroOf(at, wish.CharacterDBID), &second = HeroOf(at, wish.SecondCharacterDBID);
    at.Require(items.CanSwapItems(first, second, wish.FirstSlot, wish.SecondSlot), "not for these heroes");
    items.SwapItems(first, second, wish.FirstSlot, wish.SecondSlot, true);
}

void ScrapItem(const VillageRequest& at, const CmdDestroyEquipmentItemDesc& wish) {
    InventoryEquip& items = *at.Owner.InventoryEquip;
    const base::Ref<EquipmentItemDesc> item = items.GetItem(wish.ItemDBID);
    at.Require(items.CanDestroyItem(item->DBID), "belongs to its hero");
    const Scrap scrap = Scrap::Of(*Balance().AllRecipes[item->BalanceID], item->MainMaterial);
    at.Village.DestroyItem(item->DBID);
    at.Owner.InventoryJunk->AddMaterials(scrap.Materials);
    at.Owner.ChangeResourceCount(ResourceType::Silver, scrap.Silver, ResourceChangeReason::DestroyEquipment);
    at.Owner.VillageStatisticsController->ItemDestroyed();
    at.Answer<CmdDestroyEquipmentItemAnswerDesc>([&](auto& answer) {
        answer.ReturnedMaterials = scrap.Materials;
        answer.ReturnedResourceCount = scrap.Silver;
        answer.ItemBalanceID = item->BalanceID;
        answer.IsUnique = item->IsUnique;
    });
}

// ---- Glyphs

void ScrapGlyph(const VillageRequest& at, const CmdDestroyGlyphDesc& wish) {
    InventoryJunk& junk = *at.Owner.InventoryJunk;
    at.Require(junk.HasAtLeastOneGlyph(wish.GlyphBalanceID), "no such glyph");
    const auto runes = Balance().GetReturnedRunesFromGlyph(ToGlyphActivity(wish.GlyphBalanceID));
    junk.RemoveGlyphs(wish.GlyphBalanceID, 1);
    junk.AddRunes(runes);
    at.Owner.VillageStatisticsController->GlyphDestroyed();
    at.Answer<CmdDestroyGlyphAnswerDesc>([&](auto& answer) {
        answer.ReturnedRunes = runes;
        answer.GlyphID = wish.GlyphBalanceID;
    });
}

void PutIntoLocket(const VillageRequest& at, const CmdSetGlyphDesc& wish) {
    base::Ref<VillageGlyph> glyph;
    if (wish.GlyphType != NoEffect) {
        glyph = at.Owner.InventoryJunk->Glyphs()[wish.GlyphType];
        at.Require(at.Owner.InventoryEquip->CanPutIntoLocket(*glyph), "not for battles, or in the locket already");
    }
    at.Owner.InventoryEquip->SetLocketGlyph(wish.SlotID, glyph);
}

constexpr VillageRequestHandler AllHeroRequests[] = {
    HandlerFor<Hire>,      HandlerFor<HireAll>,       HandlerFor<BuyHeroSlot>,   HandlerFor<Dismiss>,
    HandlerFor<Move>,      HandlerFor<ChooseRaid>,    HandlerFor<RenameHero>,    HandlerFor<ThrowDice>,
    HandlerFor<Raise>,     HandlerFor<ResetProgress>, HandlerFor<Equip>,         HandlerFor<Swap>,
    HandlerFor<ScrapItem>, HandlerFor<ScrapGlyph>,    HandlerFor<PutIntoLocket>,
};

}

Scrap Scrap::Of(const RecipeDesc& recipe, MaterialQuality mainMaterial) {
    const GeneralSettingsDesc& rules = *Balance().GeneralSettings;
    return {Balance().GetReturnedMaterialsFromEquipmentItem(recipe, mainMaterial, rules.ReturningMaterialsPercent),
            Balance().GetCraftingCost(recipe, false) * rules.ReturningSilverPercent / 100};
}

std::span<const VillageRequestHandler> HeroRequests() { return AllHeroRequests; }

}
