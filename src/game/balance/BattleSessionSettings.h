#pragma once

#include "game/balance/BalanceRecords.h"
#include "game/data/balance/BattleBalance.h"

namespace ZR_Core {

/// The rules of one battle: the settings of its arena with the mods applied.
class BattleSessionSettings : public base::Object {
public:
    /// Throws if a mod has a value that isn't valid for its setting.
    BattleSessionSettings(BalanceRecord<BattleSettingsDesc> battleSettings, ::BattleMode battleMode,
                          std::optional<BattleModsArenaDesc> modSettings);

    const ::ArenaType ArenaType;
    const ::BattleMode BattleMode;
    const BalanceRecord<BattleSettingsDesc> Original;
    const std::optional<BattleModsArenaDesc> Mods;
    const BalanceRecord<BattleSettingsDesc> Modded; // same as Original if there are no mods
};

}
