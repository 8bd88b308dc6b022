#!/usr/bin/env python3
"""Says where a worktree's changes since a commit touch more than comments: only_comments.py COMMIT"""
import re
import subprocess
import sys

TOKEN = re.compile(r'R"(\w*)\(.*?\)\1"|"(?:\\.|[^"\\\n])*"|\'(?:\\.|[^\'\\\n])*\'|//[^\n]*|/\*.*?\*/|\s+|\w+|.', re.S)


def code(text):
    return [t[0] for t in TOKEN.finditer(text) if not t[0].isspace() and not t[0].startswith(("//", "/*"))]


def git(*arguments):
    return subprocess.run(["git", *arguments], capture_output=True, text=True, errors="replace").stdout


bad = 0
for file in git("diff", "--name-only", sys.argv[1]).split():
    if file.endswith((".h", ".cpp")):
        old, new = code(git("show", f"{sys.argv[1]}:{file}")), code(open(file, errors="replace").read())
        if old != new:
            at = next((i for i, (a, b) in enumerate(zip(old, new)) if a != b), min(len(old), len(new)))
            print(f"{file}: {' '.join(old[max(0, at - 5):at + 8])}  ->  {' '.join(new[max(0, at - 5):at + 8])}")
            bad += 1
print(f"{bad} files with other changes")
