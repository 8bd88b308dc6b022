/*
 * Plays a client that sends forged, early, late or repeated messages, and checks which of them the
 * host accepts. The tests prepare a player's village directly in the realm, move the clock with
 * AdvanceTime, send a message through a ServerConnection, and call Sync before they look at the
 * outcome. A refusal shows as a closed connection, so a test that goes on afterwards has to log in
 * again with a renewed login. Accepted messages leave the connection open, and the stored village
 * shows what was changed.
 */
#include "EnvironmentNumber.h"
#include "game/balance/BalanceManager.h"
#include "game/data/kinds/PlayerLooks.h"
#include "game/data/kinds/RewardTypes.h"
#include "protocol/metagame/AdvertCommands.h"
#include "protocol/metagame/BuildingCommands.h"
#include "protocol/metagame/CardCommands.h"
#include "protocol/metagame/CharacterCommands.h"
#include "protocol/metagame/ChatCommands.h"
#include "protocol/metagame/ItemCommands.h"
#include "protocol/metagame/ProductionCommands.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/SeasonCommands.h"
#include "protocol/metagame/SquadCommands.h"
#include "protocol/metagame/TaskCommands.h"
#include "protocol/metagame/TraderCommands.h"
#include "protocol/metagame/TutorialCommands.h"
#include "servers/village/HostClient.h"
#include "servers/village/Transactions.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/GreatHall.h"
#include "village/session/Calendar.h"
#include "village/session/GameTime.h"
#include "village/session/TrainingBattles.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

#include <gmock/gmock.h>

namespace GameServers::test {
namespace {

using namespace std::chrono_literals;
using namespace ZR_MultiplayerCore;
using ZR_Core::Managers::BalanceManager;

/// A message that an honest client wouldn't send.
struct ForgedMessage {
    std::string_view Name;
    std::function<void(ServerConnection&)> SendTo;
};
// Keeps a copy of the function that fills the message, because the sender is called later, when
// the locals of the lambda that made it are gone.
template <class M, class F> std::function<void(ServerConnection&)> MakeSender(F fill) {
    return [fill](ServerConnection& connection) { connection.Send<M>(fill); };
}

// Inherits the servers publicly, so that a test can pass itself to ServerConnection.
struct LyingClientTest : testing::Test, TestServers {};

TEST_F(LyingClientTest, ChangesNothingAndHasToLogInAgain) {
    const auto ann = AddPlayer("Ann"), bob = AddPlayer("Bob");
    const VillageSessionDesc bobsVillage = GetVillage(bob);
    // Bob's hero exists, so a host that merely looked for a valid ID would accept it. The messages
    // below are refused because the hero isn't Ann's.
    const int32_t hero = GetVillage(ann).Characters[0].DBID, foreignHero = bobsVillage.Characters[0].DBID;
    const int32_t foreignItem = bobsVillage.PlayerCharactersEquipmentItems[0]->DBID;
    // Read before the first message, and compared after the last one.
    const std::string bobsStoredVillage = ReadStoredVillage(bob);
    constexpr int32_t HugeNumber = std::numeric_limits<int32_t>::max();
    // One sender serves both ends of the range: a negative amount, which could turn a price into a
    // gain, and the largest int32_t, which could overflow when it is multiplied by a price.
    const auto convert = [](int32_t count) {
        return MakeSender<CmdConvertResourceDesc>([=](auto& request) {
            request.ResourceConversionPair = ResourceConversionPair::SilverForGold;
            request.TargetResourceAmount = count;
        });
    };
    const auto unpack = [](int32_t count) {
        return MakeSender<CmdUnpackResourcesDesc>([=](auto& request) {
            request.CraftingResourceType = CraftingResourceType::Material;
            request.Count = count;
        });
    };
    const auto makeGlyphs = [](int32_t count) {
        return MakeSender<CmdStartRunespellProcessDesc>([=](auto& request) { request.Count = count; });
    };
    const ForgedMessage forgedMessages[] = {
        {"throw dice for Bob's hero",
         MakeSender<CmdThrowDiceDesc>([=](auto& request) { request.CharacterDBID = foreignHero; })},
        {"dismiss Bob's hero",
         MakeSender<CmdDeleteCharacterDesc>([=](auto& request) { request.CharacterDBID = foreignHero; })},
        {"take Bob's hero aboard",
         MakeSender<CmdMoveCharactersDesc>([=](auto& request) { request.CharactersToDrakkar = {foreignHero}; })},
        {"equip Bob's item", MakeSender<CmdEquipItemDesc>([=](auto& request) {
             request.CharacterDBID = hero;
             request.ItemDBID = foreignItem;
         })},
        {"scrap Bob's item",
         MakeSender<CmdDestroyEquipmentItemDesc>([=](auto& request) { request.ItemDBID = foreignItem; })},
        {"use a card that doesn't exist",
         MakeSender<CmdApplyCardDesc>([=](auto& request) { request.CardID = foreignItem; })},
        {"accept a bonus that doesn't exist",
         MakeSender<CmdAcceptBonusesDesc>([=](auto& request) { request.Bonuses = {foreignItem}; })},
        {"buy equipment that the trader doesn't have",
         MakeSender<CmdBuyEquipmentDesc>([](auto& request) { request.ID = HugeNumber; })},
        {"buy a card that the trader doesn't have",
         MakeSender<CmdBuyCardDesc>([](auto& request) { request.StoreCardID = -1; })},
        {"buy a negative amount of silver", convert(-100)},
        {"buy more silver than the player can pay for", convert(HugeNumber)},
        {"unpack a negative number of sacks", unpack(-1)},
        {"unpack more sacks than the player has", unpack(HugeNumber)},
        {"make a negative number of glyphs", makeGlyphs(-1)},
        {"hire a hero for nothing", MakeSender<CmdBuyCharacterDesc>([](auto& request) {
             // The client states the price that it expects to pay. The host has to compare it with
             // its own and mustn't simply charge it.
             request.StoreCharacterInfo = {.CharacterType = CharacterType::Swordsman,
                                           .ResourceType = ResourceType::Silver,
                                           .Price = 0,
                                           .Level = 1};
         })},
        {"buy premium time that isn't for sale",
         MakeSender<CmdPurchasePremiumTimeDesc>([](auto& request) { request.PurchaseDescID = -1; })},
        {"wear a ring that wasn't bought",
         MakeSender<CmdSetupRingDesc>([](auto& request) { request.RingType = VIPRingType::StiresmanDefault; })},
        {"claim the reward of an unfinished task", MakeSender<CmdTakeTaskRewardDesc>([&](auto& request) {
             request.TaskID = bobsVillage.TasksDesc.TasksProgress[0].DescID; // Ann has the same task
         })},
        {"claim the reward of another day", MakeSender<CmdTakeDailyRewardDesc>([](auto& request) { request.Day = 7; })},
        {"claim the reward of a higher league",
         MakeSender<CmdTakeLeagueRewardDesc>([](auto& request) { request.LeagueNumber = 9; })},
        {"claim the reward of a battle that never took place",
         MakeSender<CmdProcessExtraLeagueRewardDesc>([](auto& request) { request.LeagueReward.LeagueNumber = 1; })},
        {"open a chest that doesn't exist",
         MakeSender<CmdCollectVidezevudOfferingsDesc>([](auto& request) { request.ChestLevel = HugeNumber; })},
        {"claim the reward of an advert that wasn't watched",
         MakeSender<CmdCollectAdStreakRewardDesc>([](auto& request) { request.Index = 1; })},
        {"upgrade a building that doesn't exist", MakeSender<CmdUpgradeBuildingDesc>([](auto& request) {
             // The cast makes a value for which the enumeration has no building, as a client can
             // send any number.
             request.BuildingType = VillageBuildingType(HugeNumber);
         })},
        {"ban a player without being a moderator",
         MakeSender<CmdBanPlayerDesc>([&](auto& request) { request.AccountID = bob.Info.ID; })},
    };
    for (const ForgedMessage& forgedMessage : forgedMessages) {
        SCOPED_TRACE(forgedMessage.Name);
        AdvanceTime(1s); // clients that connect too often are blocked
        // The previous message got the player disconnected, so each one needs a login of its own.
        ServerConnection connection(*this, Servers->Accounts->Renew(ann.Info.ID));
        // Without a village, the message would be refused for the wrong reason.
        ASSERT_TRUE(connection.Village);
        // Read after logging in, so that changes made by the login itself aren't blamed on the
        // message.
        const std::string annsStoredVillage = ReadStoredVillage(ann);
        forgedMessage.SendTo(connection);
        // The host has to have handled the message before the reason and the stored village are
        // examined.
        connection.Sync();
        EXPECT_EQ(*connection.DisconnectReason, "NeedRelogin");
        EXPECT_EQ(ReadStoredVillage(ann), annsStoredVillage);
    }
    // One comparison is enough for Bob, because none of the messages may change his village.
    EXPECT_EQ(ReadStoredVillage(bob), bobsStoredVillage);
}

TEST_F(LyingClientTest, AClockThatIsSlightlyAheadIsAccepted) {
    const auto ann = AddPlayer("Ann");
    const RecipeDesc item = Servers->Realm->Villages->Modify(ann.Info.ID, ItemToForge);
    // Logs in at each call, as the previous connection ends with the call, and a refusal would
    // have closed it anyway. Returns whether the host has answered the request.
    const auto forge = [&] {
        ServerConnection connection(*this, Servers->Accounts->Renew(ann.Info.ID));
        return bool(connection.SendRequest<CmdStartSmithingProcessDesc>([&](auto& request) {
            request.BalanceID = item.ID;
            request.MainMaterialQuality = item.MainMaterialQuality();
        }));
    };
    // Occupies the smith. The rest of the test depends on this process and its end.
    ASSERT_TRUE(forge());
    const base::DateTime end = Servers->Realm->Villages->Modify(ann.Info.ID, [](HostVillage& village) {
        return village.VillageController->Smithy().Processes()[0]->FinishTime();
    });
    // Leaves 20 seconds, which is more than the host tolerates. The next step of 17 seconds leaves
    // 3, which it must accept. The tolerated difference thus has to lie between these two values.
    AdvanceTime(end - GameTime() - 20s);
    EXPECT_FALSE(forge()); // the only smith is busy
    // Three seconds are left, but the client's clock may already have reached the end.
    AdvanceTime(17s);
    EXPECT_TRUE(forge());
}

/// The message arrives just after a daily renewal or the end of the season. The player must get what they had earned,
/// exactly once. EACH=1 in the environment tests all messages, and not only those about expiring things.
TEST_F(LyingClientTest, ASlightlyLateMessageIsAccepted) {
    const auto& rules = Rules();
    const auto& trader = *ZR_Core::Managers::BalanceManager::Instance().KnorrStoreBalanceDesc;
    // What these messages ask for depends on a day or a season, so they are the ones that the end
    // of either can spoil.
    const std::set<std::string_view> ExpiringMessages{"CmdCollectVidezevudOfferingsDesc",
                                                      "CmdTakeTaskRewardDesc",
                                                      "CmdChangeDailyTaskDesc",
                                                      "CmdBuyCardDesc",
                                                      "CmdBuyEquipmentDesc",
                                                      "CmdBattlePassOpenNextLevelDesc",
                                                      "CmdTakeBattlePassRewardDesc",
                                                      "CmdTakeLeagueRewardDesc"};
    // A second copy of these must be refused. The other expiring messages may be repeated, so they
    // are sent once.
    const std::set<std::string_view> OneTimeMessages{"CmdCollectVidezevudOfferingsDesc", "CmdTakeTaskRewardDesc",
                                                     "CmdBuyEquipmentDesc", "CmdTakeBattlePassRewardDesc",
                                                     "CmdTakeLeagueRewardDesc"};
    const bool testsAllMessages = EnvironmentNumber("EACH", 0) != 0;
    // Counts from the coming midnight, so the result lies ahead whatever the time is now. At
    // 15:00, 180 minutes give 03:00 of the next day. The village isn't needed, but the parameter
    // gives all ends the same type.
    const auto minutesAfterMidnight = [](int32_t minutes) {
        return [=](HostVillage&) { return GameTime().Date().AddDays(1).AddMinutes(minutes); };
    };
    const std::function<base::DateTime(HostVillage&)> ends[] = {
        minutesAfterMidnight(rules.ChestsUpdateTime), minutesAfterMidnight(rules.DailyTaskTimeToExecute),
        minutesAfterMidnight(trader.StoreRefreshMinutesAfterMidnight),
        [](HostVillage& village) { return village.Season->End(); }};
    // Each kind of end gets a new player, so rewards that were claimed for one don't affect the
    // next.
    for (const auto& end : ends) {
        const auto ann = AddPlayer("Ann");
        const auto inVillage = [&](auto action) { return Servers->Realm->Villages->Modify(ann.Info.ID, action); };
        inVillage(MakeRich);
        for (const Transaction& transaction : GetTransactions()) {
            // Transactions without a message are web requests here, which can't be sent through a
            // ServerConnection.
            if (!transaction.Message || !(testsAllMessages || ExpiringMessages.contains(transaction.Message().Name())))
                continue;
            // The end is calculated anew for each transaction. The clock has already passed the
            // previous one, so this moves on to the next day or season.
            AdvanceTime(inVillage(end) - GameTime() - 1s);
            ServerConnection connection(*this, Servers->Accounts->Renew(ann.Info.ID));
            connection.IgnoreOtherMessages();
            // Prepared while a second is left, so the message refers to what the player has before
            // the renewal.
            const auto message = std::get<base::Ref<BX::Network::CmdDesc>>(
                inVillage([&](HostVillage& village) { return transaction.Prepare(village, *Servers->Realm); }));
            connection.Sync();
            // From 1 second before the end to half a second after it.
            AdvanceTime(1500ms);
            connection.Send(message);
            connection.Sync();
            // An open connection means that the host has accepted the message, although the end
            // has passed.
            EXPECT_TRUE(connection.IsOpen()) << message->ToString() << " at " << GameTime().ToString();
            if (!OneTimeMessages.contains(transaction.Message().Name())) continue;
            // Sends exactly the same message at the same time. Tolerating late messages mustn't
            // let a player collect something twice.
            connection.Send(message);
            connection.Sync();
            EXPECT_FALSE(connection.IsOpen()) << message->ToString() << " twice at " << GameTime().ToString();
        }
    }
}

/// The client has sent its message before a feast or a discount ended, but it arrives a moment later.
TEST_F(LyingClientTest, AMessageShortlyAfterAFeastIsAccepted) {
    const auto ann = AddPlayer("Ann");
    const auto inVillage = [&](auto action) { return Servers->Realm->Villages->Modify(ann.Info.ID, action); };
    inVillage(MakeRich);
    const auto advanceToSecondBefore = [&](base::DateTime end) { AdvanceTime(end - GameTime() - 1s); };
    // Returns the connection without moving it, because the object is constructed directly in the
    // caller's variable.
    const auto enter = [&] { return ServerConnection(*this, Servers->Accounts->Renew(ann.Info.ID)); };
    // Sends the message twice, a moment after the end. Only the first one must be accepted, because players get a
    // task's reward, or a premium hero, only once.
    const auto sendTwiceAfterEnd = [&](ServerConnection& connection, auto send) {
        connection.IgnoreOtherMessages();
        connection.Sync();
        AdvanceTime(1500ms);
        // Lets the realm notice the end before the message arrives. Otherwise the feast or the
        // discount might still be in force, and the message wouldn't be late.
        Servers->Realm->Tick();
        send(connection);
        connection.Sync();
        EXPECT_TRUE(connection.IsOpen()) << *connection.DisconnectReason;
        send(connection);
        connection.Sync();
        EXPECT_FALSE(connection.IsOpen()) << "the second message was accepted";
    };

    advanceToSecondBefore(inVillage([](HostVillage& village) { return village.GetRenewalTimes().Feasts; }));
    // Connects while the feast still lasts, like a player who sees the task on the screen.
    ServerConnection feast = enter();
    int32_t task = 0;
    const int32_t gold = inVillage([&](HostVillage& village) {
        // The task of the feast is recognized by its time limit, which ends together with the
        // feast. The cast gives null for tasks with other settings or none, and these are skipped.
        for (const auto& [id, generalTask] : village.TaskController->GeneralTasks())
            if (const auto* timeLimit =
                    dynamic_cast<TimeLimitedTaskProgress*>(generalTask->Progress.AdditionalSettings.Get()))
                if (timeLimit->FinishTime == village.GetRenewalTimes().Feasts) task = id;
        Tasks::Task& completedTask = *village.TaskController->GeneralTasks()[task];
        // Completes the task without playing, so the late arrival is the one obstacle to the
        // reward.
        completedTask.SetCurrentScore(completedTask.GoalScore());
        return village.VillageController->Gold();
    });
    sendTwiceAfterEnd(feast, [=](ServerConnection& connection) {
        connection.Send<CmdTakeTaskRewardDesc>([=](auto& request) { request.TaskID = task; });
    });
    // An open connection doesn't prove that the reward was paid, so the gold is compared as well.
    EXPECT_GT(inVillage([](HostVillage& village) { return village.VillageController->Gold(); }), gold);

    const auto& discount = *BalanceManager::Instance().CharactersDiscounts[0];
    // The discount recurs, so its dates in the balance may be long past. The end of the period
    // that belongs to the current time is what counts.
    advanceToSecondBefore(
        GetRepeatedPeriod({discount.StartDate, discount.EndDate}, discount.RepeatDays, GameTime()).Finish);
    ServerConnection shop = enter();
    StoreCharacterInfo hero{.CharacterType = ToCharacterType(discount.Characters.begin()->Key),
                            .ResourceType = ResourceType::Premium,
                            .Level = 1};
    // Calculated after the clock was moved, but while the discount still applies. The message
    // arrives when the discount is over, and the host must still accept this price.
    hero.Price = inVillage([&](HostVillage& village) {
        return village.VillageController->GreatHall().GetPrice(hero.CharacterType, hero.Level, /*withDiscount*/ true,
                                                               /*withPersonalOffer*/ true);
    });
    sendTwiceAfterEnd(shop, [=](ServerConnection& connection) {
        connection.Send<CmdBuyCharacterDesc>([=](auto& request) { request.StoreCharacterInfo = hero; });
    });
}

// The host keeps track of the current lesson, so the test starts lessons in the realm and lets the
// client ask for their gifts. The second request for the same gift and a request during a repeated
// lesson must both be refused.
TEST_F(LyingClientTest, GetsOneRewardFromALesson) {
    const auto ann = AddPlayer("Ann");
    const auto inVillage = [&](auto action) { return Servers->Realm->Villages->Modify(ann.Info.ID, action); };
    const auto playLesson = [&](int32_t lesson) {
        inVillage([=](HostVillage& village) { village.TutorialController->PlayTutorialPackage(lesson); });
    };
    // Asks the host to finish the smith's work immediately, as the free gift of the current lesson. Returns false if
    // the host disconnects the client instead.
    const auto finishForgingForFree = [&](ServerConnection& connection) {
        const int32_t index = inVillage([](HostVillage& village) {
            MakeRich(village);
            Smithy& smithy = village.VillageController->Smithy();
            // The first gift finishes the process, so a later call has to start another one. There
            // is then something to finish each time, and a refusal can't be due to an idle smithy.
            if (smithy.Processes().empty()) smithy.StartProductionProcess(ItemToForge(village), GameTime(), 0);
            return smithy.Processes().begin()->Key;
        });
        connection.Send<CmdFinishProductionProcessInstantlyTutorialDesc>([=](auto& request) {
            request.BuildingType = VillageBuildingType::Smithy;
            request.ProcessIndex = index;
        });
        connection.Sync();
        return connection.IsOpen();
    };
    {
        ServerConnection connection(*this, ann);
        connection.IgnoreOtherMessages();
        // The lesson is started once for both calls below, so the second one asks for a gift that
        // has been used up.
        playLesson(TutorialController::EquipTutorialPackageID);
        EXPECT_TRUE(finishForgingForFree(connection));
        EXPECT_FALSE(finishForgingForFree(connection));
    }
    // The refused gift has closed the first connection, and the login is renewed for a new one.
    ServerConnection connection(*this, Servers->Accounts->Renew(ann.Info.ID));
    connection.IgnoreOtherMessages();
    playLesson(TutorialController::GreatHallPackageID);
    int32_t answers = 0;
    // Has to be in place before the first throw, or an unexpected answer to it wouldn't be
    // counted.
    connection.HandleMessages<CmdThrowDiceAnswerDesc>([&](auto&) { ++answers; });
    // The index selects a hero and is also the number of answers expected after the throw: 0 after
    // the first and 1 after the second.
    for (const int32_t hero : {0, 1}) {
        const int32_t id = inVillage([=](HostVillage& village) {
            Arsenal& heroes = village.VillageController->Arsenal();
            // Gives the hero valor beforehand, so that a lack of it can't be the reason for a
            // missing answer.
            heroes.AddValor(heroes.Characters().Keys()[hero], 3000);
            return heroes.Characters().Keys()[hero];
        });
        connection.Send<CmdThrowDiceDesc>([=](auto& request) { request.CharacterDBID = id; });
        connection.Sync();
        EXPECT_EQ(answers, hero) << "only the second throw is answered: the lesson defines the result of the first one";
    }
    // The lesson has three screens.
    inVillage([](HostVillage& village) { village.FinishTutorialScreen(/*saveProgress*/ false); });
    inVillage([](HostVillage& village) { village.FinishTutorialScreen(/*saveProgress*/ false); });
    inVillage([](HostVillage& village) { village.FinishTutorialScreen(/*saveProgress*/ false); });
    // All players have already finished this package, and can repeat it.
    connection.Send<CmdPlayTutorialPackageDesc>([](auto& request) { request.PackageID = TrainingBattles::PackageID; });
    connection.Sync();
    // Checks this first, because finishForgingForFree would also return false if the connection
    // had been closed earlier.
    ASSERT_TRUE(connection.IsOpen());
    EXPECT_FALSE(finishForgingForFree(connection)) << "a repeated lesson has no gift";
}

TEST_F(LyingClientTest, GetsNoRewardTwice) {
    const auto ann = AddPlayer("Ann");
    ServerConnection connection(*this, ann);
    // Both claims are identical and use the same connection, so the first one is all that
    // distinguishes them.
    const auto claimDailyReward = [&] {
        return connection.SendRequest<CmdTakeDailyRewardDesc>([](auto& request) {
            request.Day = 1;
            request.RewardActivateDesc.SetType(RewardType::ChangeResourceCount);
        });
    };
    // Shows that the claim is valid in itself. Otherwise the refusal of the second one would prove
    // nothing.
    ASSERT_TRUE(claimDailyReward()) << *connection.DisconnectReason;
    // Read after the first claim, so it includes the reward. The refused claim mustn't add to it,
    // nor take it back.
    const std::string before = ReadStoredVillage(ann);
    EXPECT_FALSE(claimDailyReward());
    EXPECT_EQ(*connection.DisconnectReason, "NeedRelogin");
    EXPECT_EQ(ReadStoredVillage(ann), before);
}

}
}
