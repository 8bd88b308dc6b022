#include "client/village/VillageCompleteProcessClient.h"

#include "app/profile/Profile.h"
#include "client/ITutorialFlow.h"
#include "client/connection/HostAnswers.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/MultiplayerHelper.h"
#include "client/village/ChallengeControllerClient.h"
#include "client/village/NewsModel.h"
#include "client/village/PlayersVillage.h"
#include "client/village/RateInfoControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/data/records/RewardContents.h"
#include "logging/AotLog.h"
#include "protocol/metagame/CharacterCommands.h"
#include "protocol/metagame/SocialHandlers.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/session/TutorialController.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

using namespace ZR_MultiplayerCore;
using enum CompleteProcessPopupType;
using Aldermoor::Logging::AotLog;
using Args = CompleteProcessArgs;
using ZR::MetagameService::RateInfo;
using ZR_Core::CharacterDesc;
using ZR_Core::EquipmentItemDesc;
using ZR_Core::Managers::BalanceManager;

// ---- The queue

/// All other types combine several events in one pop-up.
static constexpr CompleteProcessPopupType UnmergedTypes[] = {
    FriendInvite,
    BattleGroupInvite,
    TakenBattleRewards,
    FriendReadyToBattle,
    FriendNotReadyToBattle,
    ItemEquip,
    ChallengeClosedWithPlace,
    ChallengeClosedWithoutPlace,
    ChallengeAttemptChanged,
    ChallengeGuaranteePointsChanged,
    ChallengeRewardReceived,
    MaintenanceWarning,
    InviteToClan,
};

void VillageCompleteProcessClient::Register(const Popup& popup) {
    const bool isShownDuringTutorials = popup->Type == BattleGroupInvite; // the other player is waiting for an answer
    if (!IsNeedCreatePopup && !isShownDuringTutorials) return;
    if (!m_session || !m_session->IsControllersInited()) {
        m_pendingPopups.Add(popup);
        return;
    }
    if (!isShownDuringTutorials && CallIfRegistered(&ZR_Client::ITutorialFlow::IsPackagePlaying)) return;
    try {
        popup->CreateArgs(*m_session);
    } catch (const base::Exception&) {
        return AotLog::Error(std::current_exception(), "Failed to show the pop-up {Type}.", popup->Type);
    }
    if (std::ranges::find(UnmergedTypes, popup->Type) == std::end(UnmergedTypes)) Merge(*popup);
    if (popup->Type == FriendReadyToBattle || popup->Type == FriendNotReadyToBattle) ReplaceReadyState(popup);
    m_queue.Add(popup);
    OnlineVillage::NotifyScreens(EventContinueProcessRegistered, popup);
}
void VillageCompleteProcessClient::Deregister(const Popup& popup) {
    m_queue.Remove(popup);
    // If a battle begins before the player sees that a challenge has ended, the next login announces it.
    if (popup->Type == ChallengeClosedWithPlace || popup->Type == ChallengeClosedWithoutPlace)
        Profile::Instance().MiscSettings.ClosedChallenges.Add(*popup->ChallengeID);
    OnlineVillage::NotifyScreens(EventContinueProcessDeregistered, popup);
}

/// Merges the waiting pop-ups of the same type into this one, but not those about other challenges. Ratings are only
/// merged if they give the same reason; a newer one by the same player replaces the older one.
void VillageCompleteProcessClient::Merge(CompleteProcessArgs& popup) {
    const bool isRespect = popup.Type == PlayerRespectInc || popup.Type == PlayerRespectDec;
    const RateInfo rate = isRespect ? popup.Args[0].At<RateInfo>(0) : RateInfo();
    const auto isReplaced = [&](const MessageBoardArgs& args) {
        return isRespect && args.At<RateInfo>(0).SenderAccountID == rate.SenderAccountID;
    };
    for (const Popup& previous : BXList(m_queue)) {
        if (previous->Type != popup.Type || previous->ChallengeID != popup.ChallengeID) continue;
        if (isRespect && previous->Args[0].At<RateInfo>(0).Type != rate.Type) continue;
        for (const MessageBoardArgs& args : previous->Args)
            if (!isReplaced(args)) popup.Args.Add(args);
        Deregister(previous);
    }
}

static bool HasArgument(const VillageCompleteProcessClient::Popup& popup, int32_t value, int32_t argumentNumber) {
    const MessageBoardArgs& args = popup->Args[0];
    return static_cast<int32_t>(args.Count()) > argumentNumber && args.At<int32_t>(argumentNumber) == value;
}

/// Only the latest state of a friend counts.
void VillageCompleteProcessClient::ReplaceReadyState(const Popup& popup) {
    constexpr int32_t FriendArgument = 1;
    const auto opposite = popup->Type == FriendReadyToBattle ? FriendNotReadyToBattle : FriendReadyToBattle;
    for (const Popup& previous : BXList(m_queue))
        if (previous->Type == opposite &&
            HasArgument(previous, popup->Args[0].At<int32_t>(FriendArgument), FriendArgument))
            Deregister(previous);
    OnlineVillage::NotifyScreens(EventForceQuitPrevPopup, popup, FriendArgument);
}

void VillageCompleteProcessClient::RemoveMessageByValue(int32_t value, int32_t argumentNumber,
                                                        CompleteProcessPopupType type) {
    const Popup* found = m_queue.Find(
        [=](const Popup& popup) { return popup->Type == type && HasArgument(popup, value, argumentNumber); });
    if (found) Deregister(Popup(*found));
    OnlineVillage::NotifyScreens(EventForceQuitPopup, value, argumentNumber, type);
}

void VillageCompleteProcessClient::StartCompleteProcessCollection(const Callback& add, const Callback& remove) {
    EventContinueProcessRegistered += add;
    EventContinueProcessDeregistered += remove;
    for (const Popup& popup : BXList(m_queue)) add.SafeInvoke(popup);
}
void VillageCompleteProcessClient::StopCompleteProcessCollection(const Callback& add, const Callback& remove) {
    for (const Popup& popup : BXList(m_queue)) remove.SafeInvoke(popup);
    EventContinueProcessRegistered -= add;
    EventContinueProcessDeregistered -= remove;
}

// ---- From login to logout

void VillageCompleteProcessClient::Init(VillageSessionClient& session, VillageController& village) {
    m_session = &session;
    m_subscriptions.Add(session.EventControllersInited,
                        Method<&VillageCompleteProcessClient::OnControllersInited>(this));
    SubscribeToVillage(village);
    SubscribeToOtherPlayers();
    SubscribeToChallenges();
    SubscribeToServers();
}
void VillageCompleteProcessClient::DeInit() {
    m_subscriptions.Clear();
    m_session = nullptr;
    m_pendingPopups.Clear();
    m_heroesWithDice.Clear();
}

void VillageCompleteProcessClient::OnControllersInited() {
    m_subscriptions.Add(m_session->TaskController->EventTaskRewardTaken,
                        [this](Tasks::Task& task, const auto&) { ShowOpenedBuildings(task.ID()); });
    for (const Popup& popup : std::exchange(m_pendingPopups, {})) Register(popup);
    m_subscriptions.Add(m_session->TaskController->EventBattleSettled, [this](const auto&) { RemindOfDice(); });
    RemindOfDice();
    for (const auto& [id, challenge] : m_session->ChallengeController->Challenges())
        if (!Profile::Instance().MiscSettings.ClosedChallenges.Contains(id)) OnChallengeStatus(id, challenge.Status);
}

// ---- The village

void VillageCompleteProcessClient::SubscribeToVillage(VillageController& village) {
    auto& buildings = *village.VillageBuildingsController;
    m_subscriptions.Add(buildings.EventBuildingRegistered,
                        Method<&VillageCompleteProcessClient::OnBuildingRegistered>(this));
    for (const auto& [type, building] : buildings.Buildings()) OnBuildingRegistered(*building);
    m_subscriptions.Add(village.EventVIPPointsChanged,
                        [this](int32_t points) { Register(Args::VIPPointsAdded(points)); });
    m_subscriptions.Add(village.EventBlessingOfferReceived,
                        [this](int32_t hours) { Register(Args::BlessingStarted(hours)); });
    m_subscriptions.Add(village.InventoryEquip->EventItemEquipped,
                        Method<&VillageCompleteProcessClient::OnItemEquipped>(this));
    m_subscriptions.Add(CmdBuyCharacterAnswer::EventExecute, [this](const auto& answer) {
        Register(Args::CharacterBought(answer->CharacterInfo.Character));
    });
    m_subscriptions.Add(m_session->EventRemoveCharacter, [this, &village](int32_t id) {
        if (const auto* character = village.Arsenal().Characters().Find(id))
            Register(Args::CharacterRemove(**character));
    });
}

void VillageCompleteProcessClient::OnBuildingRegistered(VillageBuilding& building) {
    m_subscriptions.Add(building.EventUpgradeFinished, [this](VillageBuilding& upgraded, bool isUpgraded) {
        if (isUpgraded) Register(Args::BuildingUpgrade(upgraded));
    });
    if (auto* smithy = dynamic_cast<Smithy*>(&building))
        m_subscriptions.Add(smithy->EventItemCreated, [this](const auto& item) { Register(Args::ItemCreate(item)); });
}
/// Shows a pop-up for each building that the task opens. If the building's tutorial is already running, there is no
/// pop-up, because the tutorial leads the player there.
void VillageCompleteProcessClient::ShowOpenedBuildings(int32_t task) {
    const TutorialController& lessons = *m_session->TutorialController;
    for (const VillageBuildingType building : BalanceManager::Instance().VillageBuildingAccess.Keys()) {
        const auto lesson = BalanceManager::Instance().GetTutorialPackageForOpen(building);
        if (lesson && lesson->RequiredTask == task && lessons.HasTutorialPackage(lesson->ID) &&
            !lessons.IsTutorialFinished(lesson->ID, /*inProgress*/ true))
            Register(Args::BuildingOpened(building));
    }
}
/// Also called when the result of a battle arrives, which may have raised other heroes.
void VillageCompleteProcessClient::RemindOfDice() {
    if (!m_session || !IsNeedCreatePopup || CallIfRegistered(&ZR_Client::ITutorialFlow::IsPackagePlaying)) return;
    for (const auto& [id, character] : m_session->VillageController->Arsenal().Characters()) {
        if (character->CanIncreaseParamsCount < 1 || m_heroesWithDice.Contains(id)) continue;
        m_heroesWithDice.Add(id);
        Register(Args::CharacterLevelInc(*character));
    }
}

/// Shows the first glyph that the hero now wears twice. The hero's default equipment doesn't count.
void VillageCompleteProcessClient::OnItemEquipped(CharacterDesc& character, EquipmentItemDesc& item, bool) {
    const auto& inventory = *m_session->VillageController->InventoryEquip;
    const auto& equipment = inventory.GetCharacterEquipment(character.DBID);
    const auto& defaultEquipment = inventory.GetCharacterDefaultEquipment(character.DBID);
    for (const auto slot :
         {&ZR_Core::CharacterEquipmentDesc::RightWeaponID, &ZR_Core::CharacterEquipmentDesc::LeftWeaponID,
          &ZR_Core::CharacterEquipmentDesc::ChestID, &ZR_Core::CharacterEquipmentDesc::HelmetID}) {
        const int32_t id = equipment.*slot;
        const bool isInBothHands =
            slot == &ZR_Core::CharacterEquipmentDesc::LeftWeaponID && id == equipment.RightWeaponID;
        if (isInBothHands || id == defaultEquipment.*slot || id == item.DBID) continue;
        const auto glyph = inventory.EquipmentItems()[id]->FindOverlappingEffect(item);
        if (glyph != NoEffect) return Register(Args::ItemEquip(glyph));
    }
}

void VillageCompleteProcessClient::ShowBonusTaken(const ZR_Core::BonusTransmitterDesc& bonus) {
    using enum ReasonType;
    const auto* resources = dynamic_cast<const ZR_Core::ChangeResourceCountRewardDesc*>(bonus.BalanceDesc.Get());
    if (resources && (bonus.Reason == ArtifactRemoval || bonus.Reason == ArsenalSlotsRemoval ||
                      bonus.Reason == GreatHallUpgrade || bonus.Reason == GreatHallUpgradeAcceleration))
        Register(Args::BonusTaken(bonus.Reason, *resources));
}

// ---- Other players

void VillageCompleteProcessClient::SubscribeToOtherPlayers() {
    auto& rates = *m_session->RateInfoControllerClient;
    m_subscriptions.Add(rates.EventRateInfoRegistered, Method<&VillageCompleteProcessClient::OnRateRegistered>(this));
    for (const RateInfo& rate : rates.RateInfoList()) OnRateRegistered(rate);
    m_subscriptions.Add(CmdInviteToClan::EventExecute, [this](const auto& invite) {
        AotLog::Information("{Player} invites the player to the clan {Clan}.", invite->InviterAccountId,
                            invite->ClanId);
        Register(
            Args::InviteToClan(invite->ClanId, invite->ClanName, invite->InviterAccountId, invite->InviterPlayerName));
    });
    m_subscriptions.Add(CmdAddFriendSpecificAccount::EventExecute, [this](const auto& message) {
        Register(Args::FriendLocalCommandSend(message->FriendName, FriendAdded));
    });
    m_subscriptions.Add(m_session->EventFriendInviteAdded, [this](int32_t account, const std::string& name) {
        Register(Args::FriendInvite(account, name));
    });
    m_subscriptions.Add(m_session->EventFriendInviteRemoved,
                        [this](int32_t account) { RemoveMessageByValue(account, /*argumentNumber*/ 1, FriendInvite); });
    m_subscriptions.Add(m_session->EventInviteSended,
                        [this](int32_t, const std::string& name, CompleteProcessPopupType type) {
                            Register(Args::FriendLocalCommandSend(name, type));
                        });

    m_subscriptions.Add(m_session->EventInviteInBattleGroup,
                        [this](int32_t account, int32_t group, const std::string& name) {
                            Register(Args::BattleGroupInvite(account, group, name));
                        });
    m_subscriptions.Add(CmdRecallBattleGroupInvite::EventExecute, [this](const auto& recalled) {
        RemoveMessageByValue(recalled->InitiatorAccountId, /*argumentNumber*/ 1, BattleGroupInvite);
    });
    m_subscriptions.Add(CmdPlayerReadyForBattleInBattleGroupSpecificAccount::EventExecute,
                        Method<&VillageCompleteProcessClient::OnReadyForBattle>(this));
}

void VillageCompleteProcessClient::OnRateRegistered(const RateInfo& rate) {
    using enum ZR_Core::RateAccountType;
    if (LikeStrongPlayer <= rate.Type && rate.Type <= Like) Register(Args::PlayerRespect(rate, /*isLike*/ true));
    if (DislikeWeakBattle <= rate.Type && rate.Type <= DislikeWithoutExplanation)
        Register(Args::PlayerRespect(rate, /*isLike*/ false));
}

void VillageCompleteProcessClient::ShowMissedClanInvites() {
    for (const auto& invite : m_session->ClanInvites)
        if (invite.Timestamp > m_session->PrevLastLogin)
            Register(Args::InviteToClan(invite.Clan.Id, invite.Clan.Name, invite.InviterId, invite.InviterName));
}

void VillageCompleteProcessClient::OnReadyForBattle(
    const base::Ref<CmdReadyForBattleInBattleGroupSpecificAccountDesc>& message) {
    using enum ZR::MetagameService::BattleGroupPlayerReadyState;
    const bool isLocalPlayer = message->AccountID == Profile::Instance().AuthenticationSettings.PlayerID;
    const bool isBot = ZR_Core::IsBotAccount(message->AccountID); // bots are always ready
    if (!m_session->VillageController->IsInBattleGroup() || isLocalPlayer || isBot || message->IsReady == StartBattle)
        return;
    const bool isReady = message->IsReady == Ready;
    // When a member stops being ready, there is only a pop-up if the whole group was ready.
    if (isReady || m_session->BattleGroup.ReadyForBattle)
        Register(Args::FriendReadyToBattle(message->AccountID, message->PlayerName, isReady));
}

// ---- Challenges

void VillageCompleteProcessClient::SubscribeToChallenges() {
    using ZR::MetagameService::AccountIDAndName;
    auto& challenges = PlayerChallenges();
    m_subscriptions.Add(challenges.EventChallengeAttemptChanged,
                        [this](int32_t id, int32_t result) { Register(Args::ChallengeAttemptChanged(id, result)); });
    m_subscriptions.Add(challenges.EventChallengeGuaranteePointsChanged, [this](int32_t id, int32_t points) {
        Register(Args::ChallengeGuaranteePointsChanged(id, points));
    });
    m_subscriptions.Add(
        challenges.EventChallengeStatusChanged,
        [this](int32_t id, int32_t, bool, ZR_Core::ChallengeStatus status) { OnChallengeStatus(id, status); });
    m_subscriptions.Add(challenges.EventsRewardTakenForRemovedChallenges, [this](const auto& removed) {
        for (const auto& challenge : removed)
            if (!challenge.Result.GetReward().empty())
                Register(Args::ChallengeRewardReceived(challenge.ChallengeID, challenge.Result));
    });
    const auto makeHandler = [this](CompleteProcessPopupType type) {
        return [this, type](int32_t id, const AccountIDAndName& player) {
            if (m_session->ChallengeController->IsJoined(id))
                Register(Args::ChallengeNotification(type, id, player.Name));
        };
    };
    m_subscriptions.Add(challenges.EventFriendLead, makeHandler(ChallengeFriendLead));
    m_subscriptions.Add(challenges.EventLeadershipLoss, makeHandler(ChallengeLeadershipLoss));
}

void VillageCompleteProcessClient::OnChallengeStatus(int32_t challengeID, ZR_Core::ChallengeStatus status) {
    if (status == ZR_Core::ChallengeStatus::Closed && m_session->ChallengeController->IsJoined(challengeID))
        Register(Args::ChallengeClosed(challengeID));
}

// ---- The servers

void VillageCompleteProcessClient::SubscribeToServers() {
    const auto notify = [this](CompleteProcessPopupType type) { Register(Args::Notification(type)); };
    m_subscriptions.Add(CmdCommunicationServerAvailable::EventExecute, [=](const auto& server) {
        if (!server->CommunicationServerAvailable &&
            CallIfRegistered(&IMainManager::CurrentGameState) <= GameState::Village)
            notify(DisconnectedFromCommunicationServer);
    });
    if (!MultiPlayerManager::Inited()) return;
    auto& servers = MultiPlayerManager::Instance();
    m_subscriptions.Add(servers.EventVillageReceived, [this](const auto&) { TryShowEmailLinkPopup(); });
    m_subscriptions.Add(servers.EventNoAvailableClustersInRegion, [=] { notify(NoClustersInRegion); });
    m_subscriptions.Add(servers.EventStartedFindBattleWithWorstPing, [=] { notify(StartedWithWorstPing); });
    m_subscriptions.Add(servers.EventFindBattleHost, [this](const auto&) { OnBattleFound(); });
}

/// Removes what the player hasn't seen yet. Only invitations to a battle group remain, because the other players are
/// waiting for an answer.
void VillageCompleteProcessClient::OnBattleFound() {
    m_queue.RemoveAll([](const Popup& popup) { return popup->Type != BattleGroupInvite; });
    ForceQuitPopups();
}

void VillageCompleteProcessClient::ShowLobbyServerBecameAvailable() {
    Register(Args::Notification(LobbyServerBecameAvailable));
}
void VillageCompleteProcessClient::FailedConnectToLobbyServer(std::optional<int64_t> statusCode) {
    Register(Args::Notification(MultiplayerHelper::GetLobbyCompleteProcessPopupType(statusCode)));
}

void VillageCompleteProcessClient::HandleCommunicationsPanelHide() {
    base::DateTime& announcedStart = Profile::Instance().MiscSettings.LastMaintenancePopupTime;
    for (const auto& news : m_session->NewsModel->News()) {
        // The news item ends when the maintenance starts. If the maintenance is postponed by up to an hour, there is
        // no second warning.
        if (news.NewsType() != ZR_Core::NewsType::Maintenance || news.EndTime <= announcedStart.AddHours(1)) continue;
        announcedStart = news.EndTime;
        Profile::Instance().SaveMiscSettings();
        return Register(Args::MaintenanceWarning(announcedStart));
    }
}

void VillageCompleteProcessClient::TryShowEmailLinkPopup() {
    const ZR_Core::AccountDesc& account = m_session->AccountDesc;
    if (m_session->VillageController->IsEmailConfirmed() || !account.FacebookID.empty() || !account.VKID.empty() ||
        !account.GameCenterID.empty())
        return;
    const bool hasEmailTask = std::ranges::any_of(m_session->TaskController->GeneralTasks(), [](const auto& task) {
        return task.Value->TaskType() == ZR_Core::TaskType::GeneralTaskTiedMail;
    });
    if (hasEmailTask && BX::Core::RandomUtils::GetRandomNumber(0, 2) == 1) Register(Args::EmailLink());
}
