#pragma once

#include "core/utils/Singleton.h"
#include "game/battle/Forward.h"
#include "game/data/kinds/States.h"

#include <string>

namespace ZR_Core {
struct BattleSettingsDesc;
}

namespace ZR_Core::Interfaces {

/// What the game's logic asks of the program that runs it. SingletonManual<IMainManager> has none while the program
/// starts, restarts or ends.
struct IMainManager {
    virtual ~IMainManager() = default;

    virtual GameState CurrentGameState() const = 0;

    // Where the logic of the present battle runs. Somebody has to draw lots and decide, and all others follow.

    /// In this program, for other players too.
    virtual bool IsHost() const = 0;
    virtual bool IsLocalBattleLogic() const = 0;
    virtual bool IsRemoteBattleLogic() const = 0;
    /// Nowhere: the battle was recorded.
    virtual bool IsReplay() const = 0;

    // The present battle. Outside of one nobody may ask: see CurrentGameState().
    virtual base::Ptr<BattleSessionBase> Session() const { return {}; }
    virtual base::Ptr<::BattleController> BattleController() const { return {}; }
    virtual base::Ptr<ISceneController> SceneController() const { return {}; }
    virtual base::Ptr<const BattleSettingsDesc> BattleSettings() const { return {}; }

    /// Reports something that should never happen to the makers of the game, which goes on.
    virtual void SaveClientCrashLog(const std::string& log) = 0;

    // Switches of developers.
    bool IsDeveloperMode = false;
    bool Disable = false; ///< the picture of the battle stands still
};

}

using ZR_Core::Interfaces::IMainManager;

/// The one of this program.
inline IMainManager& Main() { return *BX::Core::SingletonManual<IMainManager>::Instance(); }

// The present battle, while there is one.
inline BattleSessionBase& Session() { return *Main().Session(); }
inline BattleController& Battle() { return *Main().BattleController(); }
