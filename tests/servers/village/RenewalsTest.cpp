/*
 * Checks what the host renews as days and seasons pass: offers, tasks, cards, chests, trophies,
 * rankings and season rewards. A typical test prepares a village through Modify, moves the
 * simulated clock, and then logs in, opens the village or ticks the realm, so that the renewal
 * takes place before the result is read. Which of these steps is used matters, because players who
 * are away must end up with the same results as those who are present. Expected numbers come from
 * the balance data where possible, so that most checks survive a change of prices or limits.
 */
#include "game/balance/BalanceManager.h"
#include "game/data/records/RewardContents.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/StatisticCommands.h"
#include "protocol/metagame/TaskCommands.h"
#include "servers/village/HostClient.h"
#include "village/TestBattle.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/session/GameTime.h"

#include <gmock/gmock.h>

namespace GameServers::test {
namespace {

using namespace std::chrono_literals;
using ZR_Core::Managers::BalanceManager;

struct RenewalsTest : testing::Test, TestServers {};

/// Returns the value in gold of the silver and materials that the player gets for scrapping the item.
double GetScrapValue(const EquipmentItemDesc& item) {
    const BalanceManager& balance = BalanceManager::Instance();
    const GeneralSettingsDesc& rules = *balance.GeneralSettings;
    const auto& prices = balance.KnorrStoreBalanceDesc->EquipmentBalanceDesc;
    const auto recipe = balance.AllRecipes[item.BalanceID];
    // Converts the returned silver to gold. A cost of 2,000 silver with 50 percent returned gives
    // 1,000 silver, which is 10 gold if one gold costs 100 silver. The cast comes first, so that
    // no fraction is lost in integer divisions.
    double gold = double(balance.GetCraftingCost(*recipe, /*reforging*/ false)) * rules.ReturningSilverPercent / 100 /
                  prices.GoldCostInSilver;
    // Adds the returned materials by quality. Three pieces of a quality that costs 20 gold add 3 *
    // 20 / 10 = 6 gold.
    for (const MaterialDesc& material : BalanceManager::GetReturnedMaterialsFromEquipmentItem(
             *recipe, item.MainMaterial, rules.ReturningMaterialsPercent))
        gold += material.Count * prices.MaterialQualityCostInGold[material.Quality] / 10.0; // the price is for ten
    return gold;
}

TEST_F(RenewalsTest, AddEachTypeOfContentWithinAWeek) {
    const auto ann = AddPlayer("Ann");
    std::set<IapAdType> adverts;
    std::set<PersonalOfferType> offers;
    std::set<int32_t> tasks, goods, challenges, gifts;
    // Visits the village on days 0 to 7. The clock moves after the body, when the connection is
    // already closed, so the player is offline whenever a day ends.
    for (int32_t day = 0; day < 8; ++day, AdvanceTime(24h)) {
        // Logs in again each day, because the content is read from the village that the host sends
        // on arrival.
        const ServerConnection connection(*this, Servers->Accounts->Renew(ann.Info.ID));
        ASSERT_TRUE(connection.Village);
        const VillageSessionDesc& village = *connection.Village;
        for (const auto& advert : village.PlayerInfo.AdsDesc.IapAds) {
            adverts.insert(advert->Type);
            EXPECT_FALSE(advert->Rewards.empty()) << base::EnumName(advert->Type);
        }
        for (const auto& offer : village.VillageDesc.PersonalOffersDesc.CurrentOffers) {
            offers.insert(offer->OfferType);
            EXPECT_GT(offer->FinishTime, GameTime());
            EXPECT_TRUE(day > 0 || offer->OfferType == PersonalOfferType::IAPPackWeekend)
                << "on the first day, only the weekend's offer is available";
        }
        for (const auto& task : village.TasksDesc.TasksProgress) tasks.insert(task.DescID);
        for (const auto& challenge : village.ChallengesInitDesc.Challenges)
            challenges.insert(challenge.ChallengeDesc.ID);
        std::set<std::pair<int32_t, CardQuality>> cards;
        // emplace reports false for a pair that is already in the set. The same card may be sold
        // in two qualities, but not twice in the same one.
        for (const StoreCard& card : village.PlayerCards.StoreCards)
            EXPECT_TRUE(cards.emplace(card.SettingsID, card.Quality).second);
        EXPECT_FALSE(cards.empty());
        const auto section = EquipmentForSale(village.VillageDesc.KnorrStoreDesc.KnorrEquipment);
        EXPECT_FALSE(section.Assortment.empty());
        for (const auto& offer : section.Assortment) {
            goods.insert(offer.ID);
            // Free offers are counted separately and skip the price check, which a price of 0
            // could never pass.
            if (offer.DiscountPrice == 0) {
                gifts.insert(offer.ID);
                continue;
            }
            // The scrap value is in gold, so it is converted for offers that cost silver. An item
            // worth 5 gold must cost more than 500 silver if one gold costs 100.
            const bool isInSilver = offer.ResourceType == ResourceType::Silver;
            const int32_t silver =
                BalanceManager::Instance().KnorrStoreBalanceDesc->EquipmentBalanceDesc.GoldCostInSilver;
            EXPECT_GT(offer.DiscountPrice, GetScrapValue(offer.Element) * (isInSilver ? silver : 1))
                << "players must not earn by scrapping what they buy";
        }
    }
    // Comparing with the number of enum values means that a newly added type of advert must also
    // appear within these eight days.
    EXPECT_EQ(adverts.size(), base::EnumValues<IapAdType>().size());
    EXPECT_GE(offers.size(), 3u);
    EXPECT_GE(tasks.size(), 15u);
    EXPECT_GE(goods.size(), 14u);
    EXPECT_EQ(gifts.size(), 2u) << "one for a newcomer, and one a week";
    EXPECT_GE(challenges.size(), 2u);
}

/// After the machine was asleep, clients first ask the host for the time. They can't handle the tasks of another day
/// before they know it, so the host waits three seconds before it sends new tasks.
TEST_F(RenewalsTest, WaitUntilTheClientKnowsTheTime) {
    ServerConnection connection(*this, AddPlayer("Ann"));
    connection.IgnoreOtherMessages();
    int32_t newTaskCount = 0;
    connection.HandleMessages<ZR_MultiplayerCore::CmdCreateTaskDesc>([&](auto&) { ++newTaskCount; });
    // Returns the running total since the connection was opened, not the number of tasks added by
    // this call. The callers therefore compare it with an earlier total.
    const auto countNewTasksAfter = [&](int32_t seconds) {
        AdvanceTime(std::chrono::seconds(seconds));
        connection.Sync();
        return newTaskCount;
    };
    // Lets the messages that follow the login arrive first, so that they don't distort the count
    // below.
    countNewTasksAfter(2);
    // Moves the date by 40 days without the steps that AdvanceTime performs, as if the machine had
    // been asleep.
    m_clockVillage.Environment->Clock.ShiftDate(std::chrono::days(40));
    const int32_t previousCount = newTaskCount;
    EXPECT_EQ(countNewTasksAfter(2), previousCount);
    // Five seconds have now passed since the jump, which is more than the three that the host
    // waits. After two seconds, nothing may have arrived.
    EXPECT_GT(countNewTasksAfter(3), previousCount);
}

TEST_F(RenewalsTest, AnOfferDisappearsWithItsBalanceEntry) {
    const auto ann = AddPlayer("Ann");
    // Logs in anew for each count, so that the host prepares the shop again. The -1 distinguishes
    // a failed login from an empty shop.
    const auto countOffers = [&] {
        const ServerConnection connection(*this, Servers->Accounts->Renew(ann.Info.ID));
        return connection.Village
                   ? EquipmentForSale(connection.Village->VillageDesc.KnorrStoreDesc.KnorrEquipment).Assortment.Count()
                   : -1;
    };
    const int32_t previousCount = countOffers();
    // Changes the balance while the servers are running, and removes the last slot. No time passes
    // before the second count, so the missing offer can't be due to a new day.
    m_clockVillage.Environment->ChangeBalance(&BalanceManager::KnorrStoreBalanceDesc, [](auto& store) {
        store.EquipmentBalanceDesc.EquipmentSlotDescs.RemoveAt(store.EquipmentBalanceDesc.EquipmentSlotDescs.Count() -
                                                               1);
    });
    EXPECT_EQ(countOffers(), previousCount - 1);
}

TEST_F(RenewalsTest, AddAUniqueItemAfterSomeTime) {
    // The assertions run inside the lambda. ASSERT_TRUE leaves only the lambda when it fails, and
    // requires that it returns nothing.
    Servers->Realm->Villages->Modify(AddPlayer("Ann").Info.ID, [](HostVillage& village) {
        // Works on a copy, so the goods in Ann's own village aren't replaced.
        KnorrEquipmentDesc goods = village.Equipment->m_desc;
        for (int i = 0; i < 20; ++i) {
            // Sets the counter to its maximum before each renewal, so that a unique item is due.
            // NewEquipment resets it to 0, which is checked below, so it has to be set again in
            // each round.
            goods.AssortmentsWithoutUnique =
                BalanceManager::Instance().KnorrStoreBalanceDesc->EquipmentBalanceDesc.MaxAssortmentsWithoutUnique;
            goods = NewEquipment(village, goods);
            // The pointer refers to an element of goods and is valid only until goods is assigned
            // again in the next round.
            const auto* unique = goods.Assortment.Find([](const auto& slot) { return slot.IsUnique; });
            ASSERT_TRUE(unique);
            EXPECT_NE(unique->GlyphEffectType, NoEffect);
            EXPECT_EQ(goods.AssortmentsWithoutUnique, 0);
        }
    });
}

/// After a battle, a player is in another league, but hasn't seen the results yet when the day ends.
TEST_F(RenewalsTest, SendTheSameChestsToClientsThatDoNotKnowTheirLeagueYet) {
    const auto ann = AddPlayer("Ann");
    const auto changeVillage = [&](auto action) { Servers->Realm->Villages->Modify(ann.Info.ID, action); };
    changeVillage([](HostVillage& village) {
        // The league of newcomers doesn't depend on their trophies.
        village.VillageController->AddPlayerStatistics(StatisticsActionType::TotalBattles, 1000);
    });
    ServerConnection connection(*this, ann);
    // The copy plays the part of the client's own village. It starts from what the host sent and
    // calculates its chests itself, so a difference in the rules would show up as different
    // chests.
    TestVillage copy(*connection.Village, base::Make<CardsControllerBase>());
    const BareClient client(*this, connection, copy);
    // The trophies change only on the host. The copy has to arrive at the same chests although it
    // still has its old state.
    changeVillage([](HostVillage& village) { village.LeagueController().SetTrophies(1000); });
    connection.Sync();
    // Two midnights are tested. On the first, the host ticks before the client; on the second, the
    // client is ahead and chooses its chests before it hears from the host.
    for (const bool isClientFaster : {false, true}) {
        // Moves to one second after midnight. At 18:00, for example, this is 24h - 18h + 1s, or
        // six hours and one second.
        AdvanceTime(24h - GameTime().TimeOfDay() + 1s);
        if (isClientFaster) copy.Tick();
        Servers->Realm->Tick();
        connection.Sync();
        // Both orders end with a tick of the copy after the host's messages have arrived. When the
        // client was faster, this is its second tick of the day, and it must not spoil the chests.
        copy.Tick();
        EXPECT_EQ(base::ToJson(copy.VillageController->Videzevud().AllChests()),
                  base::ToJson(GetVillage(ann).VillageDesc.VidezevudDesc.AllChests));
    }
}

TEST_F(RenewalsTest, StartEachSeasonWithinAYear) {
    const auto ann = AddPlayer("Ann");
    std::set<int32_t> seasons;
    // Thirteen visits at intervals of 30.5 days span 12 * 30.5 = 366 days, so the last one falls a
    // full year after the first.
    for (int32_t month = 0; month < 13; ++month, AdvanceTime(24h * 30 + 12h)) {
        const auto village = GetVillage(ann).VillageDesc;
        seasons.insert(village.BattlePassDesc.SeasonID);
        // The place must be 0 on the first visit, when Ann has no finished season, and positive
        // after that.
        EXPECT_EQ(village.SeasonDesc.PreviousPlaceInLegendaryLeagueAtSeasonEnd > 0, month > 0) << month;
    }
    EXPECT_GT(Servers->Accounts->Find(ann.Info.ID)->LastTrophies, 0); // for last season's ranking
    EXPECT_EQ(seasons, std::set({1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12}));
}

TEST_F(RenewalsTest, KeepRewardsEarnedInTheLastSeason) {
    const auto ann = AddPlayer("Ann");
    Servers->Realm->Villages->Modify(ann.Info.ID, [](HostVillage& village) {
        BattlePassDesc& pass = village.Season->BattlePass->Desc;
        pass.IsPremium = true;
        pass.LastOpenLevel = 10; // all ten levels are paid for, and unlock one by one while Ann is away
        pass.FreeLevelsRewardTaken[0] = true;
        // Season IDs start at 1 and the list at 0, hence the subtraction. Ann receives the
        // season's hero in advance, so that the same hero among the rewards has to be exchanged
        // for something else.
        const auto* const hero = BalanceManager::Instance().BattlePass->Seasons[pass.SeasonID - 1].SeasonCharacter();
        village.VillageController->EventAddCharacter.SafeInvoke(hero->CharacterType, /*level*/ 1, /*hasBestLuck*/ false,
                                                                {}, {});
    });
    AdvanceTime(31 * 24h);
    // The second login must show the same 19 rewards: they are neither lost nor added again while
    // Ann hasn't accepted them.
    for (int32_t login = 0; login < 2; ++login) {
        const ServerConnection connection(*this, Servers->Accounts->Renew(ann.Info.ID));
        // Other bonuses may be waiting as well, so those of the pass are recognized by the start
        // of their comment. Two rows of ten levels minus the one claimed reward make 19.
        const auto isOfPass = [](const auto& bonus) { return bonus.Comment.starts_with("Season"); };
        EXPECT_EQ(connection.Village->Bonuses.FindAll(isOfPass).Count(), 19)
            << "both rows have ten levels, and one reward was already claimed";
        for (const auto& bonus : connection.Village->Bonuses) {
            // Ann can no longer pick from a choice when the season is over, so each reward must
            // have been turned into a definite one.
            EXPECT_NE(bonus.Type(), RewardType::Choice);
            EXPECT_NE(bonus.Type(), RewardType::Character) << "she already has that hero, and gets gold instead";
        }
    }
}

TEST_F(RenewalsTest, KeepRewardsOfLostTrophies) {
    const auto ann = AddPlayer("Ann");
    Servers->Realm->Villages->Modify(ann.Info.ID, [](HostVillage& village) {
        const auto league = BalanceManager::Instance().GetLeagueSettingsByNumber(5);
        const auto canTake = [&] { return village.Season->League->CanTakeReward(5, 0) == LeagueError::NoError; };
        const int32_t requiredTrophies = league->RewardsPerValue[0].Count;
        // Checks both sides of the threshold. If the reward requires 500 trophies, 499 aren't
        // enough; after reaching 500 and falling to 460, the reward can still be taken, because it
        // depends on the most trophies reached.
        village.Season->League->SetTrophies(requiredTrophies - 1);
        EXPECT_FALSE(canTake());
        village.Season->League->SetTrophies(requiredTrophies);
        village.Season->League->SetTrophies(requiredTrophies - 40);
        EXPECT_TRUE(canTake());
    });
}

TEST_F(RenewalsTest, AddNoEmoteOrRingTwice) {
    const auto ann = AddPlayer("Ann");
    const auto countEmotesAndRings = [&] {
        return Servers->Realm->Villages->Modify(ann.Info.ID, [](HostVillage& village) {
            const HostSeason& season = *village.Season;
            // Counts the rewards as the client would see them, after the host has replaced those
            // that the player can't use. A level without a premium reward is treated as an empty
            // one.
            const auto levels = season.BattlePass->ForClient(season.Desc.Number, season.End()).Levels;
            return std::ranges::count_if(levels, [](const auto& level) {
                const RewardType type = level.PremiumReward.value_or(RewardDesc()).Type();
                return type == RewardType::Smiley || type == RewardType::Ring;
            });
        });
    };
    EXPECT_EQ(countEmotesAndRings(), 2);
    Servers->Realm->Villages->Modify(ann.Info.ID, [](HostVillage& village) {
        BattlePassDesc& pass = village.Season->BattlePass->Desc;
        pass.IsPremium = true;
        // Opens as many levels as the free row has entries, so that none of the rewards stays
        // locked when the season ends.
        pass.LastOpenLevel = pass.FreeLevelsRewardTaken.Count();
    });
    AdvanceTime(31 * 24h);
    {
        // The inner block closes the connection before the clock moves on by most of a year.
        ServerConnection connection(*this, Servers->Accounts->Renew(ann.Info.ID));
        connection.IgnoreOtherMessages();
        connection.Send<ZR_MultiplayerCore::CmdAcceptBonusesDesc>([&](auto& request) {
            // Accepts all bonuses at once. This is how Ann comes to own the emote and the ring
            // that must not be offered to her again.
            for (const auto& bonus : connection.Village->Bonuses) request.Bonuses.Add(bonus.ID);
        });
        // The host has to handle the request before the next line can tell whether it closed the
        // connection over it.
        connection.Sync();
        EXPECT_TRUE(connection.IsOpen()) << *connection.DisconnectReason;
    }
    // Together with the 31 days above, this makes 365 days, which leads back to the same season
    // one year later.
    AdvanceTime(334 * 24h);
    EXPECT_EQ(countEmotesAndRings(), 0) << "a year later, the season has the same ones, which she already owns";
}

/// Players begin a season with at most the trophies that the best league requires. This also applies to those who are
/// away, but the ranking of the last season doesn't change.
TEST_F(RenewalsTest, LimitTrophiesToTheStartOfTheBestLeague) {
    const int32_t limit = BalanceManager::Instance().LegendaryLeague->Value.MinCount;
    const auto ann = AddPlayer("Ann"), bob = AddPlayer("Bob"), eve = AddPlayer("Eve"), fay = AddPlayer("Fay");
    const auto leagueOf = [&](const Accounts::Login& player) { return GetVillage(player).VillageDesc.LeagueDesc; };
    // Three players are above the limit by different amounts, so the old ranking has a clear
    // order, and Eve is below it to show that her trophies stay as they are. The first pair is
    // written out to give the list its type.
    for (const auto& [player, trophies] :
         {std::pair(ann, limit + 1100), {bob, limit + 1050}, {eve, limit - 100}, {fay, limit + 900}})
        Servers->Realm->Villages->Modify(
            player.Info.ID, [=](HostVillage& village) { village.LeagueController().SetTrophies(trophies); });
    AdvanceTime(24h * 31);
    EXPECT_EQ(leagueOf(ann).Trophies, limit);
    EXPECT_EQ(leagueOf(ann).MaxTrophies, limit);
    EXPECT_EQ(leagueOf(eve).Trophies, limit - 100);
    // Bob's village hasn't been opened since the season changed, so his card must show the limit
    // without his help. The line has to stay before the call of GetVillage for Bob below.
    EXPECT_EQ(Servers->Players->Find(bob.Info.ID)->Trophies, limit);
    EXPECT_EQ(Servers->Players->Find(bob.Info.ID)->LastTrophies, limit + 1050);
    for (const PlayerCard& bot : Servers->Players->Bots()) EXPECT_LE(bot.Trophies, limit);
    // Ann and Bob now have equally many trophies. Places 1 and 2 can only come from the numbers
    // before the cut, limit + 1100 and limit + 1050.
    EXPECT_EQ(GetVillage(ann).VillageDesc.SeasonDesc.PreviousPlaceInLegendaryLeagueAtSeasonEnd, 1);
    EXPECT_EQ(GetVillage(bob).VillageDesc.SeasonDesc.PreviousPlaceInLegendaryLeagueAtSeasonEnd, 2);

    ServerConnection connection(*this, Servers->Accounts->Renew(ann.Info.ID));
    connection.IgnoreOtherMessages();
    const auto statistics = connection.SendRequest<ZR_MultiplayerCore::CmdGetPlayerStatisticInfoDesc>(
        [&](auto& request) { request.AccountID = fay.Info.ID; });
    ASSERT_TRUE(statistics);
    EXPECT_EQ(statistics->StatisticInfo.LeagueDesc.Trophies, limit)
        << "other players must see the same number as in the ranking";
    const auto getFaysLastTrophies = [&] { return Servers->Players->Find(fay.Info.ID)->LastTrophies; };
    EXPECT_EQ(getFaysLastTrophies(), limit + 900);
    // A second season ends without a login by Fay. She began it with the limit and won nothing, so
    // her last result falls from limit + 900 to the limit.
    AdvanceTime(24h * 31);
    GetVillage(ann);
    EXPECT_EQ(getFaysLastTrophies(), limit) << "she was away for all of the last season";
}

/// Players lose trophies when they begin the next season, but the clan is paid for the trophies that they had before.
/// The previous version of the servers stored accounts without a season.
TEST_F(RenewalsTest, PayAClanTheSameWhetherItsMembersPlayOrNot) {
    Realm& realm = *Servers->Realm;
    const auto ann = AddPlayer("Ann");
    realm.Villages->Modify(ann.Info.ID, [](HostVillage& village) {
        village.VillageController->ChangeResourceCount(ResourceType::Premium, 10'000, ResourceChangeReason::Clan);
    });
    const auto open = ClanRecords::ClanInvitePolicyDto::Open;
    const int32_t clan =
        Servers->Clans->Create(ann.Info.ID, {.Name = "Riders", .InvitePolicy = open, .CountryCode = "gb"}).Info.Id;
    const Accounts::Login members[] = {ann, AddPlayer("Bob"), AddPlayer("Eve")};
    // Ann is the first element and already belongs to the clan as its founder, so comparing the
    // addresses skips her.
    for (const auto& member : members)
        if (&member != members) Servers->Clans->Join(member.Info.ID, {.ClanId = clan});
    realm.Tick();
    // Goes through all four combinations of an opened village and an account without a season. The
    // payment must be the same in each of them.
    for (const auto& [isVillageOpen, isOldFile] :
         {std::pair(false, false), {true, false}, {false, true}, {true, true}}) {
        SCOPED_TRACE(base::Format("village open: {0}, old file: {1}", isVillageOpen, isOldFile));
        base::DateTime end;
        for (const auto& member : members)
            realm.Villages->Modify(member.Info.ID, [&](HostVillage& village) {
                // Set again in each round, because the season's end reduces the trophies.
                village.LeagueController().SetTrophies(7000); // 21,000 together: enough for the highest payment
                end = village.Season->End();
            });
        // This comes after the trophies were set, since changing the village may store the account
        // with its season again.
        if (isOldFile)
            for (const auto& member : members)
                Servers->Accounts->Change(member.Info.ID, [](Account& account) { account.Season = 0; });
        EXPECT_EQ(Servers->Players->Find(ann.Info.ID)->Trophies, 7000);
        const int32_t previousGold = Servers->Clans->Get(clan).Bank.Balance;
        // Moves to one hour after the end of the season, which was read from the village above and
        // is the same for all members.
        AdvanceTime(end - GameTime() + 1h);
        // Opening the village makes Ann begin the new season, with fewer trophies, before the
        // realm pays the clan. The payment must still be based on her 7,000.
        if (isVillageOpen) GetVillage(ann);
        realm.Tick();
        // Compares with the balance from before the season's end, since the payments of earlier
        // rounds are still in the bank.
        EXPECT_EQ(Servers->Clans->Get(clan).Bank.Balance - previousGold, 500);
        EXPECT_EQ(Servers->Players->Find(ann.Info.ID)->LastTrophies, 7000);
    }
}

TEST_F(RenewalsTest, KeepTheRanksOfTheLastSeason) {
    const auto ann = AddPlayer("Ann"), bob = AddPlayer("Bob");
    const auto win = [&](const Accounts::Login& player, int32_t trophies) {
        Servers->Realm->Villages->Modify(
            player.Info.ID, [=](HostVillage& village) { village.LeagueController().AddTrophies(trophies); });
    };
    const auto placeOf = [&](const Accounts::Login& player) {
        // A player who isn't in the list gets place 0, so a positive place also proves that the
        // player is included.
        const auto leaders = Servers->Realm->Rankings->PreviousLeaders(player.Info.ID, /*isGlobal*/ true);
        const auto* const row = leaders.Find([&](const auto& leader) { return leader.PlayerId == player.Info.ID; });
        return row ? row->Place : 0;
    };
    win(ann, 3900);
    win(bob, 3700);
    const auto leaders = Servers->Realm->Rankings->BestPlayers(ann.Info.ID, /*isGlobal*/ true, /*isTrophies*/ true);
    const auto* const annsRow =
        leaders.Find([&](const auto& leader) { return leader.BaseInfo.AccountId == ann.Info.ID; });
    ASSERT_TRUE(annsRow);
    EXPECT_EQ(annsRow->LastPosition, annsRow->CurrentPosition) << "a new player hasn't lost any places";
    AdvanceTime(24h * 31);
    // These trophies belong to the new season and put Bob ahead of Ann there. The old ranking,
    // with 3,900 against 3,700, must not move.
    win(bob, 1000);
    EXPECT_GT(placeOf(ann), 0) << "players who have been away are included";
    // A greater number is a worse place, so Ann is still ahead of Bob.
    EXPECT_GT(placeOf(bob), placeOf(ann));
    EXPECT_EQ(GetVillage(ann).VillageDesc.SeasonDesc.PreviousPlaceInLegendaryLeagueAtSeasonEnd, placeOf(ann));
}

TEST_F(RenewalsTest, RankingsShowTheBestAndTheNeighboursOfActivePlayers) {
    const auto ann = AddPlayer("Ann");
    const auto ranking = [&] {
        return Servers->Realm->Rankings->BestPlayers(ann.Info.ID, /*isGlobal*/ true, /*isTrophies*/ true);
    };
    const auto isAnn = [&](const auto& row) { return row.BaseInfo.AccountId == ann.Info.ID; };
    const TestBattle battle(/*isWon*/ false);
    // Even a lost battle makes Ann an active player, which she must be to appear in the ranking.
    Servers->Realm->Villages->ApplyAction({ann.Info.ID, battle.End});
    const auto rows = ranking();
    EXPECT_EQ(rows[0].BaseInfo.Name, "Asvor") << "the best bot";
    ASSERT_TRUE(rows.Find(isAnn));
    const int32_t place = rows.Find(isAnn)->CurrentPosition;
    // In a list without gaps, nobody's place could exceed the number of rows. With 60 rows and
    // place 900, for example, the places between the best players and her neighbours are left out.
    EXPECT_GT(place, rows.Count()) << "there is a gap before her neighbours";
    EXPECT_TRUE(rows.Exists([&](const auto& row) { return row.CurrentPosition == place - 1; }));
    AdvanceTime(24h * 40);
    // After 40 days without a battle, Ann no longer counts as active and disappears from the
    // ranking.
    EXPECT_FALSE(ranking().Exists(isAnn));
}

/// A league rewards a limited number of victories a day.
TEST_F(RenewalsTest, VictoriesWithoutARewardDoNotCountTowardsTheLimit) {
    const auto ann = AddPlayer("Ann");
    // All three battles are won on the same day, but the second has no league reward. The count at
    // the end must be 2, so that such a victory doesn't use up one of the day's rewards.
    for (const bool isRewarded : {true, false, true}) { // the second battle is in the weekly mode
        TestBattle battle(/*isWon*/ true);
        // The limit applies per day, so the battle needs the current time to be counted for today.
        battle.Reward().When = GameTime();
        if (isRewarded) battle.Reward().LeagueReward = {.LeagueNumber = 1, .Silver = 50};
        Servers->Realm->Villages->ApplyAction({ann.Info.ID, battle.End});
    }
    ServerConnection connection(*this, ann); // the host applies the results of the battles when Ann arrives
    EXPECT_EQ(Servers->Realm->Villages->GetServerData(ann.Info.ID).VictoriesOn(GameTime()), 2);
}

}
}
