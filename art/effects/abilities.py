"""Writes the graphics and sounds of all effects on characters: a row for each type, named as in the game's code. The
classes that show them are in src/client/presentation/characters/effects."""
import re
import xml.etree.ElementTree as xml
from pathlib import Path

from interface.enums import snake_case
from kit.json_files import write_json
from places.views import effect
from sounds.names import sound

FILE = Path(__file__).resolve().parents[2] / "content/config/characters/clips.xml"
CLIPS = {clip.get("Name"): clip.get("Markers") or "" for clip in xml.parse(FILE).getroot()}
# Names of markers in clips: when the sound of a swing starts, when the weapon in the right or left hand can first hit,
# and when the ability takes effect.
SWISH, ATTACK, LEFT_ATTACK, STRIKE = "swing", "attack_right_start", "attack_left_start", "activate_ability"

# The positions and rotations of graphics, relative to the character's feet.
ANCHORS = dict(body=((0, 0, 0), None), chest=((0, 1.1, 0), None), head=((0, 2.05, 0), None),
               ahead=((0, .05, 1.6), None), front=((0, 1.15, 1.1), (90, 0, 0)), cut=((0, 1.15, .15), (0, 0, -16)),
               back_cut=((0, 1.1, .15), (0, 0, 14)), chop=((0, 1.1, .3), (0, 0, 82)))


def marker_time(clip, marker=ATTACK):
    """Returns the time of the marker, or of the attack if the clip lacks it, as a fraction of the clip's length."""
    times = dict(re.findall(r"(\w+) ([\d.]+)", CLIPS[clip]))
    return float(times.get(marker) or times.get(ATTACK) or times[LEFT_ATTACK])


def ability_sound(name):
    return sound(name, "BattleCharacterAbilityLevel")


def effect_renderer(kind, *sounds, **fields):
    """Returns an effect's template. `sounds` are pairs of a marker and a name, or the names of sounds that play
    immediately. In `fields`, a text is the name of a particle effect, and a pair is such a name and the anchor at
    which the effect plays. Other values stay as they are."""
    anchors = {}

    def template(value):
        if isinstance(value, str):
            return effect(value)
        if not isinstance(value, tuple):
            return value
        anchors.update({anchor: ANCHORS[anchor] for anchor in value[1:]})
        return effect(*value)
    component = dict(type=f"CharacterEffectRenderer{kind}") | {name: template(value) for name, value in fields.items()}
    if sounds:
        component["m_characterTaskSounds"] = [
            dict(m_playMarkerName=f"mrk_{entry[0]}", m_sound=ability_sound(entry[1])) if isinstance(entry, tuple)
            else dict(m_sound=ability_sound(entry)) for entry in sounds]
    return dict(components=[component], children=_anchor_objects(anchors))


def _anchor_objects(names):
    return [dict(name=name, position=ANCHORS[name][0]) | (dict(rotation=ANCHORS[name][1]) if ANCHORS[name][1] else {})
            for name in names]


def persistent_effect(effect_name, anchor="body", start_sound=None):
    """An effect with graphics, and a sound at the start."""
    return effect_renderer("Persistent", _effect=(effect_name, anchor),
                           **(dict(_playSound=ability_sound(start_sound)) if start_sound else {}))


def one_shot_effect(effect_name):
    """An effect whose graphics continue after the effect on the character has ended."""
    return effect_renderer("Basic", m_basicEffect=effect_name, m_stopAfterEffectEnded=False)


def strike_effect(clip, trail, anchor, *sounds, glow=None):
    """A single attack with full force. A blade's trail starts when the blade can first hit, and other trails when the
    ability takes effect."""
    trail_start = marker_time(clip, ATTACK if anchor in ("cut", "chop", "chest") else STRIKE)
    return effect_renderer("CrownHit", *sounds, m_fireTrailEffect=(trail, anchor), m_trailAnimationTimeMark=trail_start,
                           m_useGlow=bool(glow), **(dict(m_swordGlowEffect=glow) if glow else {}))


def blade_master():
    """All attacks glow while this effect lasts."""
    anchors = "cut", "back_cut", "chop"
    row = effect_renderer("AttackTrailReplacement", _glowEffect="blade_gold", _trailAnimationSettings=[
        dict(Animation=f"Attack {i}", TimeMark=.36, Tag=f"@{anchor}", UseAlternativeTrail=True,
             AlternativeTrail=effect("swing_gold")) for i, anchor in enumerate(anchors, 1)])
    # "spear" is how Eogan holds his weapon, and "master" stands for this ability.
    row["components"][0]["_soundSettings"] = "res:settings/weapons/spear_master"
    return row | dict(children=_anchor_objects(anchors))


# Graphics that several types share.
LIGHTNING = effect_renderer("Lightning", "lightning", m_effectLightning="lightning", m_effectGlow="blade_storm")
SPEAR = effect_renderer("Spear", (SWISH, "quick"), m_spearThrowEffect="javelin_storm", m_trailEffect="sparks",
                        m_trailEffectStartTime=.4)
WHIRL = effect_renderer("Whirligig", (SWISH, "whirl"), m_windEffect=("whirl", "body"))
LUNGE = effect_renderer("Lunge", (SWISH, "swing_spear"), (STRIKE, "quick"), _weaponTrailEffect=("thrust", "chest"),
                        _lungeEffect=("gust", "body"), _lungeAnimationTimeMark=.3,
                        _trailAnimationTimeMark=marker_time("lunge"))
SLOWED = effect_renderer("AccelerationMasterHit", m_slowEffect=("frozen", "body"))

KINDS = dict(
    # Swordsman
    CrownHit=strike_effect("leap", "slam_fire", "ahead", (SWISH, "swing_heavy"), (STRIKE, "fire_blow"),
                           glow="blade_fire"),
    Counterblow=effect_renderer("Counterblow", (SWISH, "swing_heavy"), m_swordGlowActiveEffect="blade_gold",
                                m_shieldGlowActiveEffect="shield_gold",
                                m_swordTrailStartAbilityEffect=("swing_gold", "cut"),
                                m_trailAnimationTimeMark=marker_time("counterblow")),
    FatalitySwordsman=strike_effect("leap", "slam_fire", "ahead", (SWISH, "swing_heavy"), (STRIKE, "fire_blow"),
                                    glow="blade_fire"),
    # Spearman
    Penetrating=effect_renderer("Penetrating", (SWISH, "swing_spear"), (STRIKE, "ice_blow"), m_effect="blade_ice"),
    Dodging=effect_renderer("Dodging", (SWISH, "quick"), m_speedEffect=("gust", "body")),
    FatalitySpearman=strike_effect("thrust", "thrust", "chest", (SWISH, "swing_spear"), (STRIKE, "ice_blow"),
                                   glow="blade_ice"),
    # Strider
    Spear=SPEAR, FatalityStrider=SPEAR,
    Hawkeye=effect_renderer("Hawkeye", "hawk_cry", m_sprintEffect="swift", m_hawkEffect="shining"),
    HawkeyeReveal=one_shot_effect("seeing"),
    # Axefighter
    Stunning=effect_renderer("Stunning", (SWISH, "swing_heavy"), (STRIKE, "landing"), m_cycloneEffect=("gust", "body"),
                             m_trailEffect=("swing_gold", "chop"), m_trailAnimationTimeMark=marker_time("uppercut")),
    Ram=effect_renderer("Ram", ("footstep_0", "charge_step"), m_startEffect=("fall_dust", "body"),
                        m_runEffect=("gust", "body"), m_shrineEffect=("guarded", "body"), m_wavePowerEffect="shock"),
    FatalityAxefighter=strike_effect("uppercut", "swing_gold", "chop", (SWISH, "swing_heavy"), (STRIKE, "landing"),
                                     glow="blade_gold"),
    # Berserk
    Whirligig=WHIRL, FatalityBerserk=WHIRL,
    Rush=effect_renderer("Rush", "war_cry", m_rageEffect=("rage", "body")),
    # Rurik
    TrippleHit=effect_renderer(
        "TrippleHit", (SWISH, "swing_light"),
        m_rSwordGlowActiveEffect="blade_gold", m_rSwordTrailStartAbilityEffect=("swing_gold", "cut"),
        m_lSwordGlowActiveEffect="blade_gold", m_lSwordTrailStartAbilityEffect=("swing_gold", "back_cut"),
        m_rightTrailAnimationTimeMark=marker_time("triple_1"), m_rightTrailAnimationEndTimeMark=marker_time("triple_3"),
        m_leftTrailAnimationTimeMark=marker_time("triple_2"), m_leftTrailAnimationEndTimeMark=marker_time("triple_3")),
    Eagerness=effect_renderer("Eagerness", (STRIKE, "war_cry"), m_glowEffect="blade_fire",
                              m_baseZealEffect=("zeal_wave", "body")),
    AccelerationEagerness=effect_renderer("AccelerationEagerness", m_zealEffect="zeal"),
    FatalityRurik=strike_effect("triple_1", "swing_gold", "cut", (SWISH, "swing_heavy"), glow="blade_gold"),
    # Gunnar
    MasterHit=effect_renderer("MasterHit", (SWISH, "swing_heavy"), (STRIKE, "ice_blow"),
                              m_trailEffect=("slam_ice", "ahead"),
                              m_swordGlowActiveEffect="blade_ice",
                              m_trailAnimationTimeMark=marker_time("master_hit", STRIKE)),
    AccelerationMasterHit=SLOWED,
    Parry=effect_renderer("Parry", (SWISH, "swing_heavy"), m_blockEffect=("shock", "chest"),
                          m_swordGlowActiveEffect="blade_ice",
                          m_trailEffect=("swing_ice", "back_cut"), m_trailAnimationTimeMark=marker_time("parry")),
    FatalityGunnar=strike_effect("master_hit", "slam_ice", "ahead", (SWISH, "swing_heavy"), (STRIKE, "ice_blow")),
    # Witch: FatalitySvanhvit is hers, too
    ValiantSpirit=effect_renderer("ValiantSpirit", (STRIKE, "spirits"), _spiritEffect="spirit", _castEffect="calling"),
    ValiantSpiritAreaBuff=persistent_effect("blessed", start_sound="healed"),
    Blink=one_shot_effect("vanish"), AccelerationBlink=persistent_effect("swift", start_sound="quick"),
    HealingSpirit=effect_renderer("Spirit", _spiritEffect="spirit", _activationEffect="calling"),
    HealingSpiritAreaHeal=one_shot_effect("healed"),
    EvilSpirit=effect_renderer("Spirit", _spiritEffect="evil_spirit", _activationEffect="calling"),
    EvilSpiritAreaDamage=one_shot_effect("shock"),
    FatalitySvanhvit=strike_effect("whirl", "swing_dread", "cut", (SWISH, "swing_spear"), (STRIKE, "fire_blow"),
                                   glow="blade_dread"),
    # Brynhildr
    FearWave=effect_renderer("FearWave", (ATTACK, "fear_scream"), m_screamEffect=("gust", "body"),
                             m_trailEffect=("roar", "body"), m_trailAnimationTimeMark=marker_time("fear_wave", STRIKE)),
    VulnerabilityFearWave=effect_renderer("VulnerabilityFearWave", m_fearEffect=("afraid", "body")),
    Jerk=effect_renderer("Jerk", (SWISH, "swing_spear"), m_runEffect=("gust", "body"),
                         m_trailEffect=("thrust", "chest"),
                         m_trailAnimationTimeMark=marker_time("skewer"), m_runSound=ability_sound("quick")),
    AccelerationJerk=effect_renderer("AccelerationJerk", m_slowEffect=("frozen", "body")),
    FatalityBrynhild=strike_effect("skewer", "thrust", "chest", (SWISH, "swing_spear"), glow="blade_gold"),
    # Stirfus
    Backstab=strike_effect("backstab", "swing_venom", "cut", (SWISH, "swing_light"), (STRIKE, "venom"),
                           glow="blade_venom"),
    BackstabPoison=effect_renderer("BackstabPoison", _poisonEffect=("poisoned", "chest")),
    Stealthiness=effect_renderer("Stealthiness", "vanish", _invisibleEffect=("vanish", "body")),
    FatalityStirfus=strike_effect("backstab", "swing_venom", "cut", (SWISH, "swing_light"), (STRIKE, "venom"),
                                  glow="blade_venom"),
    # Ingvarr
    Lightning=LIGHTNING, FatalityIngvarr=LIGHTNING,
    Provocation=effect_renderer("Provocation", "war_cry", m_effect="provoking"),
    ProvocationMagnet=effect_renderer("ProvocationMagnet", m_effect="provoked"),
    # Eogan
    Lunge=LUNGE, FatalityEogan=LUNGE, BladeMaster=blade_master(),
    BladeMasterBuff=effect_renderer("WeaponGlow", m_defaultEffect="zeal"),
    # Galvin
    ShieldBash=strike_effect("hilt_bash", "shock", "front", (SWISH, "swing_heavy"), (STRIKE, "landing"),
                             glow="blade_gold"),
    AccelerationShieldBash=SLOWED, LivingFortress=persistent_effect("stone_skin", start_sound="shield_up"),
    FatalityGalvin=strike_effect("hilt_bash", "shock", "front", (SWISH, "swing_heavy"), (STRIKE, "landing"),
                                 glow="blade_gold"),
    # Murdoch
    Corruption=strike_effect("corrupt", "roar", "body", (STRIKE, "fear_scream")),
    CorruptionAreaDebuff=persistent_effect("afraid"),
    Reap=strike_effect("reap", "swing_dread", "cut", (SWISH, "swing_heavy")), AccelerationReap=SLOWED,
    FatalityMurdoch=strike_effect("reap", "swing_dread", "cut", (SWISH, "swing_heavy")),
    # Weylin
    ShoulderSmash=strike_effect("shoulder_smash", "shock", "front", (STRIKE, "landing")),
    Kick=strike_effect("kick", "shock", "front", (STRIKE, "hit_wood")),
    FatalityWeylin=strike_effect("shoulder_smash", "shock", "front", (STRIKE, "landing")),
    # Fergus
    WarCry=strike_effect("war_cry", "war_cry", "body", (ATTACK, "war_cry")), WarCryBuff=persistent_effect("strong"),
    Inspire=strike_effect("inspire", "war_cry", "body", (ATTACK, "war_cry")), InspireBuff=persistent_effect("shining"),
    FatalityFergus=strike_effect("inspire", "slam_fire", "ahead", (SWISH, "swing_heavy"), glow="blade_fire"),
    GuardSpirit=persistent_effect("guarded", start_sound="shield_up"),

    # Glyphs
    Life01=effect_renderer("Life01", m_recoveryEffect=("healing", "body")),
    Life02=effect_renderer("Life02", m_healEffect="healed"),
    Life03=effect_renderer("Life03", m_healEffect="healed"), Doctor=one_shot_effect("healed"),
    DoctorAreaHeal=one_shot_effect("healed"), Attack01=effect_renderer("Attack01", m_attackEffect="strong"),
    Defence01=effect_renderer("Defence01", _defenceEffect=("guarded", "body")),
    Stun01=effect_renderer("Stun01", m_shockEffect="zeal"), Ability01=persistent_effect("shining",
                                                                                        start_sound="ability_ready"),
    Ability02=persistent_effect("shining", start_sound="ability_ready"), Radar01=one_shot_effect("seeing"),
    Wind01=persistent_effect("swift", start_sound="quick"),
    Irrepressible=effect_renderer("Irrepressible", "war_cry", m_rageEffect=("rage", "body")),
    Shell01=persistent_effect("stone_skin", start_sound="shield_up"),
    Purify01=persistent_effect("blessed", start_sound="healed"),
    ViscosityAreaSlow01=persistent_effect("frozen", start_sound="ice_blow"),
    Greed01=persistent_effect("shining", start_sound="loot"), Valhalla=persistent_effect("rage", start_sound="war_cry"),
    Invisibility01=effect_renderer("Stealthiness", "vanish", _invisibleEffect=("vanish", "body")),
    Lightning01=effect_renderer("Lightning01", "lightning", m_effectLightning="lightning"),
    LightningAreaStrike01=effect_renderer("LightningAreaStrike01", m_effectLightning="lightning"),
    SilenceArea01=persistent_effect("silenced", "head", "venom"),

    # Thor's hammer
    ThorHammerAura=effect_renderer("ThorHammer", _thorHammerEffect=("hammer_aura", "body"), _trailEffect="sparks"))


def make(folder):
    return [write_json(folder / f"resources/templates/character_effects/{snake_case(kind)}.json",
                       dict(name=snake_case(kind), **row)) for kind, row in KINDS.items()]
