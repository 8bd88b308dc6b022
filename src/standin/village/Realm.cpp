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

/// When this machine began to count seconds.
static base::DateTime StartOfCalendar() { return base::Clock::Device().UtcNow() - base::Clock::Device().Elapsed(); }

Realm::Realm(Ref<StandIn::Accounts> accounts, Ref<StandIn::Friends> friends, Ref<StandIn::Clans> clans,
             Ref<StandIn::Players> players, const Ref<StandIn::StoredVillages>& villages)
    : Accounts(std::move(accounts)), Friends(std::move(friends)), Clans(std::move(clans)), Players(std::move(players)),
      Villages(base::Make<OpenVillages>(Accounts, villages, Contests, Ratings, Clients)),
      m_startOfCalendar(StartOfCalendar()), m_clock(OnThread(Accounts->Store->Thread, this, [](Realm& realm) {
          if (realm.HasCalendarJumped()) return void(realm.m_clock.Start(std::chrono::seconds(3)));
          realm.m_clock.Start(std::chrono::seconds(1)); // also when the turn comes to nothing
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

/// The machine was asleep, or somebody has set its clock. Clients ask for the time now, and until they know it they
/// couldn't take what another day brings.
bool Realm::HasCalendarJumped() {
    const base::DateTime start = StartOfCalendar();
    return std::abs((start - std::exchange(m_startOfCalendar, start)).TotalSeconds()) > 1;
}

/// Who comes on another day than the last one gets another reward.
static void CountDay(DailyRewardsDesc& daily, base::DateTime now) {
    if (daily.LastDate.Date() == now.Date()) return;
    daily.LastDate = now;
    if (daily.DaysPassed != daily.RewardsTaken) return;
    const int32_t days = ZR_Core::Managers::BalanceManager::Instance().DailyRewards->Rewards.Count();
    if (daily.RewardsTaken >= days) daily.RewardsTaken = 0;
    daily.DaysPassed = daily.RewardsTaken + 1;
}

/// Whether the player was away for long.
static bool IsBlessingDue(const HostVillage& village) {
    const int32_t days = Rules().FreeBlessingStartDay;
    return (GameTime() - village.PrevLastLogin).Days() >= days;
}

/// The player hears of the new results later, as after a battle at home.
static void ShowSeenResults(const HostVillage& village, ZR_Core::ChallengesInitDesc& challenges) {
    for (auto& known : challenges.Challenges)
        if (const auto* seen = village.Notes.SeenResults.Find(
                [&](const auto& result) { return result.ChallengeID == known.ChallengeDesc.ID; }))
            known.Result = *seen;
}

void Realm::Enter(int32_t account, CmdGetVillageAnswerDesc& answer) {
    Clients->Remove(account); // until he has got his village, nobody tells him of changes
    Villages->Close(account);
    Contests->Tick(); // nobody may have been here when they ended
    Villages->In(account, [&](HostVillage& village) {
        RenewAdverts(village);
        for (const auto& reward : std::exchange(village.Notes.LeagueRewards, {})) // he has gone without them
            village.VillageController->ApplyLeagueReward(reward, {});
        CountDay(village.PlayerDesc.DailyRewardsDesc, GameTime());
        village.Notes.ContestSeason = village.ContestSeason.SeasonType;
        village.Notes.ContestYear = village.ContestSeason.SeasonYear();
        village.VillageController->PlayerVillageStatisticDesc.TotalBestGeneralRank = Ratings->RankOf(account);
        static_cast<VillageSessionDesc&>(answer) = village.Packed();
        ShowSeenResults(village, answer.ChallengesInitDesc);
        if (IsBlessingDue(village)) answer.VillageDesc.FreeBlessingStarted = false; // his client offers it, and says so
        answer.InvitedSocialFriendsCount = village.Notes.InvitedOutside.Count();
        answer.LobbyPunishmentTime = village.Notes.PunishedUntil;
        village.PrevLastLogin = GameTime();
        village.TakeNewBonuses(); // he hears of them now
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
    Clients->Add(account); // first of all, since what time brings is told as well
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
    Clients->Remove(account); // unless he goes before he has got his village
    Villages->Close(account);
    Accounts->NoteLeft(account);
    Companions->Go(account);
    Clients->TellCount(CmdPlayersCountChangedDesc::ChangeType::Host, Clients->Present().size());
}

/// At midnight all villages have much to do. Clients needn't wait for all of them.
void Realm::Tick() {
    if (Accounts->Time->Note(!Clients->Present().empty())) Villages->CloseAll(); // they follow it when they open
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
