"""Makes all models, pictures and sounds that the game loads: python3 art/make.py. Files go to content/generated."""
import re
from pathlib import Path

from interface.kinds import headers
from jobs import Job, run

ROOT = Path(__file__).resolve().parent.parent


def jobs():
    glyphs = re.findall(r'"ID": "(\w+)"', (ROOT / "content/balance/glyphs_balance_desc.json").read_text())
    emblems = dict(effects={}, resources={}, glyphs=dict(glyphs=sorted(set(glyphs))), village={}, people={}, options={},
                   battle={})
    return [
        Job("widgets", "interface.widgets:make"),
        Job("icons", "interface.emblems:make_icons"),
        *(Job(f"emblems of {section}", "interface.emblems:make", dict(section=section, **options), headers())
          for section, options in emblems.items()),
    ]


if __name__ == "__main__":
    run(jobs(), ROOT / "content/generated")
