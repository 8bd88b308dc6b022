#pragma once

#include "base/DateTime.h"
#include "base/Object.h"
#include "core/events/Event.h"

/// How long the player has been searching for a battle, and how long they are banned from searching after a battle was
/// cancelled because of them. Uses the time of the servers.
class BattleQueueController : public base::Object {
public:
    static constexpr int32_t AdvancedTimeSyncError = 2; ///< in seconds, added to the league's minimum waiting time

    // DateTime::MinValue if there is no such time.
    base::DateTime StartTime;         ///< of the search
    base::DateTime AdvancedQueueTime; ///< from then on, the search is considered long; never (MaxValue) for newcomers
    base::DateTime PenaltyEndTime;
    ActionNative<> EventPenaltyStateChanged;

    bool IsPenaltyActive() const;
    bool IsAdvancedTimeActive() const;

    void Tick();
    void StartQueue();
    void ApplyPenalty();
    /// Takes over the penalty that the village host has saved. A penalty that has expired changes nothing.
    void SyncPenalty(base::DateTime endTime);

private:
    void SetPenalty(base::DateTime endTime);
};
