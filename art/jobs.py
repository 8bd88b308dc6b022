"""Runs outdated jobs in parallel. A job is outdated if its options, its scripts or a file that it reads have changed,
or if one of its output files is missing. The results are cached and shared by all checkouts on the machine."""
import ast
import collections
import concurrent.futures
import dataclasses
import fcntl
import functools
import hashlib
import importlib
import json
import os
import re
import shutil
import time
from pathlib import Path

from kit import rng

ART = Path(__file__).resolve().parent
CACHE = Path(os.environ.get("XDG_CACHE_HOME") or Path.home() / ".cache") / "rimehold/art"
KEPT_DAYS = 7


@dataclasses.dataclass
class Job:
    """`make` is "module:function". The function gets the output folder and the options, and returns the paths."""
    name: str
    make: str
    options: dict = dataclasses.field(default_factory=dict)
    reads: tuple = ()


@functools.cache
def _text(path):
    return path.read_text()


@functools.cache
def _imports(module):
    """Returns the file of a module and the names that it imports. The file is None for modules of other packages."""
    path = ART / (module.replace(".", "/") + ".py")
    if not path.exists():
        return None, ()
    names = []
    for imported, parts in re.findall(r"^(?:from|import) ([\w.]+)(?: import (.+))?", _text(path), re.M):
        names += [imported, *(f"{imported}.{part.strip()}" for part in parts.split(","))]
    return path, names


@functools.cache
def _scripts_behind(module):
    """Returns the files of a module and its imports in this folder, and the game's shaders that they mention."""
    files, waiting = {}, [module]
    while waiting:
        name = waiting.pop()
        if name not in files:
            files[name], names = _imports(name)
            waiting += names
    scripts = sorted({path for path in files.values() if path})
    shaders = {name for script in scripts for name in re.findall(r"\w+\.glsl", _text(script))}
    return [*scripts, *(ART.parent / "content/shaders" / name for name in sorted(shaders))]


@functools.cache
def _hash(path):
    """Returns the hash of a file. In scripts, comments and docstrings don't count, since they change no results."""
    content = _text(path)
    if path.suffix == ".py":
        tree = ast.parse(content)
        for node in ast.walk(tree):
            if isinstance(node, (ast.Module, ast.ClassDef, ast.FunctionDef)) and ast.get_docstring(node, clean=False):
                del node.body[0]
        content = ast.dump(tree)
    return hashlib.sha256(content.encode()).digest()


def _fingerprint(job):
    """Returns a hash of the job's options, its scripts and the files that it reads: the "mark" in .made.json."""
    digest = hashlib.sha256(repr((job.name, job.make, job.options)).encode())
    for path in [*_scripts_behind(job.make.split(":")[0]), *job.reads]:
        digest.update(_hash(Path(path)))
    return digest.hexdigest()


def _run(job, folder):
    started = time.time()
    module, function = job.make.split(":")
    make = getattr(importlib.import_module(module), function)
    rng.seed(job.name)  # otherwise the result would depend on earlier jobs of the process
    paths = make(folder, **job.options)
    return [str(Path(path).relative_to(folder)) for path in paths], time.time() - started


def _copy(files, source, target):
    for path in files:
        (target / path).parent.mkdir(parents=True, exist_ok=True)
        shutil.copyfile(source / path, target / path)


def _copy_from_cache(fingerprint, folder):
    """Copies the job's files if they are in the cache. Returns the entry for .made.json, or None."""
    source = CACHE / fingerprint
    if not (source / "made.json").exists():
        return None
    entry = json.loads((source / "made.json").read_text())
    _copy(entry["files"], source, folder)
    os.utime(source)  # postpones its removal from the cache
    return entry


def _copy_to_cache(entry, folder):
    """Writes the list of files last: other checkouts ignore folders without it."""
    target = CACHE / entry["mark"]
    _copy(entry["files"], folder, target)
    (target / "made.json").write_text(json.dumps(entry))


def _clean_cache():
    for folder in CACHE.glob("*"):
        if time.time() - folder.stat().st_mtime > KEPT_DAYS * 24 * 3600:
            shutil.rmtree(folder, ignore_errors=True)


def run(jobs, folder):
    """Generates missing and outdated files in `folder`, and deletes files that no job generates any more."""
    folder.mkdir(parents=True, exist_ok=True)
    with open(folder / ".lock", "w") as lock:  # two builds may run at the same time
        fcntl.flock(lock, fcntl.LOCK_EX)
        record = folder / ".made.json"
        previous = json.loads(record.read_text()) if record.exists() else {}
        current, pending = {}, []
        for job in jobs:
            entry = previous.get(job.name)
            fingerprint = _fingerprint(job)
            if entry and entry["mark"] == fingerprint and all((folder / path).exists() for path in entry["files"]):
                current[job.name] = entry
            elif cached := _copy_from_cache(fingerprint, folder):
                current[job.name] = cached
            else:
                pending.append((job, fingerprint))
        try:
            errors = _run_all(pending, folder, previous, current) + _discard_conflicts(current)
        finally:
            # Failed jobs stay outdated, and keep their old files until they succeed.
            recorded = current | {job.name: previous[job.name] | dict(mark="") for job in jobs
                                  if job.name in previous and job.name not in current}
            kept_paths = {path for entry in recorded.values() for path in entry["files"]}
            for path in {path for entry in previous.values() for path in entry["files"]} - kept_paths:
                (folder / path).unlink(missing_ok=True)
            record.write_text(json.dumps(recorded, indent=1))
        if errors:
            raise SystemExit("Failed to generate:\n" + "\n".join(errors))


def _discard_conflicts(entries):
    """Makes jobs that generate the same file outdated, since each overwrites the other's file. Returns the errors."""
    jobs_by_path = collections.defaultdict(list)
    for name, entry in entries.items():
        for path in set(entry["files"]):
            jobs_by_path[path].append(name)
    conflicts = {tuple(names): path for path, names in jobs_by_path.items() if len(names) > 1}
    for name in {name for names in conflicts for name in names}:
        shutil.rmtree(CACHE / entries[name]["mark"], ignore_errors=True)
        entries[name]["mark"] = ""
    return [f"These jobs generate the same file, {path}: {', '.join(names)}" for names, path in conflicts.items()]


def _run_all(pending, folder, previous, current):
    """Runs the jobs, and adds their entries to `current`. Returns the errors."""
    if not pending:
        return []
    os.environ["LP_NUM_THREADS"] = "0"  # each process renders with one thread
    os.environ.setdefault("OPENBLAS_NUM_THREADS", "1")
    pending.sort(key=lambda pair: -previous.get(pair[0].name, {}).get("seconds", 99))  # longest jobs first
    for job, _ in pending:
        importlib.import_module(job.make.split(":")[0])  # imported before the processes are forked
    with concurrent.futures.ProcessPoolExecutor() as pool:
        running = {pool.submit(_run, job, folder): (job, fingerprint) for job, fingerprint in pending}
        errors = []
        for done in concurrent.futures.as_completed(running):
            job, fingerprint = running[done]
            if error := done.exception():
                location = str(error.__cause__ or "").strip().splitlines()[-4:-2]  # the line that failed
                errors.append("\n".join([f"{job.name}: {type(error).__name__}: {error}", *location]))
                continue
            files, seconds = done.result()
            current[job.name] = dict(mark=fingerprint, files=files, seconds=round(seconds, 1))
            _copy_to_cache(current[job.name], folder)
    _clean_cache()
    return errors
