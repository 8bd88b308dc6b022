/*
 * Runs the game servers inside the test process and plays a client against them. A
 * ServerConnection logs in, receives the village and passes later messages to the registered
 * handlers. A BareClient applies those messages to its own copy of the village; its actions send a
 * request, wait for the answer and repeat the host's outcome on the copy, so that tests can
 * compare both sides. The servers use the test's thread, which is why waiting means running that
 * thread until a condition holds.
 */
#include "servers/village/HostClient.h"

#include "core/utils/DefaultCrypter.h"
#include "game/balance/BalanceManager.h"
#include "net/websockets/WebSocketClient.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/AdvertCommands.h"
#include "protocol/metagame/CardCommands.h"
#include "protocol/metagame/ChallengeCommands.h"
#include "protocol/metagame/CharacterCommands.h"
#include "protocol/metagame/ContainerCommands.h"
#include "protocol/metagame/ItemCommands.h"
#include "protocol/metagame/OfferCommands.h"
#include "protocol/metagame/RaidCommands.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/SeasonCommands.h"
#include "protocol/metagame/SquadCommands.h"
#include "protocol/metagame/StatisticCommands.h"
#include "protocol/metagame/TaskCommands.h"
#include "protocol/metagame/VillageActionCommands.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/challenges/ChallengeController.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/player/RandomBattle.h"
#include "village/session/GameTime.h"
#include "village/session/RaidController.h"
#include "village/tasks/TaskController.h"
#include "village/trade/AdsController.h"
#include "village/trade/PersonalOffersController.h"

namespace GameServers::test {

using namespace ZR_MultiplayerCore;
using namespace BX::Network;
using base::Ref;
using BX::Network::test::MainThread;

// The servers get the test's own context as their thread, so their work goes on while a test runs
// it, for example in RunUntil. A single hash iteration keeps the accounts quick to create.
// SetsGameTime makes the servers the source of the global game time, which the destructor has to
// take back.
TestServers::TestServers(std::optional<Battles::Settings> battles) {
    Servers.emplace(GameServers::Servers::Options{.Content = "content",
                                                  .Thread = base::Ref(base::SyncContext::Current()),
                                                  .Accounts = {.HashIterations = 1},
                                                  .Battles = std::move(battles),
                                                  .SetsGameTime = true});
}
// Stopping is asynchronous and needs this thread, so it must be finished before the servers are
// destroyed. The global time controller is replaced last, because the game time comes from the
// servers up to then.
TestServers::~TestServers() {
    RunUntil(Servers->StopAsync());
    Servers.reset();
    // Until now, the game time came from the servers.
    BX::Core::SingletonManual<ITimeController>::SetInstance(m_clockVillage.Environment.get());
}

// Moves the clock back by a positive span, then waits until nobody is online, so callers have to
// close their connections first. The servers don't accept the earlier time with this tick: tests
// go on with AdvanceTime(25h) and another one.
void TestServers::SetClockBack(base::TimeSpan time) {
    m_clockVillage.Environment->Clock.ShiftDate(-time);
    RunUntil([this] { return Servers->Realm->OnlinePlayers->GetAccounts().empty(); });
    Servers->Realm->Tick();
}

// Goes straight to the service, without a connection. Challenges that are only announced are left
// out, so tests tick first to have active ones.
void TestServers::JoinActiveChallenges(int32_t account) const {
    ChallengeService& challenges = *Servers->Realm->Challenges;
    for (const auto& challenge : challenges.GetPlayerChallenges(account).Challenges)
        if (challenge.ChallengeDesc.Status == ChallengeStatus::Active)
            challenges.Join(account, challenge.ChallengeDesc.ID);
}

// ---- The connection

ServerConnection::ServerConnection(MainThread& thread, const std::string& url, const Accounts::Login& player,
                                   const char* path)
    : m_thread(thread) {
    WebSockets::WebSocketClientConfiguration configuration{.Url = url + path};
    WebSockets::HttpHeadersFunctions::AddBearerAuthorization(configuration.RequestHeaders, player.Info.Token);
    m_connection = WebSockets::CreateWebSocketClientConnection(std::move(configuration));
    // The handler holds its own shared pointer to the reason, as it can run after this object is
    // gone. It fills in only an empty reason, so the text from a CmdDisconnectDesc isn't replaced
    // when the socket closes after it.
    m_connection->EventDisconnected += [disconnectReason = DisconnectReason](const NetworkDisconnectInfo& info) {
        if (disconnectReason->empty()) *disconnectReason = info.ToString();
    };
    // An expired pointer means that this connection object is gone. Messages that still arrive are
    // then dropped as handled, because the handlers can refer to objects that no longer exist. The
    // locked pointer keeps the state alive while the handlers run.
    m_connection->UseMiddleware([weakState = std::weak_ptr(m_state)](Ref<CmdDesc> message, HandleNetMessage next) {
        const auto state = weakState.lock();
        NetMessageHandleResult result = state ? next(std::move(message)).GetResult() : NetMessageHandleResult::Handled;
        // While the player enters the village, a message without a handler is no error.
        if (state && *state == State::Enters && !result.IsFailed()) result = NetMessageHandleResult::Handled;
        return Duskel::Async::Task<NetMessageHandleResult>(std::move(result));
    });
    const auto connecting = m_connection->ConnectAsync();
    thread.RunUntil(connecting);
    connecting.GetResult();
    HandleMessages<CmdDisconnectDesc>(
        [disconnectReason = DisconnectReason](auto& message) { *disconnectReason = base::EnumText(message.Error); });
    HandleMessages<CmdPlayersCountChangedDesc>([](auto&) {});
    HandleMessages<CmdReceiveContainerDesc>([](auto&) {});
}

// Enters the village in a fixed order: the client names its version, account and token, then syncs
// the game time and asks for the village last. Until that has arrived, the state Enters tolerates
// messages without a handler; in the state Listens, their result is passed on unchanged.
ServerConnection::ServerConnection(MainThread& thread, const std::string& url, const Accounts::Login& player,
                                   EnterHandler enter)
    : ServerConnection(thread, url, player, VillageServer::Path) {
    *m_state = State::Enters;
    HandleMessages<CmdProcessVillageActionDesc>([silver = SilverWon](auto& message) {
        for (const VillageActionDesc& action : message.Actions)
            if (const auto* battle = dynamic_cast<const VillageActionBattleEndData*>(action.Data.Get()))
                *silver += battle->BattleRewardDesc.BattleReward.Silver;
    });
    SendAndWait<CmdConnectHostAnswerDesc, CmdCanConnectHostDesc>([&](auto& request) {
        request.ProtocolVersion = CmdDesc::Version;
        request.AccountID = player.Info.ID;
        request.Token = player.Info.Token;
    });
    SendAndWait<CmdSyncGameTimeHostDesc, CmdSyncGameTimeDesc>([](auto&) {});
    // Village points at the received message and is set before enter runs, so the callback can
    // read it. As enter runs inside this handler, whatever it registers is in place before the
    // next message is handled.
    HandleMessages<CmdGetVillageAnswerDesc>([this, enter = std::move(enter)](CmdGetVillageAnswerDesc& village) {
        Village = Ref(&village);
        if (enter) enter(*this);
    });
    Send<CmdGetVillageDesc>([](auto& request) { request.Language = "english"; });
    // Also stops when the connection closes, since a refused player would otherwise wait for a
    // village that doesn't come. Village is still null then, so a caller who expects a refusal has
    // to look at IsOpen first.
    thread.RunUntil([&] { return Village || !IsOpen(); });
    *m_state = State::Listens;
}

// From now on, a message without a handler counts as handled. A failed result is still passed on,
// so that errors in the tests' own handlers aren't hidden.
void ServerConnection::IgnoreOtherMessages() {
    m_connection->UseMiddleware([](const Ref<CmdDesc>& message, const HandleNetMessage& next) {
        NetMessageHandleResult result = next(message).GetResult();
        if (!result.IsFailed()) result = NetMessageHandleResult::Handled;
        return Duskel::Async::Task<NetMessageHandleResult>(std::move(result));
    });
}

// A WebSocket keeps the order of messages. Once the answer to the ping is here, the messages that
// the host sent before it have arrived as well, and tests can look at their effects.
void ServerConnection::Sync() {
    SendRequest<PingRequest>([](auto&) {});
}

// Tries the recipes in the smithy's order, each with Trash as its first material, and returns the
// first one that is allowed. The reason for a refusal is dropped; if nothing fits, the exception
// ends the search.
RecipeDesc ItemToForge(const HostVillage& village) {
    const Smithy& smithy = village.VillageController->Smithy();
    for (const auto& knownRecipe : smithy.Recipes()) {
        RecipeDesc recipe = *knownRecipe;
        recipe.Materials[0].Quality = MaterialQuality::Trash;
        Smithy::NotAllowedToStartForgeReason reason{};
        if (smithy.IsProductionAllowed(recipe, MaterialQuality::Trash, reason, 0, nullptr)) return recipe;
    }
    throw base::InvalidOperationException("There is nothing to forge.");
}

// ---- Updates from the host

BareClient::BareClient(TestServers& servers, ServerConnection& connection, TestVillage& copy)
    : IPlayerClient(copy), m_servers(servers), m_serverConnection(connection) {
    // The handlers refer to this client and its village copy, so both must exist for as long as
    // messages are handled. Tests create the client right after the connection and before the
    // first Sync, so that the updates reach the copy.
    SubscribeToItems();
    SubscribeToTasks();
    SubscribeToOffers();
}

void BareClient::SubscribeToItems() {
    InventoryEquip& items = *m_owner.InventoryEquip;
    m_serverConnection.HandleMessages<CmdPlayerEquipmentItemCreatedDesc>(
        [&](auto& created) { items.AddUnequippedItemToInventory(*created.Item, created.NeedUnreserve); });
    // The copy may no longer have the process, so it is only finished if it is found. The item is
    // added in either case, into the slot that was reserved for it.
    m_serverConnection.HandleMessages<CmdPlayerEquipmentItemCreatedInSmithyDesc>([&](auto& created) {
        if (m_owner.Smithy().TryGetProcessByIndex(created.ProcessID))
            m_owner.Smithy().SyncFinishProductionProcess(created.ProcessID);
        items.AddUnequippedItemToInventory(*created.Item, /*usesReservedSlot*/ true);
    });
    m_serverConnection.HandleMessages<CmdIncreaseLevelAnswerDesc>([](auto&) {}); // the client has already raised it
    m_serverConnection.HandleMessages<CmdDeleteCharacterAnswerDesc>([](auto&) {});
    m_serverConnection.HandleMessages<CmdAddCharactersDesc>([&](auto& added) {
        for (const auto& info : added.CharactersInfo) m_village.AddCharacterClient(info);
    });
    m_serverConnection.HandleMessages<CmdRemoveCharactersDesc>([&](auto& removed) {
        for (const int32_t id : removed.CharactersIDs) m_village.RemoveCharacter(id);
    });
    m_serverConnection.HandleMessages<CmdAddCardToPlayerDesc>([&](auto& added) {
        for (const CardDesc& card : added.Cards) m_village.CardsController().AddCardToPlayer(card);
    });
    m_serverConnection.HandleMessages<CmdGenerateVidezevudOfferingsAnswerDesc>([&](auto& chests) {
        m_owner.Videzevud().SyncChestsState(chests.AllChests, chests.CountOpenPoints, chests.UntilNextGenerationTime);
        // Bonuses are stored by ID, so receiving one twice leaves a single entry. Removal comes
        // second: a bonus in both lists ends up gone.
        for (const BonusTransmitterDesc& bonus : chests.Bonuses) m_village.ReceivedBonuses.Set(bonus.ID, bonus);
        for (const int32_t id : chests.GoneBonuses) m_village.ReceivedBonuses.Remove(id);
    });
    m_serverConnection.HandleMessages<CmdAllEpisodesOpenedDesc>([](auto&) {}); // this only shows a board
    // Only collected here; SyncWithHost writes the values into the copy. A newer value replaces
    // the older one of its type.
    m_serverConnection.HandleMessages<CmdVillageStatisticChangedDesc>(
        [&](auto& changed) { m_hostStatistics.Set(changed.Type, changed.Value); });
    m_serverConnection.HandleMessages<CmdSyncRaidProgressDesc>(
        [&](auto& raids) { m_village.RaidController->SetProgress(raids.RaidProgressListDesc); });
}

void BareClient::SubscribeToTasks() {
    TaskController& tasks = *m_village.TaskController;
    m_serverConnection.HandleMessages<CmdCreateTaskDesc>(
        [&](auto& created) { tasks.CreateTask(created.TaskProgress); });
    m_serverConnection.HandleMessages<CmdUpdateDailyTasksDesc>([&](auto& next) {
        tasks.UpdateAllDailyTasks(next.TasksForDelete, next.TasksForAdd, next.UpdateChangeCounter);
    });
    m_serverConnection.HandleMessages<CmdUpdateProgressTaskDesc>([&](auto& update) {
        if (const auto task = tasks.GetTaskByID(update.ID))
            tasks.UpdateProgressTask(*task, update.CurrentScore, update.Failed);
    });
    m_serverConnection.HandleMessages<CmdProcessVillageActionDesc>([&](auto& message) {
        for (const VillageActionDesc& action : message.Actions) {
            m_village.ProcessAction(action);
            // The reward isn't applied yet. It waits in m_unseenResults until Fight closes the
            // results, as for a player who hasn't looked at them.
            if (const auto* battle = dynamic_cast<const VillageActionBattleEndData*>(action.Data.Get()))
                m_unseenResults.Add(battle->BattleRewardDesc);
        }
    });
    using namespace BX::Challenges::Core;
    ChallengeController& challenges = *m_village.ChallengeController;
    m_serverConnection.HandleMessages<CmdAddChallengeDesc>(
        [&](auto& added) { challenges.AddChallenge(added.ChallengeDesc); });
    m_serverConnection.HandleMessages<CmdChangeChallengeStatusDesc>([&](auto& changed) {
        challenges.ChangeChallengeStatus(changed.ChallengeID, changed.ChallengeStatus, changed.AdditionalData);
    });
    m_serverConnection.HandleMessages<CmdUpdateChallengesResultsDesc>([&](auto& results) {
        for (const auto& result : results.ChallengesResultsDescs) challenges.UpdateChallengeResult(result);
    });
    m_serverConnection.HandleMessages<CmdChallengeSeasonFinishedClientDesc>(
        [&](auto& season) { challenges.EventSeasonFinished.SafeInvoke(season.Year, season.SeasonType, season.Place); });
}

void BareClient::SubscribeToOffers() {
    PersonalOffersController& offers = *m_owner.PersonalOffersController;
    m_serverConnection.HandleMessages<CmdRegisterOfferDesc>(
        [&](auto& offer) { offers.RegisterOffer(offer.OfferType, offer.FinishTime, ""); });
    m_serverConnection.HandleMessages<CmdDeregisterOfferDesc>(
        [&](auto& offer) { offers.DeregisterOffer(offer.OfferType, offer.HasBeenUsed); });
    m_serverConnection.HandleMessages<CmdUpdateCardsStoreDesc>([&](auto& store) {
        m_village.CardsController().UpdateStoreCards(store.StoreCards, store.NextUpdateCardsStoreTime,
                                                     store.PaidRefreshCount);
    });
}

void BareClient::SyncWithHost() {
    // The copy cuts its trophies when it notices a new season number. Since m_season remembers the
    // last one, further calls in the same season leave the trophies alone.
    if (const int32_t season = HostSeason::CurrentNumber(); season != m_season) {
        m_season = season;
        LeagueControllerBase& league = m_village.LeagueController();
        league.SetTrophies(LeagueControllerBase::TrophiesAfterSeason(league.Trophies()));
    }
    for (const auto& [type, value] : m_hostStatistics)
        m_owner.PlayerVillageStatisticDesc.SetStatisticValue(type, value);
    const AdsDesc& ads = m_village.AdsController->Desc();
    const base::DateTime now = GameTime();
    // There is nothing to ask for while both times are still ahead. If the daily ads need 3 more
    // hours but the streak is due, its remaining time isn't above zero, and the request goes out.
    if (ads.TimeToRestoreDaily(now) > base::TimeSpan() &&
        ads.TimeToRestoreStreak(AdsController::BalanceDesc(), now) > base::TimeSpan())
        return;
    if (const auto answer = m_serverConnection.SendRequest<CmdRefreshAdsDesc>([](auto&) {}))
        m_village.AdsController->SetDesc(answer->Ads);
}

// ---- Actions whose results the host decides, most of them at random. HostClientActions.cpp contains the others.

/// Also closes the results of the battle immediately.
void BareClient::Fight() {
    // The battle is made from the copy but applied to the host directly. Sync then brings back the
    // host's version, which fills m_unseenResults, so without that wait the loop could find
    // nothing to do.
    const TestBattle battle = MakeRandomBattle(m_village);
    m_servers.Servers->Realm->Villages->ApplyAction({m_village.AccountID, battle.End});
    m_serverConnection.Sync();
    for (const PlayerBattleRewardDesc& reward : std::exchange(m_unseenResults, {})) {
        m_owner.ApplyBattleReward(reward, /*battleId*/ {}, /*updateVidezevud*/ false);
        AdsDesc ads = m_village.AdsController->Desc();
        ads.RestoreInterBattleSpeedUps(AdsController::BalanceDesc());
        m_village.AdsController->SetDesc(ads);
        // Without a league or a reward there is nothing to collect, and no request is sent.
        // Otherwise the host is told first, and the copy applies the same reward without waiting
        // for an answer.
        if (reward.LeagueReward.LeagueNumber < 1 || reward.LeagueReward.IsEmpty()) continue;
        m_serverConnection.Send<CmdProcessExtraLeagueRewardDesc>(
            [&](auto& request) { request.LeagueReward = reward.LeagueReward; });
        m_owner.ApplyLeagueReward(reward.LeagueReward, {});
    }
}

void BareClient::Hire(const StoreCharacterInfo& hero) {
    const auto answer =
        m_serverConnection.SendAndWait<CmdBuyCharacterAnswerDesc, CmdBuyCharacterDesc>([&](auto& request) {
            request.StoreCharacterInfo = hero;
            request.Time = GameTime();
        });
    // The price comes from the offer and is negated, since this call takes a change: a price of
    // 500 becomes -500. The hero comes from the answer, so that the copy gets the one the host has
    // created.
    m_owner.ChangeResourceCount(hero.ResourceType, -hero.Price, ResourceChangeReason::BuyCharacter);
    if (answer) m_village.AddCharacterClient(answer->CharacterInfo);
}

// Throws the dice for health, damage and both abilities at once, with values from the host. The
// copy takes over the old and new values, uses up an attempt and raises the level itself; only
// then is the host asked to raise it too. SubscribeToItems has an empty handler for the answer to
// that.
void BareClient::ThrowDice(int32_t hero) {
    const auto answer = m_serverConnection.SendAndWait<CmdThrowDiceAnswerDesc, CmdThrowDiceDesc>([&](auto& request) {
        request.CharacterDBID = hero;
        request.Mode = ThrowMode::All;
    });
    if (!answer) return;
    Arsenal& arsenal = m_owner.Arsenal();
    CharacterDesc& desc = *arsenal.Characters()[hero];
    --desc.CurThrowDicesAttemptsCount;
    desc.PreviousHealthDiceValue = answer->HealthPrev;
    desc.PreviousDamageDiceValue = answer->DamagePrev;
    desc.PreviousAbility1DiceValue = answer->Ability1Prev;
    desc.PreviousAbility2DiceValue = answer->Ability2Prev;
    arsenal.SetHealthDiceValue(hero, answer->HealthDice);
    arsenal.SetDamageDiceValue(hero, answer->DamageDice);
    arsenal.SetAbility1DiceValue(hero, answer->Ability1Dice);
    arsenal.SetAbility2DiceValue(hero, answer->Ability2Dice);
    arsenal.IncreaseLevel(hero);
    m_serverConnection.Send<CmdIncreaseLevelDesc>([&](auto& request) { request.CharacterDBID = hero; });
}

// The host decides what the sacks contain, so the copy adds the received contents and lowers its
// own count: 5 sacks less 2 leave 3. Types other than Rune count as materials.
void BareClient::UnpackSacks(CraftingResourceType type, int32_t count) {
    const auto answer =
        m_serverConnection.SendAndWait<CmdUnpackResourcesAnswerDesc, CmdUnpackResourcesDesc>([&](auto& request) {
            request.CraftingResourceType = type;
            request.Count = count;
        });
    if (!answer) return;
    Knorr& knorr = m_owner.Knorr();
    if (type == CraftingResourceType::Rune) {
        knorr.SetRunesSackCount(knorr.RunesSackCount() - count);
        m_owner.InventoryJunk->AddRunes(answer->Runes);
    } else {
        knorr.SetMaterialsSackCount(knorr.MaterialsSackCount() - count);
        m_owner.InventoryJunk->AddMaterials(answer->Materials);
    }
}

// Hands the request directly to the web server object, without a socket, and returns its response
// at once. The token is renewed for each request.
base::HttpResponse BareClient::SendWebRequest(const std::string& path) const {
    base::HttpRequest request{.Method = "PUT", .Url = "/metagame/player/" + path};
    request.Headers.Add("Authorization",
                        "Bearer " + m_servers.Servers->Accounts->Renew(m_village.AccountID).Info.Token);
    return m_servers.Servers->Web.Answer(request);
}

// Enchanting takes two requests: the first gets the options for the slot, the second picks one of
// them. The copy repeats each step once the host has agreed to it, and in the same order, since
// the choice refers to the options of the first step.
void BareClient::Enchant(int32_t item, CharacterEffectType glyph) {
    using ZR_Core::GlyphSlotResponse;
    const std::string itemQuery = "?equipmentItemId=" + std::to_string(item);
    const auto sendRequest = [&](const std::string& path) {
        return base::FromJson<GlyphSlotResponse>(base::AsText(SendWebRequest(path).Body));
    };
    const auto choice = sendRequest("start-item-enchantment" + itemQuery + "&glyphType=" + base::EnumText(glyph) +
                                    "&existingSlotIndex=0");
    // ASSERT_EQ leaves only this method. The test is marked as failed, but the caller goes on,
    // with the copy as it was before the enchantment.
    ASSERT_EQ(choice.Status, ZR_Core::EnchantResponseStatus::Ok);
    m_owner.Shrine().StartItemEnchantment(item, glyph, *choice.EnchantInfo);
    const auto chosen = sendRequest("apply-item-enchantment" + itemQuery + "&optionSlotIndex=1");
    ASSERT_EQ(chosen.Status, ZR_Core::EnchantResponseStatus::Ok);
    m_owner.Shrine().ApplyItemEnchantment(item, 1, chosen.SlotAdded);
    m_owner.InventoryEquip->GetItem(item)->EnchantInfo->NextSlotChance = chosen.EnchantInfo->NextSlotChance;
}

void BareClient::BuyCard(int32_t storeCard, CardCostType currency) {
    const auto answer = m_serverConnection.SendAndWait<CmdBuyCardAnswerDesc, CmdBuyCardDesc>([&](auto& request) {
        request.StoreCardID = storeCard;
        request.CostMode = currency;
    });
    if (answer) m_village.CardsController().BuyCard(storeCard, answer->CardDesc, currency);
}

void BareClient::UseCard(int32_t id, const CardDataForApply* choice) {
    CardsControllerBase& cards = m_village.CardsController();
    const CardDesc card = cards.GetPlayerCardByID(id);
    const auto answer = m_serverConnection.SendAndWait<CmdApplyCardAnswerDesc, CmdApplyCardDesc>([&](auto& request) {
        request.CardID = id;
        request.SetCardType(card.Type());
        // The field takes a reference that isn't const, hence the cast. The same choice goes to
        // ApplyCard below, so that both sides use the card in the same way.
        request.DataForApply = base::Ref(const_cast<CardDataForApply*>(choice));
    });
    if (!answer) return;
    ASSERT_EQ(answer->Error, ApplyCardError::NoError);
    cards.ApplyCard(card, answer->BonusData.Get(), choice);
}

void BareClient::ExchangeDailyTask(int32_t task) {
    const auto answer = m_serverConnection.SendAndWait<CmdChangeDailyTaskAnswerDesc, CmdChangeDailyTaskDesc>(
        [&](auto& request) { request.TaskID = task; });
    // The answer names both the task to delete and its replacement, so the copy swaps exactly what
    // the host has swapped.
    if (answer) m_village.TaskController->ChangeDailyTask(answer->TaskIDForDelete, answer->TaskProgressForAdd);
}

void BareClient::JoinChallenge(int32_t challenge) {
    using namespace BX::Challenges::Core;
    const auto answer = m_serverConnection.SendAndWait<CmdJoinChallengeAnswerDesc, CmdJoinChallengeDesc>(
        [&](auto& request) { request.ChallengeID = challenge; });
    if (!answer) return;
    // Cost and membership both wait for the answer, so a request without one costs the copy
    // nothing. The result comes from the host, and later CmdUpdateChallengesResultsDesc messages
    // update it.
    m_village.ChallengeController->PayJoiningCost(challenge);
    m_village.ChallengeController->JoinChallenge(answer->ChallengeResultDesc);
}

}
