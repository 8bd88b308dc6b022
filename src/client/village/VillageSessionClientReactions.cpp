#include "app/profile/Profile.h"
#include "app/web/RequestFailure.h"
#include "async/TaskFunctions.h"
#include "client/village/ControllerTasks.h"
#include "client/village/PlayersVillage.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/AdvertCommands.h"
#include "services/adverts/IAdverts.h"
#include "services/social/ISocialNetworks.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIServices.h"
#include "village/session/GameTime.h"
#include "village/session/TutorialController.h"
#include "village/trade/AdsController.h"

using Duskel::Async::FireAndForget;
using ZR_Core::Managers::BalanceManager;

// ---- Decisions of others

/// Also called when the player dismisses a hero.
void VillageSessionClient::RemoveCharacterFromClient(int32_t dbid) {
    EventRemoveCharacter.SafeInvoke(dbid);
    RemoveCharacter(dbid);
}

void VillageSessionClient::AddFriendFromServer(int32_t accountID) {
    RemoveInviteFriendFromMe(accountID);
    RemoveInviteFriendToMe(accountID); // in case both have sent an invitation
    AddFriend(accountID);
    NotifyScreens(EventAddFriend, accountID);
}
void VillageSessionClient::RemoveFriendFromServer(int32_t accountID) {
    RemoveFriend(accountID);
    NotifyScreens(EventRemoveFriend, accountID);
}

void VillageSessionClient::LeaveBattleGroup(int32_t playerID) {
    const int32_t groupID = BattleGroup.BattleGroupID;
    VillageSessionBase::LeaveBattleGroup(playerID);
    OfflineGroupMembers.Remove(playerID);
    if (playerID != VillageController->AccountID) return;
    OfflineGroupMembers.Clear();
    ClearBattleGroup();
    NotifyScreens(EventLeaveBattleGroup, groupID);
}
/// Players who are only invited don't count.
void VillageSessionClient::UpdateGroupMember(int32_t accountID, bool isOnline) {
    OfflineGroupMembers.Remove(accountID);
    if (!isOnline && IsPlayerInBattleGroup(accountID)) OfflineGroupMembers.Add(accountID);
}
void VillageSessionClient::ChangeSpecificAccountSessionState(const ZR::MetagameService::SessionStateContainer& state) {
    using namespace ZR::MetagameService;
    const bool isOnline = state.State == SessionState::Online;
    UpdateGroupMember(state.AccountId, isOnline);
    if (isOnline) ReadyForBattleInBattleGroup(state.AccountId, BattleGroupPlayerReadyState::Leave); // not ready yet
    NotifyScreens(EventChangedBattleGroupMemberState, state.AccountId, isOnline);
}
void VillageSessionClient::AddInviteInBattleGroup(int32_t initiatorAccountID, int32_t invitedAccountID,
                                                  int32_t battleGroupID, const std::string& initiatorName) {
    VillageSessionBase::AddInviteInBattleGroup(initiatorAccountID, invitedAccountID, battleGroupID);
    NotifyScreens(EventInviteInBattleGroup, initiatorAccountID, battleGroupID, initiatorName);
}
/// The host has admitted the player.
void VillageSessionClient::AcceptInviteInBattleGroup(const BattleGroupDesc& group) {
    if (VillageController->IsInBattleGroup()) LeaveBattleGroup(VillageController->AccountID);
    SetBattleGroup(group);
}

/// Called whenever the player tries to write in a chat while they are banned.
void VillageSessionClient::ProcessBanChatAction(const VillageActionDesc&, const VillageActionBanChatData&) {
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ChatBanned);
}

// ---- Battles

void VillageSessionClient::ProcessActions(const BXList<VillageActionDesc>& actions) {
    for (const VillageActionDesc& action : actions) ProcessAction(action);
}

void VillageSessionClient::ProcessBattleEndAction(const VillageActionDesc& action,
                                                  const VillageActionBattleEndData& data) {
    VillageSessionBase::ProcessBattleEndAction(action, data);
    const PlayerBattleRewardDesc& reward = data.BattleRewardDesc;
    auto& settings = Profile::Instance().MiscSettings;
    while (settings.LastUtcBattleTimes.Count() >= 2) settings.LastUtcBattleTimes.RemoveAt(0);
    settings.LastUtcBattleTimes.Add(reward.When);
    settings.WinsInRowCount = reward.IsWon ? settings.WinsInRowCount + 1 : 0;
    // Resets the speed-ups now, as the host does: the player may use some before they see the results.
    AdsDesc& ads = PlayerDesc.AdsDesc;
    const int32_t previousCount = ads.InterBattleSpeedUsCount;
    ads.RestoreInterBattleSpeedUps(*BalanceManager::Instance().Ads);
    if (previousCount != ads.InterBattleSpeedUsCount) TrySyncAdverts(CancellationTokenSource.Token());
    SendAccountRates();
    // The host has just added the trophies. The league shows them when the player sees the results.
    int32_t& trophies = PlayerDesc.LeagueDesc.Trophies;
    trophies = std::max(0, trophies + reward.TotalTrophies());
    NotifyScreens(LeagueController().EventTrophiesChanged);
    ShowBattleResult(reward, CancellationTokenSource.Token());
}

/// The battle has changed the trophies and medals, and thus the rewards that can be claimed. So the season is updated
/// first. If that fails, the results are shown anyway.
FireAndForget VillageSessionClient::ShowBattleResult(PlayerBattleRewardDesc result, Token token) {
    try {
        co_await PlayerSeason().Get(token);
    } catch (...) {
        if (!ZR_Client::IsRequestFailure(std::current_exception())) throw;
    }
    if (token.IsCancellationRequested()) co_return;
    BattleResults.push_back(std::move(result));
    NotifyScreens(EventProcessedBattleEndAction);
}

int64_t VillageSessionClient::UnseenBattleIncome() const {
    int64_t income = 0;
    for (const PlayerBattleRewardDesc& result : BattleResults)
        for (const auto* reward : {&result.BattleReward, &result.RaidReward.BattleReward})
            income += int64_t{reward->Silver} + reward->PremiumBonusSilver + reward->BattlePoints;
    return income;
}

// ---- The player's language, gold, level, tutorial and statistics

void VillageSessionClient::OnLanguageChange(const std::string& language) {
    auto message = CmdDesc::Get<ZR_MultiplayerCore::CmdChangeLanguageDesc>();
    message->Language = language;
    SendToHost(std::move(message)); // not with SendAction, whose messages the tutorial may receive instead of the host
    PlayerDesc.Language = language;
}

void VillageSessionClient::OnGoldChanged(int32_t, int32_t delta, const ResourceChangedDetailedInfo&) {
    auto& isGoldSpent = Profile::Instance().MiscSettings.IsGoldSpent;
    if (delta >= 0 || !IsControllersInited() || std::exchange(isGoldSpent, true)) return;
    Profile::Instance().SaveMiscSettings();
}

void VillageSessionClient::OnLevelChanged(int32_t level) {
    if (!IsControllersInited()) return; // the village is loading, so this isn't a level-up
    CallIfRegistered(&IFacebook::LogEvent, FacebookEvents::LevelAchieved, EventParams{{"fb_level", level}});
    CallIfRegistered(&IAttribution::TrackLevelUp, level);
    LogEvent(ZRFirebaseEvents::LevelUp, {{"level", level}});
}

void VillageSessionClient::OnTutorialScreenFinished(int32_t packageID, int32_t screenID) {
    using Tutorial = ::TutorialController;
    if (packageID != Tutorial::FirstTutorialPackageID || screenID != Tutorial::FirstTutorialAfterBattleScreenID) return;
    CallIfRegistered(&IFacebook::LogEvent, FacebookEvents::TutorialCompletion,
                     EventParams{{"fb_content_id", 2}, {"fb_success", 1}});
    TrackEvent(ZRAppsFlyerEvents::TutorialFullCompletion);
    LogEvent(ZRFirebaseEvents::TutorialCompleted);
}

void VillageSessionClient::OnVillageStatisticChanged(VillageStatisticsActionType type, int64_t value) {
    VillageController->PlayerVillageStatisticDesc.SetStatisticValue(type, value);
}

// ---- Adverts

/// Actions that the player takes while the host is answering aren't included in the answer. In that case, the request
/// is repeated.
Duskel::Async::Task<> VillageSessionClient::SyncAdvertsAsync(Token token) {
    const struct SyncScope {
        explicit SyncScope(int32_t& count) : Count(count) { ++Count; }
        SyncScope(const SyncScope&) = delete;
        ~SyncScope() { --Count; }
        int32_t& Count;
    } scope(m_advertSyncs);
    for (;;) {
        const std::string previousAds = base::RecordText(PlayerDesc.AdsDesc);
        const auto answer = co_await RequestAsync(CmdDesc::Get<ZR_MultiplayerCore::CmdRefreshAdsDesc>(), token);
        token.ThrowIfCancellationRequested();
        if (base::RecordText(PlayerDesc.AdsDesc) != previousAds) continue;
        AdsController->SetDesc(answer->Ads);
        co_return;
    }
}

/// Called after the number of speed-ups was reset. The host may have a different number, because a speed-up can be on
/// its way at the moment of the host's reset.
FireAndForget VillageSessionClient::TrySyncAdverts(Token token) {
    try {
        co_await SyncAdvertsAsync(token);
    } catch (...) {
        if (!ZR_Client::IsRequestFailure(std::current_exception())) throw;
    }
}

/// Requests new adverts from the host whenever some are due. Stops when a request fails.
FireAndForget VillageSessionClient::RefreshAdverts(Token token) {
    constexpr base::TimeSpan MinPause = std::chrono::seconds(10); // the host's clock may be behind
    for (bool isFirst = true;; isFirst = false) {
        const AdsDesc& ads = PlayerDesc.AdsDesc;
        const auto& balance = *BalanceManager::Instance().Ads;
        const base::DateTime now = GameTime();
        const base::TimeSpan wait =
            std::min({ads.TimeToRestoreDaily(now), ads.TimeToRestoreIaps(now), ads.TimeToRestoreStreak(balance, now),
                      ads.LastOfferAdRewardUpdate.AddHours(balance.OfferAdUpdateTime) - now});
        try {
            co_await WaiterBehaviour::WaitUntil(now + (isFirst ? wait : std::max(wait, MinPause)), token);
            while (IAdverts::IsPlaying) co_await WaiterBehaviour::WaitUntil(GameTime().AddSeconds(1), token);
            co_await SyncAdvertsAsync(token);
        } catch (...) {
            if (!ZR_Client::IsRequestFailure(std::current_exception())) throw;
            co_return;
        }
    }
}
