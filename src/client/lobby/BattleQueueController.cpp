#include "client/lobby/BattleQueueController.h"

#include "app/profile/Profile.h"
#include "base/Clock.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "game/balance/BalanceManager.h"
#include "logging/AotLog.h"
#include "village/session/GameTime.h"
#include "village/session/SeasonControllers.h"

bool BattleQueueController::IsPenaltyActive() const {
    return PenaltyEndTime != base::DateTime::MinValue && GameTime() < PenaltyEndTime;
}
/// True once the search for a battle is considered long.
bool BattleQueueController::IsAdvancedTimeActive() const { return GameTime() > AdvancedQueueTime; }

void BattleQueueController::Tick() {
    if (PenaltyEndTime != base::DateTime::MinValue && !IsPenaltyActive()) SetPenalty(base::DateTime::MinValue);
}

void BattleQueueController::ApplyPenalty() { SetPenalty(GameTime().AddSeconds(Rules().LobbyPunishmentForCancelGame)); }

void BattleQueueController::SyncPenalty(base::DateTime endTime) {
    const base::DateTime now = GameTime();
    Aldermoor::Logging::AotLog::Information(
        "Syncing penalty! Time controller: {Now} Time normal: {Device} Penalty end: {End}", now,
        base::Clock::Device().UtcNow(), endTime);
    if (now < endTime) SetPenalty(endTime);
}

void BattleQueueController::SetPenalty(base::DateTime endTime) {
    PenaltyEndTime = endTime;
    EventPenaltyStateChanged.SafeInvoke();
}

void BattleQueueController::StartQueue() {
    StartTime = GameTime();
    const auto league = PlayerLeague().League();
    const bool isRated = Profile::Instance().SelectedStorage.SelectedBattleMode == BattleMode::Rating;
    const int32_t wait = isRated ? league->MinTimeForRatedBattleAwait : league->MinTimeForBattleAwait;
    AdvancedQueueTime =
        league->IsNovice() ? base::DateTime::MaxValue : StartTime.AddSeconds(wait + AdvancedTimeSyncError);
}
