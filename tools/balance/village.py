"""Buildings, and the levels of the village."""

# What leaving level 1 costs in silver, and how many minutes it takes.
BUILDINGS = dict(GreatHall=(300, 5), Smithy=(800, 5), Arsenal=(600, 5), Shrine=(800, 5), Drakkar=(2000, 15),
                 Knorr=(600, 5), Videzevud=(900, 10))
# Leaving levels 1 to 9 costs and takes so many times as much.
PRICE = (1, 5, 7, 9, 12, 16, 24, 70, 200)
# Ships begin gently: the third one is something to save for on the first day.
SHIP_PRICE = (1, 2, 4.5, 8, 12.5, 18, 28, 70, 200)
TIME = (1, 12, 36, 72, 144, 288, 576, 1152, 2016)

# What a ship of each level endures, and how far heroes rise with it: each leads them on by a level.
DRAKKARS = ((3000, 4), (4000, 5), (5000, 6), (5300, 7), (5600, 8), (5900, 9), (6200, 10), (6500, 11), (6800, 12),
            (7100, 13))

# Points that the village needs for each level. Battles bring a few, deeds most of them.
VILLAGE_LEVELS = (0, 200, 600, 1400, 3000, 6000, 11000, 18000, 28000, 42000, 57000, 73000, 90000, 108000, 127000)

# What heroes wear who wait in the great hall: the rank of their things, and in how many of three places (hands, body and
# head) these are plain, rare and legendary. Each level makes one of them better, and the last three all. Things of the
# first rank are their own ones, others those that smiths make.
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
    return [{"Level": level, "Durability": durability, "MaxCharacterLevel": heroes, "Cost": cost,
             "CostResourceType": "Silver"}
            for level, ((durability, heroes), cost) in enumerate(zip(DRAKKARS, prices), 1)]


def player_levels():
    return [{"Level": level, "NeededPoints": points} for level, points in enumerate(VILLAGE_LEVELS, 1)]


def great_hall_character_settings():
    qualities = ("Trash", "Ordinary", "Brilliant")
    return [{"GreatHallLevel": level, **({"MinItemRank": rank, "MaxItemRank": rank} if rank > 1 else {}),
             "MaterialQualityWeights": {quality: places for quality, places in zip(qualities, counts) if places}}
            for level, (rank, *counts) in enumerate(GREAT_HALL, 1)]
