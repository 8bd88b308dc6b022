"""The items that the smithy makes. Each level of the smithy unlocks the rank with the same number."""

RANKS = range(1, 11)
HERO_LEVELS_PER_RANK = 5

EVERYBODY = ("Swordsman, Spearman, Strider, Axefighter, Berserk, Rurik, Gunnar, Witch, Brynhildr, Stirfus, Ingvarr, "
             "Murdoch, Eogan, Weylin, Galvin, Fergus")
SIZES = ("Small", "Medium", "Large")
METAL, WOOD, LEATHER = ("Metal", "Wood", "Leather"), ("Wood", "Metal", "Leather"), ("Leather", "Metal", "Wood")

# Columns: heroes, slot, kind of item, materials, size at the first rank, bonus type, and bonus at the first rank with
# plain material. Legendary material gives 50 % more. Add new items at the end: the recipes' IDs contain the position.
ITEMS = (
    ("Swordsman", "RightWeapon", "StandardSword", METAL, "Medium", "Damage", 30),
    ("Spearman, Brynhildr, Eogan", "RightWeapon", "Spear", WOOD, "Medium", "Damage", 32),
    ("Strider", "RightWeapon", "LightSword", METAL, "Medium", "Damage", 24),
    ("Stirfus", "RightWeapon", "LightSword", METAL, "Medium", "Damage", 30),
    ("Axefighter", "RightWeapon", "DoubleSharpAxe", METAL, "Large", "Damage", 32),
    ("Berserk", "RightWeapon", "HeavyAxe", METAL, "Large", "Damage", 46),
    ("Rurik", "RightWeapon", "Broadsword", METAL, "Medium", "Damage", 26),
    ("Gunnar", "LeftWeapon", "HeavySword", METAL, "Large", "Damage", 44),
    ("Galvin, Fergus", "RightWeapon", "HeavySword", METAL, "Large", "Damage", 44),
    ("Witch", "RightWeapon", "Staff", WOOD, "Medium", "Damage", 34),
    ("Ingvarr", "RightWeapon", "LightAxe", METAL, "Medium", "Damage", 26),
    ("Weylin", "RightWeapon", "StandardAxe", METAL, "Medium", "Damage", 32),
    ("Swordsman, Stirfus", "LeftWeapon", "SmallShield", WOOD, "Small", "Health", 60),
    ("Spearman, Brynhildr, Eogan", "LeftWeapon", "LargeShield", WOOD, "Small", "Health", 80),
    ("Axefighter, Weylin", "LeftWeapon", "BigShield", WOOD, "Small", "Health", 100),
    ("Strider", "LeftWeapon", "LightSword", METAL, "Small", "Damage", 20),
    ("Rurik", "LeftWeapon", "Broadsword", METAL, "Small", "Damage", 22),
    ("Ingvarr", "LeftWeapon", "LightAxe", METAL, "Small", "Damage", 22),
    (EVERYBODY, "Chest", "Chest", LEATHER, "Large", "Health", 120),
    (EVERYBODY, "Helmet", "Helmet", LEATHER, "Medium", "Health", 60),
    ("Murdoch", "LeftWeapon", "HeavyAxe", METAL, "Large", "Damage", 46),
)
# Kinds of items and their replacements: in the default equipment, and from the second rank on.
WORN_FROM_THE_START = dict(Helmet="Hood")
FROM_RANK_2 = dict(Chest="HeavyChest")

# The bonus of an item at each rank, in tenths of the first rank.
STRENGTH = (10, 16, 19, 22, 25, 28, 31, 34, 37, 40)
# The cost in silver and minutes of a small item of plain material, and the factors for ranks, sizes and qualities.
SILVER, MINUTES = 100, 5
SILVER_OF_RANK = (1, 3, 4, 6, 8, 10, 14, 20, 35, 60)
TIME_OF_RANK = (1, 2, 3, 4, 6, 8, 10, 12, 16, 20)
SILVER_OF_SIZE = dict(Small=1, Medium=2.5, Large=5)
TIME_OF_SIZE = dict(Small=1, Medium=3, Large=6)
TIME_OF_QUALITY = dict(Trash=1, Ordinary=2, Brilliant=4)  # plain, rare, legendary


def ranks():
    return [{"ID": rank, "MinLevel": HERO_LEVELS_PER_RANK * (rank - 1) + 1, "MaxLevel": HERO_LEVELS_PER_RANK * rank}
            for rank in RANKS]


def _materials(kinds, main, second, third=0):
    """The player chooses the quality of the main material."""
    needed = zip(kinds, ("Any", "Trash", "Ordinary"), (main, second, third))
    return [{"Type": kind, "Quality": quality, "Count": count} for kind, quality, count in needed if count]


def _recipe(number, rank):
    """Rank 0 is the default equipment. A larger great hall provides it in better material. In legendary material, it is
    as good as a legendary item of the first rank from the smithy."""
    heroes, slot, kind, materials, size, bonus, strength = ITEMS[number - 1]
    tenths = STRENGTH[max(rank, 1) - 1]
    min_bonus, max_bonus = strength * tenths // 10, strength * 3 // 2 * tenths // 10
    if rank == 0:
        kind, size, min_bonus, max_bonus = WORN_FROM_THE_START.get(kind, kind), "Small", strength // 3, max_bonus
    elif rank > 1:
        kind = FROM_RANK_2.get(kind, kind)
        if kind != "Helmet":
            size = SIZES[min(SIZES.index(size) + 1, 2)]
    recipe = {"ID": 100 * rank + number, "CharacterViewTypes": heroes, "ItemType": slot, "ViewType": rank + 1,
              "Rank": max(rank, 1), "CraftingType": size, "MinStatModifierValue": min_bonus,
              "MaxStatModifierValue": max_bonus,
              "Materials": _materials(materials, 6 * rank, 3 * rank, max(0, rank - 3)) if rank
              else _materials(materials, 4, 2)}
    if rank == 0:
        recipe["DefaultItem"] = True
    return {**recipe, "BonusType": bonus, "ResourceItemType": kind}


def recipes():
    return [_recipe(number, rank) for rank in (0, *RANKS) for number in range(1, len(ITEMS) + 1)]


def equipment_crafting_desc():
    return [{"CraftingType": size,
             "CraftingTimeByRank": {rank: {"CraftingTimeByQuality": {
                 quality: MINUTES * 60 * TIME_OF_RANK[rank - 1] * TIME_OF_SIZE[size] * factor
                 for quality, factor in TIME_OF_QUALITY.items()}} for rank in RANKS},
             "CraftingCostByRank": {rank: int(SILVER * SILVER_OF_RANK[rank - 1] * SILVER_OF_SIZE[size])
                                    for rank in RANKS}} for size in SIZES]
