#pragma once

#include "servers/accounts/PlayerRankings.h"
#include "servers/village/ChallengeService.h"
#include "servers/village/HostVillage.h"
#include "servers/village/OnlinePlayers.h"
#include "servers/village/StoredVillages.h"

namespace GameServers {

/// The villages that are in use. All changes to a village go through this class: they are saved in the current
/// transaction, and discarded if that is rolled back.
class LoadedVillages : public base::Object {
public:
    LoadedVillages(base::Ref<Accounts> accounts, base::Ref<StoredVillages> stored,
                   base::Ref<ChallengeService> challenges, base::Ref<PlayerRankings> rankings,
                   base::Ref<OnlinePlayers> clients);

    /// Returns whether the balance is loaded. Without it there are no rules, and villages are read-only.
    static bool HasRules();

    /// Advances the village to the current time, calls `action` with it, and saves the result. The player may be
    /// offline.
    template <class F> auto Modify(int32_t account, F action) {
        const base::Ref<HostVillage> village = GetCurrent(account);
        if constexpr (std::is_void_v<std::invoke_result_t<F, HostVillage&>>) {
            action(*village);
            Save(account, *village);
        } else {
            auto result = action(*village);
            Save(account, *village);
            return result;
        }
    }
    /// Like Modify, but for a player who is in their village and does nothing. Updates the village only once a minute,
    /// and whenever something is due in it.
    void PassTime(int32_t account, const std::function<void(HostVillage&)>& action);
    /// Like Modify, but for a message that isn't allowed at the server's time. Since the client's clock may be ahead,
    /// `action` sees a game time that is a few seconds later. If a day has just ended, `action` sees that day instead:
    /// a message from 23:59:59 refers to the trader's goods of that day, even if it arrives after midnight.
    void UpdateAtClientTime(int32_t account, const std::function<void(HostVillage&)>& action);

    /// Applies the result of a battle, or another change from outside the village. The player is notified immediately,
    /// or on arrival.
    void ApplyAction(const ZR_Core::VillageActionDesc& action);
    /// Applies what has happened while the player was away, and notifies the client.
    void ApplyPendingActions(HostVillage& village);
    /// Gives or takes silver or gold. Returns false if the player doesn't have enough.
    bool ChangeResource(int32_t account, ResourceType type, int32_t count);

    /// Returns the village as it was last saved, for reading only.
    VillageSessionDesc Load(int32_t account) const { return m_stored->Load(account); }
    HostVillageData GetServerData(int32_t account) const {
        return m_serverData.Find(account).value_or(HostVillageData());
    }

    /// Discards the village in memory, so that the next change loads it from the store.
    void Discard(int32_t account) { m_loaded.erase(account); }
    /// Discards everything in memory about the village. Called when the player arrives or leaves.
    void Close(int32_t account);
    void CloseAll() { m_loaded.clear(); } ///< may only be called while no player is in their village
    /// Deletes the village for good.
    void DeleteVillage(int32_t account);

private:
    base::Ref<HostVillage> GetLoaded(int32_t account);
    base::Ref<HostVillage> MakeHostVillage(int32_t account, VillageSessionDesc desc, HostVillageData data);
    void AdjustToTime(HostVillage& village) const;
    base::Ref<HostVillage> GetCurrent(int32_t account);
    void Save(int32_t account, HostVillage& village);
    static void SendResults(HostVillage& village, const BXList<ChallengeService::Result>& results);
    void DiscardSince(int64_t transaction);
    int32_t GetRankAtSeasonEnd(int32_t account);

    const base::Ref<Accounts> m_accounts;
    const base::Ref<StoredVillages> m_stored;
    const base::Ref<ChallengeService> m_challenges;
    const base::Ref<PlayerRankings> m_rankings;
    const base::Ref<OnlinePlayers> m_clients;
    Records<HostVillageData> m_serverData;
    std::map<int32_t, base::Ref<HostVillage>> m_loaded; // with the changes of the current transaction
    std::map<int32_t, VillageBeforeReset> m_lastDays;   // only for players who are in their villages
    int32_t m_season = 0;
    std::vector<int32_t> m_lastTrophies; // of all players, at the end of the season before m_season
    Subscriptions m_subscriptions;
};

}
