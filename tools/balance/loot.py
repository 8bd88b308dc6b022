"""What there is to take in a battle, by its arena and the players' league."""
ARENAS = ("Lindisfarne", "Paris", "Trollheim", "Breendalen", "Nemeton", "Ting", "TestingRoom")


def _count(lowest, highest):
    return {**({"MinCount": lowest} if lowest else {}), "MaxCount": highest}


def _goods(arena, league):
    """In the last league, winners take 400 silver home on average, in the best one 900, and a defeat brings a third of
    it: two thirds of what there is are found, most of it by the winners, who also get WinnerProfitCoeff of what the
    others have found. A third lies about or is carried by the villagers, so that who fights instead of robbing houses
    finds something too, and who falls keeps nearly all of it. For a victory the league adds more (RewardsPerVictory in
    league.json)."""
    worth = 13 - (league or 10)
    silver = (worth + 6) * (200 if league else 700)  # newcomers have no league yet that pays them
    kind = "Trollheim" if arena == "Trollheim" else ""  # houses of its own
    return {
        "ArenaType": arena, "BattleLevel": league, "EmptyBuildingsCount": _count(0, 1),
        "LootInBuildingsCount": {
            "Silver": _count(silver * 3 // 4, silver * 3 // 2), "Gold": _count(3 + worth, 4 + 2 * worth),
            "Runes": {"Ordinary": _count(1 + worth // 3, 4 + worth // 2), "Special": _count(0, (worth + 1) // 4)},
            "Materials": {"Trash": _count(10 + 3 * worth, 20 + 4 * worth), "Ordinary": _count(2 + worth // 2, 4 + worth),
                          "Brilliant": _count(0, (worth + 1) // 4)}},
        "LootInLootObjectsCount": {"Silver": _count(silver // 2, silver * 3 // 4), "Gold": _count(0, 1)},
        "BuildingsWithGuardsCount": {kind + "Common": _count(0, 1), kind + "Rich": _count(1, 1)},
        "GuardsInBuildingsCount": {"Guardian": _count(1, 2), "Militiaman": _count(1, 1)},
        "SilverInNpcsCount": _count(silver // 3, silver // 2), "NPCsWithSilverPercent": 100,
        "NPCSilverRandomizationTolerance": 20, "PlayerDropLootProbability": 100, "PlayerDroppedSilverPercent": 5,
        "PlayerMaxDroppedSilverCount": silver // 2, "PlayerMinDroppedSilverCount": 10,
        "LancelotDropLootProbability": 100, "LancelotMinDroppedGoldCount": 1, "LancelotMaxDroppedGoldCount": 3,
        "LancelotConvertCourseGoldToSilver": silver // 20}


def level_goods():
    return [_goods(arena, league) for arena in ARENAS for league in range(11)]
