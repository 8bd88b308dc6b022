#include "servers/village/LoadedVillages.h"

#include "base/Clock.h"
#include "game/balance/BalanceManager.h"
#include "game/data/util/ITimeController.h"
#include "protocol/metagame/ChallengeCommands.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/buildings/VillageController.h"
#include "village/challenges/ChallengeController.h"
#include "village/session/GameTime.h"

namespace GameServers {

using base::Make;
using base::Ref;

LoadedVillages::LoadedVillages(Ref<Accounts> accounts, Ref<StoredVillages> stored, Ref<ChallengeService> challenges,
                               Ref<PlayerRankings> rankings, Ref<OnlinePlayers> clients)
    : m_accounts(std::move(accounts)), m_stored(std::move(stored)), m_challenges(std::move(challenges)),
      m_rankings(std::move(rankings)), m_clients(std::move(clients)), m_serverData(m_accounts->Store, "host notes") {
    m_subscriptions.Add(m_accounts->Store->EventRolledBack, Method<&LoadedVillages::DiscardSince>(this));
    m_subscriptions.Add(m_accounts->EventMailConfirmed, [this](int32_t account) {
        if (HasRules()) ApplyAction({account, Make<VillageActionConfirmEmailData>()});
    });
}

namespace {
/// Shifts the game time as long as it exists.
class ShiftedTime final : public ITimeController {
public:
    explicit ShiftedTime(base::TimeSpan lead) : m_lead(lead) { GameClock::SetInstance(this); }
    ~ShiftedTime() override { GameClock::SetInstance(m_normalClock.Get()); }
    base::DateTime UtcNow() const override { return m_normalClock->UtcNow() + m_lead; }

private:
    using GameClock = BX::Core::SingletonManual<ITimeController>;
    const base::Ptr<ITimeController> m_normalClock = GameClock::Instance();
    const base::TimeSpan m_lead;
};
}

/// Discards the villages that were changed in transactions that were rolled back, and those of players who aren't in
/// their villages.
void LoadedVillages::DiscardSince(int64_t transaction) {
    std::erase_if(m_loaded, [&](const auto& entry) {
        return entry.second->LastTransaction >= transaction || !m_clients->IsInVillage(entry.first);
    });
}

bool LoadedVillages::HasRules() {
    return !ZR_Core::Managers::BalanceManager::Instance().PlayerLevels.empty() &&
           BX::Core::SingletonManual<ITimeController>::Instance();
}

Ref<HostVillage> LoadedVillages::GetLoaded(int32_t account) {
    if (const auto loaded = m_loaded.find(account); loaded != m_loaded.end()) return loaded->second;
    const Ref<HostVillage> village = MakeHostVillage(account, m_stored->Load(account), GetServerData(account));
    AdjustToTime(*village);
    return village;
}

Ref<HostVillage> LoadedVillages::MakeHostVillage(int32_t account, VillageSessionDesc desc, HostVillageData data) {
    desc.ChallengesInitDesc = m_challenges->GetPlayerChallenges(account);
    desc.ChallengesInitDesc.ChallengesToTakeReward.Clear(); // GiveMissedRewards gives these when the player arrives
    const auto newId = [this] { return static_cast<int32_t>(m_stored->NewId()); };
    const auto rankIn = [this, account](ChallengeSeasonType season, int32_t year) {
        return m_challenges->SeasonRank(season, year, account);
    };
    const auto village = Make<HostVillage>(desc, std::move(data), newId, rankIn);
    village->Season->RankAtEnd = [this, account] { return GetRankAtSeasonEnd(account); };
    village->Client = [this, account](auto message) {
        if (m_clients->IsInVillage(account)) m_clients->Send(account, std::move(message));
    };
    village->LastTransaction = m_accounts->Store->TransactionNumber();
    m_loaded[account] = village;
    return village;
}

/// If the servers' time has gone back, moves running work with it, so that it takes as long as before. This isn't
/// needed if the clock was years behind for a while, for example because of a dead battery, and is right again.
void LoadedVillages::AdjustToTime(HostVillage& village) const {
    const base::TimeSpan totalSetback = m_accounts->Time->TotalClockSetback(),
                         setback = totalSetback - std::exchange(village.ServerData.GoneBack, totalSetback);
    const bool isRightAgain = setback > std::chrono::days(30) && village.PrevLastLogin <= GameTime();
    if (setback == base::TimeSpan() || isRightAgain) return;
    for (const auto& [type, building] : village.VillageController->VillageBuildingsController->Buildings())
        if (const auto& upgrade = building->UpgradeProcess()) upgrade->MoveDatesBack(setback);
    for (const auto& [index, item] : village.VillageController->Smithy().Processes()) item->MoveDatesBack(setback);
}

/// Sorting the trophies of all players takes long, so this happens only once, for the first player who begins the next
/// season.
int32_t LoadedVillages::GetRankAtSeasonEnd(int32_t account) {
    if (const int32_t season = HostSeason::CurrentNumber(); std::exchange(m_season, season) != season)
        m_lastTrophies = m_rankings->LastTrophies();
    const int32_t trophies = m_accounts->Find(account).value_or(Account()).TrophiesBefore(HostSeason::CurrentNumber());
    return 1 + static_cast<int32_t>(std::ranges::lower_bound(m_lastTrophies, trophies, std::greater()) -
                                    m_lastTrophies.begin());
}

Ref<HostVillage> LoadedVillages::GetCurrent(int32_t account) {
    m_accounts->Season = HostSeason::CurrentNumber();
    const Ref<HostVillage> village = GetLoaded(account);
    village->LastTransaction = m_accounts->Store->TransactionNumber();
    const RenewalTimes previousTimes = village->GetRenewalTimes();
    village->VillageController->VillageBuildingsController->IsFinishingEnabled = m_clients->IsInVillage(account);
    village->TaskController->IsPaused = !village->ServerData.Actions.empty();
    village->Tick();
    if (m_clients->IsInVillage(account) && village->GetRenewalTimes() != previousTimes)
        // The store still has the previous state.
        m_lastDays[account] = {GameTime(), previousTimes, village->GetRenewalTimes(), m_stored->Load(account),
                               village->Unclaimed};
    village->Unclaimed.clear();
    return village;
}

void LoadedVillages::PassTime(int32_t account, const std::function<void(HostVillage&)>& action) {
    const Ref<HostVillage> village = GetLoaded(account);
    if (village->HasDueChanges() || base::Clock::Device().Elapsed() - village->LastSaveTime > std::chrono::minutes(1))
        Modify(account, action);
}

void LoadedVillages::UpdateAtClientTime(int32_t account, const std::function<void(HostVillage&)>& action) {
    Ref<HostVillage> village = GetCurrent(account);
    VillageBeforeReset lastDay = m_lastDays[account];
    const bool hasJustEnded = GameTime() < lastDay.End + MaxMessageDelay;
    // The first call brings back what expired when the last day ended, and the second one reverts that.
    const auto swapDays = [&] {
        if (!hasJustEnded) return;
        village->SendStatistics(); // the next object doesn't know which ones have changed
        VillageSessionDesc desc = village->Packed();
        lastDay.SwapWith(desc);
        village = MakeHostVillage(account, std::move(desc), village->ServerData);
        village->SendChests(); // the answers refer to these chests and cards
        village->SendStoreCards();
    };
    swapDays();
    if (hasJustEnded) village->Unclaimed = lastDay.Unclaimed;
    constexpr std::chrono::seconds LongestLead{5}; // how far a client's clock may be ahead
    {
        const ShiftedTime time(LongestLead);
        village->VillageController->VillageBuildingsController->Tick();
    }
    {
        const ShiftedTime time(hasJustEnded ? lastDay.End - MaxMessageDelay - GameTime() : LongestLead);
        action(*village);
    }
    swapDays();
    Save(account, *village);
    m_lastDays[account] = std::move(lastDay);
}

void LoadedVillages::Save(int32_t account, HostVillage& village) {
    village.SendStatistics();
    village.LastSaveTime = base::Clock::Device().Elapsed();
    if (m_accounts->Find(account).value_or(Account()).Info.IsCleared)
        return; // the account was deleted, and the player is about to leave
    m_stored->Save(account, village.Packed());
    m_serverData.Put(account, village.ServerData);
}

void LoadedVillages::Close(int32_t account) {
    m_loaded.erase(account);
    m_lastDays.erase(account);
}

void LoadedVillages::DeleteVillage(int32_t account) {
    m_stored->Remove(account);
    m_serverData.Remove(account);
}

// ---- Battles, and decisions of others

void LoadedVillages::SendResults(HostVillage& village, const BXList<ChallengeService::Result>& results) {
    if (results.empty()) return;
    for (const auto& result : results) village.ChallengeController->UpdateChallengeResult(result);
    village.Send<BX::Challenges::Core::CmdUpdateChallengesResultsDesc>(
        [&](auto& message) { message.ChallengesResultsDescs = results; });
}

/// A battle counts for the challenges that are running when it ends, even if they end before the player returns.
void LoadedVillages::ApplyAction(const VillageActionDesc& action) {
    const auto* battle = dynamic_cast<const VillageActionBattleEndData*>(action.Data.Get());
    const bool isInVillage = m_clients->IsInVillage(action.AccountID);
    const auto previousChallenges =
        battle && !isInVillage ? m_challenges->GetPlayerChallenges(action.AccountID) : ChallengesInitDesc();
    const auto results =
        battle ? m_challenges->AddBattle(action.AccountID, *battle) : BXList<ChallengeService::Result>();
    Modify(action.AccountID, [&](HostVillage& village) {
        if (!isInVillage) {
            village.ServerData.Actions.Add(action);
            auto& seen = village.ServerData.SeenResults;
            for (const auto& [challenge, result] : previousChallenges.Challenges)
                if (result &&
                    !seen.Exists([&](const auto& seenResult) { return seenResult.ChallengeID == result->ChallengeID; }))
                    seen.Add(*result);
            return;
        }
        village.ApplyAction(action);
        SendResults(village, results);
    });
}

void LoadedVillages::ApplyPendingActions(HostVillage& village) {
    const auto actions = std::exchange(village.ServerData.Actions, {});
    village.ServerData.SeenResults.Clear();
    for (const VillageActionDesc& action : actions) village.ApplyAction(action);
    if (!actions.empty())
        SendResults(village, village.ChallengeController->ChallengesResults().Values()); // tasks depend on them
}

/// The client has already deducted costs. Income becomes a bonus, so that the client is notified.
bool LoadedVillages::ChangeResource(int32_t account, ResourceType type, int32_t count) {
    if (count >= 0) {
        Modify(account, [&](HostVillage& village) {
            village.ConvertToBonuses("Clan", {MoneyReward(type, count)}, ReasonType::ClanGold);
            village.SendChests();
        });
        return true;
    }
    return Modify(account, [&](HostVillage& village) {
        VillageController& owner = *village.VillageController;
        return owner.HasResourceCount(type, -count) &&
               owner.ChangeResourceCount(type, count, ResourceChangeReason::Clan);
    });
}

}
