#!/usr/bin/env python3
"""Comments as a text to edit.

  comments.py dump PATH...    prints the comments of these files and folders (from the root of a worktree)
  comments.py apply FILE...   puts changed ones back. FILE has only those that change, each as
                                  @ src/client/Foo.h:12
                                  The new text, in one line for each paragraph. Lines that begin with a blank stay as
                                  they are. No text at all deletes the comment.

The line numbers are those of the last dump: apply all that belongs to a file at once, then dump it again.
"""
import collections
import re
import subprocess
import sys

WIDTH = 120
STRING = re.compile(r'R"(\w*)\(.*?\)\1"|"(?:\\.|[^"\\])*"|\'(?:\\.|[^\'\\])*\'')


def start_of_comment(line):
    """Where // begins outside of strings, or -1."""
    blank = STRING.sub(lambda m: "_" * len(m[0]), line)
    return blank.find("//")


def blocks(lines):
    """(first line, number of lines, indent, mark, texts, is after code)"""
    at, raw = 0, False
    while at < len(lines):
        line = lines[at]
        opened = re.search(r'\bR"(\w*)\((?!.*\)\1")', line)
        if opened:
            raw = opened[1]
            at += 1
            while at < len(lines) and f'){raw}"' not in lines[at]:
                at += 1
            at += 1
            continue
        start = start_of_comment(line)
        if start < 0:
            at += 1
            continue
        mark = re.match(r"///<|///|//", line[start:])[0]
        if line[:start].strip():
            first = at
            texts = [line[start + len(mark):]]
            at += 1  # goes on in the next lines, in the same column
            while at < len(lines) and re.match(rf" {{{start}}}//", lines[at]):
                texts.append(re.sub(r"^\s*//[/<]*", "", lines[at]))
                at += 1
            yield first, len(texts), start, mark, texts, True
            continue
        first, texts = at, []
        while at < len(lines) and re.match(rf"{' ' * start}{re.escape(mark)}(?![/<])", lines[at]):
            texts.append(lines[at][start + len(mark):])
            at += 1
        if not texts:
            at += 1
            continue
        yield first, len(texts), start, mark, texts, False


def paragraphs(texts):
    result, fresh = [], True
    for text in texts:
        text = text[1:] if text.startswith(" ") else text
        verbatim = text.startswith(" ") or not text.strip() or re.match(r"[-*\d|#]|----", text)
        if verbatim or fresh:
            result.append(text)
        else:
            result[-1] += " " + text.strip()
        fresh = not text.strip() or text.startswith(" ")
    return result


def files_of(paths):
    listed = subprocess.run(["git", "ls-files", *paths], capture_output=True, text=True).stdout.split()
    return [f for f in listed if f.endswith((".h", ".cpp"))]


def dump(paths):
    for file in files_of(paths):
        lines = open(file, encoding="utf-8").read().split("\n")
        print(f"\n######## {file}")
        for first, count, start, mark, texts, is_after in blocks(lines):
            if mark == "//" and re.match(r" ?(clang-format|NOLINT|@suppress)", texts[0]):
                continue
            code = lines[first][:start].strip() if is_after else next((l.strip() for l in lines[first + count:first + count + 2] if l.strip()), "")
            print(f"@ {file}:{first + 1}    {'<' if is_after else ''} {code[:130]}")
            print("\n".join(paragraphs(texts)))


def wrapped(text, width):
    if text.startswith(" ") or len(text) <= width:
        return [text.rstrip()]
    out, line = [], ""
    for word in text.split():
        if line and len(line) + 1 + len(word) > width:
            out.append(line)
            line = word
        else:
            line = f"{line} {word}".strip()
    return out + [line]


def apply(sources):
    changes = collections.defaultdict(dict)
    for source in sources:
        key = None
        for line in open(source, encoding="utf-8").read().split("\n"):
            if found := re.match(r"@ (\S+):(\d+)", line):
                key = found[1], int(found[2]) - 1
                if key[1] in changes[key[0]]:
                    print(f"twice: {line}")
                changes[key[0]][key[1]] = []
            elif key and not line.startswith("########"):
                changes[key[0]][key[1]].append(line)
    for file, new in changes.items():
        lines = open(file, encoding="utf-8").read().split("\n")
        for first, count, start, mark, texts, is_after in reversed(list(blocks(lines))):
            if first not in new:
                continue
            text = new.pop(first)
            while text and not text[-1].strip():
                text.pop()
            if is_after:
                code = lines[first][:start].rstrip()
                joined = " ".join(t.strip() for t in text)
                if not joined:
                    lines[first:first + count] = [code]
                    continue
                parts = wrapped(joined, max(30, WIDTH - start - len(mark) - 1))
                lines[first:first + count] = [f"{code} {' ' * (start - len(code) - 1)}{mark} {parts[0]}"] + \
                                             [f"{' ' * start}{mark} {part}" for part in parts[1:]]
            else:
                out = []
                for paragraph in text:
                    out += [f"{' ' * start}{mark}{' ' + part if part else ''}" for part in wrapped(paragraph, WIDTH - start - len(mark) - 1)]
                lines[first:first + count] = out
        for line in new:
            print(f"no comment begins at {file}:{line + 1}")
        open(file, "w", encoding="utf-8").write("\n".join(lines))


{"dump": dump, "apply": apply}[sys.argv[1]](sys.argv[2:])
