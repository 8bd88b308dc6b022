#include "servers/village/Realm.h"

#include "base/Clock.h"
#include "game/balance/BalanceManager.h"
#include "logging/AotLog.h"
#include "protocol/metagame/FriendCommands.h"
#include "village/buildings/VillageController.h"
#include "village/session/GameTime.h"

namespace GameServers {

using namespace ZR_MultiplayerCore;
using base::Ref;

/// The date on which this machine's uptime began. It changes only if the clock jumps.
static base::DateTime UptimeStart() { return base::Clock::Device().UtcNow() - base::Clock::Device().Elapsed(); }

Realm::Realm(Ref<GameServers::Accounts> accounts, Ref<GameServers::Friends> friends, Ref<GameServers::Clans> clans,
             Ref<GameServers::Players> players, const Ref<GameServers::StoredVillages>& villages)
    : Accounts(std::move(accounts)), Friends(std::move(friends)), Clans(std::move(clans)), Players(std::move(players)),
      Villages(base::Make<LoadedVillages>(Accounts, villages, Challenges, Rankings, OnlinePlayers)),
      m_uptimeStart(UptimeStart()), m_timer(RunOnThread(Accounts->Store->Thread, this, [](Realm& realm) {
          if (realm.HasClockJumped()) return void(realm.m_timer.Start(std::chrono::seconds(3)));
          realm.m_timer.Start(std::chrono::seconds(1)); // first, so that it runs again even if Tick fails
          Store::StoreTransaction transaction(*realm.Accounts->Store);
          realm.Tick();
          transaction.Commit();
          if (!realm.m_pendingPlayers.empty()) realm.m_timer.Start(std::chrono::milliseconds(1));
      })) {
    Clans->ChangeResource = [villages = base::Weak(Villages.Get())](int32_t account, ResourceType type, int32_t count) {
        const auto loadedVillages = villages.Lock();
        // Without rules, villages are read-only: payments to and from clans succeed without changing a village.
        return !loadedVillages || !LoadedVillages::HasRules() || loadedVillages->ChangeResource(account, type, count);
    };
}
Realm::~Realm() = default;

/// Returns whether the machine was asleep or its clock was set. Clients then ask for the time, and can't handle the
/// changes of another day until they know it.
bool Realm::HasClockJumped() {
    const base::DateTime start = UptimeStart();
    return std::abs((start - std::exchange(m_uptimeStart, start)).TotalSeconds()) > 1;
}

/// Makes the next daily reward available on the player's first visit of a day, if the last one was claimed.
static void UnlockDailyReward(DailyRewardsDesc& daily, base::DateTime now) {
    if (daily.LastDate.Date() == now.Date()) return;
    daily.LastDate = now;
    if (daily.DaysPassed != daily.RewardsTaken) return;
    const int32_t days = ZR_Core::Managers::BalanceManager::Instance().DailyRewards->Rewards.Count();
    if (daily.RewardsTaken >= days) daily.RewardsTaken = 0;
    daily.DaysPassed = daily.RewardsTaken + 1;
}

/// Returns whether the player was away for long enough to get a free blessing.
static bool IsBlessingDue(const HostVillage& village) {
    const int32_t days = Rules().FreeBlessingStartDay;
    return (GameTime() - village.PrevLastLogin).Days() >= days;
}

/// Replaces the results of running challenges with those that the player last saw. StartNotifying later sends the
/// current ones, so that the client can show what has changed. For a challenge that is over, the client immediately
/// shows whether the player has won.
static void RestoreSeenResults(const HostVillage& village, ZR_Core::ChallengesInitDesc& challenges) {
    for (auto& [challenge, result] : challenges.Challenges) {
        const auto* const seen = village.ServerData.SeenResults.Find(
            [&](const auto& seenResult) { return seenResult.ChallengeID == challenge.ID; });
        if (seen && challenge.Status == ZR_Core::ChallengeStatus::Active) result = *seen;
    }
}

void Realm::Enter(int32_t account, CmdGetVillageAnswerDesc& answer) {
    OnlinePlayers->Remove(account); // no notifications until the client has received the village
    Villages->Close(account);
    Challenges->Tick();                             // some may have ended while no player was online
    Villages->Modify(account, [](HostVillage&) {}); // saves the village of a new player, who has no rank before that
    Villages->Modify(account, [&](HostVillage& village) {
        RenewAdverts(village);
        for (const auto& reward : std::exchange(village.ServerData.LeagueRewards, {})) // not claimed before leaving
            village.VillageController->ApplyLeagueReward(reward, {});
        UnlockDailyReward(village.PlayerDesc.DailyRewardsDesc, GameTime());
        village.ServerData.ContestSeason = village.CurrentChallengeSeason.SeasonType;
        village.ServerData.ContestYear = village.CurrentChallengeSeason.SeasonYear();
        village.VillageController->PlayerVillageStatisticDesc.TotalBestGeneralRank = Rankings->RankOf(account);
        static_cast<VillageSessionDesc&>(answer) = village.Packed();
        RestoreSeenResults(village, answer.ChallengesInitDesc);
        if (IsBlessingDue(village)) answer.VillageDesc.FreeBlessingStarted = false; // the client starts it itself
        answer.InvitedSocialFriendsCount = village.ServerData.InvitedOutside.Count();
        answer.LobbyPunishmentTime = village.ServerData.PunishedUntil;
        village.PrevLastLogin = GameTime();
        village.PopNewBonuses(); // the answer already contains them
    });
    const Friendships friendships = Friends->GetFriendships(account); // StartNotifying sends the unannounced ones
    for (const int32_t inviter : friendships.Unannounced) answer.Invites.Invites.Remove(inviter);
    for (const int32_t newFriend : friendships.UnannouncedFriends) answer.Friends.FriendIds.Remove(newFriend);
    GroupActions->HandleArrival(account);
    const auto group = Groups->FindByMember(account);
    answer.BattleGroup = group ? group->Desc : BattleGroupDesc();
    answer.OutcomingBattleGroupInvites = group ? group->InvitedBy(account) : BXList<int32_t>();
    answer.VillageDesc.BattleGroupID = answer.BattleGroup.BattleGroupID;
    answer.ChallengesInitDesc.ChallengesToTakeReward = Challenges->GetPlayerChallenges(account).ChallengesToTakeReward;
    answer.Channels = Channels->GetPlayerChannels(account);
    answer.RegionChannel = GameServers::Chats::Channel(GameServers::Chats::Region);
}

void Realm::StartNotifying(int32_t account) {
    OnlinePlayers->Add(account); // first, since notifications follow when the village is updated
    Villages->Modify(account, [&](HostVillage& village) {
        m_challengeNotifier->GiveMissedRewards(village);
        Villages->ApplyPendingActions(village);
    });
    // Only now can a new day replace the tasks for which the last battles count.
    Villages->Modify(account, [&](HostVillage& village) {
        m_challengeNotifier->NotifyLeaderChanges(village);
        Mails->SendWaiting(village);
    });
    AnnounceFriends(account);
    GroupActions->NotifyArrival(account);
    OnlinePlayers->NotifyPlayersCount(CmdPlayersCountChangedDesc::ChangeType::Host,
                                      OnlinePlayers->GetAccounts().size());
    m_timer.Start(std::chrono::seconds(1)); // the first arrival starts the regular calls of Tick
}

void Realm::AnnounceFriends(int32_t account) {
    if (!OnlinePlayers->IsInVillage(account)) return;
    for (const int32_t id : Friends->TakeUnannounced(account, &Friendships::UnannouncedFriends))
        OnlinePlayers->Notify<CmdAddFriendSpecificAccountDesc>(account, [&](auto& message) {
            message.FriendshipIniciatorAccountID = account;
            message.FriendAccountID = id;
            message.FriendName = Players->Find(id).value_or(PlayerCard()).Name;
        });
    for (const int32_t id : Friends->TakeUnannounced(account, &Friendships::Unannounced))
        if (const auto inviter = Players->Find(id))
            OnlinePlayers->Notify<CmdInviteFriendSpecificAccountDesc>(account, [&](auto& message) {
                message.FriendshipInitiatorAccountID = id;
                message.FriendAccountID = account;
                message.FriendshipInitiatorName = inviter->Name;
            });
}

void Realm::Leave(int32_t account) {
    OnlinePlayers->Remove(account); // has no effect if the player leaves before receiving the village
    Villages->Close(account);
    Accounts->RecordLogout(account);
    GroupActions->HandleDeparture(account);
    OnlinePlayers->NotifyPlayersCount(CmdPlayersCountChangedDesc::ChangeType::Host,
                                      OnlinePlayers->GetAccounts().size());
}

/// Doesn't update all villages at once, since they have much to do at midnight and clients would have to wait.
void Realm::Tick() {
    const bool hasTimeGoneBack = Accounts->Time->Update(!OnlinePlayers->GetAccounts().empty());
    if (hasTimeGoneBack) Villages->CloseAll(); // they are adjusted when they are loaded again
    if (!LoadedVillages::HasRules()) return;
    const base::TimeSpan start = base::Clock::Device().Elapsed();
    if (m_pendingPlayers.empty()) {
        Accounts->Season = HostSeason::CurrentNumber();
        Challenges->Tick();
        Clans->BeginSeason(HostSeason::CurrentNumber());
        m_pendingPlayers = OnlinePlayers->GetAccounts();
    }
    while (!m_pendingPlayers.empty() && base::Clock::Device().Elapsed() - start < std::chrono::milliseconds(5)) {
        const int32_t account = m_pendingPlayers.extract(m_pendingPlayers.begin()).value();
        if (OnlinePlayers->IsInVillage(account)) PassTime(account);
    }
    if (m_pendingPlayers.empty()) EventTicked.SafeInvoke();
}

void Realm::PassTime(int32_t account) {
    try {
        Villages->PassTime(account, [&](HostVillage& village) {
            m_challengeNotifier->UpdateSeason(village);
            m_challengeNotifier->NotifyLeaderChanges(village);
        });
    } catch (const std::exception&) {
        Aldermoor::Logging::AotLog::Error(std::current_exception(), "Failed to update the village of {Account}.",
                                          account);
        Villages->Discard(account);
    }
}

bool Realm::DeleteAccount(int32_t account) {
    if (const auto clan = Clans->FindByMember(account)) {
        if (!Clans->CanLeave(*clan, account)) return false;
        Clans->Leave(account);
    }
    Clans->RemoveApplications(account);
    GroupActions->Leave(account);
    for (const int32_t id : BXList(Friends->GetFriendships(account).Friends.FriendIds)) {
        Friends->Remove(account, id);
        OnlinePlayers->Notify<CmdRemoveFriendSpecificAccountDesc>(id, [&](auto& message) {
            message.FriendshipRemoveIniciatorAccountID = account;
            message.FriendAccountID = id;
        });
    }
    const Friendships friendships = Friends->GetFriendships(account);
    for (const auto* invitations : {&friendships.Invites.Invites, &friendships.Invites.InvitesFromMe})
        for (const int32_t id : invitations->Keys()) {
            Friends->Reject(account, id);
            OnlinePlayers->Notify<CmdRejectFriendSpecificAccountDesc>(
                id, [&](auto& message) { message.FriendAccountID = account; });
        }
    Accounts->Delete(account);
    Leave(account);
    Villages->DeleteVillage(account);
    Chats->DeletePlayerMessages(account);
    return true;
}

}
