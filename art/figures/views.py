"""Creates the JSON templates of characters and weapons in battles: their "views", which connect bones and meshes with
the game's components. What all characters have in common is in content/resources/templates/characters/fighter.json."""
from figures.ragdoll import ragdoll
from figures.skeleton import BONES, PARENTS
from kit.outlines import AIMED_AT, outline_controllers
from sounds.names import sound

# Positions that the game's code looks for, by name: the parent bone, and the position relative to it.
TAGS = dict(tag_head=("Head", (0, .16, 0)), tag_head_effect=("Head", (0, .34, 0)), tag_health_bar=(None, (0, 2, 0)),
            tag_flag=(None, (0, 2.18, 0)), tag_target=("Spine1", (0, .08, 0)), tag_pet=("LeftShoulder", (.13, .10, 0)),
            tag_body=("Spine", (0, 0, 0)), tag_leftarm=("LeftArm", (0, 0, 0)), tag_rightarm=("RightArm", (0, 0, 0)),
            tag_leftleg=("LeftUpLeg", (0, 0, 0)), tag_rightleg=("RightUpLeg", (0, 0, 0)),
            hand_chest_l=("LeftHand", (.05, -.06, .08)))
PART_TYPES = dict(body="Body", head="Head", leftarm="LeftArm", rightarm="RightArm", leftleg="LeftLeg",
                  rightleg="RightLeg")
VOICE_SOUNDS = dict(m_takeHitSound="hurt", m_deadSound="death", m_deadWithCutoffSound="death")
PETS = dict(strider="templates/pets/hawk")
COMMON, PAINT, MESH = "templates/characters/fighter", "materials/painted", "@mesh"


def bone_path(name):
    path = []
    while name:
        path.insert(0, name)
        name = PARENTS[name]
    return "/".join([MESH, *path])


def _effect(effect, *tags):
    return dict(m_effectName=effect, m_effectTags=[f"{bone_path(TAGS[tag][0])}/{tag}" for tag in tags])


def _skinned_mesh(model, mesh):
    return dict(m_meshPath=f"models/characters/{model}/{mesh}", m_bonesOrder=BONES)


def _in_game_space(point):
    """Mirrors x, since the game's x points the other way."""
    return [round(float(x), 4) for x in (-point[0], *point[1:])]


def _severed_parts(pieces):
    """Returns two objects for each part. When a character is cut apart, the game adds the part's mesh to `_cutoff` if
    the part flies off, or to `_precut` if it stays on the body."""
    for part, (centre, size) in pieces.items():
        yield dict(name=part + "_precut", components=[dict(type="SkinnedMeshRenderer")])
        yield dict(name=part + "_cutoff", layer="Ragdoll", position=_in_game_space(centre),
                   components=[dict(type="MeshRenderer"), dict(type="Body"),
                               dict(type="BoxCollider", Size=[round(float(x), 3) for x in size])])


def voice_of(build):
    """Returns the character's voice: see sounds/effects.py."""
    return "woman" if build.get("is_woman") else "giant" if build.get("bulk", 1) > 1.15 else "man"


def fighter_view(name, model, voice, bind_pose, pieces):
    """`model` is the name of the character's model. `pieces` are the parts that can be cut off, each with its centre
    and size."""
    hands = {f"m_{side}{what}Tag": f"{bone_path(bone + 'Hand')}{weapon}"
             for side, bone in (("left", "Left"), ("right", "Right"))
             for what, weapon in (("Hand", ""), ("Weapon", f"/hand_weapon_{side[0]}"))}
    # On land, the game shows the arena's effect instead.
    feet = dict(m_effectName="step_water", m_effectTags=[bone_path("LeftFoot"), bone_path("RightFoot")])
    chest = dict(m_solidMeshes=[_skinned_mesh(model, "solid"), _skinned_mesh(model, "simple")],
                 m_solidMaterialsPathes=[PAINT] * 2, m_cutoffMaterialPath=PAINT)
    if pieces:
        chest["m_goreMeshes"] = [dict(m_name="generic", m_parts=[
            dict(m_type=PART_TYPES[part], m_cutoff=f"models/characters/{model}/{part}_cutoff",
                 m_precut=_skinned_mesh(model, part + "_precut")) for part in pieces])]
    renderer = dict(
        type="CharacterRendererHuman", m_renderer=f"{MESH}/mesh_solid", m_animation=MESH, **hands,
        m_leftFootTag=bone_path("LeftFoot"), m_rightFootTag=bone_path("RightFoot"), m_hipsChainTag=bone_path("Hips"),
        m_spineChainTag=bone_path("Spine1"), m_headLookController="@",
        m_stunningEffect=_effect("stunned", "tag_head_effect"), m_stuporEffect=_effect("stupor", "tag_head_effect"),
        m_attackEffects=[dict(m_graphicEffectType=kind, m_effect=_effect(effect, "tag_target", "tag_head"))
                         for kind, effect in dict(Slash="blood_slash", Prick="blood_prick").items()],
        m_bleedingEffect=_effect("blood_prick", "tag_target"),
        m_vulnerabilityEffect=_effect("vulnerable", "tag_target"),
        m_hitByThorHammerEffect=_effect("struck_by_thunder", "tag_target"),
        m_takeHitGodModeEffect=_effect("untouchable", "tag_target"),
        m_attackLocalPlayerEffect=_effect("effect_first_attack", "tag_head_effect"),
        m_attackByAbilityEffect=_effect("effect_attack_ability", "tag_head_effect"),
        **{field: sound(f"{cry}_{voice}", "BattleCharacterLevel") for field, cry in VOICE_SOUNDS.items()},
        m_stepEffect=feet, m_stepWaterEffect=feet, m_meshController=dict(m_chest=chest),
        m_petControllerPath=PETS.get(model, ""))
    body = [*(dict(name=name, components=[dict(type="SkinnedMeshRenderer")])
              for name in ("mesh_solid", "mesh_solid_lod_01")), ragdoll(bind_pose)]
    if pieces:
        body.append(dict(name="mesh_gore_generic", children=list(_severed_parts(pieces))))
    head = dict(type="HeadLookController", m_segments=[
        dict(m_firstTransform=bone_path("Neck"), m_lastTransform=bone_path("Head"), m_thresholdAngleDifference=5,
             m_maxAngleDifference=60, m_maxBendingAngle=55)])
    shadow = dict(name="shadow", components=[dict(type="FakeShadowController", m_body=bone_path("Hips"))])
    return dict(name=name, template=COMMON, components=[head, renderer],
                children=[shadow, dict(name="mesh", template=f"models/characters/{model}",
                                       components=[dict(type="Animation"),
                                                   *outline_controllers(AIMED_AT, .6, f"{MESH}/mesh_solid")],
                                       children=body)])


# For each type of weapon, the end of its renderer's class name, and its material.
WEAPONS = dict(sword=("Sword", "Metal"), axe=("Axe", "Metal"), spear=("Spear", "Wood"), shield=("Shield", "Wood"),
               pitchfork=("Pitchfork", "Wood"), staff=("", "Wood"), javelin=("Javelin", "Wood"),
               torch=("Torch", "Wood"))

BLOCK_EFFECTS = dict(Metal="clash_iron", Wood="clash_wood")


def _sound(name):
    return sound(name, "BattleWeaponLevel")


# Additional fields of weapons that are thrown.
THROWN_FIELDS = dict(
    javelin=dict(m_throwingSound=_sound("throw")),
    torch=dict(m_throwingSound=_sound("throw"), m_setFireSound=_sound("torch_lit"),
               m_burnSound=sound("torch_burning", "BattleCharacterAbilityLoopLevel"),
               m_fireEffect=dict(m_effectName="torch", m_effectTags=["@tag_effect"]),
               m_fireDeadEffect=dict(m_effectName="torch_out", m_effectTags=["@tag_effect"])))


def weapon_view(name, kind, hold, low, high):
    """`hold` says how the character holds its weapons, such as "dual". `low` and `high` are opposite corners of the
    weapon's box."""
    renderer, material = WEAPONS[kind]
    size = [round(float(x), 3) for x in high - low]
    return dict(name=name.split("/")[1], template=f"models/weapons/{name}", layer="Ragdoll", components=[
        dict(type="WeaponRenderer" + renderer, m_effectTags=["@tag_effect"], m_weaponMaterial=material,
             m_blockEffect=dict(m_effectName=BLOCK_EFFECTS[material], m_effectTags=["@tag_effect"]),
             _weaponSoundSettings=f"res:settings/weapons/{hold}_{kind}",
             m_friendlyTeamColor=[.184, .498, .839, 1], m_enemyTeamColor=[.847, .255, .184, 1],
             **THROWN_FIELDS.get(kind, {})),
        dict(type="Body", IsKinematic=True),
        dict(type="BoxCollider", enabled=False, Center=_in_game_space((low + high) / 2), Size=size)])
