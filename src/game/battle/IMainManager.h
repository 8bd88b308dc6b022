#pragma once

#include "core/utils/Singleton.h"
#include "game/battle/Forward.h"
#include "game/data/kinds/States.h"

#include <string>

namespace ZR_Core {
struct BattleSettingsDesc;
}

namespace ZR_Core::Interfaces {

/// The game logic's interface to the program that runs it. SingletonManual<IMainManager> is empty while the program
/// starts, restarts or shuts down.
struct IMainManager {
    virtual ~IMainManager() = default;

    virtual GameState CurrentGameState() const = 0;

    // These say where the logic of the current battle runs. One side makes the decisions and draws the random numbers;
    // all others follow.

    /// True if this program runs the logic for all players of an online battle.
    virtual bool IsHost() const = 0;
    /// True if this program makes the decisions.
    virtual bool IsLocalBattleLogic() const = 0;
    virtual bool IsRemoteBattleLogic() const = 0;
    /// True if the battle is a recording. Its logic doesn't run anywhere, but counts as remote.
    virtual bool IsReplay() const = 0;

    // The current battle. Don't call these functions outside of a battle: check CurrentGameState() first.
    virtual base::Ptr<BattleSessionBase> Session() const { return {}; }
    virtual base::Ptr<::BattleController> BattleController() const { return {}; }
    virtual base::Ptr<ISceneController> SceneController() const { return {}; }
    virtual base::Ptr<const BattleSettingsDesc> BattleSettings() const { return {}; }

    /// Reports an error that should never occur. The game continues.
    virtual void SaveClientCrashLog(const std::string& log) = 0;

    // Developer switches.
    bool IsDeveloperMode = false;
    bool Disable = false; ///< freezes the battle on this machine
};

}

using ZR_Core::Interfaces::IMainManager;

/// The running program.
inline IMainManager& GameProgram() { return *BX::Core::SingletonManual<IMainManager>::Instance(); }

// The current battle. Only call these during a battle.
inline BattleSessionBase& Session() { return *GameProgram().Session(); }
inline BattleController& Battle() { return *GameProgram().BattleController(); }
