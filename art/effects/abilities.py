"""The graphics and sounds of all effects on characters: a row for each type, named as in the game's code. The classes
that show them are in src/client/presentation/characters/effects."""
import re
import xml.etree.ElementTree as xml
from pathlib import Path

from kit.designs import write
from places.looks import effect
from sounds.names import sound

FILE = Path(__file__).resolve().parents[2] / "content/config/characters/clips.xml"
CLIPS = {clip.get("Name"): clip.get("Markers") or "" for clip in xml.parse(FILE).getroot()}
# Markers in these clips.
SWISH, SWING, LEFT_SWING, STRIKE = "swing", "attack_right_start", "attack_left_start", "activate_ability"

# The positions and rotations of graphics, relative to the character's feet.
PLACES = dict(body=((0, 0, 0), None), chest=((0, 1.1, 0), None), head=((0, 2.05, 0), None), ahead=((0, .05, 1.6), None),
              front=((0, 1.15, 1.1), (90, 0, 0)), cut=((0, 1.15, .15), (0, 0, -16)),
              back_cut=((0, 1.1, .15), (0, 0, 14)), chop=((0, 1.1, .3), (0, 0, 82)))


def when(clip, moment=SWING):
    """Returns the share of the clip before the marker."""
    moments = dict(re.findall(r"(\w+) ([\d.]+)", CLIPS[clip]))
    return float(moments.get(moment) or moments.get(SWING) or moments[LEFT_SWING])


def ability_sound(name):
    return sound(name, "BattleCharacterAbilityLevel")


def shown(kind, *sounds, **fields):
    """Returns an effect's template. `sounds` are pairs of a marker and a name, or the names of sounds that play
    immediately. A field is the name of an effect if the class knows its place, otherwise a pair of an effect and a
    place."""
    used = {}

    def design(value):
        if isinstance(value, str):
            return effect(value)
        if not isinstance(value, tuple):
            return value
        used.update({place: PLACES[place] for place in value[1:]})
        return effect(*value)
    component = dict(type=f"CharacterEffectRenderer{kind}") | {name: design(value) for name, value in fields.items()}
    if sounds:
        component["m_characterTaskSounds"] = [
            dict(m_playMarkerName=f"mrk_{entry[0]}", m_sound=ability_sound(entry[1])) if isinstance(entry, tuple)
            else dict(m_sound=ability_sound(entry)) for entry in sounds]
    return dict(components=[component], children=_places(used))


def _places(names):
    return [dict(name=name, position=PLACES[name][0]) | (dict(rotation=PLACES[name][1]) if PLACES[name][1] else {})
            for name in names]


def lasting(look, place="body", begins=None):
    """Only graphics, and a sound at the start."""
    return shown("Persistent", _effect=(look, place), **(dict(_playSound=ability_sound(begins)) if begins else {}))


def once(look):
    """The graphics continue after the effect on the character has ended."""
    return shown("Basic", m_basicEffect=look, m_stopAfterEffectEnded=False)


def strike(clip, trail, place, *sounds, glow=None):
    """A single attack with full force. A blade's trail starts with the swing, and other trails when the ability takes
    effect."""
    mark = when(clip, SWING if place in ("cut", "chop", "chest") else STRIKE)
    return shown("CrownHit", *sounds, m_fireTrailEffect=(trail, place), m_trailAnimationTimeMark=mark,
                 m_useGlow=bool(glow), **(dict(m_swordGlowEffect=glow) if glow else {}))


def blade_master():
    """All attacks glow."""
    blows = "cut", "back_cut", "chop"
    row = shown("AttackTrailReplacement", _glowEffect="blade_gold", _trailAnimationSettings=[
        dict(Animation=f"Attack {i}", TimeMark=.36, Tag=f"@{place}", UseAlternativeTrail=True,
             AlternativeTrail=effect("swing_gold")) for i, place in enumerate(blows, 1)])
    row["components"][0]["_soundSettings"] = "res:settings/weapons/spear_master"
    return row | dict(children=_places(blows))


# Graphics that several types share.
LIGHTNING = shown("Lightning", "lightning", m_effectLightning="lightning", m_effectGlow="blade_storm")
SPEAR = shown("Spear", (SWISH, "quick"), m_spearThrowEffect="javelin_storm", m_trailEffect="sparks",
              m_trailEffectStartTime=.4)
WHIRL = shown("Whirligig", (SWISH, "whirl"), m_windEffect=("whirl", "body"))
LUNGE = shown("Lunge", (SWISH, "swing_spear"), (STRIKE, "quick"), _weaponTrailEffect=("thrust", "chest"),
              _lungeEffect=("gust", "body"), _lungeAnimationTimeMark=.3, _trailAnimationTimeMark=when("lunge"))
SLOWED = shown("AccelerationMasterHit", m_slowEffect=("frozen", "body"))

KINDS = dict(
    # Swordsman
    CrownHit=strike("leap", "slam_fire", "ahead", (SWISH, "swing_heavy"), (STRIKE, "fire_blow"), glow="blade_fire"),
    Counterblow=shown("Counterblow", (SWISH, "swing_heavy"), m_swordGlowActiveEffect="blade_gold",
                      m_shieldGlowActiveEffect="shield_gold", m_swordTrailStartAbilityEffect=("swing_gold", "cut"),
                      m_trailAnimationTimeMark=when("counterblow")),
    FatalitySwordsman=strike("leap", "slam_fire", "ahead", (SWISH, "swing_heavy"), (STRIKE, "fire_blow"),
                             glow="blade_fire"),
    # Spearman
    Penetrating=shown("Penetrating", (SWISH, "swing_spear"), (STRIKE, "ice_blow"), m_effect="blade_ice"),
    Dodging=shown("Dodging", (SWISH, "quick"), m_speedEffect=("gust", "body")),
    FatalitySpearman=strike("thrust", "thrust", "chest", (SWISH, "swing_spear"), (STRIKE, "ice_blow"),
                            glow="blade_ice"),
    # Strider
    Spear=SPEAR, FatalityStrider=SPEAR,
    Hawkeye=shown("Hawkeye", "hawk_cry", m_sprintEffect="swift", m_hawkEffect="shining"),
    HawkeyeReveal=once("seeing"),
    # Axefighter
    Stunning=shown("Stunning", (SWISH, "swing_heavy"), (STRIKE, "landing"), m_cycloneEffect=("gust", "body"),
                   m_trailEffect=("swing_gold", "chop"), m_trailAnimationTimeMark=when("uppercut")),
    Ram=shown("Ram", ("footstep_0", "charge_step"), m_startEffect=("fall_dust", "body"), m_runEffect=("gust", "body"),
              m_shrineEffect=("guarded", "body"), m_wavePowerEffect="shock"),
    FatalityAxefighter=strike("uppercut", "swing_gold", "chop", (SWISH, "swing_heavy"), (STRIKE, "landing"),
                              glow="blade_gold"),
    # Berserk
    Whirligig=WHIRL, FatalityBerserk=WHIRL,
    Rush=shown("Rush", "war_cry", m_rageEffect=("rage", "body")),
    # Rurik
    TrippleHit=shown(
        "TrippleHit", (SWISH, "swing_light"),
        m_rSwordGlowActiveEffect="blade_gold", m_rSwordTrailStartAbilityEffect=("swing_gold", "cut"),
        m_lSwordGlowActiveEffect="blade_gold", m_lSwordTrailStartAbilityEffect=("swing_gold", "back_cut"),
        m_rightTrailAnimationTimeMark=when("triple_1"), m_rightTrailAnimationEndTimeMark=when("triple_3"),
        m_leftTrailAnimationTimeMark=when("triple_2"), m_leftTrailAnimationEndTimeMark=when("triple_3")),
    Eagerness=shown("Eagerness", (STRIKE, "war_cry"), m_glowEffect="blade_fire",
                    m_baseZealEffect=("zeal_wave", "body")),
    AccelerationEagerness=shown("AccelerationEagerness", m_zealEffect="zeal"),
    FatalityRurik=strike("triple_1", "swing_gold", "cut", (SWISH, "swing_heavy"), glow="blade_gold"),
    # Gunnar
    MasterHit=shown("MasterHit", (SWISH, "swing_heavy"), (STRIKE, "ice_blow"), m_trailEffect=("slam_ice", "ahead"),
                    m_swordGlowActiveEffect="blade_ice", m_trailAnimationTimeMark=when("master_hit", STRIKE)),
    AccelerationMasterHit=SLOWED,
    Parry=shown("Parry", (SWISH, "swing_heavy"), m_blockEffect=("shock", "chest"), m_swordGlowActiveEffect="blade_ice",
                m_trailEffect=("swing_ice", "back_cut"), m_trailAnimationTimeMark=when("parry")),
    FatalityGunnar=strike("master_hit", "slam_ice", "ahead", (SWISH, "swing_heavy"), (STRIKE, "ice_blow")),
    # Witch
    ValiantSpirit=shown("ValiantSpirit", (STRIKE, "spirits"), _spiritEffect="spirit", _castEffect="calling"),
    ValiantSpiritAreaBuff=lasting("blessed", begins="healed"),
    Blink=once("vanish"), AccelerationBlink=lasting("swift", begins="quick"),
    HealingSpirit=shown("Spirit", _spiritEffect="spirit", _activationEffect="calling"),
    HealingSpiritAreaHeal=once("healed"),
    EvilSpirit=shown("Spirit", _spiritEffect="evil_spirit", _activationEffect="calling"),
    EvilSpiritAreaDamage=once("shock"),
    FatalitySvanhvit=strike("whirl", "swing_dread", "cut", (SWISH, "swing_spear"), (STRIKE, "fire_blow"),
                            glow="blade_dread"),
    # Brynhildr
    FearWave=shown("FearWave", (SWING, "fear_scream"), m_screamEffect=("gust", "body"), m_trailEffect=("roar", "body"),
                   m_trailAnimationTimeMark=when("fear_wave", STRIKE)),
    VulnerabilityFearWave=shown("VulnerabilityFearWave", m_fearEffect=("afraid", "body")),
    Jerk=shown("Jerk", (SWISH, "swing_spear"), m_runEffect=("gust", "body"), m_trailEffect=("thrust", "chest"),
               m_trailAnimationTimeMark=when("skewer"), m_runSound=ability_sound("quick")),
    AccelerationJerk=shown("AccelerationJerk", m_slowEffect=("frozen", "body")),
    FatalityBrynhild=strike("skewer", "thrust", "chest", (SWISH, "swing_spear"), glow="blade_gold"),
    # Stirfus
    Backstab=strike("backstab", "swing_venom", "cut", (SWISH, "swing_light"), (STRIKE, "venom"), glow="blade_venom"),
    BackstabPoison=shown("BackstabPoison", _poisonEffect=("poisoned", "chest")),
    Stealthiness=shown("Stealthiness", "vanish", _invisibleEffect=("vanish", "body")),
    FatalityStirfus=strike("backstab", "swing_venom", "cut", (SWISH, "swing_light"), (STRIKE, "venom"),
                           glow="blade_venom"),
    # Ingvarr
    Lightning=LIGHTNING, FatalityIngvarr=LIGHTNING,
    Provocation=shown("Provocation", "war_cry", m_effect="provoking"),
    ProvocationMagnet=shown("ProvocationMagnet", m_effect="provoked"),
    # Eogan
    Lunge=LUNGE, FatalityEogan=LUNGE, BladeMaster=blade_master(),
    BladeMasterBuff=shown("WeaponGlow", m_defaultEffect="zeal"),
    # Galvin
    ShieldBash=strike("hilt_bash", "shock", "front", (SWISH, "swing_heavy"), (STRIKE, "landing"),
                      glow="blade_gold"),
    AccelerationShieldBash=SLOWED, LivingFortress=lasting("stone_skin", begins="shield_up"),
    FatalityGalvin=strike("hilt_bash", "shock", "front", (SWISH, "swing_heavy"), (STRIKE, "landing"),
                          glow="blade_gold"),
    # Murdoch
    Corruption=strike("corrupt", "roar", "body", (STRIKE, "fear_scream")), CorruptionAreaDebuff=lasting("afraid"),
    Reap=strike("reap", "swing_dread", "cut", (SWISH, "swing_heavy")), AccelerationReap=SLOWED,
    FatalityMurdoch=strike("reap", "swing_dread", "cut", (SWISH, "swing_heavy")),
    # Weylin
    ShoulderSmash=strike("shoulder_smash", "shock", "front", (STRIKE, "landing")),
    Kick=strike("kick", "shock", "front", (STRIKE, "hit_wood")),
    FatalityWeylin=strike("shoulder_smash", "shock", "front", (STRIKE, "landing")),
    # Fergus
    WarCry=strike("war_cry", "war_cry", "body", (SWING, "war_cry")), WarCryBuff=lasting("strong"),
    Inspire=strike("inspire", "war_cry", "body", (SWING, "war_cry")), InspireBuff=lasting("shining"),
    FatalityFergus=strike("inspire", "slam_fire", "ahead", (SWISH, "swing_heavy"), glow="blade_fire"),
    GuardSpirit=lasting("guarded", begins="shield_up"),

    # Glyphs
    Life01=shown("Life01", m_recoveryEffect=("healing", "body")), Life02=shown("Life02", m_healEffect="healed"),
    Life03=shown("Life03", m_healEffect="healed"), Doctor=once("healed"), DoctorAreaHeal=once("healed"),
    Attack01=shown("Attack01", m_attackEffect="strong"),
    Defence01=shown("Defence01", _defenceEffect=("guarded", "body")),
    Stun01=shown("Stun01", m_shockEffect="zeal"), Ability01=lasting("shining", begins="ability_ready"),
    Ability02=lasting("shining", begins="ability_ready"), Radar01=once("seeing"),
    Wind01=lasting("swift", begins="quick"),
    Irrepressible=shown("Irrepressible", "war_cry", m_rageEffect=("rage", "body")),
    Shell01=lasting("stone_skin", begins="shield_up"), Purify01=lasting("blessed", begins="healed"),
    ViscosityAreaSlow01=lasting("frozen", begins="ice_blow"), Greed01=lasting("shining", begins="loot"),
    Valhalla=lasting("rage", begins="war_cry"),
    Invisibility01=shown("Stealthiness", "vanish", _invisibleEffect=("vanish", "body")),
    Lightning01=shown("Lightning01", "lightning", m_effectLightning="lightning"),
    LightningAreaStrike01=shown("LightningAreaStrike01", m_effectLightning="lightning"),
    SilenceArea01=lasting("silenced", "head", "venom"),

    # Thor's hammer
    ThorHammerAura=shown("ThorHammer", _thorHammerEffect=("hammer_aura", "body"), _trailEffect="sparks"))


def file_name(kind):
    """Returns the file name that the game expects, with an underscore before each word and number."""
    return re.sub(r"(?<=[a-z])(?=[A-Z0-9])|(?<=[A-Z])(?=[A-Z][a-z])", "_", kind).lower()


def make(folder):
    return [write(folder / f"resources/templates/character_effects/{file_name(kind)}.json",
                  dict(name=file_name(kind), **row)) for kind, row in KINDS.items()]
