#!/usr/bin/env python3
"""Applies a list of better texts: replace.py LIST ROOT [--write]. Prints those that don't fit (any more)."""
import os
import re
import sys

listing, root = sys.argv[1:3]
write = "--write" in sys.argv
texts, section, done, failed = {}, "", 0, []


def text_of(path):
    if path not in texts:
        texts[path] = open(os.path.join(root, path), encoding="utf-8").read()
    return texts[path]


def near(text, old, line):
    """The place of a text that is nearest to its line."""
    places = [m.start() for m in re.finditer(re.escape(old), text)]
    return min(places, key=lambda at: abs(text.count("\n", 0, at) + 1 - line), default=None)


for entry in open(listing, encoding="utf-8"):
    entry = entry.rstrip("\n")
    if entry.startswith("## "):
        section = entry[3:].strip()
        continue
    parts = entry.split(" | ")
    if len(parts) < 3 or not re.search(r"\d", parts[0]):
        continue
    place, old, new = parts[0], parts[1], " | ".join(parts[2:])
    if ":" in place:
        file, number = place.rsplit(":", 1)
        path = file if os.path.exists(os.path.join(root, file)) else "content/resources/config/languages/" + file
    else:
        path, number = section, place
    number = int(re.match(r"\d+", number)[0])
    try:
        text = text_of(path)
    except FileNotFoundError:
        failed.append(f"no file {path}: {entry}")
        continue
    # "…" stands for what stays
    head = old.startswith("…") and new.startswith("…")
    tail = old.endswith("…") and new.endswith("…")
    old, new = old[head:len(old) - tail], new[head:len(new) - tail]
    at = None
    for escape in (lambda s: s, lambda s: s.replace("&", "&amp;").replace('"', "&quot;"), lambda s: s.replace('"', '\\"')):
        if "…" in old:
            if old.count("…") == new.count("…"):
                pattern = "([^\n]*?)".join(re.escape(escape(x)) for x in old.split("…"))
                found = min(re.finditer(pattern, text), key=lambda m: abs(text.count("\n", 0, m.start()) + 1 - number), default=None)
                if found:
                    parts_new = escape(new).split("…")
                    value = parts_new[0] + "".join(g + p for g, p in zip(found.groups(), parts_new[1:]))
                    texts[path] = text[:found.start()] + value + text[found.end():]
                    at = found.start()
                    break
            continue
        at = near(text, escape(old), number)
        if at is not None:
            texts[path] = text[:at] + escape(new) + text[at + len(escape(old)):]
            break
    if at is None:
        failed.append(f"{path}:{entry}")
    else:
        done += 1
if write:
    for path, text in texts.items():
        open(os.path.join(root, path), "w", encoding="utf-8").write(text)
print("\n".join(failed))
print(f"{done} fit, {len(failed)} don't")
