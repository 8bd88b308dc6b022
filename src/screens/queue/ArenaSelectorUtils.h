#pragma once

#include "app/texts/Numbers.h"
#include "base/Format.h"
#include "game/data/metagame/BattleResults.h"

#include <cmath>

/// The arenas that are shown to the player, and those that are available now.
struct ArenaSelectorUtils {
    /// Returns the arenas in display order.
    static BXList<ArenaType> DisplayableArenaTypes();
    /// Returns the arenas that are available and large enough for the player's group.
    static BXList<ArenaType> SelectableArenas();
    static bool IsSelectableArena(ArenaType arena);
    /// True if the player has a choice.
    static bool HasMultipleSelections() { return SelectableArenas().Count() > 1; }

    struct BattleTimes {
        float Min = 0, Max = 0; ///< in minutes; 0 if no arena is selectable
    };
    /// Returns how long battles in the selectable arenas take.
    static BattleTimes CalculateBattleTimes();
    /// Formats with up to two decimals: "7.5"
    static std::string MinutesText(float minutes) {
        return Numbers::LocalizeDecimalPoint(base::ToText(std::round(minutes * 100) / 100));
    }

    /// True if the player is still in the league for new players.
    static bool IsNovice();
};
