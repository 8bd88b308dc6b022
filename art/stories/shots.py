"""What a frame of a story is made of."""
import dataclasses

from stories.pages import Words


@dataclasses.dataclass
class Actor:
    """`turn`: the way that he looks; 0 is north, 90 west, 180 the sea. `up`: how high he stands, where that isn't
    the ground. `look`: what cast.person takes."""
    name: str
    x: float
    z: float
    turn: float
    pose: str = "stand"
    up: float = None
    is_ghost: bool = False
    look: dict = dataclasses.field(default_factory=dict)

    def at(self, ground):
        return self.x, float(ground(self.x, self.z)) if self.up is None else self.up, self.z


def actor(name, x, z, turn, pose="stand", up=None, is_ghost=False, **look):
    return Actor(name, x, z, turn, pose, up, is_ghost, look)


@dataclasses.dataclass
class Shot:
    """`place`: a function of sets.py. `on`: a point, or an actor or several at whose faces the eye looks, `drop`
    metres lower. It is `away` metres from there, to the given side and `up` above it. `things`: a function from the
    ground's height and the faces to further meshes. `fires`: x, y, z and reach. `sounds`: names, each with the
    second when it begins."""
    place: object
    light: dict
    on: object
    side: float
    away: float
    drop: float = 0.
    up: float = .1
    angle: float = 42.
    lean: float = 0.
    cast: tuple = ()
    words: tuple = ()
    things: object = None
    fires: tuple = ()
    sounds: tuple = ()
    reach: float = 24.


def says(who, x, y, width=330, is_loud=False):
    return Words((x, y), who, width, is_loud)


def told(x, y, width=420):
    return Words((x, y), None, width)
