"""The bots' heroes in a new player's first battles."""

# How many of each hero fight in each battle, and the battles in which they start to use their first and second ability.
HEROES = (
    ("Swordsman", (3, 2, 2, 2, 2, 2, 2, 2, 2, 2), 4, 5),
    ("Spearman", (2, 2, 2, 2, 2, 2, 2, 2, 2, 1), 4, 5),
    ("Axefighter", (1, 1, 1, 1, 1, 1, 1, 1, 1, 2), 4, 5),
    ("Strider", (0, 1, 1, 1, 1, 1, 1, 1, 1, 1), 5, 7),
    ("Berserk", (0, 0, 1, 1, 1, 1, 1, 1, 1, 1), 3, 4),
)


def bot_nursery_battle_desc():
    return [{"Characters": [
        {"CharacterType": hero, "CharactersCount": counts[battle - 1],
         "Ability1Enable": battle >= first, "Ability2Enable": battle >= second}
        for hero, counts, first, second in HEROES if counts[battle - 1]]} for battle in range(1, 11)]
