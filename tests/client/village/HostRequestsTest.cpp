#include "client/village/CardsControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/VillageSessionTest.h"
#include "client/village/deeds/BuildingDeeds.h"
#include "client/village/deeds/ChatDeeds.h"
#include "client/village/deeds/CraftDeeds.h"
#include "client/village/deeds/FriendDeeds.h"
#include "client/village/deeds/GroupDeeds.h"
#include "client/village/deeds/HeroDeeds.h"
#include "client/village/deeds/TradeDeeds.h"
#include "game/balance/BalanceManager.h"
#include "game/data/balance/CardBalance.h"
#include "game/data/kinds/EffectTypes.h"
#include "protocol/metagame/BattleGroupCommands.h"
#include "protocol/metagame/ChatCommands.h"
#include "protocol/metagame/FriendCommands.h"
#include "protocol/metagame/ProductionCommands.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/StatisticCommands.h"
#include "protocol/metagame/TraderCommands.h"
#include "screens/shared/prices/StoreCharacterInfoUtils.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/Videzevud.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"

using namespace ZR_MultiplayerCore;
using Duskel::Async::Task;
using testing::ElementsAre;
using testing::IsEmpty;
using ZR_Core::Managers::BalanceManager;

namespace {

/// Requests for which the player has to wait. Whatever the host does, the input must be unblocked afterwards.
struct HostRequestsTest : VillageSessionTest {
    /// Returns the task's error, or an empty text.
    std::string EndOf(const Task<>& task) {
        try {
            Await(task);
            return "";
        } catch (...) {
            const auto* const error = base::ErrorAs<base::Exception>(std::current_exception());
            return base::TypeName(error ? typeid(*error) : typeid(void));
        }
    }
    RecipeDesc Sword() {
        RecipeDesc recipe = *Village().Smithy().Recipes()[0];
        recipe.Materials = {{.Type = MaterialType::Metal, .Quality = MaterialQuality::Ordinary, .Count = 2}};
        return recipe;
    }
    int32_t Forging() { return Village().Smithy().Processes().Count(); }
    base::CancellationSource Patience;
};

TEST_F(HostRequestsTest, TheSmithBeginsWhenTheHostSaysWhen) {
    const auto forge = Deeds::SmithyStartProductionProcess(Sword(), nullptr, Patience.Token());
    EXPECT_FALSE(IsInputFree());
    EXPECT_EQ(Forging(), 0);
    EXPECT_EQ(Host->Told().size(), 1u);
    Host->Say<CmdStartSmithingProcessAnswerDesc>([&](auto& answer) { answer.StartTime = World->UtcNow(); });
    EXPECT_EQ(EndOf(forge), "");
    EXPECT_EQ(Forging(), 1);
    EXPECT_TRUE(IsInputFree());
}

TEST_F(HostRequestsTest, ACardIsUsedUpWithTheWork) {
    CardDesc card;
    card.SetType(CardType::RethrowDice);
    card.Card->ID = 12;
    card.Card->SettingsID = BalanceManager::Instance().CardsSettings[0]->ID;
    Session->CardsController().AddCardToPlayer(card);
    const auto forge = Deeds::SmithyStartProductionProcess(Sword(), card.Card.Get(), Patience.Token());
    EXPECT_THAT(Host->Told(), ElementsAre(testing::HasSubstr(R"("CardList":[12])")));
    Host->Say<CmdStartSmithingProcessAnswerDesc>();
    EXPECT_EQ(EndOf(forge), "");
    EXPECT_THAT(Session->CardsController().PlayerCards(), IsEmpty());
}

TEST_F(HostRequestsTest, NobodyIsToldOfWorkThatTheHostDoesNotBegin) {
    const auto forge = [&] { return Deeds::SmithyStartProductionProcess(Sword(), nullptr, Patience.Token()); };
    const auto silence = forge();
    Patience.Cancel();
    EXPECT_EQ(EndOf(silence), "");
    EXPECT_TRUE(IsInputFree());

    Patience = {};
    const auto lost = forge();
    const auto replay = Deeds::SharedReplay("Look!", 5);
    Host->Leave();
    EXPECT_EQ(EndOf(lost), "");
    EXPECT_EQ(EndOf(replay), "");
    EXPECT_TRUE(IsInputFree());
    EXPECT_EQ(EndOf(forge()), "") << "he isn't there";
    EXPECT_TRUE(IsInputFree());
    EXPECT_EQ(Forging(), 0);
}

TEST_F(HostRequestsTest, OthersHearWhyTheyDoNotGetTheirThings) {
    for (const RuneType type : base::EnumValues<RuneType>()) Village().InventoryJunk->AddRunes(type, 50);
    const int32_t runes = Village().InventoryJunk->GetRune(RuneType::Ordinary)->Count;
    const auto refused = Deeds::StartRunespellProcess(CharacterEffectType::Life01, 1);
    Host->Say<CmdStartRunespellProcessAnswerDesc>(
        [](auto& answer) { answer.DisallowReason = NotAllowedToStartRunespellReason::NotEnoughMoney; });
    EXPECT_EQ(EndOf(refused), "");
    EXPECT_EQ(refused.GetResult(), NotAllowedToStartRunespellReason::NotEnoughMoney);
    EXPECT_EQ(Village().InventoryJunk->GetRune(RuneType::Ordinary)->Count, runes);

    Village().Videzevud().SyncChestsState({{.State = ChestState::Closed}}, 1, base::TimeSpan::FromHours(5));
    const auto chest = Deeds::CollectChest(0);
    Host->Leave();
    EXPECT_EQ(EndOf(chest), "BX.Network.CommandRequestException");
}

TEST_F(HostRequestsTest, AChestOfTheLastDayLeavesThoseOfTodayAsTheyAre) {
    const auto tellChests = [&](ChestState state) {
        Host->Say<CmdGenerateVidezevudOfferingsAnswerDesc>(
            [=](auto& chests) { chests.AllChests = {{.Silver = 70, .Level = 0, .State = state}}; });
    };
    const int32_t silver = Village().Silver();
    for (const auto todays : {ChestState::Closed, ChestState::Locked}) {
        tellChests(ChestState::Closed);
        const auto chest = Deeds::CollectChest(0);
        Host->Say<CmdCollectVidezevudOfferingsAnswerDesc>([](auto& answer) { answer.CollectedChest.Silver = 70; });
        tellChests(todays); // before the client continues
        EXPECT_EQ(EndOf(chest), "");
        const bool isToday = todays == ChestState::Closed;
        EXPECT_EQ(Village().Videzevud().AllChests()[0].State, isToday ? ChestState::Opened : ChestState::Locked);
    }
    EXPECT_EQ(Village().Silver(), silver + 140);
}

TEST_F(HostRequestsTest, TheLastStatisticStaysUntilTheNextCame) {
    const auto ask = [&](int32_t place) {
        const auto answer = Deeds::UpdatePlayerStatistic(70001, Patience.Token());
        if (place < 0)
            Host->Leave();
        else
            Host->Say<CmdUpdatePlayerStatisticAnswerDesc>(
                [&](auto& message) { message.GlobalPlayerLeaderboardPosition.CurPosition = place; });
        return EndOf(answer);
    };
    EXPECT_EQ(ask(5), "");
    EXPECT_NE(ask(-1), "");
    EXPECT_EQ(Session->LastPlayerStatisticAnswer->GlobalPlayerLeaderboardPosition.CurPosition, 5);
}

// ---- Requests that are answered by another message

TEST_F(HostRequestsTest, InputIsFreeWhenNoAnswerCanCome) {
    const int32_t hero = Village().Arsenal().Characters().begin()->Key;
    Village().Arsenal().AddValor(hero, 3000);
    Village().Arsenal().IncreaseCurrentCharactersThrowDicesAttempts(3);
    const std::function<void()> deeds[] = {
        [&] { Deeds::ThrowDices(hero, ThrowMode::All); },
        [&] { Deeds::ConvertResource(ResourceConversionPair::SilverForGold, 100, "", nullptr); },
        [&] { Deeds::InviteFriend(70001); },
        [&] { Deeds::AddFriendFromClient(70001); },
        [&] { Deeds::InviteToBattleGroup(70001, "Bo"); },
    };
    std::vector<std::string> taken;
    Session->EventCmdDescSended +=
        [&](const auto& message) { taken.push_back(std::string(message->TypeInfo().Name())); };
    Session->SetInvokeActionImplementation();
    for (const auto& deed : deeds) {
        deed();
        EXPECT_TRUE(IsInputFree()) << "the tutorial has taken it";
    }
    EXPECT_THAT(taken, ElementsAre("CmdThrowDiceDesc", "CmdConvertResourceDesc", "CmdInviteFriendDesc",
                                   "CmdAddFriendDesc", "CmdInviteInBattleGroupDesc"));
    EXPECT_THAT(Host->Told(), IsEmpty());
    Session->SetSendToHostImplementation();
    for (const auto& deed : deeds) {
        deed();
        EXPECT_FALSE(IsInputFree());
    }
    Host->Leave();
    EXPECT_TRUE(IsInputFree());
    for (const auto& deed : deeds) deed();
    EXPECT_TRUE(IsInputFree()) << "the host has gone";
}

TEST_F(HostRequestsTest, WhatOthersBlockStaysBlocked) {
    Deeds::InviteFriend(70001);
    Host->Say<CmdFriendOperationAnswerDesc>([](auto& answer) { answer.OperationType = FriendOperationType::Invite; });
    UIManager::BlockUI();
    Host->Leave();
    EXPECT_FALSE(IsInputFree());
    UIManager::UnblockUI();
}

TEST_F(HostRequestsTest, TheEndOfTheVillageFreesTheInput) {
    int32_t told = 0;
    Deeds::ConvertResource(ResourceConversionPair::SilverForGold, 100, "", [&] { ++told; });
    Session->DeInit();
    EXPECT_TRUE(IsInputFree());
    Host->Told();
    Session->Tell<CmdFindFriendsByBattleDesc>();
    EXPECT_THAT(Host->Told(), IsEmpty());
    CmdConvertResourceAnswer::EventExecute.SafeInvoke();
    EXPECT_EQ(told, 0);
}

TEST_F(HostRequestsTest, AGroupIsLeftBeforeTheNextBegins) {
    const int32_t me = Village().AccountID;
    std::vector<std::string> told;
    Session->EventLeaveBattleGroup += [&](int32_t group) { told.push_back("left " + base::ToText(group)); };
    Session->EventBattleGroupStateUpdated += [&] { told.push_back("in " + base::ToText(Village().BattleGroupID)); };
    const auto join = [&](int32_t id) {
        BattleGroupDesc group;
        group.BattleGroupID = id;
        group.AdminPlayerID = me;
        for (const int32_t player : {me, 70001}) group.Players.Add(player, {.AccountID = player});
        Session->AcceptInviteInBattleGroup(group);
    };
    join(5);
    EXPECT_TRUE(Deeds::IsGroupAdmin());
    Session->LeaveBattleGroup(70001);
    EXPECT_THAT(std::exchange(told, {}), ElementsAre("in 5"));
    join(6);
    EXPECT_THAT(told, ElementsAre("in -1", "left 5", "in 6"));
}

// ---- The order of local changes and messages

TEST_F(HostRequestsTest, TheHostIsToldInTheRightMoment) {
    Arsenal& arsenal = Village().Arsenal();
    const auto hero = arsenal.DrakkarCharacters().begin()->Value;
    std::string order;
    Host->WhenTold = [&] { order += "told "; };
    const auto expect = [&](const char* expected, const std::function<void()>& deed) {
        order.clear();
        deed();
        EXPECT_EQ(order, expected);
    };
    Village().ChangeResourceCount(ResourceType::Silver, 10'000, ResourceChangeReason::Tutorial);
    Village().EventSilverChanged += [&](int32_t, int32_t, const auto&) { order += "paid "; };
    arsenal.EventCharacterRemoved += [&](auto&, float) { order += "gone "; };
    Session->EventRemoveCharacter += [&](int32_t id) { order += arsenal.IsMyCharacter(id) ? "going " : "? "; };
    arsenal.EventCharactersChanged += [&](auto&) { order += "moved "; };
    arsenal.EventCharacterResetProgress += [&](auto&, int32_t) { order += "reset "; };
    expect("told paid ",
           [&] { Deeds::BuyCharacter(StoreCharacterInfoUtils::CreateDefault(CharacterType::Swordsman)); });
    expect("moved told ", [&] { Deeds::MoveCharacters({}, {hero->DBID}); });
    expect("reset told ", [&] { Deeds::ResetCharacterProgress(hero->DBID); });
    expect("going gone moved told ", [&] { Deeds::RemoveCharacter(hero->DBID); });
}

}
