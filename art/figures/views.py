"""What shows a fighter in a battle: his model, with all that the game's code asks for. What is the same for everybody
stands in content/resources/templates/characters/fighter.json."""
import json

from figures.fighter import TAGS
from figures.skeleton import PARENTS

MESH = "@mesh"
COMMON = "templates/characters/fighter"


def _joint(name):
    path = []
    while name:
        path.insert(0, name)
        name = PARENTS[name]
    return "/".join([MESH, *path])


def _tag(name):
    joint = TAGS[name][0]
    return f"{_joint(joint) if joint else MESH}/{name}"


def _at(*tags):
    return dict(m_effectTags=[_tag(tag) for tag in tags])


def fighter_view(name, look):
    """`name`: as the game's code calls him; `look`: that of his model."""
    hands = {f"m_{side}{what}Tag": f"{_joint(joint + 'Hand')}{weapon}"
             for side, joint in (("left", "Left"), ("right", "Right"))
             for what, weapon in (("Hand", ""), ("Weapon", f"/hand_weapon_{side[0]}"))}
    renderer = dict(
        type="CharacterRendererHuman", m_renderer=f"{MESH}/mesh_solid", m_animation=MESH, **hands,
        m_leftFootTag=_joint("LeftFoot"), m_rightFootTag=_joint("RightFoot"), m_hipsChainTag=_joint("Hips"),
        m_spineChainTag=_joint("Spine1"), m_stunningEffect=_at("tag_head_effect"), m_stuporEffect=_at("tag_head_effect"))
    return dict(name=name, template=COMMON, components=[renderer],
                children=[dict(name="mesh", template=f"models/characters/{look}", components=[dict(type="Animation")])])


def make(folder, name, look):
    path = folder / f"resources/entity/renderers/characters/{name}.json"
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_text(json.dumps(fighter_view(name, look), indent=1))
    return [path]
