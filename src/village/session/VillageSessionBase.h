#pragma once

#include "core/events/Event.h"
#include "core/utils/IGameSession.h"
#include "game/data/balance/GeneralSettings.h"
#include "game/data/balance/StoreBalance.h"
#include "game/data/kinds/TextMessage.h"
#include "game/data/metagame/Containers.h"
#include "game/data/records/BonusRecords.h"
#include "game/data/records/SocialRecords.h"
#include "game/data/records/Tutorial.h"
#include "village/challenges/IChallengeSession.h"

ENUM(ExchangeResult, int32_t, Ok, NotEnoughResource, TooSmallAmount, CannotExchangeSameResources,
     NeedBothMaterialDescriptors, DuplicateSourceOrTarget, RateNotFound)

/// The village of one player from login to logout: everything that they have and can do outside of battles.
///
/// The client, the village host and the tests each derive a session class. Its constructor creates the controllers that
/// are specific to it. The derived class also sends the messages to the other side, since the operations of this class
/// send nothing. Main thread only.
class VillageSessionBase : public base::Object, public BX::Core::IGameSession, public IChallengeSession {
public:
    struct IncomingInvite {
        int32_t InviteAccountID = 0; ///< the invited player
        int32_t BattleGroupID = 0;
    };

    VillageSessionBase();
    ~VillageSessionBase() override;

    // ---- From login to logout, in this order

    virtual void Init() {}
    /// Loads the village from `desc`. If this fails, only DeInit may follow.
    void InitControllers(const VillageSessionDesc& desc);
    void InitCommunicationController(const VillageSessionDesc& desc);
    virtual void InitFriends(const VillageSessionDesc& desc);
    virtual void PostInitControllers();
    /// Called once a frame. Does nothing until the controllers are initialised.
    virtual void Tick();
    virtual void DeInit();
    bool IsControllersInited() const { return m_isControllersInited; }
    /// Stores everything that a later session needs to continue from here. Must be called before DeInit.
    virtual void Pack(VillageSessionDesc& desc) const;

    // ---- Controllers

    const base::Ref<::AdsController> AdsController;
    const base::Ref<::TutorialController> TutorialController;
    const base::Ref<::TaskController> TaskController;
    const base::Ref<VillageSessionModuleContainer> ModuleContainer;
    const base::Ref<::WeeklyModeController> WeeklyModeController;

    // Created by the constructor of the derived class.
    base::Ref<::VillageController> VillageController;
    base::Ref<::CommunicationController> CommunicationController;
    base::Ref<::RaidController> RaidController;
    base::Ref<::KnorrStoreControllerBase> KnorrStoreController;
    base::Ref<::SmileyControllerBase> SmileyController;
    base::Ref<::SeasonControllerBase> SeasonController;
    base::Ref<::InvitedSocialFriendsControllerBase> InvitedSocialFriendsController;
    base::Ref<::ChallengeController> ChallengeController;

    BattlePassControllerBase& BattlePassController() const;
    LeagueControllerBase& LeagueController() const;
    CardsControllerBase& CardsController() const;

    // ---- The player

    int32_t AccountID = 0;
    ZR_Core::AccountDesc AccountDesc;
    ZR_Core::PlayerDesc PlayerDesc;
    ZR_Core::GeneralSettings GeneralSettings;
    base::DateTime PrevLastLogin; ///< on the host, the latest login; on the client, the one before it
    BXDictionary<int32_t, BonusTransmitterDesc> ReceivedBonuses; ///< by ID
    /// Adds a reward to ReceivedBonuses. The player gets it after seeing it.
    void AddBonus(int32_t id, const ZR_Core::RewardDesc& reward, ReasonType reason, std::string comment = {});
    BXList<ZR::MetagameService::BattleResult> ReplayDescs; ///< newest first

    ActionNative<> EventNameChanged;
    ActionNative<> EventSocialNetworkConnected;
    ActionNative<int32_t> EventAdvertisementViewed; ///< the type of advert; types have no names yet

    const std::string& PlayerName() const { return PlayerDesc.Name; }
    void SetPlayerName(std::string name);
    std::string& Language() { return PlayerDesc.Language; }
    bool IsDeveloper() const { return PlayerDesc.IsDeveloper; }
    /// Depends on the VIP status.
    bool CanInfinitelyChangeTasks() const;

    /// Returns None if the name is allowed.
    virtual TextMessage ValidateChangeName(const std::string& name) const;
    /// The silver and battle points of battles whose results the player hasn't seen yet. On the client, they aren't
    /// part of the village yet.
    virtual int64_t UnseenBattleIncome() const { return 0; }
    /// True if the player hasn't claimed today's login reward yet.
    bool CanClaimDailyReward() const {
        return PlayerDesc.DailyRewardsDesc.DaysPassed != PlayerDesc.DailyRewardsDesc.RewardsTaken;
    }
    /// The current price of a new name: 0 if the player has a free change, or no name yet.
    int32_t RenameCost() const;
    bool CanPayForRename() const;
    /// Pays for the new name or uses up a free change, unless a card has paid.
    virtual void ChangeName(const std::string& name, ResourceType type, int32_t count, bool fromCard);
    virtual void AdvertisementViewed(int32_t type) { EventAdvertisementViewed.SafeInvoke(type); }
    void SocialNetworkConnected() { EventSocialNetworkConnected.SafeInvoke(); }
    /// Gives the player the bonus, but doesn't remove it from ReceivedBonuses. Returns false if the player can't have
    /// it.
    virtual bool AcceptBonus(int32_t bonusID);

    /// Whether the player can use the avatar. `url` is the address of a picture from a social network, or empty.
    static bool IsAvatarAllowed(AvatarType type, std::string_view url);

    // ---- Ignored players

    /// False for the player's own account, and for accounts that are already ignored.
    bool CanIgnore(int32_t accountID) const;
    bool IsBlackListFull() const;

    // ---- Heroes and items

    void AddCharacter(const CharacterInfoDesc& info, const Analytics::AddCharacterInfo& addInfo);
    void AddCharacterClient(const CharacterInfoDesc& info) { AddCharacter(info, {}); }
    virtual void RemoveCharacter(int32_t dbid);
    /// To and from the ship, by ID.
    virtual void MoveCharacters(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar);
    void ResetPreviousDiceValues(int32_t characterId);
    virtual void DestroyItem(int32_t dbid);
    virtual void DestroyGlyph(const VillageGlyph& glyph);

    /// True if the hero comes with the current battle pass season.
    bool IsCharacterEarlyAccess(CharacterType type) const;
    // True if the hero is switched off, or belongs to a later season.
    bool IsCharacterDisabled(CharacterType type) const;
    bool IsCharacterDisabled(CharacterViewType type) const;
    bool IsCharacterAllowedToBuy(PremiumCharacterType type) const;

    int32_t GetCraftingCurrency(CraftingCurrencyType type) const;
    /// Exchanges `amount` of one currency for the other, at the rate of the balance.
    ExchangeResult Exchange(int32_t amount, CraftingCurrencyType from, CraftingCurrencyType to);

    // ---- Operations of the controllers, for sessions that have to notify the other side

    /// Always saves the progress: `saveProgress` has no effect.
    virtual void FinishTutorialScreen(bool saveProgress);
    virtual void FinishTutorialScreenTrainingBattle(const TutorialBattleData& data);
    virtual void PlayTutorialPackage(int32_t packageID);
    virtual void TakeTaskReward(int32_t taskId);
    virtual void SetCurrentRaidProgress(int32_t raidBalanceID);
    virtual void UpdateVKInviteFriendsCount(base::DateTime updateTime, int32_t count);
    virtual void UpdateReplayRegionChatTimeout(base::DateTime updateTime);
    void ResetReplayRegionChatTimeout();
    virtual void SendPersonalOfferViewed(PersonalOfferType) {}
    virtual void OnShrineUpgradeFinished() {}
    /// Called when another player has come online, gone offline or started a battle.
    virtual void ChangeSpecificAccountSessionState(const ZR::MetagameService::SessionStateContainer&) {}

    // ---- Actions that battles, moderators and other services have sent

    /// Throws InvalidOperationException for an unknown type.
    virtual void ProcessAction(const VillageActionDesc& action);

    // ---- The battle group

    ZR_Core::BattleGroupDesc BattleGroup;
    BXList<int32_t> OutcomingActiveInvitesToBattle; ///< the accounts that the player has invited
    ActionNative<> EventBattleGroupStateUpdated;
    ActionNative<int32_t, int32_t> EventAllowOutcomingBattleGroupInvite; ///< an invitation was removed: account, group
    ActionNative<int32_t> EventChangedOutcomingInviteState;              ///< account
    ActionNative<const BattleGroupDesc&> EventChangeBattleGroupSettings;
    ActionNative<const BattleGroupDesc&> EventChangeAdminBattleGroup;
    ActionNative<const BattleGroupDesc&> EventChangeBattleGroupReadyState;
    ActionNative<const ZR::MetagameService::InviteInBattleGroupContainer&> EventInviteInBattleGroupContainerSent;

    virtual void SetBattleGroup(const BattleGroupDesc& desc);
    void ClearBattleGroup();
    void JoinBattleGroup(const ZR::MetagameService::BattleGroupPlayerDesc& player);
    virtual void LeaveBattleGroup(int32_t playerID);
    void UpdateAdminPlayer(int32_t adminPlayerID);
    bool IsPlayerInBattleGroup(int32_t accountID) const { return BattleGroup.Players.ContainsKey(accountID); }
    bool IsBattleGroupEmpty() const { return BattleGroup.Players.empty(); }
    void ReadyForBattleInBattleGroup(int32_t accountID, ZR::MetagameService::BattleGroupPlayerReadyState isReady);
    bool IsPlayerReadyForBattleInBattleGroup(int32_t accountID) const;
    virtual void SetBattleGroupReadyForBattle(ZR::MetagameService::BattleGroupReadyState state);
    void ChangeBattleGroupSettings(const BXList<ArenaType>& arenaTypes, ::BattleMode battleMode);

    void SetOutcomingBattleGroupInvites(BXList<int32_t> destPlayerIds);
    void AddOutcomingInviteToBattleGroup(int32_t destAccountID);
    bool HasOutcomingInviteToBattleGroup(int32_t destAccountID) const;
    void RemoveOutcomingInvite(int32_t destAccountID);
    void TryRemoveOutcomingInvite(int32_t destAccountID);
    /// Like CanInviteToBattleGroup, but ignores whether the player has already invited this account.
    bool CanInviteToBattleGroupPotentially(int32_t destAccountID) const;
    /// `inviteTime` is set to a time in the past: there is no waiting time.
    bool CanInviteToBattleGroup(int32_t destAccountID, base::DateTime& inviteTime) const;

    virtual void AddInviteInBattleGroup(int32_t initiatorAccountID, int32_t invitedAccountID, int32_t battleGroupID);
    void RemoveInviteInBattleGroup(int32_t initiatorAccountID, int32_t battleGroupID);
    bool IsHaveInviteInBattleGroup(int32_t initiatorAccountID, int32_t battleGroupID) const;

    // ---- Friends

    FriendsDesc Friends;
    InviteFriendDesc Invites;
    BXList<ZR::MetagameService::Clans::ClanInviteOfPlayerDto> ClanInvites;
    ActionNative<int32_t, const std::string&> EventFriendInviteAdded; ///< the sender's account and name
    ActionNative<int32_t> EventFriendInviteRemoved;

    void AddFriend(int32_t accountID);
    void RemoveFriend(int32_t accountID);
    bool HasFriend(int32_t friendID) const { return Friends.FriendIds.Contains(friendID); }
    void AddClanInviteToMe(const ZR::MetagameService::Clans::ClanInviteOfPlayerDto& clanInvite);
    void AddInviteFriendToMe(int32_t accountID, const std::string& initiatorName);
    void RemoveInviteFriendToMe(int32_t accountID);
    void AddInviteFriendFromMe(int32_t accountID);
    void RemoveInviteFriendFromMe(int32_t accountID);

    IChallengeSessionAdapter& ChallengeSessionAdapter() const override { return *m_challengeSessionAdapter; }

protected:
    /// Set by the constructor of the derived class.
    base::Ref<IChallengeSessionAdapter> m_challengeSessionAdapter;

    // One for each type of action.
    virtual void ProcessBattleEndAction(const VillageActionDesc& action, const VillageActionBattleEndData& data);
    virtual void ProcessBattleUsedAction(const VillageActionDesc& action, const VillageActionBattleUsedData& data);
    virtual void ProcessChallengeResultsAction(const VillageActionDesc&, const VillageActionChallengeResultsData&) {}
    virtual void ProcessBanChatAction(const VillageActionDesc&, const VillageActionBanChatData&) {}
    virtual void ProcessGetProfileAction(const VillageActionDesc&, const VillageActionGetProfileData&) {}
    virtual void ProcessKickAction(const VillageActionDesc&, const VillageActionKickData&) {}
    virtual void ProcessConfirmEmailAction(const VillageActionDesc& action, const VillageActionConfirmEmailData& data);
    virtual void ProcessBanLoginAction(const VillageActionDesc& action, const VillageActionBanLoginData& data);
    virtual void ProcessSetModeratorAction(const VillageActionDesc& action, const VillageActionSetModeratorData& data);
    virtual void ProcessSetNameAction(const VillageActionDesc& action, const VillageActionSetNameData& data);
    virtual void ProcessSetDeveloperAction(const VillageActionDesc& action, const VillageActionSetDeveloperData& data);
    virtual void ProcessSetBattleTournamentIDAction(const VillageActionDesc& action,
                                                    const VillageActionSetBattleTournamentIDData& data);
    virtual void ProcessSetChatColorAction(const VillageActionDesc& action, const VillageActionSetChatColorData& data);
    virtual void ProcessSendResourceAction(const VillageActionDesc& action, const VillageActionSendResourceData& data);
    void ProcessRenameCharacterAction(const VillageActionDesc& action, const VillageActionRenameCharacterData& data);

    /// Called once, in the first tick. Limits all dates to the maximum that their rules allow. Later dates were set
    /// while the clock was wrong, and the village would wait for them.
    virtual void ClampFutureDates(base::DateTime now);

private:
    bool m_isControllersInited = false;
    bool m_hasTicked = false;
    std::unique_ptr<VillageSessionDesc> m_unknownEntries; // the player's possessions that the balance currently lacks
    BXList<std::pair<int32_t, IncomingInvite>> m_incomingInvitesToBattle; // by the account of the sender
};
