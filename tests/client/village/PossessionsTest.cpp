/*
 * Drives the client's side of a village session while the test itself plays the host: it starts a
 * request or presses a button, feeds in the answer with Host->SendToClient, and then checks the
 * player's state. Requests are started before their answer is sent and awaited only after it,
 * because nothing else would complete them. Host->PopMessages returns the commands that the client
 * has sent, and some tests also call it just to drop earlier ones before a comparison. The tests
 * of news and luck use no session and work on plain values.
 */
#include "app/profile/Profile.h"
#include "app/texts/Numbers.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/CommunicationControllerClient.h"
#include "client/village/KnorrEquipmentControllerClient.h"
#include "client/village/LuckHelper.h"
#include "client/village/NewsModel.h"
#include "client/village/RateInfoControllerClient.h"
#include "client/village/SmileyControllerClient.h"
#include "client/village/TaskControllerClient.h"
#include "client/village/ViewedChatMessagesControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/VillageSessionTest.h"
#include "client/village/actions/CardActions.h"
#include "client/village/actions/FriendActions.h"
#include "client/village/actions/TradeActions.h"
#include "game/balance/BalanceManager.h"
#include "game/data/balance/CardBalance.h"
#include "game/data/kinds/ChatChannels.h"
#include "protocol/metagame/CardCommands.h"
#include "protocol/metagame/OfferCommands.h"
#include "protocol/metagame/SmileyCommands.h"
#include "protocol/metagame/TraderCommands.h"
#include "protocol/metagame/VillageActionCommands.h"
#include "screens/shared/prices/DiscreteConvertButton.h"
#include "village/items/InventoryEquip.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"
#include "village/trade/StoreController.h"

using namespace ZR_MultiplayerCore;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

/// What the player buys, uses, reads and is notified about.
struct PossessionsTest : VillageSessionTest {};

TEST_F(PossessionsTest, SmileysArePaidForWhenTheHostAnswers) {
    auto& smileys = PlayerEmotes();
    const auto loaded = smileys.GetSmileysAsync({});
    // Smiley 3 is for sale and not yet owned, while smiley 1 is in use, so the steps below can buy
    // 3 and then put it in the place of 1.
    Host->SendToClient<CmdGetSmileysAnswerDesc>([](auto& answer) {
        answer.AllPlayerSmileys = {SmileyType(1), SmileyType(2)};
        answer.UsedPlayerSmileys = {SmileyType(1)};
        answer.BuyableSmileys = {SmileyType(3)};
    });
    Await(loaded);
    // Adds the full price, so the purchase doesn't depend on the gold that the village starts
    // with. The amount to compare with is read afterwards, which keeps this gift out of the
    // difference.
    Village().ChangeResourceCount(ResourceType::Premium, smileys.SmileyPrice(), ResourceChangeReason::Tutorial);
    const int32_t gold = Village().Gold();
    const auto bought = smileys.BuyAsync(SmileyType(3), {});
    // The request is under way but unanswered, so a client that deducted the price on sending
    // would fail here.
    EXPECT_EQ(Village().Gold(), gold);
    Host->SendToClient<CmdBuySmileyAnswerDesc>([](auto& answer) { answer.Smiley = SmileyType(3); });
    Await(bought);
    EXPECT_EQ(Village().Gold(), gold - smileys.SmileyPrice());
    // The new smiley comes first and the replaced one second. The answer below is sent without any
    // fields filled in, so the list {3} has to follow from the arguments of this request.
    const auto request = smileys.AddWithReplacementToSmileysUsedInBattleAsync(SmileyType(3), SmileyType(1), {});
    Host->SendToClient<CmdAddToSmileysUsedInBattleAnswerDesc>();
    Await(request);
    EXPECT_THAT(smileys.UsedPlayerSmileys, ElementsAre(SmileyType(3)));
}

TEST_F(PossessionsTest, AnOfferIsCheaperOnceItHasBeenSeen) {
    constexpr auto Rurik = ZR_Core::PersonalOfferType::PremiumCharacterRurik;
    // Computes the price anew at each call, so the same expression can be compared before and
    // after the offer is viewed.
    const auto price = [&] { return Village().StoreController->GetStoreDescCost(Rurik, 1000, /*withOffers*/ true); };
    Host->SendToClient<CmdRegisterOfferDesc>([&](auto& offer) {
        offer.OfferType = Rurik;
        // The offer has to be still running when the price is asked for, or there would be no
        // discount to see.
        offer.FinishTime = Environment->UtcNow().AddHours(1);
    });
    // Registering the offer isn't enough: until it has been viewed, the full price applies.
    EXPECT_EQ(price(), 1000);
    PlayerActions::SendPersonalOfferViewed(Rurik);
    EXPECT_EQ(price(), 800); // the balance sets a discount of 20% for this hero
    PlayerActions::SetInstantOfferViewed(ZR_Core::PersonalOfferType::IAPInstantGold);
    // The exact list also shows that neither registering the offer nor asking for the price has
    // sent a command.
    EXPECT_THAT(Host->PopMessages(),
                ElementsAre(StartsWith("CmdViewPersonalOfferDesc"), StartsWith("CmdViewInstantOfferDesc")));
}

TEST_F(PossessionsTest, TheTraderRenewsTheirGoods) {
    auto& equipment = PlayerEquipmentStore();
    const auto loaded = equipment.GetAssortment({});
    Host->SendToClient<CmdGetKnorrEquipmentAnswerDesc>([&](auto& answer) {
        answer.NextRefreshTime = Environment->UtcNow().AddHours(5);
        // Prices are derived from the IDs: 30 * (7 - 7) = 0 for the first slot and 30 * (8 - 7) =
        // 30 for the second. One free slot is needed for HasFreeElement, and one with a price for
        // the purchase.
        for (const int32_t id : {7, 8}) {
            auto& slot = answer.StoreSectionDesc.Assortment.Add({});
            slot.ID = id;
            slot.DiscountPrice = 30 * (id - 7); // the first one is free
        }
    });
    Await(loaded);
    EXPECT_TRUE(equipment.HasFreeElement());
    const int32_t silver = Village().Silver();
    const auto bought = equipment.Buy(equipment.Assortment[1], {});
    // The command names the slot by its ID, 8, and not by its index in the assortment, 1.
    EXPECT_THAT(Host->PopMessages(), testing::Contains(StartsWith(R"(CmdBuyEquipmentDesc {"ID":8)")));
    // The host chooses the ID of the bought item, and the inventory must then know the item by
    // that number.
    Host->SendToClient<CmdBuyEquipmentAnswerDesc>([](auto& answer) { answer.EquipmentItemDesc->DBID = 990; });
    Await(bought);
    EXPECT_TRUE(Village().InventoryEquip->HasUnequippedItem(990));
    EXPECT_EQ(Village().Silver(), silver - 30);
    // A bought slot stays in the assortment and is only marked, so the indices of the other slots
    // don't shift.
    EXPECT_TRUE(equipment.Assortment[1].Bought);
    EXPECT_FALSE(equipment.Assortment[0].Bought);

    const auto renewed = equipment.Refresh({});
    // The host reports what the refresh has cost. With 30 for the item and 4 for this, the silver
    // is down by 34 in the end. The answer brings no goods, so the old assortment must be gone
    // rather than kept.
    Host->SendToClient<CmdRefreshKnorrEquipmentAnswerDesc>([](auto& answer) { answer.UsedResourceCount = 4; });
    Await(renewed);
    EXPECT_THAT(equipment.Assortment, IsEmpty());
    EXPECT_EQ(Village().Silver(), silver - 34);
    EXPECT_EQ(equipment.NextRefreshTime, Environment->UtcNow().AddHours(5));
}

TEST_F(PossessionsTest, CardsAreReceivedAndUsed) {
    auto& cards = PlayerCardList();
    std::vector<CardType> usedCards;
    cards.EventCardActivate += [&](const CardDesc& card) { usedCards.push_back(card.Type()); };
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    Host->SendToClient<CmdAddCardToPlayerDesc>([&](auto& message) {
        // Adds a single card, made from the first Material settings in the balance; once the
        // message has a card, the remaining settings are skipped. Taking the ID from the balance
        // ensures that the card refers to settings that exist.
        for (const auto& settings : balance.CardsSettings) {
            if (settings->Type() != CardType::Material || !message.Cards.empty()) continue;
            CardDesc& card = message.Cards.Add({});
            card.SetType(CardType::Material);
            card.Card->ID = 12;
            card.Card->SettingsID = settings->ID;
        }
    });
    // Stops the test if the balance had no such settings, since the card with ID 12 is looked up
    // next.
    ASSERT_EQ(cards.PlayerCards().Count(), 1);
    for (int taps = 0; taps < 2; ++taps) PlayerActions::ApplyCard(cards.GetPlayerCardByID(12), nullptr);
    EXPECT_THAT(Host->PopMessages(), ElementsAre(StartsWith("CmdApplyCardDesc"))) << "the second tap does nothing";
    const auto answer = [&](int32_t id, ApplyCardError error) {
        Host->SendToClient<CmdApplyCardAnswerDesc>([&](auto& message) {
            message.CardID = id;
            message.Error = error;
            message.SetCardType(CardType::Material);
        });
    };
    // A refused card stays with the player, and an answer about card 13, which the player doesn't
    // have, changes nothing. Only the successful answer for card 12 removes it.
    answer(12, ApplyCardError::CommonError);
    answer(13, ApplyCardError::NoError);
    EXPECT_EQ(cards.PlayerCards().Count(), 1);
    answer(12, ApplyCardError::NoError);
    EXPECT_THAT(cards.PlayerCards(), IsEmpty());
    // Two taps and three answers have raised the event just once.
    EXPECT_THAT(usedCards, ElementsAre(CardType::Material));

    // This message lists no cards, so the store is empty while the time and the number of paid
    // refreshes are taken over.
    Host->SendToClient<CmdUpdateCardsStoreDesc>([&](auto& store) {
        store.NextUpdateCardsStoreTime = Environment->UtcNow().AddHours(2);
        store.PaidRefreshCount = 3;
    });
    EXPECT_THAT(cards.StoreCards(), IsEmpty());
    EXPECT_EQ(cards.NextUpdateCardsStoreTime(), Environment->UtcNow().AddHours(2));
    EXPECT_EQ(cards.PaidRefreshCount(), 3);
}

TEST_F(PossessionsTest, TasksAskForAttentionUntilAllRewardsAreTaken) {
    auto& tasks = *Session->TaskController;
    auto& settings = Profile::Instance().MiscSettings;
    std::vector<base::Ref<Tasks::Task>> completedTasks;
    // Picks the first two general tasks of the balance. Two are needed to show that one reward
    // still waiting keeps the attention flag on.
    for (const auto& [id, desc] : ZR_Core::Managers::BalanceManager::Instance().GeneralTaskDescs) {
        if (completedTasks.size() == 2 || !IsGeneralTask(desc->TaskType())) continue;
        tasks.CreateTask(tasks.CreateProgress(*desc, /*premium*/ false));
        completedTasks.push_back(tasks.GetTaskByID(id));
    }
    // Writing the score directly completes the tasks without going through the controller, so the
    // test raises the events itself.
    for (const auto& task : completedTasks) task->Progress.CurrentScore = task->GoalScore();
    tasks.EventTaskCompleted.SafeInvoke(*completedTasks[0]);
    EXPECT_TRUE(settings.GeneralTaskAttentionEnabled);
    EXPECT_FALSE(settings.DailyTaskAttentionEnabled);
    tasks.EventTaskRewardTaken.SafeInvoke(*completedTasks[0], {});
    // The second task is complete and its reward hasn't been taken, so the flag stays on.
    EXPECT_TRUE(settings.GeneralTaskAttentionEnabled);
    completedTasks[0]->Progress.CurrentScore = 0; // in the game, the task is removed with its reward
    // The second task still has its full score at this point, so the flag can be expected to clear
    // only because the task named by the event no longer counts.
    tasks.EventTaskRewardTaken.SafeInvoke(*completedTasks[1], {});
    EXPECT_FALSE(settings.GeneralTaskAttentionEnabled);
}

/// The host has begun the next event, but the client's clock is a second behind.
TEST_F(PossessionsTest, TheTaskOfTheNextEventReplacesThatOfTheLast) {
    auto& tasks = *Session->TaskController;
    const auto& desc = *ZR_Core::Managers::BalanceManager::Instance().GeneralTaskDescs[1305];
    tasks.CreateTask(tasks.CreateProgress(desc, /*premium*/ false));
    // Moves the clock exactly to the end of the current period, so that the progress created next
    // belongs to the following one.
    Environment->Clock.Advance(Tasks::Task::GetActivePeriod(desc, GameTime()).Finish - GameTime());
    const auto next = tasks.CreateProgress(desc, /*premium*/ false);
    // Returns to the last second of the old period, where the client still considers the old task
    // current when the new one arrives under the same ID.
    Environment->Clock.Advance(-1s);
    Session->Tick();
    tasks.CreateTask(next);
    // The ticks happen one second before the change of period, exactly at it, and one second
    // after. The new task must survive all three, neither removed as not yet active nor replaced
    // by a fresh one.
    for (int i = 0; i < 3; ++i) {
        Session->Tick();
        ASSERT_TRUE(tasks.GeneralTasks().ContainsKey(desc.ID)) << i;
        // Comparing the records as text covers the whole progress instead of a few chosen fields.
        EXPECT_EQ(base::RecordText(tasks.GetTaskByID(desc.ID)->Progress), base::RecordText(next));
        Environment->Clock.Advance(1s);
    }
}

TEST_F(PossessionsTest, TheHostIsToldWhichRatingsWereSeen) {
    auto& rates = *Session->RateInfoControllerClient;
    Host->SendToClient<CmdRateInfoDesc>([](auto& message) {
        for (const int32_t sender : {1, 2, 3}) message.Info.Add({.SenderAccountID = sender, .IsViewed = sender == 2});
    });
    EXPECT_EQ(rates.AllRateList().Count(), 3);
    // This list leaves out ratings already seen, so it holds those of senders 1 and 3. Once 1 is
    // marked as seen, 3 moves to the front.
    ASSERT_EQ(rates.RateInfoList().Count(), 2);
    rates.SetRateInfoViewed({rates.RateInfoList()[0]});
    EXPECT_EQ(rates.RateInfoList().Count(), 1);
    EXPECT_EQ(rates.RateInfoList()[0].SenderAccountID, 3);
    // The ratings were given no battle, which the command shows as -1.
    EXPECT_THAT(Host->PopMessages(),
                ElementsAre(StartsWith(R"(CmdSetRateInfoViewedDesc {"Info":[{"BattleID":-1,"SenderAccountID":1)")));
}

/// The player has left the battle early, so their ratings of other players have to wait.
TEST_F(PossessionsTest, RatingsAreSentOnceTheHostHasSettledTheBattle) {
    auto& pending = Profile::Instance().MiscSettings.PendingAccountRates;
    pending = {{.BattleID = 7, .ReceiverAccountID = 2}, {.BattleID = 8, .ReceiverAccountID = 3}};
    // Drops earlier commands, so a command found below must have been sent because the battle
    // ended.
    Host->PopMessages();
    Host->SendToClient<CmdProcessVillageActionDesc>([](auto& message) {
        const auto battleEnd = base::Make<VillageActionBattleEndData>();
        battleEnd->BattleID = battleEnd->ReplayInfoDesc.BattleId = 7;
        message.Actions.Add({PlayerSession().AccountID, battleEnd});
    });
    EXPECT_THAT(Host->PopMessages(), testing::Contains(StartsWith(R"(CmdRateAccountsDesc {"Descs":[{"BattleID":7)")));
    // Only the rating for battle 7 has been sent and removed; the one for battle 8 waits for the
    // end of its own battle.
    ASSERT_EQ(pending.Count(), 1);
    EXPECT_EQ(pending[0].BattleID, 8);
    // The list is held by the profile singleton and not by the session, so the remaining entry is
    // cleared for later tests.
    pending.Clear();
}

TEST_F(PossessionsTest, MessagesOfTheGroupCountUntilTheyAreRead) {
    auto& viewedMessages = *Session->ViewedChatMessagesControllerClient;
    auto& chats = *Session->CommunicationController;
    Session->InitCommunicationController(TestVillage::LoadStored());
    ZR::MetagameService::Chats::ChannelDesc channel;
    channel.ID = 50;
    channel.ChannelType = ZR::MetagameService::Chats::ChannelType::BattleGroup;
    // The channel has to be known before messages for it arrive, and its type decides which call
    // to ViewMessages marks them as read.
    chats.OnReceiveChannelCreated(channel, {Session->AccountID});
    // All messages share one sender, which lets a single blacklisting at the end affect every one
    // of them.
    const auto say = [&](int32_t id, int32_t channelID) {
        ZR::MetagameService::Chats::ChatMessageDto message;
        message.Id = id;
        message.ChannelId = channelID;
        message.Sender.AccountId = 70001;
        chats.OnReceiveChannelMessage(message);
    };
    say(5, 50); // arrives before message 4, which is still being loaded
    say(4, 50);
    EXPECT_EQ(viewedMessages.GetCountOfNotViewedPrivateMessages(), 2);
    // Reading the clan's channel must not touch the count of the group's messages.
    viewedMessages.ViewMessages(ChatChannelType::Clan);
    EXPECT_EQ(viewedMessages.GetCountOfNotViewedPrivateMessages(), 2);
    viewedMessages.ViewMessages(ChatChannelType::BattleGroup);
    // Messages 4 and 5 have been read by now, so only this one counts.
    say(6, 50);
    EXPECT_EQ(viewedMessages.GetCountOfNotViewedPrivateMessages(), 1);
    PlayerActions::AddToBlackList(70001);
    EXPECT_EQ(viewedMessages.GetCountOfNotViewedPrivateMessages(), 0);
    EXPECT_THAT(chats.GetChannelMessages(50), testing::IsEmpty()) << "earlier messages are removed too";
}

TEST(News, OnlyModifiedItemsReplaceExistingOnes) {
    const auto item = [](int32_t id, ZR_Core::NewsType type) {
        ZR_Core::NewsLocalizedDesc news;
        news.ID = id;
        news.SetNewsType(type);
        return news;
    };
    using enum ZR_Core::NewsType;
    NewsModel news({item(1, Promotion), item(2, MessageBoard)});
    // The items to add, the modified ones, and the IDs to delete. Item 1 exists already, and there is no item 9.
    news.UpdateNews({item(1, Maintenance), item(3, Maintenance)}, {item(3, Philosophy)}, {9});
    // Item 1 was also in the list of items to add, but an existing item isn't overwritten that way
    // and keeps its type.
    EXPECT_EQ(news.News()[0].NewsType(), Promotion);
    // Item 3 is added as Maintenance and modified in the same update, so additions must be applied
    // first. It comes second here because item 2 is kept apart, with the message board.
    EXPECT_EQ(news.News()[1].NewsType(), Philosophy);
    EXPECT_EQ(news.MessageBoardNews().Count(), 1);
    // Items 1, 2 and 3 are held, and leaving out item 1 gives 2. The message board is therefore
    // included in the count, and an unknown ID doesn't lower it.
    EXPECT_EQ(news.GetNewsCount({1, 7}), 2); // without item 1; there is no item 7
}

TEST(Luck, RisesFromAllOnesToAllSixes) {
    BXList<ZR_Core::CharacterLevelUpDesc> levels;
    // Without any levels there are no dice and the possible range is zero, so the result must be 0
    // and not a division by zero.
    EXPECT_EQ(LuckHelper::GetLuckForStatsSlot(levels, SlotStatsInfoType::Damage), 0);
    // These dice show 7 points more than four ones. Four sixes would show 20 more, which is 100%.
    for (const int32_t dice : {6, 3, 1, 1}) levels.Add({.DamageDiceValue = dice});
    // The dice add up to 11, which is 7 above the minimum of 4. The maximum of 24 is 20 above it,
    // and 7 / 20 is 35%.
    EXPECT_EQ(LuckHelper::GetLuckForStatsSlot(levels, SlotStatsInfoType::Damage), 35);
}

/// The button shows the price, and asks for confirmation. The host may charge less.
TEST_F(PossessionsTest, TheHostDecidesThePriceOfSilver) {
    ScreenTest::Show("", R"({ "name": "offer", "template": "templates/ui/kit/button", "components": [
        { "type": "DiscreteConvertButton", "_title": "@offer/text", "_sourceCount": { "m_spriteText": "@source" }, "_targetCount": { "m_spriteText": "@target" } } ] },
        { "name": "source", "components": [ { "type": "SpriteText" } ] },
        { "name": "target", "components": [ { "type": "SpriteText" } ] })");
    auto& button = GetComponent<DiscreteConvertButton>("offer");
    const auto offer =
        Balance().ResourceConversionRates[ResourceConversionPair::SilverForGold]->DiscreteConversionDesc[0];
    button.SetDesc(offer);
    EXPECT_EQ(GetComponent<ZRText>("text").Text(), "Silver: " + Numbers::FormatGrouped(offer.Target));
    EXPECT_EQ(GetComponent<SpriteText>("source").Text(), Numbers::FormatGrouped(offer.Source));
    const auto press = [&](int32_t gold) {
        // Changes the gold by the difference, so the player has exactly the given amount whatever
        // they had before.
        Village().ChangeResourceCount(ResourceType::Premium, gold - Village().Gold(), ResourceChangeReason::Tutorial);
        ScreenTest::Tap("offer");
        WaitForBoard();
        return GetShownType();
    };
    // One gold too few leads to a different board and no purchase. It has to be hidden before the
    // next press can show the confirmation.
    EXPECT_EQ(press(offer.Source - 1), UIMessageBoardType::NotEnoughtGoldToConvertSilver);
    Hide();
    EXPECT_EQ(press(offer.Source), UIMessageBoardType::ConfirmBuy);
    const int32_t silver = Village().Silver();
    // Clears earlier commands, since the check after the tap expects the conversion to be the only
    // one.
    Host->PopMessages();
    Tap(0);
    EXPECT_THAT(Host->PopMessages(), ElementsAre(StartsWith("CmdDiscreteConvertResourceDesc")));
    // Input stays blocked until the host answers, so the player can't start a second conversion
    // meanwhile.
    EXPECT_FALSE(IsInputFree());
    Host->SendToClient<CmdDiscreteConvertResourceAnswerDesc>(
        [&](auto& answer) { answer.SourceResourceAmount = offer.Source - 2; });
    WaitForBoard();
    RunPendingWork();
    EXPECT_EQ(Village().Gold(), 2);
    EXPECT_EQ(Village().Silver(), silver + offer.Target);
    EXPECT_TRUE(IsInputFree());
}

}
