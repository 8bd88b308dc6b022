"""Creates pictures for progress bars. A bar shows only pixels whose alpha reaches the bar's cutoff, and makes
them fully opaque."""
import numpy
from PIL import Image


def radial_progress_mask(picture):
    """When the cutoff rises, the returned picture disappears clockwise, starting at the top."""
    y, x = numpy.mgrid[.5:picture.height, .5:picture.width]
    progress = numpy.arctan2(x - picture.width / 2, picture.height / 2 - y) / (2 * numpy.pi) % 1
    # From 5 to 250, not from 0 to 255, so that the lowest cutoff shows the whole picture and the highest one nothing.
    is_opaque = numpy.asarray(picture.getchannel("A")) > 127
    picture = picture.copy()
    picture.putalpha(Image.fromarray(numpy.where(is_opaque, 5 + 245 * progress, 0).round().astype(numpy.uint8)))
    return picture
