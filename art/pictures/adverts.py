"""Creates the adverts of merchants near the players' village: a picture and fifteen seconds of music for each."""
import math

import soundfile

from figures.character_motions import relaxed_pose
from figures.characters import Model
from figures.heroes import CAST
from figures.villagers import VILLAGERS
from interface.svg import save
from kit import rng
from kit.mesh import join
from kit.shapes import rock
from pictures.lighting import DAY, DUSK, MORNING, NIGHT, WINTER
from pictures.renderer import Scene
from places import plants, props
from sounds.music import play_notes
from sounds.synth import RATE, add_reverb, drum, horn, mix, modal_hit, normalize_loudness, pluck

LENGTH = 15.  # seconds

# `things` stand around the merchant: the function that creates each, its x and z (towards the viewer) and its rotation.
# `fires` are the positions of lights. `play` is the instrument of the tune.
ADVERTS = dict(
    axes=dict(seller="smith", light=DUSK, play=pluck, fires=[(-1.75, 1.2, -.5)], things=[
        (props.forge, -1.9, -.7, 20), (props.anvil, 1., .2, 60), (props.barrel, 2.2, -.5, 0),
        (props.logs, 3.4, -1.6, 20)],
              tune="D4 1 D4 1 F4 2 G4 1 F4 1 D4 2 A3 1 C4 1 D4 2 F4 1 E4 1 D4 2 "),
    mead=dict(seller="skald", light=MORNING, play=pluck, fires=[], things=[
        (props.barrel, -1.2, .1, 0), (props.barrel, -2.1, -.2, 40), (props.barrel, -1.65, -1., 10),
        (props.jar, 1., .3, 0), (props.jar, 1.7, -.1, 50), (props.stall, 2.9, -1.4, -20)],
              tune="F4 1 A4 1 C5 1 A4 1 G4 1 F4 1 G4 2 A4 1 F4 1 D4 1 F4 1 C4 4 "),
    ships=dict(seller="shipman", light=DAY, play=horn, fires=[], things=[
        (lambda: props.dragon(size=1.5).move(y=.5), -1.9, -.4, 35), (props.logs, 2.1, -1.1, -15),
        (props.crate, 1.3, .3, 25), (props.fish_rack, 3.6, -2.4, 0)],
               tune="D4 2 A4 2 G4 1 F4 1 E4 2 F4 2 G4 2 A4 4 "),
    runes=dict(seller="witch", light=NIGHT, play=pluck, fires=[(1.5, .9, .2)], things=[
        (props.rune_stone, -1.5, -.5, 15), (props.menhir, -3.1, -2., 0), (props.hearth, 1.5, .1, 0),
        (props.hearth_fire, 1.5, .1, 0), (props.beast_skull, 3., -1.6, -30)],
               tune="D4 2 D#4 2 A4 2 G4 2 D4 2 C4 2 D#4 4 "),
    furs=dict(seller="berserk", light=WINTER, play=horn, fires=[(1.9, 1.9, .2)], things=[
        (props.sack, -1.2, .3, 0), (props.sack, -2., -.1, 70), (props.cart, -3.2, -2., 40),
        (props.torch_stand, 1.9, .1, 0), (props.ice, 3.2, -1.5, 0)],
              tune="D3 2 F3 1 G3 1 A3 2 G3 2 F3 1 D3 1 C3 2 D3 4 "),
    shields=dict(seller="spearman", light=DAY, play=horn, fires=[], things=[
        (lambda: props.shield("B9473A", "E9E4D4").rotate("x", 72).move(y=.44), -1.1, .2, 15),
        (lambda: props.shield("4F6E8C", "E9E4D4").rotate("x", 72).move(y=.44), -2., -.1, 25),
        (lambda: props.shield("CF962B", "3A2C25").rotate("x", 72).move(y=.44), 1.2, .3, -20),
        (props.banner, 2.6, -1.4, -20), (props.crate, -3., -1.2, 15)],
                 tune="A3 1 D4 1 F4 2 D4 1 F4 1 A4 2 G4 1 F4 1 E4 1 C4 1 D4 4 "))


def make(folder, name):
    rng.seed(f"advert {name}")
    row, advert_folder = ADVERTS[name], folder / "adverts"
    picture, sound = save(_picture(row), advert_folder / f"{name}.jpg"), advert_folder / f"{name}.flac"
    soundfile.write(sound, _music(row).clip(-1, 1), RATE, "PCM_16")
    return [picture, sound]


def _picture(row):
    """The merchant is in the middle, surrounded by goods. The lower third is free for the text."""
    seller_row = (CAST | VILLAGERS)[row["seller"]]
    figure = Model(row["seller"], seller_row, seller_row["style"])
    mesh, ao = figure.pose(*figure.poser.solve(relaxed_pose(seller_row["style"])))
    scene = Scene().add(mesh.put(0, 0, .4, 0), team="none", ao=ao, is_figure=True)
    ground = rock(60, 1.2, 40, 40, "sand", "grass", flat=.96).move(y=-1.2)
    hills = [rock(rng.uniform(14, 26), rng.uniform(3, 8), 12, 12, "rock", "grass_dark").move(x, -1.5, -24)
             for x in (-30, -14, 4, 20, 36)]
    scene.add(join(ground, hills, _clearing(), [make_thing().put(x, 0, z, yaw)
                                                for make_thing, x, z, yaw in row["things"]]), team="clan")
    for x, y, z in row["fires"]:
        scene.add_fire(x, y, z, 7., 1.2)
    return scene.render((.4, 1.9, 5.1), (0, .62, 0), row["light"], (1280, 720), angle=38, sharpness=1.5,
                        shadow_range=14)


def _clearing():
    """A clearing, with a forest in the background and flowers in the grass."""
    def strewn(count, front, back, make, *paints):
        """Distributes things over the whole width of the picture. The camera is at z = 5.1."""
        for away in rng.uniform(front, back, count):
            plant = make(rng.choice(paints)) if paints else make()
            yield plant.put(rng.uniform(-.64, .64) * (away + 5.1), 0, -away, rng.uniform(0, 360))
    return [*strewn(22, 13, 24, plants.pine), *strewn(8, 11, 19, plants.birch), *strewn(9, 4, 10, plants.bush),
            *strewn(150, -1.5, 9, plants.grass, "grass", "grass_dark", "grass_dry"),
            *strewn(20, -1.2, 6, plants.flower, "white", "birch", "9C7FD0")]


def _music(row):
    """Repeats the merchant's tune until the time is up, with drums."""
    beat = 60 / 104
    melody, length = play_notes(row["tune"], beat, lambda tone, time: row["play"](time + .3, tone, .4))
    tune = [(i * length + start, .9, sound) for i in range(math.ceil(LENGTH / length)) for start, _, sound in melody]
    drums = [(i * beat, .5 if i % 2 else .8, drum(frequency=58 + 26 * (i % 2))) for i in range(int(LENGTH / beat))]
    bell = [(LENGTH - 2 * beat, .5, modal_hit(1.5, ((880, 1, .5), (1320, .5, .4))))]
    return normalize_loudness(add_reverb(mix(LENGTH, *tune, *drums, *bell), 1.2, .2), -20)
