/*
 * Runs the village host against test clients and checks what it answers, stores and tells them.
 * Tests join a player, prepare her village on the host through Villages->In, send commands over a
 * Line and then look at the answer, at the host's village or at whether the line is still open.
 * Two long tests also keep the client's own copy of the village, play on it and compare it with
 * the host's, since both sides work out the same changes for themselves. Sync stands between
 * sending and checking, so that nothing is still on its way.
 */
#include "Wish.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "protocol/core/MultiplayerCommands.h"
#include "protocol/metagame/BuildingCommands.h"
#include "protocol/metagame/ChatCommands.h"
#include "protocol/metagame/InvitationCommands.h"
#include "protocol/metagame/ItemCommands.h"
#include "protocol/metagame/ProductionCommands.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/TaskCommands.h"
#include "protocol/metagame/TraderCommands.h"
#include "protocol/metagame/VillageActionCommands.h"
#include "protocol/services/ReportCommands.h"
#include "standin/village/HostClient.h"
#include "standin/village/VillageRows.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/heroes/GreatHall.h"
#include "village/items/InventoryEquip.h"
#include "village/player/RandomPlayer.h"
#include "village/player/SameVillage.h"
#include "village/session/GameTime.h"
#include "village/tasks/TaskController.h"

#include <gmock/gmock.h>

namespace StandIn::test {
namespace {

using namespace std::chrono_literals;
using namespace ZR_MultiplayerCore;
using testing::IsEmpty;

// Compares two sets of names: the messages that have a row, and the commands that clients may send
// once they have asked for their village. A new command of this kind without a row fails here, and
// so does a row for anything else.
TEST(VillageRows, ServeAllThatClientsMaySend) {
    std::set<std::string_view> served, wished;
    // The insertion reports false for a name already there, so two rows for one message fail too.
    for (const VillageRow& row : VillageRows()) EXPECT_TRUE(served.insert(row.Message().Name()).second);
    // PrevCmd is tested first because it can be null, which must not be turned into a string_view.
    for (const CommandInfo& command : MultiplayerCommands::All())
        if (command.Sequence.PrevCmd && command.Sequence.PrevCmd == std::string_view("CmdGetVillageDesc") &&
            HasAnyFlag(command.AllowedSources, NetworkNodeType::Client))
            wished.insert(command.Name);
    EXPECT_EQ(served, wished);
}

struct VillageHostTest : testing::Test, World {};

/// A second answer would end the player's connection.
TEST_F(VillageHostTest, AnswersEachQuestionOnce) {
    Line line(*this, Join("Ann"));
    EXPECT_TRUE(line.Ask<ZR_MultiplayerCore::CmdLogEventDesc>([](auto&) {}));
    EXPECT_TRUE(line.Ask<ZR_MultiplayerCore::CmdLoadChannelChatDesc>([](auto&) {}));
    // A surplus answer would come after the first one, so the line is given time to receive it
    // before it is looked at.
    line.Sync();
    EXPECT_TRUE(line.IsOpen()) << *line.Goodbye;
}

TEST_F(VillageHostTest, WhoAsksWithoutEndHoldsUpNobody) {
    Line ann(*this, Join("Ann")), eve(*this, Join("Eve"));
    // Eve sends all her questions without waiting for a single answer, and before Ann says
    // anything. Ann's Sync must come through all the same.
    for (int i = 0; i < 5000; ++i) eve.Send<ZR_MultiplayerCore::CmdGetVillageDesc>();
    ann.Sync();
    EXPECT_TRUE(ann.IsOpen()) << *ann.Goodbye;
    // Ann may be served before the host gives up on Eve, so the end of Eve's line has to be waited
    // for.
    RunUntil([&] { return !eve.IsOpen(); });
    EXPECT_EQ(*eve.Goodbye, "NotValidated");
}

/// The data must survive if the host is killed afterwards.
TEST_F(VillageHostTest, KeepsWhatTimeBringsBeforeItTells) {
    const auto ann = Join("Ann");
    Line line(*this, ann);
    line.IgnoreTheRest();
    int32_t item = 0;
    line.On<ZR_MultiplayerCore::CmdPlayerEquipmentItemCreatedInSmithyDesc>(
        [&](auto& message) { item = message.Item->DBID; });
    Servers->Realm->Villages->In(ann.Info.ID, [](HostVillage& village) {
        village.VillageController->Smithy().StartProductionProcess(ItemToForge(village), GameTime(), 0);
    });
    // Time goes on in steps of a minute, and ends with the one in which the client hears of the
    // item. The ID 0 stands for not having heard yet.
    RunUntil([&] {
        Pass(1min);
        return item != 0;
    });
    // Reads from the store and not from the running host, right after the message has come. An
    // item told before it was saved would be missing here.
    EXPECT_TRUE(Servers->StoredVillages->Load(ann.Info.ID).PlayerEquipmentItems.Exists([&](const auto& known) {
        return known->DBID == item;
    }));
}

TEST_F(VillageHostTest, TellsWhatTheDiskHasTaken) {
    const auto ann = Join("Ann");
    // This Line is a temporary and ends with the statement, so Ann isn't connected while her
    // stored village is overwritten.
    const int32_t before = Line(*this, ann).Village->News.Count();
    // The text breaks off in the middle of a key, so it can't be read as JSON.
    Servers->Store->Put("villages", ann.Info.ID, "", "{\"VillageDesc\": {\"Sil");
    const Line line(*this, ann);
    // Ann still gets in, and finds exactly one more piece of news than before, as the last in the
    // list.
    ASSERT_EQ(line.Village->News.Count(), before + 1);
    EXPECT_EQ(line.Village->News.Last().NewsType(), ZR_Core::NewsType::MessageBoard);
}

TEST_F(VillageHostTest, PaysForFriendsFromOutsideAlsoAfterANewLogin) {
    const auto ann = Join("Ann");
    // The two tasks are taken in separate logins. Friends are reported only in the first, so the
    // reward for 1265 depends on what the host has kept of them.
    for (const int32_t id : {1264, 1265}) {
        Servers->Realm->Villages->In(ann.Info.ID, [=](HostVillage& village) {
            TaskController& tasks = *village.TaskController;
            // The task may already be there, for instance as the successor of the one before, and
            // is then left as it is.
            if (tasks.GeneralTasks().ContainsKey(id)) return;
            const auto desc = ZR_Core::Managers::BalanceManager::Instance().GeneralTaskDescs[id];
            tasks.CreateTask(tasks.CreateProgress(*desc, false));
        });
        Line line(*this, Servers->Accounts->Renew(ann.Info.ID));
        line.IgnoreTheRest();
        if (id == 1264)
            line.Await<CmdInvitedSocialFriendsAnswerDesc, CmdInvitedSocialFriendsDesc>([](auto& wish) {
                // Fifty different users, numbered from 1 to 50.
                for (int32_t user = 1; user <= 50; ++user) wish.InvitesVK.Add(base::Decimal(user));
            });
        line.Send<CmdTakeTaskRewardDesc>([=](auto& wish) { wish.TaskID = id; });
        line.Sync();
        // Two things are checked: the wish didn't cost Ann her connection, and the host has noted
        // the reward as taken.
        EXPECT_TRUE(line.IsOpen()) << *line.Goodbye;
        EXPECT_TRUE(Servers->Realm->Villages->In(
            ann.Info.ID, [=](HostVillage& village) { return village.TaskController->IsGeneralTaskRewardTaken(id); }));
    }
}

TEST_F(VillageHostTest, TellsPlayersWhenTheirAddressIsConfirmed) {
    const auto ann = Join("Ann");
    Line line(*this, ann);
    line.IgnoreTheRest();
    bool isTold = false;
    line.On<CmdProcessVillageActionDesc>([&](auto& message) {
        isTold = message.Actions.Exists([](auto& action) { return action.Type() == VillageActionType::ConfirmEmail; });
    });
    // LinkMail also wants the device, which is found through the token of Ann's login.
    const int64_t device = *Servers->Accounts->DeviceOf(ann.Info.ID, ann.Info.Token);
    EXPECT_EQ(Servers->Accounts->LinkMail(ann.Info.ID, "ann@mail.is", "longship", {}, device), TextMessage::None);
    line.Sync();
    EXPECT_TRUE(isTold);
}

/// Meanwhile, seasons, challenges, tasks and the smiths' work end.
TEST_F(VillageHostTest, WhoComesBackHasTheVillageOfHisHost) {
    // A fixed seed, 1 unless another is wished for, makes a failed run repeatable.
    BX::Core::RandomUtils::Seed(uint32_t(Wish("SEED", 1)));
    const auto ann = Join("Ann");
    // These are pauses between logins, not dates, so they add up: 154 days of pauses have gone by
    // before the last one of 400.
    for (const int32_t days : {0, 1, 5, 8, 40, 100, 400}) {
        SCOPED_TRACE(days);
        Pass(24h * days);
        // Both can be made only once the village has arrived, so the callback fills them on entry.
        // They are declared before the line and thus destroyed after it, which keeps them alive as
        // long as it can call them. The client in turn uses the copy, which therefore comes first.
        std::optional<TestVillage> own;
        std::optional<HostClient> his;
        Line line(*this, Servers->Accounts->Renew(ann.Info.ID), [&](Line& entered) {
            his.emplace(*this, entered, own.emplace(*entered.Village, base::Make<CardsControllerBase>()));
        });
        // Fails if the callback never ran, before the two optionals are dereferenced.
        ASSERT_TRUE(his);
        TestVillage& copy = *own;
        HostClient& client = *his;
        EXPECT_FALSE(line.Village->VillageDesc.FreeBlessingStarted); // otherwise the client wouldn't send it
        // False after the pauses of 0, 1 and 5 days, true from 8 days on.
        EXPECT_EQ(copy.VillageController->FreeBlessingShouldBeStartedAfterBattle, days >= 8);
        // First everything the host has sent is received, then the client catches up, and only
        // then are the two villages compared. Otherwise changes under way would show up as
        // differences.
        const auto compare = [&] {
            line.Sync();
            client.CatchUp();
            const auto sorted = [](VillageSessionDesc village) { // the client removes some tasks a moment later
                // Sorting by DescID on both sides makes the order of tasks irrelevant, while a
                // missing or different task is still found.
                std::ranges::sort(village.TasksDesc.TasksProgress, {}, &TaskProgressDesc::DescID);
                // The host doesn't send this, and may have started the current weekend's offer before this login.
                village.VillageDesc.PersonalOffersDesc.NextWeekendOfferStartTime = {};
                return Comparable(village);
            };
            const auto [mine, hosts] = Difference(sorted(copy.Packed()), sorted(VillageOf(ann)));
            EXPECT_EQ(mine, hosts);
        };
        compare();
        for (int32_t battle = 0; battle < 6; ++battle) client.Fight();
        std::string reason;
        for (const int32_t task : copy.TaskController->GeneralTasks().Keys()) // so that others of all types follow
            if (copy.TaskController->CanTakeTaskReward(task, reason)) client.TakeTaskReward(task);
        // The host's village picks the item, and the client starts the work on its own copy, so
        // both must be in the same state by now.
        client.Forge(Servers->Realm->Villages->In(ann.Info.ID, ItemToForge));
        // Three times eight hours make a day, with a comparison after each, so work begun above
        // can end while the player is online.
        for (int32_t second = 0; second < 3; ++second) {
            copy.Wait(8h);
            Servers->Realm->Tick();
            compare();
        }
        EXPECT_TRUE(line.IsOpen()) << *line.Goodbye;
    }
    // Shows that the pauses have led as far as the tasks for a season's best players; without one,
    // this type would have gone uncompared at the end.
    EXPECT_TRUE(VillageOf(ann).TasksDesc.TasksProgress.Exists(
        [](auto& task) { return task.TaskType() == TaskType::GeneralTaskChallengeSeasonTopN; }));
    EXPECT_THAT(Events, IsEmpty());
}

/// The player mustn't be disconnected because the store is full.
TEST_F(VillageHostTest, TakesApartWhatWaitsForRoom) {
    const auto ann = Join("Ann");
    Line line(*this, ann);
    const auto inVillage = [&](auto look) { return Servers->Realm->Villages->In(ann.Info.ID, look); };
    // Starts work in the first place of the smithy and returns its price, which the first
    // cancellation is measured against.
    const auto forge = [](HostVillage& village) {
        Smithy& smithy = village.VillageController->Smithy();
        smithy.StartProductionProcess(ItemToForge(village), GameTime(), 0);
        return smithy.TryGetProcessByIndex(0)->Cost();
    };
    const auto cancel = [&] {
        return line.Await<CmdSmithingProcessCancelledDesc, CmdCancelProductionProcessDesc>(
            [](auto& wish) { wish.BuildingType = VillageBuildingType::Smithy; });
    };
    const int32_t price = inVillage(forge);
    const auto share = cancel();
    ASSERT_TRUE(share) << *line.Goodbye;
    // Four fifths of the price come back: for 100 it would be 80, and 79 or 81 would pass as well
    // because of rounding.
    EXPECT_NEAR(share->ReturnedResourceCount, 0.8 * price, 1) << "of what is cancelled";

    // This time the work is finished, but the item has nowhere to go.
    inVillage([&](HostVillage& village) {
        forge(village);
        VillageController& owner = *village.VillageController;
        while (owner.InventoryEquip->HasAvailableSlot()) owner.InventoryEquip->ReserveSlot();
        // The slots must be taken before this: with one free, the finished item could move into
        // the inventory and leave nothing to cancel.
        owner.Smithy().TryGetProcessByIndex(0)->FinishInstantly(false);
        owner.Smithy().Tick();
    });
    const auto left = cancel();
    ASSERT_TRUE(left) << *line.Goodbye;
    // A finished item is taken apart into materials, and its place in the smithy becomes free.
    EXPECT_FALSE(left->ReturnedMaterials.empty());
    EXPECT_TRUE(
        inVillage([](HostVillage& village) { return village.VillageController->Smithy().Processes().empty(); }));
}

/// The smithy's page offers this.
TEST_F(VillageHostTest, UpgradesTheSmithyWhileItsItemsWaitForRoom) {
    const auto ann = Join("Ann");
    Line line(*this, ann);
    line.IgnoreTheRest();
    const auto inVillage = [&](auto look) { return Servers->Realm->Villages->In(ann.Info.ID, look); };
    // Silver and battle points come first, then the great hall is raised a level at once, and only
    // then does the smithy get its work. The inventory is filled last, after the item has been
    // begun.
    inVillage([](HostVillage& village) {
        VillageController& owner = *village.VillageController;
        owner.ChangeResourceCount(ResourceType::Silver, 1'000'000, {});
        owner.AddBattlePoints(100'000);
        owner.GreatHall().StartUpgrade();
        // The Ref holds the process until the call is over, even if the building lets go of it
        // when it ends.
        base::Ref(owner.GreatHall().UpgradeProcess())->FinishInstantly(false);
        owner.Smithy().StartProductionProcess(ItemToForge(village), GameTime(), 0);
        while (owner.InventoryEquip->HasAvailableSlot()) owner.InventoryEquip->ReserveSlot();
    });
    // Sends the wish as the player's game would, then asks the host whether the upgrade runs, as
    // no answer is awaited.
    const auto upgrade = [&] {
        line.Send<CmdUpgradeBuildingDesc>([](auto& wish) { wish.BuildingType = VillageBuildingType::Smithy; });
        line.Sync();
        return inVillage([](HostVillage& village) { return village.VillageController->Smithy().IsUpgrading(); });
    };
    // Gives the item time to be finished, so that it is waiting for a slot when the upgrade is
    // asked for.
    Pass(10h);
    EXPECT_TRUE(upgrade()) << *line.Goodbye;
}

/// The player's game reports it, and shows what is new.
TEST_F(VillageHostTest, EndsNoWorkWhileItsOwnerIsAway) {
    const auto ann = Join("Ann");
    const auto inVillage = [&](auto look) { return Servers->Realm->Villages->In(ann.Info.ID, look); };
    inVillage([](HostVillage& village) {
        village.VillageController->Smithy().StartProductionProcess(ItemToForge(village), GameTime(), 0);
    });
    Pass(10h);
    // Entering the village does nothing else here, but it happens after the work's time is up, and
    // must not end it.
    inVillage([](HostVillage&) {}); // another player looks at the village
    int32_t items = 0;
    // The handler is set on entry, before the constructor returns, so that a message sent right
    // after the login is counted too.
    Line line(*this, Servers->Accounts->Renew(ann.Info.ID), [&](Line& entered) {
        entered.IgnoreTheRest();
        entered.On<ZR_MultiplayerCore::CmdPlayerEquipmentItemCreatedInSmithyDesc>([&](auto&) { ++items; });
    });
    ASSERT_TRUE(line.Village);
    // The village sent at login still lists the work, although its time is long over. It ends only
    // after that, with Ann present: one message, and the smithy is empty.
    EXPECT_EQ(line.Village->VillageDesc.SmithyDesc.Processes.Count(), 1);
    line.Sync();
    EXPECT_EQ(items, 1);
    EXPECT_TRUE(
        inVillage([](HostVillage& village) { return village.VillageController->Smithy().Processes().empty(); }));
}

TEST_F(VillageHostTest, AnswersWhoCancelsWhatHasJustEnded) {
    const auto ann = Join("Ann");
    Line line(*this, ann);
    // Nothing was ever begun, which looks to the host like work that ended just before the wish
    // came. It has to answer with a refusal, here for forging and below for an upgrade, and not
    // stay silent or close the line.
    const auto forging = line.Await<CmdSmithingProcessCancelledDesc, CmdCancelProductionProcessDesc>(
        [](auto& wish) { wish.BuildingType = VillageBuildingType::Smithy; });
    ASSERT_TRUE(forging) << *line.Goodbye;
    EXPECT_FALSE(forging->CanceledSuccessfully);
    const auto upgrade = line.Await<CmdCancelUpgradeAnswerDesc, CmdCancelUpgradeDesc>(
        [](auto& wish) { wish.BuildingType = VillageBuildingType::Smithy; });
    ASSERT_TRUE(upgrade) << *line.Goodbye;
    EXPECT_FALSE(upgrade->CanceledSuccessfully);
}

TEST_F(VillageHostTest, KeepsTheTradersGiftAmongNewGoods) {
    const auto ann = Join("Ann");
    Line line(*this, ann);
    // Gives the offer's ID together with its goods, so that another free offer isn't mistaken for
    // the same gift. The pair of zeros means that there is none.
    const auto giftOf = [](const auto& answer) {
        const auto* const gift =
            answer->StoreSectionDesc.Assortment.Find([](const auto& offer) { return offer.IsFree(); });
        return gift ? std::pair(gift->ID, gift->Element.BalanceID) : std::pair(0, 0);
    };
    Servers->Realm->Villages->In(ann.Info.ID, [](HostVillage& village) {
        village.VillageController->ChangeResourceCount(ResourceType::Silver, 10'000, {});
    });
    const auto before = line.Ask<CmdGetKnorrEquipmentDesc>([](auto&) {});
    ASSERT_TRUE(before) << *line.Goodbye;
    // Without this, two answers with no gift at all would compare as equal below.
    ASSERT_NE(giftOf(before).first, 0) << "newcomers have one";
    const auto after = line.Ask<CmdRefreshKnorrEquipmentDesc>([](auto&) {});
    ASSERT_TRUE(after) << *line.Goodbye;
    EXPECT_EQ(giftOf(after), giftOf(before));
    // The gift keeps its place among the goods and isn't added on top of a full new set.
    EXPECT_EQ(after->StoreSectionDesc.Assortment.Count(), before->StoreSectionDesc.Assortment.Count());
}

TEST_F(VillageHostTest, TellsMembersOfTheGoldOfTheirClan) {
    const auto ann = Join("Ann");
    Line line(*this, ann);
    line.IgnoreTheRest();
    BXList<ZR_Core::BonusTransmitterDesc> bonuses;
    line.On<CmdGenerateVidezevudOfferingsAnswerDesc>([&](auto& message) { bonuses = message.Bonuses; });
    // The gold isn't paid out at once: the member is offered a bonus, and gets it by accepting.
    Servers->Realm->Clans->ChangeResource(ann.Info.ID, ResourceType::Premium, 50);
    line.Sync();
    ASSERT_EQ(bonuses.Count(), 1);
    EXPECT_EQ(bonuses[0].Reason, ReasonType::ClanGold);
    const auto goldOf = [&] {
        return Servers->Realm->Villages->In(ann.Info.ID,
                                            [](HostVillage& village) { return village.VillageController->Gold(); });
    };
    // Taken after the offer but before it is accepted, so the difference of 50 comes from the
    // acceptance alone.
    const int32_t before = goldOf();
    line.Send<CmdAcceptBonusesDesc>([&](auto& wish) { wish.Bonuses = {bonuses[0].ID}; });
    line.Sync();
    EXPECT_EQ(goldOf(), before + 50);
}

TEST_F(VillageHostTest, ServesAPlayerForAMonth) {
    BX::Core::RandomUtils::Seed(uint32_t(Wish("SEED", 1)));
    const auto ann = Join("Ann");
    Line line(*this, ann);
    ASSERT_TRUE(line.Village);
    // Starts from the village that the host sent at login. From here on it changes only through
    // the client's side, and every comparison tests that both still agree.
    TestVillage copy(*line.Village, base::Make<CardsControllerBase>());
    HostClient client(*this, line, copy);
    RandomPlayer player(copy, client);
    line.Sync();
    // The first Sync lets the host deal with the player's actions before the clock moves, the
    // second brings in what the new time has caused. The client then catches up.
    const auto pass = [&](base::TimeSpan time) {
        line.Sync();
        copy.Wait(time);
        line.Sync();
        client.CatchUp();
        // The copy does for itself what the command asks of the host; one without the other would
        // make the two differ.
        copy.VillageController->UpdatePrevVIPPoints();
        line.Send<CmdConfirmChangeVIPStatusDesc>();
    };
    // Returns the result because an ASSERT can't stand in a function that returns a value, and
    // would end only this lambda anyway. The callers assert on it, so the test stops at the first
    // difference, after EXPECT_EQ has shown it.
    const auto compare = [&] {
        line.Sync();
        const std::string host = Comparable(VillageOf(ann));
        const std::string mine = Comparable(copy.Packed());
        const auto [found, wanted] = Difference(mine, host);
        EXPECT_EQ(found, wanted);
        return found == wanted;
    };
    const bool isPatient = Wish("EACH", 0) != 0; // compares after each action
    for (int32_t day = 1; day <= Wish("DAYS", 30); ++day) {
        SCOPED_TRACE(day);
        // Ten battles with eight actions each and ten minutes after every action make 800 minutes,
        // or 13 hours and 20 minutes.
        for (int32_t battle = 0; battle < 10; ++battle) {
            client.Fight();
            for (int32_t i = 0; i < 8; ++i) {
                player.Act();
                pass(10min);
                ASSERT_TRUE(line.IsOpen()) << *line.Goodbye;
                if (isPatient) ASSERT_TRUE(compare());
            }
        }
        ASSERT_TRUE(compare());
        // The rest of the day, 10 hours and 40 minutes, passes in one piece, so the next round
        // starts 24 hours after this one.
        pass(24h - 10 * 80min);
    }
    EXPECT_THAT(Events, IsEmpty());
}

}
}
