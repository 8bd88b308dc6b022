#pragma once

#include "app/web/RequestFailure.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/Forward.h"
#include "client/village/VillageEvents.h"

#include <deque>

struct ResourceChangedDetailedInfo;
namespace ZR_MultiplayerCore {
struct CmdUpdatePlayerStatisticAnswerDesc;
}

/// How the player waits for the host. Locked: the spinner appears immediately, and other code that waits can't remove
/// it.
enum class WaitMode : uint8_t { Default, Locked };

/// The client's version of the player's village during one connection to its host: from login to logout, including the
/// connection itself and the host's messages. The player's actions are functions in client/village/actions/, which
/// inform the host through this class.
///
/// Only include this in client/village/. Other code uses PlayersVillage.h.
class VillageSessionClient final : public OnlineVillage,
                                   public VillageEvents,
                                   private BX::Network::INetworkEventsListener {
public:
    /// Called at start-up: players who log in get a village of this class, and handlers for the host's messages are
    /// registered.
    static void Install();

    VillageSessionClient();
    ~VillageSessionClient() override;

    /// The session of the player who is logged in, or null.
    static base::Ptr<VillageSessionClient> Current();

    // ---- Additional controllers. The client's versions of the base class's controllers are in PlayersVillage.h

    const Ref<::VillageCompleteProcessClient> VillageCompleteProcessClient;
    const Ref<::TaskControllerClient> TaskControllerClient;
    const Ref<::RateInfoControllerClient> RateInfoControllerClient;
    const Ref<::ViewedChatMessagesControllerClient> ViewedChatMessagesControllerClient;
    const Ref<::BattleHostClustersController> BattleHostClustersController;
    const Ref<ZR_Client::MasterServerController> MasterServerController;
    const Ref<ZR_Client::Controllers::ClanController> ClanController;
    const Ref<ZR_Client::MetagameRequestController> MetagameRequestController;
    const Ref<ZR_Client::Controllers::CountriesController> CountriesController;
    Ref<::NewsModel> NewsModel; ///< set by InitControllers

    // ---- From login to logout

    void Init(BX::Network::NetworkSession& host, int32_t accountID) override;
    void Init() override;
    void InitControllers(const ZR_MultiplayerCore::CmdGetVillageAnswerDesc& village) override;
    void InitFriends(const VillageSessionDesc& desc) override;
    void DeInit() override;
    Task<> LoadClanAsync(Token token) override;
    std::optional<int32_t> ClanChannelId() const override;

    // ---- Sending to the host

    /// Receives all messages about the player's actions, except those that are sent with RequestAsync.
    Handler<Ref<CmdDesc>> ImplementationCmdDescHandler;
    void SetSendToHostImplementation();
    /// Called when a step of the tutorial handles the messages instead of the host.
    void SetInvokeActionImplementation();
    void SetDoNothingImplementation();
    ActionNative<Ref<CmdDesc>> EventCmdDescSended; ///< raised only after SetInvokeActionImplementation
    /// False if the host is disconnected or doesn't get the messages. Then there will be no answer.
    bool IsHostListening();

    /// Fills a message and passes it to ImplementationCmdDescHandler.
    template <class T, class F> void SendAction(F fill) {
        auto message = CmdDesc::Get<T>();
        fill(*message);
        ImplementationCmdDescHandler.SafeInvoke(std::move(message));
    }
    template <class T> void SendAction() {
        SendAction<T>([](T&) {});
    }

    /// Also blocks input. The handler of the answer has to unblock it; if the connection ends first, this happens by
    /// itself. Returns false, without blocking input, if there will be no answer.
    template <class T, class F> bool SendActionAndWait(WaitMode mode, F fill) {
        const bool willBeAnswered = IsHostListening();
        if (willBeAnswered) BlockUntilAnswered(mode);
        SendAction<T>(std::move(fill));
        return willBeAnswered;
    }
    /// Applies the answer, or does nothing if there is none. Input is blocked until then.
    template <class T, class F> Task<> RequestAndWait(WaitMode mode, Ref<T> request, Token token, F applyAnswer) {
        const InputBlock block(mode);
        try {
            const auto answer = co_await RequestAsync(std::move(request), std::move(token));
            applyAnswer(*answer);
        } catch (...) {
            if (!ZR_Client::IsRequestFailure(std::current_exception())) throw;
        }
    }
    static void BlockInput(WaitMode mode);
    static void UnblockInput(WaitMode mode);
    struct InputBlock {
        explicit InputBlock(WaitMode mode) : Mode(mode) { BlockInput(Mode); }
        InputBlock(const InputBlock&) = delete;
        ~InputBlock() { UnblockInput(Mode); }
        const WaitMode Mode;
    };

    // OnlineVillage hides these functions. Here they are public again, for the actions in client/village/actions/.
    using VillageSessionBase::AcceptBonus;
    using VillageSessionBase::ChangeBattleGroupSettings;
    using VillageSessionBase::ChangeName;
    using VillageSessionBase::Exchange;

    // ---- Messages from the host, in VillageSessionClientReactions.cpp

    void RemoveCharacterFromClient(int32_t dbid) override;
    void OnCardStoreUpdate(const Ref<ZR_MultiplayerCore::CmdUpdateCardsStoreDesc>& store) {
        EventCardStoreUpdate.SafeInvoke(store);
    }
    void VidezevudChestsStateChanged() { NotifyScreens(EventChestsStateChanged); }
    void ProcessActions(const BXList<VillageActionDesc>& actions);

    void AddFriendFromServer(int32_t accountID) override;
    void RemoveFriendFromServer(int32_t accountID) override;
    void LeaveBattleGroup(int32_t playerID) override;
    void ChangeSpecificAccountSessionState(const ZR::MetagameService::SessionStateContainer& state) override;
    using VillageSessionBase::AddInviteInBattleGroup;
    void AddInviteInBattleGroup(int32_t initiatorAccountID, int32_t invitedAccountID, int32_t battleGroupID,
                                const std::string& initiatorName) override;
    void AcceptInviteInBattleGroup(const BattleGroupDesc& group) override;
    BXList<int32_t> OfflineGroupMembers; ///< members of the player's battle group who have closed their games
    void UpdateGroupMember(int32_t accountID, bool isOnline);

    /// True while the host may already have other adverts.
    bool IsSyncingAdverts() const noexcept { return m_advertSyncs > 0; }

    std::deque<PlayerBattleRewardDesc> BattleResults; ///< of battles whose results haven't been shown yet
    int64_t UnseenBattleIncome() const override;
    Ref<ZR_MultiplayerCore::CmdUpdatePlayerStatisticAnswerDesc> LastPlayerStatisticAnswer;
    /// Passwords that the host hasn't accepted yet, the oldest first: changed ones, and those that the player has
    /// chosen while linking an e-mail address.
    std::deque<std::string> NewPasswords, MailPasswords;
    // Processes that the player has cancelled and the host hasn't answered yet: they may have been completed on the
    // host. The number in CancelledWork is the smith's index.
    std::deque<VillageBuildingType> CancelledUpgrades;
    std::pair<int32_t, Ref<SmithingProcess>> CancelledWork;

private:
    void BlockUntilAnswered(WaitMode mode);
    void StopWaiting();
    // Called when the connection begins and ends.
    void SetNetworkHandlers(BX::Network::NetworkSession&) override {}
    void RemoveNetworkHandlers(BX::Network::NetworkSession&) override { StopWaiting(); }

    void SendValidInputTypes();
    void SendAccountRates();
    Duskel::Async::FireAndForget RefreshAdverts(Token token);
    Duskel::Async::FireAndForget TrySyncAdverts(Token token);
    Task<> SyncAdvertsAsync(Token token);
    int32_t m_advertSyncs = 0; // running calls of SyncAdvertsAsync
    Duskel::Async::FireAndForget ShowBattleResult(PlayerBattleRewardDesc result, Token token);

    void SubscribeToAnswers();
    void SubscribeToVillage();
    void SubscribeToSocialNetworks();

    void ProcessBattleEndAction(const VillageActionDesc& action, const VillageActionBattleEndData& data) override;
    void ProcessBanChatAction(const VillageActionDesc& action, const VillageActionBanChatData& data) override;
    void OnLanguageChange(const std::string& language);
    void OnGoldChanged(int32_t gold, int32_t delta, const ResourceChangedDetailedInfo& info);
    void OnLevelChanged(int32_t level);
    void OnTutorialScreenFinished(int32_t packageID, int32_t screenID);
    void OnVillageStatisticChanged(VillageStatisticsActionType type, int64_t value);

    Ref<VillageServices> m_services; // exists once the village has been loaded
    bool m_waitsForAnswer = false;
    Subscriptions m_inputSubscription;
    Subscriptions m_subscriptions;
    std::optional<BX::Core::Registered<IVillageSessionClient>> m_registered;
};

/// The session of the player who is logged in. There must be one.
VillageSessionClient& VillageSession();
