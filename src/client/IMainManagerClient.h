#pragma once

#include "app/launch/MainManagerBase.h"
#include "app/launch/ZRApplication.h"
#include "client/IBattleSessionClient.h"

namespace ZR_Client {

class ClientWorkflow;

/// The parts of the main manager that only the client has.
struct IMainManagerClient : Vevozu::Engine::MainManagerCore {
    /// The current battle, as screens need it. Throws an exception outside of battles.
    virtual base::Ptr<IBattleSessionClient> SessionClient() const = 0;
    virtual base::Ptr<::InputController> InputController() const = 0;
    virtual ClientWorkflow& Workflow() const = 0;
    /// True until the village's intro has started or been skipped.
    virtual bool NeedVillageIntroShow() const = 0;
};

}

/// The client's access to its main manager.
struct MainManager : BX::Core::SingletonManual<ZR_Client::IMainManagerClient> {
    /// True from the main manager's InitAsync to its DisposeAsync.
    static bool Inited() { return bool(Instance()); }
    static constexpr bool IsClient() { return ZRApplication::IsClient(); }
    static constexpr bool IsRendererEnabled() { return ZRApplication::IsRendererEnabled(); }
    static constexpr bool SocialEnable = true;
};

// The client's parts of the current battle. Only valid during a battle.
inline IBattleSessionClient& BattleClient() { return *MainManager::Instance()->SessionClient(); }
inline InputController& PlayerInput() { return *MainManager::Instance()->InputController(); }
