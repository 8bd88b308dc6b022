"""The trader's cards and rings, and the daily rewards."""
from gifts import any_cards, blessing, card, chest, fame, gold, materials, runes, silver, vip

# ---- Cards: plain, rare and legendary. Players pay with silver or gold. Exchanging gold for silver first is never
# cheaper.

QUALITIES = ("Ordinary", "Special", "Legendary")
MATERIAL_CARDS = {1: "Wood", 6: "Metal", 7: "Leather"}
EQUIPMENT_CARDS = {2: ("Swordsman", "RightWeapon"), 8: ("Spearman", "RightWeapon"), 9: ("Strider", "RightWeapon"),
                   10: ("Axefighter", "RightWeapon"), 11: ("Berserk", "RightWeapon"), 12: ("Swordsman", "LeftWeapon"),
                   13: ("Swordsman", "Chest"), 14: ("Swordsman", "Helmet")}


def _card(number, kind, silver_costs, gold_costs, *qualities):
    return {"ID": number, "Type": kind, "Qualities": {
        quality: {"Cost": {"SilverCost": in_silver, "PremiumCost": in_gold, "Mode": "PremiumOrSilver"}, **settings}
        for quality, in_silver, in_gold, settings in zip(QUALITIES, silver_costs, gold_costs, qualities)}}


def cards():
    rows = [
        _card(3, "RethrowDice", (1000,) * 3, (20,) * 3, {}, {}, {}),  # all have the same effect
        _card(4, "FastExpirience", (800, 2400, 7200), (15, 40, 100),
              *({"DurationInHours": hours, "EffectDesc": {"ExperiencePercentage": more}}
                for hours, more in ((2, 20), (6, 30), (24, 50)))),
        _card(5, "AddValor", (500, 1500, 4500), (10, 25, 70), *({"Valor": valor} for valor in (200, 600, 2000)))]
    for number, kind in MATERIAL_CARDS.items():
        rows.append(_card(number, "Material", (300, 1200, 4800), (5, 20, 75), *(
            {"MinCount": 20, "MaxCount": 40, "MaterialType": kind, "MaterialQuality": quality}
            for quality in ("Trash", "Ordinary", "Brilliant"))))
    for number, (hero, slot) in EQUIPMENT_CARDS.items():
        rows.append(_card(number, "SomeEquipment", (900, 3000, 9600), (15, 50, 145), *(
            {"Rank": rank, "CharacterViewType": hero, "EquipmentItemType": slot} for rank in (2, 4, 7))))
    return sorted(rows, key=lambda row: row["ID"])


# ---- Rings. The first one of each status is free, and the price of the others increases in equal steps. Karls have
# none. Other rings are rewards of events.

STATUSES = ("Stiresman", "Hevding", "Jarl", "Konung")
RINGS = ("Default", "First", "Second", "Third", "Fourth", "Fifth")


def vip_rings():
    return [{"VIPStatus": "Karl", "VIPRings": []}, *({"VIPStatus": status, "VIPRings": [
        {"RingType": status + ring, "Cost": 100 * step * index, "CostResourceType": "Premium"}
        for index, ring in enumerate(RINGS)]} for step, status in enumerate(STATUSES, 1))]


# ---- The daily rewards, in the order in which players get them. After the last one, they start again.

DAYS = (
    silver(200), materials(1), gold(10), silver(400), runes(1), gold(20), any_cards("Special"),
    silver(400), materials(2), gold(10), fame(100), runes(2), gold(20), any_cards("Special", 2),
    silver(600), materials(3), vip(20), blessing(12), runes(3), gold(30), card(3, "Special", 2),
    silver(800), materials(4), chest(2), fame(300), runes(4), gold(40), any_cards("Legendary"),
    silver(1000), any_cards("Legendary", 2))
GOLDEN = ("VIPPoints", "Blessing", "Chest")


def _reward_type(day, what):
    """Returns how the reward is highlighted."""
    if day % 7 == 0 or day == len(DAYS):
        return "Epic"
    is_gold = what["BalanceDesc"].get("ResourceType") == "Premium"
    return "Golden" if is_gold or what["Type"] in GOLDEN else "Default"


def daily_rewards():
    return [{"Rewards": [{"Type": _reward_type(day, what), "Desc": what} for day, what in enumerate(DAYS, 1)]}]
