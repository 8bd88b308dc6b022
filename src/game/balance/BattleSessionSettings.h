#pragma once

#include "game/balance/BalanceRecords.h"
#include "game/data/balance/BattleBalance.h"

namespace ZR_Core {

/// The rules of one battle: those of its arena, with what is different this time.
class BattleSessionSettings : public base::Object {
public:
    /// Throws for a mod whose value its setting can't take.
    BattleSessionSettings(BalanceRecord<BattleSettingsDesc> battleSettings, ::BattleMode battleMode,
                          std::optional<BattleModsArenaDesc> modSettings);

    const ::ArenaType ArenaType;
    const ::BattleMode BattleMode;
    const BalanceRecord<BattleSettingsDesc> Original;
    const std::optional<BattleModsArenaDesc> Mods;
    const BalanceRecord<BattleSettingsDesc> Modded; // the same as Original without mods
};

}
