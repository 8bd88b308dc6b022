#pragma once

#include "base/DateTime.h"
#include "base/Object.h"
#include "core/events/Event.h"

/// How long the player searches for a battle, and may not because he has spoilt one. On the clock of the servers.
class BattleQueueController : public base::Object {
public:
    static constexpr int32_t AdvancedTimeSyncError = 2; ///< seconds more than the league's least wait

    // The first day there is, where there is no such time.
    base::DateTime StartTime;         ///< of the search
    base::DateTime AdvancedQueueTime; ///< from then on it takes long
    base::DateTime PenaltyEndTime;
    ActionNative<> EventPenaltyStateChanged;

    bool IsPenaltyActive() const;
    bool IsAdvancedTimeActive() const;

    void Tick();
    void StartQueue();
    void ApplyPenalty();
    /// Takes the penalty that the village's host remembers. One that is over changes nothing.
    void SyncPenalty(base::DateTime endTime);

private:
    void SetPenalty(base::DateTime endTime);
};
