#include "standin/village/Realm.h"

#include "base/Clock.h"
#include "game/balance/BalanceManager.h"
#include "logging/AotLog.h"
#include "protocol/metagame/FriendCommands.h"
#include "village/buildings/VillageController.h"
#include "village/session/GameTime.h"

namespace StandIn {

using namespace ZR_MultiplayerCore;
using base::Ref;

/// The date on which this machine's uptime began. It changes only if the clock jumps.
static base::DateTime StartOfCalendar() { return base::Clock::Device().UtcNow() - base::Clock::Device().Elapsed(); }

Realm::Realm(Ref<StandIn::Accounts> accounts, Ref<StandIn::Friends> friends, Ref<StandIn::Clans> clans,
             Ref<StandIn::Players> players, const Ref<StandIn::StoredVillages>& villages)
    : Accounts(std::move(accounts)), Friends(std::move(friends)), Clans(std::move(clans)), Players(std::move(players)),
      Villages(base::Make<OpenVillages>(Accounts, villages, Contests, Ratings, Clients)),
      m_startOfCalendar(StartOfCalendar()), m_clock(OnThread(Accounts->Store->Thread, this, [](Realm& realm) {
          if (realm.HasCalendarJumped()) return void(realm.m_clock.Start(std::chrono::seconds(3)));
          realm.m_clock.Start(std::chrono::seconds(1)); // even if the transaction is rolled back
          Store::Turn turn(*realm.Accounts->Store);
          realm.Tick();
          turn.Keep();
          if (!realm.m_waiting.empty()) realm.m_clock.Start(std::chrono::milliseconds(1));
      })) {
    Clans->ChangeResource = [villages = base::Weak(Villages.Get())](int32_t account, ResourceType type, int32_t count) {
        const auto open = villages.Lock();
        return !open || !OpenVillages::HaveRules() || open->ChangeResource(account, type, count);
    };
}
Realm::~Realm() = default;

/// Returns whether the machine was asleep or its clock was set. Clients then ask for the time, and can't handle the
/// changes of another day until they know it.
bool Realm::HasCalendarJumped() {
    const base::DateTime start = StartOfCalendar();
    return std::abs((start - std::exchange(m_startOfCalendar, start)).TotalSeconds()) > 1;
}

/// Players get another reward when they come on another day.
static void CountDay(DailyRewardsDesc& daily, base::DateTime now) {
    if (daily.LastDate.Date() == now.Date()) return;
    daily.LastDate = now;
    if (daily.DaysPassed != daily.RewardsTaken) return;
    const int32_t days = ZR_Core::Managers::BalanceManager::Instance().DailyRewards->Rewards.Count();
    if (daily.RewardsTaken >= days) daily.RewardsTaken = 0;
    daily.DaysPassed = daily.RewardsTaken + 1;
}

/// Returns whether the player was away for long.
static bool IsBlessingDue(const HostVillage& village) {
    const int32_t days = Rules().FreeBlessingStartDay;
    return (GameTime() - village.PrevLastLogin).Days() >= days;
}

/// Shows the results from before the absence. The client is notified of the new ones later, as after a normal battle.
static void ShowSeenResults(const HostVillage& village, ZR_Core::ChallengesInitDesc& challenges) {
    for (auto& known : challenges.Challenges)
        if (const auto* seen = village.Notes.SeenResults.Find(
                [&](const auto& result) { return result.ChallengeID == known.ChallengeDesc.ID; }))
            known.Result = *seen;
}

void Realm::Enter(int32_t account, CmdGetVillageAnswerDesc& answer) {
    Clients->Remove(account); // no notifications until the client has received the village
    Villages->Close(account);
    Contests->Tick(); // some may have ended while nobody was online
    Villages->In(account, [&](HostVillage& village) {
        RenewAdverts(village);
        for (const auto& reward : std::exchange(village.Notes.LeagueRewards, {})) // not claimed before leaving
            village.VillageController->ApplyLeagueReward(reward, {});
        CountDay(village.PlayerDesc.DailyRewardsDesc, GameTime());
        village.Notes.ContestSeason = village.ContestSeason.SeasonType;
        village.Notes.ContestYear = village.ContestSeason.SeasonYear();
        village.VillageController->PlayerVillageStatisticDesc.TotalBestGeneralRank = Ratings->RankOf(account);
        static_cast<VillageSessionDesc&>(answer) = village.Packed();
        ShowSeenResults(village, answer.ChallengesInitDesc);
        if (IsBlessingDue(village)) answer.VillageDesc.FreeBlessingStarted = false; // the client starts it itself
        answer.InvitedSocialFriendsCount = village.Notes.InvitedOutside.Count();
        answer.LobbyPunishmentTime = village.Notes.PunishedUntil;
        village.PrevLastLogin = GameTime();
        village.TakeNewBonuses(); // the village already contains them
    });
    Companions->Return(account);
    const auto group = Groups->FindOf(account);
    answer.BattleGroup = group ? group->Desc : BattleGroupDesc();
    answer.OutcomingBattleGroupInvites = group ? group->InvitedBy(account) : BXList<int32_t>();
    answer.VillageDesc.BattleGroupID = answer.BattleGroup.BattleGroupID;
    answer.ChallengesInitDesc.ChallengesToTakeReward = Contests->Of(account).ChallengesToTakeReward;
    answer.Channels = Channels->Of(account);
    answer.RegionChannel = StandIn::Chats::Channel(StandIn::Chats::Region);
}

void Realm::BeginToTell(int32_t account) {
    Clients->Add(account); // first, since notifications follow when the village is updated
    Villages->In(account, [&](HostVillage& village) {
        m_contestNews->HandOver(village);
        Villages->BookWaiting(village);
        Mails->HandOver(village);
    });
    Companions->Come(account);
    Clients->TellCount(CmdPlayersCountChangedDesc::ChangeType::Host, Clients->Present().size());
    m_clock.Start(std::chrono::seconds(1));
}

void Realm::Leave(int32_t account) {
    Clients->Remove(account); // has no effect if the player leaves before receiving the village
    Villages->Close(account);
    Accounts->NoteLeft(account);
    Companions->Go(account);
    Clients->TellCount(CmdPlayersCountChangedDesc::ChangeType::Host, Clients->Present().size());
}

/// Doesn't update all villages at once, since they have much to do at midnight and clients would have to wait.
void Realm::Tick() {
    if (Accounts->Time->Note(!Clients->Present().empty())) Villages->CloseAll(); // adjusted when loaded again
    if (!OpenVillages::HaveRules()) return;
    const base::TimeSpan start = base::Clock::Device().Elapsed();
    if (m_waiting.empty()) {
        Contests->Tick();
        m_contestNews->TellLeaders();
        Clans->BeginSeason(HostSeason::Now());
        m_waiting = Clients->Present();
    }
    while (!m_waiting.empty() && base::Clock::Device().Elapsed() - start < std::chrono::milliseconds(5)) {
        const int32_t account = m_waiting.extract(m_waiting.begin()).value();
        if (Clients->IsHere(account)) PassTime(account);
    }
    if (m_waiting.empty()) EventTicked.SafeInvoke();
}

void Realm::PassTime(int32_t account) {
    try {
        Villages->PassTime(account, [&](HostVillage& village) { m_contestNews->TellSeason(village); });
    } catch (const std::exception&) {
        Aldermoor::Logging::AotLog::Error(std::current_exception(), "The village of {Account} stands still.", account);
        Villages->Reopen(account);
    }
}

bool Realm::DeleteAccount(int32_t account) {
    if (const auto clan = Clans->FindOf(account)) {
        const auto* member = clan->Members.Find([&](const auto& known) { return known.AccountId == account; });
        if (member->Rank == ClanRankType::Leader && clan->Members.Count() > 1) return false;
        Clans->Leave(account);
    }
    Companions->Leave(account);
    for (const int32_t id : BXList(Friends->Of(account).Friends.FriendIds)) {
        Friends->Remove(account, id);
        Clients->Tell<CmdRemoveFriendSpecificAccountDesc>(id, [&](auto& message) {
            message.FriendshipRemoveIniciatorAccountID = account;
            message.FriendAccountID = id;
        });
    }
    const Friendships known = Friends->Of(account);
    for (const auto* invitations : {&known.Invites.Invites, &known.Invites.InvitesFromMe})
        for (const int32_t id : invitations->Keys()) Friends->Reject(account, id);
    Accounts->Delete(account);
    Leave(account);
    Villages->Forget(account);
    Chats->Forget(account);
    return true;
}

}
