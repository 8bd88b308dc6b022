#pragma once

#include "standin/accounts/Ratings.h"
#include "standin/village/Clients.h"
#include "standin/village/Contests.h"
#include "standin/village/HostVillage.h"
#include "standin/village/StoredVillages.h"

namespace StandIn {

/// The villages that are in use. All changes to a village go through this class: they are saved in the current
/// transaction, and discarded if that is rolled back.
class OpenVillages : public base::Object {
public:
    OpenVillages(base::Ref<Accounts> accounts, base::Ref<StoredVillages> stored, base::Ref<Contests> contests,
                 base::Ref<Ratings> ratings, base::Ref<Clients> clients);

    /// Returns whether the balance is loaded. Without it there are no rules, and villages are read-only.
    static bool HaveRules();

    /// Advances the village to the current time, calls `deed` with it, and saves the result. The player may be offline.
    template <class F> auto In(int32_t account, F deed) {
        const base::Ref<HostVillage> village = Today(account);
        if constexpr (std::is_void_v<std::invoke_result_t<F, HostVillage&>>) {
            deed(*village);
            Save(account, *village);
        } else {
            auto result = deed(*village);
            Save(account, *village);
            return result;
        }
    }
    /// Does the same for a player who is in their village but does nothing: once a minute, and whenever something is
    /// due in the village.
    void PassTime(int32_t account, const std::function<void(HostVillage&)>& deed);
    /// Does the same by the clock of an honest client, which may be slightly ahead. And a message that was sent at
    /// 23:59:59 refers to the trader's goods of that day, even if it arrives when there are others.
    void InHisTime(int32_t account, const std::function<void(HostVillage&)>& deed);

    /// Applies the result of a battle or a decision of somebody else. The player is notified immediately, or on
    /// arrival.
    void Book(const ZR_Core::VillageActionDesc& action);
    /// Applies what has happened while the player was away, and notifies the client.
    void BookWaiting(HostVillage& village);
    /// Gives or takes silver or gold. Returns false if the player doesn't have enough.
    bool ChangeResource(int32_t account, ResourceType type, int32_t count);

    /// Returns the village as it was last saved, for reading only.
    VillageSessionDesc Load(int32_t account) const { return m_stored->Load(account); }
    HostNotes NotesOf(int32_t account) const { return m_notes.Find(account).value_or(HostNotes()); }

    /// Discards the village in memory, so that the next change loads it from the store.
    void Reopen(int32_t account) { m_open.erase(account); }
    /// Called when the player arrives or leaves.
    void Close(int32_t account);
    void CloseAll() { m_open.clear(); } ///< may only be called while no player is in their village
    /// Deletes the village for good.
    void Forget(int32_t account);

private:
    base::Ref<HostVillage> Open(int32_t account);
    base::Ref<HostVillage> Begin(int32_t account, VillageSessionDesc desc, HostNotes notes);
    void FollowTime(HostVillage& village) const;
    base::Ref<HostVillage> Today(int32_t account);
    void Save(int32_t account, HostVillage& village);
    static void TellResults(HostVillage& village, const BXList<Contests::Result>& results);
    void ForgetSince(int64_t turn);
    int32_t PlaceAtEndOfSeason(int32_t account);

    const base::Ref<Accounts> m_accounts;
    const base::Ref<StoredVillages> m_stored;
    const base::Ref<Contests> m_contests;
    const base::Ref<Ratings> m_ratings;
    const base::Ref<Clients> m_clients;
    Records<HostNotes> m_notes;
    std::map<int32_t, base::Ref<HostVillage>> m_open; // as stored now or at the end of the transaction
    std::map<int32_t, LastDay> m_lastDays;            // of players who are in their villages
    int32_t m_season = 0;                             // the season before which players had the following trophies
    std::vector<int32_t> m_lastTrophies;
    Subscriptions m_subscriptions;
};

}
