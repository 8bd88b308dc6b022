#include "EnvironmentNumber.h"
#include "base/ThreadPool.h"
#include "client/connection/MetagameRequestController.h"
#include "client/connection/ServersTest.h"
#include "client/village/BattlePassControllerClient.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/ChallengeControllerClient.h"
#include "client/village/KnorrEquipmentControllerClient.h"
#include "client/village/KnorrStoreControllerClient.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/SmileyControllerClient.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/actions/AccountActions.h"
#include "client/village/actions/BuildingActions.h"
#include "client/village/actions/CardActions.h"
#include "client/village/actions/CraftActions.h"
#include "client/village/actions/HeroActions.h"
#include "client/village/actions/RewardActions.h"
#include "client/village/actions/SeasonActions.h"
#include "client/village/actions/TaskActions.h"
#include "client/village/actions/TradeActions.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/data/balance/CardBalance.h"
#include "game/data/kinds/RewardTypes.h"
#include "net/core/INetTrafficConsumer.h"
#include "protocol/metagame/AdvertCommands.h"
#include "protocol/metagame/CharacterCommands.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/SeasonCommands.h"
#include "protocol/metagame/SquadCommands.h"
#include "servers/program/Servers.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/Videzevud.h"
#include "village/items/InventoryEquip.h"
#include "village/player/RandomBattle.h"
#include "village/player/RandomPlayer.h"
#include "village/player/SameVillage.h"
#include "village/rewards/RewardFacade.h"
#include "village/session/GameTime.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"
#include "village/trade/AdsController.h"

#include <regex>

// A month of a player, with the game's own client and the real servers. The VillageHostTest in tests/servers/ does the
// same without the game's client.

namespace {

using namespace std::chrono_literals;
using namespace ZR_MultiplayerCore;
using BX::Core::RandomUtils;
using BX::Network::CmdDesc;

/// Counts the messages between client and host, except for pings.
class TrafficCounter final : public BX::Network::INetTrafficConsumer {
public:
    std::atomic<int64_t> MessageCount = 0;

private:
    void OnMessageSent(const BX::Network::NetMessageTypeInfo& type, int64_t) override { CountMessage(type); }
    void OnMessageReceived(const BX::Network::NetMessageTypeInfo& type, int64_t) override { CountMessage(type); }
    void CountMessage(const BX::Network::NetMessageTypeInfo& type) {
        if (!type.Name().starts_with("Ping")) ++MessageCount;
    }
};

/// The servers, and a player whose client is in the village.
struct MonthTest : ServersTest {
    MonthTest() {
        RandomUtils::Seed(uint32_t(EnvironmentNumber("SEED", 1)));
        const auto ann = RealServers.Accounts->Register({.Name = "Ann", .Password = "longship"}).Info;
        auto& account = Profile::Instance().AuthenticationSettings;
        account.ServerSettings->ApiGatewayUrl = RealServers.Url();
        account.PlayerID = ann.ID;
        account.PlayerToken = ann.Token;
        account.TokenExpires = Environment->UtcNow().AddDays(365);
        RealServers.Village->Connection->EventClientConnected += [this](const BX::Network::NetworkConnectInfo& info) {
            auto counter = std::make_unique<TrafficCounter>();
            Traffic = counter.get();
            info.Connection->TrafficConsumer = std::move(counter);
        };
        RealServers.Village->Connection->EventMessageSent += [this](const auto&, const auto& message, const auto&) {
            if (const auto kick = base::As<CmdDisconnectDesc>(message)) DisconnectReason = kick->DeveloperInfo;
        };
        OpenVillage();
        WaitForTask(PlayerSeason().Get({})); // as the village does when it opens
    }
    ~MonthTest() override {
        EXPECT_EQ(DisconnectReason, ""); // the reason why the host has refused something
        Restart();
        RunUntil([stopped = RealServers.StopAsync()] { return stopped.IsCompleted(); });
    }
    void OpenVillage() {
        EnterVillage();
        // Client and host share the game clock of this process. The client has just set its own, which only advances in
        // its frames, so the host would miss the end of the day.
        BX::Core::SingletonManual<ITimeController>::SetInstance(Environment.get());
    }
    void LeaveVillage() {
        const int32_t player = Session().AccountID;
        Restart();
        RunUntil([&] { return !RealServers.Realm->OnlinePlayers->IsInVillage(player); });
    }
    static VillageSessionClient& Session() { return *VillageSessionClient::Current(); }
    /// Waits until client and host have processed each other's messages and send no new ones. Only then may the clock
    /// jump, since each side would otherwise seem disconnected to the other.
    void Sync() {
        int64_t messageCount = 0;
        do {
            messageCount = Traffic->MessageCount;
            WaitForResult(Servers().SendToHostRequestAsync(CmdDesc::Get<PingRequest>()));
            for (int i = 0; i < 3; ++i) TickServers(); // answers may overtake earlier messages
            RunUntil(base::ThreadPool::IsIdle);
        } while (Traffic->MessageCount > messageCount);
    }
    void WaitForTask(const Duskel::Async::Task<>& task) {
        RunUntil([&] { return task.IsCompleted(); });
        task.GetResult();
    }
    /// Also compares the season, whose data isn't part of the village.
    bool HasEqualVillages(std::string (*toText)(VillageSessionDesc) = ToComparableText);
    template <class F> auto ReadHostVillage(F read) {
        return RealServers.Realm->Villages->Modify(Session().AccountID, read);
    }

    GameServers::Servers RealServers{{.Content = "content",
                                      .Thread = base::Ref(base::SyncContext::Current()),
                                      .Accounts = {.HashIterations = 1, .TokenLife = 24h * 365}}};
    std::string DisconnectReason;
    const TrafficCounter* Traffic = nullptr; ///< from the host's side
};

/// Carries out the player's actions in the same way as the game's screens.
class ScreenPlayer final : public IPlayerClient {
public:
    explicit ScreenPlayer(MonthTest& test)
        : IPlayerClient(MonthTest::Session()), m_test(test), m_session(MonthTest::Session()) {}

    // ---- Battles

    /// Closes the results immediately.
    void Fight() override {
        m_test.RealServers.Realm->Villages->ApplyAction({m_session.AccountID, MakeRandomBattle(m_session).End});
        ShowResults();
    }
    /// Waits for the results of a battle that has ended.
    void ShowResults() {
        m_test.RunUntil([this] { return !m_session.BattleResults.empty(); });
        for (auto& results = m_session.BattleResults; !results.empty(); results.pop_front()) {
            const PlayerBattleRewardDesc& battle = results.front();
            int32_t unseenTrophies = 0;
            for (const auto& result : results) unseenTrophies += result.TotalTrophies();
            PlayerLeague().HideTrophies(unseenTrophies);
            PlayerActions::ClaimBattleReward(battle);
            if (battle.LeagueReward.LeagueNumber > 0 && !battle.LeagueReward.IsEmpty())
                PlayerActions::ClaimLeagueReward(battle.LeagueReward);
        }
        m_test.Sync(); // the trophies count once the host has sent the league
    }

    // ---- Heroes and items

    void Hire(const StoreCharacterInfo& hero) override {
        PlayerActions::BuyCharacter(hero);
        m_test.Sync();
    }
    void ThrowDice(int32_t hero) override {
        PlayerActions::ThrowDices(hero, ThrowMode::All);
        m_test.Sync();
        PlayerActions::IncreaseCharacterLevel(hero);
    }
    void Dismiss(int32_t hero) override { PlayerActions::RemoveCharacter(hero); }
    void BuyHeroSlot(bool onDrakkar) override { PlayerActions::BuyCharacterSlot(onDrakkar); }
    void MoveHeroes(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar) override {
        PlayerActions::MoveCharacters(toDrakkar, fromDrakkar);
    }
    void ChooseRaid(int32_t raid) override { PlayerActions::SetCurrentRaidProgress(raid); }
    void EquipItem(CharacterDesc& hero, const EquipmentItemDesc& item, CharacterSlotType slot) override {
        PlayerActions::EquipItem(hero, item, slot);
    }
    void ScrapItem(const EquipmentItemDesc& item) override { PlayerActions::DestroyItem(item.DBID); }
    void Enchant(int32_t item, CharacterEffectType glyph) override {
        ASSERT_EQ(m_test.WaitForResult(PlayerActions::StartEnchantment(item, glyph, /*slot*/ 0)),
                  ZR_Core::EnchantResponseStatus::Ok);
        ASSERT_EQ(m_test.WaitForResult(PlayerActions::ApplyEnchantment(item, /*option*/ 1)).Status,
                  ZR_Core::EnchantResponseStatus::Ok);
    }

    // ---- Buildings

    void StartUpgrade(VillageBuilding& building) override { PlayerActions::BuildingStartUpgrade(building); }
    void FinishUpgrade(VillageBuilding& building) override {
        PlayerActions::FinishUpgradeProcessInstantly(building);
        m_test.Sync(); // the client pays when the answer arrives
    }
    void CancelUpgrade(VillageBuilding& building) override {
        PlayerActions::CancelBuildingUpgrade(building);
        m_test.Sync();
    }
    void BuySmith() override { PlayerActions::SmithyBuySmith(); }
    void Forge(const RecipeDesc& recipe) override {
        m_test.WaitForTask(PlayerActions::SmithyStartProductionProcess(recipe, nullptr));
    }
    void Reforge(const RecipeDesc& recipe, const EquipmentItemDesc& item) override {
        m_test.WaitForTask(
            PlayerActions::SmithyStartReforgingProcess(item, recipe.MainMaterialQuality(), NoEffect, nullptr));
    }
    void FinishForging(int32_t processIndex) override {
        PlayerActions::FinishProductionProcessInstantly(processIndex);
        m_test.Sync();
    }
    void CancelForging(int32_t processIndex) override {
        PlayerActions::CancelProductionProcess(processIndex);
        m_test.Sync();
    }
    void ScrapGlyph(const VillageGlyph& glyph) override {
        PlayerActions::DestroyGlyph(glyph);
        m_test.Sync();
    }
    void MakeGlyph(CharacterEffectType glyph) override {
        EXPECT_EQ(m_test.WaitForResult(PlayerActions::StartRunespellProcess(glyph, /*count*/ 1)),
                  NotAllowedToStartRunespellReason::Undefined);
    }
    void SetLocketGlyph(int32_t index, const base::Ref<VillageGlyph>& glyph) override {
        PlayerActions::SetGlyph(index, glyph);
    }
    void OpenChest(int32_t level) override { m_test.WaitForTask(PlayerActions::CollectChest(level)); }

    // ---- Trade

    void BuySack(CraftingResourceType type, SackStoreType size) override {
        PlayerActions::BuyResourcesSacks(type, size);
    }
    void UnpackSacks(CraftingResourceType type, int32_t count) override {
        PlayerActions::UnpackResourcesSacks(type, count);
    }
    void BuyHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) override { PlayerActions::BuyDrakkarHead(head); }
    void SetHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) override { PlayerActions::SetupDrakkarHead(head); }
    /// Passes the lowest title, since RandomPlayer has already checked the one that the ring needs.
    void BuyRing(const VIPRingDesc& ring) override { PlayerActions::BuyRing(VIPStatus::Karl, ring); }
    void EquipRing(const VIPRingDesc& ring) override { PlayerActions::SetupRing(ring); }
    void MarkOfferSeen(PersonalOfferType offer) override { PlayerActions::SendPersonalOfferViewed(offer); }
    void ExchangeGold(int32_t silver) override {
        PlayerActions::ConvertResource(ResourceConversionPair::SilverForGold, silver, "test", nullptr);
    }
    void Exchange(int32_t amount, CraftingCurrencyType from, CraftingCurrencyType to) override {
        m_test.WaitForResult(PlayerActions::Exchange(amount, from, to));
    }
    void BuyPremiumTime(const PremiumAccountPurchaseDesc& offer) override {
        PlayerActions::PurchasePremiumAccountTime(offer);
    }
    void BuyEmote(SmileyType emote) override {
        m_test.WaitForTask(PlayerActions::BuyEmote(emote));
        m_test.WaitForTask(PlayerActions::EquipEmote(emote, m_session.SmileyController->UsedPlayerSmileys[0]));
    }
    void ChooseName(const std::string& name) override { PlayerActions::ChangeName(name); }
    void BuyCard(int32_t storeCard, CardCostType currency) override { PlayerActions::BuyCard(storeCard, currency); }
    void UseCard(int32_t card, const CardDataForApply* choice) override {
        PlayerActions::ApplyCard(m_session.CardsController().GetPlayerCardByID(card),
                                 base::Ref(const_cast<CardDataForApply*>(choice)));
        m_test.Sync();
    }

    // ---- Tasks, challenges and adverts

    void FinishTraining() override { PlayerActions::FinishTraining(); }
    void ClaimTaskReward(int32_t task) override { PlayerActions::TakeTaskReward(task); }
    void ExchangeDailyTask(int32_t task) override { PlayerActions::ChangeDailyTask(task); }
    void JoinChallenge(int32_t challenge) override { Duskel::Async::Ignore(PlayerActions::JoinChallenge(challenge)); }
    void WatchAdvert(int32_t number) override {
        PlayerActions::WatchAdvert(number);
        PlayerActions::CollectAdvertReward(number);
    }
    void SpeedUpUpgrade(VillageBuilding& building) override { PlayerActions::SpeedUpUpgrade(building.BuildingType()); }
    void SpeedUpForging(int32_t processIndex) override { PlayerActions::SpeedUpForging(processIndex); }

    // ---- Once a day: all available rewards of the season, and equipment from the trader

    void ClaimSeasonRewards() {
        auto& season = PlayerSeason();
        const auto& pass = PlayerBattlePass();
        const auto& league = PlayerLeague();
        m_test.WaitForTask(season.Get({}));
        if (!season.NewSeasonViewed) season.ViewNewSeason({});
        m_test.WaitForResult(PlayerActions::ClaimDailyReward());
        m_test.WaitForTask(PlayerActions::ClaimLastSeasonCache());
        m_test.WaitForTask(PlayerActions::OpenNextLevel());
        // Chooses the first option where there is a choice.
        const auto choice = [](const RewardDesc& reward) {
            return reward.Type() == RewardType::Choice ? std::optional(0) : std::nullopt;
        };
        for (int32_t level = 1; level <= pass.LastAvailableLevel(); ++level)
            for (const bool isPremium : {false, true}) {
                const auto& rewards = pass.Levels[level - 1];
                m_test.WaitForResult(PlayerActions::ClaimLevelReward(
                    level, isPremium, choice(isPremium ? *rewards.PremiumReward : *rewards.FreeReward)));
            }
        for (const int32_t number : league.LeagueRewards.Keys())
            for (int32_t i = 0; i < league.LeagueRewards[number].Count(); ++i)
                m_test.WaitForResult(
                    PlayerActions::ClaimTrophyReward(number, i, choice(*league.LeagueRewards[number][i].Reward)));
    }
    void BuyEquipment() {
        auto& store = PlayerEquipmentStore();
        m_test.WaitForTask(store.GetAssortment({}));
        for (const auto& offer : BXList(store.Assortment))
            if (store.CanBuy(offer) == BuyFromKnorrError::NoError)
                return m_test.WaitForTask(PlayerActions::BuyEquipment(offer));
        m_test.WaitForTask(PlayerActions::RefreshEquipment());
    }

private:
    MonthTest& m_test;
    VillageSessionClient& m_session;
};

/// Returns the client's data of the season, in the format that the host would send.
std::string DescribeClientSeason() {
    const auto& season = PlayerSeason();
    const auto& pass = PlayerBattlePass();
    const auto& league = PlayerLeague();
    const auto answer = CmdDesc::Get<CmdGetSeasonAnswerDesc>();
    answer->SetRequestID(0);
    answer->SeasonNumber = season.SeasonNumber();
    answer->FinishSeasonTime = season.FinishSeasonTime;
    answer->NewSeasonViewed = season.NewSeasonViewed;
    answer->PreviousSeasonPlace = season.PreviousSeasonPlace;
    answer->BattlePassCommandDesc = {.SeasonNumber = pass.SeasonNumber(),
                                     .SeasonID = pass.SeasonID,
                                     .FinishSeasonTime = pass.FinishSeasonTime(),
                                     .IsPremium = pass.IsPremium(),
                                     .LastUnlockedLevel = pass.LastUnlockedLevel,
                                     .NextLevelUnlockTime = pass.NextLevelUnlockTime,
                                     .LastOpenLevel = pass.LastOpenLevel,
                                     .Medals = pass.Medals,
                                     .Cache = pass.Cache,
                                     .PrevSeasonCache = pass.PrevSeasonCache,
                                     .Levels = pass.Levels};
    answer->LeagueCommandDesc = {.Trophies = league.Trophies(), .MaxTrophies = league.MaxTrophies};
    for (const auto& [number, rewards] : league.LeagueRewards)
        answer->LeagueCommandDesc.LeagueRewards.Add({.LeagueNumber = number, .Rewards = rewards});
    return base::RecordText(*answer);
}

/// Returns the trader's stock, including what the player has already bought.
std::string DescribeTraderStock(const KnorrEquipmentControllerClient& trader) {
    return base::RecordText(
        ZR_Core::KnorrStoreSectionDesc<EquipmentItemDesc>{.Assortment = trader.Assortment,
                                                          .RefreshResourceType = trader.RefreshResourceType,
                                                          .RefreshCost = trader.RefreshCost});
}

/// Removes what the host doesn't send at the login, and the order and scores of finished tasks, which don't matter.
std::string ToTextForReturns(VillageSessionDesc village) {
    for (auto& hero : village.Characters)
        hero.PreviousHealthDiceValue = hero.PreviousDamageDiceValue = hero.PreviousAbility1DiceValue =
            hero.PreviousAbility2DiceValue = 0;
    village.VillageDesc.PersonalOffersDesc.NextWeekendOfferStartTime = {};
    std::ranges::sort(village.TasksDesc.TasksProgress, {}, &TaskProgressDesc::DescID);
    static const std::regex Done(R"-("CurrentScore":\d+,"RewardTaken":true|"TotalBestGeneralRank":\d+)-");
    return std::regex_replace(ToComparableText(village), Done, "done");
}

bool MonthTest::HasEqualVillages(std::string (*toText)(VillageSessionDesc)) {
    ReadHostVillage([](auto&) {}); // brings it up to date, which the client must hear first
    Sync();
    VillageSessionDesc clientVillage;
    Session().Pack(clientVillage);
    const auto [clientText, hostText] = FindFirstDifference(
        toText(clientVillage), toText(ReadHostVillage([](auto& village) { return village.Packed(); })));
    EXPECT_EQ(clientText, hostText);
    const auto [clientSeason, hostSeason] =
        FindFirstDifference(DescribeClientSeason(), ReadHostVillage([](auto& village) {
                                const auto answer = CmdDesc::Get<CmdGetSeasonAnswerDesc>();
                                answer->SetRequestID(0);
                                village.Season->FillAnswer(*answer);
                                return base::RecordText(*answer);
                            }));
    EXPECT_EQ(clientSeason, hostSeason);
    return clientText == hostText && clientSeason == hostSeason;
}

/// In the environment, DAYS=30 plays the whole month, which takes minutes, SEED=2 plays as another player, and EACH=1
/// compares client and host after each action.
TEST_F(MonthTest, EndsWithEqualVillages) {
    ScreenPlayer screens(*this);
    RandomPlayer player(Session(), screens);
    const auto advanceTime = [&](base::TimeSpan time) {
        Sync();
        Environment->Clock.Advance(time);
        for (int i = 0; i < 5; ++i) TickServers(); // the client requests expired data again
        Sync();
        PlayerActions::ConfirmChangeVIPStatus();
    };
    const bool comparesEachAction = EnvironmentNumber("EACH", 0) != 0;
    for (int32_t day = 1; day <= EnvironmentNumber("DAYS", 3); ++day) {
        SCOPED_TRACE(day);
        for (int32_t battle = 0; battle < 10; ++battle) {
            screens.Fight();
            for (int32_t i = 0; i < 8; ++i) {
                player.DoRandomAction();
                advanceTime(10min);
                ASSERT_EQ(SessionEnds, 0) << "the host has refused something";
                if (comparesEachAction) ASSERT_TRUE(HasEqualVillages());
            }
        }
        screens.ClaimSeasonRewards();
        screens.BuyEquipment();
        EXPECT_EQ(DescribeTraderStock(PlayerEquipmentStore()), ReadHostVillage([](auto& village) {
                      return base::RecordText(GameServers::EquipmentForSale(village.Equipment->m_desc));
                  }));
        ASSERT_TRUE(HasEqualVillages());
        advanceTime(24h - 10 * 80min); // the rest of the day: each battle and its actions took 80 minutes
    }
}

/// Leaves battles before their end, and returns hours or weeks later. The host then applies the results after it has
/// sent the village, so both ends update it in a different order. DAYS and SEED are as above.
TEST_F(MonthTest, ReturnsToEqualVillages) {
    const base::DateTime end = GameTime().AddDays(EnvironmentNumber("DAYS", 60));
    for (bool hasLeftBattle = false; GameTime() < end;) {
        ScreenPlayer screens(*this);
        RandomPlayer player(Session(), screens);
        if (hasLeftBattle) screens.ShowResults();
        screens.ClaimSeasonRewards();
        for (int32_t i = RandomUtils::GetRandomNumber(2, 12); i > 0; --i) {
            if (i % 4 == 0) screens.Fight();
            player.DoRandomAction();
            Sync();
        }
        ASSERT_TRUE(HasEqualVillages(ToTextForReturns)) << GameTime().ToString();
        ASSERT_EQ(SessionEnds, 0) << "the host has refused something";
        const VillageActionDesc battle{Session().AccountID, MakeRandomBattle(Session()).End};
        LeaveVillage();
        hasLeftBattle = RandomUtils::GetRandomNumber(0, 2);
        if (hasLeftBattle) RealServers.Realm->Villages->ApplyAction(battle);
        const int32_t longest = RandomUtils::GetRandomNumber(0, 4) ? 40 : 480;
        Environment->Clock.Advance(std::chrono::hours(RandomUtils::GetRandomNumber(0, longest)));
        OpenVillage();
        WaitForTask(PlayerSeason().Get({}));
        Sync();
    }
}

/// The player has lost a battle, and doesn't know yet.
TEST_F(MonthTest, UnseenResultsDoNotChangeTasksAndRewards) {
    const auto setTrophies = [](auto& village) { village.LeagueController().SetTrophies(705); };
    ReadHostVillage(setTrophies);
    LeaveVillage();
    OpenVillage();
    WaitForTask(PlayerSeason().Get({}));
    TestBattle defeat(/*isWon*/ false);
    defeat.Reward().BattleReward = {.Silver = 102, .Trophies = -10, .BattlePoints = 7};
    RealServers.Realm->Villages->ApplyAction({Session().AccountID, defeat.End});
    Sync();

    static constexpr int32_t Reach700Trophies = 1221;
    ReadHostVillage([](auto& village) {
        TaskController& tasks = *village.TaskController;
        tasks.EventCreateTask.SafeInvoke(tasks.CreateProgress(*Balance().GeneralTaskDescs[Reach700Trophies], false));
    });
    const auto openEpisode = [](VillageSessionBase& village) {
        ZR_Core::RewardDesc reward;
        reward.SetType(RewardType::ComicsEpisode);
        RewardFacade::TryApplyReward(village, reward, ResourceChangeReason::Task);
        return village.VillageController->OpenedComicEpisodes.Last();
    };
    for (int32_t i = 0; i < 3; ++i) EXPECT_EQ(openEpisode(Session()), ReadHostVillage(openEpisode));
    Sync();
    ScreenPlayer(*this).ShowResults();
    EXPECT_FALSE(PlayerTasks().GetTaskByID(Reach700Trophies)->IsCompleted());
}

/// The host reports the new leader right after it has sent the village, while the client is still loading the chats.
TEST_F(MonthTest, ReturningPlayersAreToldWhoHasTakenTheLeadInAChallenge) {
    GameServers::ChallengeService& challenges = *RealServers.Realm->Challenges;
    const int32_t ann = Session().AccountID;
    const int32_t bob = RealServers.Accounts->Register({.Name = "Bob", .Password = "longship"}).Info.ID;
    for (const int32_t player : {ann, bob}) // without the client, since Ann's level is still too low
        for (const auto& [challenge, result] : challenges.GetPlayerChallenges(player).Challenges)
            if (challenge.Status == ZR_Core::ChallengeStatus::Active) challenges.Join(player, challenge.ID);
    const auto win = [&](int32_t player, int32_t points) {
        ZR_Core::VillageActionBattleEndData battle;
        battle.BattleRewardDesc.BattleStatistics.Kills = points;
        battle.BattleRewardDesc.BattleReward.Valor = battle.BattleRewardDesc.BattleReward.Silver = 100 * points;
        battle.DeltaStatistics.Set(StatisticsActionType::TotalRobbedBuildings, points);
        challenges.AddBattle(player, battle);
    };
    const auto isToldAfterReturn = [&] {
        OpenVillage();
        Sync();
        bool isTold = false;
        const Handler<const CompleteProcessArgs::Popup&> onPopup = [&](const auto& popup) {
            if (popup->Type != CompleteProcessPopupType::ChallengeLeadershipLoss) return;
            isTold = true;
            EXPECT_TRUE(PlayerChallenges().IsJoined(popup->ChallengeID.value_or(0))) << "the pop-up opens it";
        };
        PlayerPopups().StartCompleteProcessCollection(onPopup, nullptr);
        PlayerPopups().StopCompleteProcessCollection(onPopup, nullptr);
        return isTold;
    };
    LeaveVillage();
    win(ann, 10'000);
    EXPECT_FALSE(isToldAfterReturn());
    LeaveVillage();
    win(bob, 20'000);
    EXPECT_TRUE(isToldAfterReturn());
}

}
