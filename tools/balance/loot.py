"""The loot in a battle, by arena and league."""
ARENAS = ("Lindisfarne", "Paris", "Trollheim", "Breendalen", "Nemeton", "Ting", "TestingRoom")


def _count(lowest, highest):
    return {**({"MinCount": lowest} if lowest else {}), "MaxCount": highest}


def _goods(arena, league):
    """On average, winners get 400 silver in the lowest league and 900 in the best one, and losers a third of that. Two
    thirds of the loot is found, most of it by the winners, who also get WinnerProfitCoeff of what the losers have
    found. Nearly half of the silver is outside of houses or carried by villagers, so that players who fight instead of
    robbing houses find something, too. Characters who die keep nearly all of their loot. Victories also bring a reward
    that depends on the league (RewardsPerVictory in league.json)."""
    worth = 13 - (league or 10)  # 1 is the best league
    silver = (worth + 6) * (200 if league else 700)  # new players find more, since no league rewards them yet
    kind = "Trollheim" if arena == "Trollheim" else ""  # the arena has its own types of houses
    return {
        "ArenaType": arena, "BattleLevel": league, "EmptyBuildingsCount": _count(0, 1),
        "LootInBuildingsCount": {
            "Silver": _count(silver * 3 // 4, silver * 3 // 2), "Gold": _count(3 + worth, 4 + 2 * worth),
            "Runes": {"Ordinary": _count(1 + worth // 3, 4 + worth // 2), "Special": _count(0, (worth + 1) // 4)},
            "Materials": {"Trash": _count(10 + 3 * worth, 20 + 4 * worth),
                          "Ordinary": _count(2 + worth // 2, 4 + worth), "Brilliant": _count(0, (worth + 1) // 4)}},
        "LootInLootObjectsCount": {"Silver": _count(silver // 2, silver * 3 // 4), "Gold": _count(0, 1)},
        "BuildingsWithGuardsCount": {kind + "Common": _count(0, 1), kind + "Rich": _count(1, 1)},
        "GuardsInBuildingsCount": {"Guardian": _count(1, 2), "Militiaman": _count(1, 1)},
        "SilverInNpcsCount": _count(silver // 3, silver // 2), "NPCsWithSilverPercent": 100,
        "NPCSilverRandomizationTolerance": 20, "PlayerDropLootProbability": 100, "PlayerDroppedSilverPercent": 5,
        "PlayerMaxDroppedSilverCount": silver // 2, "PlayerMinDroppedSilverCount": 10,
        # Lancelots are the knights among the NPCs. LancelotConvertCourseGoldToSilver is the silver that they drop for
        # each gold coin below the maximum.
        "LancelotDropLootProbability": 100, "LancelotMinDroppedGoldCount": 1, "LancelotMaxDroppedGoldCount": 3,
        "LancelotConvertCourseGoldToSilver": silver // 20}


def level_goods():
    return [_goods(arena, league) for arena in ARENAS for league in range(11)]
