"""Single vectors and turns: poses need hundreds of thousands of them, and numpy's general functions take five times as
long."""
from math import sqrt

import numpy as np


def cross(a, b):
    ax, ay, az = a
    bx, by, bz = b
    return np.array([ay * bz - az * by, az * bx - ax * bz, ax * by - ay * bx])


def length(vector):
    return sqrt(vector @ vector)


def unit(vector):
    vector = np.asarray(vector, float)
    return vector / (sqrt(vector @ vector) + 1e-12)


def frame(first, second):
    """The matrix whose columns are two axes and the one that is square to both."""
    return np.array([first, second, cross(first, second)]).T


def limited(value, low, high):
    return low if value < low else high if value > high else value
