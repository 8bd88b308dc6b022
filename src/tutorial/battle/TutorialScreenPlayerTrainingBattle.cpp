/*
 * Once the step that waits for the end of the battle has finished, this code calculates the result
 * on the client, stores it in _tutorialBattleData and logs it, and only then lets the base class
 * handle the finished step. FinishAsync later hands the stored data to the tutorial manager. The
 * data is thus the link between the two ends of the screen: SetResult fills it, and both SendEvent
 * and FinishAsync read it, so SetResult has to run first.
 */
#include "tutorial/battle/TutorialScreenPlayerTrainingBattle.h"

#include "base/Describe.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/battle/session/HostLog.h"
#include "game/battle/IMainManager.h"
#include "game/battle/score/BattleResultCalculator.h"
#include "game/battle/session/BattleSessionBase.h"
#include "net/core/CmdDesc.h"
#include "tutorial/steps/ITutorialManager.h"

DESCRIBE(WaitFinishBattleTutorialAction, Base<WaitUntilStep>)
DESCRIBE(TutorialScreenPlayerTrainingBattle, Base<TutorialScreenPlayer>)

bool WaitFinishBattleTutorialAction::IsDone() {
    // Either condition is enough: the session can finish while the player still has heroes, and
    // the player can lose the last one while the session is still running.
    return Session().SessionState() == BattleSessionState::BattleFinished ||
           LocalHeroTracker::AreAllDead(Session().AccountID());
}

void TutorialScreenPlayerTrainingBattle::OnFinishedTutorialAction(TutorialAction& action) {
    // The cast picks out the one step that ends the battle. Other steps go straight to the base
    // class and leave the stored result alone.
    if (dynamic_cast<WaitFinishBattleTutorialAction*>(&action)) {
        // This has to precede SendEvent, which dereferences the optional without checking it.
        SetResult();
        SendEvent();
    }
    TutorialScreenPlayer::OnFinishedTutorialAction(action);
}

Duskel::Async::FireAndForget TutorialScreenPlayerTrainingBattle::FinishAsync(bool force) {
    // Without a tutorial manager the coroutine ends and does nothing. If the screen finishes
    // before the waiting step has, the optional is passed on as nullopt.
    if (const auto tutorial = Tutorial())
        co_await tutorial->FinishTutorialScreenAsync(*this, force, _tutorialBattleData);
}

/// Like the result of a battle on a host, but without the league's bonus for the first victories of the day.
void TutorialScreenPlayerTrainingBattle::SetResult() {
    const int32_t account = Session().AccountID();
    BXDictionary<int32_t, int32_t> victoriesToday;
    // The highest possible count puts the account beyond any daily limit, so no victory counts as
    // one of the first of the day.
    victoriesToday.Add(account, std::numeric_limits<int32_t>::max());
    ZR_Core::Analytics::BattleResultCalculator results(Session(), *Battle().StatisticsController,
                                                       /*isBattleWithRewards*/ true, victoriesToday);
    results.GenerateBattleResult(-1, -1, BX::Network::CmdDesc::Version); // no battle ID or balance version
    results.GeneratePlayersResults();
    // The reference cast throws std::bad_cast if the action holds another type of data. The
    // optional is assigned only after all three parts have been read, so a failure here leaves its
    // previous value in place.
    _tutorialBattleData = {.BattleResult = results.BattleResultDesc,
                           .PlayerBattleResult = results.PlayerData[account].Result,
                           .BattleEndData = dynamic_cast<const ZR_Core::VillageActionBattleEndData&>(
                               *results.BattleEndActions[account].Data)};
}

void TutorialScreenPlayerTrainingBattle::SendEvent() const {
    // The names are bound by position, in the order in which TutorialBattleData declares its
    // members. Reordering that struct would change what each name refers to.
    const auto& [battle, player, end] = *_tutorialBattleData;
    const ZR_Core::PlayerBattleRewardDesc& reward = end.BattleRewardDesc;
    const auto total = [&](ZR_Core::StatisticsActionType type) {
        // Find returns a null pointer for a statistic that has no entry. It is reported as 0, so
        // the event has the same keys after every battle.
        const int64_t* const value = end.DeltaStatistics.Find(type);
        return value ? *value : 0;
    };
    using enum ZR_Core::StatisticsActionType;
    // The values come from three places: the player's own result, the reward and statistics of the
    // end action, and the battle result with the scores of both teams.
    HostLog::SendLogEventToHost("single_battle_player_ended",
                                {{"win", reward.IsWon},
                                 {"account_level", player.AccountLevel},
                                 {"account_trophies", player.AccountTrophies},
                                 {"survived", player.Survived},
                                 {"drakkar_survived", player.DrakkarSurvived},
                                 {"received_valor", player.ReceivedValor},
                                 {"received_gold", player.ReceivedGold},
                                 {"received_silver", player.ReceivedSilver},
                                 {"received_trophies", player.ReceivedTrophies},
                                 {"received_materials", player.ReceivedMaterials},
                                 {"received_runes", player.ReceivedRunes},
                                 {"received_materials_sack", 0},
                                 {"received_runes_sack", 0},
                                 {"robbed_buildings", total(TotalRobbedBuildings)},
                                 {"killed_npc", total(TotalKilledNPC)},
                                 {"killed_players", total(TotalKills)},
                                 {"deaths", total(TotalDeaths)},
                                 {"drakkar_burns", total(TotalDrakarsBurns)},
                                 {"silver_reward", reward.BattleReward.Silver},
                                 {"silver_reward_premium", reward.BattleReward.PremiumBonusSilver},
                                 {"silver_reward_league", reward.LeagueReward.Silver},
                                 {"silver_looted", total(TotalLootSilver)},
                                 {"silver_robbed", total(TotalRobbedSilver)},
                                 {"gold_looted", total(TotalLootGold)},
                                 {"gold_robbed", total(TotalRobbedGold)},
                                 {"team_1_win", battle.Team1Win},
                                 {"team_2_win", battle.Team2Win},
                                 {"team_1_drakkar_score", battle.Team1DrakkarScore},
                                 {"team_2_drakkar_score", battle.Team2DrakkarScore},
                                 {"team_1_total_score", battle.Team1TotalScore},
                                 {"team_2_total_score", battle.Team2TotalScore},
                                 {"end_reason", base::EnumText(battle.EndReason)}});
}
