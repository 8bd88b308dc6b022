"""Creates the JSON templates of people in the village: in its buildings, and on the screens of heroes. See the classes
in src/client/presentation/village."""
from figures.skeleton import BONES
from figures.views import TAGS, bone_path
from figures.villagers import ACTIONS, CLIP_PREFIXES, VILLAGERS
from kit.json_files import write_json

CLIPS, TEAM_MATERIAL = "res:animation/village/characters", ["res:materials/player_team"]
# Additional components of workers.
WORKERS = dict(
    smith=dict(type="SmithRenderer", m_hammerSparksSpawnPoint="@anvil", m_hammerSparksEffectName="smith_hammer_work"),
    shipman=dict(type="ShipmanRenderer"))
ANVIL = [0, .95, .72]  # in front of the smith
# For people on a screen, where there is no ground.
SHADOW = dict(name="shadow", position=[0, .01, 0], rotation=[90, 0, 0], components=[
    dict(type="SpriteRenderer", Sprite="res:decals/shadow", Size=[1.5, 1.5], Color=[.01, .02, .05, .75],
         SortingOrder=-20)])


def _tag(name):
    return f"{bone_path(TAGS[name][0])}/{name}"


def person_template(name, clips, mesh):
    """Returns the template of a person. The animation is at the root, as the game expects."""
    components = [
        dict(type="Animation", Clips=[f"{CLIPS}/{name}/{clip}" for clip in clips], PlaysAutomatically=False),
        dict(type="HeadLookController", m_segments=[dict(
            m_firstTransform=bone_path("Neck"), m_lastTransform=bone_path("Head"), m_thresholdAngleDifference=5,
            m_maxAngleDifference=60, m_maxBendingAngle=55)]),
        dict(type="VillageBuildingCharacterRenderer", m_animation="@", m_tagEffectSpawn=_tag("tag_head_effect"),
             m_headLookController="@", m_headLookSettings="res:settings/VillageHeadLook")]
    children = [mesh]
    if name in WORKERS:
        components.append(WORKERS[name])
    if name == "smith":
        children.append(dict(name="anvil", position=ANVIL))
    return dict(name=name, components=components, children=children)


def hero_template(name, hands):
    """Returns the template of a hero, with the meshes of the battle and the first weapons."""
    mesh_fields = dict(Mesh=f"res:models/characters/{name}/solid", Bones=[bone_path(bone) for bone in BONES],
                       RootBone=bone_path("Hips"), Materials=TEAM_MATERIAL)
    mesh = dict(name="mesh", template=f"models/characters/{name}", children=[
        dict(name="mesh_solid", components=[dict(type="SkinnedMeshRenderer", **mesh_fields)])])
    for hand in hands:
        weapon = dict(name="weapon", template=f"models/weapons/{name}/weapon_{hand}_01",
                      components=[dict(type="MeshRenderer", Materials=TEAM_MATERIAL)])
        nested = dict(name=f"hand_weapon_{hand[0]}", children=[weapon])
        for bone in reversed(bone_path(f"{hand.capitalize()}Hand").split("/")[1:]):
            nested = dict(name=bone, children=[nested])
        mesh["children"].append(nested)
    prefix = CLIP_PREFIXES[name]
    return person_template(name, [f"{prefix}_{action}" for action in ("greathall_idle", "menu_passive", "menu_active")],
                           mesh)


def villager_template(name):
    mesh = dict(name="mesh", template=f"models/village/{name}", children=[
        dict(name="mesh_solid", components=[dict(type="SkinnedMeshRenderer", Materials=TEAM_MATERIAL)]),
        dict(name="mesh_solid_lod_01", active=False)])
    return person_template(name, list(ACTIONS[name]), mesh)


def make(folder, heroes):
    """`heroes` contains the name of each hero, and the hands in which the hero holds something."""
    folder = folder / "resources/templates/characters/village"
    people = {name: hero_template(name, hands) for name, hands in heroes.items()}
    people |= {name: villager_template(name) for name in VILLAGERS}
    # Brynhildr sometimes replaces the chieftain, the hevding, in the great hall.
    people["brynhildr"]["components"][0]["Clips"].append(f"{CLIPS}/brynhildr/br_greathall_hevding")
    return [*(write_json(folder / f"{name}.json", template) for name, template in people.items()),
            *(write_json(folder / f"new_menu_templates/{name}_menu.json",
                         dict(name=f"{name}_menu", template=f"templates/characters/village/{name}", children=[SHADOW]))
              for name in heroes)]
