/*
 * Brings news about challenges to the server's copy of a village and to its client. New challenges
 * and changes of status arrive through the ChallengeService event, and OnChanged passes them to
 * the village of each connected player. Ends of seasons, new leaders and missed rewards are
 * handled for one village at a time, whenever the caller passes it. For seasons and leaders,
 * ServerData remembers what the client was last told; the methods compare this with the present
 * state and replace it, so that no news is sent twice.
 */
#include "servers/village/ChallengeNotifier.h"

#include "protocol/metagame/ChallengeCommands.h"
#include "protocol/metagame/ContainerCommands.h"
#include "village/challenges/ChallengeController.h"
#include "village/challenges/ChallengeSeasons.h"
#include "village/session/GameTime.h"

namespace GameServers {

using namespace BX::Challenges::Core;
using base::Ref;

ChallengeNotifier::ChallengeNotifier(Ref<ChallengeService> challenges, Ref<LoadedVillages> villages,
                                     Ref<OnlinePlayers> clients, Ref<Friends> friends, Ref<Players> players)
    : m_challenges(std::move(challenges)), m_villages(std::move(villages)), m_clients(std::move(clients)),
      m_friends(std::move(friends)), m_players(std::move(players)) {
    // Subscribes after all members are set, since OnChanged uses them.
    m_subscriptions.Add(m_challenges->EventChanged, Method<&ChallengeNotifier::OnChanged>(this));
}

void ChallengeNotifier::OnChanged(const ChallengeDesc& challenge, bool isNew) const {
    // Goes through a set of its own, which stays the same even if players connect or disconnect
    // during the loop.
    for (const int32_t account : std::set(m_clients->GetAccounts()))
        m_villages->Modify(account, [&](HostVillage& village) {
            const bool isKnown = village.ChallengeController->Challenges().ContainsKey(challenge.ID);
            // A change of status means nothing to a village without the challenge, so it is
            // skipped there.
            if (!isNew) {
                if (isKnown) ChangeStatus(village, challenge);
                return;
            }
            // A village that was just loaded already has the challenge.
            if (!isKnown) village.ChallengeController->AddChallenge(challenge);
            // Sent even if the village knew the challenge already: that only concerns the server's
            // copy, not the client's.
            village.Send<CmdAddChallengeDesc>([&](auto& message) { message.ChallengeDesc = challenge; });
        });
}

void ChallengeNotifier::ChangeStatus(HostVillage& village, const ChallengeDesc& challenge) const {
    ChallengeController& challenges = *village.ChallengeController;
    if (challenge.Status == ChallengeStatus::Closed && challenges.ChallengesResults().ContainsKey(challenge.ID)) {
        // The result comes first, so that a winner's client knows of the victory when the challenge ends.
        for (const auto& stored : m_challenges->GetPlayerChallenges(village.AccountID).Challenges)
            if (stored.ChallengeDesc.ID == challenge.ID && stored.Result)
                challenges.UpdateChallengeResult(*stored.Result);
        // Read after the update above, so the client gets the stored result if there is one, and
        // otherwise the one that the village already had.
        const auto result = challenges.GetChallengeResultDesc(challenge.ID);
        village.Send<CmdUpdateChallengesResultsDesc>(
            [&](auto& message) { message.ChallengesResultsDescs.Add(result); });
    }
    challenges.ChangeChallengeStatus(challenge.ID, challenge.Status, {challenge.Champions});
    // The service keeps its own copy of the player's result, which has to go along with the
    // challenge.
    if (challenge.Status == ChallengeStatus::Removed) m_challenges->DeleteResult(village.AccountID, challenge.ID);
    village.Send<CmdChangeChallengeStatusDesc>([&](auto& message) {
        message.ChallengeID = challenge.ID;
        message.ChallengeStatus = challenge.Status;
        message.AdditionalData = {challenge.Champions};
    });
}

/// Notifies the village and its client separately: a village that was loaded after the end of a season already knows
/// the new one, but its client may not.
void ChallengeNotifier::UpdateSeason(HostVillage& village) const {
    const ChallengeSeasonDesc now = ChallengeSeasonUtils::GetCurrentSeason(GameTime());
    const auto rankIn = [&](ChallengeSeasonType season, int32_t year) {
        return m_challenges->SeasonRank(season, year, village.AccountID);
    };
    // Replacing the season at once makes the event fire only once: the next call finds the new
    // season on both sides.
    const ChallengeSeasonDesc ended = std::exchange(village.CurrentChallengeSeason, now);
    if (ended.SeasonType != now.SeasonType)
        village.ChallengeController->EventSeasonFinished.SafeInvoke(ended.SeasonYear(), ended.SeasonType,
                                                                    rankIn(ended.SeasonType, ended.SeasonYear()));
    // ServerData stores what the client knows. There, challenges are called contests.
    const auto clientSeason = std::exchange(village.ServerData.ContestSeason, now.SeasonType);
    // Season and year are both stored before the method may return. A client whose season is still
    // Default therefore gets no message, but its end of the present season will be noticed.
    const int32_t clientYear = std::exchange(village.ServerData.ContestYear, now.SeasonYear());
    if (clientSeason == now.SeasonType || clientSeason == ChallengeSeasonType::Default) return;
    // Uses the client's season, which can be an older one than the season that the village has
    // just ended.
    const int32_t rank = rankIn(clientSeason, clientYear);
    village.Send<CmdChallengeSeasonFinishedClientDesc>([&](auto& message) {
        message.Year = clientYear;
        message.SeasonType = clientSeason;
        message.Place = rank;
    });
}

void ChallengeNotifier::NotifyLeaderChanges(HostVillage& village) const {
    // Returns before the known leaders are replaced; otherwise the change would be forgotten, not
    // postponed.
    if (m_players->IsInBattle(village.AccountID)) return; // the player wouldn't see it, so it waits for their return
    // Stores what the player knows, so that players who were away are notified too.
    const auto knownLeaders = std::exchange(village.ServerData.ContestLeaders, {});
    // The list is built anew, so challenges that are no longer active, or in which the player has
    // no result, drop out of it.
    for (const auto& [challenge, result] : m_challenges->GetPlayerChallenges(village.AccountID).Challenges) {
        if (!result || challenge.Status != ChallengeStatus::Active) continue;
        const int32_t leader = m_challenges->LeaderOf(challenge);
        village.ServerData.ContestLeaders.Add(challenge.ID, leader);
        const int32_t* const previous = knownLeaders.Find(challenge.ID);
        // A challenge seen for the first time has no previous leader and causes no news. If 7 was
        // stored and 9 leads now, the player is notified once, as the next call compares 9 with 9.
        if (previous && *previous != leader) NotifyNewLeader(village.AccountID, challenge.ID, *previous, leader);
    }
}

void ChallengeNotifier::NotifyNewLeader(int32_t account, int32_t challenge, int32_t previous, int32_t leader) const {
    const auto leadingPlayer = m_players->Find(leader);
    // Players don't get news of their own lead, and a leader who can't be found has no name to
    // show.
    if (!leadingPlayer || leader == account) return;
    // The pointer to member determines both the type of the container and the field for the
    // leader, so one function serves both kinds of news.
    const auto notify = [&]<class News>(ZR::MetagameService::AccountIDAndName News::*who) {
        auto news = base::Make<News>();
        news->AccountID = account;
        news->ChallengeID = challenge;
        (*news).*who = {leader, leadingPlayer->Name};
        m_clients->Notify<ZR_MultiplayerCore::CmdReceiveContainerDesc>(
            account, [&](auto& message) { message.Container = std::move(news); });
    };
    // Losing the lead takes precedence: if a friend overtakes the player, only the loss is
    // reported. A change between other players matters only if the new leader is a friend.
    if (previous == account)
        notify(&ZR::MetagameService::ChallengeLeadershipLossContainer::LeadPlayer);
    else if (m_friends->GetFriendships(account).Friends.FriendIds.Contains(leader))
        notify(&ZR::MetagameService::ChallengeFriendLeadContainer::Friend);
}

void ChallengeNotifier::GiveMissedRewards(HostVillage& village) const {
    // The client adds the same rewards to its copy of the village.
    for (auto& removed : m_challenges->GetPlayerChallenges(village.AccountID).ChallengesToTakeReward) {
        village.TakeReward(removed.Result);
        // Without this, the next call would give the same reward again.
        m_challenges->DeleteResult(village.AccountID, removed.Result.ChallengeID);
    }
}

}
