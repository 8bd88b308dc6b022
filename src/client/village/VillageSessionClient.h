#pragma once

#include "app/web/RequestFailure.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/Forward.h"
#include "game/data/balance/CardBalance.h"
#include "game/data/kinds/ChatChannels.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/FriendCommands.h"
#include "protocol/metagame/StatisticCommands.h"

#include <deque>

struct ResourceChangedDetailedInfo;
namespace ZR_Client::UI::Common {
class SelectedStorage;
}
namespace ZR_MultiplayerCore {
struct CmdBuyCharacterAnswerDesc;
struct CmdChangeDailyTaskAnswerDesc;
struct CmdForgotPasswordAnswerDesc;
struct CmdLinkMailAnswerDesc;
struct CmdPlayerEquipmentItemCreatedDesc;
struct CmdPlayerEquipmentItemCreatedInSmithyDesc;
struct CmdRenameCharacterAnswerDesc;
struct CmdUnpackResourcesAnswerDesc;
struct CmdUpdateCardsStoreDesc;
struct CmdUpdateDailyTasksDesc;
}

/// The player's village at the client, for one connection to its host. It does what the player wants, tells the host,
/// and does what the host tells.
///
/// Most of what the player does is told with Tell: the host doesn't answer, or his answer is another message, which
/// comes to VillageHandlers or to one of the methods called On... below. Where the player waits for the answer, the
/// operation is a task. Who calls one has asked the village whether it is possible.
///
/// Its source files are named after what they are about.
class VillageSessionClient final : public OnlineVillage, private BX::Network::INetworkEventsListener {
public:
    using TextMessage = ::TextMessage;

    /// At start-up: who logs in gets such a village, and messages of its host are understood.
    static void Install();

    VillageSessionClient();
    ~VillageSessionClient() override;

    /// Of the player who is logged in, or none.
    static base::Ptr<VillageSessionClient> Current();

    // ---- Who knows more. Those of the first group are the client's halves of what the base class has.

    const Ref<VillageControllerClient> VillageController;
    const Ref<CommunicationControllerClient> CommunicationController;
    const Ref<KnorrStoreControllerClient> KnorrStoreController;
    const Ref<SmileyControllerClient> SmileyController;
    const Ref<SeasonControllerClient> SeasonController;
    const Ref<ChallengeControllerClient> ChallengeController;
    BattlePassControllerClient& BattlePassController() const;
    LeagueControllerClient& LeagueController() const;
    CardsControllerClient& CardsController() const;
    KnorrEquipmentControllerClient& KnorrEquipmentController() const;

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
    ActionNative<> EventControllersInited;

    // ---- The way to the host

    /// Takes all that the player does and nobody waits for.
    Handler<Ref<CmdDesc>> ImplementationCmdDescHandler;
    void SetSendToHostImplementation();
    /// A step of the tutorial does it in place of the host.
    void SetInvokeActionImplementation();
    void SetDoNothingImplementation();
    ActionNative<Ref<CmdDesc>> EventCmdDescSended; ///< to that step

    /// Fills a message, and hands it to whoever takes what the player does.
    template <class T, class F> void Tell(F fill) {
        auto message = CmdDesc::Get<T>();
        fill(*message);
        ImplementationCmdDescHandler.SafeInvoke(std::move(message));
    }
    template <class T> void Tell() {
        Tell<T>([](T&) {});
    }

    // ---- Buildings: Buildings.cpp

    // The caller has done it already, and left the money to the host's answer.
    void BuildingStartUpgrade(const VillageBuilding& building, base::DateTime startTime);
    void FinishUpgradeProcessInstantly(const VillageBuilding& building);
    void CancelBuildingUpgrade(const VillageBuilding& building);
    void FinishProductionProcessInstantly(const VillageBuilding& building, int32_t processIndex);
    void PurchasePremiumAccountTime(const PremiumAccountPurchaseDesc& purchase);

    void CancelProductionProcess(VillageBuildingType buildingType, int32_t processIndex);
    void SmithyBuySmith(Smithy& smithy);
    // With a card it is cheaper. Without an answer nothing happens, and nobody is told.
    Task<> SmithyStartProductionProcess(const RecipeDesc& recipe, const InventoryCardBase* card, Token token);
    Task<> SmithyStartReforgingProcess(const EquipmentItemDesc& item, MaterialQuality mainMaterialQuality,
                                       CharacterEffectType glyph, const InventoryCardBase* card, Token token);
    // Failures are for who waits.
    Task<NotAllowedToStartRunespellReason> StartRunespellProcess(CharacterEffectType glyph, int32_t count, Token token);
    Task<> CollectChest(int32_t chestLevel, Token token);
    void VidezevudChestsStateChanged();
    ActionNative<> EventChestsStateChanged;

    void BuyResourcesSacks(CraftingResourceType resource, SackStoreType sack);
    void UnpackResourcesSacks(CraftingResourceType resource, int32_t count);
    ActionNative<const BXList<MaterialDesc>&> EventMaterialsUnpacked;
    ActionNative<const BXList<RuneDesc>&> EventRunesUnpacked;
    void BuyDrakkarHead(const DrakkarHeadBalanceDesc& head);
    void SetupDrakkarHead(const DrakkarHeadBalanceDesc& head);
    void BuyRing(const VIPRingDesc& ring);
    void SetupRing(const VIPRingDesc& ring);
    /// Calls back when the silver is there. `sourceID` tells what it is for.
    void ConvertResource(ResourceConversionPair pair, int32_t targetResourceAmount, std::string sourceID,
                         Handler<> callback);

    // ---- Heroes, things and tasks: Heroes.cpp

    void BuyCharacter(const StoreCharacterInfo& info);
    void BuyAllCharactersBundle();
    void ThrowDices(int32_t characterDBID, ThrowMode mode);
    void IncreaseCharacterLevel(int32_t characterDBID);
    void ResetCharacterProgress(int32_t characterDBID);
    void RenameCharacter(int32_t characterDBID, std::string name);
    ActionNative<CharacterDesc&, const std::string&, TextMessage> EventCharacterRenamed; ///< or why not
    void RemoveCharacter(int32_t dbid) override;
    void RemoveCharacterFromClient(int32_t dbid) override;
    ActionNative<int32_t> EventRemoveCharacter; ///< he is still there
    void MoveCharacters(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar) override;

    void EquipItem(CharacterDesc& character, const EquipmentItemDesc& item, CharacterSlotType slot);
    void SwapItems(CharacterDesc& first, CharacterDesc& second, CharacterSlotType firstSlot,
                   CharacterSlotType secondSlot);
    void DestroyItem(int32_t dbid) override;
    void DestroyGlyph(const VillageGlyph& glyph) override;
    void SetGlyph(int32_t slotID, const VillageGlyph* glyph); ///< null empties the slot

    void BuyCard(int32_t storeCardID, CardCostType costMode);
    void ApplyCard(const CardDesc& card, Ref<CardDataForApply> choice);
    void ViewNewCards();
    void OnCardStoreUpdate(const Ref<ZR_MultiplayerCore::CmdUpdateCardsStoreDesc>& store);
    void ViewAssortment() { EventShowAssortment.SafeInvoke(); }
    ActionNative<> EventShowCardStore, EventShowAssortment;
    ActionNative<Ref<ZR_MultiplayerCore::CmdUpdateCardsStoreDesc>> EventCardStoreUpdate;

    // Offers that he has seen, which lowers their prices.
    void SendPersonalOfferViewed(PersonalOfferType type) override;
    void SetInstantOfferViewed(PersonalOfferType type);

    void AcceptBonuses();
    bool AcceptBonus(int32_t bonusID) override;
    void TakeTaskReward(int32_t taskID) override;
    void ChangeDailyTask(int32_t taskID); ///< ignored until the last answer has come
    void ConfirmChangeVIPStatus();
    void PlayTutorialPackage(int32_t packageID) override;
    void SetCurrentRaidProgress(int32_t raidBalanceID) override;
    ActionNative<> EventLeagueRewardAdded;

    // ---- The account: Account.cpp

    void ChangePassword(std::string_view oldPassword, std::string newPassword, std::string_view confirmation);
    ActionNative<TextMessage> EventChangePasswordAnswer;
    void LinkMail(std::string mail, std::string password);
    ActionNative<Ref<ZR_MultiplayerCore::CmdLinkMailAnswerDesc>> EventLinkMailAnswer;
    void ForgotPassword(std::string mail);
    ActionNative<Ref<ZR_MultiplayerCore::CmdForgotPasswordAnswerDesc>> EventForgotPasswordAnswer;
    using VillageSessionBase::ChangeName;
    void ChangeName(std::string newName);
    ActionNative<TextMessage, const std::string&> EventChangeNameAnswer;
    void ChangeInputType(InputType type);
    void ChangeCameraInputType(CameraInputType type);
    void ChangeAvatar(AvatarType type, std::string avatarUrl = "");
    ActionNative<const ZR_Core::PlayerDesc&> EventAvatarChanged;
    void DeleteAccount(ZR_MultiplayerCore::AccountDeletionReason reason);

    void GetPlayerInfo(int32_t accountID);
    Task<Ref<ZR_MultiplayerCore::CmdGetPlayerStatisticInfoAnswerDesc>> GetPlayerStatisticInfo(int32_t accountID,
                                                                                              Token token);
    Task<Ref<ZR_MultiplayerCore::CmdUpdatePlayerStatisticAnswerDesc>> UpdatePlayerStatistic(int32_t playerID,
                                                                                            Token token);
    Ref<ZR_MultiplayerCore::CmdUpdatePlayerStatisticAnswerDesc> LastPlayerStatisticAnswer;

    // ---- Friends, chats and the black list: Friends.cpp

    void GetFriendsByName(std::string symbols);
    void GetFriendsByLastBattle();
    void GetFriendInfoByIDs(BXList<int32_t> accountIDs, ZR_MultiplayerCore::FriendListType listType);
    /// Accepts when he has asked first.
    void InviteFriend(int32_t accountID);
    void AddFriendFromClient(int32_t accountID);
    void AddFriendFromServer(int32_t accountID) override;
    void RejectFriend(int32_t accountID);
    void RemoveFriendFromClient(int32_t accountID, const std::string& playerName);
    void RemoveFriendFromServer(int32_t accountID) override;
    ActionNative<int32_t> EventAddFriend, EventRemoveFriend;
    bool CanAddFriend(int32_t accountID) const;
    bool CanAddFriend(bool canBeInvited, int32_t accountID) const { return canBeInvited && CanAddFriend(accountID); }
    bool CanAddFriend(const ExtendedPlayerInfo& player) const;
    void UpdateVKInviteFriendsCount(); ///< one more
    void UpdateVKInviteFriendsCount(base::DateTime updateTime, int32_t count) override;

    void SendChatMessage(ChatChannelType channelType, int32_t channelID, std::string text);
    /// In the region's chat.
    Task<> SharedReplay(std::string message, int32_t battleID);
    void BanPlayerChat(int32_t accountID, base::DateTime banEndDate);
    void BanRegionalChatMessage(int32_t messageID);
    void CautionPlayerChat(int32_t accountID, std::string playerName);
    void AddToBlackList(int32_t accountID);
    void RemoveFromBlackList(int32_t accountID);

    // ---- The battle group: BattleGroup.cpp

    void CreateNewBattleGroup();
    void LeaveBattleGroup();
    void LeaveBattleGroup(int32_t playerID) override;
    ActionNative<int32_t> EventLeaveBattleGroup; ///< the group that the player was in
    bool IsGroupAdmin() const;
    void SendCmdChangeArenaTypeBattleGroup(ZR_Client::UI::Common::SelectedStorage& selection);
    void LeaveFromBattleGroupQueue(int32_t accountID, int32_t battleGroupID);
    void ChangeSpecificAccountSessionState(const ZR::MetagameService::SessionStateContainer& state) override;
    ActionNative<int32_t, bool> EventChangedBattleGroupMemberState; ///< account, whether he is online

    void InviteToBattleGroup(int32_t accountID, std::string playerName);
    void CancelInviteInBattleGroup(int32_t invitedAccountID);
    using VillageSessionBase::AddInviteInBattleGroup;
    void AddInviteInBattleGroup(int32_t initiatorAccountID, int32_t inviteAccountID, int32_t battleGroupID,
                                const std::string& initiatorName) override;
    ActionNative<int32_t, int32_t, const std::string&> EventInviteInBattleGroup; ///< who, into which group, his name
    void AcceptInviteInBattleGroup(int32_t initiatorAccountID, int32_t battleGroupID);
    void AcceptInviteInBattleGroup(const BattleGroupDesc& group) override;
    void RejectInviteInBattleGroup(int32_t initiatorAccountID, int32_t battleGroupID);

    // ---- What happens by itself: Reactions.cpp

    void ProcessActions(const BXList<VillageActionDesc>& actions);
    std::deque<PlayerBattleRewardDesc> BattleResults; ///< of battles whose results nobody has shown yet
    ActionNative<> EventProcessedBattleEndAction;

private:
    /// How the player waits for the host. Locked: the spinner turns at once, and others who wait can't end it.
    enum class Waiting : uint8_t { Usual, Locked };
    static void BlockInput(Waiting waiting);
    static void UnblockInput(Waiting waiting);
    struct InputBlock {
        explicit InputBlock(Waiting waiting) : How(waiting) { BlockInput(How); }
        InputBlock(const InputBlock&) = delete;
        ~InputBlock() { UnblockInput(How); }
        const Waiting How;
    };

    /// Tells it with input blocked until the answer has come, or none can come any more. False when nobody will answer.
    template <class T, class F> bool TellAndWait(Waiting waiting, F fill) {
        const bool isAnswered = IsHostListening();
        if (isAnswered) BlockUntilAnswered(waiting);
        Tell<T>(std::move(fill));
        return isAnswered;
    }
    bool IsHostListening();
    void BlockUntilAnswered(Waiting waiting);
    void StopWaiting();

    /// Does with the answer what follows, and nothing without one. Input is blocked until then.
    template <class T, class F> Task<> Apply(Task<Ref<T>> question, Waiting waiting, F apply) {
        const InputBlock block(waiting);
        try {
            const Ref<T> answer = co_await std::move(question);
            apply(*answer);
        } catch (...) {
            if (!ZR_Client::IsRequestFailure(std::current_exception())) throw;
        }
    }
    // The connection.
    void SetNetworkHandlers(BX::Network::NetworkSession&) override {}
    void RemoveNetworkHandlers(BX::Network::NetworkSession&) override { StopWaiting(); }
    void SendValidInputTypes();
    Duskel::Async::FireAndForget RefreshAdverts(Token token);
    Duskel::Async::FireAndForget AgreeOnAdverts(Token token);
    Task<> TakeHostsAdverts(Token token);

    void SubscribeToAnswers();
    void SubscribeToVillage();
    void SubscribeToSocialNetworks();

    void OnUnpackResourcesAnswer(const Ref<ZR_MultiplayerCore::CmdUnpackResourcesAnswerDesc>& answer);
    void OnBuyCharacterAnswer(const Ref<ZR_MultiplayerCore::CmdBuyCharacterAnswerDesc>& answer);
    void OnRenameCharacterAnswer(const Ref<ZR_MultiplayerCore::CmdRenameCharacterAnswerDesc>& answer);
    void OnPlayerEquipmentItemCreated(const Ref<ZR_MultiplayerCore::CmdPlayerEquipmentItemCreatedDesc>& created);
    void OnPlayerEquipmentItemCreatedInSmithy(
        const Ref<ZR_MultiplayerCore::CmdPlayerEquipmentItemCreatedInSmithyDesc>& created);
    void OnUpdateDailyTasks(const Ref<ZR_MultiplayerCore::CmdUpdateDailyTasksDesc>& tasks);
    void OnChangeDailyTaskAnswer(const Ref<ZR_MultiplayerCore::CmdChangeDailyTaskAnswerDesc>& answer);

    void OnChangePasswordAnswer(const Ref<ZR_MultiplayerCore::CmdChangePasswordAnswerDesc>& answer);
    void OnLinkMailAnswer(const Ref<ZR_MultiplayerCore::CmdLinkMailAnswerDesc>& answer);
    void OnChangeNameAnswer(const Ref<ZR_MultiplayerCore::CmdChangeNameAnswerDesc>& answer);
    void OnLanguageChange(const std::string& language);

    void OnFriendAddAnswer(const Ref<ZR_MultiplayerCore::CmdFriendOperationAnswerDesc>& answer);
    void OnFriendInviteAnswer(const Ref<ZR_MultiplayerCore::CmdFriendOperationAnswerDesc>& answer);
    Duskel::Async::FireAndForget RecallInvite(int32_t invitedAccountID);
    Duskel::Async::FireAndForget DeclineInvite(int32_t initiatorAccountID, int32_t battleGroupID);

    void ProcessBattleEndAction(const VillageActionDesc& action, const VillageActionBattleEndData& data) override;
    void OnGoldChanged(int32_t gold, int32_t delta, const ResourceChangedDetailedInfo& info);
    void OnLevelChanged(int32_t level);
    void OnTutorialScreenFinished(int32_t packageID, int32_t screenID);
    void OnVillageStatisticChanged(VillageStatisticsActionType type, int64_t value);

    Ref<VillageForOthers> m_forOthers; // while the controllers are filled
    bool m_waitsForAnswer = false;
    bool m_changesDailyTask = false;
    // Of the commands that aren't answered yet, oldest first.
    std::deque<std::string> m_newPasswords, m_mailPasswords;
    Subscriptions m_inputSubscription;
    Subscriptions m_subscriptions;
    std::optional<BX::Core::Registered<IVillageSessionClient>> m_registered;
};
