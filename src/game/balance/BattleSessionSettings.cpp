/*
 * Turns a battle's mods into a settings record by writing them as a JSON object and reading that
 * over a copy of the arena's settings. The constructor does this once, so the result is fixed for
 * the battle.
 */
#include "game/balance/BattleSessionSettings.h"

#include "base/Errors.h"
#include "core/serialization/JsonSerializer.h"

namespace ZR_Core {

namespace {
/// The name of the settings member that a mod overrides.
const char* ModProperty(BattleModType type) {
    switch (type) {
    case BattleModType::CharacterCount: return "MaxCharactersPerPlayer";
    case BattleModType::PlayerCount: return "MaxPlayersPerTeam";
    case BattleModType::RespawnTime: return "RespawnTime";
    case BattleModType::RespawnTimeWithoutDrakkar: return "RespawnTimeWithoutDrakar";
    case BattleModType::GlyphsDisabled: return "GlyphUsageDisabled";
    case BattleModType::LootDisabled: return "LootDropsDisabled";
    case BattleModType::TimeToStartBattle: return "TimeToStartBattle";
    }
    throw base::ArgumentOutOfRangeException("ModType");
}

BalanceRecord<BattleSettingsDesc> ApplyMods(const std::optional<BattleModsArenaDesc>& mods,
                                            const BalanceRecord<BattleSettingsDesc>& settings) {
    if (!mods) return settings;
    base::Json changes = base::Json::Object();
    for (const BattleModDesc& mod : mods->Mods) changes.Set(ModProperty(mod.ModType), mod.ModValue);
    // Records are shared and immutable, so the mods go into a copy. Only the members named in the
    // JSON are meant to change; the rest keep the arena's values.
    BattleSettingsDesc modded = *settings;
    return MakeRecord(std::move(JsonSerializer::Populate(modded, changes.ToString())));
}
}

// Modded is computed from Original and Mods, so it must stay declared after both: members are
// initialized in declaration order.
BattleSessionSettings::BattleSessionSettings(BalanceRecord<BattleSettingsDesc> battleSettings, ::BattleMode battleMode,
                                             std::optional<BattleModsArenaDesc> modSettings)
    : ArenaType(battleSettings->ArenaType), BattleMode(battleMode), Original(std::move(battleSettings)),
      Mods(std::move(modSettings)), Modded(ApplyMods(Mods, Original)) {}

}
