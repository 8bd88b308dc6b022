"""Challenges, raids and the battle pass."""
from gifts import any_cards, blessing, card, chest, gift, materials, runes, silver

# ---- Challenges

PLACES = {"1": [23], "2": [24], "3": [25]}  # IDs of rewards in rewards.json
GREAT_PLACES = {"1": [26, 27], "2": [26], "3": [23]}
# The rewards for 100 points. A ring comes with gold, since the player may have it from the last Yule.
YULE = (("YuleRurik", [14, 23]), ("YuleBrynhildr", [27]), ("YuleGunnar", [26]), ("YuleIngvarr", [29]))

# When joining closes, in minutes before the end; how many results count; and the rewards of the winners.
PERIODS = dict(Daily=(30, 3, PLACES), Weekly=(60, 10, PLACES), Monthly=(600, 30, GREAT_PLACES))
# Columns: ID, owner, period, what counts, rewards by score, and the required player level. A battle brings about 0.7
# points for houses, 1.8 for silver, 2.5 for enemies, and 28 for valor.
CHALLENGES = (
    (1, "Personal", "Daily", "Valor", {10: 1, 50: 3, 100: 4}, 2),
    (2, "Clan", "Weekly", "Earnings", {10: 1, 50: 3, 100: 4}, 3),
    (4, "Personal", "Daily", "Robbery", {1: 1, 3: 3, 6: 4}, 2),
    (5, "Personal", "Weekly", "Efficiency", {10: 3, 50: 4, 100: 15}, 3),
    (6, "Personal", "Weekly", "Earnings", {10: 3, 25: 4, 50: 28}, 4),
    (7, "Personal", "Monthly", "Valor", {300: 4, 1000: 28, 3000: 29}, 4),
    (8, "Clan", "Weekly", "Robbery", {50: 1, 150: 3, 300: 15}, 3),
    (9, "Clan", "Monthly", "Efficiency", {100: 3, 500: 28, 1000: 29}, 5),
)
# Yule is repeated on the same days each year. All periods end together, so that late players can still complete the
# task that requires all of them.
YULE_DATES = tuple((start, "2025-01-31") for start in ("2024-12-20", "2024-12-27", "2025-01-03", "2025-01-10"))


def _challenge(number, owner, regularity, settings, cost, level, period, guaranteed):
    minutes, best_results, winner_rewards = PERIODS[period]
    return {"ID": number, "OwnerType": owner, "OwnerSettings": {"BestPlayersCount": 5} if owner == "Clan" else {},
            "RegularityType": regularity, "RegularitySettings": settings, "JoiningCost": cost,
            "PlayerMinimalNecessaryLevel": level, "EstimatedMinutesToStopJoining": minutes,
            "BestResultsCount": best_results, "ChampionReward": winner_rewards, "GuaranteedReward": guaranteed,
            "TokensSettingsID": 1, **({"IsDisabled": True} if owner == "Clan" else {})}  # servers only rank players


def _regular(number, owner, period, kind, rewards, level):
    return _challenge(number, owner, "Regular", {"PeriodType": period, "ChallengeType": kind},
                      {"Cost": 0, "Type": "Silver"}, level, period,
                      {score: [reward] for score, reward in rewards.items()})


def _yule(number, kind, best_reward, dates):
    settings = {"ChallengeType": kind, "Period": _season(*dates), "DaysToKeepClosed": 7}
    return _challenge(number, "Personal", "Specific", settings, {"Cost": 20, "Type": "Premium"}, 2,
                      "Daily",  # only selects the row of PERIODS
                      {10: [1], 50: [3], 100: best_reward})


def _season(start, finish):
    return {"Start": start, "Finish": finish}


HOUR = 3600


def challenges():
    yule = [_yule(number, kind, best_reward, dates)
            for number, (kind, best_reward), dates in zip((3, 10, 11, 12), YULE, YULE_DATES)]
    token_rows = ((1, 1, 10), (2, 3, 6), (4, 10, 3))
    return [{
        "ChallengeDescs": sorted([*(_regular(*row) for row in CHALLENGES), *yule], key=lambda row: row["ID"]),
        "RegularChallengePeriodSettings": {
            "Daily": {"PauseSeconds": 6 * HOUR, "PeriodType": "Hour", "PeriodCount": 18},
            "Weekly": {"PauseSeconds": 24 * HOUR, "PeriodType": "Day", "PeriodCount": 6},
            "Monthly": {"PauseSeconds": 24 * HOUR, "PeriodType": "Month", "PeriodCount": 1}},
        "CommonSettings": {
            "LeaderboardPlacesCount": 20, "LeaderboardUpDownPlacesCount": 3,
            "HallOfGloryLastChampionsRegularChallengesLimit": 10,
            "HallOfGloryLastChampionsSpecificChallengesMonthLimit": 12,
            "HallOfGlorySeasonsPeriods": {
                "Autumn": _season("2024-09-01", "2024-12-01"), "Winter": _season("2024-12-01", "2025-03-01"),
                "Spring": _season("2025-03-01", "2025-06-01"), "Summer": _season("2025-06-01", "2025-09-01")},
            "HallOfGlorySeasonsTotalChampionsCount": 20, "HallOfGlorySeasonsBestChampionsCount": 3},
        "TokensSettingsDescs": {"1": {"GuaranteedTokens": 1, "TokensByPlace": [
            {"MinPlace": first, "MaxPlace": last, "Tokens": tokens} for first, last, tokens in token_rows]}},
        "ID": 1}]


# ---- Raids. Better leagues have higher rewards. League 1 is the best, 10 the lowest, and new players are in league 0.

RAIDS = (("Low", 3, 1), ("Medium", 4, 2), ("Hard", 5, 3))  # type, maximum number of heroes, value of the reward
RARE_MATERIALS_FROM_LEAGUE = 6


def _raid_reward(value, league):
    growth = 12 - league if league else 2  # new players get the rewards of the lowest league
    materials = [{"Quality": "Trash", "MinCount": value, "MaxCount": 3 * value}]
    if 0 < league <= RARE_MATERIALS_FROM_LEAGUE:
        materials.append({"Quality": "Ordinary", "MinCount": 1, "MaxCount": value})
    return {"MinSilver": 10 * value * (8 + growth), "MaxSilver": 20 * value * (8 + growth),
            "MinValor": 20 * value, "MaxValor": 40 * value,  # per hero: less than the hero would get in a battle
            "Materials": materials,
            "Runes": [{"Type": "Ordinary", "MinCount": 1, "MaxCount": value}]}


def raids():
    return [{"ID": number, "RaidType": kind, "MinCharacterCount": 3, "MaxCharacterCount": heroes,
             "RewardsWeight": [{"LeagueNumber": league, "Reward": _raid_reward(value, league)}
                               for league in range(10, -1, -1)]}
            for number, (kind, heroes, value) in enumerate(RAIDS, 1)]


# ---- The battle pass: the season of each month, and the hero among its rewards. The season's emote and ring have its
# name. A hero is disabled until their first season. So none of these heroes may appear in the first tutorial battle,
# which starts before the game knows the season.

SEASONS = dict(
    YmirStomp="Ingvarr", LongHike="Stirfus", SurtForge="Galvin", ValkyriesFly="Witch", YggdrasilRoots="Eogan",
    WhirlOfBlades="Ingvarr", FeastOfAces="Stirfus", RatatoskMessage="Galvin", FenrirsHunger="Eogan",
    DruidsGrove="Witch", EvilAmongShadows="Stirfus", FafnirsRebirth="Galvin")


def _pass_levels(season, hero):
    """Returns the quality, the premium reward and the free reward of each level. A choice can only offer cards."""
    hero = gift("Character", CharacterType=hero, UseResourceEquivalent=True,
                ResourceEquivalent={"Count": 250, "Type": "Premium"})
    choice = gift("Choice", ChoiceRewards=[card(5, "Special", 2), card(3, "Special", 2)])
    return (("Common", silver(2500), silver(1700)), ("Common", materials(10), materials(8)),
            ("Rare", runes(4), silver(1700)), ("Rare", choice, runes(3)), ("Rare", blessing(24), silver(1700)),
            ("Rare", chest(3), any_cards("Special", 2)), ("Epic", gift("Smiley", SmileyType=season), silver(1800)),
            ("Epic", gift("Ring", RingType=season), materials(8)), ("Epic", silver(5000), runes(3)),
            ("Legendary", hero, silver(2000)))


def battle_pass():
    """A level costs as much as its free reward would at the trader's. Buying all levels costs more gold than it brings,
    even if the player already has the hero and gets gold instead."""
    return [{
        "CountUnlockLevels": {"Monday": 1, "Wednesday": 1, "Friday": 1},
        "OpenLevel": {"Count": 30, "Type": "Premium"}, "OpenLevelMedalCost": 10, "SafeEndSeason": 3600,
        "BattleVictoryMedalCount": 2, "OwnedRewardEquivalent": {"Count": 5000, "Type": "Silver"},
        "Seasons": [{
            "Levels": [{"Quality": quality, "PremiumReward": paid, "FreeReward": free}
                       for quality, paid, free in _pass_levels(season, hero)],
            "MaxResourcesInCache": {"Count": 1000, "Type": "Silver"}, "CacheFromMedalCount": 500}
            for season, hero in SEASONS.items()]}]
