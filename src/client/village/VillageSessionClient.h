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

/// How the player waits for the host. Locked: the spinner turns at once, and others who wait can't end it.
enum class Waiting : uint8_t { Usual, Locked };

/// The player's village at the client, for one connection to its host: from the login to its end, the way to the host,
/// and what the host says. What the player does is a function of client/village/deeds/, which tells the host by this.
///
/// Nobody outside of client/village/ includes it: PlayersVillage.h has what others see.
class VillageSessionClient final : public OnlineVillage,
                                   public VillageEvents,
                                   private BX::Network::INetworkEventsListener {
public:
    /// At start-up: who logs in gets such a village, and messages of its host are understood.
    static void Install();

    VillageSessionClient();
    ~VillageSessionClient() override;

    /// The session of the player who is logged in, or none.
    static base::Ptr<VillageSessionClient> Current();

    // ---- Who knows more, beside those of the base class, whose client's halves PlayersVillage.h has

    const Ref<::VillageCompleteProcessClient> VillageCompleteProcessClient;
    const Ref<::TaskControllerClient> TaskControllerClient;
    const Ref<::RateInfoControllerClient> RateInfoControllerClient;
    const Ref<::ViewedChatMessagesControllerClient> ViewedChatMessagesControllerClient;
    const Ref<::BattleHostClustersController> BattleHostClustersController;
    const Ref<ZR_Client::MasterServerController> MasterServerController;
    const Ref<ZR_Client::Controllers::ClanController> ClanController;
    const Ref<ZR_Client::MetagameRequestController> MetagameRequestController;
    const Ref<ZR_Client::Controllers::CountriesController> CountriesController;
    Ref<::NewsModel> NewsModel; ///< from InitControllers on

    // ---- From the login to its end

    void Init(BX::Network::NetworkSession& host, int32_t accountID) override;
    void Init() override;
    void InitControllers(const ZR_MultiplayerCore::CmdGetVillageAnswerDesc& village) override;
    void DeInit() override;
    Task<> LoadClanAsync(Token token) override;
    std::optional<int32_t> ClanChannelId() const override;

    // ---- The way to the host

    /// Takes all that the player does and nobody waits for.
    Handler<Ref<CmdDesc>> ImplementationCmdDescHandler;
    void SetSendToHostImplementation();
    /// A step of the tutorial does it in place of the host.
    void SetInvokeActionImplementation();
    void SetDoNothingImplementation();
    ActionNative<Ref<CmdDesc>> EventCmdDescSended; ///< to that step
    /// Without a host who listens, nobody will answer.
    bool IsHostListening();

    /// Fills a message, and hands it to whoever takes what the player does.
    template <class T, class F> void Tell(F fill) {
        auto message = CmdDesc::Get<T>();
        fill(*message);
        ImplementationCmdDescHandler.SafeInvoke(std::move(message));
    }
    template <class T> void Tell() {
        Tell<T>([](T&) {});
    }

    /// Tells it with input blocked until the answer has come, or none can come any more. False when nobody will answer.
    /// Whoever takes the answer frees the input.
    template <class T, class F> bool TellAndWait(Waiting waiting, F fill) {
        const bool isAnswered = IsHostListening();
        if (isAnswered) BlockUntilAnswered(waiting);
        Tell<T>(std::move(fill));
        return isAnswered;
    }
    /// Books the answer, and does nothing without one. Input is blocked until then.
    template <class T, class F> Task<> AskAndWait(Waiting waiting, Ref<T> request, Token token, F book) {
        const InputBlock block(waiting);
        try {
            const auto answer = co_await RequestAsync(std::move(request), std::move(token));
            book(*answer);
        } catch (...) {
            if (!ZR_Client::IsRequestFailure(std::current_exception())) throw;
        }
    }
    static void BlockInput(Waiting waiting);
    static void UnblockInput(Waiting waiting);
    struct InputBlock {
        explicit InputBlock(Waiting waiting) : How(waiting) { BlockInput(How); }
        InputBlock(const InputBlock&) = delete;
        ~InputBlock() { UnblockInput(How); }
        const Waiting How;
    };

    // Where a deed has to book more than one thing.
    using VillageSessionBase::AcceptBonus;
    using VillageSessionBase::ChangeBattleGroupSettings;
    using VillageSessionBase::ChangeName;
    using VillageSessionBase::Exchange;

    // ---- What the host says: Reactions.cpp

    void RemoveCharacterFromClient(int32_t dbid) override;
    void OnCardStoreUpdate(const Ref<ZR_MultiplayerCore::CmdUpdateCardsStoreDesc>& store) {
        EventCardStoreUpdate.SafeInvoke(store);
    }
    void VidezevudChestsStateChanged() { Show(EventChestsStateChanged); }
    void ProcessActions(const BXList<VillageActionDesc>& actions);

    void AddFriendFromServer(int32_t accountID) override;
    void RemoveFriendFromServer(int32_t accountID) override;
    void LeaveBattleGroup(int32_t playerID) override;
    void ChangeSpecificAccountSessionState(const ZR::MetagameService::SessionStateContainer& state) override;
    using VillageSessionBase::AddInviteInBattleGroup;
    void AddInviteInBattleGroup(int32_t initiatorAccountID, int32_t inviteAccountID, int32_t battleGroupID,
                                const std::string& initiatorName) override;
    void AcceptInviteInBattleGroup(const BattleGroupDesc& group) override;
    BXList<int32_t> AbsentCompanions; ///< members of his battle group who have closed their games
    void NoteCompanion(int32_t accountID, bool isOnline);

    std::deque<PlayerBattleRewardDesc> BattleResults; ///< of battles whose results nobody has shown yet
    Ref<ZR_MultiplayerCore::CmdUpdatePlayerStatisticAnswerDesc> LastPlayerStatisticAnswer;
    /// Passwords that he has asked for, and the host hasn't accepted yet; the oldest first.
    std::deque<std::string> NewPasswords, MailPasswords;
    // What he has cancelled, and the host hasn't answered yet: it may have been ready there. The place is that of the
    // smith.
    std::deque<VillageBuildingType> CancelledUpgrades;
    std::pair<int32_t, Ref<SmithingProcess>> CancelledWork;

private:
    void BlockUntilAnswered(Waiting waiting);
    void StopWaiting();
    // The connection.
    void SetNetworkHandlers(BX::Network::NetworkSession&) override {}
    void RemoveNetworkHandlers(BX::Network::NetworkSession&) override { StopWaiting(); }
    void SendValidInputTypes();
    void SendAccountRates();
    Duskel::Async::FireAndForget RefreshAdverts(Token token);
    Duskel::Async::FireAndForget AgreeOnAdverts(Token token);
    Task<> TakeHostsAdverts(Token token);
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

    Ref<VillageForOthers> m_forOthers; // while the controllers are filled
    bool m_waitsForAnswer = false;
    Subscriptions m_inputSubscription;
    Subscriptions m_subscriptions;
    std::optional<BX::Core::Registered<IVillageSessionClient>> m_registered;
};

/// The session of the player who is logged in. He has to be there.
VillageSessionClient& VillageSession();
