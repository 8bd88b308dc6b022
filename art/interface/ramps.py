"""Pictures that show how much is left of something: a bar draws what is opaque enough, and that as solid."""
import numpy
from PIL import Image


def sweep(picture):
    """Goes away clockwise, beginning at the top."""
    y, x = numpy.mgrid[.5:picture.height, .5:picture.width]
    turn = numpy.arctan2(x - picture.width / 2, picture.height / 2 - y) / (2 * numpy.pi) % 1
    solid = numpy.asarray(picture.getchannel("A")) > 127
    picture = picture.copy()
    picture.putalpha(Image.fromarray(numpy.where(solid, 5 + 245 * turn, 0).round().astype(numpy.uint8)))
    return picture
