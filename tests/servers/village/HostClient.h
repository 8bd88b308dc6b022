#pragma once

#include "net/connections/ClientNetworkConnection.h"
#include "net/connections/MainThread.h"
#include "protocol/metagame/VillageData.h"
#include "servers/program/Servers.h"
#include "village/TestVillage.h"
#include "village/player/IPlayerClient.h"

namespace GameServers::test {

/// The servers of a test, with the game's content and on the test's thread.
class TestServers : public BX::Network::test::MainThread {
public:
    explicit TestServers(std::optional<Battles::Settings> battles = {});
    ~TestServers();
    void AdvanceTime(base::TimeSpan time) { m_clockVillage.Environment->Clock.Advance(time); }
    /// Sets the clock back, waits until no player is online, and updates the servers. Close all connections first.
    void SetClockBack(base::TimeSpan time);
    void JoinActiveChallenges(int32_t account) const;
    Accounts::Login AddPlayer(const std::string& name) const {
        return Servers->Accounts->Register({.Name = name, .Password = "longship"});
    }
    /// Returns the player's village as the servers would load it after a restart.
    std::string ReadStoredVillage(const Accounts::Login& player) const {
        return base::RecordText(Servers->StoredVillages->Load(player.Info.ID));
    }
    VillageSessionDesc GetVillage(const Accounts::Login& player) const {
        return Servers->Realm->Villages->Modify(player.Info.ID, [](HostVillage& village) { return village.Packed(); });
    }

    const TestVillage m_clockVillage; ///< provides the balance, and the clock of the servers and all villages
    std::optional<GameServers::Servers> Servers;
};

/// A connection to the village host or the lobby, which can send any message.
class ServerConnection {
public:
    /// Only connects, without any message.
    ServerConnection(BX::Network::test::MainThread& thread, const std::string& url, const Accounts::Login& player,
                     const char* path);
    using EnterHandler = std::function<void(ServerConnection&)>;
    /// Enters the player's village. Calls `enter` when the village has arrived, before the host sends more.
    ServerConnection(TestServers& servers, const Accounts::Login& player, EnterHandler enter = {})
        : ServerConnection(servers, servers.Servers->Url(), player, std::move(enter)) {}
    ServerConnection(BX::Network::test::MainThread& thread, const std::string& url, const Accounts::Login& player,
                     EnterHandler enter = {});
    ~ServerConnection() { m_connection->Dispose(); }

    template <class M, class F> void Send(F fill) {
        auto message = BX::Network::CmdDesc::Get<M>();
        fill(*message);
        m_connection->Send(std::move(message));
    }
    template <class M> void Send() {
        Send<M>([](auto&) {});
    }
    void Send(base::Ref<BX::Network::CmdDesc> message) { m_connection->Send(std::move(message)); }
    /// Ignores all messages of the host that have no handler.
    void IgnoreOtherMessages();
    /// Sends a request that has its own answer type. Returns null if the connection ends first.
    template <class Q, class F> base::Ref<typename Q::Response> SendRequest(F fill) {
        auto request = BX::Network::CmdDesc::Get<Q>();
        fill(*request);
        const auto answer = m_connection->RequestAsync(std::move(request));
        m_thread.RunUntil([&] { return answer.IsCompleted(); });
        try {
            return answer.GetResult();
        } catch (const base::Exception&) {
            m_thread.RunUntil([&] { return !IsOpen(); }); // the connection closes a moment later
            return nullptr;
        }
    }
    /// Sends any other message, and waits for the message that answers it.
    template <class A, class Q, class F> base::Ref<A> SendAndWait(F fill) {
        base::Ref<A> answer;
        m_connection->DoAddHandler<A>(
            {}, [&](A& message) { answer = base::Ref(&message); }, /*oneOff*/ true);
        Send<Q>(fill);
        m_thread.RunUntil([&] { return answer || !IsOpen(); });
        return answer;
    }
    template <class M, class F> void HandleMessages(F handle) { m_connection->AddHandler<M>(handle); }
    /// Waits until the host has handled all messages, and all of its own have arrived.
    void Sync();
    bool IsOpen() const { return m_connection->Connected(); }

    base::Ref<ZR_MultiplayerCore::CmdGetVillageAnswerDesc> Village;
    /// Why the connection has ended.
    const std::shared_ptr<std::string> DisconnectReason = std::make_shared<std::string>();
    /// The silver won in battles whose results have arrived.
    const std::shared_ptr<int32_t> SilverWon = std::make_shared<int32_t>(0);

private:
    /// While a player enters their village, messages without a handler are ignored.
    enum class State : uint8_t { Listens, Enters };
    /// Once this is destroyed, all messages are ignored.
    const std::shared_ptr<State> m_state = std::make_shared<State>();
    BX::Network::test::MainThread& m_thread;
    base::Ref<BX::Network::ClientNetworkConnection> m_connection;
};

/// Returns an item that the player can forge now.
RecipeDesc ItemToForge(const HostVillage& village);

/// A player's client without screens: it has its own copy of the village, which follows the same rules, and sends the
/// host a message for each action.
class BareClient final : public IPlayerClient {
public:
    BareClient(TestServers& servers, ServerConnection& connection, TestVillage& copy);

    void Fight() override;
    void Hire(const StoreCharacterInfo& hero) override;
    void ThrowDice(int32_t hero) override;
    void UnpackSacks(CraftingResourceType type, int32_t count) override;
    void Enchant(int32_t item, CharacterEffectType glyph) override;
    void BuyCard(int32_t storeCard, CardCostType currency) override;
    void UseCard(int32_t card, const CardDataForApply* choice) override;
    void ExchangeDailyTask(int32_t task) override;
    void JoinChallenge(int32_t challenge) override;

    void StartUpgrade(VillageBuilding& building) override;
    void FinishUpgrade(VillageBuilding& building) override;
    void CancelUpgrade(VillageBuilding& building) override;
    void BuySmith() override;
    void Forge(const RecipeDesc& recipe) override;
    void Reforge(const RecipeDesc& recipe, const EquipmentItemDesc& item) override;
    void FinishForging(int32_t processIndex) override;
    void CancelForging(int32_t processIndex) override;
    void MakeGlyph(CharacterEffectType glyph) override;
    void ScrapGlyph(const VillageGlyph& glyph) override;
    void SetLocketGlyph(int32_t index, const base::Ref<VillageGlyph>& glyph) override;
    void OpenChest(int32_t level) override;

    void Dismiss(int32_t hero) override;
    void BuyHeroSlot(bool onDrakkar) override;
    void MoveHeroes(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar) override;
    void ChooseRaid(int32_t raid) override;
    void EquipItem(CharacterDesc& hero, const EquipmentItemDesc& item, CharacterSlotType slot) override;
    void ScrapItem(const EquipmentItemDesc& item) override;

    void BuySack(CraftingResourceType type, SackStoreType size) override;
    void BuyHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) override;
    void SetHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) override;
    void BuyRing(const VIPRingDesc& ring) override;
    void EquipRing(const VIPRingDesc& ring) override;
    void MarkOfferSeen(PersonalOfferType offer) override;
    void ExchangeGold(int32_t silver) override;
    void Exchange(int32_t amount, CraftingCurrencyType from, CraftingCurrencyType to) override;
    void BuyPremiumTime(const PremiumAccountPurchaseDesc& offer) override;
    void BuyEmote(SmileyType emote) override;
    void ChooseName(const std::string& name) override;

    void FinishTraining() override;
    void ClaimTaskReward(int32_t task) override;
    void WatchAdvert(int32_t number) override;
    void SpeedUpUpgrade(VillageBuilding& building) override;
    void SpeedUpForging(int32_t processIndex) override;

    /// Does what a client does by itself after each action.
    void SyncWithHost();

private:
    void SubscribeToItems();
    void SubscribeToTasks();
    void SubscribeToOffers();
    base::HttpResponse SendWebRequest(const std::string& path) const;

    TestServers& m_servers;
    ServerConnection& m_serverConnection;
    int32_t m_season = HostSeason::CurrentNumber();
    BXDictionary<VillageStatisticsActionType, int64_t> m_hostStatistics;
    BXList<ZR_Core::PlayerBattleRewardDesc> m_unseenResults; // of battles whose results the player hasn't seen yet
};

}
