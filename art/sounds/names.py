"""Defines the names of sounds in templates. Frequent sounds have several variants, one of which is played each time."""
VARIANTS = dict(
    hit_sword=5, hit_axe=5, hit_spear=5, hit_blunt=3, hit_wood=3, hit_iron=3, block_wood=5, block_metal=5,
    swing_light=4, swing_heavy=4, swing_spear=4, throw=2, quick=2, whirl=3, charge_step=4, step=6, step_water=4,
    hurt_man=8, hurt_giant=6, hurt_woman=6, death_man=4, death_giant=3, death_woman=3, landing=3, gate_hit=4,
    spirits=2, javelin_hit=2)


def variants(name):
    return [f"{name}_{i + 1}" for i in range(VARIANTS[name])]


def sound(name, level="BattleSoundsLevel"):
    return dict(m_listSoundNames=variants(name), m_soundLevel=level) if name in VARIANTS else \
        dict(m_soundName=name, m_soundLevel=level)
