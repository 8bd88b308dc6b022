"""Rewards in the format of the balance files."""


def gift(kind, **what):
    return {"Type": kind, "BalanceDesc": what}


def silver(count):
    return gift("ChangeResourceCount", ResourceType="Silver", ResourceCount=count)


def gold(count):
    return gift("ChangeResourceCount", ResourceType="Premium", ResourceCount=count)


def materials(sacks):
    return gift("MaterialsSacks", MaterialsSackCount=sacks)


def runes(sacks):
    return gift("RunesSacks", RunesSackCount=sacks)


def fame(points):
    """Fame, which raises the player's level. The balance files call it the valor of the village."""
    return gift("VillageValor", Valor=points)


def vip(points):
    return gift("VIPPoints", Count=points)


def blessing(hours):
    return gift("Blessing", CountHours=hours)


def card(settings, quality, count=1):
    return gift("Cards", SettingsID=settings, Quality=quality, Count=count)


def any_cards(quality, count=1):
    return gift("RandomCards", Quality=quality, Count=count)


def chest(level):
    return gift("Chest", ChestLevel=level)
