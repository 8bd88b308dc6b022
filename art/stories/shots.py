"""Defines how the frames of a story are described."""
import dataclasses

from stories.pages import Words


@dataclasses.dataclass
class Actor:
    """`yaw` is the direction: 0 is north, 90 east, and 180 towards the sea. `up` is the height at which the actor
    stands, if it isn't the ground's. `look` contains the arguments for cast.person."""
    name: str
    x: float
    z: float
    yaw: float
    pose: str = "stand"
    up: float = None
    is_ghost: bool = False
    look: dict = dataclasses.field(default_factory=dict)

    def at(self, ground):
        return self.x, float(ground(self.x, self.z)) if self.up is None else self.up, self.z


def actor(name, x, z, yaw, pose="stand", up=None, is_ghost=False, **look):
    return Actor(name, x, z, yaw, pose, up, is_ghost, look)


@dataclasses.dataclass
class Shot:
    """`place` is a function of sets.py. `on` is the camera's target: a point, or the faces of one or several actors,
    `drop` metres lower. The camera is `away` metres from there and `up` above it, in the direction `side`, which counts
    like an actor's `yaw`. `angle` is its field of view, and `lean` tilts it. `things` is a function that returns
    further meshes. It takes a function for the ground's height, and the positions of the faces by actor. `fires` are x,
    y, z and range. `sounds` are names, each with the second at which it starts. Shadows are drawn up to `reach` metres
    from the target."""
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


# The places of a shot's texts, which a character says or the narrator tells. Words explains the arguments. The texts
# themselves are in stories.xml, numbered in the same order.

def says(who, x, y, width=330, is_loud=False):
    return Words((x, y), who, width, is_loud)


def told(x, y, width=420):
    return Words((x, y), None, width)
