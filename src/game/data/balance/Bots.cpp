/*
 * Registers the records for bots and matchmaking, some with a database table, and selects the
 * settings for generating bots in an arena.
 */
#include "game/data/balance/Bots.h"

#include "base/Describe.h"

namespace ZR_Core {

DESCRIBE(BotGeneratorMightSettings, MinMightForLeague, MaxMightRange, PayingHandicapEnabled)
DESCRIBE(BattleLevelDesc::NPCSettings, Damage, Health)
DESCRIBE(BattleLevelDesc, DifficultyType, BotDifficulty, NPCSetup, BotGeneratorMightSettings)

DESCRIBE(BotGenerationDifficultyDesc::GenerationSettings, CharacterCount, PremiumChancePerCharacter,
         IgnoredCharacterTypes)
DESCRIBE(BotGenerationDifficultyDesc::ArenaSettings, ArenaType, GenerationSettings)
DESCRIBE(BotGenerationDifficultyDesc, DifficultyType, DefaultSettings, ArenaSpecificSettings)

const BotGenerationDifficultyDesc::GenerationSettings&
BotGenerationDifficultyDesc::FindGenerationSettings(ArenaType arenaType) const {
    // The first entry for the arena counts; later duplicates are ignored.
    const ArenaSettings* arena =
        ArenaSpecificSettings.Find([&](const ArenaSettings& settings) { return settings.ArenaType == arenaType; });
    // An entry whose settings are empty falls back to the defaults as if it didn't exist. One
    // created in code starts with settings of zero characters, which do replace the defaults. The
    // reference points into this object and is valid only while its settings stay unchanged.
    return arena && arena->GenerationSettings ? *arena->GenerationSettings : DefaultSettings;
}

DESCRIBE(BotNurseryCharacterDesc, CharacterType, CharactersCount, Ability1Enable, Ability2Enable)
DESCRIBE(BotNurseryBattleDesc, Characters)

DESCRIBE(BotNameDesc, Table("game_settings.bot_names"), Column(Name, "bn_name Text key"))
DESCRIBE(BotMetascoreToTrophiesDesc, Table("game_settings.bot_metascore_to_trophies"),
         Column(Metascore, "bmtt_metascore Integer key"), Column(Trophies, "bmtt_trophies Integer"))
DESCRIBE(MatchmakingLevelDesc, Table("game_settings.matchmaking_levels"), Column(Level, "ml_level Integer key"),
         Column(MinTrophies, "ml_min_trophies Integer"), Column(MaxTrophies, "ml_max_trophies Integer"))

DESCRIBE(BehaviourParamsBalanceDesc, BehaviourType, FloatParams, IntParams, BoolParams)

}
