/*
 * Answers battles, texts and widgets from the session of the logged-in player, and passes on what
 * they report. It keeps no copy of the village: answers are read from the session's controllers at
 * the time of the call. The constructor also subscribes to the tutorial and raises its two events
 * again as its own, so listeners needn't know the TutorialController.
 */
#include "client/village/VillageForOthers.h"

#include "client/battle/session/HostLog.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/deeds/TaskDeeds.h"
#include "logging/AotLog.h"
#include "protocol/battle/BroughtIntoBattle.h"
#include "village/session/TutorialController.h"
#include "village/tasks/TaskController.h"

VillageForOthers::VillageForOthers(VillageSessionClient& session) : m_session(session) {
    // The controller is dereferenced here, so it must exist before this object is made.
    auto& tutorial = *session.TutorialController;
    m_subscriptions.Add(tutorial.EventPackageFinished,
                        [this](int32_t package) { EventPackageFinished.SafeInvoke(package); });
    m_subscriptions.Add(tutorial.EventTutorialScreenPlay, [this](int32_t package, int32_t screen) {
        EventTutorialScreenPlay.SafeInvoke(package, screen);
    });
}

// ---- Data for battles

IBattleVillage::Player VillageForOthers::LocalPlayer() const {
    // Collected anew on each call, so a changed name or battle pass is included. SeasonController
    // and its BattlePassController must not be null.
    return {.AccountID = m_session.PlayerDesc.AccountID,
            .Name = m_session.PlayerDesc.Name,
            .IsBattlePassPremium = m_session.SeasonController->BattlePassController->IsPremium(),
            .GameplayInfo = BroughtIntoBattle(m_session)};
}

int32_t VillageForOthers::SeasonNumber() const { return m_session.SeasonController->SeasonNumber(); }
int32_t VillageForOthers::LeagueNumber() const { return m_session.LeagueController().LeagueNumber(); }

void VillageForOthers::OnBattleFinished(const ZR_Core::Analytics::BattleResultCalculator& results) {
    const auto& battle = results.BattleResultDesc;
    Aldermoor::Logging::AotLog::Information("The battle has ended: {Reason}, team 1 won: {Team1}, team 2 won: {Team2}.",
                                            results.BattleEndReason(), battle.Team1Win, battle.Team2Win);
    // The end of a battle in another mode is just logged here. The winner isn't checked, so a lost
    // training is finished too.
    if (battle.BattleMode == BattleMode::Training) Deeds::FinishTraining();
}

const VillageSessionBase& VillageForOthers::Village() const { return m_session; }
void VillageForOthers::SendLogEventToHost(const std::string& name, const std::string& key, const std::string& value) {
    // HostLog takes a list of pairs, so the single pair is wrapped in one. The pointer is valid
    // only as long as the caller's key.
    HostLog::SendLogEventToHost(name, {{key.c_str(), value}});
}
void VillageForOthers::ShowAdError() { m_session.VillageCompleteProcessClient->ShowAdError(); }

// ---- The player's progress

bool VillageForOthers::IsFirstTutorialPackagePlaying() const {
    return m_session.TutorialController->IsFirstTutorialPackagePlaying();
}
bool VillageForOthers::IsPackageCompletedOrInProgress(int32_t packageID, bool includeInProgress) const {
    return m_session.TutorialController->IsPackageCompletedOrInProgress(packageID, includeInProgress);
}
int32_t VillageForOthers::GetTaskRepeatCount(int32_t taskID) const {
    return m_session.TaskController->GetTaskRepeatCount(taskID);
}
