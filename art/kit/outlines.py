"""Outlines of things that matter to the player: components that fade them in, make them glow, and fade them out. See
src/client/presentation/outlines."""

AIMED_AT = [1, 1, 1, 1]
INVITING = [1, .78, .25, 1]
LINE_KINDS = dict(Geometry="OutlineAnimationControllerGeometry", Pixel="OutlineAnimationControllerPixel")


def lines(colour, faded, around=None):
    """One controller for each way of drawing them. With `around`, only that renderer has an outline, instead of all."""
    def key(seconds, opacity, width):
        return dict(m_time=seconds, m_color=[*colour[:3], opacity], m_widthMultiplyer=width)
    objects = dict(m_outlineObjects=[dict(m_renderer=around)]) if around else {}
    return [dict(type=kind, m_animationStart=[key(.25, 1, 1.3)],
                 m_animationPeriodic=[key(.6, faded, .8), key(.6, 1, 1.3)], **objects) for kind in LINE_KINDS.values()]
