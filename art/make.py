#!/usr/bin/python3
"""Generates all models, pictures and sounds of the game in content/generated: art/make.py"""
import json
from pathlib import Path

from figures.clips import Tables
from figures.heroes import CAST, HEROES, VARIANTS
from figures.skeleton import Build
from figures.villagers import ACTIONS, CLIP_PREFIXES, HERO_ACTIONS, VILLAGERS
from interface.emblems import LAYOUTS
from interface.enums import enum_headers
from jobs import Job, run
from pictures.adverts import ADVERTS
from pictures.fight_scenes import scene_fighters
from pictures.portraits import ITEMS
from places.arena import layout_file
from places.buildings import BUILDINGS, LEVELS, look_of
from places.interiors import INTERIORS
from places.object_models import OBJECTS
from places.regions import REGIONS
from places.village_scene import CAMERA
from sounds.effects import SCHEMES
from stories.episodes import EPISODES
from stories.pages import LANGUAGES
from stories.sets import LAYOUT

# Level 0 is the site of a building that isn't unlocked yet.
BUILDING_LEVELS = [(name, level) for name in BUILDINGS for level in (0, *LEVELS)]
ORDINARY = {"swordsman", "spearman", "strider", "axefighter", "berserk"}
WHOLE = {*HEROES, "lancelot", "lancelot01", "lancelot02"} - ORDINARY  # these can't lose body parts
ATTACKED = {"paris"}  # arenas where one team attacks and the other one defends
ROOT = Path(__file__).resolve().parent.parent
CONTENT = ROOT / "content"


def interface_jobs():
    emblems = dict(effects={}, resources={}, glyphs={}, village=dict(rendered_buildings=BUILDING_LEVELS), people={},
                   options={}, battle={})
    return [Job("widgets", "interface.widgets:make"), Job("pieces of screens", "interface.screens:make"),
            Job("icons", "interface.emblems:make_icons"),
            Job("decals", "interface.decals:make"), Job("marks", "interface.decals:make_marks"),
            Job("particles", "interface.particles:make"),
            Job("effects", "effects.particle_effects:make"),
            Job("effects on fighters", "effects.abilities:make", {}, (CONTENT / "config/characters/clips.xml",)),
            Job("battle screen", "interface.battle_screen:make"), Job("keys", "interface.keys:make"),
            Job("emotes", "interface.emotes:make"), Job("signs of clans", "interface.clans:make"),
            *(Job(f"emblems of {section}", "interface.emblems:make", dict(section=section, **options),
                  (*enum_headers(), *LAYOUTS)) for section, options in emblems.items())]


def _bind_pose(row):
    return {bone: position.round(5).tolist() for bone, position in Build(**row["build"]).bind_pose().items()}


def _view(name, row):
    """Returns the name of the character's model in battles."""
    return ("character_" if name in HEROES else "character_npc_") + row.get("view", name)


def _figure_jobs(name, row, hold):
    """`hold` is how the weapons are held: see create_poser in figures/characters.py."""
    return [Job(name, "figures.fighter:make",
                dict(name=name, row=row, view=_view(name, row), can_lose_parts=name not in WHOLE)),
            Job(f"{name}'s weapons", "figures.fighter:make_weapons",
                dict(name=name, row=row, hold=hold, is_hero=name in HEROES)),
            Job(f"{name}'s portraits", "pictures.portraits:make",
                dict(name=name, row=row, hold=hold, is_hero=name in HEROES, team="own" if name in HEROES else "none"))]


def _clip_job(name, row, tables):
    """Returns the job for a character's clips. It includes the clips of other characters that share the archive."""
    clips = tables.clips_of(name)
    for other in CAST:
        if tables.attribute(other, "Archive") == name:
            if _bind_pose(CAST[other]) != _bind_pose(row):
                raise SystemExit(f"{other} needs the same bind pose as {name}, since both use the same clips.")
            clips |= tables.clips_of(other)
    return Job(f"{name}'s clips", "figures.clips:make", dict(
        fighter=name, bind_pose=_bind_pose(row), hold=tables.attribute(name, "Set"), clips=clips, row=row))


def fighter_jobs(tables):
    weapons = {(tables.attribute(name, "Set"), row[hand]["kind"])
               for name, row in CAST.items() for hand in ("right", "left") if hand in row}
    group = {name: (HEROES[name], tables.attribute(name, "Set")) for name in ("swordsman", "brynhildr", "berserk")}
    jobs = [Job("throwables", "figures.fighter:make_throwables"),
            Job("sounds of weapons", "effects.weapons:make",
                # "master" is for the ability BladeMaster.
                dict(weapons=sorted(weapons | {("one", "torch"), ("one", "javelin"), ("spear", "master")})),
                (CONTENT / "config/characters/clips.xml",)),
            Job("portrait of all", "pictures.portraits:make_group", dict(heroes=group))]
    for name, row in CAST.items():
        jobs += _figure_jobs(name, row, tables.attribute(name, "Set"))
        if not tables.attribute(name, "Archive"):
            jobs.append(_clip_job(name, row, tables))
        actions = {f"{CLIP_PREFIXES[name]}_{action}": action for action in HERO_ACTIONS}
        if name == "brynhildr":  # she sometimes replaces the chieftain, the hevding, in the great hall
            actions["br_greathall_hevding"] = "talk"
        jobs.append(Job(f"{name} in the village", "figures.clips:make_hero_village_clips", dict(
            fighter=name, bind_pose=_bind_pose(row), hold=tables.attribute(name, "Set"), row=row, actions=actions)))
    for name, row in VARIANTS.items():
        jobs += _figure_jobs(name, row, row["style"])
    return jobs


def villager_jobs():
    jobs = [Job("people of the village", "figures.residents:make", dict(heroes={
        name: [hand for hand in ("right", "left") if hand in row] for name, row in CAST.items()})),
            Job("valkyrie", "figures.fighter:make_villager",
                dict(name="valkyrie", row=HEROES["brynhildr"], model_folder="effects"))]
    for name, row in VILLAGERS.items():
        options = dict(fighter=name, bind_pose=_bind_pose(row), row=row, actions=ACTIONS[name])
        jobs += [Job(name, "figures.fighter:make_villager", dict(name=name, row=row)),
                 Job(f"what the {name} does", "figures.clips:make_villager_clips", options)]
    return jobs


def village_jobs():
    return [Job("village", "pictures.village:make", {}, (CAMERA,)),
            Job("name of the game", "pictures.village:make_name"),
            Job("flights over the village", "places.village_scene:make_flights"),
            *(Job(f"{task} {name} {look}", f"pictures.village:{task}_building", dict(name=name, look=look))
              for name, look in sorted({(name, look_of(name, level)) for name, level in BUILDING_LEVELS})
              for task in ("make", "draw")),
            *(Job(f"wings of the great hall {level}", "pictures.village:make_wings", dict(level=level))
              for level in LEVELS[1:]),
            Job("wings of the great hall", "places.village_scene:make_wings"),
            *(Job(f"{name} outside", "places.village_scene:make_exteriors", dict(name=name)) for name in BUILDINGS),
            *(Job(f"room of {name}", "pictures.village:make_room", dict(name=name)) for name in INTERIORS),
            *(Job(f"{name} inside", "places.interiors:make", dict(name=name)) for name in INTERIORS)]


def advert_jobs():
    return [Job(f"advert for {name}", "pictures.adverts:make", dict(name=name)) for name in ADVERTS]


def item_jobs():
    return [*(Job(f"pictures of {name}", "pictures.portraits:make_items", dict(name=name)) for name in ITEMS),
            Job("pictures of rings", "pictures.rings:make", {}, enum_headers()),
            Job("pictures of figureheads", "pictures.figureheads:make", {}, enum_headers())]


def place_jobs(tables):
    jobs, object_jobs = [], [Job(name, "places.object_models:make", dict(name=name)) for name in OBJECTS]
    for name in REGIONS:
        layout = layout_file(name)
        jobs += [Job(name, "pictures.arenas:make", dict(name=name, fighters=scene_fighters(name, CAST, tables)),
                     (layout,)),
                 Job(f"battles in {name}", f"places.{'assault' if name in ATTACKED else 'battle'}:make",
                     dict(name=name), (layout,))]
        if REGIONS[name].things:
            jobs.append(Job(f"{name}'s things", "places.object_models:make_regional", dict(region=name)))
        jobs += [Job(f"{name}'s {house['Name']}", "places.object_models:make_house",
                     dict(region=name, name=house["Name"], length=house["Length"], width=house["Width"],
                          look=house["Look"]))
                 for house in json.loads(layout.read_text())["Houses"]]
    jobs.append(Job("houses for battles", "places.battle:make_houses", dict(names=list(REGIONS)),
                    tuple(map(layout_file, REGIONS))))
    jobs.append(Job("shapes for battles", "places.battle:make_shapes", dict(
        fighters=[_view(name, row) for name, row in (CAST | VARIANTS).items()])))
    jobs.append(Job("looks for battles", "places.views:make"))
    # The pictures of the regions first, since they take longest.
    return [*sorted(jobs, key=lambda job: job.name not in REGIONS), *object_jobs]


def sound_jobs():
    options = dict(battle_narration=dict(lists=["battle_narration_eng", "battle_narration_rus"]))
    return [Job(f"sounds of {scheme}", "sounds.files:make",
                dict(scheme=scheme, **options.get(scheme, {})))
            for scheme in SCHEMES]


def story_jobs():
    return [Job("stories", "stories.episodes:make_list"),
            *(Job(f"story {name}", "stories.episodes:make", dict(name=name), (LAYOUT, *LANGUAGES))
              for name in EPISODES)]


if __name__ == "__main__":
    fighters = Tables(CONTENT / "config/characters")
    # The longest jobs first, since they determine the total time.
    run([*village_jobs(), *place_jobs(fighters), *story_jobs(), *sound_jobs(), *item_jobs(), *fighter_jobs(fighters),
         *villager_jobs(), *interface_jobs(), *advert_jobs()], CONTENT / "generated")
