/*
 * Carries changes of challenges from the contests into the open villages of the accounts that are
 * present, and on to their clients. The subscription made in the constructor leads to OnChanged,
 * which adds a new challenge or passes a changed one to ChangeStatus. TellSeason and HandOver are
 * called with one village instead, and settle what is due for it alone. Where a message is sent,
 * the village's own controller has been brought up to date first.
 */
#include "standin/village/ContestNews.h"

#include "protocol/metagame/ChallengeCommands.h"
#include "village/contests/ChallengeController.h"
#include "village/contests/ChallengeSeasons.h"
#include "village/session/GameTime.h"

namespace StandIn {

using namespace BX::Challenges::Core;
using base::Ref;

ContestNews::ContestNews(Ref<Contests> contests, Ref<OpenVillages> villages, Ref<Clients> clients)
    : m_contests(std::move(contests)), m_villages(std::move(villages)), m_clients(std::move(clients)) {
    m_subscriptions.Add(m_contests->EventChanged, Method<&ContestNews::OnChanged>(this));
}

void ContestNews::OnChanged(const ChallengeDesc& challenge, bool isNew) const {
    // The loop goes over its own copy of the set, so a client who comes or goes meanwhile can't
    // upset it.
    for (const int32_t account : std::set(m_clients->Present()))
        m_villages->In(account, [&](HostVillage& village) {
            const bool isKnown = village.ChallengeController->Challenges().ContainsKey(challenge.ID);
            if (!isNew) {
                if (isKnown) ChangeStatus(village, challenge);
                return;
            }
            if (!isKnown) village.ChallengeController->AddChallenge(challenge); // or it was opened just now
            village.Tell<CmdAddChallengeDesc>([&](auto& message) { message.ChallengeDesc = challenge; });
        });
}

void ContestNews::ChangeStatus(HostVillage& village, const ChallengeDesc& challenge) const {
    ChallengeController& challenges = *village.ChallengeController;
    // Contests::Close stores rewards and tokens before it raises the event, so Of already gives
    // the final result. It must reach the controller before it is read back below, or the client
    // would get a result without them.
    if (challenge.Status == ChallengeStatus::Closed && challenges.ChallengesResults().ContainsKey(challenge.ID)) {
        // A winner knows of his victory before the end.
        for (const auto& known : m_contests->Of(village.AccountID).Challenges)
            if (known.ChallengeDesc.ID == challenge.ID && known.Result) challenges.UpdateChallengeResult(*known.Result);
        const auto result = challenges.GetChallengeResultDesc(challenge.ID);
        village.Tell<CmdUpdateChallengesResultsDesc>(
            [&](auto& message) { message.ChallengesResultsDescs.Add(result); });
    }
    challenges.ChangeChallengeStatus(challenge.ID, challenge.Status, {challenge.Champions});
    // A result forgotten here no longer shows up in ChallengesToTakeReward, so HandOver finds
    // nothing to give for it later.
    if (challenge.Status == ChallengeStatus::Removed) m_contests->Forget(village.AccountID, challenge.ID);
    village.Tell<CmdChangeChallengeStatusDesc>([&](auto& message) {
        message.ChallengeID = challenge.ID;
        message.ChallengeStatus = challenge.Status;
        message.AdditionalData = {challenge.Champions};
    });
}

/// The village and its client hear of it each when it hasn't begun in the new season already: the host may have opened
/// it again at that moment.
void ContestNews::TellSeason(HostVillage& village) const {
    const ChallengeSeasonDesc now = ChallengeSeasonUtils::GetCurrentSeason(GameTime());
    const auto placeIn = [&](ChallengeSeasonType season, int32_t year) {
        return m_contests->PlaceIn(season, year, village.AccountID);
    };
    const ChallengeSeasonDesc ended = std::exchange(village.ContestSeason, now);
    if (ended.SeasonType != now.SeasonType)
        village.ChallengeController->EventSeasonFinished.SafeInvoke(ended.SeasonYear(), ended.SeasonType,
                                                                    placeIn(ended.SeasonType, ended.SeasonYear()));
    // Season and year are swapped for the present ones before the check, so a second call finds
    // nothing to tell. Default means that none was noted yet, so none has ended.
    const auto last = std::exchange(village.Notes.ContestSeason, now.SeasonType);
    const int32_t year = std::exchange(village.Notes.ContestYear, now.SeasonYear());
    if (last == now.SeasonType || last == ChallengeSeasonType::Default) return;
    const int32_t place = placeIn(last, year);
    village.Tell<CmdChallengeSeasonFinishedClientDesc>([&](auto& message) {
        message.Year = year;
        message.SeasonType = last;
        message.Place = place;
    });
}

void ContestNews::HandOver(HostVillage& village) const {
    // Each reward is taken first and forgotten after, so one whose taking throws is still there on
    // the next call.
    for (auto& removed : m_contests->Of(village.AccountID).ChallengesToTakeReward) { // his client does the same
        village.TakeReward(removed.Result);
        m_contests->Forget(village.AccountID, removed.Result.ChallengeID);
    }
}

}
