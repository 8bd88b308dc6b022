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

struct ForgedMessage {
    std::string_view Name;
    std::function<void(ServerConnection&)> SendTo;
};
template <class M, class F> std::function<void(ServerConnection&)> MakeSender(F fill) {
    return [fill](ServerConnection& connection) { connection.Send<M>(fill); };
}

struct LyingClientTest : testing::Test, TestServers {};

TEST_F(LyingClientTest, ChangesNothingAndHasToLogInAgain) {
    const auto ann = AddPlayer("Ann"), bob = AddPlayer("Bob");
    const VillageSessionDesc theirs = GetVillage(bob);
    const int32_t hero = GetVillage(ann).Characters[0].DBID, foreignHero = theirs.Characters[0].DBID;
    const int32_t foreignItem = theirs.PlayerCharactersEquipmentItems[0]->DBID;
    const std::string before = ReadStoredVillage(bob);
    constexpr int32_t HugeNumber = std::numeric_limits<int32_t>::max();
    const auto convert = [](int32_t count) {
        return MakeSender<CmdConvertResourceDesc>([=](auto& request) {
            request.ResourceConversionPair = ResourceConversionPair::SilverForGold;
            request.TargetResourceAmount = count;
        });
    };
    const auto unpack = [](int32_t count) {
        return MakeSender<CmdUnpackResourcesDesc>([=](auto& request) { request.Count = count; });
    };
    const auto enchant = [](int32_t count) {
        return MakeSender<CmdStartRunespellProcessDesc>([=](auto& request) { request.Count = count; });
    };
    const ForgedMessage lies[] = {
        {"a foreign hero's dice",
         MakeSender<CmdThrowDiceDesc>([=](auto& request) { request.CharacterDBID = foreignHero; })},
        {"a foreign hero away",
         MakeSender<CmdDeleteCharacterDesc>([=](auto& request) { request.CharacterDBID = foreignHero; })},
        {"a foreign hero aboard",
         MakeSender<CmdMoveCharactersDesc>([=](auto& request) { request.CharactersToDrakkar = {foreignHero}; })},
        {"a foreign item on", MakeSender<CmdEquipItemDesc>([=](auto& request) {
             request.CharacterDBID = hero;
             request.ItemDBID = foreignItem;
         })},
        {"a foreign item apart",
         MakeSender<CmdDestroyEquipmentItemDesc>([=](auto& request) { request.ItemDBID = foreignItem; })},
        {"a card of nobody", MakeSender<CmdApplyCardDesc>([=](auto& request) { request.CardID = foreignItem; })},
        {"a bonus of nobody",
         MakeSender<CmdAcceptBonusesDesc>([=](auto& request) { request.Bonuses = {foreignItem}; })},
        {"an unknown place at the trader",
         MakeSender<CmdBuyEquipmentDesc>([](auto& request) { request.ID = HugeNumber; })},
        {"an unknown card at the trader", MakeSender<CmdBuyCardDesc>([](auto& request) { request.StoreCardID = -1; })},
        {"less than no silver", convert(-100)},
        {"all the silver there is", convert(HugeNumber)},
        {"less than no sacks", unpack(-1)},
        {"more sacks than the player has", unpack(HugeNumber)},
        {"less than no glyphs", enchant(-1)},
        {"a hero at another price",
         MakeSender<CmdBuyCharacterDesc>([](auto& request) { request.StoreCharacterInfo.Price = 0; })},
        {"premium time of another kind",
         MakeSender<CmdPurchasePremiumTimeDesc>([](auto& request) { request.PurchaseDescID = -1; })},
        {"a ring that wasn't bought",
         MakeSender<CmdSetupRingDesc>([](auto& request) { request.RingType = VIPRingType::StiresmanDefault; })},
        {"the reward of a task too early", MakeSender<CmdTakeTaskRewardDesc>([&](auto& request) {
             request.TaskID = theirs.TasksDesc.TasksProgress[0].DescID;
         })},
        {"the reward of another day", MakeSender<CmdTakeDailyRewardDesc>([](auto& request) { request.Day = 7; })},
        {"the reward of a higher league",
         MakeSender<CmdTakeLeagueRewardDesc>([](auto& request) { request.LeagueNumber = 9; })},
        {"the reward of a battle that wasn't",
         MakeSender<CmdProcessExtraLeagueRewardDesc>([](auto& request) { request.LeagueReward.LeagueNumber = 1; })},
        {"a chest that isn't there",
         MakeSender<CmdCollectVidezevudOfferingsDesc>([](auto& request) { request.ChestLevel = HugeNumber; })},
        {"an advert that wasn't watched",
         MakeSender<CmdCollectAdStreakRewardDesc>([](auto& request) { request.Index = 1; })},
        {"no building at all", MakeSender<CmdUpgradeBuildingDesc>(
                                   [](auto& request) { request.BuildingType = VillageBuildingType(HugeNumber); })},
        {"a moderator's ban", MakeSender<CmdBanPlayerDesc>([&](auto& request) { request.AccountID = bob.Info.ID; })},
    };
    for (const ForgedMessage& lie : lies) {
        SCOPED_TRACE(lie.Name);
        AdvanceTime(1s); // clients that connect too often are blocked
        ServerConnection connection(*this, Servers->Accounts->Renew(ann.Info.ID));
        ASSERT_TRUE(connection.Village);
        const std::string mine = ReadStoredVillage(ann);
        lie.SendTo(connection);
        connection.Sync();
        EXPECT_EQ(*connection.DisconnectReason, "NeedRelogin");
        EXPECT_EQ(ReadStoredVillage(ann), mine);
    }
    EXPECT_EQ(ReadStoredVillage(bob), before);
}

TEST_F(LyingClientTest, AClockThatIsSlightlyAheadIsAccepted) {
    const auto ann = AddPlayer("Ann");
    const RecipeDesc item = Servers->Realm->Villages->Modify(ann.Info.ID, ItemToForge);
    const auto forge = [&] {
        ServerConnection connection(*this, Servers->Accounts->Renew(ann.Info.ID));
        return bool(connection.SendRequest<CmdStartSmithingProcessDesc>([&](auto& request) {
            request.BalanceID = item.ID;
            request.MainMaterialQuality = item.MainMaterialQuality();
        }));
    };
    ASSERT_TRUE(forge());
    const base::DateTime end = Servers->Realm->Villages->Modify(ann.Info.ID, [](HostVillage& village) {
        return village.VillageController->Smithy().Processes()[0]->FinishTime();
    });
    AdvanceTime(end - GameTime() - 20s);
    EXPECT_FALSE(forge()); // the only smith is busy
    AdvanceTime(17s);
    EXPECT_TRUE(forge());
}

/// The day changes while the message is on its way. The player must get what they had earned, exactly once. EACH=1 in
/// the environment tests all messages, and not only those about expiring things.
TEST_F(LyingClientTest, ASlightlyLateMessageIsAccepted) {
    const auto& rules = Rules();
    const auto& trader = *ZR_Core::Managers::BalanceManager::Instance().KnorrStoreBalanceDesc;
    const std::set<std::string_view> ExpiringMessages{"CmdCollectVidezevudOfferingsDesc",
                                                      "CmdTakeTaskRewardDesc",
                                                      "CmdChangeDailyTaskDesc",
                                                      "CmdBuyCardDesc",
                                                      "CmdBuyEquipmentDesc",
                                                      "CmdBattlePassOpenNextLevelDesc",
                                                      "CmdTakeBattlePassRewardDesc",
                                                      "CmdTakeLeagueRewardDesc"};
    const std::set<std::string_view> OneTimeMessages{"CmdCollectVidezevudOfferingsDesc", "CmdTakeTaskRewardDesc",
                                                     "CmdBuyEquipmentDesc", "CmdTakeBattlePassRewardDesc",
                                                     "CmdTakeLeagueRewardDesc"};
    const bool isPatient = EnvironmentNumber("EACH", 0) != 0;
    const auto after = [](int32_t minutes) {
        return [=](HostVillage&) { return GameTime().Date().AddDays(1).AddMinutes(minutes); };
    };
    const std::function<base::DateTime(HostVillage&)> ends[] = {
        after(rules.ChestsUpdateTime), after(rules.DailyTaskTimeToExecute),
        after(trader.StoreRefreshMinutesAfterMidnight), [](HostVillage& village) { return village.Season->End(); }};
    for (const auto& end : ends) {
        const auto ann = AddPlayer("Ann");
        const auto in = [&](auto action) { return Servers->Realm->Villages->Modify(ann.Info.ID, action); };
        in(MakeRich);
        for (const Transaction& transaction : GetTransactions()) {
            if (!transaction.Message || !(isPatient || ExpiringMessages.contains(transaction.Message().Name())))
                continue;
            AdvanceTime(in(end)-GameTime() - 1s);
            ServerConnection connection(*this, Servers->Accounts->Renew(ann.Info.ID));
            connection.IgnoreOtherMessages();
            const auto message = std::get<base::Ref<BX::Network::CmdDesc>>(
                in([&](HostVillage& village) { return transaction.Prepare(village, *Servers->Realm); }));
            connection.Sync();
            AdvanceTime(1500ms);
            connection.Send(message);
            connection.Sync();
            EXPECT_TRUE(connection.IsOpen()) << message->ToString() << " at " << GameTime().ToString();
            if (!OneTimeMessages.contains(transaction.Message().Name())) continue;
            connection.Send(message);
            connection.Sync();
            EXPECT_FALSE(connection.IsOpen()) << message->ToString() << " twice at " << GameTime().ToString();
        }
    }
}

/// The end of events and discounts is handled in the same way.
TEST_F(LyingClientTest, AMessageShortlyAfterAFeastIsAccepted) {
    const auto ann = AddPlayer("Ann");
    const auto in = [&](auto action) { return Servers->Realm->Villages->Modify(ann.Info.ID, action); };
    in(MakeRich);
    const auto passTo = [&](base::DateTime end) { AdvanceTime(end - GameTime() - 1s); };
    const auto enter = [&] { return ServerConnection(*this, Servers->Accounts->Renew(ann.Info.ID)); };
    const auto isHeardTooLate = [&](ServerConnection& connection, auto say) {
        connection.IgnoreOtherMessages();
        connection.Sync();
        AdvanceTime(1500ms);
        Servers->Realm->Tick();
        say(connection);
        connection.Sync();
        EXPECT_TRUE(connection.IsOpen()) << *connection.DisconnectReason;
        say(connection);
        connection.Sync();
        EXPECT_FALSE(connection.IsOpen()) << "twice";
    };

    passTo(in([](HostVillage& village) { return village.GetRenewalTimes().Feasts; }));
    ServerConnection feast = enter();
    int32_t task = 0;
    const int32_t gold = in([&](HostVillage& village) {
        for (const auto& [id, generalTask] : village.TaskController->GeneralTasks())
            if (const auto* its =
                    dynamic_cast<TimeLimitedTaskProgress*>(generalTask->Progress.AdditionalSettings.Get()))
                if (its->FinishTime == village.GetRenewalTimes().Feasts) task = id;
        Tasks::Task& completedTask = *village.TaskController->GeneralTasks()[task];
        completedTask.SetCurrentScore(completedTask.GoalScore());
        return village.VillageController->Gold();
    });
    isHeardTooLate(feast, [=](ServerConnection& connection) {
        connection.Send<CmdTakeTaskRewardDesc>([=](auto& request) { request.TaskID = task; });
    });
    EXPECT_GT(in([](HostVillage& village) { return village.VillageController->Gold(); }), gold);

    const auto& discount = *BalanceManager::Instance().CharactersDiscounts[0];
    passTo(GetRepeatedPeriod({discount.StartDate, discount.EndDate}, discount.RepeatDays, GameTime()).Finish);
    ServerConnection shop = enter();
    StoreCharacterInfo hero{.CharacterType = ToCharacterType(discount.Characters.begin()->Key),
                            .ResourceType = ResourceType::Premium,
                            .Level = 1};
    hero.Price = in([&](HostVillage& village) {
        return village.VillageController->GreatHall().GetPrice(hero.CharacterType, hero.Level, true, true);
    });
    isHeardTooLate(shop, [=](ServerConnection& connection) {
        connection.Send<CmdBuyCharacterDesc>([=](auto& request) { request.StoreCharacterInfo = hero; });
    });
}

TEST_F(LyingClientTest, GetsOneRewardFromALesson) {
    const auto ann = AddPlayer("Ann");
    const auto in = [&](auto action) { return Servers->Realm->Villages->Modify(ann.Info.ID, action); };
    const auto play = [&](int32_t lesson) {
        in([=](HostVillage& village) { village.TutorialController->PlayTutorialPackage(lesson); });
    };
    const auto forge = [&](ServerConnection& connection) { // and it is finished immediately, for nothing
        const int32_t index = in([](HostVillage& village) {
            MakeRich(village);
            Smithy& smithy = village.VillageController->Smithy();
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
        play(TutorialController::EquipTutorialPackageID);
        EXPECT_TRUE(forge(connection));
        EXPECT_FALSE(forge(connection));
    }
    ServerConnection connection(*this, Servers->Accounts->Renew(ann.Info.ID));
    connection.IgnoreOtherMessages();
    play(TutorialController::GreatHallPackageID);
    int32_t answers = 0;
    connection.HandleMessages<CmdThrowDiceAnswerDesc>([&](auto&) { ++answers; });
    for (const int32_t hero : {0, 1}) {
        const int32_t id = in([=](HostVillage& village) {
            Arsenal& heroes = village.VillageController->Arsenal();
            heroes.AddValor(heroes.Characters().Keys()[hero], 3000);
            return heroes.Characters().Keys()[hero];
        });
        connection.Send<CmdThrowDiceDesc>([=](auto& request) { request.CharacterDBID = id; });
        connection.Sync();
        EXPECT_EQ(answers, hero) << "only the first hero has the dice of the lesson, which need no answer";
    }
    in([](HostVillage& village) { village.FinishTutorialScreen(false); });
    in([](HostVillage& village) { village.FinishTutorialScreen(false); });
    in([](HostVillage& village) { village.FinishTutorialScreen(false); });
    connection.Send<CmdPlayTutorialPackageDesc>([](auto& request) { request.PackageID = TrainingBattles::PackageID; });
    connection.Sync();
    ASSERT_TRUE(connection.IsOpen());
    EXPECT_FALSE(forge(connection)) << "the lesson was played before";
}

TEST_F(LyingClientTest, GetsNoRewardTwice) {
    const auto ann = AddPlayer("Ann");
    ServerConnection connection(*this, ann);
    const auto take = [&] {
        return connection.SendRequest<CmdTakeDailyRewardDesc>([](auto& request) {
            request.Day = 1;
            request.RewardActivateDesc.SetType(RewardType::ChangeResourceCount);
        });
    };
    ASSERT_TRUE(take()) << *connection.DisconnectReason;
    const std::string before = ReadStoredVillage(ann);
    EXPECT_FALSE(take());
    EXPECT_EQ(*connection.DisconnectReason, "NeedRelogin");
    EXPECT_EQ(ReadStoredVillage(ann), before);
}

}
}
