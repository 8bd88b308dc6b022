#pragma once

#include "../../net/connections/MainThread.h"
#include "net/connections/ClientNetworkConnection.h"
#include "protocol/metagame/VillageData.h"
#include "standin/program/Servers.h"
#include "village/TestVillage.h"
#include "village/player/IPlayersClient.h"

namespace StandIn::test {

/// The servers of a test, with the game's content and on the test's thread. They use the clock of the villages.
class World : public BX::Network::test::MainThread {
public:
    explicit World(std::optional<Battles::Settings> battles = {});
    ~World();
    void Pass(base::TimeSpan time) { m_keepsClock.World->Clock.Advance(time); }
    Accounts::Login Join(const std::string& name) const {
        return Servers->Accounts->Register({.Name = name, .Password = "longship"});
    }
    /// Returns the player's village as new servers would load it now.
    std::string StoredVillageOf(const Accounts::Login& player) const {
        return base::RecordText(Servers->StoredVillages->Load(player.Info.ID));
    }
    VillageSessionDesc VillageOf(const Accounts::Login& player) const {
        return Servers->Realm->Villages->In(player.Info.ID, [](HostVillage& village) { return village.Packed(); });
    }

    const TestVillage m_keepsClock;
    std::optional<StandIn::Servers> Servers;
};

/// A connection to the village host or the lobby, which can send any message.
class Line {
public:
    /// Only connects, without any message.
    Line(BX::Network::test::MainThread& thread, const std::string& url, const Accounts::Login& player,
         const char* path);
    /// Enters the player's village. Calls `enter` when the village has arrived, before the host sends more.
    using Enter = std::function<void(Line&)>;
    Line(World& world, const Accounts::Login& player, Enter enter = {})
        : Line(world, world.Servers->Url(), player, std::move(enter)) {}
    Line(BX::Network::test::MainThread& thread, const std::string& url, const Accounts::Login& player,
         Enter enter = {});
    ~Line() { m_connection->Dispose(); }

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
    void IgnoreTheRest();
    /// Sends a request that has its own answer type. Returns null if the connection ends first.
    template <class Q, class F> base::Ref<typename Q::Response> Ask(F fill) {
        auto question = BX::Network::CmdDesc::Get<Q>();
        fill(*question);
        const auto answer = m_connection->RequestAsync(std::move(question));
        m_thread.RunUntil([&] { return answer.IsCompleted(); });
        try {
            return answer.GetResult();
        } catch (const base::Exception&) {
            m_thread.RunUntil([&] { return !IsOpen(); }); // a moment later
            return nullptr;
        }
    }
    /// Sends any other message, and waits for the message that answers it.
    template <class A, class Q, class F> base::Ref<A> Await(F fill) {
        base::Ref<A> answer;
        m_connection->DoAddHandler<A>(
            {}, [&](A& message) { answer = base::Ref(&message); }, true);
        Send<Q>(fill);
        m_thread.RunUntil([&] { return answer || !IsOpen(); });
        return answer;
    }
    template <class M, class F> void On(F handle) { m_connection->AddHandler<M>(handle); }
    /// Waits until the host has handled all messages, and all of its own have arrived.
    void Sync();
    bool IsOpen() const { return m_connection->Connected(); }

    base::Ref<ZR_MultiplayerCore::CmdGetVillageAnswerDesc> Village;
    const std::shared_ptr<std::string> Goodbye = std::make_shared<std::string>(); ///< why the connection has ended
    const std::shared_ptr<int32_t> SilverWon = std::make_shared<int32_t>(0);      ///< in battles whose results have
                                                                                  ///< arrived

private:
    /// Messages of the host are ignored while a player enters. Some are handled after the end of the connection.
    enum class State : uint8_t { Listens, Enters };
    const std::shared_ptr<State> m_state = std::make_shared<State>();
    BX::Network::test::MainThread& m_thread;
    base::Ref<BX::Network::ClientNetworkConnection> m_connection;
};

/// Returns an item that the player can forge now.
RecipeDesc ItemToForge(const HostVillage& village);

/// A player's client without screens: it has its own copy of the village, which follows the same rules, and sends the
/// host a message for each action.
class HostClient final : public IPlayersClient {
public:
    HostClient(World& world, Line& line, TestVillage& copy);

    void Fight() override;
    void Hire(const StoreCharacterInfo& hero) override;
    void ThrowDice(int32_t hero) override;
    void UnpackSacks(CraftingResourceType kind, int32_t count) override;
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
    void ForgeAnew(const RecipeDesc& recipe, const EquipmentItemDesc& item) override;
    void FinishForging(int32_t place) override;
    void CancelForging(int32_t place) override;
    void MakeGlyph(CharacterEffectType glyph) override;
    void TakeGlyphApart(const VillageGlyph& glyph) override;
    void SetLocketGlyph(int32_t place, const base::Ref<VillageGlyph>& glyph) override;
    void OpenChest(int32_t level) override;

    void SendAway(int32_t hero) override;
    void BuyRoom(bool onDrakkar) override;
    void Move(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar) override;
    void ChooseRaid(int32_t raid) override;
    void PutOn(CharacterDesc& hero, const EquipmentItemDesc& item, CharacterSlotType slot) override;
    void TakeApart(const EquipmentItemDesc& item) override;

    void BuySack(CraftingResourceType kind, SackStoreType size) override;
    void BuyHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) override;
    void SetHead(const BalanceRecord<DrakkarHeadBalanceDesc>& head) override;
    void BuyRing(const VIPRingDesc& ring) override;
    void WearRing(const VIPRingDesc& ring) override;
    void LookAtOffer(PersonalOfferType offer) override;
    void ChangeGold(int32_t silver) override;
    void Exchange(int32_t amount, CraftingCurrencyType from, CraftingCurrencyType to) override;
    void BuyPremiumTime(const PremiumAccountPurchaseDesc& offer) override;
    void BuyEmote(SmileyType emote) override;
    void TakeName(const std::string& name) override;

    void Train() override;
    void TakeTaskReward(int32_t task) override;
    void WatchAdvert(int32_t number) override;
    void HastenBuilding(VillageBuilding& building) override;
    void HastenSmith(int32_t place) override;

    /// Does what a client does by itself after each action.
    void CatchUp();

private:
    void HearOfThings();
    void HearOfTasks();
    void HearOfOffers();
    base::HttpResponse AskWeb(const std::string& path) const;

    World& m_world;
    Line& m_line;
    int32_t m_season = HostSeason::Now();
    BXDictionary<VillageStatisticsActionType, int64_t> m_counts; // from the host
    BXList<ZR_Core::PlayerBattleRewardDesc> m_battles;           // whose results the player hasn't seen yet
};

}
