#include "Wish.h"
#include "base/ThreadPool.h"
#include "client/connection/MetagameRequestController.h"
#include "client/connection/ServersTest.h"
#include "client/village/BattlePassControllerClient.h"
#include "client/village/CardsControllerClient.h"
#include "client/village/ChallengeControllerClient.h"
#include "client/village/KnorrEquipmentControllerClient.h"
#include "client/village/KnorrStoreControllerClient.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/SmileyControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/deeds/AccountDeeds.h"
#include "client/village/deeds/BuildingDeeds.h"
#include "client/village/deeds/CardDeeds.h"
#include "client/village/deeds/CraftDeeds.h"
#include "client/village/deeds/HeroDeeds.h"
#include "client/village/deeds/RewardDeeds.h"
#include "client/village/deeds/SeasonDeeds.h"
#include "client/village/deeds/TaskDeeds.h"
#include "client/village/deeds/TradeDeeds.h"
#include "core/utils/RandomUtils.h"
#include "game/data/balance/CardBalance.h"
#include "game/data/kinds/RewardTypes.h"
#include "net/core/INetTrafficConsumer.h"
#include "protocol/metagame/AdvertCommands.h"
#include "protocol/metagame/CharacterCommands.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/SeasonCommands.h"
#include "protocol/metagame/SquadCommands.h"
#include "standin/program/Servers.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/Videzevud.h"
#include "village/items/InventoryEquip.h"
#include "village/player/RandomBattle.h"
#include "village/player/RandomPlayer.h"
#include "village/player/SameVillage.h"
#include "village/session/GameTime.h"
#include "village/trade/AdsController.h"

// A month of a player, with the game's own client and the real servers. VillageHostTest does the same without a client.

namespace {

using namespace std::chrono_literals;
using namespace ZR_MultiplayerCore;
using BX::Core::RandomUtils;
using BX::Network::CmdDesc;

/// Counts the messages between client and host, except for pings.
class Conversation final : public BX::Network::INetTrafficConsumer {
public:
    std::atomic<int64_t> Messages = 0;

private:
    void OnMessageSent(const BX::Network::NetMessageTypeInfo& type, int64_t) override { Count(type); }
    void OnMessageReceived(const BX::Network::NetMessageTypeInfo& type, int64_t) override { Count(type); }
    void Count(const BX::Network::NetMessageTypeInfo& type) {
        if (!type.Name().starts_with("Ping")) ++Messages;
    }
};

/// The player's servers, and their client, which is in the village.
struct MonthTest : ServersTest {
    MonthTest() {
        RandomUtils::Seed(uint32_t(Wish("SEED", 1)));
        const auto ann = Real.Accounts->Register({.Name = "Ann", .Password = "longship"}).Info;
        auto& account = Profile::Instance().AuthenticationSettings;
        account.ServerSettings->ApiGatewayUrl = Real.Url();
        account.PlayerID = ann.ID;
        account.PlayerToken = ann.Token;
        account.TokenExpires = World->UtcNow().AddDays(365);
        Real.Village->Connection->EventClientConnected += [this](const BX::Network::NetworkConnectInfo& info) {
            auto counter = std::make_unique<Conversation>();
            Traffic = counter.get();
            info.Connection->TrafficConsumer = std::move(counter);
        };
        Real.Village->Connection->EventMessageSent += [this](const auto&, const auto& message, const auto&) {
            if (const auto kick = base::As<CmdDisconnectDesc>(message)) Goodbye = kick->DeveloperInfo;
        };
        EnterVillage();
        // A process has only one game clock. The client's clock runs by its frames, so the host would miss the end of
        // the day.
        BX::Core::SingletonManual<ITimeController>::SetInstance(World.get());
        Do(PlayersSeason().Get({})); // as the village does when it opens
    }
    ~MonthTest() override {
        EXPECT_EQ(Goodbye, ""); // the reason why the host has refused something
        Restart();
        RunUntil([stopped = Real.StopAsync()] { return stopped.IsCompleted(); });
    }
    static VillageSessionClient& Session() { return *VillageSessionClient::Current(); }
    /// Waits until client and host have processed each other's messages, and a whole round passes without new ones.
    /// Only then may the clock jump, or else the other side would seem disconnected.
    void Sync() {
        int64_t before = 0;
        do {
            before = Traffic->Messages;
            Get(Servers().SendToHostRequestAsync(CmdDesc::Get<PingRequest>()));
            for (int i = 0; i < 3; ++i) Frame(); // answers may overtake earlier messages
            RunUntil(base::ThreadPool::IsIdle);
        } while (Traffic->Messages > before);
    }
    void Do(const Duskel::Async::Task<>& deed) {
        RunUntil([&] { return deed.IsCompleted(); });
        deed.GetResult();
    }
    template <class F> auto InHost(F look) { return Real.Realm->Villages->In(Session().AccountID, look); }

    StandIn::Servers Real{{.Content = "content",
                           .Thread = base::Ref(base::SyncContext::Current()),
                           .Accounts = {.HashIterations = 1, .TokenLife = 24h * 365}}};
    std::string Goodbye;
    const Conversation* Traffic = nullptr; ///< from the host's side
};

/// The actions of the player on their screens.
class Screens final : public IPlayersClient {
public:
    explicit Screens(MonthTest& test)
        : IPlayersClient(MonthTest::Session()), m_test(test), m_session(MonthTest::Session()) {}

    // ---- Battles

    /// Closes the results immediately.
    void Fight() override {
        m_test.Real.Realm->Villages->Book({m_session.AccountID, DrawBattle(m_session).End});
        m_test.Sync();
        for (auto& results = m_session.BattleResults; !results.empty(); results.pop_front()) {
            const PlayerBattleRewardDesc& battle = results.front();
            Deeds::TakeBattleReward(battle);
            if (battle.LeagueReward.LeagueNumber > 0 && !battle.LeagueReward.IsEmpty())
                Deeds::TakeLeagueReward(battle.LeagueReward);
        }
        m_test.Sync(); // the trophies count once the host has sent the league
    }

    // ---- Heroes and items

    void Hire(const StoreCharacterInfo& hero) override {
        Deeds::BuyCharacter(hero);
        m_test.Sync();
    }
    void ThrowDice(int32_t hero) override {
        Deeds::ThrowDices(hero, ThrowMode::All);
        m_test.Sync();
        Deeds::IncreaseCharacterLevel(hero);
    }
    void SendAway(int32_t hero) override { Deeds::RemoveCharacter(hero); }
    void BuyRoom(bool onDrakkar) override { Deeds::BuyCharacterSlot(onDrakkar); }
    void Move(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar) override {
        Deeds::MoveCharacters(toDrakkar, fromDrakkar);
    }
    void ChooseRaid(int32_t raid) override { Deeds::SetCurrentRaidProgress(raid); }
    void PutOn(CharacterDesc& hero, const EquipmentItemDesc& item, CharacterSlotType slot) override {
        Deeds::EquipItem(hero, item, slot);
    }
    void TakeApart(const EquipmentItemDesc& item) override { Deeds::DestroyItem(item.DBID); }
    void Enchant(int32_t item, CharacterEffectType glyph) override {
        ASSERT_EQ(m_test.Get(Deeds::StartEnchantment(item, glyph, 0)), ZR_Core::EnchantResponseStatus::Ok);
        ASSERT_EQ(m_test.Get(Deeds::ApplyEnchantment(item, 1)).Status, ZR_Core::EnchantResponseStatus::Ok);
    }

    // ---- Buildings

    void StartUpgrade(VillageBuilding& building) override { Deeds::BuildingStartUpgrade(building); }
    void FinishUpgrade(VillageBuilding& building) override {
        Deeds::FinishUpgradeProcessInstantly(building);
        m_test.Sync(); // it costs nothing until the answer arrives
    }
    void CancelUpgrade(VillageBuilding& building) override {
        Deeds::CancelBuildingUpgrade(building);
        m_test.Sync();
    }
    void BuySmith() override { Deeds::SmithyBuySmith(); }
    void Forge(const RecipeDesc& recipe) override { m_test.Do(Deeds::SmithyStartProductionProcess(recipe, nullptr)); }
    void ForgeAnew(const RecipeDesc& recipe, const EquipmentItemDesc& item) override {
        m_test.Do(Deeds::SmithyStartReforgingProcess(item, recipe.MainMaterialQuality(), NoEffect, nullptr));
    }
    void FinishForging(int32_t place) override {
        Deeds::FinishProductionProcessInstantly(place);
        m_test.Sync();
    }
    void CancelForging(int32_t place) override {
        Deeds::CancelProductionProcess(place);
        m_test.Sync();
    }
    void TakeGlyphApart(const VillageGlyph& glyph) override {
        Deeds::DestroyGlyph(glyph);
        m_test.Sync();
    }
    void MakeGlyph(CharacterEffectType glyph) override {
        EXPECT_EQ(m_test.Get(Deeds::StartRunespellProcess(glyph, 1)), NotAllowedToStartRunespellReason::Undefined);
    }
    void SetLocketGlyph(int32_t place, const base::Ref<VillageGlyph>& glyph) override { Deeds::SetGlyph(place, glyph); }
    void OpenChest(int32_t level) override { m_test.Do(Deeds::CollectChest(level)); }

    // ---- Trade

    void BuySack(CraftingResourceType kind, SackStoreType size) override { Deeds::BuyResourcesSacks(kind, size); }
    void UnpackSacks(CraftingResourceType kind, int32_t count) override { Deeds::UnpackResourcesSacks(kind, count); }
    void BuyHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) override { Deeds::BuyDrakkarHead(head); }
    void SetHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) override { Deeds::SetupDrakkarHead(head); }
    void BuyRing(const VIPRingDesc& ring) override { Deeds::BuyRing(VIPStatus::Karl, ring); } // it is allowed
    void WearRing(const VIPRingDesc& ring) override { Deeds::SetupRing(ring); }
    void LookAtOffer(PersonalOfferType offer) override { Deeds::SendPersonalOfferViewed(offer); }
    void ChangeGold(int32_t silver) override {
        Deeds::ConvertResource(ResourceConversionPair::SilverForGold, silver, "test", nullptr);
    }
    void Exchange(int32_t amount, CraftingCurrencyType from, CraftingCurrencyType to) override {
        m_test.Get(Deeds::Exchange(amount, from, to));
    }
    void BuyPremiumTime(const PremiumAccountPurchaseDesc& offer) override { Deeds::PurchasePremiumAccountTime(offer); }
    void BuyEmote(SmileyType emote) override {
        m_test.Do(Deeds::BuyEmote(emote));
        m_test.Do(Deeds::TakeEmoteIntoBattles(emote, m_session.SmileyController->UsedPlayerSmileys[0]));
    }
    void TakeName(const std::string& name) override { Deeds::ChangeName(name); }
    void BuyCard(int32_t storeCard, CardCostType currency) override { Deeds::BuyCard(storeCard, currency); }
    void UseCard(int32_t card, const CardDataForApply* choice) override {
        Deeds::ApplyCard(m_session.CardsController().GetPlayerCardByID(card),
                         base::Ref(const_cast<CardDataForApply*>(choice)));
        m_test.Sync();
    }

    // ---- Tasks, challenges and adverts

    void Train() override { Deeds::FinishTraining(); }
    void TakeTaskReward(int32_t task) override { Deeds::TakeTaskReward(task); }
    void ExchangeDailyTask(int32_t task) override { Deeds::ChangeDailyTask(task); }
    void JoinChallenge(int32_t challenge) override { Duskel::Async::Ignore(Deeds::JoinChallenge(challenge)); }
    void WatchAdvert(int32_t number) override {
        Deeds::WatchAdvert(number);
        Deeds::CollectAdvertReward(number);
    }
    void HastenBuilding(VillageBuilding& building) override { Deeds::HastenUpgrade(building.BuildingType()); }
    void HastenSmith(int32_t place) override { Deeds::HastenForging(place); }

    // ---- Season and trader: once a day, the player claims everything available

    void CollectSeason() {
        auto& season = PlayersSeason();
        const auto& pass = PlayersBattlePass();
        const auto& league = PlayersLeague();
        m_test.Do(season.Get({}));
        if (!season.NewSeasonViewed) season.ViewNewSeason({});
        m_test.Get(Deeds::TakeDailyReward());
        m_test.Do(Deeds::TakeLastSeasonsCache());
        m_test.Do(Deeds::OpenNextLevel());
        // Chooses the first option where there is a choice.
        const auto choice = [](const RewardDesc& reward) {
            return reward.Type() == RewardType::Choice ? std::optional(0) : std::nullopt;
        };
        for (int32_t level = 1; level <= pass.LastAvailableLevel(); ++level)
            for (const bool isPremium : {false, true}) {
                const auto& rewards = pass.Levels[level - 1];
                m_test.Get(Deeds::TakeLevelReward(level, isPremium,
                                                  choice(isPremium ? *rewards.PremiumReward : *rewards.FreeReward)));
            }
        for (const int32_t number : league.LeagueRewards.Keys())
            for (int32_t i = 0; i < league.LeagueRewards[number].Count(); ++i)
                m_test.Get(Deeds::TakeTrophyReward(number, i, choice(*league.LeagueRewards[number][i].Reward)));
    }
    void BuyEquipment() {
        auto& store = PlayersEquipmentStore();
        m_test.Do(store.GetAssortment({}));
        for (const auto& offer : BXList(store.Assortment))
            if (store.CanBuy(offer) == BuyFromKnorrError::NoError) return m_test.Do(Deeds::BuyEquipment(offer));
        m_test.Do(Deeds::RefreshEquipment());
    }

private:
    MonthTest& m_test;
    VillageSessionClient& m_session;
};

/// Returns the client's data of the season, in the format that the host would send.
std::string SeasonOfPlayer() {
    const auto& season = PlayersSeason();
    const auto& pass = PlayersBattlePass();
    const auto& league = PlayersLeague();
    const auto all = CmdDesc::Get<CmdGetSeasonAnswerDesc>();
    all->SetRequestID(0);
    all->SeasonNumber = season.SeasonNumber();
    all->FinishSeasonTime = season.FinishSeasonTime;
    all->NewSeasonViewed = season.NewSeasonViewed;
    all->PreviousSeasonPlace = season.PreviousSeasonPlace;
    all->BattlePassCommandDesc = {.SeasonNumber = pass.SeasonNumber(),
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
    all->LeagueCommandDesc = {.Trophies = league.Trophies(), .MaxTrophies = league.MaxTrophies};
    for (const auto& [number, rewards] : league.LeagueRewards)
        all->LeagueCommandDesc.LeagueRewards.Add({.LeagueNumber = number, .Rewards = rewards});
    return base::RecordText(*all);
}

/// Returns the trader's stock, and which of it is sold.
std::string EquipmentOf(const KnorrEquipmentControllerClient& trader) {
    return base::RecordText(
        ZR_Core::KnorrStoreSectionDesc<EquipmentItemDesc>{.Assortment = trader.Assortment,
                                                          .RefreshResourceType = trader.RefreshResourceType,
                                                          .RefreshCost = trader.RefreshCost});
}

/// Environment: DAYS=30 plays the whole month, which takes minutes; SEED=2 plays as another player.
TEST_F(MonthTest, EndsWithEqualVillages) {
    Screens screens(*this);
    RandomPlayer player(Session(), screens);
    const auto isEqual = [&] {
        Sync();
        VillageSessionDesc mine;
        Session().Pack(mine);
        const auto [village, hostsVillage] =
            Difference(Comparable(mine), Comparable(InHost([](auto& village) { return village.Packed(); })));
        EXPECT_EQ(village, hostsVillage);
        const auto [season, hostsSeason] = Difference(SeasonOfPlayer(), InHost([](auto& village) {
                                                          const auto all = CmdDesc::Get<CmdGetSeasonAnswerDesc>();
                                                          all->SetRequestID(0);
                                                          village.Season->FillAnswer(*all);
                                                          return base::RecordText(*all);
                                                      }));
        EXPECT_EQ(season, hostsSeason);
        return village == hostsVillage && season == hostsSeason;
    };
    const auto pass = [&](base::TimeSpan time) {
        Sync();
        World->Clock.Advance(time);
        for (int i = 0; i < 5; ++i) Frame(); // requests what was due then
        Sync();
        Deeds::ConfirmChangeVIPStatus();
    };
    const bool isPatient = Wish("EACH", 0) != 0; // compares after each action
    for (int32_t day = 1; day <= Wish("DAYS", 3); ++day) {
        SCOPED_TRACE(day);
        for (int32_t battle = 0; battle < 10; ++battle) {
            screens.Fight();
            for (int32_t i = 0; i < 8; ++i) {
                player.Act();
                pass(10min);
                ASSERT_EQ(Ends, 0) << "the host has refused something";
                if (isPatient) ASSERT_TRUE(isEqual());
            }
        }
        screens.CollectSeason();
        screens.BuyEquipment();
        EXPECT_EQ(EquipmentOf(PlayersEquipmentStore()), InHost([](auto& village) {
                      return base::RecordText(StandIn::EquipmentForSale(village.Equipment->m_desc));
                  }));
        ASSERT_TRUE(isEqual());
        pass(24h - 10 * 80min);
    }
}

}
