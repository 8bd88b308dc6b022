#!/usr/bin/env python3
"""Writes the long files of the balance from the tables beside it: tools/balance/make.py

FILES names what it writes into content/balance/. All other files there are edited by hand. The tests tell when one of
FILES isn't what its table says, and what of the game has no row.

How the curves are meant, for who fights ten battles a day and wins half of them:

- He earns 6,000 silver on each of his first days, 10,000 after two weeks and 16,000 in the best league. Most of it comes
  from victories: each is worth more than any advert, and three to six battles pay for the next thing that he wants.
- The first steps of a building take minutes and a few battles. Each further level costs about a third more than the
  last one and takes twice as long. Two months bring the whole village to level 8. The last two levels are something to
  save for, and with the best arms for all heroes there is enough to want for a year. On each day of the first month
  there is something new to buy.
- A victory brings 45 to 30 trophies, and a defeat costs more from league to league, until it's as many
  (TrophiesCalculator in general_settings.json). So everybody comes to enemies whom he can beat: who wins half of his
  battles to league 1 in two months, who wins one of three to league 3, and who wins one of five to league 6.
- Each level of the smithy opens a rank. It takes more silver, time and materials, and from rank 4 on rare ones. Better
  material counts as much as two ranks. Bots are as strong as the heroes that players have in their league by then; its
  villagers gain much up to league 8, and little from there on (league.json).
- Each level of the ship lets heroes rise by one, about when they have the valor for it, and some bring a new head. Each
  level of the shrine gives glyphs more power.
- Battles bring the village a few points, the tasks most of them: its level tells what has been achieved.
- What is exchanged, cancelled or taken apart gives back less than it cost.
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
            print(path.name, "isn't what tools/balance says: change its table there, and run make.py")
        return len(changed)
    for path in changed:
        path.write_text(texts[path])
        print(path.name)


if __name__ == "__main__":
    sys.exit(main())
