/*
 * Connects battles, reminders, texts and widgets with the session of the player. Questions are
 * answered from the session's controllers at the time of the call, and reports such as a finished
 * battle or a failed advert are passed on to the code that deals with them. VillageSessionClient
 * makes this object after the village has been filled and releases it first at logout, so its
 * methods can rely on the controllers without checking them.
 */
#include "client/village/VillageServices.h"

#include "client/battle/session/HostLog.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/actions/TaskActions.h"
#include "logging/AotLog.h"
#include "protocol/battle/BattleLoadout.h"
#include "village/session/TutorialController.h"
#include "village/tasks/TaskController.h"

VillageServices::VillageServices(VillageSessionClient& session) : m_session(session) {
    auto& tutorial = *session.TutorialController;
    // The tutorial's events are raised again under this object, so that listeners depend on its
    // interface and not on the TutorialController. The handlers capture this, so the subscriptions
    // belong to the object.
    m_subscriptions.Add(tutorial.EventPackageFinished,
                        [this](int32_t package) { EventPackageFinished.SafeInvoke(package); });
    m_subscriptions.Add(tutorial.EventTutorialScreenPlay, [this](int32_t package, int32_t screen) {
        EventTutorialScreenPlay.SafeInvoke(package, screen);
    });
}

// ---- Data for battles

IBattleVillage::Player VillageServices::LocalPlayer() const {
    // Nothing is cached: the loadout is made from the current village on each call, so later
    // changes in the village show up only in a new call.
    return {.AccountID = m_session.PlayerDesc.AccountID,
            .Name = m_session.PlayerDesc.Name,
            .IsBattlePassPremium = m_session.SeasonController->BattlePassController->IsPremium(),
            .GameplayInfo = MakeBattleLoadout(m_session)};
}

int32_t VillageServices::SeasonNumber() const { return m_session.SeasonController->SeasonNumber(); }
int32_t VillageServices::LeagueNumber() const { return m_session.LeagueController().LeagueNumber(); }

void VillageServices::OnBattleFinished(const ZR_Core::Analytics::BattleResultCalculator& results) {
    const auto& battle = results.BattleResultDesc;
    Aldermoor::Logging::AotLog::Information("The battle has ended: {Reason}, team 1 won: {Team1}, team 2 won: {Team2}.",
                                            results.BattleEndReason(), battle.Team1Win, battle.Team2Win);
    // Training is the one mode that has a consequence here, whichever team won.
    if (battle.BattleMode == BattleMode::Training) PlayerActions::FinishTraining();
}

// ---- Reminders and adverts

const VillageSessionBase& VillageServices::Village() const { return m_session; }
void VillageServices::SendLogEventToHost(const std::string& name, const std::string& key, const std::string& value) {
    // The c_str() pointer belongs to the caller's string, so it may be used only until this call
    // returns.
    HostLog::SendLogEventToHost(name, {{key.c_str(), value}});
}
// Adds a pop-up to the queue of the village, so it may appear later than this call.
void VillageServices::ShowAdError() { m_session.VillageCompleteProcessClient->ShowAdError(); }

// ---- The player's progress

bool VillageServices::IsFirstTutorialPackagePlaying() const {
    return m_session.TutorialController->IsFirstTutorialPackagePlaying();
}
bool VillageServices::IsPackageCompletedOrInProgress(int32_t packageID, bool includeInProgress) const {
    return m_session.TutorialController->IsPackageCompletedOrInProgress(packageID, includeInProgress);
}
int32_t VillageServices::GetTaskRepeatCount(int32_t taskID) const {
    return m_session.TaskController->GetTaskRepeatCount(taskID);
}
