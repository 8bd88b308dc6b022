"""Draws the episodes of the stories, each in its own archive, and writes their templates."""
import zipfile

import numpy as np

from kit.json_files import write_json
from stories import gunnar, ink, pages, rurik
from stories.cast import ghost, person, put
from stories.ink import FIGURE, GHOST, THING, Things

EPISODES = rurik.EPISODES | gunnar.EPISODES
FACE = .17  # the radius of a face in metres


def _camera(shot, faces):
    """Returns the position of the camera and its target."""
    around = np.radians(shot.side)
    names = (shot.on,) if isinstance(shot.on, str) else shot.on  # of actors, or else a point
    target = np.mean([faces[name] for name in names], 0) if names[0] in faces else np.array(names, float)
    target = target - (0, shot.drop, 0)
    return target + (np.sin(around) * shot.away, shot.up, np.cos(around) * shot.away), target


def _actors(stage, shot):
    """Returns the meshes and faces of the actors, by name."""
    for actor in shot.cast:
        mesh, face = put(person(actor.name, actor.pose, **actor.look), *actor.at(stage.ground), actor.yaw)
        yield actor.name, (ghost(mesh), GHOST) if actor.is_ghost else (mesh, FIGURE), face


def _on_picture(view, size, angle, point):
    """Returns the position in the picture in pixels from the upper left corner, and the number of pixels per metre
    there."""
    x, y, _, depth = view @ (*point, 1)
    return (np.array([x, -y]) / depth + 1) / 2 * size, size[1] / 2 / np.tan(np.radians(angle) / 2) / depth


def _draw(name, shot, corners, keys):
    left, top, right, bottom = pages.box_of(corners)
    size = int(right - left), int(bottom - top)
    stage = shot.place()
    actors = list(_actors(stage, shot))
    faces = {who: face for who, _, face in actors}
    things = [(mesh, THING) for mesh in shot.things(stage.ground, faces)] if shot.things else []
    eye, target = _camera(shot, faces)
    meshes = [*(mesh for _, mesh, _ in actors), *things]
    picture = ink.draw([stage.things, *([Things(meshes)] if meshes else [])], stage.sea, shot.light, eye, target, size,
                       shot.angle, shot.fires, shot.lean, shot.reach)
    frame = pages.cut_out(picture, corners)
    view = ink.view_of(eye, target, size, shot.angle, shot.lean)
    faces = {who: _on_picture(view, size, shot.angle, face) for who, face in faces.items()}
    for key, words in zip(keys, shot.words):
        middle, room = pages.room_for(key, words, np.array(size))
        for who, (face, scale) in faces.items():
            if pages.covers(middle, room, face, FACE * scale * .8):
                raise ValueError(f"The speech bubble {key} covers the face of {who} in {name}.")
        if words.who is None:
            pages.draw_bubble(frame, middle, room, False)
        else:
            # `who` is an actor or, if the speaker isn't visible, a position in fractions of the frame.
            mouth, scale = faces.get(words.who) or (np.array(words.who) * size, 0)
            pages.draw_bubble(frame, middle, room, words.is_loud, mouth, FACE * scale * 1.3)
    return frame


def draw_page(episode, number, rows, shots):
    """Returns the pictures and templates of the page's frames, by name."""
    for i, (shot, corners) in enumerate(zip(shots, pages.frames_of(rows), strict=True)):
        name = f"{number}_{i + 1}"
        keys = [f"{episode}_{name}_{index + 1}" for index in range(len(shot.words))]
        yield (name, _draw(f"{episode}, {name}", shot, corners, keys),
               pages.frame_template(episode, name, corners, keys, shot.words, 2 * i))  # 2 layers: picture, words


def _sounds(shots):
    return [{"m_soundName": sound, "m_soundLevel": "BuildingSoundEffectsLevel", "m_frameIndex": i, "m_startTime": start}
            for i, shot in enumerate(shots) for sound, start in shot.sounds]


def _music(episode):
    """Returns the themes with the pages on which they start and end, counted from 0."""
    return [{"m_soundName": theme, "m_soundLevel": "BattleThemeLevel", "m_startScreenIndex": first,
             "m_startFadeTime": 1.5,
             "m_finishScreenIndex": last, "m_finishFadeTime": 2} for theme, first, last in episode["music"]]


def make(folder, name):
    """Writes an episode, such as "comics_6_1". The archive has no file extension, since the game looks for the
    episode's name only. "Android" in its path is an old name."""
    archive, page_parts = folder / f"comics/Android/{name}", []
    archive.parent.mkdir(parents=True, exist_ok=True)
    with zipfile.ZipFile(archive, "w") as packed:
        for number, (rows, shots) in enumerate(EPISODES[name]["pages"], 1):
            frames = list(draw_page(name, number, rows, shots))
            for frame, picture, _ in frames:
                with packed.open(f"{frame}.png", "w") as file:
                    picture.save(file, "PNG", compress_level=3)
            page_parts.append(([template for *_, template in frames], _sounds(shots)))
    panels = folder / f"resources/templates/scripts/ui/panels/ComicsContainer/{name.rpartition('_')[0]}"
    return [archive, write_json(panels / f"{name}.json", pages.template(name, page_parts, _music(EPISODES[name])))]


def make_list(folder):
    """Writes the list of all pictures."""
    containers = [{"m_spriteFolderName": name, "m_spriteName": f"{page}_{frame + 1}"} for name,
                  episode in EPISODES.items()
                  for page, (_, shots) in enumerate(episode["pages"], 1) for frame in range(len(shots))]
    return [write_json(folder / "resources/config/comics/comics.json",
                       {"type": "ComicsScriptableObject", "m_containers": containers})]
