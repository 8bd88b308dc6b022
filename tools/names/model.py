"""The index of identifiers (see index.cpp) as tables."""
import collections
import glob
import os
import re


class Declaration:
    __slots__ = "usr kind name qualified places parent overridden".split()


class Index:
    def __init__(self, file):
        self.decls = {}
        self.refs = []  # file, offset, word, usrs
        for line in open(file, encoding="utf-8", errors="replace"):
            parts = line.rstrip("\n").split("\x1f")
            if parts[0] == "D":
                _, usr, kind, name, qualified, place, parent, overridden = parts
                decl = self.decls.get(usr)
                if not decl:
                    decl = self.decls[usr] = Declaration()
                    decl.usr, decl.kind, decl.name, decl.qualified = usr, kind, name.split("<")[0], qualified
                    decl.places, decl.parent, decl.overridden = set(), parent, set()
                decl.places.add(place)
                decl.overridden |= set(filter(None, overridden.split(";")))
            elif parts[0] == "R":
                self.refs.append((parts[1], int(parts[2]), parts[3], parts[4].split(";")))
        self.root = {}
        for usr, decl in self.decls.items():
            for other in decl.overridden:
                self.join(usr, other)

    def find(self, usr):
        while self.root.get(usr, usr) != usr:
            usr = self.root[usr]
        return usr

    def join(self, a, b):
        a, b = self.find(a), self.find(b)
        if a != b:
            self.root[a] = b


def reserved_names():
    """Words in backticks in the documents of the folder RESERVED: these names stay."""
    names = set()
    for file in glob.glob(os.environ["RESERVED"] + "/*.md"):
        text = open(file, encoding="utf-8").read()
        for quoted in re.findall(r"`([^`\n]+)`", text):
            names |= set(re.findall(r"\w+", quoted))
        for block in re.findall(r"```.*?```", text, re.S):
            names |= set(re.findall(r"\w+", block))
    return names
