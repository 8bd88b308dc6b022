#pragma once

#include "standin/accounts/Ratings.h"
#include "standin/village/Clients.h"
#include "standin/village/Contests.h"
#include "standin/village/HostVillage.h"
#include "standin/village/StoredVillages.h"

namespace StandIn {

/// The villages at work. Whoever changes one does it here: what comes of it is kept together with all else of the turn,
/// and when the turn comes to nothing, so does that.
class OpenVillages : public base::Object {
public:
    OpenVillages(base::Ref<Accounts> accounts, base::Ref<StoredVillages> stored, base::Ref<Contests> contests,
                 base::Ref<Ratings> ratings, base::Ref<Clients> clients);

    /// Without a balance there are no rules, and villages can only be looked at.
    static bool HaveRules();

    /// Lets the time of the village pass, calls `deed` with it as it is now, and keeps what has become of it. Also of
    /// players who aren't here.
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
    /// The same for somebody who is here and does nothing: once a minute, and whenever something is due in his village.
    void PassTime(int32_t account, const std::function<void(HostVillage&)>& deed);
    /// The same as In by the clock of an honest client. It may be a little ahead. And what a player said at 23:59:59 is
    /// about the goods of that day, though it comes when the trader has others.
    void InHisTime(int32_t account, const std::function<void(HostVillage&)>& deed);

    /// A battle has ended, or others have decided something for him: he hears of it at once, or when he comes.
    void Book(const ZR_Core::VillageActionDesc& action);
    /// Tells a player who has come what was booked meanwhile.
    void BookWaiting(HostVillage& village);
    /// Gives or takes silver and gold. False when he has too little.
    bool ChangeResource(int32_t account, ResourceType type, int32_t count);

    /// Only to look at: it is as the last deed has left it.
    VillageSessionDesc Load(int32_t account) const { return m_stored->Load(account); }
    HostNotes NotesOf(int32_t account) const { return m_notes.Find(account).value_or(HostNotes()); }

    /// The next deed finds it as the disk has it.
    void Reopen(int32_t account) { m_open.erase(account); }
    /// The player comes or goes.
    void Close(int32_t account);
    void CloseAll() { m_open.clear(); } ///< while nobody is here
    /// Nobody will have it any more.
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
    std::map<int32_t, base::Ref<HostVillage>> m_open; // as they are on the disk, or will be at the end of the turn
    std::map<int32_t, LastDay> m_lastDays;            // of those who are here
    int32_t m_season = 0;                             // the one before which players had these trophies
    std::vector<int32_t> m_lastTrophies;
    Subscriptions m_subscriptions;
};

}
