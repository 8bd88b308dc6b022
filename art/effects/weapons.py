"""Writes the sounds of weapons in battles."""
from effects.abilities import SWISH, marker_time
from kit.json_files import write_json
from sounds.names import sound

# The sounds of each type of weapon: its swing through the air, and its hit.
KINDS = dict(sword=("swing_light", "hit_sword"), axe=("swing_heavy", "hit_axe"), spear=("swing_spear", "hit_spear"),
             pitchfork=("swing_spear", "hit_spear"), staff=("swing_spear", "hit_blunt"),
             shield=("swing_heavy", "hit_blunt"), torch=("swing_light", "hit_blunt"),
             javelin=("swing_spear", "javelin_hit"), master=("quick", "hit_iron"))  # master: the ability BladeMaster
# The attacks of types that don't have the usual three, with their animation clips.
ATTACKS = dict(torch={f"Torch Attack {i}": f"torch_attack_{i}" for i in (1, 2)}, javelin={})


def weapon_sound(name):
    return sound(name, "BattleWeaponLevel")


def settings(hold, kind):
    """Returns the sounds of a weapon type. The sound of a swing starts early enough to be loudest when the weapon
    arrives. That time depends on how the weapon is held."""
    swing_sound, hit_sound = (weapon_sound(name) for name in KINDS[kind])
    attacks = ATTACKS.get(kind, {f"Attack {i}": f"{hold}_attack_{i}" for i in (1, 2, 3)})
    return dict(type="WeaponSoundSettings", _hitSound=hit_sound, _defaultSwingSounds=swing_sound, _customSwingSounds=[
        dict(Animation=attack, SwingSoundFrame=marker_time(clip, SWISH), SwingSoundItem=swing_sound)
        for attack, clip in attacks.items()])


def make(folder, weapons):
    """`weapons` are pairs of a hold and a weapon type."""
    return [write_json(folder / f"resources/settings/weapons/{hold}_{kind}.json", settings(hold, kind))
            for hold, kind in weapons]
