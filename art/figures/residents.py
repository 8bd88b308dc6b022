"""The views of people in the village: in its buildings, and on the screens of heroes. See the classes in
src/client/presentation/village."""
from figures.skeleton import JOINTS
from figures.villagers import CLIP_PREFIXES, DOINGS, VILLAGERS
from figures.views import TAGS, joint_path
from kit.designs import write

CLIPS, DYED = "res:animation/village/characters", ["res:materials/player_team"]
# Workers have a component for their work.
WORKERS = dict(
    smith=dict(type="SmithRenderer", m_hammerSparksSpawnPoint="@anvil", m_hammerSparksEffectName="smith_hammer_work"),
    shipman=dict(type="ShipmanRenderer"))
ANVIL = [0, .95, .72]  # in front of the smith
# For people on a screen, where there is no ground.
SHADOW = dict(name="shadow", position=[0, .01, 0], rotation=[90, 0, 0], components=[
    dict(type="SpriteRenderer", Sprite="res:decals/shadow", Size=[1.5, 1.5], Color=[.01, .02, .05, .75],
         SortingOrder=-20)])


def _tag(name):
    return f"{joint_path(TAGS[name][0])}/{name}"


def person(name, clips, mesh):
    """The animation is at the root, as the game expects."""
    components = [
        dict(type="Animation", Clips=[f"{CLIPS}/{name}/{clip}" for clip in clips], PlaysAutomatically=False),
        dict(type="HeadLookController", m_segments=[dict(
            m_firstTransform=joint_path("Neck"), m_lastTransform=joint_path("Head"), m_thresholdAngleDifference=5,
            m_maxAngleDifference=60, m_maxBendingAngle=55)]),
        dict(type="VillageBuildingCharacterRenderer", m_animation="@", m_tagEffectSpawn=_tag("tag_head_effect"),
             m_headLookController="@", m_headLookSettings="res:settings/VillageHeadLook")]
    children = [mesh]
    if name in WORKERS:
        components.append(WORKERS[name])
    if name == "smith":
        children.append(dict(name="anvil", position=ANVIL))
    return dict(name=name, components=components, children=children)


def hero(name, hands):
    """The meshes of the battle, and the hero's first weapons."""
    bones = dict(Mesh=f"res:models/characters/{name}/solid", Bones=[joint_path(joint) for joint in JOINTS],
                 RootBone=joint_path("Hips"), Materials=DYED)
    mesh = dict(name="mesh", template=f"models/characters/{name}", children=[
        dict(name="mesh_solid", components=[dict(type="SkinnedMeshRenderer", **bones)])])
    for hand in hands:
        held = dict(name="weapon", template=f"models/weapons/{name}/weapon_{hand}_01",
                    components=[dict(type="MeshRenderer", Materials=DYED)])
        inner = dict(name=f"hand_weapon_{hand[0]}", children=[held])
        for joint in reversed(joint_path(f"{hand.capitalize()}Hand").split("/")[1:]):
            inner = dict(name=joint, children=[inner])
        mesh["children"].append(inner)
    prefix = CLIP_PREFIXES[name]
    return person(name, [f"{prefix}_{doing}" for doing in ("greathall_idle", "menu_passive", "menu_active")], mesh)


def villager(name):
    mesh = dict(name="mesh", template=f"models/village/{name}", children=[
        dict(name="mesh_solid", components=[dict(type="SkinnedMeshRenderer", Materials=DYED)]),
        dict(name="mesh_solid_lod_01", active=False)])
    return person(name, list(DOINGS[name]), mesh)


def make(folder, heroes):
    """`heroes` are the hands in which each hero holds something."""
    folder = folder / "resources/templates/characters/village"
    people = {name: hero(name, hands) for name, hands in heroes.items()} | {name: villager(name) for name in VILLAGERS}
    people["brynhildr"]["components"][0]["Clips"].append(f"{CLIPS}/brynhildr/br_greathall_hevding")
    return [*(write(folder / f"{name}.json", design) for name, design in people.items()),
            *(write(folder / f"new_menu_templates/{name}_menu.json",
                    dict(name=f"{name}_menu", template=f"templates/characters/village/{name}", children=[SHADOW]))
              for name in heroes)]
