#include "client/workflow/MainManager.h"

#include "app/profile/Profile.h"
#include "app/singletons/EndSafely.h"
#include "client/connection/BattleHost.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/selection/InputRenderer.h"
#include "client/workflow/SharedRendererWorkflow.h"
#include "core/utils/CallIfRegistered.h"
#include "engine/routine/Time.h"
#include "game/battle/session/TimeManager.h"
#include "logging/AotLog.h"
#include "services/social/SocialNetwork.h"
#include "services/support/LogEventController.h"

namespace ZR_EngineLauncher::Client {

using Aldermoor::Logging::AotLog;
using Duskel::Async::Task;
using ZR_Client::SharedRendererWorkflow;

// ---- Start and end

Task<> MainManager::InitAsync() {
    co_await m_workflow->HandlePreloadedState();
    co_await MainManagerBase::InitAsync();
    co_await SharedRendererWorkflow::InitSharedAsync(this);
    AotLog::Information("The game's server is {Server}.", Profile::Instance().AuthenticationSettings.ApiGatewayUrl());
    co_await m_workflow->InitClientAsync();
}

Task<> MainManager::DisposeAsync() {
    co_await m_workflow->DisposeClientAsync();
    co_await SharedRendererWorkflow::DisposeSharedAsync();
    co_await MainManagerBase::DisposeAsync();
}

Task<> MainManager::OnApplicationQuitAsync() {
    EventApplicationQuit.SafeInvoke();
    Profile::FreeInstance(); // saves the profile, including changes by the handlers of this event
    co_await m_workflow->StopReplay();
    // The battle's characters hold references to each other, so they wouldn't be deleted otherwise.
    ZR_Client::EndSafely([this] { m_workflow->EndBattle(); });
    if (MultiPlayerManager::Inited()) co_await MultiPlayerManager::Instance().StopConnection();
    LogEventController::FreeInstance(); // last, so that its logs include the steps above
}

// ---- Every frame

void MainManager::Tick() {
    TimeManager::DeltaTime = engine::Time::FrameTime();
    TimeManager::Time = float(engine::Time::Game());
    if (MultiPlayerManager::Inited()) MultiPlayerManager::Instance().Tick();
    CallIfRegistered(&IAppleAuthorization::Update);
    if (IsSingleOrTutorialBattle(CurrentGameState())) // or a replay
        Session()->Tick();
    else if (CurrentGameState() != GameState::MPBattle)
        return;
    if (auto* renderer = BattleRenderer::TryInstance()) renderer->Tick();
    if (auto* renderer = InputRenderer::TryInstance()) renderer->Tick();
}

void MainManager::LateTick() {
    if (MultiPlayerManager::Inited()) MultiPlayerManager::Instance().LateTick();
    if (IsSingleOrTutorialBattle(CurrentGameState()))
        Session()->LateTick();
    else if (CurrentGameState() != GameState::MPBattle)
        return;
    if (auto* renderer = BattleRenderer::TryInstance()) renderer->LateTick();
}

// ---- The current battle

bool MainManager::IsRemoteBattleLogic() const {
    return IsReplay() || CurrentGameState() == GameState::MPBattleLoading || CurrentGameState() == GameState::MPBattle;
}

bool MainManager::IsReplay() const {
    return CurrentGameState() == GameState::ReplayBattleLoading || CurrentGameState() == GameState::ReplayBattle;
}

base::Ptr<BattleSessionBase> MainManager::Session() const {
    if (CurrentGameState() <= GameState::Village) // outside of battles
        throw base::Exception("Unknown CurrentGameState " + base::EnumText(CurrentGameState()));
    if (IsReplay()) return m_workflow->ReplaySession.Get();
    if (!IsRemoteBattleLogic()) return m_workflow->TutorialSession.Get();
    const auto host = MultiPlayerManager::Inited() ? MultiPlayerManager::Instance().BattleHost() : nullptr;
    return host ? host->CurSession.Get() : nullptr;
}
base::Ptr<IBattleSessionClient> MainManager::SessionClient() const {
    return dynamic_cast<IBattleSessionClient*>(Session().Get());
}
base::Ptr<::BattleController> MainManager::BattleController() const {
    return Session() ? Session()->BattleController : nullptr;
}
base::Ptr<ISceneController> MainManager::SceneController() const {
    return Session() ? Session()->SceneController : nullptr;
}
base::Ptr<const ZR_Core::BattleSettingsDesc> MainManager::BattleSettings() const {
    return Session() ? &Session()->BattleSettings() : nullptr;
}
base::Ptr<::InputController> MainManager::InputController() const {
    return SessionClient() ? SessionClient()->InputController() : nullptr;
}

}
