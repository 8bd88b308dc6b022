"""All tasks, with their goals and additional settings."""
from gifts import any_cards, blessing, card, chest, fame, gift, gold, materials, runes, silver, vip

# ---- Tasks without a time limit. In a chain, claiming the reward of a task unlocks the next one.

# The rewards for upgrading a building to levels 2 to 10. Most points for the player's level come from these.
FAME = (50, 100, 250, 500, 900, 1500, 2200, 3000, 4000)


def _building_upgrades(building, *first_levels, after=(), tutorial=None):
    """`first_levels` are levels that have other tasks already. The player first has to finish the tasks in `after`
    and the `tutorial`, which are given by their IDs."""
    levels = [level for level in range(2, 11) if level not in first_levels]
    return dict(type="GeneralTaskUpgradeBuilding", settings=dict(VillageBuildingType=building), after=after,
                tutorial=tutorial, steps=[(level, fame(FAME[level - 2]), gold(5 * level)) for level in levels])


# Chains of tasks, by the ID of the first one. Don't give emotes for tasks with Repeat: players can have each only once.
CHAINS = {
    1000: _building_upgrades("Smithy", 2, after=(3,)),
    1020: _building_upgrades("Shrine", tutorial=5),
    1041: _building_upgrades("Drakkar", 2, after=(1040,)),
    1060: dict(type="GeneralTaskWinBattles", after=(2,), steps=[
        (10, silver(1000), fame(100)), (25, materials(3), fame(200)), (50, runes(3), fame(300)),
        (100, gold(50), fame(500)), (200, gift("Smiley", SmileyType="Hel"), fame(800)),
        (400, gold(200), fame(1200))]),
    # Continues the tasks 1280 to 1285 of the first evening, see below.
    1080: dict(type="GeneralTaskPlayBattles", after=(1285,), steps=[
        (15, materials(1), fame(50)), (50, runes(2), fame(150)), (150, chest(2), fame(300)),
        (300, blessing(72), fame(500)), (600, gold(150), fame(800))]),
    1100: dict(type="GeneralTaskDestroyDrakkars", after=(2,), steps=[
        (1, silver(300), fame(50)), (10, materials(2), fame(150)), (40, gold(30), fame(300)),
        (120, gift("Smiley", SmileyType="Raven"), fame(600))]),
    1120: dict(type="GeneralTaskSmithing", after=(4,), steps=[
        (5, silver(500), fame(50)), (20, materials(3), fame(150)), (60, gold(40), fame(300)),
        (150, any_cards("Legendary"), fame(600))]),
    1140: dict(type="GeneralTaskHireCharaters", after=(5,), steps=[
        (6, silver(500), fame(50)), (8, gold(15), fame(100)), (12, gold(40), fame(200))]),
    # The texts of the next two chains name berserkers and level 5, so they fit only these settings.
    1160: dict(type="GeneralTaskHireCharacterType", settings=dict(CharacterType="Berserk"), after=(5,), steps=[
        (1, silver(400), fame(50)), (2, gift("Valor", CharacterType="Berserk", Valor=300), silver(800))]),
    1180: dict(type="GeneralTaskUpgradeCharaters", settings=dict(CharacterLevel=5), after=(5,), steps=[
        (1, gift("ThrowDicesAttempt", AddThrowDicesAttemptsCount=1), fame(100)), (3, card(3, "Ordinary"), fame(200)),
        (6, card(3, "Special"), fame(400)), (8, gift("ThrowDicesAttempt", AddThrowDicesAttemptsCount=1), fame(600))]),
    1200: dict(type="GeneralTaskUpgradePlayer", after=(6,), steps=[
        (level, gold(10 * level), vip(10 * level)) for level in range(4, 16)]),
    1220: dict(type="GeneralTaskTakeTrophies", after=(2,), steps=[
        (trophies, gold(20 + 10 * step), fame(100 + 100 * step))
        for step, trophies in enumerate((300, 700, 1200, 1800, 2500, 3200, 4000, 4800, 5800))]),
    # Each goal is the day on which the player has to log in, where 1 is their first day. If they miss that day, they
    # don't get the reward, and the next task follows.
    1240: dict(type="GeneralTaskComeIntoGame", steps=[
        (2, silver(500)), (3, materials(2)), (5, runes(2)), (7, gold(30)), (10, blessing(24)),
        (14, any_cards("Special", 2)), (21, gold(60)), (30, gift("Ring", RingType="Strider"))]),
    # Training is locked in the newcomers' league. Players leave it with the second battle, which also completes task 2.
    1260: dict(type="GeneralTaskPlayTrainingBattles", after=(2,), steps=[(1, silver(200))]),
    1261: dict(type="GeneralTaskWinMoreBattles", settings=dict(Repeat=True), after=(2,), steps=[
        (5, silver(300), gift("Medal", Count=2))]),
    1262: dict(type="GeneralTaskTiedMail", after=(2,), steps=[(1, gold(20))]),
    1263: dict(type="GeneralTaskConnectSocialNetwork", after=(2,), steps=[(1, gold(20))]),
    1264: dict(type="GeneralTaskInviteSocialFriends", after=(1263,), steps=[(1, gold(10)), (5, gold(40))]),
    1266: dict(type="GeneralTaskChangeName", steps=[(1, silver(300))]),  # all are "Player" and a number at first
    1267: dict(type="GeneralTaskChallengeSeasonTopN", settings=dict(PlaceStart=1, PlaceEnd=10), after=(1,), steps=[
        (1, gold(300), gift("ComicsEpisode"))]),
    # On the first evening, nearly every battle brings something, even if the player loses and robs nothing. These
    # rewards are offered immediately after the battle.
    1280: dict(type="GeneralTaskPlayBattles", settings=dict(IsImportant=True), after=(2,), steps=[
        (3, silver(200)), (4, silver(200)), (5, silver(250)), (6, silver(250)), (8, silver(400)), (10, silver(500))]),
}

# ---- Event tasks: one starts each week, and another is for completing three of them. All are repeated every four
# weeks, except Yule: without RepeatDays, it is on the same days each year, like its challenges.

FOUR_WEEKS = dict(RepeatDays=28)
EVENTS = (
    (1301, "TimeLimitedKillsCharactersWithTorch", "2024-12-31", "2025-01-14",
     dict(FOUR_WEEKS, CharacterType="Swordsman"), 10),
    (1302, "TimeLimitedKillsPlayers", "2025-01-07", "2025-01-21", dict(FOUR_WEEKS, CharacterType="Spearman"), 25),
    (1303, "TimeLimitedWinWithOneCharacter", "2025-01-14", "2025-01-28", dict(FOUR_WEEKS, CharacterType="Berserk"), 3),
    (1304, "TimeLimitedDestroyDrakkars", "2025-01-21", "2025-02-04", dict(FOUR_WEEKS, CharacterType="Axefighter"), 8),
    (1305, "TimeLimitedCompliteOther", "2024-12-31", "2025-01-28",
     dict(FOUR_WEEKS, TasksIDs=[9, 1301, 1302, 1303, 1304]), 3),
    (1306, "TimeLimitedYule", "2026-12-20", "2027-02-01", {}, 4),
)
EVENT_GIFTS = {1305: [gold(100), any_cards("Special", 2)], 1306: [gold(150), any_cards("Legendary", 2)]}

# ---- Daily tasks. The first ten of each quality give silver or sacks of materials, the others fame.

DAILY = dict(
    Easy=(("PlayBattles", 2), ("WinBattles", 1), ("Kills", 5), ("AssistKills", 5), ("RobBuilding", 4),
          ("UseAbilities", 10), ("UseGlyphs", 3), ("MetersMoved", 500), ("LootSilverBags", 5), ("TakeValor", 100),
          ("TakeDamage", 2000), ("TakeMaterials", 5), ("FireplacesIgnited", 1), ("UseSpecificGlyphs", 2),
          ("DeathsPerBattle", 3)),
    Medium=(("WinBattles", 2), ("Kills", 10), ("RobBuilding", 8), ("TakeResources", 1000, "Silver"),
            ("TakeMaterials", 20), ("TakeRunes", 5), ("FireplacesIgnited", 3), ("DestroyGates", 2),
            ("LootGoldBags", 2), ("TakeDamage", 5000),
            ("TakeResources", 1, "Premium"), ("UseSpecificGlyphs", 4), ("BuildingsRobbedPerMinute", 2),
            ("DeathsPerBattle", 1), ("Metascore", 2)),
    Hard=(("WinsBattlesConsecutive", 2), ("FirstInTeam", 1), ("KilledLancelots", 1), ("DestroyDrakkars", 1),
          ("KillsWithoutAsist", 3), ("KillsByOneCharacters", 3), ("KillsPerMinute", 2),
          ("KillsCharactersWithTorch", 2), ("BuildingsRobbedByOneCharacters", 3), ("UpgradeCharacters", 1),
          ("WinBattlesWithoutScoringAPoint", 1), ("WinBattles", 4), ("Kills", 25), ("BuildingsRobbedPerMinute", 3),
          ("Metascore", 4)))


def _task(number, kind, goal, settings, gifts, **needs):
    task = {"ID": number, "TaskType": kind, "GoalScore": goal}
    if settings:
        task["AdditionalSettings"] = settings
    options = [{"Weight": 1, "Rewards": gifts}]
    without_episode = [item for item in gifts if item["Type"] != "ComicsEpisode"]
    if without_episode != gifts:  # for players who have all episodes
        options.append({"Weight": 0, "Rewards": without_episode})
    return {**task, **{name: value for name, value in needs.items() if value}, "RewardsWeight": options}


def _first_tasks():
    """The tasks of new players. The first battle brings them to level 2, which unlocks challenges. Claiming the reward
    of task 1 starts the tutorial about the smithy (27), and claiming that of task 2 the one about the shrine (5). Lost
    battles count too."""
    return [
        _task(1, "GeneralTaskPlayBattles", 1, dict(IsImportant=True), [silver(200), fame(200)]),
        _task(2, "GeneralTaskPlayBattles", 2, dict(IsImportant=True), [silver(500)], RequiredTasks=[[1]]),
        _task(3, "GeneralTaskUpgradeBuilding", 2, dict(VillageBuildingType="Smithy", IsImportant=True), [materials(1)],
              RequiredTutorials=[27]),
        _task(4, "GeneralTaskSmithing", 1, {}, [silver(300)], RequiredTutorials=[27]),
        _task(5, "GeneralTaskHireCharaters", 3, dict(IsImportant=True), [gold(10)], RequiredTasks=[[1]]),
        _task(6, "GeneralTaskUpgradePlayer", 3, dict(IsHidden=True), [gold(20)]),
        _task(7, "GeneralTaskPlayMoreBattles", 10, dict(Repeat=True), [silver(400)], RequiredTasks=[[2]]),
        _task(8, "RepeatableTaskAdvertisementView", 1, dict(Repeat=True, Period="Day", MaxCount=3), [silver(35)]),
        # An event task, which also counts for task 1305.
        _task(9, "TimeLimitedDestroyDrakkars", 5,
              dict(StartTime="2024-12-28", FinishTime="2025-01-15", CharacterType="Axefighter", **FOUR_WEEKS),
              [gold(30)]),
        # After the first battles, heroes can't gain levels until the ship is upgraded.
        _task(1040, "GeneralTaskUpgradeBuilding", 2, dict(VillageBuildingType="Drakkar", IsImportant=True),
              [fame(FAME[0]), gold(10)], RequiredTasks=[[2]])]


def _chained():
    for first, chain in CHAINS.items():
        after, tutorial = list(chain.get("after", ())), chain.get("tutorial")
        for number, (goal, *gifts) in enumerate(chain["steps"], first):
            yield _task(number, chain["type"], goal, chain.get("settings"), gifts,
                        RequiredTutorials=[tutorial] if tutorial else None, RequiredTasks=[after] if after else None)
            after, tutorial = [number], None


def _events():
    return [_task(number, kind, goal, dict(StartTime=start, FinishTime=finish, **settings),
                  EVENT_GIFTS.get(number, [gold(30)])) for number, kind, start, finish, settings, goal in EVENTS]


def _notifications():
    return [_task(48 + level, "NotificationTaskUpgradePlayer", level, {}, [silver(50 * level)])
            for level in range(2, 16)]


# The tutorials that some daily tasks require: about the shrine (5) or the smithy (27).
TUTORIALS = dict(UseGlyphs=5, UseSpecificGlyphs=5, Metascore=27)


def _daily():
    for value, (quality, tasks) in enumerate(DAILY.items(), 1):
        for index, (kind, goal, *resource) in enumerate(tasks):
            settings = dict(Quality=quality, AvailableAtLevel=1)
            if resource:
                settings["ResourceType"] = resource[0]
            pay = fame(50 * value) if index >= 10 else silver(200 * value) if index % 3 else materials(value)
            yield _task(100 * value + index + 1, "DailyTask" + kind, goal, settings, [pay],
                        RequiredTutorials=[TUTORIALS[kind]] if kind in TUTORIALS else None)


def tasks():
    return [*_first_tasks(), *_notifications(), *_daily(), *_chained(), *_events()]
