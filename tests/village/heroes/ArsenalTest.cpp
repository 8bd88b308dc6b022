/*
 * Checks the player's heroes, from their dice and level-ups to their places on the ship, and the
 * hall that sells new ones. Thrown dice are collected on the hero, become a stored level-up when
 * the level rises and add to the hero's values; cards may later improve them. The second half
 * derives its fixture from the first, sets fixed prices and slots, and asks the hall why it would
 * refuse an offer. Many tests change a hero or a slot count directly to reach a state without
 * playing up to it.
 */
#include "village/heroes/Arsenal.h"

#include "game/data/records/RewardContents.h"
#include "village/TestVillage.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/GreatHall.h"
#include "village/heroes/NewHero.h"
#include "village/items/InventoryEquip.h"
#include "village/session/SeasonControllers.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using ZR_Core::Managers::BalanceManager;

/// Eleven heroes with IDs from 20101 on. The first eight are on the ship, the others in the raid squad.
struct ArsenalTest : testing::Test {
    TestVillage Village;
    VillageController& Owner = *Village.VillageController;
    Arsenal& Building = Owner.Arsenal();
    // Refers to the hero in the building, so the tests see each change and can also set values
    // directly.
    CharacterDesc& Orm = *Building.Characters()[20101];

    // The order is that of the level-up's own dice: health, damage and the two abilities. The
    // expected lists below depend on it.
    static BXList<int32_t> GetDice(const CharacterLevelUpDesc& levelUp) {
        return {levelUp.HealthDiceValue, levelUp.DamageDiceValue, levelUp.Ability1DiceValue, levelUp.Ability2DiceValue};
    }
};

/// 0 means that the die hasn't been thrown.
TEST_F(ArsenalTest, ALaterThrowNeverCountsLess) {
    int32_t changes = 0;
    Building.EventHealthDiceValueChanged += [&](CharacterDesc&) { changes++; };
    // The earlier throw is the lower limit: a 3 counts as 5, while a 6 counts in full. Setting 0
    // clears the die in spite of the limit.
    Orm.PreviousHealthDiceValue = 5;
    for (const auto& [value, expected] : {std::pair{3, 5}, {0, 0}, {0, 0}, {6, 6}}) {
        Building.SetHealthDiceValue(20101, value);
        EXPECT_EQ(Orm.CurrentHealthDiceValue, expected);
    }
    // The values go from 0 to 5, to 0 and to 6. Setting 0 a second time changes nothing and raises
    // no event.
    EXPECT_EQ(changes, 3);
    EXPECT_TRUE(Arsenal::IsValidateDiceValue(Building.ResetAbility2DiceValue(20101))); // throws the die
    EXPECT_THROW(Building.SetHealthDiceValue(1, 1), base::KeyNotFoundException);
}

TEST_F(ArsenalTest, FourDiceMakeALevel) {
    // Allows one level-up, which IncreaseLevel uses up.
    Orm.CanIncreaseParamsCount = 1;
    // Level 1 is already stored, so the next one gets number 2.
    Building.AddCharacterLevelUp({.CharacterID = 20101, .Level = 1});
    // Only one die is set. IncreaseLevel throws the other three itself, so each die of the new
    // level has a valid value.
    Building.SetHealthDiceValue(20101, 6);
    // This must be a copy, since a reference would change along with the hero.
    const CharacterDesc before = Orm;
    Building.IncreaseLevel(20101);
    const CharacterLevelUpDesc* levelUp = Building.TryGetCharacterLevelUp(20101, 2);
    ASSERT_TRUE(levelUp);
    EXPECT_EQ(levelUp->HealthDiceValue, 6);
    EXPECT_THAT(GetDice(*levelUp), testing::Each(testing::Truly(Arsenal::IsValidateDiceValue)));
    // Each die adds its value to one property: the health die shows 6, so HealthIncrement grows by
    // 6.
    EXPECT_THAT(GetDice(*levelUp),
                ElementsAre(Orm.HealthIncrement - before.HealthIncrement, Orm.DamageIncrement - before.DamageIncrement,
                            Orm.Ability1Level - before.Ability1Level, Orm.Ability2Level - before.Ability2Level));
    // The dice are cleared for the next level.
    EXPECT_FALSE(Orm.IsDicesThrown());
    EXPECT_FALSE(Building.HasCharactersWithLevelUp());
    EXPECT_GT(Orm.Metascore, before.Metascore);
    EXPECT_EQ(TestVillage(Village.Save()).VillageController->Arsenal().GetCharacterLevelUpLevel(20101), 2);
}

TEST_F(ArsenalTest, ACardRethrowsTheDiceOfAnEarlierLevel) {
    BXList<int32_t> thrown;
    Building.EventCharacterLevelRethrowDice += [&](const RethrowDiceResult& result) {
        if (result.SuccessfulRethrow) thrown = GetDice(result.RethrowLevelUp);
    };
    // The dice show 4, 3, 5 and 2 for health, damage and the abilities.
    Building.AddCharacterLevelUp({20101, 1, 4, 3, 5, 2});
    const int32_t damage = Orm.DamageIncrement, health = Orm.HealthIncrement;
    Building.RethrowDice(20101, 1, 2, 6, 1, 1);
    // The new throw is 2, 6, 1 and 1. Each die keeps the higher value, so only damage changes,
    // from 3 to 6.
    EXPECT_THAT(GetDice(*Building.TryGetCharacterLevelUp(20101, 1)), ElementsAre(4, 6, 5, 2));
    // The event reports the dice as thrown, not the values that were kept.
    EXPECT_THAT(thrown, ElementsAre(2, 6, 1, 1));
    EXPECT_EQ(Orm.DamageIncrement, damage + 3);
    EXPECT_EQ(Orm.HealthIncrement, health);
    // The hero has no stored dice for level 2, so there is nothing to replace.
    EXPECT_THROW(Building.RethrowDice(20101, 2, 6, 6, 6, 6), base::InvalidOperationException);

    Building.ResetProgress(20101);
    // Abilities start from level 1, unlike the increments, which start from 0.
    EXPECT_EQ(Orm.Ability1Level, 1);
    EXPECT_EQ(Orm.DamageIncrement, 0);
    EXPECT_EQ(Building.GetCharacterLevelUpLevel(20101), 0);
}

TEST_F(ArsenalTest, LuckDependsOnTheDice) {
    // Without any dice, luck is 0 and nothing is divided by their count.
    EXPECT_EQ(Building.GetCharacterLuck(20101), 0);
    Building.AddCharacterLevelUp({20101, 1, 1, 1, 1, 1});
    // Four ones are the worst possible throw and also give 0.
    EXPECT_EQ(Building.GetCharacterLuck(20101), 0);
    Building.AddCharacterLevelUp({20101, 2, 6, 6, 6, 6});
    // The eight dice now sum up to 28, halfway between the lowest sum of 8 and the highest of 48.
    EXPECT_EQ(Building.GetCharacterLuck(20101), 50);
}

TEST_F(ArsenalTest, MoreAttemptsDoNotApplyToThrowsInProgress) {
    // A die that isn't 0 marks the hero as being in the middle of throwing.
    Orm.CurrentAbility1DiceValue = 3;
    Orm.CurThrowDicesAttemptsCount = 1;
    const int32_t maximum = Building.GetMaxThrowDicesAttemptsCount(Orm.Type);
    Building.IncreaseAdditionalThrowDicesAttempts(2);
    EXPECT_EQ(Orm.CurThrowDicesAttemptsCount, 1);
    // This hero has no throw in progress and gets the new maximum at once.
    EXPECT_EQ(Building.Characters()[20106]->CurThrowDicesAttemptsCount, maximum + 2);
    Building.IncreaseCurrentCharactersThrowDicesAttempts(1); // does apply to throws in progress
    EXPECT_EQ(Orm.CurThrowDicesAttemptsCount, 2);
    TestVillage nextSession(Village.Save());
    // The two additional attempts are saved and raise the maximum. The third one went only to the
    // heroes' current counts and isn't part of it.
    EXPECT_EQ(nextSession.VillageController->Arsenal().GetMaxThrowDicesAttemptsCount(Orm.Type), maximum + 2);
}

TEST_F(ArsenalTest, EitherAllHeroesMoveOrNone) {
    // The first list goes onto the ship, the second one off it.
    Building.MoveCharacters({}, {20101, 20102});
    Building.MoveCharacters({20103}, {20103}); // off the ship and back again
    // Three heroes were in the squad, and 20101 and 20102 joined them. 20103 is back on the ship.
    EXPECT_EQ(Building.RaidCharactersCount(), 5);
    // 20104 is already on the ship, and in the next call 20101 is already off it. The other heroes
    // in these calls could move, so the unchanged count shows that everything is checked before
    // the first move.
    EXPECT_THROW(Building.MoveCharacters({20101, 20104}, {20105}), base::Exception);
    EXPECT_THROW(Building.MoveCharacters({}, {20105, 20101}), base::Exception);
    EXPECT_EQ(Building.RaidCharactersCount(), 5);
    Building.MoveCharacters({20101}, {20104});
    EXPECT_TRUE(Orm.OnDrakkar);
    // Heroes who leave the ship are added at the end, in the order in which they left.
    EXPECT_THAT(Building.RaidCharacters().Keys(), ElementsAre(20109, 20110, 20111, 20102, 20104));
}

TEST_F(ArsenalTest, SubscribersAreNotifiedOfAllAddedAndRemovedHeroes) {
    BXList<int32_t> heroes;
    // The handlers are kept in variables because StopCollection needs the same ones again.
    const Handler<CharacterDesc&, const Analytics::AddCharacterInfo&> add =
        [&](CharacterDesc& hero, const Analytics::AddCharacterInfo&) { heroes.Add(hero.DBID); };
    const Handler<CharacterDesc&, float> remove = [&](CharacterDesc& hero, float) { heroes.Remove(hero.DBID); };
    // StartCollection also calls the handler for the heroes that are already there, so subscribers
    // need no loop of their own.
    Building.StartCollection(add, remove);
    CharacterInfoDesc info;
    info.Character.DBID = 5;
    info.Character.Type = CharacterViewType::Rurik;
    info.CharacterLevelUps = {{5, 1, 6, 6, 6, 6}};
    Building.AddCharacter(info, {});
    // The hero belongs to no promotion, so it is found as a bought one and not as a trial hero.
    EXPECT_TRUE(Building.GetPremiumCharacterTry(PremiumCharacterType::Rurik));
    EXPECT_FALSE(Building.GetTrialPremiumCharacterTry(PremiumCharacterType::Rurik));
    Village.RemoveCharacter(20101);
    EXPECT_THAT(heroes, ElementsAre(20102, 20103, 20104, 20105, 20106, 20107, 20108, 20109, 20110, 20111, 5));
    // Ending the subscription reports each remaining hero as removed, which empties the list.
    Building.StopCollection(add, remove);
    EXPECT_THAT(heroes, IsEmpty());
}

TEST_F(ArsenalTest, TheSmithyKnowsWhoseItemsCouldBeBetter) {
    EXPECT_EQ(Building.GetCharactersWithUpgradableEquipment().Count(), 11); // all their items are of trash quality
    // Now no item can be improved by its material, so only a new recipe can make a difference.
    for (const auto& [id, item] : Owner.InventoryEquip->EquipmentItems())
        item->MainMaterial = MaterialQuality::Brilliant;
    VillageSessionDesc desc = Village.Save();
    desc.VillageDesc.SmithyDesc.SetLevel(2);
    // The smithy has level 2, so a helmet of rank 3 is out of reach and one of rank 2 isn't.
    for (const int32_t rank : {3, 2}) {
        const RecipeDesc helmet{.ID = 900,
                                .CharacterViewTypes = CharacterViewTypeFlag::Swordsman,
                                .ItemType = EquipmentItemType::Helmet,
                                .Rank = rank};
        // Replaces all recipes, so that no other one affects the count.
        Village.Environment->ChangeBalance(&BalanceManager::CraftingRecipes, [&](auto& recipes) {
            recipes = {{900, ZR_Core::MakeRecord(helmet)}};
        });
        const auto heroes = TestVillage(desc).VillageController->Arsenal().GetCharactersWithUpgradableEquipment();
        EXPECT_EQ(heroes.Count(), rank == 2 ? 3 : 0); // the swordsmen, if the smithy's level allows the helmet
    }
}

// ---- Heroes for hire

/// At each level of the hall, each new hero must have at least one better item than before, and no worse one.
TEST_F(ArsenalTest, ALargerHallArmsNewHeroesBetter) {
    const auto getItemScores = [](CharacterType type, int32_t hall) {
        // The ID doesn't matter for the comparison, so each hero gets the same one.
        return MakeNewHero(type, hall, /*newId*/ [] { return 1; }).EquipmentsItems.ConvertAll([](const auto& item) {
            return item->GetStatModifier();
        });
    };
    for (const auto type : base::EnumValues<CharacterType>()) {
        // Starts from 2 because each level is compared with the one below.
        for (int32_t hall = 2; hall <= BalanceManager::BuildingMaxLevel; ++hall) {
            const auto items = getItemScores(type, hall), previousItems = getItemScores(type, hall - 1);
            EXPECT_EQ(items, getItemScores(type, hall))
                << "a hired hero must have the equipment that the hall has shown";
            // Together with the loop below, which allows no worse item, a difference means that at
            // least one item is better.
            EXPECT_NE(items, previousItems) << base::EnumText(type) << " in a hall of level " << hall;
            for (int32_t i = 0; i < items.Count(); ++i)
                EXPECT_GE(items[i], previousItems[i]) << base::EnumText(type) << hall;
        }
    }
}

struct GreatHallTest : ArsenalTest {
    GreatHall& Hall = Owner.GreatHall();
    using Reason = GreatHall::NotAllowedToBuyCharacterReason;

    // Sets round numbers that the tests can calculate with: 9 slots on the ship, 100 gold for a
    // premium hero and 300 silver for an ordinary one, with 10 percent off the bundle. Costs exist
    // only for levels 1 and 9, and other discounts are removed.
    GreatHallTest() {
        Village.Environment->ChangeBalance(&BalanceManager::GeneralSettings, [](auto& settings) {
            settings.BaseDrakkarSlotCount = 9;
            settings.AllCharactersComicsBundleDiscount = 10;
            for (auto& [type, costs] : settings.PremiumCharactersCost) costs.CostByLevel = {{1, 100}, {9, 100}};
        });
        Village.Environment->ChangeBalance(&BalanceManager::CharactersDiscounts,
                                           [](auto& discounts) { discounts.Clear(); });
        Village.Environment->ChangeBalance(&BalanceManager::TavernCharacterLevelCosts, [](auto& costs) {
            costs.Clear();
            for (const int32_t level : {1, 9})
                costs.Add(level, ZR_Core::MakeRecord(TavernCharacterLevelCostBalanceDesc{.Level = level, .Cost = 300}));
        });
    }
    Reason GetRefusalReason(const StoreCharacterInfo& info) const {
        Reason reason{};
        EXPECT_EQ(Hall.IsBuyCharacterAllowed(info, reason), reason == Reason::Undefined);
        return reason;
    }
    /// A trial hero belongs to a promotion. 0 stands for a hero that the player has bought.
    void AddHero(CharacterViewType type, int32_t promotion) {
        CharacterInfoDesc info;
        // This ID lies outside the range of the initial heroes, so it can't clash with theirs.
        info.Character.DBID = 5;
        info.Character.Type = type;
        info.Character.SetTrialShareID(promotion);
        Building.AddCharacter(info, {});
    }
};

TEST_F(GreatHallTest, RejectsInvalidOffers) {
    const StoreCharacterInfo swordsman{CharacterType::Swordsman, "", ResourceType::Silver, 300, 1, true};
    const StoreCharacterInfo gunnar{CharacterType::Gunnar, "", ResourceType::Premium, 100, 1, true};
    // Works on a copy and returns it, so each check differs from a valid offer in one field.
    const auto changeOffer = [](StoreCharacterInfo offer, auto member, auto value) {
        return offer.*member = value, offer;
    };
    EXPECT_EQ(GetRefusalReason(swordsman), Reason::Undefined);
    EXPECT_EQ(GetRefusalReason(gunnar), Reason::Undefined);
    EXPECT_EQ(GetRefusalReason(changeOffer(gunnar, &StoreCharacterInfo::ResourceType, ResourceType::Silver)),
              Reason::InvalidResourceType);
    // There is no cost for level 2, so nothing can be sold at it.
    EXPECT_EQ(GetRefusalReason(changeOffer(swordsman, &StoreCharacterInfo::Level, 2)), Reason::InvalidLevel);
    EXPECT_EQ(GetRefusalReason(changeOffer(swordsman, &StoreCharacterInfo::Price, 299)), Reason::InvalidPrice);
    // Level 9 has a cost, and the price matches it, so only the ship's level stands in the way.
    EXPECT_EQ(GetRefusalReason(changeOffer(swordsman, &StoreCharacterInfo::Level, 9)), Reason::NotEnoughtDrakkarLevel);
    // Leaves the player one silver short.
    Owner.ChangeResourceCount(ResourceType::Silver, 299 - Owner.Silver(), {});
    EXPECT_EQ(GetRefusalReason(swordsman), Reason::NotEnoughMoney);
    Village.SeasonController->SetSeasonNumber(0); // no season's hero has been released
    const auto* season = BalanceManager::Instance().BattlePass->Seasons[0].SeasonCharacter();
    ASSERT_TRUE(season);
    EXPECT_EQ(GetRefusalReason(changeOffer(gunnar, &StoreCharacterInfo::CharacterType, season->CharacterType)),
              Reason::EarlyAccessCharacter);

    // Leaves seven heroes on the ship and four in the squad.
    Building.MoveCharacters({}, {20101});
    AddHero(CharacterViewType::Gunnar, 0);
    // With a further slot there is room, so the refusal is due to Gunnar alone.
    Owner.AdditionalDrakkarCharacterSlotCount = 1;
    EXPECT_EQ(GetRefusalReason(gunnar), Reason::PremiumCharacterAlreadyBought);
    // Negative numbers take slots away from the base count: 9 - 2 leaves seven, which are all in
    // use, while the squad still has room.
    Owner.AdditionalDrakkarCharacterSlotCount = -2;
    EXPECT_EQ(GetRefusalReason(gunnar), Reason::NotEnoughtCharactersSlotsOnDrakaar);
    // Now neither place has a free slot. Gunnar has been bought all along, so both reasons about
    // slots come before that one.
    Owner.AdditionalDrakkarCharacterSlotCount = -9;
    Owner.AdditionalRaidCharacterSlotCount = -8;
    EXPECT_EQ(GetRefusalReason(gunnar), Reason::NotEnoughCharacterSlots);
}

TEST_F(GreatHallTest, OnlyBoughtHeroesNeedSlots) {
    const int32_t freeSlots = Building.EmptySlotsCount();
    // As a trial hero of promotion 3, Gunnar takes no slot and can still be bought.
    AddHero(CharacterViewType::Gunnar, 3);
    EXPECT_EQ(Building.EmptySlotsCount(), freeSlots);
    EXPECT_EQ(GetRefusalReason({CharacterType::Gunnar, "", ResourceType::Premium, 100, 1, true}), Reason::Undefined);

    Reason reason{};
    // Gives the bundle enough room, so that only the missing gold is left as a reason.
    Owner.AdditionalDrakkarCharacterSlotCount = 20;
    Owner.ChangeResourceCount(ResourceType::Premium, -Owner.Gold(), {});
    EXPECT_FALSE(Hall.IsBuyAllCharactersAllowed(reason));
    EXPECT_EQ(reason, Reason::NotEnoughMoney);
    Owner.AdditionalDrakkarCharacterSlotCount = -9;
    EXPECT_FALSE(Hall.IsBuyAllCharactersAllowed(reason));
    EXPECT_EQ(reason, Reason::NotEnoughCharacterSlots)
        << "reported before the missing gold, so that nobody buys gold in vain";
}

TEST_F(GreatHallTest, SellsAllMissingHeroesTogetherForLess) {
    const int32_t heroCount = Hall.BuyablePremiumCharacterTypes().Count();
    ASSERT_GT(heroCount, 3);
    // Each hero costs 100 gold less 10 percent.
    EXPECT_EQ(Hall.GetAllCharactersBundlePrice(), 90 * heroCount);
    AddHero(CharacterViewType::Gunnar, 3);
    EXPECT_EQ(Hall.GetMissingPremiumCharacters().Count(), heroCount) << "a trial hero can be bought";
    EXPECT_FALSE(Hall.IsPremiumCharacterBought(PremiumCharacterType::Gunnar));
    EXPECT_FALSE(Hall.IsAllPremiumCharactersBought());
    // Two heroes cost 2 * 90 gold, while the last one costs the full 100.
    for (const auto& [missing, price] : {std::pair(2, 180), {1, 100}}) { // a single hero has no discount
        BXList<CharacterDesc> heroes;
        // The player owns the heroes from this index on, so exactly the first ones in the list are
        // missing.
        for (int32_t i = missing; i < heroCount; ++i) {
            CharacterDesc& hero = heroes.Add({});
            hero.DBID = i;
            hero.Type = ToCharacterViewType(Hall.BuyablePremiumCharacterTypes()[i]);
        }
        // Replaces the heroes of the arsenal, so each round starts from a known set.
        Owner.Arsenal().SyncCharacters(heroes);
        EXPECT_EQ(Hall.GetAllCharactersBundlePrice(), price);
    }
}

/// A good hero mustn't cost as little as a beginner.
TEST(GreatHallPrices, OrdinaryHeroesCostSilverAndBetterOnesMore) {
    const TestVillage village;
    int32_t previousPrice = 0;
    // The comparison relies on the costs being sorted by level.
    for (const auto& [level, cost] : BalanceManager::Instance().TavernCharacterLevelCosts) {
        EXPECT_EQ(cost->ResourceCostType, ResourceType::Silver) << level;
        // Discounts and personal offers are included, since they must not make a better hero
        // cheaper than a lesser one.
        const int32_t price = village.VillageController->GreatHall().GetPrice(
            CharacterType::Swordsman, level, /*withDiscount*/ true, /*withPersonalOffer*/ true);
        // Compares with the price of the level before and stores the new one in the same step. The
        // first price only has to be above 0.
        EXPECT_GT(price, std::exchange(previousPrice, price)) << level;
    }
}

}
