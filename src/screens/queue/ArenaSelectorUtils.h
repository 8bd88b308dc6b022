#pragma once

#include "app/texts/Numbers.h"
#include "base/Format.h"
#include "game/data/metagame/BattleResults.h"

#include <cmath>

/// Which arenas the player sees, and where he may fight now.
struct ArenaSelectorUtils {
    /// The arenas in the order in which they are shown.
    static BXList<ArenaType> DisplayableArenaTypes();
    /// Large enough for his battle group, too.
    static BXList<ArenaType> SelectableArenas();
    static bool IsSelectableArena(ArenaType arena);
    static bool HasMultipleSelections() { return SelectableArenas().Count() > 1; }

    struct BattleTimes {
        float Shortest = 0, Longest = 0; ///< in minutes; 0 where he may fight nowhere
    };
    static BattleTimes CalculateBattleTimes();
    /// With two decimals at most: "7.5"
    static std::string MinutesText(float minutes) {
        return Numbers::Localized(base::ToText(std::round(minutes * 100) / 100));
    }

    /// Whether the player is in the league for new ones, who fight only for themselves.
    static bool IsNovice();
};
