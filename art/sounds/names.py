"""How templates name sounds. What is heard again and again has so many variants, one of which plays each time."""
VARIANTS = dict(
    hit_body=5, hit_iron=3, block_wood=3, block_metal=3, swing_light=4, swing_heavy=4, swing_spear=4, throw=2, quick=2,
    whirl=3, charge_step=3, step_grass=6, step_water=4, hurt=6, death=4, landing=3, gate_hit=3, spirits=2,
    javelin_hit=2)


def variants(name):
    return [f"{name}_{i + 1}" for i in range(VARIANTS[name])]


def sound(name, level="BattleSoundsLevel"):
    return dict(m_listSoundNames=variants(name), m_soundLevel=level) if name in VARIANTS else \
        dict(m_soundName=name, m_soundLevel=level)
