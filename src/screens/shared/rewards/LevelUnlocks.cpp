#include "screens/shared/rewards/LevelUnlocks.h"

#include "app/texts/StringExt.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "game/data/metagame/BattleResults.h"

std::vector<ArenaType> LevelUnlocks::GetUnlockedArenas(int32_t level, int32_t previousLevel) {
    std::vector<ArenaType> arenas;
    for (const ArenaType arena : ZR::MetagameService::ArenaTypesEnabled()) {
        const int32_t required = Balance().BattleSettings[arena]->LevelRequired;
        if (required > previousLevel && required <= level && !ZR::MetagameService::IsDevelopmentOnly(arena))
            arenas.push_back(arena);
    }
    return arenas;
}

std::string LevelUnlocks::GetLevelText(int32_t level, int32_t previousLevel) {
    const auto arenas = GetUnlockedArenas(level, previousLevel);
    std::string names;
    for (const ArenaType arena : arenas)
        names += (names.empty() ? "" : ", ") + StringExt::Translate(base::EnumText(arena));
    const std::string levelText = StringExt::SetMessageArgs(StringExt::Translate("lbl_level_reached"), level);
    if (arenas.empty()) return levelText;
    return levelText + " " +
           StringExt::SetMessageArgs(StringExt::Translate(arenas.size() == 1 ? "lbl_new_arena" : "lbl_new_arenas"),
                                     names);
}

std::string LevelUnlocks::GetFameText(int32_t fame) {
    const int32_t previousLevel = Village().Level();
    const int32_t level = Balance().GetPlayerLevelByPoints(Village().BattlePoints() + fame);
    return level > previousLevel ? GetLevelText(level, previousLevel) : "";
}
