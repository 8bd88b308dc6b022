#pragma once

#include "core/utils/Singleton.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/respawn/CharacterRespawnData.h"
#include "net/core/CmdDesc.h"
#include "protocol/core/AsyncController.h"

namespace ZR_MultiplayerCore {

/// The log layers of the game's messages.
struct LogLayers {
    static constexpr std::string_view LogLayerLS = "LS"; ///< not used at the moment
    static constexpr std::string_view LogLayerAsyncController = "AC";
};

/// The client's copy of an online battle, or the replay of one. It also runs async controllers, and ends some time
/// after the fight.
class MultiPlayerSessionBase : public BattleSessionBase {
public:
    using BattleSessionBase::BattleSessionBase;

    AsyncControllerContainer AsyncContainer;

    void Init() override;
    void DeInit() override;
    void Tick() override;
    void BattleFinishing() override { SetSessionState(BattleSessionState::BattleFinishing); }
    /// Ends the battle immediately.
    void BattleFinish();

protected:
    void TickBattleFinishing() override;

private:
    float m_finishingTime = 0; // seconds until the battle ends
};

/// Access to the client's current online battle.
struct IMultiplayerManager {
    virtual ~IMultiplayerManager() = default;
    /// Sends the command to the battle host.
    virtual void SendCmd(base::Ref<BX::Network::CmdDesc> command) = 0;
    /// Null outside of a battle.
    virtual base::Ptr<MultiPlayerSessionBase> MPSession() const = 0;
};

/// Loads the resources of a character before it appears, and notifies the battle host.
class ResourcesPreparingController : public AsyncController {
public:
    explicit ResourcesPreparingController(ZR_Core::CharacterRespawnData respawnData);

    const ZR_Core::CharacterRespawnData RespawnData;

    void Init() override;

private:
    static constexpr int32_t MaxTries = 3;

    void AssignSlot();
    void Prepare();
    void OnPrepared(bool successfully);

    const bool m_levelLoading; // this client is still joining, so there is no previous character to remove
    int32_t m_tries = 0;
};

}
