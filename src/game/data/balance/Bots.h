#pragma once

#include "base/Record.h"
#include "core/collections/BXDictionary.h"
#include "core/utils/IBalanceDesc.h"
#include "game/data/kinds/CharacterKinds.h"
#include "game/data/kinds/Metagame.h"

// Bots that replace players, and the strength of bots and villagers.

namespace ZR_Core {

ENUM(BotDifficultyType, int32_t, Easy, Normal, Hard)

/// Not used by any rule.
struct BotGeneratorMightSettings {
    int32_t MinMightForLeague = 0;
    int32_t MaxMightRange = 0;
    bool PayingHandicapEnabled = false;
    RECORD(BotGeneratorMightSettings)
};

/// The strength of a league's battles.
struct BattleLevelDesc {
    struct NPCSettings {
        int32_t Damage = 1000;
        int32_t Health = 1000;
        RECORD(NPCSettings)
    };
    BotDifficultyType DifficultyType = BotDifficultyType::Easy;
    /// The bots' strength in percent, by the players' average number of battles. The last value also applies to all
    /// higher numbers.
    BXList<int32_t> BotDifficulty;
    BXDictionary<NPCCharacterType, NPCSettings> NPCSetup;
    std::optional<ZR_Core::BotGeneratorMightSettings> BotGeneratorMightSettings;
    RECORD(BattleLevelDesc)
};

/// Which heroes the bots get at this difficulty.
class BotGenerationDifficultyDesc : public BX::Core::IBalanceDesc {
public:
    struct GenerationSettings {
        int32_t CharacterCount = 0;
        float PremiumChancePerCharacter = 0; // 0 to 1
        BXList<CharacterViewType> IgnoredCharacterTypes;
        GenerationSettings() {} // a defaulted constructor can't be used before BotGenerationDifficultyDesc is complete
        RECORD(GenerationSettings)
    };
    struct ArenaSettings {
        ::ArenaType ArenaType{};
        std::optional<BotGenerationDifficultyDesc::GenerationSettings> GenerationSettings =
            BotGenerationDifficultyDesc::GenerationSettings();
        RECORD(ArenaSettings)
    };
    BotDifficultyType DifficultyType = BotDifficultyType::Easy;
    GenerationSettings DefaultSettings;
    BXList<ArenaSettings> ArenaSpecificSettings;
    RECORD(BotGenerationDifficultyDesc)

    /// Returns the settings of the arena, or the default settings.
    const GenerationSettings& FindGenerationSettings(ArenaType arenaType) const;
};

struct BotNurseryCharacterDesc {
    CharacterViewType CharacterType{};
    int32_t CharactersCount = 0;
    bool Ability1Enable = false;
    bool Ability2Enable = false;
    RECORD(BotNurseryCharacterDesc)
};

/// The bots in one of a new player's first battles. Each bot gets these characters.
struct BotNurseryBattleDesc : BX::Core::IBalanceDesc {
    BXList<BotNurseryCharacterDesc> Characters;
    RECORD(BotNurseryBattleDesc)
};

struct BotNameDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "bot_names";
    std::string Name;
    RECORD(BotNameDesc)
};

struct BotMetascoreToTrophiesDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "bot_metascore_to_trophies";
    int32_t Metascore = -1;
    int32_t Trophies = -1;
    RECORD(BotMetascoreToTrophiesDesc)
};

/// The level of the bots' ships, from MinTrophies on. MaxTrophies has no effect.
struct MatchmakingLevelDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "matchmaking_levels";
    int32_t Level = 0;
    int32_t MinTrophies = 0;
    int32_t MaxTrophies = 0;
    RECORD(MatchmakingLevelDesc)
};

/// Values for the variables of a behaviour tree. Variables that the tree doesn't have are ignored.
struct BehaviourParamsBalanceDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "behaviour_params";
    std::string BehaviourType; // name of the behaviour tree
    BXDictionary<std::string, float> FloatParams;
    BXDictionary<std::string, int32_t> IntParams;
    BXDictionary<std::string, bool> BoolParams;
    RECORD(BehaviourParamsBalanceDesc)
};

}
