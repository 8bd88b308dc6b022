#pragma once

#include "app/launch/MainManagerBase.h"
#include "app/launch/ZRApplication.h"
#include "client/IBattleSessionClient.h"

namespace ZR_Client {

class ClientWorkflow;

/// What only the client's code asks of its main manager.
struct IMainManagerClient : Vevozu::Engine::MainManagerCore {
    /// The present battle as screens see it. Outside of one there is nothing to ask for: it throws.
    virtual base::Ptr<IBattleSessionClient> SessionClient() const = 0;
    virtual base::Ptr<::InputController> InputController() const = 0;
    virtual ClientWorkflow& Workflow() const = 0;
    /// Nobody has seen the village yet.
    virtual bool NeedVillageIntroShow() const = 0;
};

}

/// How the client's code reaches its main manager.
struct MainManager : BX::Core::SingletonManual<ZR_Client::IMainManagerClient> {
    /// False for callbacks that come before or after it.
    static bool Inited() { return bool(Instance()); }
    static constexpr bool IsClient() { return ZRApplication::IsClient(); }
    static constexpr bool IsRendererEnabled() { return ZRApplication::IsRendererEnabled(); }
    static constexpr bool SocialEnable = true;
};

// The client's parts of the present battle, while there is one.
inline IBattleSessionClient& BattleClient() { return *MainManager::Instance()->SessionClient(); }
inline InputController& PlayersInput() { return *MainManager::Instance()->InputController(); }
