"""The costs of buildings, and the levels of the village."""

# The silver and minutes for the upgrade from level 1 to 2.
BUILDINGS = dict(GreatHall=(300, 5), Smithy=(800, 5), Arsenal=(600, 5), Shrine=(800, 5), Drakkar=(2000, 15),
                 Knorr=(600, 5), Videzevud=(900, 10))
# The factors for the prices of the upgrades from levels 1 to 9.
PRICE = (1, 5, 7, 9, 12, 16, 24, 70, 200)
# Ships are cheaper at first: the third one is a goal for the first day.
SHIP_PRICE = (1, 2, 4.5, 8, 12.5, 18, 28, 70, 200)
TIME = (1, 12, 36, 72, 144, 288, 576, 1152, 2016)  # the factors for the durations of all upgrades

# The durability of each ship, and the maximum level of its heroes, which increases by one with each ship.
DRAKKARS = ((3000, 4), (4000, 5), (5000, 6), (5300, 7), (5600, 8), (5900, 9), (6200, 10), (6500, 11), (6800, 12),
            (7100, 13))

# The fame that players need for each level of their village, which is also called the player's level. Battles bring a
# little, tasks most of it.
VILLAGE_LEVELS = (0, 200, 600, 1400, 3000, 6000, 11000, 18000, 28000, 42000, 57000, 73000, 90000, 108000, 127000)

# The equipment of the heroes in the great hall: its rank, and in how many of three slots (hands, body and head) it is
# plain, rare and legendary. Each level improves one slot, and the last three levels improve all. Equipment of the first
# rank is the heroes' default equipment; higher ranks are crafted items.
GREAT_HALL = ((1, 3, 0, 0), (1, 2, 1, 0), (1, 1, 2, 0), (1, 0, 3, 0), (1, 0, 2, 1), (1, 0, 1, 2), (1, 0, 0, 3),
              (2, 0, 0, 3), (6, 0, 0, 3), (7, 0, 0, 3))


def _prices(building):
    steps = SHIP_PRICE if building == "Drakkar" else PRICE
    return [int(BUILDINGS[building][0] * step) for step in steps]


def building_upgrades():
    return [{"BuildingType": building, "Level": level, "Cost": cost, "CostResourceType": "Silver",
             "UpgradeTime": minutes * 60 * time}
            for building, (_, minutes) in BUILDINGS.items()
            for level, (cost, time) in enumerate(zip(_prices(building), TIME), 1)]


def drakkars():
    prices = (0, *_prices("Drakkar"))
    return [{"Level": level, "Durability": durability, "MaxCharacterLevel": hero_level, "Cost": cost,
             "CostResourceType": "Silver"}
            for level, ((durability, hero_level), cost) in enumerate(zip(DRAKKARS, prices), 1)]


def player_levels():
    return [{"Level": level, "NeededPoints": points} for level, points in enumerate(VILLAGE_LEVELS, 1)]


def great_hall_character_settings():
    qualities = ("Trash", "Ordinary", "Brilliant")  # plain, rare, legendary
    return [{"GreatHallLevel": level, **({"MinItemRank": rank, "MaxItemRank": rank} if rank > 1 else {}),
             "MaterialQualityWeights": {quality: slots for quality, slots in zip(qualities, counts) if slots}}
            for level, (rank, *counts) in enumerate(GREAT_HALL, 1)]
