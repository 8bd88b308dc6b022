"""Makes all models, pictures and sounds that the game loads: python3 art/make.py. Files go to content/generated."""
from pathlib import Path

from jobs import Job, run

JOBS = [
    Job("widgets", "interface.widgets:make"),
]

if __name__ == "__main__":
    run(JOBS, Path(__file__).resolve().parent.parent / "content/generated")
