"""Random numbers that are reproducible, so that the generated files stay the same. Each job starts with its own seed,
and models that several jobs create are seeded with their names."""
import zlib

import numpy as np

_generator = np.random.default_rng(0)


def seed(name):
    global _generator
    _generator = np.random.default_rng(zlib.crc32(name.encode()))


def between(low, high, shape=None):
    return _generator.uniform(low, high, shape)


def bell(shape=None):
    return _generator.normal(size=shape)


def one_of(things):
    return things[int(_generator.integers(len(things)))]
