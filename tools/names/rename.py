#!/usr/bin/env python3
"""Renames declarations wherever the compiler sees them: rename.py ROOT INDEX MAP... [--write]

A line of a map is "File:Name New", or "Name New": the file declares it, and Name may begin with its class. "!" in front
renames it although it is a reserved word, too. What isn't code (comments, docs, templates) follows when the old
name means nothing else.
"""
import collections
import os
import re
import subprocess
import sys

from model import Index, reserved_names

WRITE = "--write" in sys.argv
ROOT, INDEX, *MAPS = [a for a in sys.argv[1:] if not a.startswith("--")]
STORED = re.compile(r"\b(?:DESCRIBE\w*|(?:INNER_)?(?:ENUM|FLAGS)(?:_VALUES)?|RECORDS?_OF)\s*\(")
LOCAL = {"ParmDecl", "VarDecl"}


def arguments_end(text, at):
    depth = 0
    for i in range(at, len(text)):
        if text[i] == "(":
            depth += 1
        elif text[i] == ")":
            depth -= 1
            if not depth:
                return i
    return len(text)


def stored_spans(text):
    return [(m.end() - 1, arguments_end(text, m.end() - 1)) for m in STORED.finditer(text)]


def stems(decl):
    """Without endings, so that a header and its source count as one."""
    return {place.rsplit(".", 1)[0] for place in decl.places}


class Texts(dict):
    def __missing__(self, file):
        with open(os.path.join(ROOT, file), "rb") as f:
            self[file] = f.read()
        return self[file]


def main():
    index, texts, reserved = Index(INDEX), Texts(), reserved_names()
    by_name = collections.defaultdict(list)
    for decl in index.decls.values():
        by_name[decl.name].append(decl)

    entries = []
    for map_file in MAPS:
        for number, line in enumerate(open(map_file), 1):
            line = line.split("#")[0].strip()
            if line:
                old, new = line.split()
                entries.append((f"{os.path.basename(map_file)}:{number}", old, new))

    new_names, where = {}, {}
    for entry, old, new in entries:
        forced = old.startswith("!")
        old = old.lstrip("!")
        file, name = re.match(r"(?:([^:]*):(?!:))?(.*)", old).groups()
        last = name.split("::")[-1]
        found = [d for d in by_name[last] if ("::" + d.qualified).split("<")[0].endswith("::" + name) or
                 re.sub(r"<.*?>", "", "::" + d.qualified).endswith("::" + name)]
        if file:
            here = [d for d in found if any(file in p for p in d.places)]
            found = here or ([] if any(d.places for d in found) and len({d.qualified for d in found}) > 1 else found)
        if not found:
            print(f"MISSING {entry} {old} {new}")
            continue
        if last in reserved and not forced:
            print(f"RESERVED {entry} {old} {new}")
            continue
        for one in [d for d in found if d.kind not in LOCAL]:  # overloads go together
            found += [d for d in by_name[last] if d.qualified == one.qualified and d not in found and stems(d) & stems(one)]
        for decl in found:
            root = index.find(decl.usr)
            if new_names.get(root, new) != new:
                print(f"TWICE {entry} {old}: {new_names[root]} or {new}")
            new_names[root], where[root] = new, entry

    # who has a name already
    children = collections.defaultdict(set)
    for decl in index.decls.values():
        name = new_names.get(index.find(decl.usr), decl.name)
        children[decl.parent].add((name, decl.usr, decl.name))
    for usr, decl in index.decls.items():
        root = index.find(usr)
        if root in new_names:
            for name, other, old in children[decl.parent]:
                if name == new_names[root] and index.find(other) != root and old != decl.name:
                    print(f"TAKEN {where[root]} {decl.qualified} -> {name} (also {old} at {sorted(index.decls[other].places)[0]})")
                    break

    edits, stored, meanings, seen = collections.defaultdict(dict), set(), collections.defaultdict(set), collections.defaultdict(set)
    spans = {}
    for file, offset, word, usrs in index.refs:
        seen[file].add(offset)
        roots = {index.find(u) for u in usrs}
        news = {new_names.get(r) for r in roots}
        meanings[word] |= news
        chosen = news - {None}
        if not chosen:
            continue
        if len(news) > 1:
            print(f"MIXED {file}:{texts[file][:offset].count(bytes([10])) + 1} {word}: {news}")
        if file not in spans:
            spans[file] = stored_spans(texts[file].decode("latin1"))
        kinds = {index.decls[u].kind for u in usrs if u in index.decls}
        if kinds & {"FieldDecl", "EnumConstantDecl", "CXXMethod"} and any(a < offset < b for a, b in spans[file]):
            stored |= roots
        edits[file][offset] = (word, chosen.pop(), roots)

    for root in stored:
        print(f"STORED {where.get(root)} {index.decls[root].qualified if root in index.decls else root}")

    # what the compiler doesn't resolve: templates, comments, docs, designers' files
    safe = {word: next(iter(news)) for word, news in meanings.items() if len(news) == 1 and None not in news}
    files = subprocess.run(["git", "-C", ROOT, "ls-files"], capture_output=True, text=True).stdout.split("\n")
    word_of = re.compile(r"(?<![\w])(" + "|".join(map(re.escape, sorted(safe))) + r")(?!\w)") if safe else None
    plain_word = re.compile(r"[A-Z][a-z]+$|[a-z]+$")  # an English word: only where it is clearly code
    total = unresolved = 0
    changed = 0
    for file in filter(None, files):
        kind = file.rsplit(".", 1)[-1]
        if kind not in ("h", "cpp", "md", "json", "py", "txt", "cmake", "in", "sh") and not file.startswith("tools/"):
            continue
        try:
            text = texts[file].decode("latin1")
        except (FileNotFoundError, IsADirectoryError):
            continue
        here = {o: (w, n) for o, (w, n, roots) in edits.get(file, {}).items() if not roots & stored}
        if word_of:
            for match in word_of.finditer(text):
                offset, word = match.start(), match[1]
                if offset in here or offset in seen[file]:
                    continue
                line = text[text.rfind("\n", 0, offset) + 1:(text.find("\n", offset) + 1 or len(text) + 1) - 1]
                if kind in ("h", "cpp"):
                    comment = "//" in line and line.find("//") < offset - (text.rfind("\n", 0, offset) + 1)
                    include = line.lstrip().startswith("#include")
                    if include:
                        continue
                    if comment and plain_word.match(word):
                        continue
                    if text[offset - 1:offset] == '"' and not comment:
                        print(f"STRING {file}: {line.strip()[:120]}")
                        continue
                    if not comment:
                        unresolved += 1
                elif kind == "json":
                    if not re.search(r'"type": "$', text[max(0, offset - 9):offset]):
                        continue
                elif plain_word.match(word) and not (text[offset - 1:offset] == "`" or text[match.end():match.end() + 1] == "("):
                    continue
                here[offset] = (word, safe[word])
        if not here:
            continue
        out, at = [], 0
        for offset in sorted(here):
            word, new = here[offset]
            assert text[offset:offset + len(word)] == word, (file, offset, word, text[offset:offset + 30])
            out += [text[at:offset], new]
            at = offset + len(word)
        out.append(text[at:])
        total += len(here)
        changed += 1
        if WRITE:
            with open(os.path.join(ROOT, file), "wb") as f:
                f.write("".join(out).encode("latin1"))
    print(f"{len(entries)} entries, {total} places in {changed} files, {unresolved} of them unresolved by the compiler")


main()
