"""Reproducible random numbers, so that the generated files stay the same. Each job starts with its own seed. Call
`seed` again before a part that must not depend on what the job has created so far."""
import zlib

import numpy as np

_generator = np.random.default_rng(0)


def seed(name):
    global _generator
    _generator = np.random.default_rng(zlib.crc32(name.encode()))


def uniform(low, high, shape=None):
    return _generator.uniform(low, high, shape)


def normal(shape=None):
    return _generator.normal(size=shape)


def choice(items):
    return items[int(_generator.integers(len(items)))]
