"""Single vectors: movements need hundreds of thousands of them, and numpy's general functions take five times as
long."""
from math import sqrt

import numpy as np


def length(vector):
    return sqrt(vector @ vector)


def unit(vector):
    vector = np.asarray(vector, float)
    return vector / (sqrt(vector @ vector) + 1e-12)


def limited(value, low, high):
    return low if value < low else high if value > high else value
