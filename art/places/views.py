"""Writes the views of objects in battles: their models, with the components for their states, movements and sounds. See
the classes in src/client/presentation/objects."""
from kit.json_files import write_json
from kit.outlines import AIMED_AT, INVITING, OUTLINE_TYPES, outline_controllers
from places.battle import box
from places.figureheads import FIGUREHEADS
from places.houses import GATE_HEIGHT, GATE_WIDTH
from places.regions import looks_of
from places.ships import ship_look
from sounds.names import sound

# ---- Outlines

FLASH = [.42, .25, .05, 1]  # the glow of objects that the player aims at or can use


def outline_pair(path):
    return {f"m_outline{name}": f"{path}:{kind}" for name, kind in OUTLINE_TYPES.items()}


def outlines_around(shapes, colour, min_opacity):
    """Only the renderers in `shapes` have outlines. Characters in front of them cover the outlines."""
    return [line | dict(m_outlineObjects=[
        dict(m_renderer=shape, **(dict(m_seeThrugh=False) if "Pixel" in line["type"] else {})) for shape in shapes])
            for line in outline_controllers(colour, min_opacity)]


# ---- Parts

def effect(name, *tags):
    return dict(m_effectName=name, m_effectTags=[f"@{tag}" for tag in tags])


def zone(radius, height=1.):
    """Returns the zone in which characters can use the object. It is also the collider for touches."""
    return dict(name="zone", layer="InteractiveObjects", components=[
        dict(type="SphereCollider", Radius=radius, Center=[0, height, 0], IsTrigger=True)])


def cover(name, shapes, hidden, remaining=()):
    """Returns an object that hides some parts while one of its shapes is between a character and the camera. Other
    parts become visible instead."""
    return dict(name=f"{name}_cover", components=[
        dict(type="VisibleObject", m_opaqueGeometry=[f"@{part}" for part in hidden],
             m_transparentGeometry=[f"@{part}" for part in remaining]),
        *(shape | dict(IsTrigger=True) for shape in shapes)])


def invisible_part(path):
    """Hides a part of a model that only exists for outlines: it has no gaps, unlike the visible part around it."""
    name, _, below = path.partition("/")
    return dict(name=name, **(dict(children=[invisible_part(below)]) if below else dict(
        components=[dict(type="MeshRenderer", Materials=["res:materials/unseen"])])))


def object_view(kind, model, fields, children=(), components=(), moves=(), size=1, part=None, shapes=(), hidden=()):
    """Returns the view of an object: its renderer, which contains its model. The renderer has the outline for objects
    that can be used, and the model has the outline for the current target. With `part`, that part of the model has both
    outlines instead, drawn around the invisible `shapes` below it. `hidden` are parts that are invisible at first."""
    root = model.split("/")[-1]
    aimed_at = outline_controllers(AIMED_AT, .6)
    body = dict(name=root, template=f"models/{model}", scale=[size] * 3,
                components=[*([] if part else aimed_at), *moves])
    body["children"] = [dict(name=name, active=False) for name in hidden]
    if part:
        around = [f"@{root}/{part}/{shape}:MeshRenderer" for shape in shapes]
        body["children"].append(dict(
            name=part, components=[*outlines_around(around, INVITING, .25), *outlines_around(around, AIMED_AT, .6)],
            children=[invisible_part(shape) for shape in shapes]))
    outlined = f"@{root}/{part}" if part else "@"
    return dict(components=[dict(type=kind, m_activeIndicationPair=outline_pair(outlined), **fields), *components,
                            *([] if part else outline_controllers(INVITING, .25))],
                children=[body, *children])


# ---- Breakables

def breakable_view(model, stages, break_sound, children=(), hidden=(), **fields):
    name = model.split("/")[-1]
    return object_view(
        fields.pop("kind", "BreakableRenderer"), model,
        dict(m_animation=f"@{name}:Animation", m_onTakeHitClip="res:animation/arenas/take_hit",
             m_breakStages=[f"@{name}/body/stage_{stage}" for stage in range(stages)],
             m_tagHealthBar=f"@{name}/tag_health_bar", m_tagFlag=f"@{name}/tag_health_bar", m_blinkColor=FLASH,
             m_takeHitEffect=effect("splinters", "tag_hit"), m_breakEffect=effect("wreck", "tag_hit"),
             m_takeHitSound=sound("gate_hit" if name == "gate" else "hit_wood"), m_breakSound=sound(break_sound),
             **fields),
        [dict(name="tag_hit", position=[0, .8 if stages == 3 else 1.5, 0]), *children],  # gates have 4 stages
        part="body" if name == "gate" else None, shapes=GATE_LEAVES if name == "gate" else (), hidden=hidden)


# At the last of the four stages, the leaves are gone.
GATE_LEAVES = [f"stage_{stage}/leaf_{side}_{stage}/whole" for stage in range(3) for side in ("left", "right")]
# Both towers are hidden together with the beam, which would otherwise end in the air. The leaves stay, since players
# have to break them.
GATE_COVER = cover(
    "frame", [box([2.9, 8, 2.4], [side * (GATE_WIDTH / 2 + 1.45), 4, 0]) for side in (-1, 1)] + [
        box([GATE_WIDTH, 4.3, .8], [0, 4.35, 0])],
    ["gate/tower_left", "gate/tower_right", "gate/beam"], ["gate/foot_left", "gate/foot_right"])
# Touching a tower, or what is above the leaves, selects the gate.
GATE_FRAME = dict(name="zone", layer="InteractiveObjects", components=[
    box(size, [x, size[1] / 2 + low, 0], IsTrigger=True) for size, x, low in (
        ([2.7, 8, 2.7], GATE_WIDTH / 2 + 1.4, 0), ([2.7, 8, 2.7], -GATE_WIDTH / 2 - 1.4, 0),
        ([GATE_WIDTH, 2.4, .8], 0, GATE_HEIGHT - .3))])

BREAKABLES = {
    **{f"{kind}/{model}": breakable_view(f"breakable/{model}", 3, "barrel_broken")
       for kind, name in dict(barrel="barrel", box="crate").items() for model in looks_of(name)},
    "gate/gate": breakable_view(
        "breakable/gate", 4, "gate_broken", kind="BreakableGateRenderer", m_distanceForShowIndicator=18,
        m_openClip="res:animation/arenas/open", m_closeClip="res:animation/arenas/close",
        m_distBlinkColor=FLASH, m_distBlinkTime=1.6,
        m_punchBubbleEffects=[effect(f"gate_bubble_{i}", "bubbles_before", "bubbles_behind") for i in (1, 2, 3)],
        children=[dict(name=f"bubbles_{side}", position=[x, 2.7, z])
                  for side, x, z in (("before", 1., 1.2), ("behind", -1., -1.2))] + [GATE_COVER, GATE_FRAME],
        hidden=("foot_left", "foot_right"))}

def jars_view(model):
    """Returns jars, which break when a character runs into them."""
    return dict(
        layer="CharacterCollisionOnly",
        components=[dict(type="SimpleBreakablePoint"),
                    dict(type="SphereCollider", Radius=.45, Center=[.2, .4, 0], IsTrigger=True),
                    dict(type="SimpleBreakableRenderer", m_notBrokenView="@jars/whole", m_brokenView="@jars/broken",
                         m_breakingEffect=effect("shards", "jars/tag_break"), m_breakingSound=sound("jar_broken"))],
        children=[dict(name="jars", template=f"models/breakable/{model}",
                       children=[dict(name="broken", active=False)])])

# ---- Objects that characters use


def usable_view(kind, model, reach, tag, fields=None, **parts):
    root = model.split("/")[-1]
    return object_view(kind, model, dict(m_TagFlag=f"@{tag}" if tag == "zone" else f"@{root}/{tag}",
                                         m_interactiveZone="@zone:SphereCollider") | (fields or {}),
                       [zone(reach), *parts.pop("children", ())], **parts)


def loot_view(kind):
    return usable_view("LootRenderer", f"interactive/loot_{kind}", 1.2, "tag_effect", dict(
        m_addedLootSound=sound("loot"), m_collectedLootSound=sound("loot")), size=.65)


FLOATING = [dict(type="Animation", Clip="res:animation/arenas/floating")]
INTERACTIVES = {
    "key/key": usable_view("KeyRenderer", "interactive/key", 1.2, "tag_effect", dict(
        m_keySparklingEffect=effect("sparkles", "key/tag_effect")), moves=FLOATING),
    "keygate/keygate": usable_view(
        "KeyGateRenderer", "interactive/keygate", 2.5, "zone", dict(
            m_animation="@keygate:Animation", m_openClip="res:animation/arenas/open",
            m_closeClip="res:animation/arenas/close", m_openSound=sound("gate_open"), m_distanceForShowIndicator=18,
            m_blinkColor=FLASH, m_blinkTime=1.6, m_selectedBlinkColor=FLASH),
        children=[cover("frame", [box([3.5, 3.5, .7])], ["keygate/frame"], ["keygate/foot"])], hidden=["foot"]),
    **{f"fireplace/{model}": usable_view(
        "FireplaceRenderer", f"interactive/{model}", 2.8, "tag_fire", dict(
            m_distanceForShowIndicator=18,
            m_fireEffect=effect("fireplace", f"{model}/tag_fire"),
            m_firelessEffect=effect("embers", f"{model}/tag_fire"), m_setFireSound=sound("fire_start"),
            m_burnSound=sound("fireplace", "BattleCharacterAbilityLoopLevel"))) for model in looks_of("fireplace")},
    "grail/grail": usable_view(
        "GrailRenderer", "interactive/grail", 1.2, "tag_effect", dict(
            m_animation="@grail:Animation", m_dropAnimation="res:animation/arenas/drop",
            m_openedAnimation="res:animation/arenas/floating", m_graphicEffect=effect("sparkles", "grail/tag_effect"),
            m_dropSound=sound("grail", "BattleIndication"), m_receiveSound=sound("grail", "BattleIndication")),
        moves=[dict(type="Animation", Clips=["res:animation/arenas/drop", "res:animation/arenas/floating"])], size=.5),
    "thor_hammer/thor_hammer": usable_view(
        "ThorHammerRenderer", "interactive/thor_hammer", 1.5, "tag_effect", dict(
            _effectOnRegister=effect("thunder", "thor_hammer"), _effectOnDeregister=effect("thunder", "thor_hammer"),
            _pickupSound=sound("hammer_thunder"), _spawnSound=sound("landing"), _dropSound=sound("hit_iron"),
            _animator="@:StateMachine"),
        components=[dict(type="StateMachine", Design="res:animation/arenas/hammer")]),
    "torch/torch": object_view(
        "TorchRenderer", "weapons/torchs/torch", dict(
            m_interactiveZone="@zone:SphereCollider", m_TagFlag="@fire", _fireEffect=effect("torch", "fire"),
            _effectOnRegister=effect("sparks", "fire"), _effectOnDeregister=effect("embers", "fire"),
            _pickupSound=sound("torch_lit"), _dropSound=sound("hit_wood"), _animator="@:StateMachine",
            _progressImage="@time:Image"),
        [zone(1.2), dict(name="fire", position=[0, .95, 0]), dict(
            name="time", position=[0, 1.7, 0], scale=[.01, .01, .01], components=[
                dict(type="Rectangle", SizeDelta=[60, 8]), dict(type="Image", Color=[1, .78, .25, 1])])],
        [dict(type="StateMachine", Design="res:animation/arenas/torch")]),
    **{f"loot/{name}": loot_view(kind) for name, kind in dict(
        loot_poor="poor", loot_common="common", loot_rich="rich",
        loot="poor", loot_gold="rich").items()}}  # the last two are dropped by dead characters

# ---- Control points

STONES = dict(
    components=[dict(type="ControlPoint", _settings="res:settings/ControlPoint"),
                dict(type="ControlPointRenderer", _controlPoint="@", _captureIndicator="@circle",
                     _indicatorSettings="res:settings/ControlPointIndicator", _rendererRoot="@stones",
                     _spinMarker="@stones/marker")],
    children=[dict(name="stones", template="models/interactive/control_point"),
              dict(name="circle", components=[dict(
                  type="ParticleSystem", Rate=40, MaxCount=80, StartLifetime=1.4, StartSpeed=.9, StartSize=.22,
                  Radius=5.6, Spread=4, IsGlow=True, Sprite="res:particles/spark")])])

# ---- Ships


SHIP_LEVELS = range(1, 11)
# Touching the hull or the sail selects the ship. The ground around it is for walking.
SHIP = dict(name="zone", layer="InteractiveObjects", components=[
    box([4, 3, 13], IsTrigger=True), box([5.8, 4, 1.8], [0, 4.6, .8], IsTrigger=True)])


def burn_curve(*keys):
    """Each key is a number of seconds since the fire started, and the fraction that has burned by then."""
    return dict(Keys=[dict(Time=time, Value=fraction) for time, fraction in keys])


def ship_view(level):
    model = f"drakar_{ship_look(level):02}"
    ship = f"{model}/ship"
    hull = f"@{ship}/hull:MeshRenderer"
    return object_view(
        "DrakarRenderer", f"drakkars/{model}", dict(
            m_tagDrakkarHead=f"@{ship}/tag_drakkar_head", m_tagHealth=f"@{model}/tag_health", m_blinkColor=FLASH,
            m_animation=f"@{model}:Animation",
            m_burnEffect=effect("ship_fire", ship), m_smoke=effect("ship_smoke", ship),
            m_burnSound=sound("ship_burning", "BattleSoundsWaterLevel"),
            m_breakSound=sound("ship_sinking", "BattleAmbientLevel"),
            m_interactiveZone="@zone:BoxCollider", m_throwInMeOutlineAnimation=outline_pair("@attack"),
            m_burnRenderer=hull, m_burnSpeed=burn_curve((0, 0), (3, .1), (10, .3)),
            m_burnSail=f"@{ship}/sail:MeshRenderer", m_burnSailSpeed=burn_curve((0, 0), (1, .15), (4.5, 1)),
            m_drakarFlagController="@:DrakarFlagController"),
        [SHIP, dict(name="attack", components=outlines_around([hull], [1, .3, .1, 1], .4))],
        [dict(type="DrakarFlagController", m_drakarRenderer="@", m_flag=f"@{ship}/flag:MeshRenderer",
              m_sail=f"@{ship}/sail:MeshRenderer",
              **{f"m_{side}Team{part}": f"res:materials/{side}_team" for side in ("player", "enemy")
                 for part in ("Flag", "Sail")})])


def make(folder):
    templates = {f"breakable/{path}": template for path, template in BREAKABLES.items()}
    templates |= {f"interactive/{path}": template for path, template in INTERACTIVES.items()}
    templates["control_points/stones"] = STONES
    templates |= {f"simple_breakables/{template}": jars_view(template) for template in looks_of("jars")}
    templates |= {f"drakkars/drakar_{level:02}": ship_view(level) for level in SHIP_LEVELS}
    heads = {f"head_{kind}_gen_{level:02}": f"head_{kind}_gen_{ship_look(level):02}"
             for kind in FIGUREHEADS for level in SHIP_LEVELS}
    return [*(write_json(folder / f"resources/entity/renderers/{path}.json", dict(name=path.split("/")[-1], **template))
              for path, template in templates.items()),
            *(write_json(folder / f"resources/templates/objects/heads/{head}.json",
                         dict(name=head, template=f"models/drakkars/{model}")) for head, model in heads.items())]
