/*
 * Keeps villages in memory while they are used, and brings each up to date before it is changed. A
 * change runs through Today, which opens the village and lets time pass in it, then the caller's
 * deed, then Save, which writes village and notes to the store. InHisTime wraps the same steps in
 * a shifted clock and, shortly after a day has ended, exchanges parts of the village with those of
 * the day before. Battles of absent players wait in the notes until BookWaiting applies them.
 */
#include "standin/village/OpenVillages.h"

#include "base/Clock.h"
#include "game/balance/BalanceManager.h"
#include "game/data/util/ITimeController.h"
#include "protocol/metagame/ChallengeCommands.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/buildings/VillageController.h"
#include "village/contests/ChallengeController.h"
#include "village/session/GameTime.h"

namespace StandIn {

using base::Make;
using base::Ref;

OpenVillages::OpenVillages(Ref<Accounts> accounts, Ref<StoredVillages> stored, Ref<Contests> contests,
                           Ref<Ratings> ratings, Ref<Clients> clients)
    : m_accounts(std::move(accounts)), m_stored(std::move(stored)), m_contests(std::move(contests)),
      m_ratings(std::move(ratings)), m_clients(std::move(clients)), m_notes(m_accounts->Store, "host notes") {
    // A rollback restores the store but not the objects in memory, so those have to be dropped and
    // loaded again.
    m_subscriptions.Add(m_accounts->Store->EventUndone, Method<&OpenVillages::ForgetSince>(this));
    m_subscriptions.Add(m_accounts->EventMailConfirmed, [this](int32_t account) {
        if (HaveRules()) Book({account, Make<VillageActionConfirmEmailData>()});
    });
}

namespace {
/// Shifts the game time as long as it exists.
class OtherTime final : public ITimeController {
public:
    explicit OtherTime(base::TimeSpan lead) : m_lead(lead) { GameClock::SetInstance(this); }
    ~OtherTime() override { GameClock::SetInstance(m_ours.Get()); }
    base::DateTime UtcNow() const override { return m_ours->UtcNow() + m_lead; }

private:
    using GameClock = BX::Core::SingletonManual<ITimeController>;
    // Initialized before the constructor's body installs this object, so it holds the clock that
    // was in use until then. The destructor puts that one back, which is why such objects must end
    // in the reverse order of their creation.
    const base::Ptr<ITimeController> m_ours = GameClock::Instance();
    const base::TimeSpan m_lead;
};
}

/// Discards the villages that were changed in transactions that were rolled back.
void OpenVillages::ForgetSince(int64_t turn) {
    // If turn 12 is undone, villages last used in turn 12 or later go, and one from turn 11 stays,
    // provided its player is here.
    std::erase_if(m_open,
                  [&](const auto& open) { return open.second->LastTurn >= turn || !m_clients->IsHere(open.first); });
}

bool OpenVillages::HaveRules() {
    return !ZR_Core::Managers::BalanceManager::Instance().PlayerLevels.empty() &&
           BX::Core::SingletonManual<ITimeController>::Instance();
}

Ref<HostVillage> OpenVillages::Open(int32_t account) {
    if (const auto known = m_open.find(account); known != m_open.end()) return known->second;
    const Ref<HostVillage> village = Begin(account, m_stored->Load(account), NotesOf(account));
    FollowTime(*village);
    return village;
}

Ref<HostVillage> OpenVillages::Begin(int32_t account, VillageSessionDesc desc, HostNotes notes) {
    desc.ChallengesInitDesc = m_contests->Of(account);
    desc.ChallengesInitDesc.ChallengesToTakeReward.Clear(); // the player claims them on arrival
    const auto newId = [this] { return static_cast<int32_t>(m_stored->NewId()); };
    const auto place = [this, account](ChallengeSeasonType season, int32_t year) {
        return m_contests->PlaceIn(season, year, account);
    };
    const auto village = Make<HostVillage>(desc, std::move(notes), newId, place);
    village->Season->PlaceAtEnd = [this, account] { return PlaceAtEndOfSeason(account); };
    village->Client = [this, account](auto message) {
        if (m_clients->IsHere(account)) m_clients->Send(account, std::move(message));
    };
    village->LastTurn = m_accounts->Store->TurnNumber();
    m_open[account] = village;
    return village;
}

/// If the servers' time has gone back, moves running work with it, so that it takes as long as before. A machine whose
/// clock battery is dead starts years in the past: once its clock is right again, nothing has to be moved.
void OpenVillages::FollowTime(HostVillage& village) const {
    // The notes hold the shift that has already been dealt with, so only the difference counts. If
    // they say 0 and the time is now 2 hours back, running work moves by 2 hours; at the next call
    // the difference is 0 and nothing moves. The new value is noted even if the method returns
    // early.
    const base::TimeSpan now = m_accounts->Time->GoneBack(), back = now - std::exchange(village.Notes.GoneBack, now);
    const bool wasBehind = back > std::chrono::days(30) && village.PrevLastLogin <= GameTime();
    if (back == base::TimeSpan() || wasBehind) return;
    for (const auto& [type, building] : village.VillageController->VillageBuildingsController->Buildings())
        if (const auto& upgrade = building->UpgradeProcess()) upgrade->MoveDatesBack(back);
    for (const auto& [place, item] : village.VillageController->Smithy().Processes()) item->MoveDatesBack(back);
}

/// Ranks all players only once, when the first one begins the next season, since that takes long.
int32_t OpenVillages::PlaceAtEndOfSeason(int32_t account) {
    if (const int32_t season = HostSeason::Now(); std::exchange(m_season, season) != season)
        m_lastTrophies = m_ratings->LastTrophies();
    const int32_t own = m_accounts->Find(account).value_or(Account()).TrophiesBefore(HostSeason::Now());
    // The list must be in descending order: for 900, 700, 700, 500 and an own value of 700, the
    // search stops at index 1, which gives place 2. Players with equal trophies thus share the
    // better place.
    return 1 +
           static_cast<int32_t>(std::ranges::lower_bound(m_lastTrophies, own, std::greater()) - m_lastTrophies.begin());
}

Ref<HostVillage> OpenVillages::Today(int32_t account) {
    m_accounts->Season = HostSeason::Now();
    const Ref<HostVillage> village = Open(account);
    // Marks the village as used in this transaction before anything in it changes; ForgetSince
    // goes by that number.
    village->LastTurn = m_accounts->Store->TurnNumber();
    const DayEnds before = village->Ends();
    village->VillageController->VillageBuildingsController->IsWorkEnding = m_clients->IsHere(account);
    village->Tick();
    if (m_clients->IsHere(account) && village->Ends() != before) // the store still has the previous state
        m_lastDays[account] = {GameTime(), before, village->Ends(), m_stored->Load(account), village->Left};
    village->Left.clear();
    return village;
}

void OpenVillages::PassTime(int32_t account, const std::function<void(HostVillage&)>& deed) {
    const Ref<HostVillage> village = Open(account);
    // Opens without Today, so that a village in which nothing is due isn't saved at each call.
    // Save sets LastKept, hence a change made through In restarts the minute too.
    if (village->IsSomethingDue() || base::Clock::Device().Elapsed() - village->LastKept > std::chrono::minutes(1))
        In(account, deed);
}

void OpenVillages::InHisTime(int32_t account, const std::function<void(HostVillage&)>& deed) {
    Ref<HostVillage> village = Today(account);
    LastDay day = m_lastDays[account];
    const bool hasJustEnded = GameTime() < day.End + LongestWay;
    const auto swap = [&] {
        if (!hasJustEnded) return;
        VillageSessionDesc desc = village->Packed();
        day.SwapWith(desc);
        // Begin makes a new object and puts it into m_open, so references to the earlier one are
        // outdated from here on.
        village = Begin(account, std::move(desc), village->Notes);
        village->TellChests(); // otherwise the client wouldn't understand the answers
        village->TellStoreCards();
    };
    swap();
    if (hasJustEnded) village->Left = day.Left;
    constexpr std::chrono::seconds LongestLead{5}; // how far a client's clock may be ahead
    {
        // Work that has already ended by a clock 5 seconds ahead is finished here first, so that a
        // deed which builds on it isn't too early.
        const OtherTime time(LongestLead);
        village->VillageController->VillageBuildingsController->Tick();
    }
    {
        // The lead is negative after the end of a day. If LongestWay were 10 seconds and the day
        // ended at 00:00:00, a message handled at 00:00:04 would get a lead of -14 seconds, and
        // the deed would see 23:59:50.
        const OtherTime time(hasJustEnded ? day.End - LongestWay - GameTime() : LongestLead);
        deed(*village);
    }
    // Exchanges the parts back before Save; otherwise yesterday's state would be stored as
    // today's. What the deed changed in them is now in day, which is kept below for the next late
    // message.
    swap();
    Save(account, *village);
    m_lastDays[account] = std::move(day);
}

void OpenVillages::Save(int32_t account, HostVillage& village) {
    village.TellCounts();
    village.LastKept = base::Clock::Device().Elapsed();
    if (m_accounts->Find(account).value_or(Account()).Info.IsCleared) return; // deleted, about to leave
    m_stored->Save(account, village.Packed());
    m_notes.Put(account, village.Notes);
}

void OpenVillages::Close(int32_t account) {
    m_open.erase(account);
    m_lastDays.erase(account);
}

void OpenVillages::Forget(int32_t account) {
    m_stored->Forget(account);
    m_notes.Remove(account);
}

// ---- Battles, and decisions of others

void OpenVillages::TellResults(HostVillage& village, const BXList<Contests::Result>& results) {
    if (results.empty()) return;
    for (const auto& result : results) village.ChallengeController->UpdateChallengeResult(result);
    village.Tell<BX::Challenges::Core::CmdUpdateChallengesResultsDesc>(
        [&](auto& message) { message.ChallengesResultsDescs = results; });
}

/// For challenges, a battle counts at the time when it was fought, even if the player returns after their end.
void OpenVillages::Book(const VillageActionDesc& action) {
    const auto* battle = dynamic_cast<const VillageActionBattleEndData*>(action.Data.Get());
    const bool isHere = m_clients->IsHere(action.AccountID);
    // Has to be read before AddBattle changes the standings. The loop below keeps just the first
    // result of each challenge, so a second battle during the same absence doesn't overwrite what
    // the player saw last.
    const auto before = battle && !isHere ? m_contests->Of(action.AccountID) : ChallengesInitDesc();
    const auto results = battle ? m_contests->AddBattle(action.AccountID, *battle) : BXList<Contests::Result>();
    In(action.AccountID, [&](HostVillage& village) {
        if (!isHere) {
            village.Notes.Actions.Add(action);
            auto& seen = village.Notes.SeenResults;
            for (const auto& [challenge, result] : before.Challenges)
                if (result && !seen.Exists([&](const auto& one) { return one.ChallengeID == result->ChallengeID; }))
                    seen.Add(*result);
            return;
        }
        village.Book(action);
        TellResults(village, results);
    });
}

void OpenVillages::BookWaiting(HostVillage& village) {
    // Emptied before the actions are applied, so a second call finds nothing to book twice.
    const auto actions = std::exchange(village.Notes.Actions, {});
    village.Notes.SeenResults.Clear();
    for (const VillageActionDesc& action : actions) village.Book(action);
    if (!actions.empty()) TellResults(village, village.ChallengeController->ChallengesResults().Values()); // for tasks
}

/// The client has already deducted what the player pays. What the player receives becomes a bonus, so that the client
/// is notified.
bool OpenVillages::ChangeResource(int32_t account, ResourceType type, int32_t count) {
    if (count >= 0) {
        In(account, [&](HostVillage& village) {
            village.Leave("Clan", {MoneyReward(type, count)}, ReasonType::ClanGold);
            village.TellChests();
        });
        return true;
    }
    return In(account, [&](HostVillage& village) {
        VillageController& owner = *village.VillageController;
        return owner.HasResourceCount(type, -count) &&
               owner.ChangeResourceCount(type, count, ResourceChangeReason::Clan);
    });
}

}
