#!/usr/bin/env python3
"""Generates the long balance files from the tables in this folder: tools/balance/make.py

FILES lists the generated files in content/balance/. All other files there are edited by hand. Tests report if a
generated file doesn't match its table, and if something in the game has no entry.

The balance is designed for players who fight ten battles a day and win half of them:

- They earn 6,000 silver per day at first, 10,000 after two weeks and 16,000 in the best league. Most of it comes from
  victories: each is worth more than any advert, and three to six battles pay for the next thing that they want.
- The first upgrade of a building takes minutes and costs the silver of a few battles. The second takes one to three
  hours. Each further level costs about a third more and takes about twice as long. After two months, the whole village
  is at level 8. The last two levels are long-term goals, and together with the best equipment for all heroes they last
  for a year. On each day of the first month there is something new to buy.
- A victory brings 45 trophies at first, and 30 in the best league. A defeat costs more in each better league, up to 30
  as well (TrophiesCalculator in general_settings.json). So all players reach a league whose enemies they can beat.
  They start in league 10, and in two months, those who win half of their battles reach league 1, those who win a third
  league 3, and those who win a fifth league 6.
- Each level of the smithy unlocks a rank, which costs more silver, time and materials, including rare ones from rank 4.
  Better material is worth two ranks. Bots are as strong as the heroes that players have when they reach the league. The
  villagers' strength increases a lot up to league 7, and little after that (league.json).
- Each level of the ship raises the maximum level of the heroes by one, at about the time when they have enough valor
  for it. Some levels bring a new figurehead. Each level of the shrine makes glyphs stronger.
- The player's level shows what they have achieved: it rises with fame, which comes mostly from tasks.
- Exchanging, cancelling or dismantling something returns less than it cost.
"""
import sys
from pathlib import Path

import bots
import contests
import forge
import loot
import tasks
import trade
import village
from layout import text_of

FOLDER = Path(__file__).resolve().parents[2] / "content/balance"
FILES = (
    village.building_upgrades, village.drakkars, village.great_hall_character_settings, village.player_levels,
    forge.equipment_crafting_desc, forge.ranks, forge.recipes,
    trade.cards, trade.daily_rewards, trade.vip_rings,
    contests.battle_pass, contests.challenges, contests.raids,
    loot.level_goods,
    tasks.tasks,
    bots.bot_nursery_battle_desc,
)


def main():
    texts = {FOLDER / (make.__name__ + ".json"): text_of(make()) for make in FILES}
    changed = [path for path, text in texts.items() if path.read_text() != text]
    if sys.argv[1:] == ["--check"]:
        for path in changed:
            print(path.name, "differs from the tables in tools/balance: change the table there, and run make.py")
        return len(changed)
    for path in changed:
        path.write_text(texts[path])
        print(path.name)


if __name__ == "__main__":
    sys.exit(main())
