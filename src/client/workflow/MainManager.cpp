#include "client/workflow/MainManager.h"

#include "app/loading/LoadingScreen.h"
#include "app/profile/Profile.h"
#include "app/sound/SoundManager.h"
#include "client/input/CursorController.h"
#include "logging/AotLog.h"

namespace ZR_EngineLauncher::Client {

using Aldermoor::Logging::AotLog;
using Duskel::Async::Task;

Task<> MainManager::InitAsync() {
    co_await MainManagerBase::InitAsync();
    co_await LoadingScreen::CreateInstanceAsync();
    co_await SoundManager::CreateInstanceAsync();
    co_await CursorController::CreateInstanceAsync();
    AotLog::Information("The game's server is {Server}.", Profile::Instance().AuthenticationSettings.ApiGatewayUrl());
    LoadingScreen::Instance().ShowLoadingScreenView();
}

Task<> MainManager::DisposeAsync() {
    co_await CursorController::DisposeInstanceAsync();
    co_await SoundManager::DisposeInstanceAsync();
    co_await LoadingScreen::DisposeInstanceAsync();
    Profile::FreeInstance();
    co_await MainManagerBase::DisposeAsync();
}

Task<> MainManager::OnApplicationQuitAsync() {
    Profile::FreeInstance();
    EventApplicationQuit.SafeInvoke();
    return {};
}

bool MainManager::IsRemoteBattleLogic() const {
    return IsReplay() || m_currentGameState == GameState::MPBattleLoading || m_currentGameState == GameState::MPBattle;
}

bool MainManager::IsReplay() const {
    return m_currentGameState == GameState::ReplayBattleLoading || m_currentGameState == GameState::ReplayBattle;
}

}
