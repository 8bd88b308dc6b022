"""Makes the components that draw outlines around objects. The outlines fade in, glow, and fade out. See
src/client/presentation/outlines."""

# Colours of outlines: around the current target, and around an object that can be used.
AIMED_AT = [1, 1, 1, 1]
INVITING = [1, .78, .25, 1]
OUTLINE_TYPES = dict(Geometry="OutlineAnimationControllerGeometry", Pixel="OutlineAnimationControllerPixel")


def outline_controllers(colour, min_opacity, around=None):
    """Returns a component for each way of drawing outlines. The outline's opacity varies between `min_opacity` and 1.
    With `around`, only that renderer has an outline; otherwise all of the object's renderers have one."""
    def key(seconds, opacity, width):
        return dict(m_time=seconds, m_color=[*colour[:3], opacity], m_widthMultiplyer=width)
    objects = dict(m_outlineObjects=[dict(m_renderer=around)]) if around else {}
    return [dict(type=kind, m_animationStart=[key(.25, 1, 1.3)],
                 m_animationPeriodic=[key(.6, min_opacity, .8), key(.6, 1, 1.3)], **objects)
            for kind in OUTLINE_TYPES.values()]
